// Who stands where by power, level and duels.
#pragma once
#include "engine/cloud/cloud.h"
#include "game/game.h"
#include "lib/net/request.h"

struct RTDBRankData;
struct RankingData;

class RTDBRankControl {
 public:
  enum RANK_TYPE : int { POWER, LEVEL, PVP };
  using Ranking = List<RankingData>;  // the best first
  static constexpr const char *VERSION = "ver", *RANK = "rank", *PREV = "prev/";
  static constexpr int RANK_LOAD_COUNT = 20, RANK_LOAD_MAX = 200;
  static Ptr<RTDBRankData> MyRankingData;  // never none, and live
  static Event<> OnNewRanking;             // what was read before is outdated

  static void Init(), Dispose();
  static void SetPower(int64_t totalPower);  // a new high
  static void RefreshRankReward();           // a new ranking was seen
  // Read once for each ranking. The callback always comes: with places of 0 for whoever has none, or can't be read.
  static void GetUserRank(const std::string& userID, Callback<const RTDBRankData&>);

  // As much of a ranking as was read so far, and then a page more. The callback always comes: what can't be read is
  // simply not there yet.
  static void GetTopRank(RANK_TYPE, Callback<const Ranking&>), GetNextTopRank(RANK_TYPE, Callback<const Ranking&>);
  static int PlaceIn(const RTDBRankData&, RANK_TYPE);
  static std::string GetRewardForRank(RANK_TYPE, int rank);        // in words; empty: there is none
  static Task<int> GetPrevRanking(std::string userID, RANK_TYPE);  // −1: none
  NAMES(RANK_TYPE, POWER, LEVEL, PVP)

 private:
  static void VersionHangeHandler(const std::string& key, const int& newVersion), ClearAllRankData();
  static Task<> RefreshLater(Cancel);
};

struct RankControl {  // rankings of events
  static constexpr const char* FISH_MISSION = "FISH";
  static std::string RewardIndexToString(const std::string& rewardIndex);  // of "2~10"
  // The last `count` by score, lowest first.
  static void GetRankItemData(const std::string& rankKey, int count, Callback<const List<Snapshot>&>);
  static void GetRank(const std::string& rankKey, Callback<JSONResponse&>),
      GetRankReward(const std::string& dateID, const std::string& missionKey, Callback<JSONResponse&>);
};
