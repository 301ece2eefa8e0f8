/*
 * Sends fingers to nodes on a screen and compares, as one string, who was told what and in which
 * order. Recorders write into the shared string happened, and Happened() reads and empties it, so
 * an expectation covers what came since the last one. Beyond plain taps and drags, the tests look
 * at what changes beneath a finger: buttons that shrink, move, vanish or are covered, and windows
 * that open under a thumb that taps on.
 */
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

std::string happened;  // "button.Down button.Up …"; cancelled ones end in "!"

struct Recorder : Component, PointerUser {
  std::string takes;  // the first letters of the acts: D U C d
  bool atOnce = false;
  std::function<void(Act)> then;
  // Relies on the order of Act: Down, Up and Click have a letter each, and the three acts of a
  // drag share the d.
  bool Takes(Act act) const override { return takes.find("DUCddd"[static_cast<int>(act)]) != takes.npos; }
  bool AtOnce() const override { return atOnce; }
  void On(Act act, const Pointer& pointer) override {
    static constexpr const char* names[] = {"Down", "Up", "Click", "BeginDrag", "Drag", "EndDrag"};
    happened += object->name + "." + names[static_cast<int>(act)] + (pointer.cancelled ? "! " : " ");
    // Comes last because the handler may destroy this very object. By then the act is noted and no
    // member is used any more.
    if (then) then(act);
  }
};

class InputTest : public ScreenTest {
 protected:
  // The string outlives a test, so what the last one left has to go.
  InputTest() { happened.clear(); }
  // Hides the Node of ScreenTest. Without letters the node gets no recorder, so it can lie in the
  // way but reports nothing.
  static Ref<Rect> Node(std::string name, Ref<Rect> parent, std::string takes = "", Vec2 size = {100, 100}) {
    auto rect = ScreenTest::Node(name, parent, size);
    if (!takes.empty()) rect->object->Add<Recorder>()->takes = takes;
    return rect;
  }
  static std::string Happened() { return std::exchange(happened, ""); }
};

TEST_F(InputTest, ADragIsNoClickPastTenPixels) {
  // Ten pixels are still a click. At eleven the list takes the finger over: the button hears Up
  // without Click, and before the drag begins. A list that drags at once already follows at seven,
  // but the button still clicks there.
  struct {
    float far;
    bool atOnce;
    const char* happens;
  } cases[] = {
      {0, false, "button.Down button.Up button.Click "},
      {7, false, "button.Down button.Up button.Click "},
      {10, false, "button.Down button.Up button.Click "},
      {11, false, "button.Down button.Up list.BeginDrag list.Drag list.EndDrag "},
      {7, true, "button.Down list.BeginDrag list.Drag button.Up button.Click list.EndDrag "},
      {11, true, "button.Down button.Up list.BeginDrag list.Drag list.EndDrag "},
  };
  auto list = Node("list", screen, "d", {300, 300}), button = Node("button", list, "DUC");
  Node("icon", button);
  Frame();
  for (auto& [far, atOnce, happens] : cases) {
    SCOPED_TRACE(std::to_string(far) + (atOnce ? " at once" : ""));
    list->object->Get<Recorder>()->atOnce = atOnce;
    Do({{Touch::Down, 1, {0, 0}}});
    Do({{Touch::Move, 1, {0, far}}});
    Do({{Touch::Up, 1, {0, far}}});
    EXPECT_EQ(Happened(), happens);
  }
  // 80 is beyond the button's edge at 50, and without a Move in between no drag begins either.
  Do({{Touch::Down, 1, {0, 0}}, {Touch::Up, 1, {0, 80}}});  // let go elsewhere
  EXPECT_EQ(Happened(), "button.Down button.Up ");
}

