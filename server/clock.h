// The world's clock and its luck. Nothing else in the server asks the device for the time.
#pragma once
#include <functional>
#include <random>

#include "engine/base/value.h"

namespace server {

using M::Dict;
using M::List;

class Clock {
 public:
  explicit Clock(int64_t start = 0) : fixed(start) {}  // 0: it follows the device; else it stands until advanced
  int64_t Now() const;                                 // ms since 1970
  void After(int64_t ms, std::function<void()> work);
  void Each(int64_t ms, const std::function<void()>& work);  // at its multiples, also after an error
  bool RunDue();                                             // true when something was due
  int64_t UntilDue() const;                                  // ms until something is, a second at most
  void Advance(int64_t ms);                                  // everything due meanwhile happens at its moment, in order
  void Sleep(int64_t ms);                                    // as the machine does: all that happens late

  // The device's time, but never back: where it is set back, what has been running since it started leads on.
  int64_t Follow(int64_t device, int64_t running) const;

 private:
  int64_t fixed, ahead = 0;
  mutable int64_t between = INT64_MIN;  // both times
  std::multimap<int64_t, std::function<void()>> due;
};

class Luck {
 public:
  explicit Luck(uint64_t seed) : source(seed ? seed : std::random_device{}()) {}
  void NextDraws(const List<double>& draws) { named.insert(named.end(), draws.begin(), draws.end()); }
  void NextHits(const std::string& striker, const List<std::string>& next) {  // "-18", "0", "-30:C"
    auto& all = hits[striker];
    all.insert(all.end(), next.begin(), next.end());
  }
  std::string TakeHit(const std::string& striker);  // none named: empty
  double Share();                                   // from 0, below 1
  int Whole(int below) { return static_cast<int>(Share() * below); }

 private:
  std::mt19937_64 source;
  List<double> named;
  Dict<std::string, List<std::string>> hits;
};

}
