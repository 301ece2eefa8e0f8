#include "game/items/inventory/inventory_control.h"

#include "game/data/data_control.h"

constinit InventoryControl::Index InventoryControl::invenItemDataDic;
constinit Dict<std::string, Ptr<InvenItemData>> InventoryControl::savedInvenItemDataDic;
constinit Event<> InventoryControl::OnEquipedChanged;

void InventoryControl::Init() {}
void InventoryControl::Dispose() {}

int InventoryControl::GetItemCount(const std::string& key) {
  return DataControl::MyLoadData ? DataControl::MyLoadData->inventoryData->GetValue(key) : 0;
}
Ptr<ChangeableItemData> InventoryControl::GetChangeableItem(const std::string& id) {
  return DataControl::MyLoadData ? DataControl::MyLoadData->inventoryData->GetChangeableItemData(id) : nullptr;
}
Ptr<InvenItemData> InventoryControl::GetInvenItemData(const std::string& key) { return Make<InvenItemData>(key, 0); }
Ptr<InvenItemData> InventoryControl::GetInvenItemDataWithID(const std::string&) { return nullptr; }
InventoryControl::Rows InventoryControl::GetSortedItemList(const std::string&) { return {}; }
InventoryControl::Rows InventoryControl::GetItemWithKey(const std::string&) { return {}; }
InventoryControl::Rows InventoryControl::GetItemWithTag(const Tags&) { return {}; }
InventoryControl::Rows InventoryControl::GetUnlimitItemWithTag(const Tags&) { return {}; }
bool InventoryControl::HasTag(const std::string&, const Tags&) { return false; }
bool InventoryControl::HasUseableItemWithTag(const Tags&) { return false; }
bool InventoryControl::HasItem(const std::string&, int) { return false; }
bool InventoryControl::HasItems(const Dict<std::string, int>& items) { return items.empty(); }
int InventoryControl::GetItemAbilityValueFromAssetData(const std::string&, std::string_view) { return 0; }
float InventoryControl::GetItemAbilityValue(const InvenItemData&, std::string_view) { return 0; }
ITEM_SAVE_TYPE InventoryControl::GetItemType(const ItemAssetData&) { return ITEM_SAVE_TYPE::STACKABLE; }
int InventoryControl::GetMaxSlot() { return 0; }
int InventoryControl::GetUseSlot() { return 0; }
List<InvenItemData::AbilityData> InventoryControl::GenerateAbilityData(const ChangeableItemData&,
                                                                       const ItemAssetData&) {
  return {};
}
void InventoryControl::UseItem(const std::string&, int, Callback<JSONResponse&>) {}
void InventoryControl::UseItemWithTarget(const std::string&, int, int64_t) {}
void InventoryControl::SetSkin(const std::string&, const std::string&, Callback<>) {}
void InventoryControl::ShowUseItemAbility(const std::string&, int) {}
void InventoryControl::AddedItem(const std::string&, int) {}
void InventoryControl::AddedItems(const Dict<std::string, int>&) {}
