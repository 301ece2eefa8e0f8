/*
 * Timelines and presentations are played from test resources, and what happens is written as text
 * into one shared string. Cues add their names, callbacks add words and the end event adds a dot,
 * so a single comparison checks both what ran and in which order. The fixture starts both controls
 * before a test and disposes of them afterwards, because their state is static.
 */
#include "engine/app/resources.h"
#include "engine/ui/classes.h"
#include "lib/presentation/needs.h"
#include "lib/presentation/timeline_control.h"
#include "lib/presentation/ui_presentation_control.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

std::string seen;
// Answers isBaseMode for the controls. SetUp doesn't reset it, so a test that clears it has to set
// it again.
bool inPlace = true;

struct Scene : Cue {  // says its name
  std::string name;
  void Begin(Timeline&) override { seen += name; }
  FIELDS(Scene, Cue, name)
};

struct Departure : Cue {  // into a place that begins with the same scene
  // The exchange stops the recursion: the first run finds something other than "left" and starts
  // LEAVE again from within its own cue, the second finds "left" and doesn't.
  void Begin(Timeline&) override {
    PresentationNeeds::onPlaceOut();
    if (std::exchange(seen, "left") != "left") EXPECT_TRUE(TimelineControl::Start("LEAVE", true));
  }
  FIELDS(Departure, Cue)
};

struct ScenesTest : Running {
  static void SetUpTestSuite() {
    Resources::Overlay("tests/lib/presentation/resources");
    RegisterEngine();
    RegisterScreens();
    Register<Scene, Departure>();
  }
  void SetUp() override {
    PresentationNeeds::isBaseMode = [] { return inPlace; };
    TimelineControl::Init();
    UIPresentationControl::Init();
    TimelineControl::TimelineEndEvent.Add([] { seen += '.'; });
    seen.clear();
  }
  void TearDown() override {
    UIPresentationControl::Dispose();
    TimelineControl::Dispose();
    MUIManager::CloseAllUIImmediately();
  }
  // Empties the log as it reads it, so an expectation covers only what came since the last one.
  // With 0 seconds no frame runs, which shows what happened inside the call itself.
  static std::string After(float seconds) {
    Frames(seconds);
    return std::exchange(seen, {});
  }
  static void OpenPopup() {
    auto pattern = Object::NewPattern("popup");
    pattern->Add<Rect>();
    pattern->Add<MUIItem>();
    ASSERT_TRUE(MUIManager::ShowPopup(pattern));
  }
  // Only the pointer is kept, so the word must outlive the callback, as a literal does.
  static Callback<> Say(const char* word) {
    return [word] { seen += word; };
  }
};

}

TEST_F(ScenesTest, QueuedOnesPlayAfterEachOther) {
  EXPECT_TRUE(TimelineControl::Start("A", true));
  EXPECT_TRUE(TimelineControl::Start("B", true));
  EXPECT_TRUE(TimelineControl::Start("C", true));
  EXPECT_FALSE(TimelineControl::Start("A", true)) << "plays";
  EXPECT_FALSE(TimelineControl::Start("B", true)) << "waits";
  EXPECT_FALSE(TimelineControl::Start("NOWHERE", true));
  EXPECT_EQ(After(0.5f), "A");
  EXPECT_TRUE(TimelineControl::Start("C", false)) << "beside the others";
  // A has ended and B has followed without a dot between them: the end event waits until the queue
  // has run out. A scene started beside the queue doesn't hold it back, as the next dot comes
  // while C still plays.
  EXPECT_EQ(After(0.7f), "CB");
  TimelineControl::Stop("B");
  EXPECT_EQ(After(0.1f), ".") << "C has begun already and is passed over";
  EXPECT_FALSE(TimelineControl::IsEmpty());
}

TEST_F(ScenesTest, LeavingAPlaceEndsWhatPlaysAndWhatWaits) {
  TimelineControl::Start("A", true);
  TimelineControl::Start("B", true);
  After(0.1f);
  PresentationNeeds::onPlaceOut();
  EXPECT_TRUE(TimelineControl::IsEmpty());
  EXPECT_TRUE(TimelineControl::Start("C", true));
  // No dot stands before the C, so leaving a place ends scenes without the end event.
  EXPECT_EQ(After(3), "C.");
  TimelineControl::Dispose();
  EXPECT_FALSE(TimelineControl::Start("A", true));
  TimelineControl::Init();
}

TEST_F(ScenesTest, TheSameSceneMayBeginInTheNextPlaceAtOnce) {
  TimelineControl::Start("LEAVE", true);
  App::Step();
  EXPECT_EQ(std::exchange(seen, {}), "left");
  EXPECT_TRUE(TimelineControl::directorDic.Has("LEAVE"));
}

TEST_F(ScenesTest, CelebrationsWaitForAFreeMoment) {
  UIPresentationControl::AddPresentation(Say("now"));
  EXPECT_EQ(After(0), "now");
  OpenPopup();
  UIPresentationControl::AddPresentation([] {
    seen += "first";
    OpenPopup();
  });
  UIPresentationControl::AddPresentation(Say("second"));
  // Unlike AddPresentation, this drops its callback when the moment isn't free, so the word turns
  // up in none of the later checks.
  UIPresentationControl::ShowPresentation(Say("never"));
  EXPECT_EQ(After(0.1f), "");
  MUIManager::CloseAllPopup();
  EXPECT_EQ(After(2), "first") << "which has opened a popup";
  TimelineControl::Start("A", true);
  MUIManager::CloseAllPopup();
  EXPECT_EQ(After(0.5f), "A");
  // Closing the popup wasn't enough while A played. The word comes before the dot, so the waiting
  // presentation runs ahead of the test's own end listener.
  EXPECT_EQ(After(1), "second.");
  inPlace = false;
  UIPresentationControl::AddPresentation(Say("third"));
  PresentationNeeds::onScreenMode();
  EXPECT_EQ(After(0.1f), "");
  inPlace = true;
  PresentationNeeds::onScreenMode();
  EXPECT_EQ(After(0), "third");
  OpenPopup();
  UIPresentationControl::AddPresentation(Say("another player's"));
  UIPresentationControl::Dispose();
  UIPresentationControl::Init();
  MUIManager::CloseAllPopup();
  EXPECT_EQ(After(0.1f), "");
}
