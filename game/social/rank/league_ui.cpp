/*
 * Draws the day's league for the phase it is in: a way in, a group that gathers, a race, its
 * results. SetData takes the day's key and loads by it the sheet row and my entry. Refresh then
 * lets ShowPhase settle the phase and the group, which the other Refresh steps read, so it has to
 * come first. Tick runs each second while the screen is active and redraws when the phase has
 * moved on. Clicks on rewards go to LeagueControl with a reply from MarkTaken, and changed data
 * comes back through Refresh.
 */
#include "game/social/rank/league_ui.h"

#include "game/progress/mission/mission_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/ui/widgets/cells.h"

void LeagueJoinItemUI::SetData(const std::string& userID) {
  onGO->SetActive(!userID.empty());
  if (userID.empty()) {
    // A free place lets go of the player the row stood for before.
    _userID.clear();
    tf_name->text = MLocaleManager::Get("WAIT_FOR_MATCH");
  } else
    ShowUser(userID);
}
void DayButtonItemUI::SetData(int itsDay, bool locked, Callback<const Lease<DayButtonItemUI>&> onClick) {
  day = itsDay;
  isLock = locked;
  onCLickItem = std::move(onClick);
  tf_day->text = NumberText(day);
  lockGO->SetActive(isLock);
  // Filling takes the selection away, so a chosen day must be selected after this call.
  SetSelect(false);
}
void LeagueMissionItemUI::SetData(const Ptr<LeagueMissionAssetData>& row) {
  tf_title->text = MissionControl::GetMissionDescription(row->mission, row->condition);
  tf_point->text = "+" + std::to_string(row->point);
}

// ---------------------------------------------------------------- the screen

void DailyLeagueUI::SetData() {
  // The key comes first: each lookup below goes by it.
  _leagueKey = LeagueControl::GetDailyKey();
  _leagueAssetData = LeagueAssetData::GetData(_leagueKey);
  _leagueData = LeagueControl::GetDailyLeagueData();
  FillList<LeagueMissionItemUI>(missionContainer, LeagueControl::GetMissionList(_leagueKey));
  Refresh();
}
void DailyLeagueUI::Activated() {
  MUIItem::Activated();
  SetData();
  // SetData has run by now, as Tick reads _leagueData without a check. The screen is also the key
  // by which Deactivated takes the action off again.
  TimeControl::AddSecondChangeAction(this, {Lease<DailyLeagueUI>(this), &DailyLeagueUI::Tick});
  Tick();
}
void DailyLeagueUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void DailyLeagueUI::Tick() {
  // Refresh moves _state on, so the countdown below already belongs to the new phase.
  if (LeagueControl::GetLeagueState(_leagueKey) != _state) Refresh();
  const int64_t left = _leagueData->end - TimeControl::ServerUTCTime();
  if (_state == STATE::START) tf_leftTime->text = MUtilTime::ToTimeString(left);
  // After the end `left` is negative, and the rest is added to it: with an end of 1000, a rest of
  // 600 and a time of 1300, it shows -300 + 600 = 300.
  if (_state == STATE::END) tf_leftTime->text = MUtilTime::ToTimeString(left + _leagueAssetData->rest);
}

void DailyLeagueUI::Refresh() {
  if (!_leagueAssetData) return;
  ShowPhase();
  RefreshUser();
  RefreshPointReward();
  RefreshRankReward();
}

void DailyLeagueUI::ShowPhase() {
  _state = LeagueControl::GetLeagueState(_leagueKey);
  const bool isOpen = _state == STATE::NONE || _state == STATE::READY, isGathering = _state == STATE::JOIN;
  const bool isOver = _state == STATE::END;
  // Before joining no group is looked up; Points then gives an empty list, and nothing below has
  // to check.
  _leagueMatchData = isOpen ? nullptr : LeagueControl::GetLeagueMatchData(_leagueKey);
  RegistRefreshableData(_leagueData);
  if (_leagueMatchData) RegistRefreshableData(_leagueMatchData, true);
  descriptionGO->SetActive(isOpen || isGathering);
  applyGO->SetActive(isOpen);
  joinGO->SetActive(isGathering);
  leftTimeGO->SetActive(!isOpen && !isGathering);
  rankGO->SetActive(!isOpen && !isGathering);
  rankRewardGO->SetActive(isOver);
  tf_leftTimeLabel->text = MLocaleManager::Get(isOver ? "LEAGUE_NEXT" : "LEAGUE_END");
}

