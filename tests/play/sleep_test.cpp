#include <gtest/gtest.h>

#include "engine/sound/sound.h"
#include "game/world/places/place_control.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

using namespace M;

TEST(Sleep, IsSilentAndCountsWhatComesIn) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup/sleep"));
  Driver::Frames(30);
  evening.Picture("menu");
  Driver::Tap("MenuPopup/sleep");
  ASSERT_TRUE(UntilShown("SleepUI/tf_gold"));
  EXPECT_TRUE(Sound::muted);
  server::World& world = evening.Server().TheWorld();
  {
    server::Changes changes(world, evening.Me());
    server::Give(world, changes, {{"GOLD", 25}, {"ADD_EXP", 50}});
  }
  EXPECT_TRUE(Driver::Until([] { return Driver::Text("SleepUI/tf_gold") == "25"; }));
  EXPECT_EQ(Driver::Text("SleepUI/tf_exp"), "EXP : 50.00 %");
  Driver::Frames(30);
  evening.Picture("asleep");
  Driver::Back();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("SleepUI")) << "a pocket may press it";
  Driver::Tap("SleepUI/bt_stop");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("SleepUI") && !Sound::muted; }));
}
