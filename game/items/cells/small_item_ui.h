// An item as small as it gets: the cell of grids and of long lists of gains.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/mui_item.h"

struct InvenItemData;

class SmallItemUI : public MUIItem {
 public:
  static constexpr const char *STACKABLE_SHELF = "STACKABLE_SHELF_", *CHANGEABLE_SHELF = "CHANGEABLE_SHELF_";
  Ref<Image> image, boarder;
  Ref<Text> tf_value, tf_lv;
  Ref<Object> EquipContainer, EquipedGO, QuickGO;
  static Lease<SmallItemUI> Create(const Ref<Object>& parent, const Ptr<InvenItemData>&);
  void SetData(const Ptr<InvenItemData>&);  // forgets the handler: set it afterwards
  void SetData(const KeyValueData&), SetData(const std::string& key, int value);
  void SetValue(int value), SetPercentValue(float percent), SetOnClickEvent(Callback<Ptr<InvenItemData>>);
  void Refresh(), OnClickItem();
  void OnRecycle() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(SmallItemUI, MUIItem, image, boarder, tf_value, tf_lv, EquipContainer, EquipedGO, QuickGO)
  METHODS(SmallItemUI, OnClickItem)

 private:
  Ptr<InvenItemData> _data;
  Callback<Ptr<InvenItemData>> OnClickEvent;
};
