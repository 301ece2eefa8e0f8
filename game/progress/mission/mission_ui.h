// The day's and the week's missions with their bar of points, and the achievements.
#pragma once
#include "engine/ui/draw.h"
#include "game/progress/reward/step_reward_ui.h"

namespace M {
class JSONResponse;
}
class TabUI;
struct MissionAssetData;
struct MissionValueData;

class MissionUI : public MUIItem {
 public:
  // The points are missions themselves: their value is the sum collected and their steps are paid
  // by MissionControl::GetReward like those of other missions.
  static constexpr const char *DAILY_MISSION_KEY = "D_POINT", *WEEKLY_MISSION_KEY = "W_POINT";
  Ref<Object> misstionGO, missionContainer, achievementGO, achievementContainer;
  Ref<StepRewardUI> stepRewardUI;
  Ref<Text> tf_leftTime;
  Ref<TabUI> tabUI;
  static Lease<MissionUI> Create();
  void SetData() { Refresh(); }
  void Refresh(), RefreshStepRewardValue(), SetViewMode(const std::string& mode);
  void OnClickRewardHandler(int index);
  void OnClickClose() { OnBack(); }
  void OnBack() override;
  // The texts are put in by code, so a change of language has to run the whole fill again.
  void RefreshLocale() override { Refresh(); }
  FIELDS(MissionUI, MUIItem, misstionGO, missionContainer, achievementGO, achievementContainer, stepRewardUI,
         tf_leftTime, tabUI)
  METHODS(MissionUI, Refresh, OnClickClose)

 private:
  void ShowPoints(), ShowMissions(), ShowAchievements(), Tick();
  // Set as a pair by ShowPoints for the day or the week, whichever tab is shown, and empty until
  // then.
  Ptr<MissionAssetData> _pointMissionAssetData;
  Ptr<MissionValueData> _pointMissionValueData;
};

class MissionItemUI : public MUIItem {  // one mission
 public:
  static constexpr const char *INFO_MISSION = "INFO_MISSION_", *INFO_MISSION_TITLE = "INFO_MISSION_TITLE";
  Ref<Image> boarder, disc, icon, moveIcon;
  // The frame takes rewardColor while the state is DONE and normalColor in all other cases.
  Color normalColor, rewardColor;
  Ref<Slider> gauge;
  Ref<Text> tf_point, tf_title, tf_count, tf_move;
  Ref<Object> bt_move, bt_reward, bt_done, dim;
  void SetDate(const Lease<MissionUI>&, const Ptr<MissionValueData>&);
  void Refresh(), OnClickMove(), OnClickDone();
  bool IsMoveable() const;
  void RefreshLocale() override { Refresh(); }
  // Runs on each notice of the registered record, so the row follows a new count or a paid step
  // without the screen's help.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(MissionItemUI, MUIItem, boarder, disc, icon, moveIcon, normalColor, rewardColor, gauge, tf_point, tf_title,
         tf_count, tf_move, bt_move, bt_reward, bt_done, dim)
  METHODS(MissionItemUI, OnClickMove, OnClickDone)

 private:
  void ShowState(), ShowProgress();
  // May be empty by the time an answer arrives, so it is tested before use.
  Lease<MissionUI> _missionUI;
  // SetDate fills this and _assetData from the same key; Refresh, the clicks and a change of
  // language rely on that having happened.
  Ptr<MissionValueData> _data;
  Ptr<MissionAssetData> _assetData;
};
