/*
 * Buttons and related widgets are put on a test screen and worked with simulated touches.
 * Listeners write what they hear into one string, which a check reads and empties, so silence can
 * be tested as well as order. Animations move only when tweens are stepped along with the frames.
 * Locks use static values and hooks, which the tests that change them put back.
 */
#include "lib/ui/widgets/buttons.h"

#include "engine/ui/draw.h"
#include "lib/ui/classes.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/widgets/inputs.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

class ButtonsTest : public ScreenTest {
 protected:
  static void SetUpTestSuite() { RegisterScreens(); }
  static void TearDownTestSuite() { DestroyEverything(); }
  Ref<MButton> Button(std::string name) {
    auto node = Node(name, screen)->object;
    node->Add<Image>();
    auto button = node->Add<MButton>();
    button->clickSound = MButton::NONE;
    button->onClick.Add([this, name] { told += name + " "; });
    button->onSelect.Add([this, name] { told += "+" + name + " "; });
    button->onDeselect.Add([this, name] { told += "-" + name + " "; });
    Frame();
    return button;
  }
  static void Pass(float seconds) {
    // Tweens and frames advance together in steps of 1/60 s, so a press animation and a held touch
    // see about the same time.
    for (float time = 0; time < seconds; time += 1 / 60.f) {
      StepTweens();
      Frame();
    }
  }
  static void Tap(Vec2 at = {0, 0}) {
    Do({{Touch::Down, 1, at}});
    Do({{Touch::Up, 1, at}});
  }
  std::string Told() { return std::exchange(told, ""); }
  std::string told;
};

TEST_F(ButtonsTest, APressEndsAtFullSizeWhateverHappens) {
  auto button = Button("ok");
  const auto width = [&] { return button->object->Scale().x; };
  const Vec2 middle(0);
  // The press is broken off in two ways, by disabling and by hiding. In both the button must
  // return to full size and the release must not click. The touch is lifted in either case, so the
  // finger is free for the next round.
  for (bool disables : {true, false}) {
    Do({{Touch::Down, 1, middle}});
    Pass(.3f);
    EXPECT_LT(width(), .9f);
    if (disables)
      button->SetIsDisable(true);
    else
      button->object->SetActive(false);
    Do({{Touch::Up, 1, middle}});
    Pass(.3f);
    EXPECT_FLOAT_EQ(width(), 1);
    EXPECT_EQ(Told(), "");
    button->object->SetActive(true);
    button->SetIsDisable(false);
    Frame();
  }
  Tap();
  EXPECT_EQ(Told(), "ok ");
  button->SetIsDisable(true);
  Tap();
  EXPECT_EQ(Told(), "");
}

TEST_F(ButtonsTest, OneOfAGroupIsSelected) {
  auto all = Button("all"), gear = Button("gear");
  all->selectable = gear->selectable = true;
  // The group lists hold the button itself too, yet it isn't told to deselect. Selecting it twice
  // tells everything twice: the current state isn't compared first.
  all->toggle = gear->toggle = {all, gear};
  gear->SetSelectToggle();
  gear->SetSelectToggle();
  EXPECT_EQ(Told(), "+gear -all +gear -all ");
  // Now selecting a selected button switches it off, and the others hear nothing.
  gear->toggleable = true;
  gear->SetSelectToggle();
  EXPECT_EQ(Told(), "-gear ");
}

TEST_F(ButtonsTest, ADragPastTheThresholdTellsItsDirectionAndClicksNothing) {
  auto button = Button("guide");
  auto drag = button->object->Add<MDrag>();
  drag->button = button;
  int left = 0;
  drag->onDragLeft.Add([&] { ++left; });
  // The threshold itself is still a tap: 20 pixels click, 21 count as a drag and swallow the
  // click. Dividing by the factor turns screen pixels into the units that touches use here.
  for (auto [pixels, times] : {std::pair(20, 0), {21, 1}}) {
    const float way = static_cast<float>(pixels) / Ui::Factor();
    Do({{Touch::Down, 1, {40, 0}}});
    Do({{Touch::Move, 1, {40 - way, 0}}});
    Do({{Touch::Up, 1, {40 - way, 0}}});
    EXPECT_EQ(left, times);
    EXPECT_EQ(Told(), times ? "" : "guide ");
  }
}

