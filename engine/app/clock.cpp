/*
 * Keeps the program's time in one shared Clock. StartClock resets it and records the origins;
 * AdvanceClock, meant for one call per frame, then adds the time passed to the real total, derives
 * the unscaled frame from it, and from that the capped and scaled frame that Now() adds up. With a
 * manual frame length a fixed step replaces the measured clocks, so the time that passes no longer
 * depends on the machine's speed.
 */
#include <ctime>

#include "engine/app/app.h"
#include "engine/app/frame.h"

namespace M {

namespace {

struct Clock {
  float manual = 0;                   // seconds of each frame; 0: the real clock runs
  double start = 0, startAsleep = 0;  // of the program
  double now = 0, real = 0;           // scaled; since the start
  float frame = 0, realFrame = 0;
  double asleep = 0;           // by a test
  std::optional<int64_t> utc;  // set by a test
};
Clock& TheClock() {
  static Clock clock;
  return clock;
}

double Read(clockid_t id) {
  timespec now;
  clock_gettime(id, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}

float Time::scale = 1;
double Time::Now() { return TheClock().now; }
float Time::Frame() { return TheClock().frame; }
float Time::RealFrame() { return TheClock().realFrame; }

double Time::Real() {
  Clock& clock = TheClock();
  return clock.manual > 0 ? clock.real : Read(CLOCK_MONOTONIC) - clock.start;
}
double Time::RealWithSleep() {
  Clock& clock = TheClock();
  return clock.manual > 0 ? clock.real + clock.asleep : Read(CLOCK_BOOTTIME) - clock.startAsleep;
}

int64_t Time::Utc() {
  if (auto utc = TheClock().utc) return *utc;
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  return now.tv_sec * 10'000'000LL + now.tv_nsec / 100;
}
void Time::SetUtc(int64_t utc) { TheClock().utc = utc; }

int Time::ZoneMinutes(int64_t utc) {
  // Division rounds toward zero, so a moment before 1970 needs one second less: utc -1 gives 0 - 1
  // = -1.
  int64_t seconds = utc / 10'000'000 - (utc % 10'000'000 < 0);
  time_t moment = seconds;
  tm local{};
  return localtime_r(&moment, &local) ? static_cast<int>(local.tm_gmtoff / 60) : 0;
}

void StartClock(float manual) {
  TheClock() = {.manual = manual, .start = Read(CLOCK_MONOTONIC), .startAsleep = Read(CLOCK_BOOTTIME)};
  Time::scale = 1;
}

void PassAsleep(double seconds) {
  Clock& clock = TheClock();
  clock.asleep += seconds;
  if (clock.utc) *clock.utc += static_cast<int64_t>(seconds * 1e7);
}

void AdvanceClock() {
  constexpr float longest = 1 / 3.0f;  // a pause in the debugger moves nobody through a wall
  Clock& clock = TheClock();
  // Real() counts from the start, so taking away the total so far leaves what this frame lasted.
  const double passed = clock.manual > 0 ? clock.manual : Time::Real() - clock.real;
  clock.real += passed;
  clock.realFrame = App::Paused() ? 0 : static_cast<float>(passed);  // no frame is played meanwhile
  // A frame of 0.5 s at scale 2 gives 1/3 * 2 = 0.67 s, while realFrame keeps 0.5. A negative
  // scale counts as 0, so Now() does not run backwards.
  clock.frame = std::min(clock.realFrame, longest) * std::max(Time::scale, 0.0f);
  clock.now += clock.frame;
  if (clock.utc) *clock.utc += static_cast<int64_t>(passed * 1e7);
}

}
