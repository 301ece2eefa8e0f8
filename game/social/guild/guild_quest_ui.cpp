/*
 * Shows the league that a spot holds for the day: its missions, the ranking, the points of all
 * players together and the step rewards for mine. Create opens the screen only if the spot's key
 * has league data. SetData then fetches the league and its match, and changes in either lead to
 * Refresh. While active, the screen counts down each second and leaves when the day is over or the
 * place is left.
 */
#include "game/social/guild/guild_quest_ui.h"

#include "game/social/rank/league_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/ui/widgets/cells.h"

void GuildQuestUI::Create(const SpotData& spot) {
  if (!LeagueAssetData::GetData(spot.key)) return;
  if (auto screen = MUIManager::AddAbsoluteUI<GuildQuestUI>()) screen->SetData(spot);
}

void GuildQuestUI::SetData(const SpotData& spot) {
  _leagueKey = spot.key;
  _leagueAssetData = LeagueAssetData::GetData(_leagueKey);
  _leagueData = LeagueControl::GetOpenLeagueData(_leagueKey);
  // A match belongs to a league, a place and a spot: ID 12, place "p" and key "k" give "12/p/k".
  _leagueMatchData = LeagueControl::GetOpenLeagueMatchData(std::to_string(_leagueData->id) + "/" +
                                                           PlaceControl::PlaceID() + "/" + _leagueKey);
  RegistRefreshableData(_leagueData);
  RegistRefreshableData(_leagueMatchData, true);
  tf_title->text = MLocaleManager::Get(_leagueKey);
  FillList<LeagueMissionItemUI>(missionContainer, LeagueControl::GetMissionList(_leagueKey));
  Refresh();
  // Shows the time left at once instead of at the next change of second.
  Tick();
}
void GuildQuestUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {Lease<GuildQuestUI>(this), &GuildQuestUI::Tick});
  PlaceControl::OnPlaceOut.Add({this, &GuildQuestUI::Close});
}
void GuildQuestUI::Deactivated() {
  // Undoes what Activated added, so a screen put away is no longer called.
  TimeControl::RemoveSecondChangeAction(this);
  PlaceControl::OnPlaceOut.Remove({this, &GuildQuestUI::Close});
  MUIItem::Deactivated();
}
void GuildQuestUI::Tick() {
  tf_leftTime->text = MUtilTime::ToTimeString(TimeControl::GetDailyLeftTime());
  // The league's ID is compared with the day's, so the first tick of a new day leaves the screen.
  if (std::to_string(_leagueData->id) != TimeControl::GetDailyID()) OnBack();
}

void GuildQuestUI::Refresh() {
  const auto& points = _leagueMatchData->user;
  ShowRanking<LeagueRankItemUI, LeagueRankRewardItemUI>(rankContainer, points, _leagueAssetData);
  int all = 0;
  for (auto& [userID, theirs] : points) all += theirs;
  tf_point->text = NumberText(all);
  const int* mine = points.Find(UserControl::userID());
  stepRewardUI->SetData(_leagueAssetData->IP, _leagueAssetData->rewardIP,
                        LeagueControl::ConvertRewardStringToIntList(_leagueData->reward, IP),
                        {Lease<GuildQuestUI>(this), &GuildQuestUI::OnClickRewardIP});
  // Whoever has no entry in the ranking yet stands at 0.
  stepRewardUI->SetValue(mine ? *mine : 0);
}
void GuildQuestUI::OnClickRewardIP(int step) {
  // The step's mark is the letter and its number, "I3" for step 3.
  LeagueControl::GetOpenRewardIP(_leagueKey, step, LeagueControl::MarkTaken(_leagueData, IP + std::to_string(step)));
}
