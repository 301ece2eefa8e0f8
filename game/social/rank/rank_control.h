// Who stands where by power, level and duels.
#pragma once
#include "game/data/social_data.h"
#include "lib/net/request.h"

class RTDBRankControl {
 public:
  enum RANK_TYPE : int { POWER, LEVEL, PVP };
  static constexpr const char *VERSION = "ver", *RANK = "rank", *PREV = "prev/";
  static Ptr<RTDBRankData> MyRankingData;  // never none, and live

  static void Init(), Dispose();
  static void SetPower(int64_t totalPower);  // a new high
  static void RefreshRankReward();           // a new ranking was seen
  // Read once for each ranking. The callback always comes: with places of 0 for whoever has none, or can't be read.
  static void GetUserRank(const std::string& userID, Callback<const RTDBRankData&>);
  NAMES(RANK_TYPE, POWER, LEVEL, PVP)

 private:
  static void VersionHangeHandler(const std::string&key, const int&newVersion), ClearAllRankData();
  static Task<> RefreshLater(Cancel);
};
