// What a character learns and carries, and how it grows.
#include "game/data/effects/effect_value.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

using Whole = int64_t;

// ---------------------------------------------------------------- skills on buttons

using Buttons = M::Dict<std::string, PresetSkillData> PresetData::*;
// The position here is the set number that requests send and that PresetData::si stores, so
// reordering these would change what saved presets mean. The table of requests declares Below(3)
// to match the length.
constexpr Buttons sets[] = {&PresetData::skill, &PresetData::skill1, &PresetData::skill2};

// Does no range check of its own; it relies on the Below(3) declared for this argument.
Buttons SetOf(const Request& request, size_t place) { return sets[request.Whole(place)]; }
std::string SlotOf(const Request& request, size_t place) {
  const std::string slot = request.Text(place);
  // Builds the slot names one by one and compares: with SKILL_BUTTON at 4, "A0" to "A3" pass,
  // while "A4" and "A03" are refused.
  for (int i = 0; i < request.world.sheets.Share<int>("SKILL_BUTTON"); ++i)
    if (slot == "A" + std::to_string(i)) return slot;
  throw Refusal{"WRONG_ARGUMENT"};
}

void RegistSkill(Request& request) {  // skill, set, slot
  const std::string skill = request.Text(0), slot = SlotOf(request, 2);
  const Buttons set = SetOf(request, 1);
  // Only what is learned in the category "ACTIVE" can go on a button.
  if (!request.player.Get(&MinoData::skill, "ACTIVE").skillMap.Has(skill)) throw Refusal{"NOT_FOUND_DATA"};
  std::string before;  // it moves: no set has it twice
  for (auto& [place, button] : request.player.Get(set))
    if (button.id == skill) before = place;
  // Returning here also keeps the button's on flag: a skill that is switched off isn't switched on
  // by registering it again in its own slot.
  if (before == slot) return;
  if (!before.empty()) request.changes.Remove(set, before);
  // Whatever lay on this slot is overwritten, not swapped: moving a skill from A0 to A2 leaves A0
  // empty and drops the old skill of A2.
  request.changes.Set(set, slot, {skill, true});
}

