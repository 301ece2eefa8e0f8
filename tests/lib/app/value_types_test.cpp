/*
 * Parses small text notations into values and checks how they behave: conditions with a sign,
 * number lists with ranges, weekly time windows and CSV rows. Text that can't be read ends in an
 * Error at parsing, except for a condition, which fails when it is compared. Times are
 * milliseconds since 1970 in UTC, counted from a Monday so that the offsets stay readable.
 */
#include <gmock/gmock.h>

#include "lib/assets/condition.h"
#include "lib/assets/csv_reader.h"
#include "lib/assets/weekday_period_data.h"

using namespace M;
using testing::ElementsAre;

TEST(Condition, ComparesByItsSign) {
  struct Case {
    const char *sign, *value, *compare;
    bool holds;
  };
  // The tested value stands left of the sign: 9.5 >= 10 is false. Words are compared with their
  // case. The last pair differs by 1 above 2^24, where a float would make both numbers equal.
  for (auto [sign, value, compare, holds] : std::initializer_list<Case>{{">=", "10", "10", true},
                                                                        {">=", "10", "9.5", false},
                                                                        {"=", "ISLAND", "ISLAND", true},
                                                                        {"=", "ISLAND", "Island", false},
                                                                        {">", "ISLAND", "ISLAND", false},
                                                                        {"!=", "3", "4", false},
                                                                        {"=", "", "0", true},
                                                                        {"=", "16777217", "16777216", false}})
    EXPECT_EQ(MCondition(sign, value).IsQualify(compare), holds) << compare << sign << value;
  EXPECT_TRUE(MCondition("=", "3").IsQualify(3.0));
  EXPECT_THROW(MCondition(">", "3").IsQualify("many"), Error);
}

TEST(FormulaValue, ReadsRangesAndLeavesEffectsAlone) {
  EXPECT_THAT(MFormulaValue("1~3, 5").valueList, ElementsAre(1, 2, 3, 5));
  // A range that runs backwards is empty, and a list without numbers gives 0.
  EXPECT_EQ(MFormulaValue("5~3").getValue(), 0);
  EXPECT_EQ(MFormulaValue("7").getValue(), 7);
  EXPECT_EQ(MFormulaValue("ATTACK:ADD:10").effectValue, "ATTACK:ADD:10");
  EXPECT_THROW(MFormulaValue("1~x"), Error);
}

TEST(WeekdayPeriod, KnowsItsWindow) {
  // Day 0 is Sunday and day 1 Monday. The start belongs to the window and the end doesn't, so
  // Friday 18:00 is already outside.
  auto in = [](const char* period, int day, int hour) {
    constexpr int64_t monday = 4 * 86400'000ll;  // 1970-01-05
    return WeekdayPeriodData::Parse(period).IsWithinPeriod(monday +
                                                           WeekdayPeriodData::ComputeSeconds(day, hour * 3600) * 1000);
  };
  EXPECT_TRUE(in("monday 09:00-Friday 18:00", 1, 9));
  EXPECT_FALSE(in("monday 09:00-Friday 18:00", 5, 18));
  EXPECT_TRUE(in("Saturday 22:00 - Monday 02:00", 0, 10)) << "over Sunday midnight";
  EXPECT_FALSE(in("Saturday 22:00 - Monday 02:00", 1, 3));
  // The number after @ is an offset in hours that is subtracted: Monday 01:00 less 9 hours is
  // Sunday 16:00.
  EXPECT_EQ(WeekdayPeriodData::Parse("Monday 01:00-Monday 03:00@9").ToString(), "Sunday 16:00-Sunday 18:00");
  for (const char* wrong :
       {"", "Friday 9:00-Friday 18:00", "Friday-Saturday", "Someday 09:00-Friday 18:00", "Friday 09:00-Friday 18:00@x"})
    EXPECT_THROW(WeekdayPeriodData::Parse(wrong), Error) << wrong;
}

TEST(WeekdayPeriod, GivesTheNextWindowOnceThisOneIsOver) {
  constexpr int64_t monday = 4 * 86400'000ll, hour = 3600'000, day = 24 * hour;
  auto week = WeekdayPeriodData::Parse("Tuesday 00:00-Wednesday 00:00");
  EXPECT_EQ(week.Window(monday).first, monday + day);
  // Thursday is past this week's window, so the next one starts on Tuesday, 8 days after the
  // Monday.
  EXPECT_EQ(week.Window(monday + 3 * day).first, monday + 8 * day);
  auto wrapping = WeekdayPeriodData::Parse("Saturday 22:00-Monday 02:00");
  // At Monday 01:00 the window that began on Saturday is still open, so its start lies before this
  // Monday. Two hours later it is over and the answer jumps to the following Saturday.
  EXPECT_EQ(wrapping.Window(monday + hour), std::pair(monday - 2 * day + 22 * hour, monday + 2 * hour));
  EXPECT_EQ(wrapping.Window(monday + 3 * hour), std::pair(monday + 5 * day + 22 * hour, monday + 7 * day + 2 * hour));
}

TEST(CsvReader, KeepsQuotedCommasAndEmptyFields) {
  auto rows = [](const char* text) { return MCSVReader::Parse(text).resultData; };
  // The line break at the end closes the last row and doesn't begin an empty one.
  EXPECT_THAT(rows("a,b\r\nc,d\r\n"), ElementsAre(ElementsAre("a", "b"), ElementsAre("c", "d")));
  EXPECT_THAT(rows("\"x,y\",z\r\n"), ElementsAre(ElementsAre("x,y", "z")));
  EXPECT_THAT(rows("\"a\"\"b\""), ElementsAre(ElementsAre("a\"b")));
  // A comma right before the line break still opens a field, so the row has four.
  EXPECT_THAT(rows("a,,b,\r\n"), ElementsAre(ElementsAre("a", "", "b", "")));
  EXPECT_THAT(rows("a,\"b\""), ElementsAre(ElementsAre("a", "b")));
  EXPECT_THROW(rows(""), Error);
}
