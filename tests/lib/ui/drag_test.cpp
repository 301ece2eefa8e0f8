/*
 * Draggable widgets are tried on a 1280 by 720 canvas with simulated fingers. A drag helper
 * presses and moves but leaves the finger down, so a test can look at the state in between before
 * it drops. Cells log their callbacks as text, and positions are compared in whole pixels. The
 * tooltip and the flowing text follow targets and time instead of a finger.
 */
#include "lib/ui/widgets/drag_items.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/ui/classes.h"
#include "engine/ui/draw.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/flow_text.h"
#include "lib/ui/widgets/tooltips.h"

namespace M {
namespace {

struct CellInfo : MDragItemInfo {
  FIELDS(CellInfo, MDragItemInfo)
};
// Supplies the copy and the info window that a drag cell asks for, and logs its hiding, showing
// and clicks in order. The pattern in infos has to be set before the first press.
struct Cell : MScrollDragItem {
  std::string told;
  Ref<Object> infos;
  Ref<Object> dragItemTrans() override { return Object::New("copy"); }
  Lease<MDragItemInfo> infoItemWindow() override { return MDragItemInfo::Create<CellInfo>(infos, object); }
  void OnClickItem() override { told += "click "; }
  void HideItem() override { told += "hide "; }
  void ShowItem() override { told += "show "; }
  FIELDS(Cell, MScrollDragItem)
};

struct Drags : testing::Test {
  Ref<Object> canvas;
  Drags() {
    RegisterEngine();
    RegisterScreens();
    Register<CellInfo, Cell>();
    App::Begin({.width = 1280, .height = 720, .window = false, .frame = 0.05f});
    MUIManager::Instance();
    canvas = Object::New("canvas");
    canvas->Add<Rect>();
    canvas->Add<Canvas>();
  }
  ~Drags() override { App::End(); }
  // Adding a half rounds to the nearest frame, so 0.1 s is 2 frames whatever the float division
  // leaves.
  static void Pass(float seconds) { Driver::Frames(static_cast<int>(seconds / 0.05f + 0.5f)); }
  template <class T> Ref<T> Make(std::string name, Vec2 size = {100, 100}) {
    auto rect = Object::New(std::move(name), canvas)->Add<Rect>();
    rect->size = size;
    // Set before the widget is added, so touches can find the rectangle by the time the test
    // presses.
    rect->hits = true;
    return rect->object->Add<T>();
  }
  static void Drag(Vec2 from, Vec2 way) {
    Pass(0.1f);
    Driver::Press(0, from);
    Pass(0.05f);
    if (way != Vec2(0)) {
      Driver::Move(0, from + way);
      Pass(0.05f);
    }
  }
  static void Drop() {
    Driver::Release(0);
    Pass(0.05f);
  }
};

TEST_F(Drags, EightPixelsTellATapFromADrag) {
  auto item = Make<MDragItem>("item");
  std::string told;
  item->onClick.Add([&] { told += "click "; });
  item->onDrag.Add([&](Vec2) { told += "drag "; });
  // 7 pixels are still a click and 8 are a drag, and one never tells the other.
  Drag({640, 360}, {7, 0});
  Drop();
  EXPECT_EQ(std::exchange(told, ""), "click ");
  Drag({640, 360}, {0, 8});
  Drop();
  EXPECT_EQ(told, "drag ");
}

TEST_F(Drags, AFloatingButtonGoesToTheNearestCorner) {
  auto item = Make<MDragAnchorItem>("float");
  Drag({640, 360}, {260, -60});
  EXPECT_EQ(glm::round(Ui::ToPixel(item->object->Pos())), Vec2(900, 300));
  Drop();
  Pass(0.6f);
  // From (900, 300) the nearest corner is at the large x and the small y. The button stops 50
  // pixels short of both edges: 1280 - 50 = 1230.
  EXPECT_EQ(glm::round(Ui::ToPixel(item->object->Pos())), Vec2(1230, 50));
}

TEST_F(Drags, ACellScrollsItsListOrGivesACopy) {
  auto cell = Make<Cell>("cell");
  cell->infos = Object::NewPattern("info");
  cell->infos->Add<Rect>()->size = {50, 50};
  cell->infos->Add<CellInfo>();
  Drag({640, 360}, {0, 0});
  EXPECT_TRUE(cell->DragItemInfo()) << "it tells while it is pressed";
  Drop();
  EXPECT_FALSE(cell->DragItemInfo());
  EXPECT_EQ(std::exchange(cell->told, ""), "click ");
  // Equal ways in both directions go to the list, so the cell tells nothing. With (2, 10) the way
  // across the list is longer, and a copy is dragged instead.
  Drag({640, 360}, {10, 10});
  EXPECT_EQ(cell->state, MScrollDragItem::SCROLL) << "the list's own direction comes first";
  Drop();
  EXPECT_EQ(cell->told, "");
  Drag({640, 360}, {2, 10});
  EXPECT_EQ(cell->state, MScrollDragItem::DRAG);
  EXPECT_TRUE(cell->DragItemObject());
  EXPECT_EQ(MUIManager::CurrentDragItem, cell->object);
  Drop();
  EXPECT_EQ(cell->told, "hide show ");
  EXPECT_FALSE(cell->DragItemObject());
}

TEST_F(Drags, ATooltipTurnsAtTheEdge) {
  auto target = Make<MDragItem>("target"), tip = Make<MDragItem>("tip", {200 / Ui::Factor(), 100 / Ui::Factor()});
  auto tooltip = tip->object->Add<MTooltipUI>();
  tooltip->isSideChangeable = true;
  tooltip->sideOffset = 10;
  tooltip->topOverSide = WINDOW_SIDE::BUTTOM;
  tooltip->leftOverSide = WINDOW_SIDE::RIGHT;
  tooltip->isLimitedMoveRight = true;
  const auto at = [&](Vec2 pixel) {
    target->object->SetPos(Ui::ToWorld(pixel));
    tooltip->SetTarget(target->object);
    return glm::round(Ui::ToPixel(tooltip->object->Pos()));
  };
  // The tip is 200 by 100 pixels and y grows upwards. Its middle stands at 360 + 10 + 50 = 420,
  // counted from the target's middle.
  EXPECT_EQ(at({640, 360}), Vec2(640, 420));
  // Above, the tip would reach 810 of 720, so it turns to the other side: 700 - 60 = 640. Near the
  // left edge it moves beside the target, 20 + 10 + 100 = 130. At the right it is only pushed in,
  // to 1280 - 100 = 1180.
  EXPECT_EQ(at({640, 700}), Vec2(640, 640)) << "no room above";
  EXPECT_EQ(at({20, 360}), Vec2(130, 360)) << "no room at the left";
  EXPECT_EQ(at({1270, 360}), Vec2(1180, 420)) << "kept within the screen";
}

TEST_F(Drags, ALongLineFlowsThroughItsFrame) {
  auto frame = Make<MFlowText>("frame", {200, 40});
  auto text = Object::New("text", frame->object)->Add<Text>();
  auto moved = text->object->Get<Rect>();
  if (!moved) moved = text->object->Add<Rect>();
  frame->tf_text = text;
  frame->SetData("Hi");
  Pass(3);
  // A text that fits its frame stays where it is, however long one waits.
  EXPECT_EQ(moved->pos.x, 0);
  frame->SetData("The boat to Coral Reef leaves now, and your garden waits until you are back.");
  const float way = moved->size.x;
  frame->speed = way;  // a second each way
  // Starts the run again with the new speed. The text rests for about 1 s, so at 1.5 s it is half
  // its width to the left. By 2 s it has left the frame, and at 2.5 s it is halfway in from the
  // right edge at 200, near 100.
  frame->Refresh();
  Pass(0.9f);
  EXPECT_EQ(moved->pos.x, 0);
  Pass(0.6f);
  EXPECT_NEAR(moved->pos.x, -way / 2, way / 8);
  Pass(1);
  EXPECT_NEAR(moved->pos.x, 100, 30) << "in again from the right";
  Pass(2);
  EXPECT_EQ(moved->pos.x, 0);
}

}
}
