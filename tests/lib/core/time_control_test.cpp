/*
 * Checks the ids a calendar makes from times in milliseconds, and a clock that follows a server.
 * The Clock fixture puts Answer in the server's place: it counts the questions and replies a frame
 * later with whatever answer holds, where an empty one is a refusal. One frame is an app step
 * followed by an update of the clock, and four frames of 0.25 s make a second. Tests set the
 * answer, let frames pass or move the device's time, and look at the sync, the time and the
 * actions that ran.
 */
#include "lib/core/time_control.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "lib/core/message_center.h"

namespace M {
namespace {

constexpr int64_t newYear = 1767225600000;  // 2026-01-01 00:00:00

// Counts the days before the month for a year of 365 days, so it holds for dates in 2026. At(2, 3)
// is 31 + 3 - 1 = 33 days after new year.
int64_t At(int month, int day, int hour = 0, int minute = 0, int second = 0) {
  static constexpr int before[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
  return newYear + (before[month - 1] + day - 1) * Calendar::DAY + hour * Calendar::HOUR + minute * Calendar::MINUTE +
         second * Calendar::SECOND;
}

TEST(CalendarTest, MakesTheIdsOfPeriods) {
  const int64_t y2024 = newYear - (365 + 366) * Calendar::DAY, y2022 = y2024 - 730 * Calendar::DAY;
  struct {
    int64_t ms;
    // The last digit of quarter is the quarter of the day: 05:59:59.999 still gives 0 and 06:00
    // gives 1. Weeks begin on Sunday, and weekly takes the year of the day itself, so 1 January
    // 2026, before the year's first Sunday, is in 202653.
    std::string daily, quarter, weekly, monthly;
  } rows[] = {
      {At(1, 1, 5, 59, 59) + 999, "20260101", "202601010", "202653", "202601"},
      {At(1, 1, 6), "20260101", "202601011", "202653", "202601"},
      {At(1, 4), "20260104", "202601040", "20261", "202601"},
      {y2024 + 365 * Calendar::DAY + Calendar::DAY / 2, "20241231", "202412312", "202453", "202412"},
      {y2022, "20220101", "202201010", "202252", "202201"},
      {y2022 + 364 * Calendar::DAY, "20221231", "202212310", "202252", "202212"},
      {y2022 - 365 * Calendar::DAY, "20210101", "202101010", "202153", "202101"},
  };
  for (auto& row : rows) {
    EXPECT_EQ(Calendar::DailyID(row.ms), row.daily);
    EXPECT_EQ(Calendar::Daily6ID(row.ms), row.quarter);
    EXPECT_EQ(Calendar::WeeklyID(row.ms), row.weekly);
    EXPECT_EQ(Calendar::MonthlyID(row.ms), row.monthly);
  }
  const int64_t sunday = At(1, 4);
  for (int week = 0; week < 160; ++week)
    for (int day = 0; day < 7; ++day) {
      const int64_t moment = sunday + (week * 7 + day) * Calendar::DAY;
      EXPECT_EQ(Calendar::WeekID(moment), Calendar::WeekID(sunday + week * 7 * Calendar::DAY)) << week;
      EXPECT_NE(Calendar::WeekID(moment), Calendar::WeekID(moment + 7 * Calendar::DAY)) << week;
      EXPECT_TRUE(Calendar::IsInWeek(Calendar::WeeklyID(moment), moment)) << "also as other servers say it";
    }
  // Unlike WeeklyID, this takes the year in which the week began, here on Sunday 28 December 2025.
  EXPECT_EQ(Calendar::WeekID(At(1, 1)), "202553");
  EXPECT_FALSE(Calendar::IsInWeek("202553", sunday));
  EXPECT_EQ(Calendar::Format(At(2, 3, 4, 5, 6), "dd.MM.yyyy, HH:mm:ss h"), "03.02.2026, 04:05:06 h");
}

std::optional<int64_t> answer;
int asked = 0;
Task<std::optional<int64_t>> Answer() {
  ++asked;
  // The answer is read a frame after the question, so a test may still change it in between.
  co_await NextFrame();
  co_return answer;
}

struct Clock : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.25f});
    LogTo([this](Level, std::string_view text) { log += text; });
    Time::SetUtc(0);
    TimeControl::AskServer = &Answer;
    TimeControl::Init();
    asked = 0;
  }
  void TearDown() override {
    TimeControl::Dispose();
    LogTo({});
    App::End();
  }
  void Synchronise(int64_t time) {
    answer = time;
    TimeControl::GetTimestamp();
    Frame();
    EXPECT_TRUE(TimeControl::IsSync());
  }
  static void Frame() {
    // The step comes first, so a reply that arrives in this frame is there when the clock updates.
    App::Step();
    TimeControl::Update();
  }
  static void Seconds(int count) {
    while (count--)
      for (int i = 0; i < 4; ++i) Frame();
  }
  static void Jump(int64_t ms) {
    // Utc counts 10,000 units to the millisecond. No frame passes, so the device's time moves
    // without the app's.
    Time::SetUtc(Time::Utc() + ms * 10000);
    TimeControl::Update();
  }
  std::string log;
};

