// What is worn in a slot beside what could take its place.
#pragma once
#include "game/items/info/item_side.h"

class InvenItemScrollUI;

class EquipmentUI : public MUIItem {
 public:
  using Row = Ptr<InvenItemData>;
  static Event<Row> EquipableItemSelect;  // another one is offered
  Ref<ItemSide> equipedItem, equipableItem;
  Ref<Text> tf_ok;
  Ref<Object> equipItemContainer;  // of the grid
  // For the slot and with the offer that EquipControl holds.
  void SetData(), Refresh(), EquipableItemSelectHandler(Row), OnClickEquip();
  void OnRecycle() override;
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(EquipmentUI, MUIItem, equipedItem, equipableItem, tf_ok, equipItemContainer)
  METHODS(EquipmentUI, OnClickEquip)

 private:
  void ShowGrid();
  Lease<InvenItemScrollUI> _itemScrollUI;
  Row _equipedItemData, _changeItemData;
};
