/*
 * Builds a row from a key and a count or from a single item's record, and keeps it up to date. The
 * constructor for single items and SetData both pass the record through SetChangeableItemData, so
 * the ability lines are worked out along with it.
 */
#include "game/items/inventory/inven_item_data.h"

#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/inventory/equip_control.h"

MODEL_HERE(InvenItemData)

namespace {

ITEM_SAVE_TYPE SaveType(const std::string& category) {
  return category == "EQUIP" ? ITEM_SAVE_TYPE::EQUIP : ITEM_SAVE_TYPE::CHANGEABLE;
}

}

InvenItemData::InvenItemData(const std::string& key, int value) : key(key), value(value) {
  if (itemAssetData()) category = itemAssetData()->category;
}
InvenItemData::InvenItemData(Ptr<ChangeableItemData> item, bool isBroken)
    : key(item->key), value(1), isBroken(isBroken) {
  if (itemAssetData()) category = itemAssetData()->category;
  // Reads the category, so it has to follow the line above. An unknown key leaves that empty and
  // gives CHANGEABLE.
  itemType = SaveType(category);
  SetChangeableItemData(std::move(item));
}

void InvenItemData::SetChangeableItemData(Ptr<ChangeableItemData> item) {
  changeableItemData = std::move(item);
  // Cleared before the test, so a null record or an unknown key leaves no lines of the former
  // item.
  abilityDataList.clear();
  if (changeableItemData && itemAssetData())
    abilityDataList = InventoryControl::GenerateAbilityData(*changeableItemData, *itemAssetData());
}

void InvenItemData::SetData(Ptr<const InvenItemData> other) {
  if (!other) return;
  // The row's own type decides what is taken over, not that of the other.
  if (itemType == ITEM_SAVE_TYPE::STACKABLE)
    value = other->value;
  else {
    durability = other->durability;
    SetChangeableItemData(other->changeableItemData);
  }
  Refresh();
}

// A broken item doesn't count as worn, even if the preset still names its id.
bool InvenItemData::IsEquip() const {
  return changeableItemData && !isBroken && EquipControl::IsEquippedItem(changeableItemData->id);
}
std::string InvenItemData::AlarmKey() const {
  // Single items go by id, so two of the same key have separate dots.
  return InventoryControl::ITEM_ALARM_PATH + (changeableItemData ? changeableItemData->id : key);
}
const Ptr<ItemAssetData>& InvenItemData::itemAssetData() const {
  // The first call settles the answer, null included; a key changed later would still give the old
  // sheet row.
  if (!std::exchange(isLookedUp, true)) sheetRow = ItemAssetData::GetData(key);
  return sheetRow;
}
