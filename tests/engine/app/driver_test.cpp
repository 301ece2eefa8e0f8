/*
 * Plays driver scripts against a small screen of buttons and checks their effect and the reason
 * logged when a line fails. The fixture starts a windowless app at 60 frames a second, Node places
 * rects on its screen, and Fault runs a script that must fail and returns the log's line.
 */
#include "engine/app/driver.h"

#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"

using namespace M;
using testing::HasSubstr;

namespace {

struct DriverTest : testing::Test {
  DriverTest() {
    App::Begin({.window = false, .frame = 1 / 60.f});
    screen = Object::New("Shop")->Add<Rect>();
    screen->object->Add<Canvas>();
    Driver::Frames(1);
  }
  ~DriverTest() override {
    LogTo({});
    App::End();
  }
  Ref<Rect> Node(std::string name, Ref<Rect> parent, Vec2 pos, Vec2 size = {100, 100}) {
    auto rect = Object::New(std::move(name), parent->object)->Add<Rect>();
    rect->pos = pos;
    rect->size = size;
    return rect;
  }
  // Each logged line replaces the one before, so the last is returned. The log is reset before the
  // local string it writes to goes away.
  std::string Fault(const std::string& script) {
    std::string fault;
    LogTo([&](Level, std::string_view line) { fault = line; });
    EXPECT_EQ(Driver::Play(script), 1) << script;
    LogTo({});
    return fault;
  }
  Ref<Rect> screen;
};

}

TEST_F(DriverTest, PlaysScripts) {
  auto buy = Node("buy", Node("first", screen, {0, 200}), {0, 0});
  auto label = Node("label", buy, {0, 0})->object->Add<Text>();
  label->text = "Buy it";
  int bought = 0;
  // Reached three times: by path, by the label's text and by a point. The screen is 750 by 1334,
  // so its middle is 375,667, and buy lies 200 above that, at 375,867.
  buy->object->Add<Button>()->onClick.Add([&] {
    ++bought;
    screen->object->Child("late")->SetActive(true);
  });
  // Has no size, yet until must still find it.
  Node("point", screen, {0, 0}, {0, 0});
  auto late = Node("late", screen, {0, -200});
  late->object->SetActive(false);
  EXPECT_FALSE(Driver::Shown("late"));
  EXPECT_EQ(
      Driver::Play("// buys\n\n  frames 1\ntap Shop/buy\nuntil Shop/late 1\nuntil point 1\nsays first/buy Buy it\ntap "
                   "buy/\"Buy it\"\ntap 375,867\n"),
      0);
  EXPECT_EQ(bought, 3);
  // Its middle is at 375,467, and half of its size of 100 comes off each side.
  EXPECT_EQ(Driver::Where("late").min, Vec2(325, 417));
  const double before = Time::Now();
  EXPECT_EQ(Driver::Play("wait 3"), 0);
  EXPECT_NEAR(Time::Now() - before, 3, 0.1);
}

TEST_F(DriverTest, TellsWhyNothingCanBeTapped) {
  auto below = Node("below", screen, {0, 0});
  below->object->Add<Button>();
  auto box = Node("box", screen, {0, 300});
  Node("inside", box, {0, 0})->object->Add<Button>();
  box->object->SetActive(false);
  Node("far", screen, {5000, 0})->object->Add<Button>();
  Node("mute", screen, {0, -300});
  auto cover = Node("cover", screen, {0, 0});
  // Lies exactly over below and takes the touches itself, though it has no button.
  cover->hits = true;
  Driver::Frames(1);
  EXPECT_THAT(Fault("frames 1\ntap below"), HasSubstr("line 2, tap below: Shop/below is covered by Shop/cover"));
  EXPECT_THAT(Fault("tap box/inside"), HasSubstr("Shop/box/inside is hidden: box is not active"));
  EXPECT_THAT(Fault("tap far"), HasSubstr("Shop/far is off the screen"));
  EXPECT_THAT(Fault("tap mute"), HasSubstr("Shop/mute takes no fingers"));
  EXPECT_THAT(Fault("until nothing 0.5"), HasSubstr("there is no nothing"));
  EXPECT_THAT(Fault("jump"), HasSubstr("there is no such command"));
}
