#include "game/social/rank/league_control.h"

#include "game/data/data_control.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/core/time_control.h"

LeagueControl::STATE LeagueControl::GetLeagueState(const std::string& leagueKey) {
  const auto row = LeagueAssetData::GetDataWithoutError(leagueKey);
  if (!row) return STATE::NONE;
  const auto mine = GetLeagueData(leagueKey);
  const int64_t now = TimeControl::ServerUTCTime();
  if (now <= mine->end) return STATE::START;
  if (now - mine->end <= row->rest) return STATE::END;
  return mine->create > mine->end ? STATE::JOIN : STATE::READY;
}
std::string LeagueControl::GetDailyKey() {
  const std::string& today = DataControl::MyLoadData->dailyLeague;
  return today.empty() ? START_DAILY_LEAGUE : DAILY_LEAGUE + today;
}
Ptr<LeagueData> LeagueControl::GetLeagueData(const std::string& leagueKey) {
  auto& mine = DataControl::MyLoadData->league[leagueKey];
  if (!mine) mine = Make<LeagueData>();
  return mine;
}
