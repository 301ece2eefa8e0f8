// What a spot of the guild's place asks of everybody today: their points, and what they win.
#pragma once
#include "game/data/records/place_data.h"
#include "game/progress/reward/step_reward_ui.h"
#include "game/social/rank/league_control.h"

class GuildQuestUI : public MUIItem {
 public:
  // A char that serves twice: it picks this kind of reward out of the league's reward string, and
  // it begins the mark of a taken step.
  static constexpr char IP = 'I';
  Ref<M::Text> tf_title, tf_leftTime, tf_point;
  Ref<Object> missionContainer, rankContainer;
  Ref<StepRewardUI> stepRewardUI;
  static void Create(const SpotData&);
  void SetData(const SpotData&), Refresh();
  void OnClickRewardIP(int step);
  void OnClickClose() { OnBack(); }
  void Activated() override, Deactivated() override;
  // Both the league and the match are registered, and a change in either redraws the whole.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(GuildQuestUI, MUIItem, tf_title, tf_leftTime, tf_point, missionContainer, rankContainer, stepRewardUI)
  METHODS(GuildQuestUI, OnClickClose)

 private:
  void Tick();  // until midnight
  std::string _leagueKey;
  // SetData fills all three; Tick and Refresh rely on them, so it has to come first.
  Ptr<LeagueAssetData> _leagueAssetData;
  Ptr<LeagueData> _leagueData;
  Ptr<LeagueMatchData> _leagueMatchData;
};
