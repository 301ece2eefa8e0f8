#include "game/ui/widgets/spot_reel.h"

#include "engine/app/resources.h"
#include "game/ui/widgets/marks.h"
#include "tests/game/ui/screens.h"

namespace {

using ReelTest = ScreensOfGame;

TEST_F(ReelTest, StopsOnTheChosenPlace) {
  auto reel = Object::Copy(Resources::Template("Prefab/UI/ui/widgets/SlotScrollerUI"))->Get<SlotScrollerUI>();
  int done = 0;
  reel->OnSpinComplete.Add([&] { ++done; });
  reel->slotKeys = {"TREE", "FORGE"};
  reel->StartSpin();
  Pass(3);
  reel->StopSpin("BONFIRE");
  EXPECT_TRUE(reel->IsSpinning());
  Pass(5);
  EXPECT_EQ(done, 1);
  const auto chosen = std::find_if(reel->slots.begin(), reel->slots.end(), [](auto& slot) { return slot->pos.y == 0; });
  ASSERT_NE(chosen, reel->slots.end());
  EXPECT_EQ((*chosen)->object->template Get<Image>()->sprite, "SPOT_BONFIRE");
  EXPECT_EQ((*chosen)->size, Vec2(80));
}

TEST_F(ReelTest, ARingFillsOnlyWhileItIsHeld) {
  auto ring = LongPressUI::Create();
  int done = 0;
  ring->LongPressComplete.Add([&] { ++done; });
  ring->Press({100, 100});
  Pass(.5f);
  EXPECT_NEAR(ring->image->amount, .5f, .1f);
  ring->Release();
  Pass(1);
  EXPECT_EQ(done, 0);
  ring->Press({100, 100});
  Pass(1.1f);
  EXPECT_EQ(done, 1);
}

}
