/*
 * Shows the list of events with prizes and time left, opens the screen behind each, and draws the
 * single missions of an event. MainEventUI spawns a row for each period event, refills its fixed
 * rows, and updates the time on all of them every second while active. A tap on a row leaves its
 * type and screen name in EventControl, which CreateEventUI then reads. EventMissionItemUI keeps
 * its own second timer, which also starts a daily mission anew when the day changes.
 */
#include "game/progress/mission/main_event_ui.h"

#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/items/cells/key_value_cells.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/mission/mission_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/social/rank/league_control.h"
#include "game/social/rank/league_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/widgets/gauges.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

// OnClick has to set this and DetailUI before it calls CreateEventUI, which takes no arguments and
// reads them.
EVENT_TYPE EventControl::DetailUIType = EVENT_TYPE::DAILY;
std::string EventControl::DetailUI;

Lease<MUIItem> EventControl::CreateEventUI() {
  // An empty lease tells the caller that there is no screen to add, and OnClick then opens a page
  // by name.
  return DetailUIType == EVENT_TYPE::PERIOD ? Lease<MUIItem>() : CreateFixEventUI();
}
Lease<MUIItem> EventControl::CreateFixEventUI() {
  if (DetailUI != "DAILY_LEAGUE") return {};
  return MUIManager::AddAbsoluteUI<DailyLeagueUI>();
}

// ---------------------------------------------------------------- the screen

Lease<MainEventUI> MainEventUI::Create() {
  auto screen = MUIManager::AddUI<MainEventUI>();
  if (screen) screen->SetData();
  return screen;
}
void MainEventUI::SetData() {
  MUtilTransform::RecycleAllChildTransform(periodContainer);
  // Emptied along with the container, so that Tick does not update rows that were recycled.
  periodItemList.clear();
  for (auto& [id, event] : DataControl::MyLoadData->period)
    if (auto row = MUIManager::Spawn<MainEventItemUI>(periodContainer)) {
      row->SetData(EVENT_TYPE::PERIOD, id);
      periodItemList.push_back(row);
    }
  // The fixed rows already carry their type and id; they are passed their own values to draw
  // texts, prizes and lock again.
  for (auto& row : fixItemList) row->SetData(row->eventType, row->eventID);
}
void MainEventUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {Lease<MainEventUI>(this), &MainEventUI::Tick});
}
void MainEventUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
void MainEventUI::Tick() {
  for (auto& row : fixItemList) row->UpdateTime();
  for (auto& row : periodItemList)
    if (row) row->UpdateTime();
}
void MainEventUI::OnBack() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- one event

bool MainEventItemUI::IsLocked() const {
  return eventType == EVENT_TYPE::LEAGUE && TutorialControl::Step() < TutorialControl::STEP_LEAGUE;
}

List<KeyValueData> MainEventItemUI::Prizes() const {  // the first of each step
  List<KeyValueData> prizes;
  // Shared by the league's rank rewards and the missions' step rewards. Empty steps are skipped,
  // since step[0] needs an entry.
  const auto add = [&](auto& steps) {
    for (auto& step : steps)
      if (!step.empty()) prizes.push_back(step[0]);
  };
  if (eventType == EVENT_TYPE::LEAGUE) {
    // There may be no league for the key, and then the list of prizes stays empty.
    if (const auto league = LeagueAssetData::GetDataWithoutError(LeagueControl::GetDailyKey())) add(league->rewardRank);
    return prizes;
  }
  for (auto [key, mission] : MissionAssetData::dataDic)
    if (eventType == EVENT_TYPE::DAILY ? key == MissionUI::DAILY_MISSION_KEY
                                       : mission->alarmPath == EVENT_ALARM + eventID)
      add(mission->rewards);
  return prizes;
}

void MainEventItemUI::SetData(EVENT_TYPE type, const std::string& id) {
  eventType = type;
  eventID = id;
  alarmUI->SetData(type == EVENT_TYPE::DAILY ? DAILY_ALARM : EVENT_ALARM + id);
  const bool isLocked = IsLocked();
  tf_title->text = MLocaleManager::Get(EVENT + id);
  // While locked, the row tells what opens it instead of what it is. A missing description is
  // allowed and leaves the text empty.
  tf_description->text = isLocked ? TutorialControl::WhatOpens(TutorialControl::STEP_LEAGUE)
                                  : MLocaleManager::GetOrNull(EVENT + id + ConfigManager::DESCRIPTION).value_or("");
  eventImage->sprite = EVENT + id;
  lockGO->SetActive(isLocked);
  MUtilTransform::RecycleAllChildTransform(prizeContainer);
  for (auto& prize : Prizes()) SmallRewardItemUI::Create(prizeContainer, prize);
  UpdateTime();
}

int64_t MainEventItemUI::LeftTime() const {  // 0: nobody needs to know
  if (eventType == EVENT_TYPE::DAILY) return TimeControl::GetDailyLeftTime();
  const auto* event = DataControl::MyLoadData->period.Find(eventID);
  // The event may have left the records since the list was filled. Past this line, a missing event
  // means the league, whose end is used instead.
  if (eventType == EVENT_TYPE::PERIOD && !event) return 0;
  const int64_t end = event ? (*event)->end : LeagueControl::GetDailyLeagueData()->end;
  const int64_t left = end - TimeControl::ServerUTCTime();
  // An end that is STAYS or more away counts as 0 and so hides the time, and one that has passed
  // is raised to 0. If STAYS were 100, 40 left would give 40, while 250 and -5 would both give 0.
  return left < EventControl::STAYS ? std::max<int64_t>(left, 0) : 0;
}