// A copy, empty without a group, so callers may loop over it and look things up freely.
Dict<std::string, int> DailyLeagueUI::Points() const {
  return _leagueMatchData ? _leagueMatchData->user : Dict<std::string, int>();
}

// A running or finished race shows the ranking. Otherwise the members are listed, with one free
// place at the end while the group isn't full: 3 of 10 give four rows, 10 of 10 give ten.
void DailyLeagueUI::RefreshUser() {
  const auto points = Points();
  if (_state == STATE::START || _state == STATE::END)
    return ShowRanking<LeagueRankItemUI, LeagueRankRewardItemUI>(rankContainer, points, _leagueAssetData);
  const int count = static_cast<int>(points.size()), most = _leagueAssetData->max;
  tf_joinDescription->text = Format(MLocaleManager::Get("WAIT_FOR_MATCH_USER"), count, most);
  List<std::string> places = points.Keys();
  if (count < most) places.push_back("");  // somebody may still come
  FillList<LeagueJoinItemUI>(joinContainer, places);
}

void DailyLeagueUI::RefreshPointReward() {
  const bool counts = _state == STATE::START || _state == STATE::END;
  int mine = 0, all = 0;
  for (auto& [userID, points] : counts ? Points() : Dict<std::string, int>()) {
    all += points;
    mine += userID == UserControl::userID() ? points : 0;
  }
  const List<std::string> taken = counts ? _leagueData->reward : List<std::string>();
  const Lease<DailyLeagueUI> use(this);
  const LeagueAssetData& row = *_leagueAssetData;
  stepRewardIP->SetData(row.IP, row.rewardIP, LeagueControl::ConvertRewardStringToIntList(taken, IP),
                        {use, &DailyLeagueUI::OnClickRewardIP});
  stepRewardIP->SetValue(mine);
  stepRewardCP->SetData(row.CP, row.rewardCP, LeagueControl::ConvertRewardStringToIntList(taken, CP),
                        {use, &DailyLeagueUI::OnClickRewardCP});
  stepRewardCP->SetValue(all);
}

void DailyLeagueUI::RefreshRankReward() {
  if (_state != STATE::END) return;
  const auto points = Points();
  // This points into `points`, which must therefore stay a local copy for as long as `mine` is
  // used.
  const int* mine = points.Find(UserControl::userID());  // none: the group doesn't know me
  // GetKeyRank counts from 0, the reward bands from 1.
  const int rank = LeagueControl::GetKeyRank(UserControl::userID(), points) + 1;
  tf_rank->text = mine ? std::to_string(rank) + MLocaleManager::Get("RANK") : "-";
  tf_rankPoint->text = NumberText(mine ? *mine : 0);
  const auto* reward = mine ? LeagueControl::GetRewardRankInfo(rank, *_leagueAssetData) : nullptr;
  rankRewardUI->object->SetActive(reward);
  if (reward) rankRewardUI->SetData(*reward);
  const auto& taken = _leagueData->reward;
  // The button needs both a reward for this rank and no "R" among those taken.
  bt_rankReward->SetActive(reward && std::find(taken.begin(), taken.end(), RANK_REWARD_KEY) == taken.end());
}

// ---------------------------------------------------------------- its buttons

void DailyLeagueUI::OnClickJoin() {
  if (TutorialControl::CheckStep(TutorialControl::STEP_LEAGUE)) LeagueControl::Join(_leagueKey);
}
void DailyLeagueUI::OnClickRewardIP(int step) {
  // The token is the letter and the step, "I2" for step 2, the form in which RefreshPointReward
  // reads it back.
  LeagueControl::GetRewardIP(_leagueKey, step, LeagueControl::MarkTaken(_leagueData, IP + std::to_string(step)));
}
void DailyLeagueUI::OnClickRewardCP(int step) {
  LeagueControl::GetRewardCP(_leagueKey, step, LeagueControl::MarkTaken(_leagueData, CP + std::to_string(step)));
}
void DailyLeagueUI::OnClickRewardRank() {
  // The rank has one reward only, so its token carries no step.
  LeagueControl::GetRewardRank(_leagueKey, LeagueControl::MarkTaken(_leagueData, RANK_REWARD_KEY));
}
