// Passes the time without a window: frames of 50 ms, as fast as they go.
#pragma once
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

#include "engine/app/frame.h"
#include "engine/base/task.h"

namespace M {

inline std::function<bool()>
    between;  // after each frame: a server of the test's own polls here; true: it did something

inline bool WaitFor(const std::function<bool()>& holds, float seconds = 20) {
  static const bool started = (StartClock(0.05f), true);
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (!holds()) {
    if (!started || std::chrono::steady_clock::now() > end) return false;
    AdvanceClock();
    RunQueue();
    while (between && between()) {}
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}
template <class T> T Await(const Task<T>& task) {
  EXPECT_TRUE(WaitFor([&] { return task.Done(); }));
  return task.Result();
}

}
