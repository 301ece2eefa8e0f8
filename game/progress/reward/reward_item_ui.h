// Something gained: an item, a currency, experience, or a box with several of them.
#pragma once
#include "game/items/cells/inventory_item_cell.h"
#include "lib/assets/key_value_data.h"

class RewardItemUI : public MUIItem {
 public:
  static constexpr const char* PROPERTY = "PROPERTY";
  static std::string PictureOf(const KeyValueData&);  // of what is no thing
  Ref<InventoryItemCell> inventoryItemUI;
  Ref<Image> iconImage;
  Ref<Text> tf_count;
  Ref<Object> effectGO, failGO, selectGO;
  void SetData(const KeyValueData&, bool withEffect), SetData(const List<KeyValueData>&, bool withEffect);
  void SetData(const std::string& itemKey, int value);
  void SetData(const Ptr<ChangeableItemData>&);  // this one, with its level and additions
  void SetResult(int craftResult), SetSelect(bool select), OnClickItem();
  FIELDS(RewardItemUI, MUIItem, inventoryItemUI, iconImage, tf_count, effectGO, failGO, selectGO)
  METHODS(RewardItemUI, OnClickItem)

 private:
  void Clear(bool withEffect), ShowThing(const std::string& key, int count), TellOfIt();
  void ShowIcon(const std::string& key, const std::string& count);
  List<KeyValueData> _rewardList;  // behind a box
  Ptr<InvenItemData> _thing;       // money: what a touch tells about
};
