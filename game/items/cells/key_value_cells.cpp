#include "game/items/cells/key_value_cells.h"

#include "game/data/key_value_data_control.h"

Lease<KeyValueItemUI> KeyValueItemUI::Create(const Ref<Object>& parent) {
  return MObjectPool::Spawn<KeyValueItemUI>("Prefab/Common/KeyValueItemUI", parent);
}
void KeyValueItemUI::SetData(const KeyValueData& row) { SetData(KeyValueDataControl::ToKeyValueAssetData(row)); }
void KeyValueItemUI::SetData(const KeyValueAssetData&) {}

void KeyValueInfoUI::SetData(const KeyValueData& row) { SetData(KeyValueDataControl::ToKeyValueAssetData(row)); }
void KeyValueInfoUI::SetData(const KeyValueAssetData&) {}

void ItemConnect::SetData() {
  if (!key.empty() && inventoryItemCell) inventoryItemCell->SetData(key, count);
}
void ItemSlot::SetData(const Ptr<ItemAssetData>&) {}
