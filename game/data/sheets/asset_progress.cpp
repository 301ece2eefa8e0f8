/*
 * Tells under which period a mission counts and whether it is open, from a server time in
 * milliseconds.
 */
#include "game/data/sheets/asset_progress.h"

#include "lib/core/util/calendar.h"

namespace {

constexpr int64_t ticks = 10000;  // a millisecond

}

std::string MissionAssetData::PeriodID(int64_t now) const {
  if (type == "DAILY") return Calendar::DailyID(now);
  if (type == "DAILY_6") return Calendar::Daily6ID(now);
  if (type == "WEEKLY") return Calendar::WeekID(now);
  if (type == "MONTHLY") return Calendar::MonthlyID(now);
  // Without a start a yearly mission falls through to the empty id.
  if (type == "YEARLY" && start) return Calendar::Format(start->utc / ticks, "yyyy");  // that in which it began
  return "";
}

bool MissionAssetData::IsOpen(int64_t now) const {
  const DateTime moment{now * ticks};
  // Both bounds are inclusive, and a missing one sets no limit.
  return (!start || moment >= *start) && (!last || moment <= *last);
}
