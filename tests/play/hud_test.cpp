/*
 * Walks a new guest from the title through the log-in to the island, opens the quest page, the map
 * and the channel list, and travels to the village. A restart at the end shows that the game comes
 * up again and that a running side talk doesn't outlive it.
 */
#include <gtest/gtest.h>

#include "game/progress/talk/tutorial_control.h"
#include "lib/app/application_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

bool Until(std::string_view shown, float seconds = 20) {
  return Driver::Until([&] { return Driver::Shown(shown); }, seconds);
}

TEST(Hud, LeadsToTheMapAndHome) {
  Evening evening;
  evening.Play();
  // The order is that of a first log-in; each button appears only after the one before it was
  // tapped.
  for (const char* button : {"bt_login", "bt_guest", "bt_start", "ConfirmConditionPopup/bt_ok"}) {
    ASSERT_TRUE(Until(button));
    Driver::Frames(30);
    Driver::Tap(button);
  }
  ASSERT_TRUE(Until("GameMenuUI/bt_map", 40));
  Driver::Frames(120);
  evening.Picture("island");
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_map"), "Home island");

  for (const bool byKey : {true, false}) {
    Driver::Tap("bt_quest");
    // Were the page opened twice, a single Back or tap wouldn't close it; were it closed again,
    // Back would ask about leaving the game.
    Driver::Tap("bt_quest");  // a quick thumb means one
    ASSERT_TRUE(Until("questUI"));
    Driver::Frames(30);
    if (byKey)
      Driver::Back();
    else
      Driver::Tap("bt_quest");
    EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("questUI"); }, 1));
    EXPECT_FALSE(Driver::Shown("MConfirm")) << "nobody wants to leave the game";
  }

  Driver::Tap("bt_map");
  ASSERT_TRUE(Until("WorldMapUI"));
  Driver::Frames(60);
  evening.Picture("map");
  Driver::Back();
  Driver::Frames(60);
  evening.Picture("back");
  TapInMenu("village");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_map") == "Village"; }));
  Driver::Frames(200);
  evening.Picture("village");
  Driver::Tap("tf_map");
  ASSERT_TRUE(Until("MapChannelPopup"));
  Driver::Frames(60);
  evening.Picture("channels");

  // Started just before the restart, so that there is a talk to be silenced.
  TutorialControl::SideTalk("ARRIVE_VILLIGE");
  Driver::Frames(150);
  ApplicationManager::Restart();
  ASSERT_TRUE(Until("bt_start"));
  Driver::Frames(120);
  EXPECT_FALSE(Driver::Shown("SideTalkUI")) << "nobody speaks on the title";
  Driver::Tap("bt_start");
  ASSERT_TRUE(Until("GameMenuUI/bt_map", 40));
  Driver::Frames(120);
  evening.Picture("again");
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_level"), "1");
}

}
