// The workshop.
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_progress.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

enum Outcome { SUCCESS, FAIL };

void CountWithin(Request& request, const std::string& mission, int times) {  // its limit; 0: there is none
  const auto row = request.world.sheets.Find<MissionAssetData>(mission);
  if (!row) throw Refusal{"NOT_FOUND_DATA"};
  const auto done = MissionOf(request.world, request.player, *row).value;
  // Refused as a whole if it would pass the limit: with 8 of 10 done, 2 more pass and 3 don't.
  if (row->limit > 0 && done + times > row->limit) throw Refusal{"OUT_OF_LIMIT"};
  CountMission(request.world, request.changes, mission, times);
}
void Craft(Request& request) {  // recipe, how often, which of each material's alternatives
  const auto recipe = request.RowOf<RecipeAssetData>(0);
  const int times = request.Whole(1);
  const M::List<int> chosen = request.Wholes(2);
  if (chosen.size() != recipe->goods.size()) throw Refusal{"WRONG_ARGUMENT"};
  Goods costs;
  float chance = 0;
  for (size_t i = 0; i < chosen.size(); ++i) {
    // As an unsigned number, a negative choice would be huge, so the one comparison below covers
    // both ends.
    const size_t place = static_cast<size_t>(chosen[i]);
    if (place >= recipe->goods[i].size()) throw Refusal{"WRONG_ARGUMENT"};
    costs.push_back({recipe->goods[i][place], recipe->count[i][place]});
    if (!recipe->percent.empty()) chance += recipe->percent[i][place];
  }
  const bool isOneAttempt = !recipe->percent.empty();  // the more goes in, the likelier it is
  // With percentages, all the material goes into a single attempt; without, each time is an
  // attempt of its own.
  const int attempts = isOneAttempt ? 1 : times;
  if (!recipe->limit.empty()) CountWithin(request, recipe->limit, attempts);
  // The material for all times is paid before the draws, and failures don't return it.
  Pay(request.world, request.changes, costs * times);
  // How many will succeed isn't known yet, so there must be room for all attempts.
  CheckRoom(request.world, request.player, Goods(recipe->enrollEvent) * attempts);
  json::array results;
  int made = 0;
  for (int i = 0; i < attempts; ++i) {
    // If the chosen materials add up to 4 and `times` is 10, the one draw succeeds below 40.
    // Otherwise each draw is held against `fixP`.
    const bool isMade = request.world.luck.Share() * 100 < (isOneAttempt ? chance * times : recipe->fixP);
    results.push_back(isMade ? SUCCESS : FAIL);
    made += isMade;
  }
  Give(request.world, request.changes, Goods(recipe->enrollEvent) * made);
  if (made) Happened(request.world, request.changes, "CRAFT", {{"KEY", recipe->key}}, made);
  request.answer.data = {
      {"result", results}, {"isGreat", false}, {"craft", recipe->key}, {"exp", 0}, {"resultItem", nullptr}};
}

}

std::span<const Address> CraftRequests() {
  static constexpr Address all[] = {{"Item.Craft", Craft, {aRow<RecipeAssetData>, UpTo(9999), Some(aWhole)}}};
  return all;
}

}
