/*
 * Runs the app's frame loop without a window and checks its clock, fixed steps, pauses, quitting
 * and device settings, and the order of calls within a frame. The length of a frame is given to
 * App::Begin or StartClock, and App::Step plays one frame. Tests watch through tasks that count
 * steps or through words appended to a string.
 */
#include "engine/app/app.h"

#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/app/tween.h"
#include "engine/cloud/cloud.h"
#include "tests/peer.h"

namespace M {
namespace {

struct AppTest : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.05f, .set = {{"LC_ALL", "ko_KR.UTF-8"}, {"LANG", "ko_KR.UTF-8"}}});
  }
  // Also runs after the test that has ended the app itself, so End must bear a second call.
  void TearDown() override { App::End(); }
};

// Runs up to its first wait when called, then adds one for each fixed step; it never finishes.
Task<> Count(int& steps) {
  for (;; ++steps) co_await NextStep();
}

TEST_F(AppTest, FixedStepsFollowTheScaledClock) {
  int steps = 0;
  Count(steps);
  // Steps and time add up over the rows: 4 frames of 0.05 give 0.2 and 10 steps, scale 0 adds
  // nothing, half speed adds 0.1 and 5 steps, and one frame at scale 20 adds 1.0 and 50 steps.
  struct {
    float scale;
    int frames, steps;
    double now;
  } rows[] = {{1, 4, 10, 0.2}, {0, 4, 10, 0.2}, {0.5f, 4, 15, 0.3}, {20, 1, 65, 1.3}};
  for (auto& row : rows) {
    Time::scale = row.scale;
    for (int i = 0; i < row.frames; ++i) App::Step();
    EXPECT_NEAR(steps, row.steps, 1) << row.scale;
    EXPECT_NEAR(Time::Now(), row.now, 1e-5) << row.scale;
  }
  // Real time ignores the scale: 4 + 4 + 4 + 1 frames.
  EXPECT_NEAR(Time::Real(), 13 * 0.05, 1e-5);
}

TEST_F(AppTest, AFrameAboutAsLongAsAStepTakesOne) {
  int steps = 0;
  Count(steps);
  const auto pass = [&](float frame) {
    const int before = steps;
    StartClock(frame);
    App::Step();
    return steps - before;
  };
  for (const float hitch : {0.04f, 0.0605f}) {  // after it a frame begins with a step, or just before the next one
    pass(hitch);
    // These frames end at 0.019, 0.040, 0.061, 0.080 and 0.099. Counting whole steps of 0.02 alone
    // would give 0, 2, 1, 1 and 0 steps, which is uneven movement.
    for (const float frame : {0.019f, 0.021f, 0.021f, 0.019f, 0.019f}) EXPECT_EQ(pass(frame), 1) << hitch;
  }
  for (const float frame : {0.019f, 0.021f}) {
    steps = 0;
    for (int i = 0; i < 1000; ++i) pass(frame);
    // Evening out must not add up to a drift: 1000 frames of 0.019 are still about 950 steps, and
    // of 0.021 about 1050.
    EXPECT_NEAR(static_cast<float>(steps), 1000 * frame / Time::step, 2) << "nobody walks faster or slower for it";
  }
}

TEST_F(AppTest, PauseStopsTheFramesAndQuitEndsThem) {
  std::string told;
  App::onPause.Add([&] { told += "pause "; });
  App::onResume.Add([&] { told += "resume "; });
  App::onQuit.Add([&] { told += "quit "; });
  TheDeviceInput().away = true;
  App::Step();
  // Posted work waits in the queue until the pause is over, and then comes after onResume.
  Post([&] { told += "posted "; });
  App::Step();
  EXPECT_EQ(told, "pause ");
  TheDeviceInput().away = false;
  App::Step();
  EXPECT_EQ(told, "pause resume posted ");
  // Quit only asks for the end. onQuit is told once, though two more frames and End follow.
  App::Quit();
  EXPECT_FALSE(App::Quitting()) << "until the next frame";
  App::Step();
  App::Step();
  App::End();
  EXPECT_EQ(told, "pause resume posted quit ");
}

