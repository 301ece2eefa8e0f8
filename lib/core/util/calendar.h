// Days, weeks and months in UTC, and the ids that missions, shop limits and bids are kept under. Client and server
// make them here. All moments are milliseconds since 1970.
#pragma once
#include "engine/base/value.h"

namespace M {

struct Calendar {
  static constexpr int64_t SECOND = 1000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, HOUR_6 = 6 * HOUR, DAY = 24 * HOUR;

  static std::string DailyID(int64_t ms);    // 20260101
  static std::string Daily6ID(int64_t ms);   // 202601011: the second quarter of that day
  static std::string WeeklyID(int64_t ms);   // 202653: the year of the day, then the week, which may be the old year's
  static std::string MonthlyID(int64_t ms);  // 202601
  static std::string WeekID(int64_t ms);     // its Wednesday's: the same from Sunday to Saturday, also over New Year
  static bool IsInWeek(const std::string& id, int64_t ms);  // also as other servers say it: by the id of any day

  static int64_t NextDay(int64_t ms), NextQuarter(int64_t ms), NextSunday(int64_t ms), NextMonth(int64_t ms);  // 00:00
  static int Weekday(int64_t ms);                                   // Sunday is 0
  static std::string Format(int64_t ms, std::string_view pattern);  // yyyy MM dd HH mm ss; all else as it stands
};

}
