// What is worn, and the requests that change gear. Slots are named like the types of gear, but for rings: RING1, RING2.
#pragma once
#include "game/items/inventory/inventory_control.h"

struct MinoData;

class EquipControl {
 public:
  using Reply = Callback<JSONResponse&>;
  using IDs = List<std::string>;
  static constexpr const char *WEAPON = "WEAPON", *ARMOR = "ARMOR";
  static std::string SelectedItemType;  // of the screen that offers another piece for a slot
  static Ptr<InvenItemData> SelectedItemData;

  static void Init() {}
  static void Dispose();
  static bool IsEquippedItem(const MinoData&, const std::string& itemID), IsEquippedItem(const std::string& itemID);
  static std::string GetEquipedType(const std::string& itemID);  // the slot; empty: it isn't worn
  static Ptr<InvenItemData> GetEquipedItemData(const std::string& itemType);
  static Ptr<InvenItemData> GetEquipedItemData(const MinoData&, const std::string& itemType);  // none: not in my bag
  static Dict<std::string, InventoryControl::Rows> GetTopEquipItemList();  // by type, the best first
  static Dict<std::string, std::string> GetBestEquipByCategory();          // slot → id

  static void Equips(const Dict<std::string, std::string>& equips, Reply = {});
  static void Equip(const std::string& itemID, Reply = {}), UnEquip(const std::string& itemType, Reply = {});
  static void Use(const std::string& itemID, int count, Reply = {}), Dismantle(const IDs&, Reply = {});
  static void Reinforce(const std::string& equipID, const std::string& key, Reply = {});
  static void ReinforceMulti(const IDs&, const std::string& key, Reply = {});
  static void Restore(const std::string& equipID, const std::string& key, Reply = {});
  static void Enchant(const std::string& equipID, const std::string& key, Reply = {});
  static void Lock(Ptr<InvenItemData>, bool isLock, Reply = {});
};
