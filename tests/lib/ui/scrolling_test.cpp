/*
 * Drags lists with a made-up finger and checks the helpers around Scroll: loading more at the end,
 * sharing drags between nested lists, a window that fits its content, and scrolling by tween. List
 * builds a window with its content and lays it out; Pull puts the finger down and leaves it there
 * until Release. A share of 0 is the bottom end of a list.
 */
#include "lib/ui/widgets/scrolling.h"

#include "engine/ui/draw.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

struct NextPage : CallsFromTemplate {
  int times = 0;
  void Run(void* const*) override { ++times; }
  Ptr<Counted> CopyFor(Relink) const override { return Make<NextPage>(); }
};

class ScrollingTest : public ScreenTest {
 protected:
  Ref<Scroll> List(std::string name, Ref<Rect> parent, Vec2 window, Vec2 content, bool vertical) {
    auto node = Node(name, parent, window);
    auto scroll = node->object->Add<Scroll>();
    scroll->content = Node("content", node, content);
    // Pins the content to the upper left corner of its window, so its position tells directly how
    // far it has been scrolled.
    scroll->content->at.pivot = scroll->content->at.min = scroll->content->at.max = Vec2(0, 1);
    scroll->vertical = vertical;
    scroll->horizontal = !vertical;
    Frame();
    return scroll;
  }
  // Moves in quarters, one call of Do for each: a way of 60 passes 15, 30, 45 and 60. The finger
  // stays down, so a test can look at the list in the middle of a drag.
  static void Pull(Vec2 from, Vec2 way) {
    Do({{Touch::Down, 1, from}});
    for (int step = 1; step <= 4; ++step) Do({{Touch::Move, 1, from + way * (static_cast<float>(step) / 4)}});
  }
  static void Release() { Do({{Touch::Up, 1, {0, 0}}}); }
};

TEST_F(ScrollingTest, AListPulledPastItsEndAsksOnceForMore) {
  for (float height : {100.f, 900.f}) {  // shorter and longer than its window
    auto list = List("list", screen, {300, 400}, {300, height}, true);
    list->movement = Scroll::Free;
    auto loader = list->object->Add<MScrollDataLoader>();
    loader->scrollRect = list;
    const auto next = Make<NextPage>();
    loader->onLoadNextData.TemplateCalls() = next;
    list->SetShare({0, 0});
    Frame();
    // Eight units past the end are too few to ask for more; sixty are enough, and the asking
    // happens during the pull, before the release.
    Pull({0, -150}, {0, 8});
    Release();
    EXPECT_EQ(next->times, 0);
    list->SetShare({0, 0});
    Frame();
    Pull({0, -150}, {0, 60});
    EXPECT_EQ(next->times, 1);
    // Ends the waiting, so the finger, starting at -90 where it had stopped, can ask a second
    // time.
    loader->LoadComplete();
    Pull({0, -90}, {0, 20});
    EXPECT_EQ(next->times, 2);
    Release();
    // That second request is never completed. Closing and opening the list has to end the waiting
    // as well, or the third pull would ask for nothing.
    for (bool isOpen : {false, true}) list->object->SetActive(isOpen);
    list->SetShare({0, 0});
    Frame();
    Pull({0, -150}, {0, 60});
    EXPECT_EQ(next->times, 3) << "whoever closed it before the answer came may ask again";
    Release();
    list->object->DestroyNow();
  }
}

TEST_F(ScrollingTest, AListInsideAPagerHandsDragsAcrossOn) {
  auto pager = List("pager", screen, {400, 400}, {1200, 400}, false);
  auto list = List("list", pager->content, {400, 400}, {400, 1200}, true);
  list->object->Get<Rect>()->at = {Vec2(0, 1), Vec2(0, 1), Vec2(0, 1)};
  list->object->Add<ScrollConflictManager>()->ParentScrollRect = pager;
  Frame();
  const auto places = [&] { return Vec2(pager->content->pos.x, list->content->pos.y); };
  // Three times as far across as along, so the drag goes to the pager and the list doesn't move at
  // all.
  Pull({0, 0}, {-90, 30});
  EXPECT_LT(places().x, -50);
  EXPECT_EQ(places().y, 0);
  Release();
  EXPECT_TRUE(list->Enabled());
  const float before = places().x;
  Pull({0, 0}, {60, 60});  // as much the one as the other: the list's own
  EXPECT_GT(places().y, 30);
  EXPECT_LE(places().x, before);
  Release();
}

