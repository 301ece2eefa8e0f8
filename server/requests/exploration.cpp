/*
 * Handles what a player does in a run: use skills and things at a spot, rest, or leave. CheckRun
 * and CheckSpot guard the actions on the way, which then add to a count in the run's record, under
 * a key or a fixed word. RegistItem stands apart: it takes the hand-ins for a region's goals and
 * doesn't ask for a run.
 */
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "lib/assets/key_value_data.h"
#include "server/economy/goods.h"
#include "server/fights/blow.h"
#include "server/run.h"

namespace server {

namespace {

void Comeback(Request& request) {
  // Unlike CheckRun, this lets the dead pass, so they can go home too.
  if (!request.player.place || !IsRun(*request.player.place)) throw Refusal{"NOT_FOUND_MAP"};
  // Before Move, while the player's place is still the run.
  LeaveRun(request.player, request.answer);
  request.world.Move(request.player, request.world.Home(request.player), request.answer);
}

// ---------------------------------------------------------------- what somebody does on the way

constexpr int64_t restHeals = 30;  // % of the most health

void CheckRun(const Request& request) {
  if (!request.player.place || !IsRun(*request.player.place)) throw Refusal{"NOT_FOUND_MAP"};
  if (request.player.IsDead()) throw Refusal{"NOT_READY"};
}
void CheckSpot(const Request& request) {
  // Looks at the run first, since the spots are read from a place that could be null.
  CheckRun(request);
  if (!request.player.place->spots.contains(request.Text(0))) throw Refusal{"NOT_FOUND_DATA"};
}
void Count(Request& request, const std::string& key, int by) {  // in the run's own record
  request.changes.Set(&ExplorationData::battle, key, request.player.Get(&ExplorationData::battle, key) + by);
}

void UseSkill(Request& request) {  // spot, skill
  CheckSpot(request);
  Player& player = request.player;
  const auto skill = request.RowOf<SkillAssetData>(1);
  const std::string& key = skill->key;
  const int level = player.LevelOf(key);
  // A level below 0 is refused like an unknown skill, and so is a skill whose shape has a size.
  if (level < 0 || !skill->shape.size.empty()) throw Refusal{"NOT_FOUND_DATA"};
  if (ReadinessOf(request.world, player, *skill, level) != Readiness::READY) throw Refusal{"NOT_READY"};
  Use(request.world, player, key, "");
  Count(request, key, 1);
}
void UseSingleItem(Request& request) {  // spot, item, its id
  CheckSpot(request);
  // The id comes first here, though the request names the item before it.
  UseUp(request, request.Text(2), request.Text(1));
  Count(request, request.Text(1), 1);
}
void UseItem(Request& request) {  // spot, item, how many: one, if nothing is said
  CheckSpot(request);
  const std::string item = request.Text(1);
  // Two addresses lead here, and the shorter one has no third argument to read.
  const int count = request.arguments.size() > 2 ? request.Whole(2) : 1;
  Pay(request.world, request.changes, {{item, count}});
  Count(request, item, count);
}
void UseBagItem(Request& request) {  // spot, item, how many
  CheckSpot(request);
  const std::string item = request.Text(1);
  const int count = request.Whole(2);
  // Taken from the run's own bag, not by Pay. Of 5, using 3 leaves 2; using 5 removes the entry,
  // so that none stays with 0.
  const int left = request.player.Get(&ExplorationData::bag, item) - count;
  if (left < 0) throw Refusal{"NOT_ENOUGH_ITEM"};
  if (left)
    request.changes.Set(&ExplorationData::bag, item, left);
  else
    request.changes.Remove(&ExplorationData::bag, item);
}
void ProcessWithMatch(Request& request) {  // spot, the guess
  CheckSpot(request);
  Count(request, "MATCH", 1);
}

void Rest(Request& request) {
  constexpr int64_t calm = 10'000;  // since the last blow
  CheckRun(request);
  // The time since the last blow must reach `calm`; a blow in between starts the wait anew.
  if (request.world.clock.Now() - request.player.harmed < calm) throw Refusal{"NOT_READY"};
  // Multiplied before it is divided: 255 health gives 76, while dividing first would lose part of
  // it.
  Heal(request.world, request.changes, static_cast<int>(request.player.MostHealth() * restHeals / 100));
  Count(request, "REST", 1);
}
void RestWithStamina(Request& request) {
  // Paid before Rest has checked anything. If Rest then refuses, the stamina comes back because
  // the whole request is taken back.
  Pay(request.world, request.changes, {{"STAMINA", 1}});
  Rest(request);
}

// ---------------------------------------------------------------- a region's goals

void RegistItem(Request& request) {  // the next hand-in of a region's goal
  const auto row = request.RowOf<RegionAssetData>(0);
  if (row->type != REGION_REWARD_TYPE::ITEM) throw Refusal{"NOT_FOUND_DATA"};
  RegionData region = request.player.Get(&ExplorationSetData::regionMap, row->region);
  // Counts the hand-ins made so far, which is also the index of the next. With values {10, 20},
  // the first takes 10, the second 20, and a third is refused.
  int& step = region.item[row->id];
  const size_t place = step;
  if (place >= row->values.size()) throw Refusal{"ALREADY_DONE"};
  Pay(request.world, request.changes, {{row->id, row->values[place]}});
  // There may be fewer rewards than hand-ins; the later ones then bring nothing.
  if (place < row->rewards.size()) Present(request.world, request.changes, row->rewards[place]);
  // `step` refers into `region`, so it must rise before `region` is stored.
  ++step;
  request.changes.Set(&ExplorationSetData::regionMap, row->region, region);
}

}

std::span<const Address> ExplorationRequests() {
  // Three entries share the name Exploration.UseItem and differ in their arguments: nothing or a
  // number after the item leads to UseItem, a single thing to UseSingleItem.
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
