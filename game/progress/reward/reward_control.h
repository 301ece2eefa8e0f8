// Gathers what is won between two marks, and shows it in one window.
#pragma once
#include "engine/app/object.h"
#include "game/data/sheets/asset_items.h"

struct Character;

class RewardControl {
 public:
  static List<KeyValueData> RewardList;
  static bool IsCollectRewardList;

  static void RewardStart();                                 // forgets what was gathered before
  static void AddReward(const std::string& sub, int count);  // nothing before the start
  static void AddReward(const Dict<std::string, int>& addItems);
  static void RewardEnd();  // also for a refused answer

  static Vec3 GetItemSpawnPosition(const Character& sender);  // where what somebody has won comes from
  static void RegisterRecords();
};
