// A screen made by code, and fingers on it.
#pragma once
#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/ui/input.h"

namespace M {

class ScreenTest : public testing::Test {
 protected:
  ScreenTest() {
    StartClock(1 / 60.f);
    screen = Object::New("screen")->Add<Rect>();
    screen->object->Add<Canvas>();
    Frame();
  }
  ~ScreenTest() override {
    screen->object->DestroyNow();
    FreeDestroyed();  // first: the test's own listeners are gone
    LetGoOfAll();
  }
  static Ref<Rect> Node(std::string name, Ref<Rect> parent, Vec2 size = {100, 100}) {
    auto rect = Object::New(name, parent->object)->Add<Rect>();
    rect->size = size;
    return rect;
  }
  static void Frame() {
    AdvanceClock();
    HandOutPointers();
    CallFirstFrames();
    CallEachFrames();
    CallLateFrames();
    ArrangeScreens();
    FreeDestroyed();
    TheDeviceInput() = {};
  }
  static void Do(List<Touch> touches) {  // places are measured from the middle of the screen
    for (Touch& touch : touches) touch.pos = Ui::ToPixel(Vec3(touch.pos, 0));
    TheDeviceInput().touches = touches;
    Frame();
  }
  static void Wheel(float notches, Vec2 at) {
    TheDeviceInput().wheel = notches;
    TheDeviceInput().wheelAt = Ui::ToPixel(Vec3(at, 0));
    Frame();
  }
  Ref<Rect> screen;
};

}
