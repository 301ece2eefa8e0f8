// An item in a list or a slot: picture, grade, how many, level. A tap tells of it.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"

struct ChangeableItemData;
struct InvenItemData;
struct ItemAssetData;

class InventoryItemCell : public MUIItem {
 public:
  enum MODE { INVEN, INFO, PERCENT };  // mine, with red dot and button; only shown; with a chance
  using Handler = Callback<Lease<InventoryItemCell>>;
  static constexpr const char* FRAME = "FRAME_";
  Ref<Image> image, boarder;
  Ref<Text> tf_count, tf_equip, tf_lv;
  Ref<Object> selectGO, percentGO, EquipContainer, EquipedGO, bt_equip, lockGO;
  Ref<MAlarmUI> alarm;

  void SetData(const Ptr<InvenItemData>&, MODE);  // forgets the handler: set it afterwards
  void SetData(const KeyValueData&);
  void SetData(const std::string& key, int count, int level = 0, bool trade = true);
  void SetData(const Ptr<ChangeableItemData>&, bool isBroken, MODE);
  void SetPercent(const std::string& key, float percent, bool trade = true);  // 0.05 for 5 %
  void SetDataEmpty();
  void SetSelect(bool isSelect), SetOnClickEvent(Handler);
  void Refresh(), OnClickItem(), OnClickEquip(), OnClickPercent();
  const Ptr<InvenItemData>& invenItemData() const { return _data; }
  static std::string Grade(const ItemAssetData*);  // "COMMON" for what no sheet knows
  int Count() const;
  bool IsSelect() const { return _isSelect; }
  void OnRecycle() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(InventoryItemCell, MUIItem, image, boarder, tf_count, tf_equip, tf_lv, selectGO, percentGO, EquipContainer,
         EquipedGO, bt_equip, lockGO, alarm)
  METHODS(InventoryItemCell, OnClickItem, OnClickEquip, OnClickPercent)

 private:
  static Ptr<InvenItemData> Shown(const std::string& key, int count, int level, bool trade);
  MODE _mode = INFO;
  Ptr<InvenItemData> _data;
  Handler _onClickEvent;
  bool _isSelect = false;
  float _percent = 0;
};
