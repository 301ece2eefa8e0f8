// The thread that keeps the connection alive while frames stand still, behind a full-screen video for example.
#pragma once
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace M {

class Pinger {
 public:
  Pinger(int milliseconds, bool (*isAway)());  // away: in the background, where no pings are expected
  ~Pinger();                                   // at once, also in the middle of a pause
  void Set(std::function<void()> ping);        // empty: nothing to keep alive

 private:
  void Run();
  const int interval;
  bool (*const isAway)();
  std::mutex lock;
  std::condition_variable changed;
  std::function<void()> ping;
  bool ends = false;
  std::thread thread;
};

}
