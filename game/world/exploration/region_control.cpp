/*
 * Turns the server's counts into levels of region goals and into the state of clues. Everything is
 * read from the explorationSetData of the loaded player; nothing is stored here, and RegistItem
 * merely sends a request.
 */
#include "game/world/exploration/region_control.h"

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "lib/net/request.h"

namespace {

const ExplorationSetData& Progress() { return *DataControl::MyLoadData->explorationSetData; }

int CountOf(const Dict<std::string, int>& counts, const std::string& key) {
  const int* count = counts.Find(key);
  return count ? *count : 0;
}

// The thresholds must ascend, since counting stops at the first one above the progress. For 5, 10
// and 20 a progress of 12 gives 2, and exactly 10 gives 2 as well.
int Reached(const List<int>& thresholds, int progress) {
  int level = 0;
  for (int threshold : thresholds) {
    if (threshold > progress) break;
    ++level;
  }
  return level;
}

}

// ---------------------------------------------------------------- regions

int RegionControl::GetRewardValue(const RegionAssetData& row, const RegionData& data) {
  switch (row.type) {
    case REGION_REWARD_TYPE::ITEM:  // every hand-in is a level
      return CountOf(data.item, row.id);
    case REGION_REWARD_TYPE::SPOT:
      return Reached(row.values, CountOf(data.sights, row.id));
    case REGION_REWARD_TYPE::CAVE:
      return Reached(row.values, CountOf(data.cave, row.id));
    case REGION_REWARD_TYPE::QUEST:
      return Reached(row.values, CountOf(data.quest, row.id));
    default:
      return 0;
  }
}
int RegionControl::GetRewardValue(const RegionAssetData& row) {
  const RegionData* data = Progress().regionMap.Find(row.region);
  // A region without a record counts as unexplored, not as an error.
  return data ? GetRewardValue(row, *data) : 0;
}
int RegionControl::GetRewardValue(const std::string& region, REGION_REWARD_TYPE type) {
  int sum = 0;
  // Goes through the rows of all regions and adds up levels, not raw counts of sights, caves or
  // quests.
  for (auto [key, row] : RegionAssetData::dataDic)
    if (row->region == region && row->type == type) sum += GetRewardValue(*row);
  return sum;
}

void RegionControl::RegistItem(const std::string& rewardKey) { Ask("Region.RegistItem", rewardKey)->Send(); }

// ---------------------------------------------------------------- clues

bool TraceControl::IsTraceEnable(const TraceAssetData& trace) {
  if (trace.prevTrace.empty()) return true;
  // Earlier clues are counted in the map of this trace, so they must be found on that same map.
  const auto* found = Progress().traceDataMap.Find(trace.map);
  if (!found) return false;
  return std::all_of(trace.prevTrace.begin(), trace.prevTrace.end(), [&](const std::string& key) {
    const auto row = TraceAssetData::GetData(key);
    // An earlier clue without a row keeps this one shut. One that needs 3 finds does so until the
    // third.
    return row && CountOf(*found, key) >= row->count;
  });
}

int TraceControl::GetFindCount(const TraceAssetData& trace) {
  const auto* found = Progress().traceDataMap.Find(trace.map);
  return found ? CountOf(*found, trace.key) : 0;
}
