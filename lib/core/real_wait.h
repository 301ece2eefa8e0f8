// A wait that no slow motion or pause of the game stretches.
#pragma once
#include "engine/app/app.h"
#include "lib/core/steps.h"

namespace M {

inline Steps WaitForSecondsRealtime(float seconds) {
  const double end = Time::Real() + seconds;
  while (Time::Real() < end) co_yield nullptr;
}

}
