// Leagues: short competitions in groups that the server forms.
#pragma once
#include "game/data/social_data.h"

class LeagueControl {
 public:
  enum class STATE { NONE, READY, JOIN, START, END };  // JOIN: the group isn't formed yet; END: its results are shown
  static constexpr const char *DAILY_LEAGUE = "DL_", *START_DAILY_LEAGUE = "DL_B";

  static STATE GetLeagueState(const std::string& leagueKey);
  static std::string GetDailyKey();
  static Ptr<LeagueData> GetLeagueData(const std::string& leagueKey);  // made when there is none yet
  static Ptr<LeagueData> GetDailyLeagueData() { return GetLeagueData(GetDailyKey()); }
};
