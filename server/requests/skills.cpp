// What a character learns and carries, and how it grows.
#include "game/data/effects/effect_value.h"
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

constexpr std::string_view sets[] = {"skill", "skill1", "skill2"};

std::string_view SetOf(const Request& request, size_t place) { return sets[request.Whole(place)]; }
std::string SlotOf(const Request& request, size_t place) {
  const std::string slot = request.Text(place);
  for (int i = 0; i < request.world.sheets.Share<int>("SKILL_BUTTON"); ++i)
    if (slot == "A" + std::to_string(i)) return slot;
  throw Refusal{"WRONG_ARGUMENT"};
}
const json::object& ButtonsOf(const Request& request, std::string_view set) {
  return request.changes.Of("Preset").at(set).as_object();
}

const json::object* Learned(const Request& request, const std::string& category) {  // skill → level; none: nothing yet
  const json::value* record = request.changes.Of("MinoData").at("skill").as_object().if_contains(category);
  return record ? &record->at("skillMap").as_object() : nullptr;
}

void RegistSkill(Request& request) {  // skill, set, slot
  const std::string skill = request.Text(0), slot = SlotOf(request, 2);
  const std::string_view set = SetOf(request, 1);
  const json::object* learned = Learned(request, "ACTIVE");
  if (!learned || !learned->contains(skill)) throw Refusal{"NOT_FOUND_DATA"};
  std::string before;  // it moves: no set has it twice
  for (auto& button : ButtonsOf(request, set))
    if (button.value().at("id").as_string() == skill) before = button.key();
  if (before == slot) return;
  if (!before.empty()) request.changes.Entry("Preset", set, before, nullptr);
  request.changes.Entry("Preset", set, slot, {{"id", skill}, {"on", true}});
}