TEST_F(InputTest, AFingerThatLayStillClicksWhatItPressed) {
  Ref<Rect> button, cover;
  // The button reaches from -50 to 50 and is pressed at 48. Shrunk to 0.8 it ends at 40, yet
  // lifting at 48 still clicks, while 60 lies outside its old edge as well. A shift of 90 is
  // forgiven, one of 150 is not.
  const struct {
    const char* meanwhile;
    std::function<void()> happens;
    Vec2 lifted;
    bool clicks;
  } cases[] = {
      {"it shrinks", [&] { button->object->SetScale(Vec3(.8f)); }, {48, 5}, true},
      {"it shrinks, and the finger leaves", [&] { button->object->SetScale(Vec3(.8f)); }, {60, 0}, false},
      {"its window still comes up", [&] { button->pos = {-90, 0}; }, {48, 0}, true},
      {"it moves away", [&] { button->pos = {-150, 0}; }, {48, 0}, false},
      {"it is covered", [&] { cover->hits = true; }, {48, 0}, false},
      {"it ends", [&] { button->object->SetActive(false); }, {48, 0}, false},
  };
  for (auto& [meanwhile, happens, lifted, clicks] : cases) {
    SCOPED_TRACE(meanwhile);
    // The window listens for clicks too, so a click the button misses must not go to what lies
    // behind it.
    auto window = Node("window", screen, "C", {300, 300});
    button = Node("button", window, "C");
    cover = Node("cover", window);
    Frame();
    Do({{Touch::Down, 1, {48, 0}}});
    happens();
    Frame();
    Do({{Touch::Up, 1, lifted}});
    EXPECT_EQ(Happened(), clicks ? "button.Click " : "");
    window->object->DestroyNow();
    for (int i = 0; i < 20; ++i) Frame();  // the next one is no second tap
  }
  auto all = Node("all", screen, "C", {700, 1200});
  Node("panel", screen, "", {600, 600})->hits = true;  // what the rim of all behind it shrinks beneath
  Frame();
  // 330 is beyond the panel, which ends at 300, but on the large node, which ends at 350. Shrunk,
  // that one ends at 280 and lies wholly beneath the panel, and the click must still be its own.
  Do({{Touch::Down, 1, {330, -250}}});
  all->object->SetScale(Vec3(.8f));
  Frame();
  Do({{Touch::Up, 1, {330, -250}}});
  EXPECT_EQ(Happened(), "all.Click ") << "also at the rim of one as large as the screen";
}

TEST_F(InputTest, WhoLiesOnTopStopsTheFinger) {
  auto under = Node("under", screen, "C"), over = Node("over", screen);
  Frame();
  const auto tap = [] {
    Do({{Touch::Down, 1, {0, 0}}, {Touch::Up, 1, {0, 0}}});
    return Happened();
  };
  EXPECT_EQ(tap(), "under.Click ");
  // Being drawn above is not enough: a node stops fingers once hits is set.
  over->hits = true;
  EXPECT_EQ(tap(), "");
  auto group = over->object->Add<Group>();
  // A group that doesn't block lets the finger through again, although hits is still set.
  group->blocks = false;
  Frame();
  EXPECT_EQ(tap(), "under.Click ");
  group->blocks = true;
  // Blocking without taking: the finger stops here, but neither this node's recorder nor the one
  // below is told.
  group->takes = false;
  over->object->Add<Recorder>()->takes = "C";
  Frame();
  EXPECT_EQ(tap(), "");
  // Moves it behind its sibling in the order of children, which puts it on top.
  under->object->SetIndex(1);
  Frame();
  EXPECT_EQ(tap(), "under.Click ");
}

TEST_F(InputTest, WhoCanNoLongerHoldAFingerLetsGoFirst) {
  const std::pair<const char*, std::function<void(Object&)>> cases[] = {
      {"destroyed", [](Object& node) { node.DestroyNow(); }},
      {"hidden", [](Object& node) { node.Parent()->SetActive(false); }},
      {"back in the pool",
       [](Object& node) {
         // The node is active again before input looks at it next, so asking whether it is active
         // would miss that it was given back.
         node.SetActive(false);
         node.Recycled();
         node.SetActive(true);
       }},
      {"without input", [](Object& node) { node.Parent()->Add<Group>()->takes = false; }},
      {"disabled", [](Object& node) { node.Get<Recorder>()->Enable(false); }},
  };
  for (auto& [how, end] : cases) {
    SCOPED_TRACE(how);
    auto popup = Node("popup", screen), button = Node("button", popup, "DUCd");
    Frame();
    Do({{Touch::Down, 1, {0, 0}}, {Touch::Move, 1, {0, 20}}});
    EXPECT_EQ(Happened(), "button.Down button.BeginDrag button.Drag ");
    end(*button->object);
    // The cancelled acts came when the node ended. Lifting the finger must not add a second Up or
    // EndDrag.
    Do({{Touch::Up, 1, {0, 20}}});
    EXPECT_EQ(Happened(), "button.Up! button.EndDrag! ");
    popup->object->DestroyNow();
  }
}

