// Fights: blows, monsters, loot, death.
#include <gtest/gtest.h>

#include "game/data/sheets/asset_characters.h"
#include "server/economy/goods.h"
#include "server/fights/blow.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// Plays fights on a game server inside the test and compares what the server holds with what
// visitors hear. A visitor asks by message, Pass moves the clock and runs the servers, and then
// health, positions and records are checked. Hits names the harm of a fighter's coming blows and
// NextDraws the coming draws of luck, so exact sums can be expected; both have to be called before
// the blow they are meant for. The fixture is built anew for every test.
struct Fights : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Fights() { servers.Of("u1").Model("LoadData")["CA"] = false; }  // he does nothing that a test doesn't ask for

  GameServer& Game() { return *servers.game; }
  void Pass(int64_t ms) {
    Game().Advance(ms);
    servers.Run();
  }
  void PutAt(const std::string& user, M::Vec2 at) { servers.Of(user).Stand(at); }
  // The number counts within the place where the user is now. After a Place.Move it means another
  // monster, so take the reference after the journey.
  Monster& The(size_t place, const std::string& user = "u1") { return *servers.Of(user).place->monsters[place]; }
  static int Number(Player& player, const char* field) { return player.Character().at(field).to_number<int>(); }
};

// The last list in which a player strikes, as text.
std::string LastBlow(const Visitor& visitor) {
  std::string last;
  // Later lists overwrite earlier ones, so the last match remains. Without a match the text stays
  // empty, which the tests read as no blow yet.
  for (auto& frame : visitor.heard) {
    auto* body = frame.if_contains("b");
    auto* lists = body && body->is_object() ? body->get_object().if_contains("r") : nullptr;
    if (!lists) continue;
    // The sender must be u1, so a list in which a monster strikes u1 doesn't count.
    for (auto& list : lists->get_array())
      if (json::value items = list.at("items");
          json::serialize(items).find(R"("US","sender":"u1")") != std::string::npos) {
        // Positions are taken out so that the rest can be compared as fixed text. The list is a
        // copy: the visitor's frames keep their data, and a second call finds it again.
        for (auto& item : items.get_array())
          if (item.at("type") == "US") EXPECT_TRUE(item.as_object().erase("data")) << "where they stand";
        last = json::serialize(items);
      }
  }
  return last;
}

}

TEST_F(Fights, WhoIsSentOnDuringABlowEndsItFirst) {
  Player& player = servers.Of("u1");
  player.Stand({0, 0});
  const int64_t now = Game().TheWorld().clock.Now();
  // The walk asked for below has to wait until this blow ends. At now + 900 it has lasted 500 ms,
  // hence half of what Speed covers in a second.
  player.busy = now + 400;
  EXPECT_EQ(servers.Ask(*ben, "Mino.MN", ListOf(json::array{6, 0})), "OK");
  EXPECT_EQ(player.At(now + 400), M::Vec2(0, 0));
  EXPECT_NEAR(player.At(now + 900).x, player.Speed() / 2, 0.01f);
}

