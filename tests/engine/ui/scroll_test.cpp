/*
 * Drives scrolling views through frames, touches and wheel turns, and checks where the content
 * ends up, who takes a drag and which rows exist. List builds a window with content hung from its
 * top middle, so a growing pos.y means scrolling down, and runs one frame before the test goes on.
 * What moves on after the finger has gone needs frames to pass, which Settle supplies.
 */
#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

class ScrollTest : public ScreenTest {
 protected:
  template <class T> Ref<T> List(Vec2 window, Vec2 content) {
    auto view = Node("view", screen, window);
    auto inside = Node("content", view, content);
    inside->at = {{.5f, 1}, {.5f, 1}, {.5f, 1}};
    auto scroll = view->object->Add<T>();
    scroll->content = inside;
    Frame();
    return scroll;
  }
  static void Settle() {
    // 400 frames of 1/60 second are over six seconds, time for a glide or a spring to end.
    for (int i = 0; i < 400; ++i) Frame();
  }
  static bool Near(Vec2 one, Vec2 other) { return glm::distance(one, other) < .01f; }
};

TEST_F(ScrollTest, SharesOfTheWay) {
  auto scroll = List<Scroll>({100, 200}, {300, 600});
  scroll->horizontal = true;
  // Inside the fixture List names the method above, hence the M::.
  M::List<Vec2> told;
  scroll->onChange.Add([&](Vec2 share) { told.push_back(share); });
  EXPECT_TRUE(Near(scroll->Share(), {.5f, 1}));
  scroll->SetShare({0, .25f});
  EXPECT_TRUE(Near(scroll->Share(), {0, .25f}));
  // The ways are 200 across and 400 down. Share 0 lies 100 from the middle, and .25, counted from
  // the bottom, leaves (1 - .25) * 400 = 300 from the top.
  EXPECT_TRUE(Near(scroll->content->pos, {100, 300}));
  // Two frames pass, but the one change may be told only once.
  Frame();
  Frame();
  ASSERT_EQ(told.size(), 1u);
  EXPECT_TRUE(Near(told[0], {0, .25f}));

  scroll->content->size = {100, 200};  // what fits stays at its start
  scroll->content->pos = Vec2(0);
  scroll->SetShare({.5f, .5f});
  EXPECT_EQ(scroll->Share(), Vec2(0, 1));
  EXPECT_EQ(scroll->content->pos, Vec2(0));
}

TEST_F(ScrollTest, FollowsTheMousesWheel) {
  auto scroll = List<Scroll>({100, 200}, {100, 600});
  Node("row", scroll->content, {100, 600})->hits = true;
  Frame();
  const struct {
    float notches;
    Vec2 at;
    // The turns build on each other at 120 a notch: 120, then 120 + 1080 held at 400. At 300,0 the
    // wheel is beside the window and does nothing; two notches back give 400 - 240 = 160.
    float place;
  } turns[] = {{-1, {0, 0}, 120},  {-9, {0, 0}, 400}, {-1, {0, 0}, 400},
               {2, {300, 0}, 400}, {2, {0, 0}, 160},  {9, {0, 0}, 0}};
  for (auto& [notches, at, place] : turns) {
    Wheel(notches, at);
    EXPECT_FLOAT_EQ(scroll->content->pos.y, place) << notches;
  }
}

TEST_F(ScrollTest, FollowsTheFingerAndComesToRest) {
  struct {
    Scroll::Movement movement;
    float pulled, rests;
  } cases[] = {{Scroll::Free, 100, 100}, {Scroll::Elastic, 43.1f, 0}, {Scroll::Clamped, 0, 0}};
  auto scroll = List<Scroll>({100, 200}, {100, 600});
  for (auto& [movement, pulled, rests] : cases) {
    SCOPED_TRACE(movement);
    scroll->content->pos = Vec2(0);
    scroll->movement = movement;
    // The first move of 20 only starts the drag, the second carries the content 20. Going from 90
    // to -30 later takes it to 20 - 120 = -100.
    Do({{Touch::Down, 1, {0, 50}}, {Touch::Move, 1, {0, 70}}, {Touch::Move, 1, {0, 90}}});
    EXPECT_TRUE(Near(scroll->content->pos, {0, 20}));
    Do({{Touch::Move, 1, {0, -30}}});  // a hundred past the upper end
    EXPECT_NEAR(scroll->Pulled().t, pulled, .1f);
    scroll->Enable(false);
    scroll->Enable(true);  // lets go without speed
    Do({{Touch::Up, 1, {0, -30}}});
    Settle();
    EXPECT_NEAR(scroll->Pulled().t, rests, .1f);
  }
  scroll->Enable(false);
  Do({{Touch::Down, 1, {0, 0}}, {Touch::Move, 1, {0, 50}}, {Touch::Up, 1, {0, 50}}});
  EXPECT_TRUE(Near(scroll->content->pos, {0, 0}));
}

