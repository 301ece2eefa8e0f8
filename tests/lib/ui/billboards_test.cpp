/*
 * Billboards are made from one pattern, attached to targets and watched over simulated frames. One
 * test follows which layers are visible, the other where a sign stands on the screen and in which
 * order signs are drawn. Changes are read after a step, except where the test wants them to happen
 * within the call.
 */
#include "lib/ui/widgets/billboards.h"

#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"

namespace M {
namespace {

class BillboardsTest : public testing::Test {
 protected:
  BillboardsTest() {
    RegisterScreens();
    App::Begin({.window = false, .frame = .05f});
    pattern = Object::NewPattern("name");
    pattern->Add<Rect>();
    pattern->Add<MBillboardItem>();
    camera = Object::New("camera")->Add<Camera>();
  }
  ~BillboardsTest() override { App::End(); }
  // The layer is written to the shared pattern before the copy is made, so the item carries it
  // from the start. The next call overwrites it for later copies only.
  Lease<MBillboardItem> Add(Ref<Object> target, const std::string& layer) {
    pattern->Get<MBillboardItem>()->layerList = {layer};
    pattern->Get<MBillboardItem>()->targetCamera = camera;
    auto made = MUIManager::AddBillboard<MBillboardItem>(pattern, target);
    made->targetCamera = camera;
    return made;
  }
  Ref<Object> pattern;
  Ref<Camera> camera;
};

TEST_F(BillboardsTest, OneLayerIsSeenAndWhatIsAlwaysOn) {
  auto hero = Object::New("hero");
  auto name = Add(hero, MBillboardItem::ALLWAYS_ON), sign = Add(hero, "ISLAND"), price = Add(hero, "SHOP");
  const auto seen = [&] {
    App::Step();
    App::Step();
    App::Step();
    std::string all;
    for (auto& item : {name, sign, price}) all += item->object->Active() ? "x" : "-";
    return all;
  };
  EXPECT_EQ(seen(), "x--");
  MBillboardManager::ShowBillboard("ISLAND");
  EXPECT_EQ(seen(), "xx-");
  // No step comes between, so a sign added to the layer now showing is visible from the start.
  EXPECT_TRUE(Add(hero, "ISLAND")->object->Active());
  MBillboardManager::ShowBillboard("SHOP");
  EXPECT_EQ(seen(), "x-x");
  MBillboardManager::HideAllBillboard();
  EXPECT_EQ(seen(), "x--");
  sign->Close();
  name->Close();
  App::Step();
  App::Step();
  EXPECT_FALSE(sign || name);
  // Price is gone without a step, although its layer is hidden, whereas Close above was given two
  // steps.
  MBillboardManager::CloseAllImmediatly();
  EXPECT_FALSE(price);
}

TEST_F(BillboardsTest, StandsOverItsTargetAsLongAsThatLives) {
  auto hero = Object::New("hero");
  hero->SetPos({0, 0, 10});
  auto name = Add(hero, MBillboardItem::ALLWAYS_ON);
  const auto at = [&] {
    App::Step();
    return Vec2(name->object->Pos());
  };
  EXPECT_LT(glm::length(at()), .5f);
  auto farther = Object::New("farther");
  farther->SetPos({0, 0, 12});
  const auto behind = Add(farther, MBillboardItem::ALLWAYS_ON);
  at();
  // A lower index is drawn earlier, so the sign at depth 12 lies under the one at 10.
  EXPECT_LT(behind->object->Index(), name->object->Index()) << "the nearer sign covers the farther one";
  hero->SetPos({1, 0, 10});
  const Vec2 right = at();
  EXPECT_GT(right.x, 10);
  hero->SetPos({0, 0, -10});
  // A point behind the camera could still project onto the screen, so the sign is put beyond the
  // right edge instead.
  EXPECT_GT(at().x, Ui::Size().x) << "behind the camera";
  hero->SetPos({1, 0, 10});
  at();
  hero->DestroyNow();
  // With its target gone the sign keeps its last place. The step before the destruction brought it
  // back from beyond the edge.
  EXPECT_NEAR(at().x, right.x, .1f);
}

}
}
