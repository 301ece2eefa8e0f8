// Quests and missions as the server counts them.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"

struct QuestAssetData;

struct QuestData : RefreshableData<QuestData> {
  int index = 0;  // the server's
  std::string key;
  int target = 0, value = 0;
  Dict<std::string, int> ext;  // prices, rewards, items to deliver
  bool reward = false;         // taken
  bool active = false;
  int64_t time = 0;        // until then it waits
  int mapQuestIndex = -1;  // its place among those of the map
  FIELDS(QuestData, index, key, target, value, ext, reward, active, time)
  void SetData(Ptr<const QuestData> data) override;  // without a value: no quest
  Ptr<QuestAssetData> GetQuestAssetData();           // of its key; a quest without a key has the one that was set
  void SetQuestAssetData(Ptr<QuestAssetData>);

 private:
  Ptr<QuestAssetData> _questAssetData;
};
struct QuestSetData : RefreshableData<QuestSetData> {
  int step = 0;  // also that of the tutorial
  List<Ptr<QuestData>> mainList, ruin;
  Dict<std::string, Ptr<QuestData>> sub;  // by type
  Ptr<QuestData> side = Make<QuestData>();
  FIELDS(QuestSetData, step, mainList, ruin, sub, side)
};

ENUM(MISSION_STATE, NONE, MISS_TIME, PROGRESSING, DONE, LAST_DONE, AFTER_TIME)

struct MissionValueData : RefreshableData<MissionValueData> {
  MISSION_STATE state = MISSION_STATE::NONE;  // worked out here
  int value = 0, reward = 0;                  // `reward`: how many steps were rewarded
  std::string id;                             // of the period it belongs to
  int loop = 0;
  std::string key;
  FIELDS(MissionValueData, value, reward, id, loop)
};
struct MissionData {
  Dict<std::string, Ptr<MissionValueData>> dataMap;
  FIELDS(MissionData, dataMap)
};
struct MissionSetData : RefreshableData<MissionSetData> {
  Dict<std::string, MissionData> missionDataMap;
  FIELDS(MissionSetData, missionDataMap)
};

struct PeriodMissionValueData {
  int value = 0;
  List<int> reward;
  Dict<int, MISSION_STATE> state;  // of each step; worked out here
  FIELDS(PeriodMissionValueData, value, reward)
};
struct PeriodMissionData : RefreshableData<PeriodMissionData> {
  int64_t end = 0;
  Dict<std::string, PeriodMissionValueData> mission;
  FIELDS(PeriodMissionData, end, mission)
};

// Made and described in one file, not in each that includes this.
MODEL(QuestData)
MODEL(QuestSetData)
MODEL(MissionValueData)
MODEL(MissionSetData)
MODEL(PeriodMissionData)
