// "Auto": whoever fights by himself can be left alone.
#include <gtest/gtest.h>

#include "server/economy/goods.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "server/happened.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// One visitor, "u1", and his player on the server. The order of the members matters: he must have
// joined before the player can be looked up. The tests set health, aim and monsters directly, let
// a little time pass and then ask Foe() whom he fights and Told() what his client has heard.
struct Alone : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Player& player = servers.Of("u1");

  void Begin(const char* map) {
    servers.Ask(*ben, "Place.Move", {map});
    ASSERT_EQ(servers.Ask(*ben, "Mino.Auto", {true, 100}), "OK");
  }
  // Run() comes after the clock has moved, so that what the server sent in that time has reached
  // ben before Told() reads it.
  void Pass(int64_t ms) {
    servers.game->Advance(ms);
    servers.Run();
  }
  // Sets health to a share of the most, rounded down. Wound(1) heals him fully, which keeps
  // resting out of a test about something else.
  void Wound(double left) { player.Character()["hp"] = static_cast<int>(player.MostHealth() * left); }
  void Fall(const Monster& striker) {
    player.Character()["hp"] = 0;
    server::Fall(servers.game->TheWorld(), player, striker);
  }
  // The first of its kind in the place, also when it is gone, so its position can still be used.
  // The kind must live there, as the result of the search isn't checked.
  Monster& The(std::string_view kind) {
    return **std::ranges::find(player.place->monsters, kind, [](auto& monster) { return monster->row->key; });
  }
  // The aim holds an id, and the place's spots turn it into the monster's key. It is empty without
  // a target, or when the target has no spot here.
  std::string Foe() {
    const json::value* spot = player.place->spots.if_contains(player.aim.target);
    return spot ? TextIn(spot->as_object(), "key") : "";
  }
  // Goes through all that was heard and keeps the last call whose name ends in "Auto", without
  // what stands before the first dot. The argument is serialized, so a text keeps its quotes:
  // PauseAuto "AUTO_REST".
  std::string Told() {  // the last word on how it fares
    std::string last;
    for (auto& frame : ben->heard)
      if (auto* calls = frame.at("b").as_object().if_contains("invoke"))
        for (auto& call : calls->as_array())
          if (const std::string key(call.at("key").as_string()); key.ends_with("Auto"))
            last = key.substr(key.find('.') + 1) + " " + json::serialize(call.at("args").at(0));
    return last;
  }
};

}

TEST_F(Alone, RestsBeforeTheNextFightAndDrinks) {
  player.Model("InventoryData").at("data").as_object()["POTION"] = 5;
  Wound(0.69);
  Begin("ISLAND");
  Pass(200);
  EXPECT_EQ(Foe(), "");
  EXPECT_EQ(Told(), "PauseAuto \"AUTO_REST\"");
  The("SLIME").aim = {.target = "u1", .skill = "BITE", .again = true};
  Pass(200);
  EXPECT_EQ(Foe(), "SLIME") << "whoever comes to him is fought";
  EXPECT_EQ(Told(), "PauseAuto \"\"");

  Wound(0.49);
  const int health = player.Health();
  Pass(200);
  EXPECT_GT(player.Health(), health);
  EXPECT_EQ(CountOf(player, "POTION"), 4);
  // The last potion was drunk within the 200 ms before. After 600 more at most 800 have passed,
  // too few for another; after the next 600 it is at least 1200.
  Wound(0.2);
  Pass(600);
  EXPECT_EQ(CountOf(player, "POTION"), 4) << "one a second";
  Pass(600);
  EXPECT_EQ(CountOf(player, "POTION"), 3);
  Wound(0.6);
  Pass(2000);
  EXPECT_EQ(CountOf(player, "POTION"), 3) << "none for a scratch";
}

TEST_F(Alone, GoesFarToTheFirstFoeThenStaysWithinRange) {
  Begin("FOREST_1");
  servers.Ask(*ben, "Mino.Auto", {true, 4});
  Pass(200);
  ASSERT_EQ(Foe(), "WOLF") << "9 m away";
  // Found by id, not by kind, so that exactly the wolf he has chosen is taken away.
  Monster& first = **std::ranges::find(player.place->monsters, player.aim.target, [](auto& one) { return one->id; });
  player.Stand(M::Vec2(first.info.pos) + M::Vec2(3, 0));
  Pass(200);
  first.isGone = true;
  Pass(1000);
  EXPECT_EQ(Foe(), "");
  EXPECT_EQ(Told(), "PauseAuto \"AUTO_WAITS\"") << "until it is there again";
}