TEST_F(Fights, ASlimeFallsToNamedHitsAndBothPlayersSeeIt) {
  auto mia = servers.Join("u2");
  servers.Ask(*mia, "Place.Move", {"ISLAND", "u1", 0});
  // Used up in this order. The slime has 22 left after the first, so it began with 40; the 0
  // changes nothing, and 30 is more than the 22.
  Game().Hits("u1", {"-18", "0", "-30:C"});
  const int64_t gold = CountOf(servers.Of("u1"), "GOLD"), wood = CountOf(servers.Of("u1"), "WOOD");
  EXPECT_EQ(servers.Ask(*ben, "Mino.SetTarget", {"s1.1"}), "OK");
  EXPECT_TRUE(Heard(*ben, "MN u1")) << "it is too far away";
  EXPECT_TRUE(Heard(*mia, "MP u1"));
  EXPECT_EQ(LastBlow(*mia), "");
  Pass(1200);
  const std::string first =
      R"([{"type":"US","sender":"u1","target":"s1.1","sub":"ATTACK"},{"type":"HP","data":{"value":["-18"]}}])";
  EXPECT_EQ(LastBlow(*ben), first);
  EXPECT_EQ(LastBlow(*mia), first);
  EXPECT_EQ(The(0).Health(), 22);
  Pass(2000);
  EXPECT_EQ(
      LastBlow(*mia),
      R"([{"type":"US","sender":"u1","target":"s1.1","sub":"ATTACK"},{"type":"HP","data":{"value":["-30:C"]}},{"type":"DEAD","sender":"s1.1"}])");
  EXPECT_TRUE(Heard(*ben, "DEAD s1.1"));
  EXPECT_TRUE(Heard(*ben, "DROP s1.1"));
  EXPECT_FALSE(Heard(*mia, "DROP s1.1")) << "one gets the loot";
  EXPECT_GT(CountOf(servers.Of("u1"), "GOLD"), gold);
  EXPECT_EQ(CountOf(servers.Of("u1"), "WOOD"), wood + 1);
  EXPECT_GT(servers.Of("u1").Mino().at("exp").to_number<int>(), 0);
  EXPECT_EQ(servers.Of("u1").Model("LoadData").at("kill").at("C_SLIME"), 1);
  Pass(3000);
  EXPECT_FALSE(servers.Of("u1").place->spots.contains("s1.1"));
  Pass(8000);
  EXPECT_TRUE(servers.Of("u1").place->spots.contains("s1.2")) << "another stands there";
  servers.Of("u1").Character()["hp"] = 50;
  servers.Of("u1").harmed = 0;
  Pass(1200);
  EXPECT_TRUE(Heard(*mia, "FHP u1")) << "companions look after each other";
}

