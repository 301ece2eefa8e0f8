/*
 * Checks duels, in which a player fights a copy of another one, and assists, in which a hero
 * fights on after the player has left. A duel begins with Place.Move to PVP and takes place in an
 * arena of the challenger's own; the opponent's real hero stays untouched elsewhere. An assist is
 * asked for with Game.SetAssist and takes over once the visitor leaves. Wait drives the fights by
 * the game's clock, and the tests set hits, health or foes directly to bring about the end they
 * want.
 */
#include <gtest/gtest.h>

#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/duel.h"
#include "server/fights/loot.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/social/guilds.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Duels : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1"), mia = servers.Join("u2");
  Player &challenger = servers.Of("u1"), &opponent = servers.Of("u2");

  // Goes in steps of 200 ms with a poll after each, so that a fight passes through its stages:
  // 1200 ms are six steps. The frames are delivered only at the end, by Run.
  void Wait(int64_t ms) {
    for (int64_t i = 0; i < ms; i += 200) {
      servers.game->Advance(200);
      servers.game->Poll();
    }
    servers.Run();
  }
  // The copy belongs to the duel and the duel to the place, so this works only while the
  // challenger stands in an arena whose duel still exists.
  Player& Copy() { return challenger.place->duel->copy; }
  // The result points into ben->heard, so use it before more frames arrive. Nobody clears that
  // list here: a record from an earlier duel is found too.
  const json::object* Last(std::string_view type) const {
    const json::object* last = nullptr;
    for (auto& frame : ben->heard)
      if (auto* lists = frame.at("b").as_object().if_contains("r"))
        for (auto& list : lists->as_array())
          for (auto& record : list.at("items").as_array())
            if (record.at("type") == json::value(type)) last = &record.as_object();
    return last;
  }
};

}

