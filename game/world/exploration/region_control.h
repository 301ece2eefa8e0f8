// How far a region is explored, and which clues have been found: the server counts both.
#pragma once
#include <string>

#include "game/game.h"

enum class REGION_REWARD_TYPE : int;
struct RegionAssetData;
struct RegionData;
struct TraceAssetData;

struct RegionControl {
  static int GetRewardValue(const std::string& region, REGION_REWARD_TYPE);  // the levels of all its goals of a kind
  static int GetRewardValue(const RegionAssetData&);                         // the thresholds that are reached
  static int GetRewardValue(const RegionAssetData&, const RegionData&);
  static void RegistItem(const std::string& rewardKey);  // hands in what the next threshold asks for
};

struct TraceControl {
  static constexpr const char *MONSTER = "MONSTER", *BOSS = "BOSS", *EVENT = "EVENT";  // where clues come from
  static bool IsTraceEnable(const TraceAssetData&);  // once the clues before it are complete
  static int GetFindCount(const TraceAssetData&);
};
