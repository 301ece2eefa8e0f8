/*
 * Calls the ping from its own thread once per interval; while away it only looks every 200 ms
 * whether that has changed.
 */
#include "lib/net/pinger.h"

namespace M {

Pinger::Pinger(int milliseconds, bool (*isAway)())
    : interval(milliseconds), isAway(isAway), thread([this] { Run(); }) {}

Pinger::~Pinger() {
  {
    std::lock_guard guard(lock);
    ends = true;
  }
  changed.notify_all();
  thread.join();
}

void Pinger::Set(std::function<void()> next) {
  std::lock_guard guard(lock);
  ping = std::move(next);
}

void Pinger::Run() {
  constexpr int glance = 200;  // ms, while away
  std::unique_lock guard(lock);
  while (!ends) {
    const bool rests = isAway();
    // Runs under the lock, so the function must not call Set, which takes the same one.
    if (ping && !rests) ping();
    changed.wait_for(guard, std::chrono::milliseconds(rests ? glance : interval), [this] { return ends; });
  }
}

}
