/*
 * Shows the daily or weekly missions under a bar of points, or the achievements, depending on the
 * chosen tab. MissionUI::Refresh is the centre: it switches the containers, sets the clock actions
 * and fills the lists from MissionControl. Each mission row then follows its own record and
 * redraws when that reports a change. Taps either ask MissionControl for a reward or lead the
 * player to the place where the mission is done. Answers arrive later, so their handlers hold a
 * Lease and test it before touching the screen.
 */
#include "game/progress/mission/mission_ui.h"

#include "engine/ui/input.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/mission/achieve_ui.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/widgets/gauges.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/net/answer.h"
#include "lib/ui/widgets/cells.h"

namespace {

struct Way {                 // where a mission is done
  std::string_view mission;  // without "D_" and "W_"
  NAV_TARGET_TYPE type;
  const char* target;
};
constexpr Way ways[] = {{"PLANT", NAV_TARGET_TYPE::EVENT, "PRODUCTIVE_LAND"},
                        {"CRAFT_EQUIP", NAV_TARGET_TYPE::STRUCTURE, "FORGE"},
                        {"MERGE_EQUIP", NAV_TARGET_TYPE::STRUCTURE, "FORGE"},
                        {"RUIN_QUEST", NAV_TARGET_TYPE::STRUCTURE, "RUINS"},
                        {"BONFIRE", NAV_TARGET_TYPE::STRUCTURE, "BONFIRE"}};

// Drops the first two characters whatever they are; the size test matters because substr(2) throws
// on a shorter string.
std::string WithoutPeriod(const std::string& mission) { return mission.size() > 2 ? mission.substr(2) : ""; }
// "D_PLANT" and "W_PLANT" both find the PLANT entry, while a bare "PLANT" finds none. The pointer
// leads into the constant table, so it stays valid.
const Way* WayOf(const std::string& mission) {
  const bool hasPeriod = mission.starts_with("D_") || mission.starts_with("W_");
  for (auto& way : ways)
    if (hasPeriod && WithoutPeriod(mission) == way.mission) return &way;
  return nullptr;
}

}

// ---------------------------------------------------------------- the screen

Lease<MissionUI> MissionUI::Create() {
  auto screen = MUIManager::AddUI<MissionUI>("Prefab/GameScene/MissionUI");
  if (screen) screen->SetData();
  return screen;
}
void MissionUI::OnBack() { SubSceneControl::Back(); }
void MissionUI::SetViewMode(const std::string& mode) { tabUI->SetSelectedTab(mode); }

void MissionUI::Refresh() {
  const bool isAchievement = tabUI->SelectedTab() == MissionControl::ACHIEVEMENT;
  misstionGO->SetActive(!isAchievement);
  achievementGO->SetActive(isAchievement);
  // The clock may call after the screen has gone, hence a Lease as the target and not a bare
  // pointer.
  TimeControl::AddSecondChangeAction(this, {Lease<MissionUI>(this), &MissionUI::Tick});
  TimeControl::AddHourChangeAction(this, {Lease<MissionUI>(this), &MissionUI::Refresh});  // a day or a week may begin
  // Called at once so the time left is right before the first second passes; it reads
  // achievementGO, so it must come after the containers are switched.
  Tick();
  if (isAchievement) return ShowAchievements();
  ShowPoints();
  ShowMissions();
}

void MissionUI::ShowPoints() {
  // Whatever isn't DAILY counts as the week here, which holds because Refresh has already returned
  // for achievements.
  const std::string key = tabUI->SelectedTab() == MissionControl::DAILY ? DAILY_MISSION_KEY : WEEKLY_MISSION_KEY;
  _pointMissionAssetData = MissionAssetData::GetData(key);
  _pointMissionValueData = MissionControl::GetMissionValueData(key);
  stepRewardUI->object->SetActive(bool(_pointMissionAssetData));
  // The bar needs both row and record; its tap handler is handed out only past this test, and
  // reads both unchecked.
  if (!_pointMissionAssetData || !_pointMissionValueData) return;
  stepRewardUI->SetData(_pointMissionAssetData->values, _pointMissionAssetData->rewards, _pointMissionValueData->reward,
                        {Lease<MissionUI>(this), &MissionUI::OnClickRewardHandler});
  RefreshStepRewardValue();
}
// Moves the bar's value only, without refilling the lists; a mission row calls it after its reward
// was paid.
void MissionUI::RefreshStepRewardValue() {
  if (_pointMissionValueData) stepRewardUI->SetValue(_pointMissionValueData->value);
}

void MissionUI::ShowMissions() {
  // The tab's name doubles as the mission group's name, so a tab and its group must be spelled
  // alike.
  FillList<MissionItemUI>(missionContainer, MissionControl::GetMissionGroup(tabUI->SelectedTab()),
                          [this](MissionItemUI& row, const Ptr<MissionValueData>& data) { row.SetDate(this, data); });
}
void MissionUI::ShowAchievements() {
  FillList<AchievementCell>(achievementContainer, MissionControl::GetMissionGroup(MissionControl::ACHIEVEMENT));
}

void MissionUI::Tick() {
  // Switches the parent, so that what surrounds the label goes with it.
  tf_leftTime->object->Parent()->SetActive(!achievementGO->Active());  // feats never begin anew
  const bool isDaily = tabUI->SelectedTab() == MissionControl::DAILY;
  tf_leftTime->text =
      MUtilTime::ToTimeString(isDaily ? TimeControl::GetDailyLeftTime() : TimeControl::GetWeeklyLeftTime());
}