void UnregistSkill(Request& request) {  // set, slot
  const std::string_view set = SetOf(request, 0);
  const std::string slot = SlotOf(request, 1);
  if (!ButtonsOf(request, set).contains(slot)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Entry("Preset", set, slot, nullptr);
}

void SetSkillOn(Request& request) {  // slot of the set in use, on
  const std::string slot = SlotOf(request, 0);
  const std::string_view set = sets[NumberIn<Whole>(request.changes.Of("Preset"), "si")];
  const json::value* button = ButtonsOf(request, set).if_contains(slot);
  if (!button) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Entry("Preset", set, slot, {{"id", button->at("id")}, {"on", request.On(1)}});
}

void SetSkillIndex(Request& request) {  // which of the three sets
  request.changes.Field("Preset", "si", request.Whole(0));
}

// ---------------------------------------------------------------- learning

Goods CostOf(const MinoSkillAssetData& row, int level, const M::List<int>& choices) {
  Goods costs;
  const auto& groups = row.goods[level];
  if (choices.size() != groups.size()) throw Refusal{"WRONG_ARGUMENT"};
  for (size_t i = 0; i < groups.size(); ++i) {
    if (static_cast<size_t>(choices[i]) >= groups[i].size()) throw Refusal{"WRONG_ARGUMENT"};
    costs.push_back({groups[i][choices[i]], row.count[level][i][choices[i]]});
  }
  return costs;
}

void CheckEvolution(const Request& request, const MinoSkillAssetData& row, const json::object* learned) {
  if (row.prev.empty()) return;
  const auto before = request.world.sheets.Find<MinoSkillAssetData>(row.prev);
  const json::value* level = learned ? learned->if_contains(row.prev) : nullptr;
  if (!before || !level || level->to_number<size_t>() + 1 < before->goods.size()) throw Refusal{"NOT_READY"};
}

void ReplaceOnButtons(Request& request, const std::string& from, const std::string& to) {
  for (std::string_view set : sets)
    for (auto& button : json::object(ButtonsOf(request, set)))
      if (button.value().at("id").as_string() == from)
        request.changes.Entry("Preset", set, button.key(), {{"id", to}, {"on", button.value().at("on")}});
}

void LearnSkill(Request& request) {  // category, skill, level, which alternative of each material
  const std::string category = request.Text(0), skill = request.Text(1);
  const auto row = request.RowOf<MinoSkillAssetData>(1);
  if (row->category != category) throw Refusal{"NOT_FOUND_DATA"};
  const json::object* learned = Learned(request, category);
  const json::value* known = learned ? learned->if_contains(skill) : nullptr;
  const int level = request.Whole(2), next = known ? known->to_number<int>() + 1 : 0;
  if (next >= static_cast<int>(row->goods.size())) throw Refusal{"ALREADY_MAX_LEVEL"};
  if (level != next) throw Refusal{"WRONG_ARGUMENT"};
  if (level == 0) CheckEvolution(request, *row, learned);

  json::object levels = learned ? *learned : json::object();
  levels[skill] = level;
  Pay(request.world, request.changes, CostOf(*row, level, request.Wholes(3)));
  request.changes.Entry("MinoData", "skill", category, {{"id", category}, {"skillMap", std::move(levels)}});
  if (level == 0 && !row->prev.empty()) ReplaceOnButtons(request, row->prev, skill);
  Happened(request.world, request.changes, "SKILL", {{"KEY", skill}}, 1);
}

// ---------------------------------------------------------------- points and potions

Whole PointsOf(const Request& request) {
  const json::object& mino = request.changes.Of("MinoData");
  return NumberIn<Whole>(mino, "STR") + NumberIn<Whole>(mino, "CON") + NumberIn<Whole>(mino, "INT");
}
Whole GradeAt(const Request& request, Whole points) {
  return points / request.world.sheets.Share<int>("STAT_GRADE") + 1;
}
M::Ptr<MinoAssetData> GradeRow(const Request& request, Whole grade) {
  const auto row = request.world.sheets.Find<MinoAssetData>(std::to_string(grade));
  return row ? row : throw Refusal{"NOT_FOUND_DATA"};
}

void StatUp(Request& request) {  // stat, how many times; each costs gold and may fail
  constexpr int pointsOfOne = 4;
  const std::string stat = request.Text(0);
  const int steps = request.Whole(1);
  if (stat != "STR" && stat != "CON" && stat != "INT") throw Refusal{"WRONG_ARGUMENT"};
  const Whole before = NumberIn<Whole>(request.changes.Of("MinoData"), stat), others = PointsOf(request) - before;
  const Whole limit = request.world.sheets.Share<Whole>("STAT_" + stat + "_MAX") * pointsOfOne;
  const Whole gold = CountOf(request.player, "GOLD");
  Whole points = before, cost = 0;
  const char* stop = nullptr;
  for (int i = 0; i < steps && !stop; ++i) {
    const auto row = GradeRow(request, GradeAt(request, others + points));
    if (row->statGold <= 0) throw Refusal{"NOT_FOUND_DATA"};
    if (points >= limit)
      stop = "MAX";
    else if (cost + row->statGold > gold)
      stop = "GOLD";
    else {
      const bool isFirst = others + points == 0;  // it always comes off
      cost += row->statGold;
      points += request.world.luck.Whole(100) < (isFirst ? 100 : row->statPer);
    }
  }
  if (cost == 0) throw Refusal{stop == std::string_view("MAX") ? "ALREADY_STAT_MAX" : "NOT_ENOUGH_PROPERTY"};
  Pay(request.world, request.changes, {{"GOLD", cost}});
  request.answer.data = points - before;
  if (stop) request.answer.ext = {{"STOP", stop}};
  if (points == before) return;
  request.changes.Field("MinoData", stat, points);
  Happened(request.world, request.changes, "STAT", {{"KEY", stat}}, static_cast<int>(points - before));
}

void StatReset(Request& request) {
  const Whole grade = GradeAt(request, PointsOf(request)), least = request.world.sheets.Share<int>("STAT_RESET_GRADE");
  if (grade < least) throw Refusal{"NOT_ENOUGH_STAT_RESET_GRADE"};
  const auto row = GradeRow(request, grade - least + 1);
  for (const char* stat : {"STR", "CON", "INT"}) request.changes.Field("MinoData", stat, 0);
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
  const auto raised =
      static_cast<size_t>(NumberIn<Whole>(request.changes.Of("LoadData").at("effect").as_object(), effect));
  const size_t round = raised / parts->size();  // each part in turn, then the price rises
  if (round >= cost->size()) throw Refusal{"ALREADY_MAX_LEVEL"};
  Pay(request.world, request.changes, {{"HERB", (*cost)[round]}});
  request.changes.Entry("LoadData", "effect", effect, raised + 1);
}

// ---------------------------------------------------------------- experience lost by a death

constexpr const char* freeReturns = "D_DEAD_RESTORE";  // a mission that counts them

bool IsFree(const Request& request) {  // a few times a day
  const auto row = request.world.sheets.Find<MissionAssetData>(freeReturns);
  return row && NumberIn<Whole>(MissionOf(request.world, request.player, *row), "value") < row->limit;
}

void Restore(Request& request) {  // currency, which death
  const std::string currency = request.Text(0), death = request.Text(1);
  const auto prices = request.world.sheets.Share<M::Dict<std::string, M::List<float>>>("DEAD_RESTORE");
  const auto* price = prices.Find(currency);
  const json::value* lost = request.changes.Of("LoadData").at("dead").as_object().if_contains(death);
  if (!price || !lost) throw Refusal{"NOT_FOUND_DATA"};
  const auto back = static_cast<Whole>((*price)[1] * static_cast<float>(NumberIn<Whole>(lost->as_object(), "exp")));
  const bool isFree = currency == "CASH" && IsFree(request);
  if (!isFree) Pay(request.world, request.changes, {{currency, static_cast<Whole>((*price)[0])}});
  Give(request.world, request.changes, {{"ADD_EXP", back}});
  request.changes.Entry("LoadData", "dead", death, nullptr);
  if (isFree) CountMission(request.world, request.changes, freeReturns, 1);
}

// ---------------------------------------------------------------- the look

void SetCustomData(Request& request) {  // {"GENDER":1,"HAIR":0}: what isn't in it is as everybody has it
  json::object look;
  for (auto& [part, choice] : request.Counts(0)) look[part] = choice;
  SetLook(request, look);
}

}

std::span<const Address> SkillRequests() {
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
