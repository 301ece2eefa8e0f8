/*
 * Tells the time, fixed or following the device, keeps work sorted by its moment, and deals out
 * luck. RunDue does what is due by Now; Advance steps from one due moment to the next. Luck hands
 * out the values named beforehand first, in order.
 */
#include "server/clock.h"

#include <chrono>

namespace server {

int64_t Clock::Now() const {
  if (fixed) return fixed;
  using namespace std::chrono;
  const auto since = [](auto moment) { return duration_cast<milliseconds>(moment.time_since_epoch()).count(); };
  return Follow(since(system_clock::now()), since(steady_clock::now())) + ahead;
}

int64_t Clock::Follow(int64_t device, int64_t running) const {
  // The largest gap seen is kept. Running 100 and device 1000 give 900; if the device falls to 500
  // at running 110, the result is still 1010.
  return running + (between = std::max(between, device - running));
}

void Clock::After(int64_t ms, std::function<void()> work) { due.emplace(Now() + ms, std::move(work)); }

void Clock::Each(int64_t ms, const std::function<void()>& work) {
  // At 2500 with ms 1000 this waits 500, until 3000; exactly on a multiple it waits a full round.
  // ms must not be 0.
  After(ms - Now() % ms, [this, ms, work] {
    // Booked again before the work, so an error there doesn't end the series.
    Each(ms, work);
    work();
  });
}

bool Clock::RunDue() {
  bool ran = false;
  while (!due.empty() && due.begin()->first <= Now()) {
    // Taken out before it runs, since the work may itself add to due.
    auto work = std::move(due.begin()->second);
    due.erase(due.begin());
    M::Quietly("Clock", work);
    ran = true;
  }
  return ran;
}

int64_t Clock::UntilDue() const {
  constexpr int64_t longest = 1000;  // nobody waits for what isn't known yet
  return due.empty() ? longest : std::clamp<int64_t>(due.begin()->first - Now(), 0, longest);
}

void Clock::Advance(int64_t ms) {
  const int64_t end = Now() + ms;
  while (!due.empty() && due.begin()->first <= end) {
    Sleep(due.begin()->first - Now());
    RunDue();
  }
  Sleep(end - Now());
}

void Clock::Sleep(int64_t ms) { (fixed ? fixed : ahead) += std::max<int64_t>(0, ms); }

std::string Luck::TakeHit(const std::string& striker) {
  auto* next = hits.Find(striker);
  if (!next || next->empty()) return "";
  std::string hit = std::move(next->front());
  next->erase(next->begin());
  return hit;
}

double Luck::Share() {
  if (named.empty()) return std::generate_canonical<double, 53>(source);
  double next = named.front();
  named.erase(named.begin());
  return next;
}

}
