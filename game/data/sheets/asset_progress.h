// Quests, missions, periods, leagues and mail.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

struct ConditionAssetData;

struct QuestAssetData : AssetData<QuestAssetData> {
  std::string tier, type, category, countType, mission;  // tier: the quest's step, as text
  List<ConditionAssetData> condition;
  std::string value;
  List<KeyValueData> rewards;
  FIELDS(QuestAssetData, AssetData, tier, type, category, countType, mission, condition, value, rewards)
};

struct MissionAssetData : AssetData<MissionAssetData> {  // a mission, achievement, pass track or time package
  std::string type, group, period, category, alarmPath;
  int limit = 0;  // how often its action may be done; 0: no limit
  std::string countType, mission;
  List<int> values;  // thresholds, one a reward step
  List<List<KeyValueData>> rewards;
  bool pass = false;
  std::optional<DateTime> start, end, last;
  std::string PeriodID(int64_t now) const;  // under which it counts, in ms of the server; empty: it never begins anew
  bool IsOpen(int64_t now) const;           // one can work on it
  FIELDS(MissionAssetData, AssetData, type, group, period, category, alarmPath, limit, countType, mission, values,
         rewards, pass, start, end, last)
};

struct PeriodAssetData : AssetData<PeriodAssetData> {
  std::string type;
  int days = 0;
  std::optional<DateTime> start, end, last;
  FIELDS(PeriodAssetData, AssetData, type, days, start, end, last)
};

struct LeagueAssetData : AssetData<LeagueAssetData> {
  std::string type;
  bool trace = false;  // followed from start-up
  std::string grade;
  int max = 0;
  int64_t duration = 0, rest = 0;
  std::string up;
  List<int> IP;  // thresholds of a player's own points
  List<List<KeyValueData>> rewardIP;
  List<int> CP;  // thresholds of the common points
  List<List<KeyValueData>> rewardCP, rewardRank;
  List<std::string> rankIndex;  // "1", "2~10", beside `rewardRank`
  FIELDS(LeagueAssetData, AssetData, type, trace, grade, max, duration, rest, up, IP, rewardIP, CP, rewardCP,
         rewardRank, rankIndex)
};

struct LeagueMissionAssetData : AssetData<LeagueMissionAssetData> {
  std::string type, mission;
  List<ConditionAssetData> condition;
  int point = 0;
  FIELDS(LeagueMissionAssetData, AssetData, type, mission, condition, point)
};

struct MailAssetData : AssetData<MailAssetData> {
  List<ConditionAssetData> conditionList;
  std::string title, message;
  List<KeyValueData> rewards;
  std::optional<DateTime> start, end;
  FIELDS(MailAssetData, AssetData, conditionList, title, message, rewards, start, end)
};