TEST_F(InputTest, AHandlerMayEndItsOwnScreen) {
  auto popup = Node("popup", screen), button = Node("button", popup, "UC");
  button->object->Get<Recorder>()->then = [&](Act act) {
    if (act == Act::Click) popup->object->DestroyNow();
  };
  Frame();
  // The second tap of the same frame comes after its button was destroyed and must find nothing
  // there.
  Do({{Touch::Down, 1, {0, 0}}, {Touch::Up, 1, {0, 0}}, {Touch::Down, 1, {0, 0}}, {Touch::Up, 1, {0, 0}}});
  EXPECT_EQ(Happened(), "button.Up button.Click ");
}

TEST_F(InputTest, AThumbThatTapsOnMeansNothingThatHasJustComeUpOrBeenUncovered) {
  Node("below", screen, "C", {500, 500});
  Ref<Rect> page = Node("page", screen, "C"), window;
  // The click opens a window right under the thumb, as a page would.
  page->object->Get<Recorder>()->then = [&](Act) { window = Node("window", screen, "DUCd", {300, 300}); };
  Frame();
  const auto tap = [](Vec2 place) {
    Do({{Touch::Down, 1, place}});
    Do({{Touch::Up, 1, place}});
  };
  const auto pass = [](int frames) {
    while (frames-- > 0) Frame();
  };
  tap({0, 0});
  // Close to the first tap and right after it, so it was meant for the page. It counts neither for
  // the window nor once more for the page.
  tap({50, 50});
  EXPECT_EQ(Happened(), "page.Click ");
  // A drag is no tap by mistake, so it is passed on, but without the Down and Up that are held
  // back here.
  Do({{Touch::Down, 1, {0, 0}}});
  Do({{Touch::Move, 1, {0, 20}}, {Touch::Up, 1, {0, 20}}});
  EXPECT_EQ(Happened(), "window.BeginDrag window.Drag window.EndDrag ");
  tap({-90, 0});
  EXPECT_EQ(Happened(), "window.Down window.Up window.Click ") << "meant for another place";
  pass(20);
  tap({0, 0});
  EXPECT_EQ(Happened(), "window.Down window.Up window.Click ") << "it has been seen";
  window->object->SetActive(false);
  page->object->SetActive(false);
  // The taps come after 8, 16 and 24 frames, not counting their own. The wait runs from the moment
  // of uncovering: if a dropped tap began it anew, the third would be dropped too.
  for (const char* happens : {"", "", "below.Click "}) {  // 0.35 seconds are 21 frames
    pass(8);
    tap({0, 0});
    EXPECT_EQ(Happened(), happens);
  }
}

TEST_F(InputTest, WhoeverRestedWhileAWindowCameUpHasSeenIt) {
  Node("page", screen, "C");
  Frame();
  Do({{Touch::Down, 1, {0, 0}}});
  Node("window", screen, "C");
  // The finger rests on the page for a second while the window is there. Lifting it clicks
  // neither, but the next tap needs no further wait.
  for (int i = 0; i < 60; ++i) Frame();
  Do({{Touch::Up, 1, {0, 0}}});
  Do({{Touch::Down, 1, {0, 0}}});
  Do({{Touch::Up, 1, {0, 0}}});
  EXPECT_EQ(Happened(), "window.Click ");
}

