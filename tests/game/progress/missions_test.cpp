/*
 * Checks the rules behind missions without any screen, on a small sheet given as text. A test sets
 * the clock, sends values with Tell, and reads the state and kept value from the record and the
 * dot from AlarmControl. The id sent with a value decides whether it still counts, and the dates
 * of a row decide whether the mission is open. After the clock has moved, LogIn has the records
 * worked out again.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/mission/mission_control.h"
#include "lib/core/time_control.h"
#include "lib/ui/alarm_control.h"

namespace {

constexpr int64_t noon = 1'767'268'800'000;  // 2026-01-01, a Thursday
// DAY has several steps, FREE a limit but no goal, and SUN and SUN_2 share one alarm path. SUN
// also has a date after its end, up to which a reward can still be taken, while OPEN_END has a
// start only.
constexpr const char* rows = R"([
  {"key":"DAY","type":"DAILY","values":[3,5,9]},
  {"key":"SHY","type":"DAILY","category":"P_ALARM","values":[3]},
  {"key":"FREE","type":"DAILY","limit":5},
  {"key":"WEEK","type":"WEEKLY","values":[3]},
  {"key":"FEAT","type":"ACHIEVEMENT","values":[3]},
  {"key":"SUN","type":"EVENT","values":[3],"alarmPath":"SUMMER/A",
   "start":"2026-01-01T00:00:00Z","end":"2026-01-02T00:00:00Z","last":"2026-01-03T00:00:00Z"},
  {"key":"SUN_2","type":"EVENT","values":[3],"alarmPath":"SUMMER/A"},
  {"key":"OPEN_END","type":"EVENT","group":"E","values":[3],"start":"2026-01-01T00:00:00Z"}])";

class Missions : public testing::Test {
 protected:
  Missions() {
    // The records are made while the clock stands at 0, so a test that depends on the day has to
    // set it first.
    TimeControl::SetTimestamp(0);  // as on the title screen
    MissionAssetData::SetData(boost::json::parse(rows).as_array(), 1);
    DataControl::Init();
    MissionControl::Init();
  }
  ~Missions() override {
    MissionControl::Dispose();
    DataControl::Dispose();
    TimeControl::SetTimestamp(0);
  }
  static void Tell(const std::string& key, int value, int reward, const std::string& id) {
    auto told = Make<MissionValueData>();
    told->value = value;
    told->reward = reward;
    told->id = id;
    MissionControl::UpdateMissionValueDataDic({{key, told}});
  }
  // Gives the live record and not a copy. The key must be known, since the pointer is followed
  // unchecked.
  static MissionValueData& Of(const std::string& key) { return *MissionControl::GetMissionValueData(key); }
  static void LogIn() { DataControl::MyLoadData->missionSetData->Refresh(); }
};

TEST_F(Missions, SayHowFarTheyAreAndLightTheirDot) {
  TimeControl::SetTimestamp(noon);
  using enum MISSION_STATE;
  // The rewards taken choose the goal to compare with. For DAY, 3 with none taken meets the first
  // goal, but with one taken the goal is 5 and it is running again. Three or more taken is the
  // end, even 7. An id of another period sets the value to 0. SHY turns the dot around: lit while
  // running, dark when done.
  struct {
    const char* key;
    int value, reward;
    const char* id;
    MISSION_STATE state;
    int kept;  // value
    const char* dot;
    bool isLit;
  } cases[] = {
      {"DAY", 2, 0, "20260101", PROGRESSING, 2, "mission/daily/DAY", false},
      {"DAY", 3, 0, "20260101", DONE, 3, "mission/daily/DAY", true},
      {"DAY", 3, 1, "20260101", PROGRESSING, 3, "mission/daily/DAY", false},
      {"DAY", 9, 3, "20260101", LAST_DONE, 9, "mission/daily/DAY", false},
      {"DAY", 9, 7, "20260101", LAST_DONE, 9, "mission/daily/DAY", false},
      {"DAY", 9, 0, "20251231", PROGRESSING, 0, "mission/daily/DAY", false},
      {"SHY", 1, 0, "20260101", PROGRESSING, 1, "mission/daily/SHY", true},
      {"SHY", 3, 0, "20260101", DONE, 3, "mission/daily/SHY", false},
      {"FREE", 3, 0, "20260101", NONE, 3, "mission/daily/FREE", false},
      {"WEEK", 3, 0, "20261", PROGRESSING, 0, "mission/weekly/WEEK", false},
      {"FEAT", 3, 0, "", DONE, 3, "MENU/ACHIEVEMENT", true},
      {"SUN", 3, 0, "", DONE, 3, "SUMMER/A", true},
  };
  for (auto& [key, value, reward, id, state, kept, dot, isLit] : cases) {
    Tell(key, value, reward, id);
    EXPECT_EQ(Of(key).state, state) << key << " " << value << " " << reward;
    EXPECT_EQ(Of(key).value, kept) << key << " " << id;
    EXPECT_EQ(AlarmControl::Count(dot) > 0, isLit) << key << " " << value << " " << reward;
    // Several rows use the same key, so each starts from a record with nothing to take and its dot
    // out.
    Tell(key, 0, 99, "");
  }
}

TEST_F(Missions, ShareADotUntilNoneWantsIt) {
  TimeControl::SetTimestamp(noon);
  Tell("SUN", 3, 0, "");
  Tell("SUN_2", 3, 0, "");
  Tell("SUN", 3, 1, "");
  // Paying SUN takes away only its own share of the common dot; SUN_2 still holds it.
  EXPECT_EQ(AlarmControl::Count("SUMMER"), 1);
  Tell("SUN_2", 3, 1, "");
  EXPECT_EQ(AlarmControl::Count("SUMMER"), 0);
}

TEST_F(Missions, OpenAndCloseWithTheClockThatComesWithTheLogIn) {
  Tell("SUN", 3, 0, "");
  EXPECT_EQ(Of("SUN").state, MISSION_STATE::MISS_TIME);
  const int64_t day = 86'400'000;
  // SUN ends at the start of January 2 but can be claimed until the start of January 3. Noon on
  // the 2nd lies between the two and is still DONE; noon on the 3rd is too late.
  for (auto [when, state] : {std::pair(noon, MISSION_STATE::DONE),
                             {noon + day, MISSION_STATE::DONE},
                             {noon + 2 * day, MISSION_STATE::MISS_TIME}}) {
    TimeControl::SetTimestamp(when);
    LogIn();
    EXPECT_EQ(Of("SUN").state, state) << when;
    EXPECT_EQ(MissionControl::GetMissionList("E").size(), 1u);
  }
}

TEST_F(Missions, KeepWhatTheServerCountsAMomentBeforeMidnight) {
  // Twelve hours after noon. Four seconds earlier a value may already carry the next day's id; it
  // must be kept then, and also once the clock has passed midnight.
  const int64_t midnight = noon + 43'200'000;
  TimeControl::SetTimestamp(midnight - 4000);
  Tell("DAY", 1, 0, "20260102");
  EXPECT_EQ(Of("DAY").value, 1);
  TimeControl::SetTimestamp(midnight + 1000);
  LogIn();
  EXPECT_EQ(Of("DAY").value, 1);
}

TEST_F(Missions, CountForOthers) {
  TimeControl::SetTimestamp(noon);
  Tell("FREE", 4, 0, "20260101");
  // 4 + 1 just fits the limit of 5, while 4 + 2 is over it.
  EXPECT_TRUE(MissionControl::CheckLimit("FREE", 1));
  EXPECT_FALSE(MissionControl::CheckLimit("FREE", 2));
  EXPECT_TRUE(MissionControl::CheckLimit("DAY", 1000)) << "no limit";
  EXPECT_EQ(MissionControl::GetMissionValueAndLimit("FREE"), std::pair(4, 5));
  EXPECT_EQ(MissionControl::GetMissionValueAndLimit("NOBODY"), std::pair(0, 0));
  EXPECT_EQ(MissionControl::WhatCounts(*MissionAssetData::GetData("DAY")), "") << "nobody has a word for it";
}

}
