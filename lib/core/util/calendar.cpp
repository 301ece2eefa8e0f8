/*
 * Turns moments into UTC days by rounding down, and builds ids, next boundaries and texts from
 * those days. Format writes the date parts of the ids, and WeekOf adds the week number. NextSunday
 * anchors the ids that must hold for a whole week. Nothing is stored, so equal input gives equal
 * ids.
 */
#include "lib/core/util/calendar.h"

#include <chrono>

namespace M {

namespace {

using namespace std::chrono;

// Rounds down, not toward zero, so the time left within a day is never negative, even before 1970.
sys_days DayOf(int64_t ms) { return floor<days>(sys_time<milliseconds>(milliseconds(ms))); }
int64_t MsOf(sys_days day) { return duration_cast<milliseconds>(day.time_since_epoch()).count(); }

// Weeks begin on Sunday. The first is the one with at least four days in the year, the days before it belong to the
// old year's last; late December never becomes week 1.
int WeekOf(sys_days day) {
  const year_month_day date(day);
  const sys_days newYear = date.year() / January / 1;
  const int before = static_cast<int>((7 - weekday(newYear).c_encoding()) % 7);  // days until the first Sunday
  // Four or more days before the first Sunday make a week of their own, which begins in the old
  // year. 2025 starts on a Wednesday: before is 4, so week 1 begins on December 29, 2024.
  const sys_days first = newYear + days(before >= 4 ? before - 7 : before);
  if (day < first) return WeekOf(newYear - days(1));
  return static_cast<int>((day - first).count() / 7) + 1;
}

std::string Padded(int64_t number, size_t width) {
  std::string text = std::to_string(number);
  return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}

}

std::string Calendar::DailyID(int64_t ms) { return Format(ms, "yyyyMMdd"); }
std::string Calendar::Daily6ID(int64_t ms) { return DailyID(ms) + std::to_string((ms - MsOf(DayOf(ms))) / HOUR_6); }
// The week is not padded: week 1 of 2026 is "20261".
std::string Calendar::WeeklyID(int64_t ms) { return Format(ms, "yyyy") + std::to_string(WeekOf(DayOf(ms))); }
std::string Calendar::MonthlyID(int64_t ms) { return Format(ms, "yyyyMM"); }
// For January 1, 2026 this steps to December 31 and gives 202553, where WeeklyID gives 202653.
std::string Calendar::WeekID(int64_t ms) { return WeeklyID(NextSunday(ms) - 4 * DAY); }
bool Calendar::IsInWeek(const std::string& id, int64_t ms) {
  // From Saturday back to Sunday, so in a week over New Year both ids are accepted.
  for (int day = 1; day <= 7; ++day)
    if (id == WeeklyID(NextSunday(ms) - day * DAY)) return true;
  return false;
}

int64_t Calendar::NextDay(int64_t ms) { return MsOf(DayOf(ms) + days(1)); }
// Strictly later: a moment exactly on a boundary gets the next one, as in NextSunday, where a
// Sunday leads seven days on.
int64_t Calendar::NextQuarter(int64_t ms) { return ms + HOUR_6 - (ms - MsOf(DayOf(ms))) % HOUR_6; }
int64_t Calendar::NextSunday(int64_t ms) { return MsOf(DayOf(ms) + days(7 - Weekday(ms))); }
int64_t Calendar::NextMonth(int64_t ms) {
  const year_month_day date(DayOf(ms));
  return MsOf((date.year() / date.month() + months(1)) / 1);
}
int Calendar::Weekday(int64_t ms) { return static_cast<int>(weekday(DayOf(ms)).c_encoding()); }

std::string Calendar::Format(int64_t ms, std::string_view pattern) {
  const year_month_day date(DayOf(ms));
  const int64_t time = ms - MsOf(DayOf(ms));
  const std::pair<std::string_view, int64_t> words[] = {
      {"yyyy", int(date.year())}, {"MM", unsigned(date.month())}, {"dd", unsigned(date.day())},
      {"HH", time / HOUR},        {"mm", time % HOUR / MINUTE},   {"ss", time % MINUTE / SECOND},
  };
  std::string text;
  while (!pattern.empty()) {
    // Case decides between MM for months and mm for minutes; a single M is copied as it is.
    auto word =
        std::find_if(std::begin(words), std::end(words), [&](auto& word) { return pattern.starts_with(word.first); });
    const bool isWord = word != std::end(words);
    text += isWord ? Padded(word->second, word->first.size()) : std::string(1, pattern[0]);
    pattern.remove_prefix(isWord ? word->first.size() : 1);
  }
  return text;
}

}
