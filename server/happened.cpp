/*
 * Turns a word for something that happened, such as F_KILL or ATTEND, and facts about it into
 * progress on quests, missions and leagues. Happened is the entry: it raises the player's quests,
 * then the fights of the place they stand in, then missions, and last hands the same word to the
 * leagues. Mission records are written to the player's state and to the client's answer together.
 * The functions that open story steps work on the Player alone, without Changes, so their caller
 * has to bring the client up to date.
 */
#include "server/happened.h"

#include "game/data/records/companion_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/social/leagues.h"
#include "server/world.h"

namespace server {

namespace {

// A fact that is absent leaves the condition unmet. So does a comparison that yields no result,
// since met starts as false and only IsQualify can raise it.
bool IsMet(const ConditionAssetData& row, const Facts& facts) {
  const std::string* fact = facts.Find(row.key);
  bool met = false;
  if (fact) M::Quietly("Happened", [&] { met = row.condition.IsQualify(*fact); });
  return met;
}

struct Event {
  std::string_view word;
  const Facts& facts;
  int count;

  int CountIn(const World& world, const QuestData& quest) const {  // how much further it gets; 0: it doesn't count
    // An inactive quest gets 0 here, just like a finished one, and that also spares it the search
    // for its row.
    const int missing = quest.active ? quest.target - quest.value : 0;
    const auto row = missing > 0 ? world.sheets.Find<QuestAssetData>(quest.key) : nullptr;
    // Taking the smaller number keeps a value from passing its target: at 7 of 10, a count of 5
    // yields 3.
    return row && row->mission == word && AreMet(row->condition, facts) ? std::min(count, missing) : 0;
  }
};

MissionValueData CountedMission(const World& world, const Player& player, const MissionAssetData& row, int by) {
  MissionValueData record = MissionOf(world, player, row);
  // The sum is formed only when it fits an int. With a value of INT_MAX - 2 and by at 5, 5 < 2 is
  // false and the record stops at INT_MAX.
  record.value = by < INT_MAX - record.value ? record.value + by : INT_MAX;
  return record;
}

json::object& MissionRecords(Player& player) {  // one group of all: the client doesn't ask for others
  return player.Model("MissionSetData").at("missionDataMap").at("0").at("dataMap").as_object();
}
void SetMissions(Changes& changes, const M::Dict<std::string, MissionValueData>& records) {
  if (records.empty()) return;
  json::value told;
  M::ToJson(records, told);
  // The records are copied into the player's state first, because the next line moves them away
  // into the answer.
  for (auto& record : told.as_object()) MissionRecords(changes.player)[record.key()] = record.value();
  changes.answer.Call("MissionControl.UpdateMissionValueDataDic", ListOf(std::move(told)));
}

void CountFights(const World& world, Changes& changes, Place& place, int count) {  // everybody there gets on with it
  for (size_t i = 0; i < place.quests.size(); ++i) {
    json::object& quest = place.quests[i].as_object();
    const int value = NumberIn(quest, "value"), target = NumberIn(quest, "target");
    // The same index reads the quest and its logic, so a place's quests must keep the order of its
    // map's questLogic.
    if (place.map->mapData.questLogic[i].condition.mission != "MAP_BATTLE" || !quest.at("active").as_bool()) continue;
    if (value >= target) continue;
    quest["value"] = std::min(value + count, target);
    // The patch carries the whole quest, so it is built after the new value is in. Both the answer
    // and the others in the place get this one patch.
    const json::array patch{"PlaceData", "quest", i, quest};
    changes.answer.Call("ModelControl.UpdateListAt", patch);
    world.Tell(place, {Update("ILIST_AT", patch)}, &changes.player);
  }
}

void CountQuests(const World& world, Changes& changes, const Event& event) {
  // The lambda raises the quest it is given and says whether anything was added. Only then is the
  // quest set, so one that the event doesn't touch causes no change.
  const auto counts = [&](QuestData& quest) {
    const int more = event.CountIn(world, quest);
    quest.value += more;
    return more > 0;
  };
  const auto main = changes.player.Get(&QuestSetData::mainList);
  for (size_t i = 0; i < main.size(); ++i)
    if (counts(*main[i])) changes.SetAt(&QuestSetData::mainList, i, *main[i]);
  for (auto& [type, quest] : changes.player.Get(&QuestSetData::sub))
    if (counts(*quest)) changes.Set(&QuestSetData::sub, type, *quest);
  const auto side = changes.player.Get(&QuestSetData::side);
  if (counts(*side)) changes.Set(&QuestSetData::side, *side);
}

}

bool AreMet(const M::List<ConditionAssetData>& conditions, const Facts& facts) {
  bool hasAny = false, any = false;
  for (auto& row : conditions) {
    const bool met = IsMet(row, facts);
    if (row.type == ConditionAssetData::ANY) {
      hasAny = true;
      any |= met;
    } else if (!met)
      return false;
  }
  // With no ANY row, getting this far is enough, so an empty list is met. ANY rows of false and
  // true give true; false alone gives false, even when the other rows are met.
  return any || !hasAny;
}

void Happened(World& world, Changes& changes, std::string_view word, const Facts& facts, int count) {
  if (count <= 0) return;
  CountQuests(world, changes, {word, facts, count});
  if (word == "F_KILL" && changes.player.place) CountFights(world, changes, *changes.player.place, count);
  // Gathered first, so that the client hears of all missions in one call, however many rows share
  // the word.
  M::Dict<std::string, MissionValueData> missions;
  for (auto& row : world.sheets.All<MissionAssetData>())
    if (row->mission == word && row->IsOpen(world.clock.Now()))
      missions[row->key] = CountedMission(world, changes.player, *row, count);
  SetMissions(changes, missions);
  CountInLeagues(world, changes.player, word, facts, count);
}

namespace {

M::List<M::Ptr<QuestData>> QuestsOf(const Player& player) {  // of the story, and given by somebody
  // This is a list of its own, so adding the others' quests doesn't lengthen the player's main
  // list.
  auto quests = player.Get(&QuestSetData::mainList);
  for (auto& [type, quest] : player.Get(&QuestSetData::sub)) quests.push_back(quest);
  return quests;
}

void AddFoesWith(const World& world, const std::string& item, M::List<std::string>& foes) {  // no boss: others have it
  for (auto& loot : world.sheets.All<LootAssetData>()) {
    // A loot row has the same key as the monster that drops it, which is how an item leads to its
    // foes.
    const auto row = loot->resultMap.Has(item) ? world.sheets.Find<MonsterAssetData>(loot->key) : nullptr;
    if (row && row->type != "BOSS") foes.push_back(row->key);
  }
}

}

// A kill quest names its foe outright. A quest to hand something in names an item, which stands
// for the foes that drop it for as long as the player holds fewer than the target. A foe that two
// quests want is listed twice.
M::List<std::string> FoesAskedFor(const World& world, const Player& player) {
  M::List<std::string> foes;
  for (auto& quest : QuestsOf(player)) {
    const auto row = quest->value < quest->target ? world.sheets.Find<QuestAssetData>(quest->key) : nullptr;
    if (!row) continue;
    for (auto& wish : row->condition) {
      const std::string& wanted = wish.condition.value;
      if (row->mission == "F_KILL" && wish.key == "KEY") foes.push_back(wanted);
      const bool isToHandIn = row->mission == "QUEST_OFFER" && wish.key == "ITEM_KEY";
      if (isToHandIn && CountOf(player, wanted) < quest->target) AddFoesWith(world, wanted, foes);
    }
  }
  return foes;
}

int StillCounted(const World& world, const Player& player, std::string_view word, const Facts& facts) {
  auto quests = QuestsOf(player);
  quests.push_back(player.Get(&QuestSetData::side));
  int most = 0;
  // A count of INT_MAX makes CountIn return all that a quest still misses. One event counts for
  // several quests at once, hence the largest and not the sum: 3 and 8 missing give 8.
  for (auto& quest : quests) most = std::max(most, Event{word, facts, INT_MAX}.CountIn(world, *quest));
  return most;
}

void Attend(World& world, Changes& changes) {
  const auto days = world.sheets.Find<MissionAssetData>("D_ATTEND");
  // A value of 0 in the current period means they haven't attended. Happened must raise this very
  // record to close the door again, so the D_ATTEND row needs ATTEND as its mission.
  if (days && MissionOf(world, changes.player, *days).value == 0) Happened(world, changes, "ATTEND", {}, 1);
}
void AttendAtMidnight(World& world) {
  world.clock.Each(M::Calendar::DAY, [&world] {
    for (auto& [id, player] : world.players) {
      // Whoever is away is passed over here; FirstPush calls Attend for them when they log in.
      if (!player->connection) continue;
      Changes changes(world, *player);
      Attend(world, changes);
    }
  });
}

MissionValueData MissionOf(const World& world, const Player& player, const MissionAssetData& row) {
  MissionValueData record, fresh;
  if (auto* kept = MissionRecords(const_cast<Player&>(player)).if_contains(row.key))
    M::Quietly("MissionOf", [&] { M::FromJson(record, *kept); });  // a damaged one stops no other from counting
  fresh.id = row.PeriodID(world.clock.Now());
  // A row without a period ID keeps its record for good. Otherwise a record from another period
  // gives way to a fresh one, but the stored one stays until somebody writes the mission.
  return fresh.id.empty() || record.id == fresh.id ? record : fresh;
}
void SetMission(Changes& changes, const std::string& key, const MissionValueData& record) {
  SetMissions(changes, {{key, record}});
}
void CountMission(World& world, Changes& changes, const std::string& key, int by) {
  if (auto row = world.sheets.Find<MissionAssetData>(key))
    SetMission(changes, key, CountedMission(world, changes.player, *row, by));
}

M::Ptr<QuestData> QuestOf(const QuestAssetData& row) {
  const auto quest = M::Make<QuestData>();
  quest->key = row.key;
  quest->target = M::ParseNumber<int>(row.value);
  quest->active = true;
  return quest;
}

// Replaces the whole main list, and numbers the quests from 0 in the order of the sheet. The tier
// is compared as text, so step 3 takes the rows that say exactly "3".
void OpenStep(const Sheets& sheets, Player& player, int step) {
  M::List<M::Ptr<QuestData>> quests;
  for (auto& row : sheets.All<QuestAssetData>()) {
    if (row->type != "MAIN" || row->tier != std::to_string(step)) continue;
    quests.push_back(QuestOf(*row));
    quests.back()->index = static_cast<int>(quests.size()) - 1;
  }
  player.Set(&QuestSetData::mainList, quests);
  player.Set(&QuestSetData::step, step);
}

namespace {

bool IsLastWord(const QuestAssetData& row) {  // that new tales come soon
  return std::ranges::any_of(row.condition, [](auto& one) { return one.condition.value == "NEW_TALES"; });
}

}

bool OpenStepAfter(const Sheets& sheets, Player& player, int step) {
  int next = INT_MAX, lastWord = INT_MAX;
  for (auto& row : sheets.All<QuestAssetData>()) {
    const int tier = row->type == "MAIN" ? M::ParseNumber<int>(row->tier) : 0;
    // Two minimums are kept apart. From step 4, with a last word at 5 and an ordinary chapter at
    // 7, step 7 opens; without the 7, step 5 does.
    int& nearest = IsLastWord(*row) ? lastWord : next;
    if (tier > step) nearest = std::min(nearest, tier);
  }
  if (next == INT_MAX) next = lastWord;  // it is heard when nothing follows
  if (next == INT_MAX) return false;
  OpenStep(sheets, player, next);
  return true;
}
bool OpenNextStep(const Sheets& sheets, Player& player) {
  const auto open = player.Get(&QuestSetData::mainList);
  const bool isPaid = std::ranges::all_of(open, [&](auto& quest) {  // a chapter that is told no more holds nobody up
    const auto row = sheets.Find<QuestAssetData>(quest->key);
    return quest->reward || !row || IsLastWord(*row);
  });
  // An empty list must be ruled out by itself, since all_of is true for it.
  return !open.empty() && isPaid && OpenStepAfter(sheets, player, player.Get(&QuestSetData::step));
}

namespace {

bool IsTold(const Sheets& sheets, const Player& player, const QuestAssetData& quest) {
  const auto map = quest.condition.empty() ? nullptr : sheets.Find<MapAssetData>(quest.condition[0].condition.value);
  // The number behind the last underscore of the map's key is compared with how far the player's
  // story has come in that region: a key that ends in _12 is told once the story stands at 12 or
  // more.
  return map &&
         M::ParseNumber<int>(map->key.substr(map->key.rfind('_') + 1)) <= player.Get(&LoadData::story, map->region);
}

// What one can do but once, or wouldn't do again for a chapter: play a told story, leave a guild to join one.
bool IsDoneAlready(const Sheets& sheets, const Player& player, const QuestAssetData& quest) {
  if (quest.mission == "STORY") return IsTold(sheets, player, quest);
  if (quest.mission == "GUILD") return player.guild;
  if (quest.mission == "ARTIFACT") return !player.Get(&LoadData::artifact).empty();
  return false;
}

}

void CountWhatIsDone(const Sheets& sheets, Player& player) {
  const auto quests = player.Get(&QuestSetData::mainList);
  for (auto& quest : quests) {
    const auto row = sheets.Find<QuestAssetData>(quest->key);
    if (!row) continue;
    quest->target = std::min(quest->target, M::ParseNumber<int>(row->value));  // it may have asked for more once
    // Uses the target as just lowered. At 8 of 10, with a row that now asks for 5, the quest
    // becomes 5 of 5.
    quest->value = IsDoneAlready(sheets, player, *row) ? quest->target : std::min(quest->value, quest->target);
  }
  player.Set(&QuestSetData::mainList, quests);
}

}
