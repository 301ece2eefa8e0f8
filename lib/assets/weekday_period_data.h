// A weekly window in UTC, written as FRIDAY 18:00-SUNDAY 22:00, with @9 behind it in the time of that zone.
#pragma once
#include "engine/base/type.h"

namespace M {

struct WeekdayPeriodData {
  int StartDay = 0, EndDay = 0;              // Sunday is 0
  int StartTime = 0, EndTime = 0;            // seconds of the day
  int64_t StartSeconds = 0, EndSeconds = 0;  // since Monday 00:00

  WeekdayPeriodData() = default;
  WeekdayPeriodData(int startDay, int startTime, int endDay, int endTime);
  static WeekdayPeriodData Parse(std::string_view text);  // Error says what is wrong with it
  std::string ToString() const;

  static int64_t ComputeSeconds(int day, int time) { return time + 86400ll * (day == 0 ? 6 : day - 1); }
  static int64_t Mod(int64_t value, int64_t modulus) { return (value % modulus + modulus) % modulus; }
  static int CustomSecondsToDay(int64_t seconds) {
    return seconds / 86400 == 6 ? 0 : static_cast<int>(seconds / 86400) + 1;
  }
  static int64_t GetCurrentMonday(int64_t now);  // both in milliseconds since 1970

  bool IsWithinPeriod() const, IsWithinPeriod(int64_t moment) const;
  int64_t GetStartTime() const { return Window(Now()).first; }  // of the current window, else of the next one
  int64_t GetEndTime() const { return Window(Now()).second; }
  std::pair<int64_t, int64_t> Window(int64_t now) const;
  static std::function<int64_t()> Clock;  // the server's once it is in sync; else the device's

 private:
  static int64_t Now();
};

template <> struct SpecialOf<WeekdayPeriodData> {
  static void Read(void* value, const boost::json::value&);
  static void Write(const void* value, boost::json::value&);
};

}