TEST_F(ScrollingTest, APagerThatMovesAsItsListIsWarnedOf) {
  auto pager = List("pager", screen, {400, 400}, {400, 1200}, true);
  auto list = List("list", pager->content, {400, 400}, {400, 1200}, true);
  std::vector<std::string> warnings;
  LogTo([&](Level, std::string_view text) { warnings.emplace_back(text); });
  auto conflicts = list->object->Add<ScrollConflictManager>();
  conflicts->SetParentScrollRect(pager);
  // The pager now scrolls both ways, so setting it again must add no second warning to the one
  // from before.
  pager->horizontal = true;
  conflicts->SetParentScrollRect(pager);
  // Takes the logger away before the vector it writes to goes out of scope.
  LogTo({});
  EXPECT_EQ(warnings, std::vector<std::string>{"The other scroll rect doesnt support scrolling horizontally"});
}

TEST_F(ScrollingTest, ASnugWindowGrowsAtOnceSoThatNothingJumps) {
  auto window = Node("window", screen, {300, 600});
  // With the pivot at the bottom the window grows upward, which is what keeps the last row in its
  // place when one is put in above it.
  window->at.pivot = {.5f, 0};
  auto list = List("list", window, {0, -40}, {0, 0}, true);
  list->object->Get<Rect>()->at = {Vec2(0), Vec2(1), Vec2(.5f)};
  const auto column = list->content;
  column->at = {Vec2(0, 1), Vec2(1), Vec2(.5f, 1)};
  column->fitH = true;
  column->object->Add<Flow>()->columns = 1;
  const auto last = Node("last", column);
  window->object->Add<MSnug>()->holds = column->object;
  Frame();
  Frame();
  const float before = last->object->Pos().y;
  // The list is 40 shorter than its window, so one row of 100 makes 140 and the second makes 240,
  // already after a single frame.
  EXPECT_EQ(window->Size().y, 140);
  Node("first", column)->object->SetIndex(0);
  Frame();
  EXPECT_EQ(window->Size().y, 240);
  EXPECT_EQ(last->object->Pos().y, before);
}

TEST_F(ScrollingTest, ScrollsThereAndLetsTheFingerInAgain) {
  auto list = List("list", screen, {300, 400}, {300, 1400}, true);
  auto tween = list->object->Add<MScrollRectTween>();
  int done = 0;
  tween->ScrollToBottom([&] { ++done; });
  // The user can't drag while the tween runs; the direction is given back when it arrives.
  EXPECT_FALSE(list->vertical);
  for (int i = 0; i < 20; ++i) {  // 1000 units at 5000 a second
    StepTweens();
    Frame();
  }
  EXPECT_NEAR(list->Share().y, 0, .01f);
  EXPECT_EQ(done, 1);
  EXPECT_TRUE(list->vertical);
  tween->ScrollToBottom([&] { ++done; });
  EXPECT_EQ(done, 2) << "it is there already";
  // The lock outlasts the tween: the list has arrived at the top and still can't be dragged until
  // StopScroll.
  tween->SetScrollLock(true);
  tween->ScrollToTop();
  for (int i = 0; i < 20; ++i) {
    StepTweens();
    Frame();
  }
  EXPECT_FALSE(list->vertical);
  tween->StopScroll();
  EXPECT_TRUE(list->vertical);
  tween->SetScrollLock(false);
  list->SetShare({0, 0});
  Frame();
  // Now the finger may step in. Left alone the list would reach the top, a share of 1; below .5 it
  // is still nearer to the bottom it came from.
  tween->disableDragWhileTweening = false;
  tween->ScrollToTop();
  Pull({0, 0}, {0, 40});
  for (int i = 0; i < 20; ++i) {
    StepTweens();
    Frame();
  }
  EXPECT_LT(list->Share().y, .5f) << "the finger has stopped it";
  Release();
}

}
}
