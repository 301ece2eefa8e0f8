#include "game/items/cells/item_counter.h"

void ItemCounter::SetData(const std::string& key) { itemKey = key, _itemAssetData = ItemAssetData::GetData(key); }
void ItemCounter::Refresh() {}
void ItemCounter::Created() { MUIItem::Created(); }
void ItemCounter::Activated() { MUIItem::Activated(); }
