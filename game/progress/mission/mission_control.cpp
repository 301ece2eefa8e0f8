/*
 * Keeps one record for each mission row and derives its period, state and red dot from the row,
 * the counted value and the server's time. Init has to run once the load data is there: it
 * subscribes to the mission set and builds the two dictionaries that the lookups read. Server
 * data, a record's own notice and the turn of the hour all end in Follow, which settles the period
 * before the state. Reward requests leave from here as well, wrapped so that their rewards are
 * shown together.
 */
#include "game/progress/mission/mission_control.h"

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/reward/reward_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/utils.h"
#include "lib/net/request.h"
#include "lib/ui/alarm_control.h"

// constinit makes the compiler prove that these statics need no code at start-up, so other static
// initialisers can't meet them half built.
constinit Ptr<MissionSetData> MissionControl::missionSetData;
constinit MissionControl::Records MissionControl::MissionValueDataDic;
// Shares its Ptrs with MissionValueDataDic, so a change to a record shows in both; the two must be
// rebuilt together.
constinit Dict<std::string, List<Ptr<MissionValueData>>> MissionControl::missionValueDataDicWithGroup;

namespace {

constexpr int64_t serverAhead = 10 * Calendar::SECOND;  // its clock may reach midnight before ours

// The order of the tests matters: a closed mission is MISS_TIME even with a reward waiting. With
// values {10, 30} and value 12, reward 0 gives DONE (12 is not below 10), reward 1 gives
// PROGRESSING (12 is below 30) and reward 2 gives LAST_DONE.
MISSION_STATE StateOf(const MissionAssetData& row, const MissionValueData& data) {
  if (!row.IsOpen(TimeControl::ServerUTCTime())) return MISSION_STATE::MISS_TIME;
  if (row.values.empty()) return MISSION_STATE::NONE;
  // A negative count cast straight to size_t would become huge and pass for LAST_DONE; max makes
  // it the first step instead.
  const auto step = static_cast<size_t>(std::max(data.reward, 0));
  if (step >= row.values.size()) return MISSION_STATE::LAST_DONE;
  return data.value < row.values[step] ? MISSION_STATE::PROGRESSING : MISSION_STATE::DONE;
}

// P_ALARM rows turn the rule round: their dot shows while there is still something to do, not when
// a reward waits.
bool WantsAttention(const MissionAssetData& row, const MissionValueData& data) {
  return data.state == (row.category == MissionControl::P_ALARM ? MISSION_STATE::PROGRESSING : MISSION_STATE::DONE);
}
// Reads the stored states, which may be old for rows that RefreshAll has not reached yet. The last
// row on a shared path to be followed sees them all renewed and settles the dot.
bool AnyWantsAttention(const std::string& alarmPath) {  // several missions may share a dot
  for (auto& [key, data] : MissionControl::MissionValueDataDic)
    if (auto row = MissionAssetData::GetDataWithoutError(key); row && row->alarmPath == alarmPath)
      if (WantsAttention(*row, *data)) return true;
  return false;
}

// Success isn't tested here; that is left to the callback. RewardEnd follows it on a refused
// answer too, so each answer closes what RewardStart opened.
void SendForReward(const Ptr<JSOCRequest>& request, const MissionControl::Reply& callback) {
  RewardControl::RewardStart();
  request->Send([callback](JSONResponse& response) {
    callback(response);
    RewardControl::RewardEnd();
  });
}

}

// ---------------------------------------------------------------- records

void MissionControl::Init() {
  // Kept in a static so that Dispose unsubscribes from the very object subscribed to here.
  missionSetData = DataControl::MyLoadData->missionSetData;
  missionSetData->SubscribeOnlyOne(&MissionControl::MissionSetDataRefreshHandler);
  // Periods turn and missions open or close by the clock alone, with no notice from a record.
  // Dispose removes the action by this same name.
  TimeControl::AddHourChangeAction("MissionControl", &MissionControl::RefreshAll);
  SetClassification();
}
void MissionControl::Dispose() {
  if (missionSetData) missionSetData->Unsubscribe(&MissionControl::MissionSetDataRefreshHandler);
  TimeControl::RemoveHourChangeAction("MissionControl");
}

