// Leagues: short competitions in groups that the server forms. Some are followed from the start and have an entry in
// `league`; those of guilds last a day, belong to a place and have one in `ol`.
#pragma once
#include "game/data/league_places.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/net/request.h"

class LeagueControl : public LeaguePlaces {
 public:
  enum class STATE { NONE, READY, JOIN, START, END };  // JOIN: the group isn't formed yet; END: its results are shown
  static constexpr const char *DAILY_LEAGUE = "DL_", *START_DAILY_LEAGUE = "DL_B";
  using Reply = Callback<JSONResponse&>;

  static void Init(), Dispose();
  static STATE GetLeagueState(const std::string& leagueKey);
  static std::string GetDailyKey();
  // My entries, made when there are none yet. An open one is always today's.
  static Ptr<LeagueData> GetLeagueData(const std::string& leagueKey), GetOpenLeagueData(const std::string& leagueKey);
  static Ptr<LeagueData> GetDailyLeagueData() { return GetLeagueData(GetDailyKey()); }
  // The groups: none before there is one; by "day/place/league".
  static Ptr<LeagueMatchData> GetLeagueMatchData(const std::string& leagueKey),
      GetOpenLeagueMatchData(const std::string& leaguePath);
  static List<Ptr<LeagueMissionAssetData>> GetMissionList(const std::string& type);

  static List<int> ConvertRewardStringToIntList(const List<std::string>& rewardList, char rewardType);  // "I0": step 0
  static const KeyValueData* GetRewardRankInfo(int rank, const LeagueAssetData&);  // from 1; none: it gives nothing

  static void Join(const std::string& leagueKey), GetRewardRank(const std::string& leagueKey, Reply),
      GetRewardIP(const std::string& leagueKey, int step, Reply),
      GetRewardCP(const std::string& leagueKey, int step, Reply),
      GetOpenRewardIP(const std::string& leagueKey, int step, Reply);
  // For the answer to a reward: the server leaves the mark to the client.
  static Reply MarkTaken(const Ptr<LeagueData>&, const std::string& token);

 private:
  static void ResetLeagueMatchDBData(LeagueData&), LeagueDataChangeHandler(RefreshableData<>&, const Events&),
      LeagueMatchDataChangeHandler(LeagueMatchData&, const Events&);
};