TEST_F(Clock, FollowsTheServer) {
  EXPECT_EQ(TimeControl::GetDeltaTime("walk"), 0);
  Synchronise(At(1, 1, 12));
  EXPECT_EQ(TimeControl::ServerUTCTime(), At(1, 1, 12));
  EXPECT_THROW(TimeControl::SetTimestamp(INT64_MAX), Error);
  EXPECT_EQ(TimeControl::ServerUTCTime(), At(1, 1, 12));
  TimeControl::SetDeltaTime("walk");
  Seconds(5);
  EXPECT_EQ(TimeControl::ServerUTCTime(), At(1, 1, 12, 0, 5));
  EXPECT_EQ(TimeControl::GetDeltaTime("walk"), 5000);
  TimeControl::SetTimestamp(At(1, 1, 12, 0, 3));  // a ping
  Frame();
  EXPECT_EQ(TimeControl::ServerUTCTime(), At(1, 1, 12, 0, 3) + 250);
  EXPECT_EQ(asked, 1);

  // Up to 3000 ms forward are accepted. 3001, or a single one backward, ends the sync, and each of
  // the two makes one new question, so asked goes from 1 to 3.
  Jump(3000);
  EXPECT_TRUE(TimeControl::IsSync());
  for (int64_t gap : {3001, -1}) {
    const int64_t before = TimeControl::ServerUTCTime();
    Jump(gap);
    EXPECT_FALSE(TimeControl::IsSync()) << gap;
    EXPECT_LE(std::abs(TimeControl::ServerUTCTime() - before), 1) << "somebody has set the device's clock";
    Frame();
    EXPECT_TRUE(TimeControl::IsSync()) << gap;
  }
  EXPECT_EQ(asked, 3);
  EXPECT_EQ(TimeControl::GetDeltaTime("walk"), 0);
}

TEST_F(Clock, IsRightAlthoughAPingHasSleptOnItsWay) {
  Synchronise(At(1, 1, 12));
  PassAsleep(60);
  answer = At(1, 1, 12, 1);
  // The ping says 12:00 but has slept for a minute. Taken at its word it would leave the clock 60
  // s late; the 12:01 below is what the server answers.
  TimeControl::SetTimestamp(At(1, 1, 12));
  Frame();
  EXPECT_EQ(TimeControl::ServerUTCTime(), At(1, 1, 12, 1));
}

TEST_F(Clock, TriesAgainAfterARefusal) {
  Synchronise(At(1, 1));
  answer.reset();
  bool called = false;
  TimeControl::GetTimestamp([&] { called = true; });
  TimeControl::SetTimestamp(At(1, 1, 1));  // one is under way
  Seconds(1);
  EXPECT_FALSE(TimeControl::IsSync() || called);
  EXPECT_EQ(asked, 2);
  answer = At(1, 1, 2);
  // A ping that comes once the refused question is over makes the clock ask again.
  TimeControl::SetTimestamp(At(1, 1, 1));
  Frame();
  EXPECT_TRUE(TimeControl::IsSync());
  EXPECT_EQ(asked, 3);
}

struct Countdown : Component {
  int ticks = 0;
  void Tick() { ++ticks; }
};