TEST_F(ButtonsTest, ALongPressFiresOnceAndNotForAHiddenButton) {
  auto button = Button("seed");
  auto press = button->object->Add<MLongPress>();
  press->longPressSound = MButton::NONE;
  press->onLongPress.Add([this] { told += "long "; });
  Do({{Touch::Down, 1, {0, 0}}});
  Pass(2.5f);
  EXPECT_EQ(Told(), "long ");
  Do({{Touch::Up, 1, {0, 0}}});
  // Throws away whatever the release told, so the next check sees only the second press.
  Told();

  Do({{Touch::Down, 1, {0, 0}}});
  // Hiding ends the press for good: showing the button again under the same finger doesn't take up
  // the count.
  button->object->SetActive(false);
  button->object->SetActive(true);
  Pass(1.5f);
  EXPECT_EQ(Told(), "");
}

TEST_F(ButtonsTest, ALockedButtonOpensByItselfEvenWhileHidden) {
  auto button = Button("pvp");
  button->useLock = true;
  button->lockType = "LEVEL";
  button->lockValue = 10;
  button->onUnlock.Add([this] { told += "unlocked "; });
  LockControl::SetValue("LEVEL", 9);
  // The lock was set up after the button had already run a frame, so it is switched off and on to
  // start again with it.
  button->object->SetActive(false);
  button->object->SetActive(true);
  Tap();
  EXPECT_EQ(Told(), "");
  button->object->SetActive(false);
  LockControl::SetValue("LEVEL", 10);
  // 10 reaches the lock value and opens it, and 11 must not report it again.
  LockControl::SetValue("LEVEL", 11);
  EXPECT_EQ(Told(), "unlocked ");
  button->object->SetActive(true);
  Told();
  Tap();
  EXPECT_EQ(Told(), "pvp ");
  LockControl::Dispose();
}

TEST_F(ButtonsTest, ALockerOpensItsPieceOnceAtTheLevel) {
  // Static, so the hook below can read it without a capture. It is set separately because an
  // initialiser would run only once.
  static int level;
  level = 3;
  const auto before = std::exchange(LockNeeds::level, [] { return level; });
  auto button = Button("pet");
  auto cover = Node("cover", screen)->object;
  auto locker = Object::NewPattern("locker")->Add<ContentsLocker>();
  locker->value = 5;
  locker->button = button;
  locker->lockGO = cover;
  cover->SetActive(false);
  // Copying brings the locker to life, while the pattern alone leaves the cover hidden. At level 3
  // of 5 the copy shows the cover and disables the button.
  auto made = Object::Copy(locker->object);
  EXPECT_TRUE(cover->Active() && button->IsDisable());
  for (int now : {4, 5}) {
    level = now;
    LockNeeds::onLevelChange();
    EXPECT_EQ(cover->Active(), now < 5);
    EXPECT_EQ(button->IsDisable(), now < 5);
  }
  // Once open, the locker has stopped listening, so a later level can't lock or open it again.
  EXPECT_TRUE(LockNeeds::onLevelChange.Empty());
  made->DestroyNow();
  LockNeeds::level = before;
}

TEST_F(ButtonsTest, ASliderKeepsItsRange) {
  struct {
    // A value above the range is cut to its end, and the share is the part of the range passed:
    // (15 - 10) / (20 - 10) = 0.5. An empty range gives 0, where the division would be 0 / 0.
    float least, most, given, kept, share;
  } cases[] = {{0, 1, 1.5f, 1, 1}, {10, 20, 15, 15, .5f}, {3, 3, 3, 3, 0}};
  for (auto& [least, most, given, kept, share] : cases) {
    auto slider = Node("volume", screen)->object->Add<MSlider>();
    slider->minValue = least;
    slider->maxValue = most;
    slider->fill = Node("fill", screen);
    slider->SetValue(given);
    EXPECT_EQ(slider->Value(), kept);
    EXPECT_EQ(slider->fill->at.max.x, share);
  }
}

}
}
