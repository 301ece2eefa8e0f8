/*
 * Checks two ways in which the client falls behind: a sleep page that covers the game while gifts
 * arrive, and a hero whose news from the server comes in a bunch. The first test works through
 * taps and reads labels and the mute switch. The second changes the server's player directly, then
 * polls until the client's hero stands where the server has him. Its steps build on one another,
 * since the hero is moved, killed, raised and sent walking in a single evening.
 */
#include <gtest/gtest.h>

#include "engine/sound/sound.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/place_type.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/core/time_control.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/blow.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "tests/play/evening.h"

using namespace M;

TEST(Sleep, IsSilentAndCountsWhatComesIn) {
  Evening evening;
  evening.ComeHome();
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup/sleep"));
  Driver::Frames(30);
  evening.Picture("menu");
  Driver::Tap("MenuPopup/sleep");
  ASSERT_TRUE(UntilShown("SleepUI/tf_gold"));
  EXPECT_TRUE(Sound::muted);
  // An alert lies over the sleep page for a moment; once it is closed the page has to be back and
  // the sound still off.
  MUIManager::ShowAlert("Dinner!", "");
  TapOn("MAlert/bt_ok");
  ASSERT_TRUE(UntilShown("SleepUI/tf_gold"));
  EXPECT_TRUE(Sound::muted);
  evening.Give({{"GOLD", 25}, {"ADD_EXP", 50}});
  // The label counts the gift alone, 25, and not all the gold the player owns.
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

// A phone that wakes hears at once what took minutes: what was told last counts, whatever shows later.
TEST(Sleep, LeavesTheHeroAsHeIsByNow) {
  Evening evening;
  evening.ComeHome();
  server::World& world = evening.Server().TheWorld();
  server::Player& me = evening.Me();
  server::Monster& slime = *me.place->monsters[0];
  const auto& attack = *world.sheets.Find<SkillAssetData>("ATTACK");
  const auto& hero = *MinoControl::MyMinoData()->characterData;
  // Compares where the server has the hero at this moment with where the client draws him. The
  // server's y goes with the client's z; height is left out.
  const auto isApart = [&](float far) {
    const M::Vec2 there = me.At(world.clock.Now());
    return glm::distance(there, {hero.Pos().x, hero.Pos().z}) > far;
  };

  // Only the server moves him, nine units away, so the client finds out through the blow that
  // follows.
  me.Stand(me.from + Vec2(9, 0));
  server::Hurt(world, me, slime, attack, 0);
  EXPECT_TRUE(Driver::Until([&] { return !isApart(0.3f); }, 2)) << "he strikes where the server has him";

  // The first argument of Hits names who strikes, so here the slime's next blow is deadly.
  evening.Server().Hits(slime.id, {"-999"});
  server::Hurt(world, slime, me, attack, 0);
  ASSERT_TRUE(me.IsDead());
  // Rises before a single frame has run, so the client gets death and return together and must end
  // up with the later one.
  server::Rise(world, me);
  Driver::Frames(90);
  EXPECT_NE(hero.mstate.Current(), SIMULATE_STATE::DEAD);
  EXPECT_EQ(hero.hp, me.Health());

  // The player's tap leads on, though a blow that had begun before stops him.
  const Vec3 goal = hero.Pos() + Vec3(0, 0, -5);
  server::Hurt(world, me, slime, attack, 0);
  // Sent right after the blow, before the client has run a frame. The goal has to win on the
  // client first, and then the server has to agree.
  MinoControl::Move(goal, false, true);
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(hero.Pos(), goal) < 0.2f; }, 5));
  EXPECT_TRUE(Driver::Until([&] { return !isApart(0.3f); }, 2));

  // So does a touch on a thing in the middle of a blow.
  server::Hurt(world, me, slime, attack, 0);
  // Waits until the blow is really under way, that is, until its end lies ahead of the server's
  // time.
  ASSERT_TRUE(Driver::Until([&] { return hero.actionTime > TimeControl::ServerUTCTime(); }, 1));
  const auto board = SpotControl::GetSpotObjectInCurrentPlace("n1");
  MinoControl::Move(*board);
  EXPECT_TRUE(
      Driver::Until([&] { return glm::distance(hero.Pos(), NavControl::GetTargetPosition(*board)) < 0.2f; }, 5));
  EXPECT_TRUE(Driver::Until([&] { return !isApart(0.3f); }, 2));

  // Marked dead just before leaving. The forest has a spot of the same name, which the mark must
  // not hide.
  SpotControl::AddDeadSpot("s1.1");
  PlaceControl::Move("FOREST_1");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN && HasArrived(); }));
  EXPECT_TRUE(SpotControl::GetSpotObjectInCurrentPlace("s1.1")) << "another of that name";
}