void MissionUI::OnClickRewardHandler(int) {  // the server pays the next step, whichever was tapped
  const auto& all = _pointMissionAssetData->rewards;
  const auto step = static_cast<size_t>(_pointMissionValueData->reward);
  // Copied before the request, since the record may have moved on when the answer comes. With
  // reward 1 the step asked for is all[1]; read afterwards, reward could be 2 and the window would
  // show all[2]. Past the last step the list is empty.
  const auto rewards = step < all.size() ? all[step] : List<KeyValueData>();
  MissionControl::GetReward(_pointMissionAssetData->key,
                            [use = Lease<MissionUI>(this), rewards](JSONResponse& response) {
                              if (!response.IsSuccess()) return;
                              // Shown even if the screen was closed meanwhile; only the redraw
                              // needs it.
                              RewardUI::Create(rewards);
                              if (use) use->Refresh();
                            });
}

// ---------------------------------------------------------------- one mission

void MissionItemUI::SetDate(const Lease<MissionUI>& screen, const Ptr<MissionValueData>& data) {
  _missionUI = screen;
  _data = data;
  _assetData = MissionAssetData::GetData(data->key);
  RegistRefreshableData(_data);
  Refresh();
}

void MissionItemUI::Refresh() {
  // Worked out anew because a mission can open or close with time alone; this sets the red dot as
  // well.
  MissionControl::UpdateMissionState(*_data);
  // NONE and MISS_TIME rows are hidden. Leaving early for them also protects ShowProgress, which
  // needs at least one value.
  const bool isSeen = _data->state == MISSION_STATE::PROGRESSING || _data->state == MISSION_STATE::DONE ||
                      _data->state == MISSION_STATE::LAST_DONE;
  object->SetActive(isSeen);
  if (!isSeen) return;
  icon->sprite = "ICON_MISSION_" + _assetData->mission;
  moveIcon->sprite = IsMoveable() ? "ICON_MOVEPAGE" : "ICON_INFOMAION_GR";
  tf_move->text = MLocaleManager::Get(IsMoveable() ? "MOVE" : "INFO");
  const auto& first = _assetData->rewards.empty() ? List<KeyValueData>() : _assetData->rewards[0];
  tf_point->text = first.empty() ? "" : NumberText(first[0].value);
  ShowState();
  ShowProgress();
}

// At most one of the three buttons shows: move while in progress, reward when DONE, and bt_done
// with the dimmed look when all steps are paid.
void MissionItemUI::ShowState() {
  const bool isDone = _data->state == MISSION_STATE::DONE, isOver = _data->state == MISSION_STATE::LAST_DONE;
  dim->SetActive(isOver);
  gauge->object->SetActive(!isOver);
  ShowWhetherFull(*gauge, isDone);
  bt_move->SetActive(!isDone && !isOver);
  bt_reward->SetActive(isDone);
  bt_done->SetActive(isOver);
  boarder->color = isDone ? rewardColor : normalColor;
  disc->color = Color::Named(isDone ? "honey" : "thread");
  if (isDone && Input::Fingers().empty()) object->SetIndex(0);  // no row moves beneath a finger
}
void MissionItemUI::ShowProgress() {
  const auto& values = _assetData->values;
  // values can't be empty here, as StateOf gives such a row NONE and Refresh has returned. With
  // values {10, 30}, reward 1 picks 30, so a value of 12 fills 0.4 of the gauge; reward 2 is
  // clamped back to the last step, so a finished mission still shows its final target.
  const int step = std::clamp(_data->reward, 0, static_cast<int>(values.size()) - 1);
  const int target = values[static_cast<size_t>(step)];
  // A target of 0 counts as full, which avoids dividing by zero.
  gauge->value = target > 0 ? static_cast<float>(_data->value) / static_cast<float>(target) : 1;
  tf_title->text = MLocaleManager::Get(_assetData->key);
  // WhatCounts may be empty, and Trim then removes the space left in front of the bracket. The
  // count is capped, so 45 of 30 reads 30/30.
  tf_count->text = Trim(Format("{0} (<color=#fb8c00>{1}</color>/{2})", MissionControl::WhatCounts(*_assetData),
                               std::min(_data->value, target), target));
}

bool MissionItemUI::IsMoveable() const { return WayOf(_data->key); }
void MissionItemUI::OnClickMove() {
  if (const Way* way = WayOf(_data->key)) {
    // The screen closes only if the journey was accepted; otherwise the player stays on the list.
    if (NavControl::MoveTo(PLACE_TYPE::ISLAND, "", way->type, way->target) && _missionUI) _missionUI->OnClickClose();
    return;
  }
  // Without its prefix the key is the same for day and week, so both versions of a mission share
  // one explanation.
  MUIManager::ShowAlert("InfoPopupUI", INFO_MISSION_TITLE, INFO_MISSION + WithoutPeriod(_data->key),
                        MLocaleManager::Get("OK"), {});
}
void MissionItemUI::OnClickDone() {
  // Captures the screen and not the row, because only the points bar has to be moved from here;
  // the row redraws through its own record.
  MissionControl::GetReward(_data->key, [screen = _missionUI](JSONResponse& response) {
    if (response.IsSuccess() && screen) screen->RefreshStepRewardValue();
  });
}