TEST_F(Clock, TicksEachSecondAndEachNewHour) {
  int seconds = 0, hours = 0;
  auto countdown = Object::New("Shop")->Add<Countdown>(), other = Object::New("Other")->Add<Countdown>();
  TimeControl::AddSecondChangeAction("broken", [] { throw Error("no honey"); });
  TimeControl::AddSecondChangeAction("seconds", [&] { ++seconds; });
  TimeControl::AddHourChangeAction("hours", [&] { ++hours; });
  // Although countdown is added twice, it must tick once per second.
  for (auto& one : {countdown, countdown, other})
    TimeControl::AddSecondChangeAction(one, {one.Get(), &Countdown::Tick});
  Synchronise(At(1, 1, 23, 59));
  Seconds(10);
  const int ticks = seconds;
  EXPECT_GE(ticks, 9) << "frames don't add up";
  EXPECT_EQ(countdown->ticks, ticks);
  EXPECT_NE(log.find("no honey"), log.npos);
  EXPECT_EQ(hours, 0);

  // The jump of two minutes ends the sync. The new answer lies in hour 0 of the next day, so the
  // hour action runs once.
  answer = At(1, 2, 0, 1);  // came back from the background
  Jump(120000);
  other->object->DestroyNow();
  Seconds(3);
  EXPECT_EQ(hours, 1);
  EXPECT_GT(countdown->ticks, ticks);

  const int last = seconds;
  TimeControl::Dispose();
  Seconds(3);
  EXPECT_EQ(seconds, last);
  TimeControl::Init();
}

TEST_F(Clock, StartsAnewAfterATickThatEndedIt) {
  Synchronise(At(1, 1, 12));
  TimeControl::AddSecondChangeAction("restart", &TimeControl::Dispose);
  Seconds(2);
  EXPECT_FALSE(TimeControl::IsSync());
  TimeControl::Init();
  int hours = 0;
  TimeControl::AddHourChangeAction("hours", [&] { ++hours; });
  // 15 differs from the hour 12 known before Dispose, but must not count as a change.
  Synchronise(At(1, 1, 15));
  Seconds(3);
  EXPECT_EQ(hours, 0) << "no hour has passed since";
}

TEST_F(Clock, TellsTheTimeLeft) {
  struct {
    int64_t now, day, quarter, week, month;
    // Weekdays run from Monday, 1, to Sunday, 7. On 28 December at 6:00 the day has 18 hours left
    // and three more days follow: 18 + 72 = 90 for the month.
    int weekday, yesterday;
  } rows[] = {
      // in hours
      {At(1, 3, 23), 1, 1, 1, 28 * 24 + 1, 6, 5},    // a Saturday
      {At(1, 4), 24, 6, 7 * 24, 28 * 24, 7, 6},      // a Sunday
      {At(12, 28, 6), 18, 6, 6 * 24 - 6, 90, 1, 7},  // a Monday
  };
  for (auto& row : rows) {
    TimeControl::SetTimestamp(row.now);
    EXPECT_EQ(TimeControl::GetDailyLeftTime(), row.day * Calendar::HOUR);
    EXPECT_EQ(TimeControl::GetDaily6LeftTime(), row.quarter * Calendar::HOUR);
    EXPECT_EQ(TimeControl::GetWeeklyLeftTime(), row.week * Calendar::HOUR);
    EXPECT_EQ(TimeControl::GetMonthlyLeftTime(), row.month * Calendar::HOUR);
    EXPECT_EQ(TimeControl::GetServerDayOfWeek(), row.weekday);
    EXPECT_EQ(TimeControl::GetServerYesterdayDayOfWeek(), row.yesterday);
  }
  const DateTime now = TimeControl::ServerDateTime(), later{now.utc + 1}, earlier{now.utc - 1};
  EXPECT_TRUE(TimeControl::IsBetweenNow(earlier, later));
  EXPECT_FALSE(TimeControl::IsBetweenNow(now, later) || TimeControl::IsBetweenNow(earlier, now));
}

TEST_F(Clock, GoesOnAsFastAsBeforeAPause) {
  Time::scale = 0.5f;
  // A second pause must not take the halted scale for the one to return to, and a second release
  // must change nothing.
  for (bool pause : {false, true, true, false, false}) TimeControl::SetIsPause(pause);
  EXPECT_EQ(Time::scale, 0.5f);
}

}
}
