// What must fit together in the sheets: the server doesn't start with a row that would only fail in somebody's game.
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/key_value_asset.h"
#include "lib/core/util/number_text.h"
#include "server/world.h"

namespace server {

namespace {

// Tells Match whether the elements are lists themselves, so that it knows at compile time whether
// to go one level deeper.
template <class T> constexpr bool isList = false;
template <class T> constexpr bool isList<M::List<T>> = true;

// What stands at one place of both lists belongs together: a screen that finds only one of them doesn't open.
void NeedEqual(const std::string& row, size_t one, size_t other) {
  if (one != other) throw M::Error(row + " are " + std::to_string(one) + " and " + std::to_string(other) + " long");
}
// Compares the outer lengths first, which also keeps `other[i]` within its range, then the inner
// ones if both sides are nested. Lists with inner lengths 2, 1 and 1, 2 pass the first step, as
// both have two elements, and fail at the first pair with "are 2 and 1 long".
template <class A, class B> void Match(const std::string& row, const M::List<A>& one, const M::List<B>& other) {
  NeedEqual(row, one.size(), other.size());
  if constexpr (isList<A> && isList<B>)
    for (size_t i = 0; i < one.size(); ++i) Match(row, one[i], other[i]);
}

}

// Follows the keys from row to row, as the types alone don't show whether a key leads anywhere. It
// stops at the first fault, and needs the rows of all sheets to be loaded.
void Sheets::Check() const {
  // Takes whatever can be tested like a bool: a row that was looked up, a number that was parsed,
  // or a plain condition.
  auto need = [](const auto& there, const std::string& what) {
    if (!there) throw M::Error(what + " is missing");
  };
  // A monster's event and loot have no field of their own that names them: they are found under
  // the monster's own key.
  for (auto& monster : All<MonsterAssetData>()) {
    need(Find<EventAssetData>(monster->key), "EventAssetData, " + monster->key);
    need(Find<LootAssetData>(monster->key), "LootAssetData, " + monster->key);
    for (auto& [skill, level] : monster->skillMap) need(Find<SkillAssetData>(skill), "SkillAssetData, " + skill);
  }
  // What `sub` means depends on `type`: an item for ADD_ITEM and REMOVE_ITEM, a pet for ADD_PET.
  // Other types pass unchecked, so a new type whose `sub` is a key needs its own branch here.
  const auto needItems = [&](const std::string& where, const auto& goods) {
    for (auto& row : goods)
      if (row.type == "ADD_ITEM" || row.type == "REMOVE_ITEM")
        need(Find<ItemAssetData>(row.sub), where + ": " + row.sub);
      else if (row.type == "ADD_PET")
        need(Find<PetAssetData>(row.sub), where + ": " + row.sub);
  };
  for (auto& loot : All<LootAssetData>())
    for (auto& [item, weight] : loot->resultMap)
      need(Find<ItemAssetData>(item), "LootAssetData, " + loot->key + ": " + item);
  for (auto& event : All<EventAssetData>())
    for (auto& choice : event->resultList) {
      // What a choice takes is checked like what it gives.
      needItems("EventAssetData, " + event->key, choice.use);
      needItems("EventAssetData, " + event->key, choice.results);
    }
  for (auto& quest : All<QuestAssetData>()) {
    const std::string where = "QuestAssetData, " + quest->key;
    needItems(where, quest->rewards);
    // The text is worded to run on into the error: "value, a number, is missing".
    need(M::TryNumber<int>(quest->value), where + ": value, a number,");
    // Only a MAIN quest needs a number as its tier; for other types the tier is left unchecked.
    need(quest->type != "MAIN" || M::TryNumber<int>(quest->tier), where + ": tier, a number,");
  }
  for (auto& mission : All<MissionAssetData>())
    for (auto& step : mission->rewards) needItems("MissionAssetData, " + mission->key, step);
  // A recipe has the key of an item, so there must be an item row under the same key.
  for (auto& recipe : All<RecipeAssetData>()) need(Find<ItemAssetData>(recipe->key), "ItemAssetData, " + recipe->key);
  for (auto& map : All<MapAssetData>())
    for (auto& [id, spot] : map->mapData.spotDataMap)
      need(Find<EventAssetData>(spot.fix), "MapAssetData, " + map->key + ", " + id + ": event " + spot.fix);
  const auto home = Find<MapAssetData>(World::home);
  // Has to come before the loop, which reads through `home`.
  need(home, std::string("MapAssetData, ") + World::home);
  for (auto& [server, channels] : home->channel)
    if (channels < 1) throw M::Error("MapAssetData, " + home->key + ": everybody comes home, also on " + server);
  // Starting at -1 lets the first level have 0 and refuses negative numbers. The comparison is
  // strict, in the order in which All gives the levels: 0, 100, 100 fails at the third.
  int64_t before = -1;
  for (auto& level : All<MinoAssetData>()) {
    if (level->exp <= before) throw M::Error("MinoAssetData, " + level->key + ": exp must rise");
    before = level->exp;
  }
}

// Compares lists that are read by a common index. Each message names the sheet, the row and both
// fields, so the row can be found from the error alone.
void Sheets::CheckLengths() const {
  for (auto& row : All<RecipeAssetData>()) {
    Match("RecipeAssetData, " + row->key + ": goods and count", row->goods, row->count);
    // An empty `percent` is allowed and skips the comparison; once it has entries, there must be
    // one for each of the goods.
    if (!row->percent.empty()) Match("RecipeAssetData, " + row->key + ": goods and percent", row->goods, row->percent);
  }
  for (auto& row : All<MinoSkillAssetData>()) {
    Match("MinoSkillAssetData, " + row->key + ": goods and count", row->goods, row->count);
    // NeedEqual instead of Match: only the outer lengths have to agree here, whatever the elements
    // hold.
    NeedEqual("MinoSkillAssetData, " + row->key + ": goods and ability", row->goods.size(), row->ability.size());
  }
  for (auto& row : All<SkillAssetData>())
    Match("SkillAssetData, " + row->key + ": mp and frequency", row->mp, row->frequency);
  for (auto& row : All<MissionAssetData>())
    Match("MissionAssetData, " + row->key + ": values and rewards", row->values, row->rewards);
  // Three separate pairs: each list of limits has its own rewards, and the pairs may differ in
  // length from one another.
  for (auto& row : All<LeagueAssetData>()) {
    Match("LeagueAssetData, " + row->key + ": IP and rewardIP", row->IP, row->rewardIP);
    Match("LeagueAssetData, " + row->key + ": CP and rewardCP", row->CP, row->rewardCP);
    Match("LeagueAssetData, " + row->key + ": rankIndex and rewardRank", row->rankIndex, row->rewardRank);
  }
  for (auto& row : All<ItemAssetData>())
    Match("ItemAssetData, " + row->key + ": reinforceAbilityLevel and reinforceAbility", row->reinforceAbilityLevel,
          row->reinforceAbility);
  // Avatars and pets share these fields. With 3 abilities and 5 entries in `keep`, `abilityValue`
  // needs 3 lists of 5 values each.
  const auto checkCompanion = [](const std::string& name, const auto& row) {  // each level has its own
    Match(name + ": ability and abilityValue", row.ability, row.abilityValue);
    for (auto& values : row.abilityValue) Match(name + ": keep and abilityValue", row.keep, values);
  };
  for (auto& row : All<AvatarAssetData>()) {
    checkCompanion("AvatarAssetData, " + row->key, *row);
    Match("AvatarAssetData, " + row->key + ": link and linkValue", row->link, row->linkValue);
    // The links of an avatar follow the same pattern as its abilities: a list for each link, as
    // long as `keep`.
    for (auto& values : row->linkValue)
      Match("AvatarAssetData, " + row->key + ": keep and linkValue", row->keep, values);
  }
  for (auto& row : All<PetAssetData>()) checkCompanion("PetAssetData, " + row->key, *row);
}

}
