/*
 * Plays touches into a windowless app frame by frame and reads from a string which of the pick
 * manager's events came, and in what order; a second test needs no touch and looks at how tree
 * data is grouped. The fixture begins the app before each test and ends it after.
 */
#include "lib/ui/widgets/picking.h"

#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "lib/ui/widgets/tree_view.h"

namespace M {
namespace {

struct PickingTest : testing::Test {
  PickingTest() { App::Begin({.window = false, .frame = .05f}); }
  ~PickingTest() override { App::End(); }
  static void Do(Touch::What what, Vec2 pixel) {
    // Replaces the whole touch list, with finger 0 in each call, so a press and its release fall
    // in separate frames.
    TheDeviceInput().touches = {{what, 0, pixel}};
    App::Step();
  }
};

TEST_F(PickingTest, ATapPicksAndADragDoesNot) {
  auto camera = Object::New("camera")->Add<Camera>();
  auto rock = Object::New("rock");
  rock->SetPos({0, 0, 10});
  rock->Add<Collider>();
  std::string told;
  auto picking = MPickManager::Instance();
  picking->SetCamera(camera);
  picking->AddPressEvent([&](const Hit& hit) { told += "press " + hit.object->name + " "; });
  picking->AddReleaseEvent([&](const Hit&) { told += "release "; });
  picking->AddPickEvent([&](const Hit&) { told += "pick "; });
  const Vec2 middle(camera->ToPixel({0, 0, 9.5f})), side(camera->ToPixel({.45f, 0, 9.5f}));
  Do(Touch::Down, middle);
  Do(Touch::Up, middle);
  App::Step();
  EXPECT_EQ(std::exchange(told, ""), "press rock release pick ");
  Do(Touch::Down, middle);
  Do(Touch::Move, side);
  Do(Touch::Up, side);
  App::Step();
  EXPECT_EQ(std::exchange(told, ""), "press rock release ");
  // Away from the rock a tap gives no event, not even a release.
  Do(Touch::Down, {5, 5});
  Do(Touch::Up, {5, 5});
  App::Step();
  EXPECT_EQ(told, "");
}

struct Leaf : MTreeViewItem {
  void Refresh() override {}
  FIELDS(Leaf, MTreeViewItem)
};

TEST_F(PickingTest, ATreeViewHoldsAllItsItems) {
  auto pattern = Object::NewPattern("leaf");
  pattern->Add<Rect>();
  pattern->Add<Leaf>();
  MTreeViewDataContainer groups;
  const auto first = Make<MTreeViewItemData>(), second = Make<MTreeViewItemData>();
  groups.AddTreeViewData<MTreeViewItemData>("FIRE", {first});
  groups.AddTreeViewData<MTreeViewItemData>("FIRE", {second});
  // The second call under "FIRE" joins the group the first one made: one group, with first at 0
  // and second at 1.
  EXPECT_EQ(groups.TreeViewItemCount(), 1);
  EXPECT_EQ(groups.GetItemChildDataByIndex<MTreeViewItemData>(0, 1), second);
  EXPECT_FALSE(groups.GetItemDataByIndex(-1) || groups.GetItemDataByIndex(1));
}

}
}
