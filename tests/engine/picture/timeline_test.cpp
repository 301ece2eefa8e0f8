/*
 * Plays timelines from files of the test's own and compares the order in which their cues begin
 * and finish. Say writes each call into a shared string and can hold the timeline by setting its
 * speed to 0, or destroy its object. After steps the clock and returns what was written since,
 * while stops counts the calls of onStop.
 */
#include <gmock/gmock.h>

#include "engine/app/frame.h"
#include "engine/app/resources.h"
#include "engine/movement/timeline.h"

using namespace M;

namespace {

std::string told;

struct Say : Cue {
  std::string word;
  bool holdsAtStart = false, holdsAtEnd = false, destroys = false;
  FIELDS(Say, Cue, word, holdsAtStart, holdsAtEnd, destroys)
  void Begin(Timeline& timeline) override {
    told += "+" + word + " ";
    if (holdsAtStart) timeline.speed = 0;
    if (destroys) timeline.object->DestroyNow();
  }
  void Finish(Timeline& timeline, bool reachedEnd) override {
    // A minus means the cue reached its end, an x that it was cut short.
    told += (reachedEnd ? "-" : "x") + word + " ";
    if (holdsAtEnd) timeline.speed = 0;
  }
};

struct TimelineTest : testing::Test {
  Ref<Object> object = Object::New("scene");
  Ref<Timeline> timeline = object->Add<Timeline>();
  int stops = 0;
  TimelineTest() {
    StartClock(0.1f);
    Register<Say>();
    told.clear();
    timeline->onStop.Add([this] { ++stops; });
    // Being static, this adds the folder once, however many tests build the fixture.
    static const bool found = (Resources::Overlay("tests/engine/picture/timelines"), true);
    EXPECT_TRUE(found);
  }
  ~TimelineTest() override {
    // A cue may have destroyed the object already.
    if (object) object->DestroyNow();
  }
  static std::string After(float seconds) {
    for (int i = 0; i < std::lround(seconds * 10); ++i) {
      AdvanceClock();
      StepTimelines();
    }
    return std::exchange(told, "");
  }
};

}

TEST_F(TimelineTest, CuesBeginAndFinishInOrderThenItStopsOnce) {
  EXPECT_FALSE(timeline->Play("NOWHERE"));
  ASSERT_TRUE(timeline->Play("ORDER"));
  EXPECT_EQ(After(0.1f), "+a +c ");
  EXPECT_EQ(After(0.2f), "+b -b ");
  EXPECT_EQ(After(0.1f), "-a ");
  EXPECT_EQ(stops, 0);
  EXPECT_EQ(After(2), "-c ");
  EXPECT_EQ(stops, 1);
  timeline->Stop();
  EXPECT_EQ(stops, 1);
}

TEST_F(TimelineTest, ACueHoldsItAtOnceOrAtItsVeryEnd) {
  timeline->Play("HOLD");
  EXPECT_EQ(After(2), "+a +b ");
  timeline->speed = 1;
  EXPECT_EQ(After(2), "-a -b ");
  EXPECT_EQ(stops, 0) << "held at its end";
  timeline->speed = 1;
  After(0.1f);
  EXPECT_EQ(stops, 1);
}

TEST_F(TimelineTest, ALongFramePassesOverNobodyWhoHoldsIt) {
  StartClock(0.3f);
  timeline->Play("LATE");
  // After counts in tenths, so this is three frames of 0.3 each. The end of a stops time inside a
  // long frame, and b must not begin.
  EXPECT_EQ(After(0.3f), "+a -a ");
  timeline->speed = 1;
  EXPECT_EQ(After(0.1f), "+b -b ");
}

TEST_F(TimelineTest, StoppedItTellsItsCuesDestroyedItIsSilent) {
  timeline->Play("STOP");
  After(0.2f);
  timeline->Stop();
  EXPECT_EQ(After(2), "xa ");
  EXPECT_EQ(stops, 1);
  timeline->Play("END");
  // Destruction gives neither a finish for a nor another stop.
  EXPECT_EQ(After(1), "+a ");
  EXPECT_EQ(stops, 1);
}
