#include "game/items/cells/inventory_item_cell.h"

void InventoryItemCell::SetData(const Ptr<InvenItemData>& row, MODE mode) { _data = row, _mode = mode; }
void InventoryItemCell::SetData(const KeyValueData& row) { SetData(row.sub, row.value); }
void InventoryItemCell::SetData(const std::string& key, int count, int, bool) {
  SetData(Make<InvenItemData>(key, count), INFO);
}
void InventoryItemCell::SetData(const Ptr<ChangeableItemData>& item, bool isBroken, MODE mode) {
  SetData(Make<InvenItemData>(item, isBroken), mode);
}
void InventoryItemCell::SetPercent(const std::string& key, float percent, bool) { _percent = percent, SetData(key, 0); }
void InventoryItemCell::SetDataEmpty() { _data = nullptr; }
void InventoryItemCell::SetSelect(bool isSelect) { _isSelect = isSelect; }
void InventoryItemCell::SetOnClickEvent(Handler handler) { _onClickEvent = std::move(handler); }
void InventoryItemCell::Refresh() {}
void InventoryItemCell::OnClickItem() { _onClickEvent(this); }
void InventoryItemCell::OnClickEquip() {}
void InventoryItemCell::OnClickPercent() {}
