#include "game/data/sheets/asset_world.h"
#include "lib/assets/key_value_data.h"
#include "server/economy/goods.h"
#include "server/fights/blow.h"
#include "server/run.h"

namespace server {

namespace {

void Comeback(Request& request) {
  if (!request.player.place || !IsRun(*request.player.place)) throw Refusal{"NOT_FOUND_MAP"};
  LeaveRun(request.player, request.answer);
  request.world.Move(request.player, request.world.Home(request.player), request.answer);
}

int64_t CountIn(const json::object& counts, const std::string& key) {
  const json::value* count = counts.if_contains(key);
  return count ? count->to_number<int64_t>() : 0;
}

// ---------------------------------------------------------------- what somebody does on the way

constexpr int64_t restHeals = 30;  // % of the most health

void CheckRun(const Request& request) {
  if (!request.player.place || !IsRun(*request.player.place)) throw Refusal{"NOT_FOUND_MAP"};
  if (request.player.IsDead()) throw Refusal{"NOT_READY"};
}
void CheckSpot(const Request& request) {
  CheckRun(request);
  if (!request.player.place->spots.contains(request.Text(0))) throw Refusal{"NOT_FOUND_DATA"};
}
void Count(Request& request, const char* counts, const std::string& key, int64_t by) {  // in the run's own record
  const int64_t count = CountIn(request.changes.Of("ExplorationData").at(counts).as_object(), key) + by;
  request.changes.Entry("ExplorationData", counts, key, count ? json::value(count) : nullptr);
}

void UseSkill(Request& request) {  // spot, skill
  CheckSpot(request);
  Player& player = request.player;
  const auto skill = request.RowOf<SkillAssetData>(1);
  const std::string& key = skill->key;
  const int level = player.LevelOf(key);
  if (level < 0 || !skill->shape.size.empty()) throw Refusal{"NOT_FOUND_DATA"};
  if (ReadinessOf(request.world, player, *skill, level) != Readiness::READY) throw Refusal{"NOT_READY"};
  Use(request.world, player, key, "");
  Count(request, "battle", key, 1);
}
void UseSingleItem(Request& request) {  // spot, item, its id
  CheckSpot(request);
  UseUp(request, request.Text(2), request.Text(1));
  Count(request, "battle", request.Text(1), 1);
}
void UseItem(Request& request) {  // spot, item, how many: one, if nothing is said
  CheckSpot(request);
  const std::string item = request.Text(1);
  const int count = request.arguments.size() > 2 ? request.Whole(2) : 1;
  Pay(request.world, request.changes, {{item, count}});
  Count(request, "battle", item, count);
}
void UseBagItem(Request& request) {  // spot, item, how many
  CheckSpot(request);
  const std::string item = request.Text(1);
  const int count = request.Whole(2);
  if (CountIn(request.changes.Of("ExplorationData").at("bag").as_object(), item) < count)
    throw Refusal{"NOT_ENOUGH_ITEM"};
  Count(request, "bag", item, -count);
}
void ProcessWithMatch(Request& request) {  // spot, the guess
  CheckSpot(request);
  Count(request, "battle", "MATCH", 1);
}

void Rest(Request& request) {
  constexpr int64_t calm = 10'000;  // since the last blow
  CheckRun(request);
  if (request.world.clock.Now() - request.player.harmed < calm) throw Refusal{"NOT_READY"};
  Heal(request.world, request.changes, static_cast<int>(request.player.MostHealth() * restHeals / 100));
  Count(request, "battle", "REST", 1);
}
void RestWithStamina(Request& request) {
  Pay(request.world, request.changes, {{"STAMINA", 1}});
  Rest(request);
}

// ---------------------------------------------------------------- a region's goals

void RegistItem(Request& request) {  // the next hand-in of a region's goal
  const auto row = request.RowOf<RegionAssetData>(0);
  if (row->type != REGION_REWARD_TYPE::ITEM) throw Refusal{"NOT_FOUND_DATA"};
  const json::object& regions = request.changes.Of("ExplorationSetData").at("regionMap").as_object();
  json::object region{{"reward", 0}};
  for (const char* goals : {"item", "sights", "cave", "quest"}) region[goals] = json::object();
  if (const json::value* known = regions.if_contains(row->region)) region = known->as_object();
  json::object& items = region.at("item").as_object();
  const auto step = static_cast<size_t>(CountIn(items, row->id));
  if (step >= row->values.size()) throw Refusal{"ALREADY_DONE"};
  Pay(request.world, request.changes, {{row->id, row->values[step]}});
  if (step < row->rewards.size()) Present(request.world, request.changes, row->rewards[step]);
  items[row->id] = step + 1;
  request.changes.Entry("ExplorationSetData", "regionMap", row->region, region);
}

}

std::span<const Address> ExplorationRequests() {
  static constexpr Address all[] = {{"Exploration.Comeback", Comeback},
                                    {"Exploration.UseSkill", UseSkill, {aKey, aRow<SkillAssetData>}},
                                    {"Exploration.UseItem", UseItem, {aKey, aKey}},
                                    {"Exploration.UseItem", UseItem, {aKey, aKey, UpTo(mostThings)}},
                                    {"Exploration.UseItem", UseSingleItem, {aKey, aKey, aThing}},
                                    {"Exploration.UseBagItem", UseBagItem, {aKey, aKey, UpTo(mostThings)}},
                                    {"Exploration.ProcessWithMatch", ProcessWithMatch, {aKey, Some(aWhole)}},
                                    {"Exploration.RestWithAD", Rest},
                                    {"Exploration.RestWithStamina", RestWithStamina},
                                    {"Region.RegistItem", RegistItem, {aRow<RegionAssetData>}}};
  return all;
}

}