TEST_F(Duels, AreFoughtAgainstACopyAndLeaveNothingBehind) {
  // Not full, so that two things show: the arena fills it up, and leaving brings back the 50.
  challenger.Character()["hp"] = 50;
  challenger.harmed = INT64_MAX;  // nobody gets better meanwhile
  const json::object before = opponent.state;
  Place *const here = challenger.place, *const elsewhere = opponent.place;
  EXPECT_EQ(servers.Refused(*ben, "Place.Move", {"PVP", "nobody", 0}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Refused(*ben, "Place.Move", {"PVP", "u1", 0}), "NOT_FOUND_DATA") << "nobody duels themselves";
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  ASSERT_EQ(challenger.place->id, "ARENA_u1_0");
  EXPECT_EQ(servers.Ask(*ben, "Place.GetMinoData", {"u2"}), "OK");
  // While the duel lasts the copy answers for u2, so the place given is the arena, though the real
  // hero stands elsewhere.
  EXPECT_EQ(ben->Answer("Place.GetMinoData")->at("data").at("placeID"), "ARENA_u1_0");
  Wait(1200);
  ASSERT_TRUE(Last("PVP_TIME"));
  EXPECT_EQ(challenger.Health(), challenger.MostHealth()) << "both begin whole";
  EXPECT_FALSE(Heard(*mia, "FHP u2")) << "her own health is as it was";

  // Sets the next hit of u2, here the copy's, which strikes without anybody playing it.
  servers.game->Hits("u2", {"-999"});
  Wait(8000);
  ASSERT_TRUE(Last("PVP_L"));
  EXPECT_TRUE(challenger.IsDead());
  EXPECT_TRUE(challenger.Model("LoadData").at("dead").as_object().empty());
  Wait(6000);
  EXPECT_TRUE(challenger.IsDead()) << "nobody rises in an arena";
  EXPECT_EQ(servers.Ask(*ben, "Place.Exit", {}), "OK");
  EXPECT_EQ(challenger.place, here);
  EXPECT_TRUE(Last("RIVIVAL"));
  EXPECT_EQ(challenger.Health(), 50);
  EXPECT_FALSE(challenger.IsDead());
  EXPECT_EQ(opponent.state, before);
  EXPECT_EQ(opponent.place, elsewhere);

  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  Wait(1200);
  servers.game->Hits("u1", {"-999"});
  servers.Ask(*ben, "Mino.SetTarget", {"u2"});
  Wait(4000);
  EXPECT_TRUE(Last("PVP_W"));
  EXPECT_EQ(challenger.duelsWon, 1) << "for the ranking";
  EXPECT_EQ(challenger.card.at("won"), json::value(1)) << "and for friends, at once";
  EXPECT_TRUE(Copy().IsDead());
}

TEST_F(Duels, EndWithTheirTime) {
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  Wait(1200);
  // The copy neither strikes nor heals, so it stays at 1. The challenger gets a target only after
  // the end, so both live until time is up.
  Copy().busy = Copy().harmed = INT64_MAX;
  Copy().Character()["hp"] = 1;
  Wait(60'000);
  EXPECT_TRUE(Last("PVP_W")) << "who is better off";
  servers.Ask(*ben, "Mino.SetTarget", {"u2"});
  Wait(3000);
  EXPECT_EQ(Copy().Health(), 1) << "it is over";
  ben->Leave();
  servers.Run();
  // The arena is still among the places; only the duel is gone with the challenger.
  EXPECT_FALSE(servers.game->TheWorld().places.At("ARENA_u1_0")->duel);
}

TEST_F(Duels, AreFoughtWithTheSkillsOfBoth) {
  // Written before the duel begins, since the copy is made then. The skill has to be learnt and
  // also stand in a slot that is on.
  opponent.Mino().at("skill").at("ACTIVE").at("skillMap").as_object()["FIRE"] = 0;
  opponent.Model("Preset")["skill"] = {{"A0", {{"id", "FIRE"}, {"on", true}}}};
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  // Ten hits of 1 keep the challenger alive until the copy gets to its skill.
  servers.game->Hits("u2", {"-1", "-1", "-1", "-1", "-1", "-1", "-1", "-1", "-1", "-1"});
  Wait(12'000);
  EXPECT_TRUE(Heard(*ben, "CAST_SKILL u2"));
  EXPECT_TRUE(Heard(*ben, "SKILL_S u2"));
}

TEST_F(Duels, GoOnWhateverTheOpponentDoesElsewhere) {
  World& world = servers.game->TheWorld();
  {
    Changes changes(world, opponent);
    // A guild of one ends when its only member leaves, and the copy must not go on pointing to it.
    Found(world, changes, "Bees", "1", "", false);
  }
  // At 0.9 a hero goes home below nine tenths of full health. The copy, set to 1 further down,
  // would do so at once if the opponent's assist ruled it too.
  ASSERT_EQ(servers.Ask(*mia, "Game.SetAssist", {true, true, true, 0.9}), "OK");
  mia->Leave();
  servers.Run();
  ASSERT_TRUE(opponent.assist.until);
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  Wait(1200);
  ASSERT_TRUE(Copy().guild);
  {
    Changes changes(world, opponent);
    Leave(world, changes, *opponent.guild);
  }
  EXPECT_FALSE(Copy().guild) << "it is no more";

  Copy().harmed = Copy().busy = INT64_MAX;
  Copy().Character()["hp"] = 1;
  Wait(400);
  ASSERT_TRUE(challenger.place->duel) << "only the opponent's own hero goes home when hurt";
  EXPECT_TRUE(opponent.assist.until);
}

TEST_F(Duels, LeadBackIntoTheForestThatFriendsExplore) {
  for (Visitor* friendly : {ben.get(), mia.get()}) ASSERT_EQ(servers.Ask(*friendly, "Place.Move", {"FOREST"}), "OK");
  const Place* forest = opponent.place;
  ASSERT_EQ(challenger.place, forest);
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"PVP", "u2", 0}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Place.Exit", {}), "OK");
  EXPECT_EQ(challenger.place, forest);
  EXPECT_EQ(challenger.Model("LoadData").at("explorationData").at("state"), "PLAY") << "and goes on exploring";
}

// Adds nothing but a name: TEST_F uses the fixture's name as that of the suite.
struct Assists : Duels {};

TEST_F(Assists, FightOnUntilTheirPlayerIsBack) {
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"VILLIGE"}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Game.SetAssist", {true, true, true, 0.3}), "CAN_NOT_IN_VILLAGE");
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"ISLAND"}), "OK");
  const int health = challenger.Health();
  // Below the share asked for, the assist is refused at the start.
  challenger.Character()["hp"] = 1;
  EXPECT_EQ(servers.Refused(*ben, "Game.SetAssist", {true, true, true, 0.3}), "ASSIST_WEAK");
  challenger.Character()["hp"] = health;
  ASSERT_EQ(servers.Ask(*ben, "Game.SetAssist", {true, true, true, 0.3}), "OK");
  const int64_t exp = challenger.Mino().at("exp").to_number<int64_t>();
  ben->Leave();
  servers.Run();
  ASSERT_TRUE(challenger.place);
  Wait(60'000);
  EXPECT_GT(challenger.Mino().at("exp").to_number<int64_t>(), exp);
  EXPECT_TRUE(challenger.place) << "there are more slimes";

  auto back = servers.Join("u1");
  const json::object* told = nullptr;
  for (auto& frame : back->heard)
    if (auto* calls = frame.at("b").as_object().if_contains("invoke"))
      for (auto& call : calls->as_array())
        if (call.at("key") == "AssistControl.Result") told = &call.at("args").at(0).as_object();
  ASSERT_TRUE(told);
  EXPECT_EQ(told->at("exp"), exp);
  EXPECT_GE(told->at("end").to_number<int64_t>() - told->at("start").to_number<int64_t>(), 60'000);
  EXPECT_TRUE(challenger.assist.before.empty()) << "told once";

  challenger.Character()["hp"] = challenger.MostHealth();
  EXPECT_EQ(servers.Ask(*back, "Game.SetAssist", {true, true, true, 0.9}), "OK");
  back->Leave();
  servers.Run();
  challenger.Character()["hp"] = 10;
  Wait(400);
  EXPECT_FALSE(challenger.place) << "with so little life the hero comes home";
}

TEST_F(Assists, EndWithTheLastFoeAndCountFromMidnight) {
  // Foes don't return in a story, unlike on the open island, so the assist can run out of them.
  ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"STORY", "ISLAND", 1}), "OK");
  ASSERT_EQ(servers.Ask(*ben, "Game.SetAssist", {true, true, true, 0.1}), "OK");
  ben->Leave();
  servers.Run();
  ASSERT_TRUE(challenger.assist.until);
  World& world = servers.game->TheWorld();
  constexpr int64_t day = 24 * 3'600'000;
  challenger.assist.before["start"] = world.clock.Now() - day;
  for (auto& monster : challenger.place->monsters) monster->isGone = true;
  Wait(400);
  EXPECT_FALSE(challenger.place) << "nobody comes back there";
  // Milliseconds since midnight: at 10:00, NextDay less a day is today's 0:00, which leaves
  // 36'000'000. The assist seems to have begun 86'400'000 ago, so the mission must not count all
  // of it.
  const int64_t today = world.clock.Now() - (M::Calendar::NextDay(world.clock.Now()) - day);
  EXPECT_LE(MissionOf(world, challenger, *world.sheets.Find<MissionAssetData>("D_ASSIST")).value, today);
}

TEST_F(Assists, BringAnEighthOfWhatAPlayerWins) {
  const Monster& slime = *challenger.place->monsters[0];
  const auto goldOf = [&](int kills) {
    const int64_t before = CountOf(challenger, "GOLD");
    while (kills-- > 0) Reward(servers.game->TheWorld(), {{"u1"}, slime.id, slime.row, challenger.place->map});
    return CountOf(challenger, "GOLD") - before;
  };
  EXPECT_EQ(goldOf(1), 5);
  // This alone makes the rewards those of an assist; the visitor is still connected.
  challenger.assist.until = INT64_MAX;
  // 800 kills at 5 gold would bring 4000, and an eighth of that is 500. The margin leaves room for
  // luck.
  EXPECT_NEAR(goldOf(800), 500, 150);
}
