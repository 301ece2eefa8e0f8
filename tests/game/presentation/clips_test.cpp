/*
 * Plays timelines and checks, after a stretch of frames, whether TimelineControl still holds one.
 * What the clips call is written to one shared string, so the order and number of calls can be
 * read from it. The tutorial step and the talk are lambdas over file-wide variables, which lets a
 * test hold a timeline back and release it by hand.
 */
#include "game/presentation/timeline_clips.h"

#include "engine/app/resources.h"
#include "game/presentation/classes.h"
#include "game/world/needs.h"
#include "lib/app/game_control.h"
#include "lib/core/invoke_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/object_control.h"
#include "tests/lib/presentation/new_camera.h"
#include "tests/lib/presentation/running.h"

namespace {

std::string seen;
int step = 0;
Callback<> endTalk;

struct Host : Component {
  void Say(const std::string& word, int times) {
    while (times--) seen += word;
  }
  static void Play(const std::string& word) { seen += word; }
  static void Fail() { throw Error("no"); }
  METHODS(Host, Say, Play, Fail)
};

struct ClipsTest : Running {
  Ref<GameCameraMoving> camera;
  static void SetUpTestSuite() {
    Resources::Overlay("tests/game/presentation/resources");
    RegisterGamePresentation();
    InvokeControl::Collections = {[] { InvokeControl::Regist<Host>(); }};
    InvokeControl::Init();
    // Reads step at the moment of the call, so a test can move it while a timeline runs.
    WorldNeeds::tutorialStep = [] { return step; };
  }
  void SetUp() override {
    TimelineControl::Init();
    camera = NewCamera("MAIN");
    // These outlive a test, being file-wide, so they are reset here.
    seen.clear();
    step = 0;
  }
  void TearDown() override {
    TimelineControl::Dispose();
    camera->object->DestroyNow();
  }
  // Runs the frames first and asks afterwards. Times add up over calls: 0.9 and then 0.3 looks at
  // 1.2 seconds.
  static bool PlaysAfter(float seconds) {
    Frames(seconds);
    return !TimelineControl::IsEmpty();
  }
};

}

TEST_F(ClipsTest, AScenePausesForTheCamera) {  // half a second of clip, one of travel
  TimelineControl::Start("CAMERA", false);
  EXPECT_TRUE(PlaysAfter(0.9f));
  EXPECT_FALSE(PlaysAfter(0.3f));
  // The camera is taken over once during the clip and once after it. 0.2 + 0.6 is 0.8 seconds,
  // when an undisturbed run would still be playing.
  for (float when : {0.2f, 0.8f}) {
    SCOPED_TRACE(when);
    TimelineControl::Start("CAMERA", false);
    EXPECT_TRUE(PlaysAfter(when));
    CameraControl::MainCameraSet->SetCameraMovingMode("FAST", nullptr);
    EXPECT_FALSE(PlaysAfter(0.6f)) << "somebody else has the camera";
  }
  TimelineControl::Start("SEQUENCE", false);
  EXPECT_TRUE(PlaysAfter(1.9f));
  EXPECT_FALSE(PlaysAfter(0.3f));
}

TEST_F(ClipsTest, MethodsAreCalledByName) {
  ObjectControl::Regist("MY_MINO", Object::New("hero")->Add<Host>());
  TimelineControl::Start("CALLS", false);
  EXPECT_FALSE(PlaysAfter(0.1f));
  EXPECT_EQ(seen, "abbcd");
  GameControl::SetState("DONE", "1");
  seen.clear();
  TimelineControl::Start("CALLS", false);
  PlaysAfter(0.1f);
  EXPECT_EQ(seen, "abbce") << "a call that fails ends its clip";
  // The states are static, so DONE would otherwise reach later tests.
  GameControl::StateDic.clear();
}

TEST_F(ClipsTest, AScenePausesForThePlayer) {
  TimelineNeeds::showTalk = [](const std::string& key, Callback<> onEnd) {
    // A refusal does not skip the talk: it is asked for again, and HELLO appears once step is 2.
    if (step < 2) return false;  // another one is open
    seen += key;
    endTalk = onEnd;
    return true;
  };
  TimelineControl::Start("WAITS", false);
  EXPECT_TRUE(PlaysAfter(1));
  EXPECT_EQ(seen, "");
  step = 1;
  PlaysAfter(0.2f);
  EXPECT_EQ(seen, "1");
  step = 2;
  PlaysAfter(0.2f);
  EXPECT_EQ(seen, "1HELLO");
  endTalk();
  PlaysAfter(0.2f);
  EXPECT_EQ(seen, "1HELLO2");
  TimelineControl::SendEvent("OTHER");
  EXPECT_TRUE(PlaysAfter(0.2f));
  TimelineControl::SendEvent("GO");
  EXPECT_FALSE(PlaysAfter(0.2f));
  EXPECT_EQ(seen, "1HELLO23");

  // step is still 2 here, so the second run is not held back by it.
  TimelineControl::Start("WAITS", false);
  PlaysAfter(0.1f);
  TimelineControl::Stop("WAITS");
  endTalk();
  TimelineControl::SendEvent("GO");
  EXPECT_FALSE(PlaysAfter(0.2f)) << "what comes late finds nobody";
}