TEST_F(ScrollTest, AButtonInAListInAPager) {
  auto pager = List<Pager>({200, 200}, {600, 200});
  pager->horizontal = true;
  pager->vertical = false;
  pager->content->object->Add<Flow>();
  for (int i = 0; i < 3; ++i) Node("panel", pager->content, {200, 200});
  M::List<int> panels;
  pager->onPanel.Add([&](int panel) { panels.push_back(panel); });
  pager->start = 1;
  // List ran its frame before there were panels, a listener or a start, so Setup is called once
  // these are in place; the listener hears of panel 1 too.
  pager->Setup();
  EXPECT_EQ(pager->Current(), 1);
  EXPECT_TRUE(Near(pager->content->pos, {0, 0}));

  auto panel = pager->content->object->Children()[1]->Get<Rect>();
  auto list = panel->object->Add<Scroll>();
  list->content = Node("content", panel, {200, 500});
  auto button = Node("button", list->content, {100, 100})->object->Add<Button>();
  int clicks = 0;
  button->onClick.Add([&] { ++clicks; });
  Frame();
  // Three of the four still click: a finger may stray by 10, but 11 is a drag.
  for (float far : {7, 8, 10, 11}) Do({{Touch::Down, 1, {0, 0}}, {Touch::Move, 1, {far, 0}}, {Touch::Up, 1, {far, 0}}});
  EXPECT_EQ(clicks, 3);

  list->Enable(false);  // now the pager takes the drag
  // -20 starts the drag and the rest moves the content by -130; it then comes to rest on the next
  // panel at -200.
  Do({{Touch::Down, 1, {0, 0}}, {Touch::Move, 1, {-20, 0}}, {Touch::Move, 1, {-150, 0}}, {Touch::Up, 1, {-150, 0}}});
  Settle();
  EXPECT_EQ(pager->Current(), 2);
  EXPECT_TRUE(Near(pager->content->pos, {-200, 0}));
  pager->SetShare({0, 0});
  Settle();
  EXPECT_EQ(panels, (M::List<int>{1, 2, 0}));
}

TEST_F(ScrollTest, OnlyTheRowsOnScreenExist) {
  auto rows = List<Rows>({100, 500}, {100, 0});
  auto pattern = Object::NewPattern("row");
  pattern->Add<Rect>()->size = {100, 50};
  rows->patterns["Row"] = pattern;
  std::map<int, Lease<Object>> shown;
  const auto height = [](int index) { return 40.f + index % 3 * 20; };  // 40, 60, 80
  int most = 0;
  rows->Init(10000, [&](int index) {
    auto row = rows->Row("Row");
    row->Get<Rect>()->size.y = height(index);
    return shown[index] = row;
  });
  const auto check = [&] {
    const auto all = rows->OnScreen();
    ASSERT_FALSE(all.empty());
    most = std::max<int>(most, all.size());
    EXPECT_LE(all[0].top, 0.01f);
    EXPECT_GE(all.back().bottom, 499.9f);
    for (size_t i = 0; i < all.size(); ++i) {
      if (i) EXPECT_EQ(all[i].index, all[i - 1].index + 1);
      EXPECT_NEAR(all[i].bottom - all[i].top, height(all[i].index), .1f);
      const auto rect = shown[all[i].index]->Get<Rect>();
      const Vec3 top = rows->object->ToLocal(rect->object->Pos());
      // The window's origin is its middle, so 250 minus y is the distance from its upper edge.
      EXPECT_NEAR(250 - top.y, all[i].top, .1f);
    }
  };
  check();
  EXPECT_EQ(rows->OnScreen()[0].index, 0);
  // Far jumps and tiny ones: with rows of 60 on average, .0001 of the way is about one row.
  for (float share : {.999f, .5f, .2f, .2001f, .1999f, 0.f, 1.f}) {
    SCOPED_TRACE(share);
    rows->SetShare({0, share});
    Frame();
    Frame();
    check();
  }
  EXPECT_LE(most, 11);
  // Rows that have left the screen must not pile up below the content.
  EXPECT_LE(rows->content->object->Children().size(), 12u);

  height(0);
  auto first = shown[0]->Get<Rect>();
  first->size.y = 200;
  rows->Resized(0);
  EXPECT_EQ(rows->OnScreen()[0].bottom, 200);
  // The lease turns false once row 1 is no longer in use.
  const Lease<Object> old = shown[1];
  rows->SetCount(1, true);
  rows->Refresh();
  EXPECT_EQ(rows->OnScreen().size(), 1u);
  EXPECT_FALSE(old);
  // The pattern has no parent whose end would take it along.
  pattern->DestroyNow();
}

}
}
