// Gathers what is won between two marks, and shows it in one window.
#pragma once
#include "engine/app/object.h"
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"

struct Character;
struct ItemAssetData;

class RewardControl {
 public:
  static List<KeyValueData> RewardList;
  static bool IsCollectRewardList;

  static void RewardStart();                                 // forgets what was gathered before
  static void AddReward(const std::string& sub, int count);  // nothing before the start
  static void AddReward(const Dict<std::string, int>& addItems);
  static void RewardEnd();  // also for a refused answer

  // What somebody has won flies to them; mine goes on into the bag.
  static void RewardItem(Character&, const Dict<std::string, int>& itemDic);
  static void ShowAddItemResultUI(const Ptr<ItemAssetData>&);  // one is open at a time, the others wait
  static void CloseAddItemResultUI();
  static Vec3 GetItemSpawnPosition(const Character& sender);  // where what somebody has won comes from
  static void RegisterRecords();
};
