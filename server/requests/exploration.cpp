#include "server/goods.h"
#include "server/run.h"

namespace server {

namespace {

void Comeback(Request& request) {
  if (!request.player.place || !IsRun(*request.player.place)) throw Refusal{"NOT_FOUND_MAP"};
  LeaveRun(request);
  request.world.Move(request.player, request.world.Find("VILLIGE", request.player), request.answer);
}

int64_t CountOf(const json::object& counts, const std::string& key) {
  const json::value* count = counts.if_contains(key);
  return count ? count->to_number<int64_t>() : 0;
}

void RegistItem(Request& request) {  // the next hand-in of a region's goal
  const auto row = request.world.sheets.Find<RegionAssetData>(request.Text(0));
  if (!row || row->type != REGION_REWARD_TYPE::ITEM) throw Refusal{"NOT_FOUND_DATA"};
  const json::object& regions = request.changes.Of("ExplorationSetData").at("regionMap").as_object();
  json::object region{{"reward", 0}};
  for (const char* goals : {"item", "sights", "cave", "quest"}) region[goals] = json::object();
  if (const json::value* known = regions.if_contains(row->region)) region = known->as_object();
  json::object& items = region.at("item").as_object();
  const auto step = static_cast<size_t>(CountOf(items, row->id));
  if (step >= row->values.size()) throw Refusal{"ALREADY_DONE"};
  Pay(request.world, request.changes, {{row->id, row->values[step]}});
  if (step < row->rewards.size()) Give(request.world, request.changes, row->rewards[step]);
  items[row->id] = step + 1;
  request.changes.Entry("ExplorationSetData", "regionMap", row->region, region);
}

}

std::span<const Address> ExplorationRequests() {
  static constexpr Address all[] = {{"Exploration.Comeback", 0, 0, Comeback}, {"Region.RegistItem", 1, 1, RegistItem}};
  return all;
}

}