void MainEventItemUI::UpdateTime() {
  const int64_t left = LeftTime();
  // A league without an end yields 0 from LeftTime, which would hide the box, so this case is told
  // apart to show WAITING.
  const bool isWaiting =
      eventType == EVENT_TYPE::LEAGUE && !IsLocked() && LeagueControl::GetDailyLeagueData()->end == 0;
  timeGO->SetActive(left > 0 || isWaiting);
  tf_timeLimit->text = isWaiting ? MLocaleManager::Get("WAITING") : MUtilTime::ToShortTimeString(left);
}

void MainEventItemUI::OnClick() {
  if (eventType == EVENT_TYPE::DAILY) return SubSceneControl::ShowScene(SCENE_MODE::MISSION);
  // The result is dropped, as the lock is already known here.
  if (IsLocked()) return void(TutorialControl::CheckStep(TutorialControl::STEP_LEAGUE));
  EventControl::DetailUIType = eventType;
  EventControl::DetailUI = eventType == EVENT_TYPE::LEAGUE ? "DAILY_LEAGUE" : "";
  // Only the league can give a screen here; a period event gets none and goes on to the page
  // below.
  if (auto screen = EventControl::CreateEventUI()) return SubSceneControl::AddUIItemToCurrentSceneData({screen});
  OpenByName("PassUI.SetUI(EVENT)");
}

// ---------------------------------------------------------------- a mission of an event

void EventMissionItemUI::SetDate(const Ptr<MissionValueData>& data) {
  _data = data;
  _assetData = MissionAssetData::GetData(data->key);
  // Through this, the _data->Refresh() in TimeHandler leads back to a redraw of this cell.
  RegistRefreshableData(_data);
  tf_progress->text = MLocaleManager::Get("PROGRESS");
  tf_lastDone->text = MLocaleManager::Get("DONE");
  Refresh();
}
void EventMissionItemUI::Activated() {
  MUIItem::Activated();
  // The timer may fire before SetDate has run, which is why TimeHandler tests _data first.
  TimeControl::AddSecondChangeAction(this, {this, &EventMissionItemUI::TimeHandler});
}
void EventMissionItemUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void EventMissionItemUI::Refresh() {
  // Comes first, because the type of time, the buttons and the progress below all depend on the
  // state it may change.
  MissionControl::UpdateMissionState(*_data);
  const MissionAssetData& row = *_assetData;
  // Daily wins over a start date: a daily row that also has a start still counts down to the end
  // of the day.
  _missionType = row.type == MissionControl::DAILY ? DAILTY_TIME : row.start ? FIXED_TIME : NORMAL;
  // A finished mission hides its time, yet the timer goes on calling TimeHandler, so a daily one
  // can still begin again.
  const bool isTimed = _missionType != NORMAL && _data->state != MISSION_STATE::LAST_DONE;
  timeBoarder->SetActive(isTimed);
  timeBoarderSpace->SetActive(isTimed);
  if (isTimed) TimeHandler();  // it may begin a new day, and redraw: what is read below is read after it
  ShowState();
}
void EventMissionItemUI::ShowState() {
  using enum MISSION_STATE;
  const bool isRunning = _data->state == PROGRESSING, isDone = _data->state == DONE, isOver = _data->state == LAST_DONE;
  // In any other state, such as NONE, the whole cell is hidden and the rest need not be drawn.
  object->SetActive(isRunning || isDone || isOver);
  if (!object->Active()) return;
  dim->SetActive(isOver);
  gauge->object->SetActive(!isOver);
  bt_progress->SetActive(isRunning);
  bt_done->SetActive(isDone);
  bt_lastDone->SetActive(isDone || isOver);
  ShowProgress();
}
void EventMissionItemUI::ShowProgress() {
  const MissionAssetData& row = *_assetData;
  // After the last step `reward` equals the number of steps, so it is held at the last one: with 3
  // steps, 3 becomes 2. The row must have at least one value, as values[step] is read below.
  const auto step = static_cast<size_t>(std::clamp(_data->reward, 0, static_cast<int>(row.values.size()) - 1));
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  if (_data->state != MISSION_STATE::LAST_DONE && step < row.rewards.size() && !row.rewards[step].empty())
    if (auto reward = KeyValueItemUI::Create(rewardContainer)) reward->SetData(row.rewards[step][0]);
  const int target = row.values[step];
  // Capped, so that 12 for a target of 10 shows as 10 in both gauge and text.
  const int done = std::min(_data->value, target);
  gauge->SetData(0, target, done);
  tf_title->text = MLocaleManager::Get(row.key);
  tf_description->text =
      MLocaleManager::Get(row.key + "_D") + Format(MLocaleManager::Get("SYSTEM_MISSION_COUNT"), done, target);
}

void EventMissionItemUI::TimeHandler() {
  if (!_data) return;
  // A mission with a start but no end has nothing to count down to, and its text is left as it is.
  if (_missionType == FIXED_TIME && _assetData->end)
    tf_time->text =
        MUtilTime::ToShortTimeString(TimeControl::ToTimestamp(*_assetData->end) - TimeControl::ServerUTCTime());
  if (_missionType != DAILTY_TIME) return;
  tf_time->text = MUtilTime::ToShortTimeString(TimeControl::GetDailyLeftTime());
  // The same id means the same day, so the record keeps its progress.
  if (_data->id == TimeControl::GetDailyID()) return;
  // Must change before _data->Refresh(), which leads back into this method: by then the ids match
  // and it returns above instead of starting over without end.
  _data->id = TimeControl::GetDailyID();
  // State, value and steps taken are cleared together, so the new day starts at the first step;
  // the Refresh that follows works out the state through UpdateMissionState.
  _data->state = MISSION_STATE::NONE;
  _data->value = _data->reward = 0;
  _data->Refresh();
}
void EventMissionItemUI::OnClickDone() { MissionControl::GetReward(_data->key); }
