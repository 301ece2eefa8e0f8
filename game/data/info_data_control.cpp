/*
 * Looks up how a row of keys and values is to be shown, by its type alone. Infos holds one fixed
 * table, written as groups of keys that share kind, sign and sub, and spread on first use into an
 * entry for each key. Get hands out pointers into that table, and GetTitle takes the title from it
 * or falls back on the row.
 */
#include "game/data/info_data_control.h"

#include "game/data/sheets/key_value_asset.h"
#include "lib/assets/key_value_data.h"

namespace {

using Table = Dict<std::string, InfoData>;

const Table& Infos() {
  using enum ITEM_INFO_TYPE;
  using VALUE_TYPE::PLUS, VALUE_TYPE::MINUS;
  // Stands for the key's own name: ATTACK gets the sub ATTACK, while KILN gets its group's
  // WORKSHOP. It is told apart by its address, not its text, so a group must use this constant and
  // not write the sign again.
  constexpr const char* own = "=";
  struct Group {
    ITEM_INFO_TYPE type;
    VALUE_TYPE value;
    const char* sub;
    std::initializer_list<const char*> keys;
  };
  static const Group groups[] = {
      {ITEM_INFO_TYPE::NONE, VALUE_TYPE::NONE, "", {"NONE"}},
      {ITEM, PLUS, "", {"ADD_ITEM"}},
      {ITEM, MINUS, "", {"REMOVE_ITEM"}},
      {ITEM_WITH_NAME, PLUS, "BAG", {"ADD_ITEM_BAG"}},
      {ABILITY, VALUE_TYPE::NONE, "TIME", {"PLANT_TIME"}},
      {ABILITY, PLUS, own, {"EXPLORATION_REGION"}},
      {ABILITY_WITH_DATA,
       PLUS,
       "",
       {"ADD_USER_PROPERTY", "ADD_PROPERTY", "STAMINA", "GOLD", "CASH", "DECO_SIZE", "COMFORT", "USEFUL", "GRAND"}},
      {ABILITY_WITH_DATA,
       PLUS,
       own,
       {"FLAME_ENERGY", "COOKING", "CRAFTING", "WORKSHOP", "DURABILITY", "ATTACK", "ATTACK_P", "ATTACK_M", "ARMOR_P",
        "ARMOR_M", "AGILITY", "EVASION", "CRIT"}},
      {ABILITY_WITH_DATA, PLUS, "WORKSHOP", {"DECORATING", "KILN"}},
      {ABILITY_WITH_DATA, PLUS, "DECO_SIZE", {"SHELTER_SIZE", "SHELTER_1_SIZE"}},
      {ABILITY_WITH_DATA,
       PLUS,
       "LEVEL",
       {"L_BONFIRE", "L_WORKSHOP", "L_LUMBER_CAMP", "L_FARM", "L_COOKING_TABLE", "L_TRAP", "L_FORGE"}},
      {ABILITY_WITH_DATA, PLUS, "TIME", {"T_LUMBER_CAMP", "T_FARM"}},
      {ABILITY_WITH_DATA, PLUS, "KEEP", {"K_LUMBER_CAMP", "K_FARM", "MARKET_SLOT", "K_TRAP"}},
      {ABILITY_WITH_DATA, PLUS, "HP", {"MAX_HP", "HP", "ADD_HP"}},
      {ABILITY_WITH_DATA, MINUS, "HP", {"REMOVE_HP"}},
      {ABILITY_WITH_DATA, PLUS, "SATIETY", {"ADD_SATIETY"}},
      {ABILITY_WITH_DATA, PLUS, "FOOD", {"START_FOOD", "ADD_FOOD"}},
      {ABILITY_WITH_DATA, MINUS, "FOOD", {"USE_FOOD", "REMOVE_FOOD"}},
      {SKILL, PLUS, own, {"FIRST_AID"}},
      {STATE, PLUS, "", {"ADD_STATE"}},
      {STATE, MINUS, "", {"REMOVE_STATE"}},
      {DESCRIPTION, VALUE_TYPE::NONE, own, {"BATTLE", "LOOT", "SEARCHING", "TRAP", "MAZE", "RUNE", "TRACKING"}},
      {QUEST, VALUE_TYPE::NONE, "EXPLORATION", {"EXPLORATION_DISTANCE"}},
      {QUEST, VALUE_TYPE::NONE, "HUNT", {"EXPLORATION_BATTLE"}},
      {QUEST, VALUE_TYPE::NONE, "FORGE_BIG", {"CRAFT_ITEM"}},
      {QUEST, VALUE_TYPE::NONE, own, {"QUEST_OFFER", "COLLECT_ITEM"}},
  };
  // Never deleted, so the pointers from Get stay valid until the process ends, even while other
  // statics are destroyed.
  static const Table& table = *new Table([] {
    Table all;
    for (auto& [type, value, sub, keys] : groups)
      for (const char* key : keys) all[key] = {type, value, sub == own ? key : sub};
    return all;
  }());
  return table;
}

}

// Null for an unknown key. NONE is a known one and gives an entry without kind, sign or sub.
const InfoData* InfoDataControl::Get(const std::string& key) { return Infos().Find(key); }
const InfoData* InfoDataControl::Get(const KeyValueData& row) { return Get(row.type); }
const InfoData* InfoDataControl::Get(const KeyValueAssetData& row) { return Get(row.type); }

// The table's sub goes before the row's: KILN gives WORKSHOP whatever its row says. ADD_ITEM has
// none there, so a row with the sub WOOD gives WOOD, and one without gives ADD_ITEM.
std::string InfoDataControl::GetTitle(const KeyValueData& row) {
  const InfoData* info = Get(row);
  return info && !info->sub.empty() ? info->sub : !row.sub.empty() ? row.sub : row.type;
}
