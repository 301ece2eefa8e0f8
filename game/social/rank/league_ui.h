// The day's league: the way in, the group that gathers, its race for points, what it has won.
#pragma once
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/progress/reward/step_reward_ui.h"
#include "game/social/rank/league_control.h"
#include "game/social/rank/rank_rows.h"

class LeagueJoinItemUI : public PlayerItemUI {  // somebody of the group, or a free place
 public:
  Ref<Object> onGO;
  void SetData(const std::string& userID);  // empty: free
  FIELDS(LeagueJoinItemUI, PlayerItemUI, onGO)
};
// One way to earn points: what to do, and the points for it with a plus sign.
class LeagueMissionItemUI : public MUIItem {
 public:
  Ref<Text> tf_title, tf_point;
  void SetData(const Ptr<LeagueMissionAssetData>&);
  FIELDS(LeagueMissionItemUI, MUIItem, tf_title, tf_point)
};

class DayButtonItemUI : public MUIItem {  // a day to choose, unless it is locked
 public:
  Ref<Text> tf_day;
  Ref<Object> selectGO, lockGO;
  int day = 0;
  bool isLock = false;
  // It gets the button itself, so the receiver can read `day` and `isLock` from it and call
  // SetSelect.
  Callback<const Lease<DayButtonItemUI>&> onCLickItem;
  void SetData(int itsDay, bool locked, Callback<const Lease<DayButtonItemUI>&> onClick);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void OnCLickItem() { onCLickItem(this); }
  FIELDS(DayButtonItemUI, MUIItem, tf_day, selectGO, lockGO)
  METHODS(DayButtonItemUI, OnCLickItem)
};

// Shows one day at a time. The key, the sheet row and the entry are set by SetData, which
// Activated calls; the group and the phase are set anew by each Refresh that finds a sheet row.
class DailyLeagueUI : public MUIItem {
 public:
  // First letters of the tokens in the entry's `reward` list; the number of the step follows. They
  // must differ from each other and from RANK_REWARD_KEY, or one reward would count as another.
  static constexpr char CP = 'C', IP = 'I';
  static constexpr const char* RANK_REWARD_KEY = "R";
  Ref<Object> descriptionGO, applyGO, leftTimeGO, joinGO, joinContainer, missionGO, missionContainer, pointRewardGO,
      rankRewardGO, bt_rankReward, rankGO, rankContainer;
  Ref<Text> tf_leftTimeLabel, tf_leftTime, tf_joinDescription, tf_rank, tf_rankPoint;
  Ref<StepRewardUI> stepRewardIP, stepRewardCP;
  Ref<SmallRewardItemUI> rankRewardUI;
  void SetData(), Refresh();
  void OnClickJoin(), OnClickRewardRank();
  void OnClickClose() { OnBack(); }
  void Activated() override, Deactivated() override;
  // Whatever changed, the entire screen is redrawn, but for the same day: only SetData picks the
  // key.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  // Mission titles are made into text when the list is filled, so a new language needs SetData and
  // not just Refresh.
  void RefreshLocale() override { SetData(); }
  FIELDS(DailyLeagueUI, MUIItem, descriptionGO, applyGO, leftTimeGO, joinGO, joinContainer, missionGO, missionContainer,
         pointRewardGO, rankRewardGO, bt_rankReward, rankGO, rankContainer, tf_leftTimeLabel, tf_leftTime,
         tf_joinDescription, tf_rank, tf_rankPoint, stepRewardIP, stepRewardCP, rankRewardUI)
  METHODS(DailyLeagueUI, OnClickJoin, OnClickRewardRank, OnClickClose)

 private:
  using STATE = LeagueControl::STATE;
  void Tick(), ShowPhase(), RefreshUser(), RefreshPointReward(), RefreshRankReward();
  void OnClickRewardIP(int step), OnClickRewardCP(int step);
  Dict<std::string, int> Points() const;  // of the group
  // Kept from SetData on, so that the phase, the group and the clicks all speak of the same day.
  std::string _leagueKey;
  Ptr<LeagueAssetData> _leagueAssetData;
  Ptr<LeagueData> _leagueData;
  Ptr<LeagueMatchData> _leagueMatchData;  // none before there is a group
  // The phase last drawn; Tick compares it with the current one.
  STATE _state = STATE::NONE;
};
