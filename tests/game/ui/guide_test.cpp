/*
 * Checks the guides that point at something and wait for a tap or a drag. Target places a source
 * under a key, and ShowGuide looks the key up and says whether it was found. What happens is
 * written to one text, first by the source's own event and then by the callback from Done, so
 * comparing that text checks the order as well as the number of answers.
 */
#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/app/object.h"
#include "engine/base/call.h"
#include "engine/base/hold.h"
#include "engine/base/value.h"
#include "engine/ui/rect.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/game/ui/screens.h"

namespace {

struct Guides : ScreensOfGame {
  std::string told;
  Ref<MGuideSource> Target(const std::string& key, Vec2 pixel) {
    auto source = Object::New(key)->Add<MGuideSource>();
    source->object->SetPos(Ui::ToWorld(pixel));
    source->dimention = GUIDE_DIMENTION::TWO_D;
    source->guideType = GUIDE_TYPE::KEY;
    source->guideEvent.Add([this, key] { told += key + " "; });
    source->SetGuide(key);
    return source;
  }
  Callback<> Done() {
    return [this] { told += "done "; };
  }
};

TEST_F(Guides, PointAndWaitForATap) {
  EXPECT_FALSE(GuideControl::ShowGuide("NOBODY", "", Done()));
  Target("DOOR", {10, 10});
  Target("DOOR", {200, 1000});  // the later one counts
  ASSERT_TRUE(GuideControl::ShowGuide("DOOR", "CONFIRM_D", Done()));
  Pass(0.4f);
  const Area pointer = Driver::Where("guideTrans");
  // Compares the middle of the pointer with the place aimed at and allows less than 2 pixels
  // between them.
  EXPECT_LT(glm::distance(pointer.min + pointer.size / 2.0f, {200, 1000}), 2);
  EXPECT_EQ(Driver::Text("tf_tip"), MLocaleManager::Get("CONFIRM_D"));
  Picture("guide");
  Driver::Press(0, {600, 300});
  Pass(0.1f);
  Driver::Release(0);
  Pass(0.1f);
  EXPECT_EQ(told, "") << "a tap elsewhere is no answer";
  Driver::Tap("guideTrans");
  EXPECT_EQ(told, "DOOR done ");
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("MGuide"));
}

TEST_F(Guides, LieBeneathWhatAsks) {
  // One question is open before the guide and another comes after it. The newest is answered
  // first, and the guide can be tapped only when both are gone.
  MUIManager::ShowConfirm("Before", [this] { told += "before "; }, {});
  Target("DOOR", {375, 667});
  ASSERT_TRUE(GuideControl::ShowGuide("DOOR", "", Done()));
  MUIManager::ShowConfirm("Connection lost", [this] { told += "again "; }, {});
  for (const char* answered : {"again ", "again before "}) {
    Pass(0.5f);
    Driver::Tap("MConfirm/tf_ok");
    EXPECT_EQ(told, answered);
  }
  Pass(0.5f);
  Driver::Tap("guideTrans");
  EXPECT_EQ(told, "again before DOOR done ");
  MUIManager::CloseAllPopup();
}

TEST_F(Guides, FollowWhatTheyPointAtWithinReach) {
  const auto foe = Target("FOE", {200, 1000});
  ASSERT_TRUE(GuideControl::ShowGuide("FOE", "", Done()));
  // The second goal lies beyond reach: the pointer stops at 675 instead of following to 900, and
  // keeps the height.
  for (auto [goes, pointed] : {std::pair(Vec2(400, 600), Vec2(400, 600)), {Vec2(900, 600), Vec2(675, 600)}}) {
    foe->object->SetPos(Ui::ToWorld(goes));
    Pass(0.4f);
    const Area pointer = Driver::Where("guideTrans");
    EXPECT_LT(glm::distance(pointer.min + pointer.size / 2.0f, pointed), 2);
  }
  // With its source gone the guide can still be tapped, so the player isn't stuck: the callback
  // runs, but FOE is not told.
  foe->object->Destroy();
  Pass(0.1f);
  Driver::Tap("guideTrans");
  EXPECT_EQ(told, "done ");
}

TEST_F(Guides, WaitAndThenAskForADrag) {
  Target("MAP", {375, 667});
  // The guide waits half a second: after 0.3 it is not there yet, after 0.9 it is.
  ASSERT_TRUE(GuideControl::ShowGuide("MAP", "", GUIDE_DRAG::LEFT, Done(), 0.5f));
  Pass(0.3f);
  EXPECT_FALSE(Driver::Shown("MGuideDrag"));
  Pass(0.6f);
  ASSERT_TRUE(Driver::Shown("MGuideDrag"));
  EXPECT_FALSE(Driver::Shown("tipGO")) << "there is nothing to say";
  Picture("guide_drag");
  // First to the right, which must not count, then to the left. Each drag goes 60 pixels in four
  // steps of 15, and the right one is accepted before the finger is lifted.
  for (float way : {60.f, -60.f}) {
    Driver::Press(0, {375, 667});
    for (int step = 1; step <= 4; ++step) {
      Pass(0.05f);
      Driver::Move(0, {375 + way * static_cast<float>(step) / 4, 667});
    }
    Pass(0.05f);
    EXPECT_EQ(told, way > 0 ? "" : "MAP done ");
    Driver::Release(0);
    Pass(0.05f);
  }
}

TEST_F(Guides, WaitForWhatLiesInThePool) {
  auto pattern = Object::NewPattern("cell");
  pattern->Add<Rect>();
  auto& cell = *pattern->Add<MUIItem>();
  cell.guideType = GUIDE_TYPE::KEY;
  cell.guideKey = "CELL";
  auto shown = MObjectPool::Spawn(pattern);
  ASSERT_TRUE(GuideControl::ShowGuide("CELL", "", Done(), 0.2f));
  // Goes back to the pool before the 0.2 seconds are over, so the guide asked for above has
  // nothing to point at and keeps waiting.
  MObjectPool::Recycle(shown);
  EXPECT_FALSE(GuideControl::ShowGuide("CELL", "", Done()));
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("MGuide"));
  // The cell is back, and the first request now shows its guide. A single "done " in the end means
  // that the request refused in between has left nothing behind.
  MObjectPool::Spawn(pattern);
  Pass(0.4f);
  ASSERT_TRUE(Driver::Shown("MGuide"));
  Driver::Tap("guideTrans");
  EXPECT_EQ(told, "done ");
}

}
