/*
 * Shows one inventory item in a small pooled cell and redraws it when the item reports a change. A
 * key with a value is wrapped in a new item first, so a single method does the binding: it drops
 * the old click handler, registers for changes and draws. Recycling clears the item and the
 * handler again. A click goes to the handler if there is one, otherwise to the general item info.
 */
#include "game/items/cells/small_item_ui.h"

#include "game/data/records/inventory_data.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/core/util/number_text.h"

Lease<SmallItemUI> SmallItemUI::Create(const Ref<Object>& parent, const Ptr<InvenItemData>& row) {
  auto cell = MObjectPool::Spawn<SmallItemUI>("Prefab/ItemInfo/SmallItemUI", parent);
  if (cell) cell->SetData(row);
  return cell;
}

void SmallItemUI::SetData(const Ptr<InvenItemData>& row) {
  _data = row;
  OnClickEvent = {};
  // The item must not be null: its type and grade are read at once.
  const bool isStack = row->itemType == ITEM_SAVE_TYPE::STACKABLE;
  boarder->sprite =
      (isStack ? STACKABLE_SHELF : CHANGEABLE_SHELF) + InventoryItemCell::Grade(row->itemAssetData().Get());
  RegistRefreshableData(row);
  Refresh();
}
void SmallItemUI::SetData(const KeyValueData& row) { SetData(row.sub, row.value); }
void SmallItemUI::SetData(const std::string& key, int value) { SetData(Make<InvenItemData>(key, value)); }
void SmallItemUI::OnRecycle() {
  MUIItem::OnRecycle();
  _data = nullptr;
  OnClickEvent = {};
  RectTrans()->pos = Vec2(0);  // rows of a grid move their cells
}

void SmallItemUI::SetValue(int value) { tf_value->text = value ? std::to_string(value) : ""; }
void SmallItemUI::SetPercentValue(float percent) { tf_value->text = NumberText(percent, "N0") + "%"; }
void SmallItemUI::SetOnClickEvent(Callback<Ptr<InvenItemData>> handler) { OnClickEvent = std::move(handler); }

void SmallItemUI::Refresh() {
  QuickGO->SetActive(false);
  // After recycling there is no item, so a late refresh ends here.
  if (!_data) return;
  ItemInfoControl::SetIconSprite(ItemInfoControl::LookOf(*_data), image);
  if (_data->itemType == ITEM_SAVE_TYPE::PROPERTY) return;
  const bool isGear = _data->itemType == ITEM_SAVE_TYPE::EQUIP;
  EquipContainer->SetActive(isGear);
  // Anything but a stack passes 0, which SetValue turns into an empty text.
  SetValue(_data->itemType == ITEM_SAVE_TYPE::STACKABLE ? _data->value : 0);
  if (!isGear) return;
  // Read only for gear, after the return above.
  const int level = _data->changeableItemData->lv;
  EquipedGO->SetActive(_data->IsEquip());
  tf_lv->text = level ? "+" + std::to_string(level) : "";
}

void SmallItemUI::OnClickItem() {
  // Item and handler are copied first, because a handler that recycles this cell would clear both
  // members during the call.
  const auto row = _data;
  if (const auto handler = OnClickEvent)
    handler(row);
  else if (row)
    ItemInfoControl::OnClickItem(row);
}
