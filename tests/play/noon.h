// An hour to begin at, made before an Evening, whose time never goes back: no midnight comes between.
#pragma once
#include "engine/app/app.h"
#include "lib/core/util/calendar.h"

namespace M {

struct Noon {
  enum Day { TODAY, NEXT_SUNDAY };  // with it a week begins
  explicit Noon(Day day = TODAY) {
    const int64_t now = Time::Utc() / 10000;
    const int64_t begin = day == TODAY ? now - now % Calendar::DAY : Calendar::NextSunday(now);
    Time::SetUtc((begin + 12 * Calendar::HOUR + Calendar::MINUTE) * 10000);
  }
};

}