TEST_F(AppTest, NoTimePassesInAPause) {
  Peer database([](Peer::Line& line) {
    line.ReadTo("\r\n\r\n");
    usleep(50'000);  // some turns of the queue, but no frames
    line.Write("HTTP/1.1 204 No Content\r\nConnection: close\r\n\r\n");
  });
  Cloud::Configure("key", "", database.Url().substr(7, database.Url().size() - 8));
  const Task<> written = Branch::At("https://bees.example").Child("hive").Set("1");
  const Task<> waits = Delay(0.5f), inRealFrames = Delay(0.5f, Pace::Real);
  const double now = Time::Now();
  TheDeviceInput().away = true;
  // These would be a whole second if they counted, twice what the delays wait for; the two frames
  // afterwards make only 0.1.
  for (int i = 0; i < 20; ++i) App::Step();
  EXPECT_TRUE(written.Done()) << "what was asked of the database still goes out";
  TheDeviceInput().away = false;
  App::Step();
  App::Step();
  EXPECT_FALSE(waits.Done() || inRealFrames.Done());
  EXPECT_LT(Time::Now(), now + 0.2);
}

TEST_F(AppTest, KnowsItsDevice) {
  EXPECT_EQ(Device::Language() + Device::Region(), "koKR");
  EXPECT_EQ(App::Setting("LANG"), "ko_KR.UTF-8");
  EXPECT_EQ(App::Setting("no such setting"), std::nullopt);
  EXPECT_EQ(Device::Screen(), Vec2(750, 1334));
  Time::SetUtc(10'000'000);
  App::Step();
  // One frame of 0.05 seconds adds 500'000, so there are ten million units to a second.
  EXPECT_EQ(Time::Utc(), 10'500'000);
}

// ---------------------------------------------------------------- one frame in which everything happens at once

std::string told;
void Tell(const std::string& what) { told += what + " "; }

struct Newcomer : Component {
  void FirstFrame() override { Tell("newcomer"); }
  void LateFrame() override { Tell("newcomerLate"); }
};
struct Clockwork : Component {
  static constexpr int order = -1;
  void EachFrame() override { Tell("before"); }
};
struct Routines : Component {
  static constexpr int order = 1;
  void EachFrame() override { Tell("after"); }
};
// Destroys itself in its first EachFrame, yet still gets LateFrame before Destroyed. The Newcomer
// it makes there joins the same frame, while its post waits for the next.
struct Bee : Component {
  void FirstFrame() override { Tell("first"); }
  void FixedStep() override { Tell("fixed"); }
  void EachFrame() override {
    Tell("each");
    Object::New("Newcomer")->Add<Newcomer>();
    object->Destroy();
    Post([] { Tell("nextFrame"); });
  }
  void LateFrame() override { Tell("late"); }
  void Destroyed() override { Tell("destroyed"); }
};

Task<> TellAfter(Task<> wait, std::string what) {
  co_await wait;
  Tell(what);
}

TEST_F(AppTest, AFrameHasItsOrder) {
  App::End();
  // Just longer than a fixed step, so the first frame holds exactly one.
  App::Begin({.window = false, .frame = 0.021f});
  told.clear();
  auto scene = Object::New("Scene");
  // Added in the reverse of their order values, so that the order of adding can't explain the
  // result.
  scene->Add<Routines>();
  scene->Add<Clockwork>();
  Object::New("Bee")->Add<Bee>();
  TellAfter(EndOfFrame(), "end");
  TellAfter(NextStep(), "step");
  TellAfter(NextFrame(), "wait");
  Post([] { Tell("posted"); });
  Play(scene, [](float) { Tell("tween"); }, {});
  Play(scene, [](float) { Tell("fixedTween"); }, {.pace = Pace::Fixed});
  App::Step();
  EXPECT_EQ(told,
            "posted wait first fixed step fixedTween before each after tween "
            "newcomer late newcomerLate destroyed end ");
  told.clear();
  App::Step();
  EXPECT_EQ(told, "nextFrame before after newcomerLate ");
}

}
}
