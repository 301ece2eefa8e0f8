// The program without a window, in frames of 20 ms.
#pragma once
#include <gmock/gmock.h>

#include "engine/app/app.h"

namespace M {

struct Running : testing::Test {
  Running() { App::Begin({.width = 375, .height = 375, .window = false, .frame = 0.02f}); }
  ~Running() override { App::End(); }
  static void Frames(float seconds) {
    for (int i = 0; i < std::lround(seconds * 50); ++i) App::Step();
  }
};

}