TEST_F(Fights, AWolfComesFollowsGivesUpAndHeals) {
  servers.Ask(*ben, "Place.Move", {"FOREST_1"});
  Monster& wolf = The(0);
  const M::Vec2 home = wolf.info.pos;
  PutAt("u1", home + M::Vec2(-5, 0));
  Pass(4000);
  EXPECT_EQ(wolf.aim.target, "") << "who has just come is left alone";
  Game().Hits(wolf.id, {"-7"});
  Pass(3000);
  EXPECT_TRUE(Heard(*ben, "MP " + wolf.id));
  EXPECT_TRUE(Heard(*ben, "US " + wolf.id));
  // He moves off so that the wolf has to run. One that stood still anyway would pass the check
  // below without being stunned.
  PutAt("u1", home + M::Vec2(-9, 0));
  Pass(600);
  json::array stun;
  World& world = Game().TheWorld();
  world.luck.NextDraws({0});
  AddStates(world, wolf, *world.sheets.Find<SkillAssetData>("SLASH_2"), 0, stun);
  const M::Vec2 there = wolf.At(world.clock.Now());
  // It is on the same spot after 900 ms and elsewhere after 1500, so the stun ends between the two
  // and the chase goes on.
  Pass(900);
  EXPECT_EQ(wolf.At(world.clock.Now()), there) << "who is stunned stands";
  Pass(600);
  EXPECT_NE(wolf.At(world.clock.Now()), there);
  EXPECT_LT(Number(servers.Of("u1"), "hp"), Number(servers.Of("u1"), "mHP"));
  wolf.Character()["hp"] = 5;
  PutAt("u1", {-27, -15});
  Pass(20'000);
  EXPECT_EQ(wolf.Health(), wolf.MostHealth());
  EXPECT_NEAR(glm::distance(wolf.At(Game().TheWorld().clock.Now()), home), 0, 0.01);
}

TEST_F(Fights, WhoFallsLosesSomethingAndRisesAtTheStart) {
  servers.Ask(*ben, "Place.Move", {"FOREST_1"});
  Player& player = servers.Of("u1");
  {
    Changes changes(Game().TheWorld(), player);
    changes.Field("MinoData", "exp", 60);
  }
  Monster& wolf = The(0);
  PutAt("u1", M::Vec2(wolf.info.pos) + M::Vec2(-2, 0));
  Game().Hits(wolf.id, {"-999"});
  Pass(6000);
  EXPECT_TRUE(player.IsDead());
  EXPECT_TRUE(Heard(*ben, "DEAD u1"));
  // The share is taken from the level's whole span, not from the 60 points held: 5 % of 60 would
  // be 3, while a loss of 5 means a span of 100.
  EXPECT_EQ(player.Mino().at("exp").to_number<int>(), 55) << "5 % of the level";
  const auto& deaths = player.Model("LoadData").at("dead").as_object();
  ASSERT_EQ(deaths.size(), 1u);
  EXPECT_EQ(deaths.begin()->value(), (json::object{{"from", "WOLF"}, {"exp", 5}}));
  EXPECT_EQ(servers.Ask(*ben, "Event.Process", {"t1", "TREE", 0, ""}), "NOT_READY");
  Pass(5000);
  EXPECT_FALSE(player.IsDead());
  EXPECT_TRUE(Heard(*ben, "REVIVAL_DIRECT u1"));
  EXPECT_EQ(player.At(Game().TheWorld().clock.Now()), player.place->Start());
  EXPECT_EQ(player.Health(), player.MostHealth()) << "as all who are new";

  player.Mino()["level"] = 5;
  PutAt("u1", M::Vec2(wolf.info.pos) + M::Vec2(-2, 0));
  Changes(Game().TheWorld(), player).Field("MinoData", "exp", 0);
  const float speed = player.Speed();
  // An end of 0 lies long before the present, yet the state counts, as the check of Speed shows.
  // The return to the old speed further down must therefore come from the fall and not from the
  // clock.
  player.Character()["stateMap"] = {{"SWIFT", {{"end", 0}, {"value", 0}, {"tick", 0}}}};
  Compose(player, Game().TheWorld().sheets, Game().TheWorld().clock.Now());
  ASSERT_GT(player.Speed(), speed);
  Game().Hits(wolf.id, {"-999"});
  Pass(6000);
  ASSERT_TRUE(player.IsDead());
  EXPECT_EQ(player.Model("LoadData").at("dead").as_object().size(), 1u) << "nothing lost, nothing to win back";
  EXPECT_EQ(servers.Ask(*ben, "Place.Exit", {}), "OK");
  EXPECT_EQ(RecordsIn(*ben).back(), "RIVIVAL u1");
  EXPECT_EQ(player.Speed(), speed) << "haste ends with its hero";
  EXPECT_FALSE(player.IsDead());
  EXPECT_NEAR(player.Health(), player.MostHealth() / 2, 5);
}

TEST_F(Fights, WhoRisesStandsInNobody) {
  auto mia = servers.Join("u2"), tom = servers.Join("u3");
  for (auto* one : {ben.get(), mia.get(), tom.get()}) servers.Ask(*one, "Place.Move", {"FOREST_1"});
  const M::Vec2 start = servers.Of("u1").place->Start();
  // They are moved off so that the start is free when u1 rises. Then u2 finds it taken, and u3 has
  // to keep clear of both.
  for (const char* user : {"u1", "u2", "u3"}) PutAt(user, start + M::Vec2(9, 0));
  for (const char* user : {"u1", "u2", "u3"}) {
    Fall(Game().TheWorld(), servers.Of(user), The(0));
    Rise(Game().TheWorld(), servers.Of(user));
    EXPECT_EQ(servers.Of(user).from == start, user == std::string("u1")) << "where nobody stood";
  }
  EXPECT_GT(glm::distance(servers.Of("u2").from, servers.Of("u3").from), 1);
}

TEST_F(Fights, AtTheLastLevelOneLosesAShareOfWhatWasGainedThere) {
  Player& player = servers.Of("u1");
  const auto levels = Game().TheWorld().sheets.All<MinoAssetData>();
  const auto last = levels[levels.size() - 2];  // what follows is out of reach
  player.Mino()["level"] = std::stoi(last->key);
  // At the last level the loss is 5 % of what was gained since it began, not of a span: of 1000
  // points 50 go and 950 remain.
  player.Mino()["exp"] = last->exp + 1000;
  Fall(Game().TheWorld(), player, The(0));
  EXPECT_EQ(player.Mino().at("exp").to_number<int64_t>(), last->exp + 950);
}

TEST_F(Fights, AFoeTurnsToWhoeverElseStruckItAndRewardsBoth) {
  auto mia = servers.Join("u2"), tom = servers.Join("u3");
  for (auto* one : {ben.get(), mia.get(), tom.get()}) servers.Ask(*one, "Place.Move", {"FOREST_1"});
  const auto isMossback = [](auto& monster) { return monster->row->key == "MOSSBACK"; };
  Monster& foe = **std::ranges::find_if(servers.Of("u1").place->monsters, isMossback);
  // A round number to count from: the blows of 600, 200 and 10 leave 190.
  foe.Character()["hp"] = foe.Character()["mHP"] = 1000;
  Pass(5000);
  const auto strikes = [&](Visitor& who, const char* harm) {
    PutAt(who.id, M::Vec2(foe.info.pos) + M::Vec2(-1, 0));
    Game().Hits(who.id, {harm});
    servers.Ask(who, "Mino.UseSkillWithTarget", {"SLASH", foe.id});
    Pass(1000);
  };
  Game().Hits(foe.id, {"0", "0"});  // it shoves every 2.5 s
  strikes(*ben, "-600");
  strikes(*mia, "-200");
  strikes(*tom, "-10");
  EXPECT_EQ(foe.aim.target, "u1");
  // One point of health and a blow of 1 fell u1, while the zeros spare whoever is struck next. The
  // foe has to turn to another striker; if it went home, it would heal and the 190 would be gone.
  servers.Of("u1").Character()["hp"] = 1;
  Game().Hits(foe.id, {"-1", "0", "0", "0", "0"});
  Pass(3200);
  ASSERT_TRUE(servers.Of("u1").IsDead());
  EXPECT_NE(foe.aim.target, "u1");
  EXPECT_NE(foe.aim.target, "");
  EXPECT_EQ(foe.Health(), 190) << "it has not gone home to heal";
  const auto exp = [&](const char* user) { return servers.Of(user).Mino().at("exp").to_number<int>(); };
  // Read after the fall, so what u1 lost by it isn't mixed into the reward.
  const int before[] = {exp("u1"), exp("u2"), exp("u3")};
  Pass(3000);
  // The last 190 bring u2 to 390 of the 1000 points. With 600 from u1, that leaves u3 one
  // hundredth, which earns nothing.
  strikes(*mia, "-190");
  EXPECT_EQ(exp("u1"), before[0] + foe.row->exp) << "who fell has helped, too";
  EXPECT_EQ(exp("u2"), before[1] + foe.row->exp);
  EXPECT_EQ(exp("u3"), before[2]) << "a scratch is no help";
}

TEST_F(Fights, ABossKeepsItsWoundsForAnotherTry) {
  servers.Ask(*ben, "Place.Move", {"CAVE_1"});
  const auto isBoss = [](auto& monster) { return monster->row->type == "BOSS"; };
  Monster& king = **std::ranges::find_if(servers.Of("u1").place->monsters, isBoss);
  for (auto& monster : servers.Of("u1").place->monsters) monster->isGone = monster.get() != &king;
  PutAt("u1", M::Vec2(king.info.pos) + M::Vec2(-2, 0));
  Game().Hits("u1", {"-100"});
  Game().Hits(king.id, {"-9999"});
  servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", king.id});
  Pass(10'000);
  EXPECT_TRUE(Heard(*ben, "DEAD u1"));
  // The wound of 100 is still there after 70 s in all. Another 300 s heal it, so it is kept for a
  // time, not for good.
  Pass(60'000);
  EXPECT_EQ(king.Health(), king.MostHealth() - 100);
  EXPECT_EQ(king.aim.target, "") << "whoever comes again may come near first";
  Pass(300'000);
  EXPECT_EQ(king.Health(), king.MostHealth());
}

TEST_F(Fights, NoBossIsWholeAgainBecauseItsLandWasEmpty) {
  const auto theKing = [&]() -> Monster& {
    servers.Ask(*ben, "Place.Move", {"CAVE_1"});
    const auto& all = servers.Of("u1").place->monsters;
    return **std::ranges::find(all, "BOSS", [](auto& monster) { return monster->row->type; });
  };
  const auto leave = [&](int64_t ms) {
    servers.Ask(*ben, "Place.Exit", {});
    Pass(ms);
  };
  const int most = theKing().MostHealth();
  // The first round wounds the king, the second kills him. Either state must outlast two minutes
  // without a visitor, and the one condition at the end of the loop covers both.
  for (const char* harm : {"-100", "-99999"}) {
    EXPECT_FALSE(theKing().isGone);
    PutAt("u1", M::Vec2(theKing().info.pos) + M::Vec2(-2, 0));
    Game().Hits("u1", {harm});
    servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", theKing().id});
    leave(120'000);
    EXPECT_TRUE(theKing().isGone || theKing().Health() == most - 100) << harm;
  }
  EXPECT_TRUE(theKing().isGone);
  leave(300'000);
  EXPECT_EQ(theKing().Health(), most);
}

TEST_F(Fights, SkillsCostManaAndTime) {
  PutAt("u1", M::Vec2(The(0).info.pos) + M::Vec2(-2, 0));
  The(0).Character()["hp"] = The(0).Character()["mHP"] = 10'000;
  Player& player = servers.Of("u1");
  const int mana = player.Mana();
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", "s1.1"}), "OK");
  EXPECT_EQ(player.Mana(), mana - 5);
  // The price stands ahead of the blow in the same list: 50 less 5 is 45. A find at position 0
  // means that the text begins this way.
  EXPECT_EQ(LastBlow(*ben).find(R"([{"type":"FMP","sender":"u1","data":{"value":45}},{"type":"US")"), 0u);
  servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", "s1.1"});
  const json::object* answer = ben->Answer("Mino.UseSkillWithTarget");
  // The clock hasn't moved since the test began, so the end of the 3 s of cooling is a fixed time.
  // The refusal carries it together with the skill.
  EXPECT_EQ(answer->at("invoke").at(0).at("args"), (json::array{"SLASH", newYear2026 + 3000}));
  Pass(3000);
  player.Character()["mp"] = 2;
  servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", "s1.1"});
  EXPECT_EQ(RecordsIn(*ben).back(), "NESC");
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkillWithTarget", {"FIREWORKS", "s1.1"}), "NOT_FOUND_DATA");
}

TEST_F(Fights, FollowTheirTableOfNumbers) {
  World& world = Game().TheWorld();
  Player& player = servers.Of("u1");  // 8 to 10, sword 5, avatar 2
  Monster& slime = The(0);
  const auto attack = world.sheets.Find<SkillAssetData>("ATTACK"), slash = world.sheets.Find<SkillAssetData>("SLASH");
  struct Case {
    const char* what;
    const SkillAssetData& skill;
    M::List<double> draws;  // miss, critical, strength
    int evasion, armour, harm;
  };
  const int most = player.StatsAt(world.sheets, 0).Whole("ATTACK");
  const auto scaled = [&](double by) { return static_cast<int>(std::lround(most * by)); };
  // The rows lie around the limits. Without evasion a draw of 0.04 misses and 0.06 hits; evasion
  // 50 lets 0.5 miss; evasion 500 still lets 0.76 hit, so the chance to miss has a ceiling. A miss
  // needs no further draws, hence the single number in two rows.
  for (auto& [what, skill, draws, evasion, armour, harm] :
       std::initializer_list<Case>{{"the most", *attack, {0.06, 0.99, 0.999}, 0, 0, most},
                                   {"a miss", *attack, {0.04}, 0, 0, 0},
                                   {"a nimble one", *attack, {0.5}, 50, 0, 0},
                                   {"never out of reach", *attack, {0.76, 0.99, 0.999}, 500, 0, most},
                                   {"armour halves", *attack, {0.5, 0.99, 0.999}, 0, 50, scaled(0.5)},
                                   {"a skill", *slash, {0.5, 0.99, 0.999}, 0, 0, scaled(1.5)}}) {
    slime.Character()["hp"] = slime.Character()["mHP"] = 1000;
    slime.row->evasion = evasion;
    slime.row->armorP = armour;
    world.luck.NextDraws(draws);
    Hurt(world, player, slime, skill, 0);
    EXPECT_EQ(1000 - slime.Health(), harm) << what;
  }
  // A reference into the player's data, so an assignment changes what Hurt reads next. SLASH alone
  // strikes with 1.5 times the strength, with one step more 2.0 and with two 2.4.
  json::value& virtues = player.Model("InventoryData").at("changeableItemDic").at("i1").at("addition");
  for (auto& [steps, by] : {std::pair(1, 2.0), std::pair(2, 2.4)}) {  // what two wands that became one know
    virtues = {{"MERGE", {{{"type", "SET_SKILL"}, {"sub", "SLASH"}, {"value", steps}}}}};
    slime.Character()["hp"] = 1000;
    slime.row->evasion = slime.row->armorP = 0;
    world.luck.NextDraws({0.5, 0.99, 0.999});
    Hurt(world, player, slime, *slash, 0);
    EXPECT_EQ(1000 - slime.Health(), scaled(by)) << steps;
  }
  virtues = json::object();
  slime.row->evasion = slime.row->armorP = 0;
  slime.row->critRes = 30;
  player.Character()["stateMap"] = json::object();
  slime.Character()["hp"] = 1000;
  world.luck.NextDraws({0.5, 0.0, 0.999});
  Hurt(world, player, slime, *attack, 0);
  EXPECT_EQ(1000 - slime.Health(), most) << "a critical blow that was warded off";
  slime.row->critRes = 0;
  player.Model("InventoryData").at("changeableItemDic").at("i1").at("addition") = {
      {"ENCHANT", {{{"type", "SET_EFFECT"}, {"sub", "CRIT:ADD:95"}}}}};
  // The item asks for 95 %, yet 0.85 gives a plain blow and 0.75 a critical one with 1.5 times the
  // harm.
  for (const double draw : {0.85, 0.75}) {
    slime.Character()["hp"] = 1000;
    world.luck.NextDraws({0.5, draw, 0.999});
    Hurt(world, player, slime, *attack, 0);
    EXPECT_EQ(1000 - slime.Health(), draw > 0.8 ? most : scaled(1.5)) << "80 % is the highest";
  }
}

TEST_F(Fights, LetMonstersStandBesideEachOther) {
  servers.Ask(*ben, "Place.Move", {"CAVE_1"});
  Player& player = servers.Of("u1");
  player.Character()["hp"] = player.Character()["mHP"] = 100'000;
  PutAt("u1", {-4, -14});
  for (size_t i = 0; i < 3; ++i) {  // a pack, all from one side
    // From one and the same point they would take the same way and end on top of each other unless
    // they made room. The aim is set outright, so that they don't first spare him as a newcomer.
    The(i).Stand({-4, -8});
    The(i).aim = {"u1", "BITE", true};
  }
  Pass(8000);
  const int64_t now = Game().TheWorld().clock.Now();
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_LT(glm::distance(The(i).At(now), player.At(now)), 3.5f) << i;
    for (size_t j = 0; j < i; ++j) EXPECT_GT(glm::distance(The(i).At(now), The(j).At(now)), 1.5f) << i << " and " << j;
  }
}

TEST_F(Fights, SpareNobodyWhoRunsInCirclesAmongFoes) {
  servers.Ask(*ben, "Place.Move", {"CAVE_1"});
  Player& player = servers.Of("u1");
  player.Mino()["CON"] = 3000;
  Game().TheWorld().Settle(player);
  const auto harmOf = [&](float radius) {
    int harm = 0;
    for (size_t i = 0; i < 3; ++i) {
      The(i).Stand({-4, -8});
      The(i).aim = {"u1", "BITE", true};
    }
    // 500 steps of 200 ms make 100 s. At 0.4 radians a step, a round takes about 16 steps or 3 s.
    // With radius 0 the goal stays in the centre, which gives the harm of standing still.
    for (int step = 0; step < 500; ++step) {
      const int64_t now = Game().TheWorld().clock.Now();
      const float angle = static_cast<float>(step) * 0.4f;
      player.Walk(player.At(now), {M::Vec2(-4, -14) + radius * M::Vec2(std::cos(angle), std::sin(angle))}, now);
      // Refilled before the clock moves, so what is missing afterwards is the harm of this step
      // alone.
      player.Character()["hp"] = player.MostHealth();
      Game().Advance(200);
      harm += player.MostHealth() - player.Health();
    }
    return harm;
  };
  const int standing = harmOf(0);
  EXPECT_GT(standing, 50);
  EXPECT_GT(harmOf(2), standing / 2);
}

TEST_F(Fights, GoOnByThemselves) {
  EXPECT_EQ(servers.Ask(*ben, "Mino.Auto", {true, 30}), "OK");
  Pass(60'000);
  EXPECT_GT(servers.Of("u1").Mino().at("exp").to_number<int>(), 20);
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"NOWHERE"}), "NOT_FOUND_MAP");
  EXPECT_EQ(servers.Of("u1").autoRange, 0) << "even a refused journey ends it";
}

TEST_F(Fights, EndWithAWordOnHowOneIs) {  // the last blow is seen after the healing, though one was full by then
  Pass(3000);
  EXPECT_FALSE(Heard(*ben, "FHP u1")) << "who was never struck needs none";
  servers.Of("u1").harmed = Game().TheWorld().clock.Now();
  Pass(1000);
  // Clearing twice parts two spans: FHP must come between 1 and 3 s after the harm and must not
  // come between 3 and 5 s. His health is full, so the time in harmed alone calls for it.
  ben->heard.clear();
  Pass(2000);
  EXPECT_TRUE(Heard(*ben, "FHP u1"));
  ben->heard.clear();
  Pass(2000);
  EXPECT_FALSE(Heard(*ben, "FHP u1"));
}

TEST_F(Fights, HealOnlyWhoIsHurtByThemselves) {
  Player& player = servers.Of("u1");
  The(0).Character()["hp"] = The(0).Character()["mHP"] = 10'000;
  The(0).busy = INT64_MAX;
  PutAt("u1", M::Vec2(The(0).info.pos) + M::Vec2(-2, 0));
  player.Mino().at("skill").at("ACTIVE").at("skillMap").as_object()["FIRST_AID"] = 0;
  player.Model("Preset")["skill"] = {{"A0", {{"id", "FIRST_AID"}, {"on", true}}}};
  const int mana = player.Mana();
  EXPECT_EQ(servers.Ask(*ben, "Mino.Auto", {true, 30}), "OK");
  Pass(2000);
  EXPECT_NE(LastBlow(*ben), "");
  EXPECT_EQ(player.Mana(), mana);
  // FIRST_AID gives 30, so 10 becomes at least 40; ordinary healing may add to it.
  player.Character()["hp"] = 10;
  Pass(2000);
  EXPECT_GE(player.Health(), 40);
}

TEST_F(Fights, StrikeBackOnlyIfTheyWantTo) {
  Monster& slime = The(0);
  PutAt("u1", M::Vec2(slime.info.pos) + M::Vec2(-1, 0));
  slime.Character()["hp"] = slime.Character()["mHP"] = 10'000;
  // The slime is set on him outright, and the fixture has turned CA off. Being struck for 3 s must
  // therefore bring no blow from him until Mino.CA turns it on.
  slime.aim = {.target = "u1", .skill = "BITE", .again = true};
  Pass(3000);
  EXPECT_EQ(LastBlow(*ben), "");
  EXPECT_EQ(servers.Ask(*ben, "Mino.CA", {true}), "OK");
  Pass(3000);
  EXPECT_NE(LastBlow(*ben), "");
  auto mia = servers.Join("u2");
  EXPECT_TRUE(servers.Of("u2").Model("LoadData").at("CA").as_bool()) << "who is new would fall without";
}

TEST_F(Fights, EndARunWithItsLastFoeOrWithThePlayer) {
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"FOREST_2"}), "NOT_FOUND_MAP") << "it is closed";
  Player& player = servers.Of("u1");
  // The lost run comes first, because clear must still be empty after it. A win adds the entry,
  // and FOREST_2 opens.
  for (const bool isWon : {false, true}) {
    ASSERT_EQ(servers.Ask(*ben, "Place.Move", {"LOCK", "", 0}), "OK");
    for (size_t i = 0; i < 3; ++i) {
      // To lose, he waits beside a foe whose next blow takes 999. To win, he names that harm for
      // his own blow and strikes; this needs less time.
      PutAt("u1", M::Vec2(The(i).info.pos) + M::Vec2(-2, 0));
      if (!isWon) Game().Hits(The(i).id, {"-999"});
      if (isWon) Game().Hits("u1", {"-999"});
      if (isWon) servers.Ask(*ben, "Mino.SetTarget", {The(i).id});
      Pass(isWon ? 1500 : 7000);
    }
    EXPECT_TRUE(Heard(*ben, isWon ? "LOCK_CLEAR" : "FAIL"));
    EXPECT_EQ(player.Model("LoadData").at("clear").as_array().size(), isWon);
    EXPECT_EQ(servers.Ask(*ben, "Place.Exit", {}), "OK");
  }
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"FOREST_2"}), "OK");
}
