// What the server counts: missions, achievements and passes, and how often something was done. One record a mission;
// red dots tell where a reward waits.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"

namespace M {
class JSONResponse;
}
struct ConditionAssetData;
struct MissionAssetData;
struct MissionSetData;
struct MissionValueData;

class MissionControl {
 public:
  using Reply = Callback<JSONResponse&>;
  using Records = Dict<std::string, Ptr<MissionValueData>>;
  static constexpr const char *ACHIEVEMENT = "ACHIEVEMENT", *DAILY = "DAILY", *DAILY_6 = "DAILY_6", *WEEKLY = "WEEKLY",
                              *MONTHLY = "MONTHLY", *PERIOD = "PERIOD", *EVENT = "EVENT", *GAME = "GAME",
                              *LOOP = "LOOP", *P_ALARM = "P_ALARM";
  static constexpr const char *ALARM_ACHIEVEMENT = "MENU/ACHIEVEMENT/", *ALARM_DAILY = "mission/daily/",
                              *ALARM_WEEKELY = "mission/weekly/", *ALARM_MONTHLY = "mission/monthly/",
                              *ALARM_PERIOD = "event/";
  static Ptr<MissionSetData> missionSetData;
  static Records MissionValueDataDic;  // by mission, one a row
  static Dict<std::string, List<Ptr<MissionValueData>>> missionValueDataDicWithGroup;

  static void Init(), Dispose(), SetClassification();
  static void UpdateMissionValueDataDic(const Records& dataDic);                          // called by the server
  static void UpdateMissionID(MissionValueData&), UpdateMissionState(MissionValueData&);  // a new period begins at 0
  static std::string GetAlarmPath(const MissionAssetData&);                               // empty: it raises none

  static Ptr<MissionValueData> GetMissionValueData(const std::string& missionKey);  // none: no such mission
  static int GetMissionValue(const std::string& missionKey);
  static std::pair<int, int> GetMissionValueAndLimit(const std::string& missionKey);
  static bool CheckLimit(const std::string& missionKey, int count);  // true: that often it may still be done
  static std::string WhatCounts(const MissionAssetData&);            // "Defeat foes"
  static std::string GetMissionDescription(const std::string& mission, const List<ConditionAssetData>& conditions);
  static List<Ptr<MissionValueData>> GetMissionGroup(const std::string& group);  // what pays first, what is over last
  static List<Ptr<MissionAssetData>> GetMissionList(const std::string& group);   // those that are open now

  // What the answers bring comes up in one reward window, after the callback.
  static void GetReward(const std::string& missionKey, Reply callback = {});
  static void GetRewardAllStep(const std::string& missionKey, Reply callback = {});
  static void GetRewards(const List<std::string>& missionKeyList, Reply callback = {});
  METHODS(MissionControl, UpdateMissionValueDataDic)

 private:
  static void MissionSetDataRefreshHandler(MissionSetData&, const Events&);
  static void MissionValueDataRefreshHandler(RefreshableData<>&, const Events&);
  static void Follow(MissionValueData&), RefreshAll();
};
