// What I pick at a spot, piece by piece, until it is sent in one go.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/mui_item.h"

struct LootData : RefreshableData<LootData> {
  Dict<std::string, int> lootDic;  // how many of each
  FIELDS(LootData, lootDic)
};

class LootControl {
 public:
  static constexpr const char *LOOT = "LOOT", *FISH = "FISH";
  static std::string GetState;
  static ::LootData& LootData();
  static void AddLootItem(const std::string& key), RemoveLootItem(const std::string& key);
  static Lease<MUIItem> ShowGetStateUI();  // which of the spot's states to take
  static void ClearLootData();             // tells nobody
  static void Loot();                      // an open world takes nothing: it stays in the basket
  static std::string LootSystemMessage(const Dict<std::string, int>&);  // empty: nothing was picked
};