// Makes new records, so whoever still holds one from before has an object that later updates don't
// reach.
void MissionControl::SetClassification() {
  MissionValueDataDic.clear();
  missionValueDataDicWithGroup.clear();
  for (auto [key, row] : MissionAssetData::dataDic) {
    auto data = Make<MissionValueData>();
    data->key = key;
    data->SubscribeFirst(&MissionControl::MissionValueDataRefreshHandler);
    MissionValueDataDic[key] = data;
    // A row without a group can be found by its key only.
    if (!row->group.empty()) missionValueDataDicWithGroup[row->group].push_back(data);
  }
  // Waits for the end of the loop, as a dot shared by several missions is decided over the whole
  // dictionary.
  RefreshAll();
}

void MissionControl::MissionSetDataRefreshHandler(MissionSetData& set, const Events&) {
  for (auto& [group, missions] : set.missionDataMap) UpdateMissionValueDataDic(missions.dataMap);
  RefreshAll();  // with the log-in comes the server's clock, which opens and closes missions
}
// Hands the data to the record already here instead of putting a new Ptr in the dictionary, so
// groups and screens that hold the record stay attached. Keys with no record are skipped.
void MissionControl::UpdateMissionValueDataDic(const Records& dataDic) {
  for (auto& [key, data] : dataDic)
    if (auto known = GetMissionValueData(key)) known->SetData(Ptr<const MissionValueData>(data.Get()));
}
// The cast holds because SetClassification subscribes this handler to MissionValueData objects
// only.
void MissionControl::MissionValueDataRefreshHandler(RefreshableData<>& model, const Events&) {
  Follow(static_cast<MissionValueData&>(model));
}
void MissionControl::RefreshAll() {
  for (auto& [key, data] : MissionValueDataDic) Follow(*data);
}
void MissionControl::Follow(MissionValueData& data) {
  // Must precede the state: a daily mission finished yesterday would otherwise be judged by
  // yesterday's count and still read as LAST_DONE.
  UpdateMissionID(data);
  UpdateMissionState(data);
  if (data.key == QuestControl::SIDE) QuestControl::UpdateSideQuestAlarm();  // it tells how many are left
}

void MissionControl::UpdateMissionID(MissionValueData& data) {
  const auto row = MissionAssetData::GetDataWithoutError(data.key);
  if (!row) return;
  const int64_t now = TimeControl::ServerUTCTime();
  const std::string id = row->PeriodID(now);
  // Leaves the record alone if it has no period, is current, or already bears the id of a period
  // that starts within serverAhead. Say our clock shows 23:59:55 and the server has sent a daily
  // record for the new day: now plus 10 seconds falls on that day, the ids match, and the new
  // count isn't wiped.
  if (id.empty() || data.id == id || data.id == row->PeriodID(now + serverAhead)) return;
  // A weekly id needn't equal PeriodID; one that falls anywhere in the current week keeps its
  // progress.
  if (row->type == WEEKLY && Calendar::IsInWeek(data.id, now)) return;
  data.id = id;
  // Both go to 0 together. With reward left at 3, a mission of three steps would be LAST_DONE for
  // the whole new period.
  data.value = data.reward = 0;
}

void MissionControl::UpdateMissionState(MissionValueData& data) {
  const auto row = MissionAssetData::GetDataWithoutError(data.key);
  if (!row) return;
  data.state = StateOf(*row, data);
  const std::string path = GetAlarmPath(*row);
  // Only a row with its own alarmPath can share a dot, so only then are the others searched.
  // Without that search, one mission with nothing to collect would put out the dot of another that
  // has.
  if (WantsAttention(*row, data) || (!row->alarmPath.empty() && AnyWantsAttention(path)))
    AlarmControl::AddAlarm(path);
  else
    AlarmControl::RemoveAlarm(path);
}

// The row's own path wins; otherwise the type gives the prefix, so a DAILY row with the key
// D_POINT gets "mission/daily/D_POINT". Other types get an empty path.
std::string MissionControl::GetAlarmPath(const MissionAssetData& row) {
  if (!row.alarmPath.empty()) return row.alarmPath;
  if (row.type == ACHIEVEMENT) return ALARM_ACHIEVEMENT + row.key;
  if (row.type == DAILY) return ALARM_DAILY + row.key;
  if (row.type == WEEKLY) return ALARM_WEEKELY + row.key;
  if (row.type == MONTHLY) return ALARM_MONTHLY + row.key;
  return {};
}

// ---------------------------------------------------------------- questions