TEST_F(Alone, GoesOnAfterAFallAndAvoidsWhatFelledHim) {
  Begin("FOREST_1");
  Fall(The("SLIME_RED"));
  EXPECT_EQ(servers.Ask(*ben, "Mino.Auto", {true, 10}), "OK") << "he may be told so while he lies";
  // This sets the flag both ways: wolves are gone, and everybody else is there.
  for (auto& monster : player.place->monsters) monster->isGone = monster->row->key == "WOLF";
  Pass(6000);
  ASSERT_FALSE(player.IsDead());
  Wound(1);
  Pass(200);
  EXPECT_EQ(Foe(), "MOSSBACK") << "he goes back, though it is far";
  player.Stand(M::Vec2(The("SLIME_RED").info.pos) + M::Vec2(3, 0));
  Pass(200);
  EXPECT_NE(Foe(), "SLIME_RED");
  // The first fall now lies over two minutes back, so this second one doesn't end the fighting.
  // The third comes 30 seconds after the second, and that does.
  Pass(120'000);
  Fall(The("MOSSBACK"));
  EXPECT_GT(player.autoRange, 0) << "that was a while ago";
  Pass(30'000);
  Fall(The("WOLF"));
  EXPECT_EQ(player.autoRange, 0);
  servers.Run();
  EXPECT_EQ(Told(), "EndAuto \"AUTO_FELL\"");
}

TEST_F(Alone, StrikesFirstWhomAChapterAsksForUnlessHeHasFelledHim) {
  constexpr int asksForHides = 2220, asksForWolves = 230;
  OpenStep(servers.game->TheWorld().sheets, player, asksForHides);
  Begin("FOREST_1");
  // Forgets the present foe and whatever keeps him busy, so that each call shows a fresh choice.
  // He stands 3 from the other foe, which would be the nearer one to take.
  const auto next = [&](const char* other = "MOSSBACK") {  // beside another foe
    Wound(1);
    player.aim = {};
    player.alone.foe.clear();
    player.busy = 0;
    player.Stand(M::Vec2(The(other).info.pos) + M::Vec2(3, 0));
    Pass(200);
    return Foe();
  };
  player.power = 100;
  EXPECT_EQ(next(), "WOLF");
  OpenStep(servers.game->TheWorld().sheets, player, asksForWolves);
  EXPECT_EQ(next(), "WOLF");
  Fall(The("WOLF"));
  servers.Run();
  EXPECT_EQ(Told(), "AvoidAuto \"WOLF\"");
  Pass(6000);
  EXPECT_EQ(next(), "MOSSBACK");
  for (auto& monster : player.place->monsters) monster->isGone = monster->row->key == "MOSSBACK";
  // He fell at a power of 100; at 106 the wolf is no longer avoided.
  player.power = 106;
  EXPECT_EQ(next(), "WOLF") << "he has trained";
}

TEST_F(Alone, StandsBesideAFriendAtTheSameFoe) {
  const auto ann = servers.Join("u2");
  Player& other = servers.Of("u2");
  Begin("FOREST_1");
  servers.Ask(*ann, "Place.Move", {"FOREST_1"});
  servers.Ask(*ann, "Mino.Auto", {true, 100});
  const Monster& foe = The("MOSSBACK");
  // Compared by address, as there may be more of the same kind and both must have this one.
  for (auto& monster : player.place->monsters) monster->isGone = monster.get() != &foe;
  // Both start on the same point, so the distance checked below has to come from their own steps.
  // They get 15 times 200 ms, three seconds, for it.
  for (Player* hero : {&player, &other}) hero->Stand(M::Vec2(foe.info.pos) + M::Vec2(2.5f, 0));
  const auto now = [&] { return servers.game->TheWorld().clock.Now(); };
  for (int step = 0; step < 15; ++step) Pass(200);
  EXPECT_FALSE(player.Walks(now()) || other.Walks(now()));
  EXPECT_GT(glm::distance(player.At(now()), other.At(now())), 1.5f);
}

TEST_F(Alone, StrikesOnWhereNobodyElseLives) {
  Begin("ISLAND");
  // What felled him is avoided elsewhere, but here that would leave him without any foe.
  Fall(The("SLIME"));
  Pass(6000);
  Wound(1);
  Pass(200);
  EXPECT_NE(Foe(), "");
}

TEST_F(Alone, GoesOnToWhomAChapterAsksForWhenOthersBiteOnTheWay) {
  OpenStep(servers.game->TheWorld().sheets, player, 1780);
  Begin("CAVE_1");
  servers.Ask(*ben, "Mino.Auto", {true, 10});
  Monster& wolf = The("WOLF_GREY");
  player.Stand(M::Vec2(wolf.info.pos) + M::Vec2(2, 0));
  // The bite makes him defend himself. This must not count as his first foe, or the range of 10
  // would then keep him from the one his chapter asks for.
  wolf.aim = {.target = "u1", .skill = "SNAP", .again = true};
  Pass(200);
  EXPECT_EQ(Foe(), "WOLF_GREY");
  for (auto& monster : player.place->monsters) monster->isGone = monster->row->key == "WOLF_GREY";
  Pass(1000);
  EXPECT_EQ(Foe(), "MOSSBACK_OLD") << "he lives in another part of the cave";
}

TEST_F(Alone, WakesABossOnlyForAChapterAndWhileSomebodyPlays) {
  Begin("CAVE_1");
  for (auto& monster : player.place->monsters) monster->isGone = monster->row->type != "BOSS";
  const auto next = [&] {
    player.aim = {};
    Pass(200);
    return Foe();
  };
  EXPECT_EQ(next(), "");
  OpenStep(servers.game->TheWorld().sheets, player, 1800);
  // Time left in the assist stands for a player who is away: the chapter alone then wakes no boss.
  player.assist.until = INT64_MAX;
  EXPECT_EQ(next(), "");
  player.assist.until = 0;
  EXPECT_EQ(next(), "MOSSBACK_KING");
}