TEST_F(InputTest, AButtonAnswersHoweverQuicklyItIsTapped) {
  auto page = Node("page", screen, "C", {500, 500}), plus = Node("plus", page, "C"), minus = Node("minus", page, "C");
  minus->pos = {100, 0};
  const auto grow = [&] {
    plus->object->SetScale(Vec3(1));
    Frame();
  };
  // Shrinks the button while the finger is down, the way a pressed button looks. It stays small
  // until grow() is called.
  const auto tap = [&](int id, float x) {
    Do({{Touch::Down, id, {x, 0}}});
    plus->object->SetScale(Vec3(.8f));
    Frame();
    Do({{Touch::Up, id, {x, 0}}});
    return Happened();
  };
  for (int i = 0; i < 3; ++i) {
    grow();
    EXPECT_EQ(tap(1, 48), "plus.Click ");
    Frame();
    EXPECT_EQ(tap(1, 10), "plus.Click ") << "while it is still small";
    grow();
    EXPECT_EQ(tap(1, 48), "plus.Click ");
    grow();
    // 60 is outside plus even at full size but on minus, which reaches from 50 to 150. Having just
    // tapped plus must not draw this tap to it.
    EXPECT_EQ(tap(1, 60), "minus.Click ");
    EXPECT_EQ(tap(2, -200), "page.Click ") << "the other thumb";
    // Pressed on plus and lifted on the page, so nothing clicks. The next tap there belongs to the
    // page, although plus was the last to be pressed.
    Do({{Touch::Down, 1, {10, 0}}, {Touch::Up, 1, {-100, 0}}});
    EXPECT_EQ(tap(1, -100), "page.Click ") << "it has only left a button there";
    grow();
    EXPECT_EQ(tap(1, 48), "plus.Click ");
    grow();
    Do({{Touch::Down, 1, {48, 0}}});
    plus->object->SetScale(Vec3(.8f));
    Frame();
    EXPECT_EQ(tap(2, 60), "minus.Click ") << "while one thumb holds its button, the other taps beside it";
    Do({{Touch::Up, 1, {48, 0}}});
    EXPECT_EQ(Happened(), "plus.Click ");
  }
}

TEST_F(InputTest, TwoTapsWithinOneFrameOpenOneWindow) {
  Node("page", screen, "C")->object->Get<Recorder>()->then = [&](Act) { Node("window", screen, "C"); };
  Frame();
  const Touch down{Touch::Down, 1, {0, 0}}, up{Touch::Up, 1, {0, 0}};
  // The first tap opens the window and the second finds it already there. The empty frame after it
  // would bring out a click that was merely put off.
  Do({down, up, down, up});
  Do({});
  EXPECT_EQ(Happened(), "page.Click ");
  for (int i = 0; i < 20; ++i) Frame();
  Do({down, up});
  EXPECT_EQ(Happened(), "window.Click ") << "the second finger has left, too";
}

TEST_F(InputTest, FingersAreIndependent) {
  auto left = Node("left", screen, "DUC"), right = Node("right", screen, "DUC");
  left->pos = {-200, 0};
  right->pos = {200, 0};
  Frame();
  Do({{Touch::Down, 1, {-200, 0}}, {Touch::Down, 2, {200, 0}}});
  EXPECT_EQ(Input::Fingers().size(), 2u);
  // A cancelled finger gives Up with the mark and no Click, while the other finger finishes as
  // usual.
  Do({{Touch::Cancel, 1, {-200, 0}}, {Touch::Up, 2, {200, 0}}});
  EXPECT_EQ(Happened(), "left.Down right.Down left.Up! right.Up right.Click ");
  // With many off, the second finger isn't heard at all, not even its Up. The setting is shared,
  // so it is put back for the tests that follow.
  Input::many = false;
  Do({{Touch::Down, 1, {-200, 0}}, {Touch::Down, 2, {200, 0}}, {Touch::Up, 2, {200, 0}}, {Touch::Up, 1, {-200, 0}}});
  Input::many = true;
  EXPECT_EQ(Happened(), "left.Down left.Up left.Click ");
}

TEST_F(InputTest, ASliderFollowsTheFinger) {
  auto track = Node("track", screen, "", {200, 84});
  auto slider = track->object->Add<Slider>();
  slider->fill = Node("fill", track, "", {0, 0});
  slider->handle = Node("handle", track, "", {60, 60});
  slider->min = 10;
  slider->max = 20;
  slider->value = 10;
  List<float> told;
  slider->onChange.Add([&](float value) { told.push_back(value); });
  Frame();
  // The track reaches from -100 to 100 for values from 10 to 20, so -50 is a quarter of the way:
  // 12.5. The press at -100 gives the 10 it already has and tells nothing; 300 is held at 20, and
  // lifting there changes nothing more.
  Do({{Touch::Down, 1, {-100, 0}}, {Touch::Move, 1, {-50, 0}}, {Touch::Move, 1, {300, 0}}, {Touch::Up, 1, {300, 0}}});
  EXPECT_EQ(told, (List<float>{12.5f, 20}));
  Frame();
  EXPECT_EQ(slider->fill->at.max.x, 1);
  EXPECT_EQ(slider->handle->object->LocalPos(), Vec3(100, 0, 0));
  // With min and max equal there is no range to divide by, and the share has to be 0.
  slider->max = 10;
  EXPECT_EQ(slider->Share(), 0);
}

}
}
