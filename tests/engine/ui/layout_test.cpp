/*
 * Checks how rectangles get place and size: alone by anchors, insets and pivots, then as children
 * of a Flow, and last on canvases of different screens. The layout tests build nodes below a root
 * of 400 by 200, let them be arranged and compare boxes measured from the parent's lower left
 * corner, y growing upwards. The canvas tests change the device's resolution or stack several
 * canvases, call ArrangeScreens and read what Ui and ShownCanvases give back.
 */
#include "engine/ui/layout.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/ui/shown.h"

namespace M {
namespace {

// An anchor is a lower corner, an upper corner and a pivot, in shares from 0 to 1, with y = 1 at
// the top.
const Anchor fill{Vec2(0), Vec2(1), Vec2(.5f)}, top{{0, 1}, {1, 1}, {.5f, 1}}, topLeft{{0, 1}, {0, 1}, {0, 1}},
    bottomRight{{1, 0}, {1, 0}, {1, 0}};

Ref<Rect> Node(Ref<Object> parent, Vec2 size = Vec2(0), Anchor at = {}) {
  auto rect = Object::New("node", parent)->Add<Rect>();
  rect->size = size;
  rect->at = at;
  return rect;
}

// Left, bottom, width, height inside the parent.
std::vector<float> Box(Ref<Rect> rect) {
  auto parent = rect->object->Parent()->Get<Rect>();
  // The local place is where the pivot lies. For 100 by 50 in the middle it is 0,0; less the
  // pivot's share 50,25 and less the parent's lower corner -200,-100 that makes 150,75.
  const Vec2 low = Vec2(rect->object->LocalPos()) - rect->at.pivot * rect->Size() - parent->Inner().min;
  return {low.x, low.y, rect->Size().x, rect->Size().y};
}
using Boxes = std::vector<std::vector<float>>;

Boxes Children(Ref<Rect> rect) {
  Boxes boxes;
  for (auto& child : rect->object->Children())
    if (child->Active()) boxes.push_back(Box(child->Get<Rect>()));
  return boxes;
}

class LayoutTest : public testing::Test {
 protected:
  ~LayoutTest() override { root->object->DestroyNow(); }
  Ref<Rect> root = Node({}, {400, 200});
};

TEST_F(LayoutTest, AnchorsInsetsAndPivots) {
  struct {
    Anchor at;
    // Edges run left, top, right, bottom: 10,20,30,40 in 400 by 200 leaves 360 by 140 at 10,40.
    Edges inset;
    // Where the anchor spans a range, size is added to the span: -32 across the full 400 gives
    // 368. A NAN must come out as 0 and leave the place finite.
    Vec2 pos, size;
    std::vector<float> box;
  } cases[] = {
      {{}, {}, {0, 0}, {100, 50}, {150, 75, 100, 50}},
      {{}, {}, {10, -20}, {100, 50}, {160, 55, 100, 50}},
      {fill, {}, {0, 0}, {0, 0}, {0, 0, 400, 200}},
      {fill, {10, 20, 30, 40}, {0, 0}, {0, 0}, {10, 40, 360, 140}},
      {top, {}, {0, 0}, {-32, 48}, {16, 152, 368, 48}},
      {topLeft, {}, {16, -14}, {96, 96}, {16, 90, 96, 96}},
      {bottomRight, {}, {-16, 8}, {40, 30}, {344, 8, 40, 30}},
      {{{.25f, 0}, {.75f, .5f}, {0, 0}}, {}, {0, 0}, {10, 0}, {100, 0, 210, 100}},
      {{{0, 0}, {1, 1}, {.5f, .5f}}, {}, {0, 0}, {NAN, 0}, {200, 0, 0, 200}},
  };
  for (auto& [at, inset, pos, size, box] : cases) {
    auto node = Node(root->object, size, at);
    node->inset = inset;
    node->pos = pos;
    EXPECT_EQ(Box(node), box);
    node->object->SetLocalPos({7, 8, 9});
    EXPECT_EQ(node->object->LocalPos(), Vec3(7, 8, 9));
    node->object->DestroyNow();
  }
}

TEST_F(LayoutTest, FlowsPlaceTheirChildren) {
  struct Child {
    // A prefer of -1 leaves the wish to size, and least wins over prefer: 20 high with a least of
    // 30 becomes 30. grow holds shares of the free space: 300 split 1 to 2 gives 100 and 200.
    Vec2 size{0}, prefer{-1}, least{0}, grow{0};
    bool free = false, off = false;
  };
  struct {
    const char* what;
    // 0 makes one row, 1 a column, more a grid, and -1 as many columns as fit: cells of 100 with
    // gaps of 10 take 320 for three and 430 for four, so 400 holds three.
    int columns;
    // A cell of 0,0 leaves the sizes to the children; a grid's column is then as wide as its
    // widest child, 30 for 10 and 30.
    Vec2 cell, gap;
    Edges pad;
    Align align;
    // Stretching shares out the free space though no child grows: 100 and 200 in 400 leave 100, so
    // each gets 50 more, and the full height.
    bool stretch;
    std::vector<Child> children;
    Boxes boxes;
  } cases[] = {
      {"a row in the middle",
       0,
       {0, 0},
       {20, 0},
       {},
       Align::cm,
       false,
       {{{80, 40}}, {{100, 60}}},
       {{100, 80, 80, 40}, {200, 70, 100, 60}}},
      {"a column at the top left",
       1,
       {0, 0},
       {0, 10},
       {5, 6, 7, 8},
       Align::lt,
       false,
       {{{80, 40}}, {{100, 60}}},
       {{5, 154, 80, 40}, {5, 84, 100, 60}}},
      {"who grows takes what is free, in shares",
       0,
       {0, 0},
       {0, 0},
       {},
       Align::lb,
       false,
       {{{100, 20}}, {{0, 20}, Vec2(-1), Vec2(0), {1, 0}}, {{0, 20}, Vec2(-1), Vec2(0), {2, 1}}},
       {{0, 0, 100, 20}, {100, 0, 100, 20}, {200, 0, 200, 200}}},
      {"all stretch",
       0,
       {0, 0},
       {0, 0},
       {},
       Align::cm,
       true,
       {{{100, 20}}, {{200, 20}}},
       {{0, 0, 150, 200}, {150, 0, 250, 200}}},
      {"who grows gives way too, down to the least",
       0,
       {0, 0},
       {0, 0},
       {},
       Align::lm,
       false,
       {{{300, 20}}, {{0, 0}, {300, 20}, {0, 0}, {1, 0}}},
       {{0, 90, 300, 20}, {300, 90, 100, 20}}},
      {"nobody gets less than the least",
       0,
       {0, 0},
       {0, 0},
       {},
       Align::lm,
       false,
       {{{300, 20}}, {{0, 0}, {300, 20}, {150, 30}, {1, 0}}},
       {{0, 90, 300, 20}, {300, 85, 150, 30}}},
      {"a grid of equal cells",
       3,
       {50, 40},
       {5, 5},
       {},
       Align::ct,
       false,
       {{}, {}, {}, {}},
       {{120, 160, 50, 40}, {175, 160, 50, 40}, {230, 160, 50, 40}, {120, 115, 50, 40}}},
      {"a grid of different sizes",
       2,
       {0, 0},
       {0, 0},
       {},
       Align::lt,
       false,
       {{{10, 20}}, {{20, 10}}, {{30, 5}}},
       {{0, 180, 10, 20}, {30, 190, 20, 10}, {0, 175, 30, 5}}},
      {"free and inactive ones don't count",
       0,
       {0, 0},
       {0, 0},
       {},
       Align::lb,
       false,
       {{{10, 10}},
        {{20, 20}, Vec2(-1), Vec2(0), Vec2(0), true},
        {{30, 30}, Vec2(-1), Vec2(0), Vec2(0), false, true},
        {{40, 40}}},
       {{0, 0, 10, 10}, {190, 90, 20, 20}, {10, 0, 40, 40}}},
      {"as many columns as there is room for, in the middle",
       -1,
       {100, 40},
       {10, 5},
       {},
       Align::lt,
       false,
       {{}, {}, {}, {}},
       {{40, 160, 100, 40}, {150, 160, 100, 40}, {260, 160, 100, 40}, {40, 115, 100, 40}}},
      {"nothing to place", 0, {0, 0}, {0, 0}, {}, Align::cm, true, {}, {}},
  };
  for (auto& one : cases) {
    SCOPED_TRACE(one.what);
    auto owner = Node(root->object, Vec2(0), fill);
    auto flow = owner->object->Add<Flow>();
    flow->columns = one.columns;
    flow->cell = one.cell;
    flow->gap = one.gap;
    flow->pad = one.pad;
    flow->align = one.align;
    flow->stretch = one.stretch;
    for (auto& child : one.children) {
      auto rect = Node(owner->object, child.size);
      rect->prefer = child.prefer;
      rect->least = child.least;
      rect->grow = child.grow;
      rect->free = child.free;
      rect->object->SetActive(!child.off);
    }
    owner->Arrange();
    EXPECT_EQ(Children(owner), one.boxes);
    owner->object->DestroyNow();
  }
}

// Sizes rise from the inside: the padded column is 50 + 1 + 3 by 20 + 20 + 2 + 4, so 54 by 46; the
// row adds a gap of 10 and the neighbour of 60 by 70.
TEST_F(LayoutTest, FitsItsContent) {  // a column in a row in a column, each as large as what it holds
  auto outer = Node(root->object, {0, 0}, topLeft);
  outer->fitW = outer->fitH = true;
  outer->object->Add<Flow>()->columns = 1;
  auto line = Node(outer->object);
  line->object->Add<Flow>()->gap = {10, 0};
  auto inner = Node(line->object);
  auto flow = inner->object->Add<Flow>();
  flow->columns = 1;
  flow->pad = {1, 2, 3, 4};
  auto cell = Node(inner->object, {50, 20});
  Node(inner->object, {30, 20});
  Node(line->object, {60, 70});

  cell->Arrange();  // from wherever it is called, what is read afterwards is final
  EXPECT_EQ(outer->Size(), Vec2(54 + 10 + 60, 70));
  EXPECT_EQ(Children(line), (Boxes{{0, 12, 54, 46}, {64, 0, 60, 70}}));

  // A change far inside has to reach the outermost size, though Arrange is called on a node in
  // between.
  cell->size = {100, 200};
  inner->Arrange();
  EXPECT_EQ(outer->Size(), Vec2(104 + 10 + 60, 226));
  EXPECT_EQ(inner->Preferred(), Vec2(104, 226));

  cell->object->SetParent(root->object);  // out of the Flow it stands where its own members say
  EXPECT_EQ(Box(cell), (std::vector<float>{150, 0, 100, 200}));
}

class CanvasTest : public testing::Test {
 protected:
  ~CanvasTest() override {
    for (auto& canvas : made) canvas->object->DestroyNow();
  }
  Ref<Rect> Screen(std::optional<int> order = {}, Ref<Object> parent = {}) {
    auto rect = Node(parent, {50, 50});
    auto canvas = rect->object->Add<Canvas>();
    canvas->order = order;
    // A nested screen goes down with its parent, so it needs no destroying of its own.
    if (!parent) made.push_back(canvas);
    return rect;
  }
  std::vector<Ref<Canvas>> made;
};

TEST_F(CanvasTest, TheCanvasIsNeverSmallerThanTheDesignNorDistorted) {
  struct {
    Vec2 screen;
    // The factor is the smaller of width / 750 and height / 1334: 1080 by 2340 gives 1.44 against
    // 1.75, so the canvas is 750 wide and 2340 / 1.44 = 1625 high.
    float factor;
    Vec2 canvas;
  } cases[] = {{{750, 1334}, 1, {750, 1334}},
               {{1500, 2668}, 2, {750, 1334}},
               {{1080, 2340}, 1.44f, {750, 1625}},
               {{2668, 1334}, 1, {2668, 1334}}};
  auto screen = Screen();
  auto corner = Node(screen->object, {10, 20}, bottomRight);
  // The resolution outlives the test, so it is kept here and put back at the end.
  const Vec2 before = Device::Screen();
  for (auto& [size, factor, canvas] : cases) {
    Device::SetResolution(size);
    ArrangeScreens();
    EXPECT_FLOAT_EQ(Ui::Factor(), factor);
    EXPECT_LT(glm::distance(screen->Size(), canvas), .01f);
    EXPECT_LT(glm::distance(corner->object->Pos(), Vec3(canvas.x / 2, -canvas.y / 2, 0)), .01f);
    EXPECT_LT(glm::distance(Ui::ToPixel(corner->object->Pos()), Vec2(size.x, 0)), .01f);
    // One canvas unit is factor pixels, so this pixel lies one unit left of and above the corner.
    EXPECT_LT(glm::distance(Ui::ToLocal(*corner, {size.x - factor, factor}), Vec2(-1, 1)), .01f);
  }
  Device::SetResolution(before);
}

TEST_F(CanvasTest, ShowsInOrder) {
  auto back = Screen(), front = Screen(10), over = Screen(20, back->object);
  auto clip = Node(back->object, {100, 100}), inside = Node(clip->object, {20, 20}),
       outside = Node(clip->object, {20, 20});
  clip->clips = true;
  inside->pos = {45, 0};
  outside->pos = {200, 0};
  // This child reaches from -50 to 450, back into the clip, and is still left out along with its
  // parent.
  Node(outside->object, {500, 500});
  auto group = front->object->Add<Group>();
  group->alpha = .5f;
  group->takes = false;
  auto faded = Node(front->object, {10, 10});
  faded->object->Add<Group>()->alpha = .5f;
  faded->object->SetScale({2, 2, 1});
  ArrangeScreens();

  auto& canvases = ShownCanvases();
  ASSERT_EQ(canvases.size(), 3u);
  ASSERT_EQ(canvases[0].nodes.size(), 3u);  // what lies outside the clip is not even entered
  EXPECT_EQ(canvases[0].nodes[2].rect, inside);
  // The node spans 35 to 55, but the clip ends at 50.
  EXPECT_TRUE(canvases[0].nodes[2].Holds({49, 5}));
  EXPECT_FALSE(canvases[0].nodes[2].Holds({51, 5}));
  EXPECT_EQ(canvases[1].nodes[1].rect, faded);
  // Alphas multiply down the tree, .5 * .5, and the outer group's takes = false holds for the
  // inner one too.
  EXPECT_EQ(canvases[1].nodes[1].alpha, .25f);
  EXPECT_FALSE(canvases[1].nodes[1].takes);
  EXPECT_TRUE(canvases[1].nodes[1].Holds({9, -9}));
  EXPECT_FALSE(canvases[1].nodes[1].Holds({11, 0}));
  EXPECT_EQ(canvases[2].canvas->object, over->object);
}

}
}