Ptr<MissionValueData> MissionControl::GetMissionValueData(const std::string& missionKey) {
  // Find doesn't insert, so asking for an unknown key leaves the dictionary as it was.
  const auto* data = MissionValueDataDic.Find(missionKey);
  return data ? *data : nullptr;
}
int MissionControl::GetMissionValue(const std::string& missionKey) {
  const auto data = GetMissionValueData(missionKey);
  return data ? data->value : 0;
}
std::pair<int, int> MissionControl::GetMissionValueAndLimit(const std::string& missionKey) {
  const auto row = MissionAssetData::GetDataWithoutError(missionKey);
  return {GetMissionValue(missionKey), row ? row->limit : 0};
}
// A limit of 0 means no limit, which is also what an unknown key yields. With limit 5 and value 3,
// a count of 2 passes (5 >= 5) and 3 doesn't; the sum is made in 64 bits so that a large count
// can't overflow.
bool MissionControl::CheckLimit(const std::string& missionKey, int count) {
  const auto [value, limit] = GetMissionValueAndLimit(missionKey);
  return limit == 0 || limit >= int64_t{count} + value;
}

// Tries the most specific text first. Without conditions that is Q_<mission>_ANY, then the _ALARM
// text with its slot left blank. Otherwise the first condition alone decides: Q_<mission>_<value>
// if it exists, else the optional C_<key> text followed by the _ALARM text with the value's name
// filled in.
std::string MissionControl::GetMissionDescription(const std::string& mission,
                                                  const List<ConditionAssetData>& conditions) {
  if (conditions.empty())
    if (const auto any = MLocaleManager::GetOrNull("Q_" + mission + "_ANY")) return *any;
  const std::string text = MLocaleManager::Get("Q_" + mission + "_ALARM");
  if (conditions.empty()) return Format(text, "");
  const ConditionAssetData& first = conditions[0];
  if (const auto own = MLocaleManager::GetOrNull("Q_" + mission + "_" + first.condition.value)) return *own;
  return MLocaleManager::GetOrNull("C_" + first.key).value_or("") +
         Format(text, MLocaleManager::Get(first.condition.value));
}

// The mission's own "_D" text goes before the one shared by all rows of the same kind; with
// neither, the result is empty, which callers have to allow for.
std::string MissionControl::WhatCounts(const MissionAssetData& row) {
  const auto own = MLocaleManager::GetOrNull(row.key + "_D");
  return own ? *own : MLocaleManager::GetOrNull("COUNTS_" + row.mission).value_or("");
}

List<Ptr<MissionValueData>> MissionControl::GetMissionGroup(const std::string& group) {
  const auto* records = missionValueDataDicWithGroup.Find(group);
  if (!records) return {};
  // The higher rank comes first: 1 for DONE, 0 for the rest, -1 for LAST_DONE. The order is that
  // of the moment; a later change of state doesn't sort the returned list again.
  return Ranked(*records, [](auto& one) {
    return one->state == MISSION_STATE::DONE ? 1 : one->state == MISSION_STATE::LAST_DONE ? -1 : 0;
  });
}
List<Ptr<MissionAssetData>> MissionControl::GetMissionList(const std::string& group) {
  List<Ptr<MissionAssetData>> open;
  for (auto [key, row] : MissionAssetData::dataDic) {
    if (row->group != group) continue;
    // Both calls speak from the clock's side: IsAfterNow(start) is true once the start has passed,
    // IsBeforeNow(end) as long as the end is to come. A row with no start is listed at any time,
    // and one with a start but no end stays listed once begun.
    const bool hasEnded = row->end && !TimeControl::IsBeforeNow(*row->end);
    if (!row->start || (TimeControl::IsAfterNow(*row->start) && !hasEnded)) open.push_back(row);
  }
  return open;
}

// ---------------------------------------------------------------- rewards

void MissionControl::GetReward(const std::string& missionKey, Reply callback) {
  SendForReward(Ask("Mission.GetReward", missionKey), callback);
}
void MissionControl::GetRewardAllStep(const std::string& missionKey, Reply callback) {
  SendForReward(Ask("Mission.GetRewardAllStep", missionKey), callback);
}
// Passing a callback is also what turns the loading cover on, so a caller who wants the screen
// covered must hand one in.
void MissionControl::GetRewards(const List<std::string>& missionKeyList, Reply callback) {
  const bool isAwaited(callback);  // what comes by itself covers no button that somebody is about to press
  SendForReward(Ask("Mission.GetRewards", missionKeyList)->SetShowLoadingUI(isAwaited), callback);
}