void UnregistSkill(Request& request) {  // set, slot
  const Buttons set = SetOf(request, 0);
  const std::string slot = SlotOf(request, 1);
  if (!request.player.Holds(set, slot)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Remove(set, slot);
}

void SetSkillOn(Request& request) {  // slot of the set in use, on
  const std::string slot = SlotOf(request, 0);
  const Buttons set = sets[request.player.Get(&PresetData::si)];
  if (!request.player.Holds(set, slot)) throw Refusal{"NOT_FOUND_DATA"};
  // The entry is written whole, so the skill's id is read back and only the flag changes.
  request.changes.Set(set, slot, {request.player.Get(set, slot).id, request.On(1)});
}

void SetSkillIndex(Request& request) {  // which of the three sets
  request.changes.Set(&PresetData::si, request.Whole(0));
}

// ---------------------------------------------------------------- learning

Goods CostOf(const MinoSkillAssetData& row, int level, const M::List<int>& choices) {
  Goods costs;
  // One group for each material of this level, and in each group the alternatives for it. With
  // groups {A, B} and {C}, the choices 1 and 0 cost B and C. The caller must have checked that
  // level is within goods.
  const auto& groups = row.goods[level];
  if (choices.size() != groups.size()) throw Refusal{"WRONG_ARGUMENT"};
  for (size_t i = 0; i < groups.size(); ++i) {
    // The cast turns a negative choice into a huge number, so this one comparison refuses both
    // ends.
    if (static_cast<size_t>(choices[i]) >= groups[i].size()) throw Refusal{"WRONG_ARGUMENT"};
    costs.push_back({groups[i][choices[i]], row.count[level][i][choices[i]]});
  }
  return costs;
}

// A skill with a predecessor needs that one at its top level. Levels count from 0: with 5 levels
// in the sheet, level 4 passes and 3 is refused. The predecessor is looked for in the record of
// the new skill's category.
void CheckEvolution(const Request& request, const MinoSkillAssetData& row, const MinoSkillData& learned) {
  if (row.prev.empty()) return;
  const auto before = request.world.sheets.Find<MinoSkillAssetData>(row.prev);
  const int* level = learned.skillMap.Find(row.prev);
  if (!before || !level || *level + 1 < static_cast<int>(before->goods.size())) throw Refusal{"NOT_READY"};
}

// Puts the evolved skill where its predecessor lay, in all the sets and not just the one in use;
// slot and on flag stay.
void ReplaceOnButtons(Request& request, const std::string& from, const std::string& to) {
  for (const Buttons set : sets)
    for (auto& [slot, button] : request.player.Get(set))
      if (button.id == from) request.changes.Set(set, slot, {to, button.on});
}

void LearnSkill(Request& request) {  // category, skill, level, which alternative of each material
  const std::string category = request.Text(0), skill = request.Text(1);
  const auto row = request.RowOf<MinoSkillAssetData>(1);
  if (row->category != category) throw Refusal{"NOT_FOUND_DATA"};
  // A copy, changed below and written back as a whole.
  MinoSkillData learned = request.player.Get(&MinoData::skill, category);
  const int* known = learned.skillMap.Find(skill);
  // A skill not known yet starts at level 0; one known at 2 goes on to 3. The client has to name
  // that same level, so a request that arrives twice is refused the second time instead of paying
  // for another level.
  const int level = request.Whole(2), next = known ? *known + 1 : 0;
  if (next >= static_cast<int>(row->goods.size())) throw Refusal{"ALREADY_MAX_LEVEL"};
  if (level != next) throw Refusal{"WRONG_ARGUMENT"};
  // The predecessor matters only for the first level; after that the skill stands by itself.
  if (level == 0) CheckEvolution(request, *row, learned);

  // Paid after the checks above and before anything is written. CostOf can still refuse a wrong
  // choice, before Pay is reached.
  Pay(request.world, request.changes, CostOf(*row, level, request.Wholes(3)));
  learned.id = category;
  learned.skillMap[skill] = level;
  request.changes.Set(&MinoData::skill, category, learned);
  if (level == 0 && !row->prev.empty()) ReplaceOnButtons(request, row->prev, skill);
  Happened(request.world, request.changes, "SKILL", {{"KEY", skill}}, 1);
}

// ---------------------------------------------------------------- points and potions

struct Stat {
  std::string_view name;
  int MinoData::* points;
};
// The names are the ones the client sends and also form the sheet keys, such as STAT_STR_MAX.
constexpr Stat stats[] = {{"STR", &MinoData::STR}, {"CON", &MinoData::CON}, {"INT", &MinoData::INT}};

Whole PointsOf(const Request& request) {
  Whole all = 0;
  for (auto& stat : stats) all += request.player.Get(stat.points);
  return all;
}
// Grades start at 1: with STAT_GRADE at 10, a sum of 0 to 9 points is grade 1 and 10 is grade 2.
Whole GradeAt(const Request& request, Whole points) {
  return points / request.world.sheets.Share<int>("STAT_GRADE") + 1;
}
M::Ptr<MinoAssetData> GradeRow(const Request& request, Whole grade) {
  const auto row = request.world.sheets.Find<MinoAssetData>(std::to_string(grade));
  return row ? row : throw Refusal{"NOT_FOUND_DATA"};
}

// Plays all tries on local values first, then pays their sum at once and writes the points once.
// It ends early at the stat's maximum or when the gold wouldn't cover the next try.
void StatUp(Request& request) {  // stat, how many times; each costs gold and may fail
  constexpr int pointsOfOne = 4;
  const std::string name = request.Text(0);
  const int steps = request.Whole(1);
  const auto stat = std::ranges::find(stats, name, &Stat::name);
  if (stat == std::end(stats)) throw Refusal{"WRONG_ARGUMENT"};
  const int before = request.player.Get(stat->points);
  const Whole others = PointsOf(request) - before;
  // The sheet's maximum is in units of four points: 50 there allows 200 here.
  const Whole limit = request.world.sheets.Share<Whole>("STAT_" + name + "_MAX") * pointsOfOne;
  const Whole gold = CountOf(request.player, "GOLD");
  int points = before;
  Whole cost = 0;
  const char* stop = nullptr;
  for (int i = 0; i < steps && !stop; ++i) {
    // Looked up anew for each try, since a point won may lift the grade and with it price and
    // chance.
    const auto row = GradeRow(request, GradeAt(request, others + points));
    // Each try must cost something, because a cost of 0 after the loop is read as no try made.
    if (row->statGold <= 0) throw Refusal{"NOT_FOUND_DATA"};
    if (points >= limit)
      stop = "MAX";
    else if (cost + row->statGold > gold)
      stop = "GOLD";
    else {
      const bool isFirst = others + points == 0;  // it always comes off
      cost += row->statGold;
      // Adds 1 or 0: a draw below statPer wins the point.
      points += request.world.luck.Whole(100) < (isFirst ? 100 : row->statPer);
    }
  }
  if (cost == 0) throw Refusal{stop == std::string_view("MAX") ? "ALREADY_STAT_MAX" : "NOT_ENOUGH_PROPERTY"};
  // Failed tries are paid as well, so gold can go while the points stay; the answer then holds 0
  // and no event is counted.
  Pay(request.world, request.changes, {{"GOLD", cost}});
  request.answer.data = points - before;
  if (stop) request.answer.ext = {{"STOP", stop}};
  if (points == before) return;
  request.changes.Set(stat->points, points);
  Happened(request.world, request.changes, "STAT", {{"KEY", name}}, points - before);
}

void StatReset(Request& request) {
  const Whole grade = GradeAt(request, PointsOf(request)), least = request.world.sheets.Share<int>("STAT_RESET_GRADE");
  if (grade < least) throw Refusal{"NOT_ENOUGH_STAT_RESET_GRADE"};
  // The reward rows count from the least grade that may reset: with 5 as the least, grade 5 gets
  // row 1 and grade 7 gets row 3. A missing row refuses before any point is lost.
  const auto row = GradeRow(request, grade - least + 1);
  for (auto& stat : stats) request.changes.Set(stat.points, 0);
  for (const std::string& reward : {row->statR1, row->statR2}) {
    if (reward.empty()) continue;
    Give(request.world, request.changes, {{reward, 1}});
    TellGain(request.answer, {{reward, 1}});
  }
}

void EffectUp(Request& request) {  // effect
  const std::string effect = request.Text(0);
  const auto costs = request.world.sheets.Share<M::Dict<std::string, M::List<int>>>("EFFECT_COST");
  const auto effects = request.world.sheets.Share<M::Dict<std::string, M::List<EffectValueData>>>("EFFECT");
  const auto* cost = costs.Find(effect);
  const auto* parts = effects.Find(effect);
  if (!cost || !parts || parts->empty()) throw Refusal{"NOT_FOUND_DATA"};
  const int raised = request.player.Get(&LoadData::effect, effect);
  // With three parts, raises 0 to 2 pay the first price and 3 to 5 the second; two prices
  // therefore allow six raises in all.
  const size_t round = raised / parts->size();  // each part in turn, then the price rises
  if (round >= cost->size()) throw Refusal{"ALREADY_MAX_LEVEL"};
  Pay(request.world, request.changes, {{"HERB", (*cost)[round]}});
  request.changes.Set(&LoadData::effect, effect, raised + 1);
}

// ---------------------------------------------------------------- experience lost by a death

constexpr const char* freeReturns = "D_DEAD_RESTORE";  // a mission that counts them

bool IsFree(const Request& request) {  // a few times a day
  const auto row = request.world.sheets.Find<MissionAssetData>(freeReturns);
  // Without the mission's row nothing is free.
  return row && MissionOf(request.world, request.player, *row).value < row->limit;
}

void Restore(Request& request) {  // currency, which death
  const std::string currency = request.Text(0), death = request.Text(1);
  const auto prices = request.world.sheets.Share<M::Dict<std::string, M::List<float>>>("DEAD_RESTORE");
  const auto* price = prices.Find(currency);
  if (!price || !request.player.Holds(&LoadData::dead, death)) throw Refusal{"NOT_FOUND_DATA"};
  const int64_t lost = request.player.Get(&LoadData::dead, death).exp;
  // The first number of a price is what is paid, the second the share that comes back: {50, 0.5}
  // returns 500 of 1000 lost for 50. Fractions are cut off.
  const auto back = static_cast<Whole>((*price)[1] * static_cast<float>(lost));
  // Only the price in CASH is waived; another currency is charged even while free returns remain.
  const bool isFree = currency == "CASH" && IsFree(request);
  if (!isFree) Pay(request.world, request.changes, {{currency, static_cast<Whole>((*price)[0])}});
  Give(request.world, request.changes, {{"ADD_EXP", back}});
  // The record of the death goes, so the same one can't be restored twice.
  request.changes.Remove(&LoadData::dead, death);
  if (isFree) CountMission(request.world, request.changes, freeReturns, 1);
}

// ---------------------------------------------------------------- the look

void SetCustomData(Request& request) {  // {"GENDER":1,"HAIR":0}: what isn't in it is as everybody has it
  SetLook(request, request.Counts(0));
}

}

std::span<const Address> SkillRequests() {
  // Each entry declares the arguments in the order in which its handler reads them by position, so
  // both must change together. The array is static because the returned span only points at it.
  static constexpr Address all[] = {
      {"Mino.RegistSkill", RegistSkill, {aKey, Below(3), aKey}},
      {"Mino.UnregistSkill", UnregistSkill, {Below(3), aKey}},
      {"Mino.SetSkillOn", SetSkillOn, {aKey, aFlag}},
      {"Mino.SetSkillIndex", SetSkillIndex, {Below(3)}},
      {"Mino.LearnSkill", LearnSkill, {aKey, aRow<MinoSkillAssetData>, aWhole, Some(aWhole)}},
      {"Mino.StatUp", StatUp, {aKey, UpTo(100)}},
      {"Mino.StatReset", StatReset},
      {"Mino.EffectUp", EffectUp, {aKey}},
      {"Mino.Restore", Restore, {aKey, aKey}},
      {"Mino.SetCustomData", SetCustomData, {ByName(aWhole)}}};
  return all;
}

}
