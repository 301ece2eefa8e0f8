/*
 * Answers where a monster lives, what a map's monsters can leave, which stats a monster has and
 * what a place offers to a hero of given skill. Init has to run first: it empties the four tables
 * and walks the map sheet to index monsters and maps both ways. Item lists and monster stats are
 * worked out when first asked for and kept until the next Init. Shop rows are looked up at each
 * call, because their conditions depend on the hero's present values.
 */
#include "game/world/maps/info_control.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_rows.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "lib/core/random_control.h"
#include "lib/core/util/number_text.h"

constinit Dict<std::string, List<Ptr<MapAssetData>>> InfoControl::MonsterDicFromRegion;
constinit Dict<std::string, List<std::string>> InfoControl::MonsterDicFromMap;

namespace {

constexpr const char *LOOT_RANDOM_KEY = "LOOT_", *MONSTER = "MONSTER";
// Kept until the game starts anew, perhaps with other sheets.
constinit Dict<std::string, List<std::string>> itemsOfMap;
// Callers get the kept object itself, so a change made to it would show in later answers for that
// monster.
constinit Dict<std::string, Ptr<EffectValueSetData>> statsOfMonster;

// Keeps the order of first appearance: A, B, A becomes A, B.
template <class T> void AddOnce(List<T>& list, const T& value) {
  if (std::find(list.begin(), list.end(), value) == list.end()) list.push_back(value);
}

}

void InfoControl::Init() {
  MonsterDicFromRegion.clear();
  MonsterDicFromMap.clear();
  itemsOfMap.clear();
  statsOfMonster.clear();
  RandomControl::Dispose();
  for (auto [key, map] : MapAssetData::dataDic) AddMonstersToRegionList(map);
}

void InfoControl::AddMonstersToRegionList(const Ptr<MapAssetData>& map) {
  for (auto& [spot, info] : map->mapData.spotDataMap) {
    // Spots without a fixed key enter neither table, so a map that has no others gets no entry and
    // the finders return null for it.
    if (info.fix.empty()) continue;
    AddOnce(MonsterDicFromRegion[info.fix], map);
    AddOnce(MonsterDicFromMap[map->key], info.fix);
  }
}

const List<Ptr<MapAssetData>>* InfoControl::GetRegionListFromMonster(const std::string& monsterKey) {
  return MonsterDicFromRegion.Find(monsterKey);
}
const List<std::string>* InfoControl::GetMonsterListFromMap(const MapAssetData& map) {
  return MonsterDicFromMap.Find(map.key);
}

// The reference leads into the table and must not be held across Init. A map without monsters gets
// an empty list, which is kept too and so isn't worked out again.
const List<std::string>& InfoControl::GetItemListFromMap(const MapAssetData& map) {
  if (const auto* kept = itemsOfMap.Find(map.key)) return *kept;
  List<std::string> items;
  if (const auto* monsters = GetMonsterListFromMap(map))
    for (auto& monster : *monsters)
      for (auto& [item, chance] : GetLootableItemDic(monster)) AddOnce(items, item);
  return itemsOfMap[map.key] = std::move(items);
}

Dict<std::string, float> InfoControl::GetLootableItemDic(const std::string& lootKey) {
  auto row = LootAssetData::GetDataWithoutError(lootKey);
  if (!row || row->resultMap.empty()) return {};  // an exit or a fire leaves nothing
  return RandomControl::GetRandomPercentFromStringIntDic(LOOT_RANDOM_KEY + lootKey, row->resultMap);
}

Ptr<EffectValueSetData> InfoControl::GetEffectValueSetData(const std::string& monsterKey) {
  // A reference to the slot, made here if it was missing, so filling it fills the table. Nothing
  // called before the return may add to the table or clear it.
  Ptr<EffectValueSetData>& stats = statsOfMonster[monsterKey];
  if (stats) return stats;
  stats = Make<EffectValueSetData>();
  EffectRows effects(MONSTER);
  effects.AddMonster(monsterKey);
  EffectValueControl::AddEffectValue(*stats, effects.map, true);
  return stats;
}

List<Ptr<ShopAssetData>> InfoControl::GetCollectableList(const std::string& structureKey) {
  List<Ptr<ShopAssetData>> found;
  for (auto [key, row] : ShopAssetData::dataDic)
    if (row->place == structureKey && IsEnableSkill(row->ext)) found.push_back(row);
  return found;
}

// "STAT:5" is met from a value of 5 on. Text that doesn't split into exactly two parts, such as
// "STAT" or "STAT:5:6", counts as not met.
bool InfoControl::IsEnableSkill(const std::string& text) {
  if (text.empty()) return true;
  const auto parts = Split(text, ':');
  if (parts.size() != 2) return false;
  const auto& mine = DataControl::MyMinoData->characterData->effectValueSetData;
  return EffectValueControl::GetAppliedValueToInt(mine, std::string(parts[0])) >= ParseNumber<double>(parts[1]);
}
