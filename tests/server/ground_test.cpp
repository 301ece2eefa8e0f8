// Skills that are cast, work on their user, or lie on the ground.
#include "server/fights/ground.h"

#include <gtest/gtest.h>

#include <numbers>

#include "server/fights/monsters.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// Follows skills from the request through the cast to their effect, whether they lie on the
// ground, travel or work on their user. Tests ask by message, move the clock with Pass, and
// compare mana, health, position and heard records at chosen moments. The fixture teaches Ben four
// skills and puts him 3 units from the first slime, so reach and timing start out alike. Shapes
// are checked without a server, by calling IsStruck directly.
struct Ground : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  // Members are set up in the order of their declaration: Ben has to join before the player is
  // looked up, and the slime is found through the player's place.
  Monster& slime = *player.place->monsters[0];

  Ground() {
    json::object& skills = player.Mino().at("skill").at("ACTIVE").at("skillMap").as_object();
    for (const char* skill : {"FIRE", "WAVE", "HASTE", "FIRST_AID"}) skills[skill] = 0;
    player.Stand(M::Vec2(slime.info.pos) - M::Vec2(3, 0));
    slime.Stand(slime.info.pos);
  }
  void Pass(int64_t ms) {
    servers.game->Advance(ms);
    servers.Run();
  }
  int Mana() { return player.Mana(); }
};

}

TEST(Shapes, HoldWhoStandsInsideAndAtTheEdge) {
  // A circle includes its edge: 2 away is struck, 2.01 is not. A strip of size 3, 1 begins at the
  // user and runs 3 ahead, with half its width to either side, so 0.4 beside the middle is inside
  // and 0.6 outside, as is 0.1 behind. Turned by up, ahead lies along y.
  const ShapeData circle{.type = ShapeData::CIRCLE, .size = {2}}, strip{.type = ShapeData::RECT, .size = {3, 1}};
  constexpr float up = std::numbers::pi_v<float> / 2;
  struct {
    const ShapeData& shape;
    float angle;
    M::Vec2 there;
    bool isStruck;
  } rows[] = {{circle, 0, {1, 1}, true},      {circle, 0, {2, 0}, true},       {circle, 0, {2.01f, 0}, false},
              {strip, 0, {2.9f, 0.4f}, true}, {strip, 0, {3.1f, 0}, false},    {strip, 0, {1, 0.6f}, false},
              {strip, 0, {-0.1f, 0}, false},  {strip, up, {0.4f, 2.9f}, true}, {strip, up, {2, 0}, false}};
  for (auto& [shape, angle, there, isStruck] : rows)
    EXPECT_EQ(IsStruck(shape, {0, 0}, angle, there), isStruck) << there.x << " " << there.y << " at " << angle;
}

TEST_F(Ground, FireIsCastLiesThereAndStrikes) {
  servers.game->Hits("u1", {"-12"});
  const int mana = Mana(), health = slime.Health();
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkill", {"FIRE", 0}), "OK");
  EXPECT_TRUE(Heard(*ben, "CAST_SKILL u1"));
  // Beginning a cast costs nothing yet. The mana goes when the cast is done, so a broken one is
  // free.
  EXPECT_EQ(Mana(), mana);
  Pass(900);
  EXPECT_TRUE(Heard(*ben, "SKILL_S u1"));
  EXPECT_LT(Mana(), mana);
  const auto lies = [this] {
    for (auto& spot : player.place->spots)
      if (spot.key().starts_with("k")) return true;
    return false;
  };
  EXPECT_TRUE(lies());
  EXPECT_EQ(slime.Health(), health) << "it shows first";
  Pass(1400);
  EXPECT_EQ(slime.Health(), health - 12);
  Pass(1000);
  EXPECT_FALSE(lies());
  servers.Ask(*ben, "Mino.UseSkill", {"FIRE", 0});
  EXPECT_FALSE(player.busy > servers.game->TheWorld().clock.Now()) << "it cools";
}

TEST_F(Ground, AStepBreaksTheCastWithoutCost) {
  const int mana = Mana();
  servers.Ask(*ben, "Mino.UseSkill", {"FIRE", 0});
  Pass(300);
  const M::Vec2 here = player.At(0);
  servers.Ask(*ben, "Mino.M", ListOf(json::array{here.x, here.y, here.x - 3, here.y}));
  // Together with the 300 ms before, this is longer than the 900 ms within which an unbroken cast
  // is done. Mana may grow meanwhile, hence at least as much.
  Pass(700);
  EXPECT_FALSE(Heard(*ben, "SKILL_S u1"));
  EXPECT_GE(Mana(), mana);
}

TEST_F(Ground, AWalkEndsBeforeACastAndGoesOnDuringOthers) {
  const M::Vec2 here = player.At(0);
  const auto walk = ListOf(json::array{here.x, here.y, here.x - 6, here.y});
  const auto where = [this] { return player.At(servers.game->TheWorld().clock.Now()).x; };
  const float speed = player.Speed();
  servers.Ask(*ben, "Mino.M", walk);
  Pass(200);
  servers.Ask(*ben, "Mino.UseSkill", {"HASTE", 0});
  Pass(300);
  EXPECT_EQ(player.Speed(), speed + 1) << "or the server would throw back whoever comes too far";
  // The way has two parts, 200 ms at the old speed and 300 ms at the new one, which is higher by
  // 1. HASTE changes the pace without stopping the walk.
  EXPECT_NEAR(where(), here.x - 0.2f * speed - 0.3f * player.Speed(), 0.01f);
  servers.Ask(*ben, "Mino.UseSkill", {"FIRE", 0});
  EXPECT_TRUE(Heard(*ben, "DASH u1")) << "else the client walks on";
  const float there = where();
  Pass(900);
  EXPECT_EQ(where(), there);
  EXPECT_TRUE(Heard(*ben, "SKILL_S u1"));
  Pass(10'000);
  EXPECT_EQ(player.Speed(), speed);
}

TEST_F(Ground, EachSkillThatOneCanLearnHarmsOrHelps) {
  slime.Character()["hp"] = slime.Character()["mHP"] = 1'000'000;
  for (auto& row : servers.game->TheWorld().sheets.All<MinoSkillAssetData>()) {
    const auto skill = servers.game->TheWorld().sheets.Find<SkillAssetData>(row->key);
    if (row->category != "ACTIVE" || skill->type != "ACTIVE") continue;
    SCOPED_TRACE(row->key);
    player.Mino().at("skill").at("ACTIVE").at("skillMap").as_object()[row->key] = 0;
    // Gives each skill the same start. States are emptied as well, since one left over from the
    // last skill would pass for the work of this one.
    player.Character()["mp"] = 50;
    player.Character()["hp"] = 100;
    player.Stand(M::Vec2(slime.info.pos) - M::Vec2(1, 0));
    player.Character()["stateMap"] = json::object();
    const int health = slime.Health();
    if (skill->targetType == TARGET_TYPE::TARGET)
      servers.Ask(*ben, "Mino.UseSkillWithTarget", {row->key, slime.id});
    else
      servers.Ask(*ben, "Mino.UseSkill", {row->key, 0});
    for (int i = 0; i < 5; ++i) Pass(900);
    EXPECT_TRUE(slime.Health() < health || !player.Character().at("stateMap").as_object().empty());
    servers.Ask(*ben, "Mino.SetTarget", {"nobody"});
    Pass(3000);
  }
}

TEST_F(Ground, SkillsComeBetweenTheBlowsOfAFight) {
  slime.Character()["hp"] = slime.Character()["mHP"] = 10'000;
  player.Stand(M::Vec2(slime.info.pos) - M::Vec2(1, 0));
  servers.Ask(*ben, "Mino.SetTarget", {slime.id});
  // HASTE must come in the middle of a blow, as it has to wait for the end of it. Asking twice
  // must not disturb the fight.
  ASSERT_GT(player.busy, servers.game->TheWorld().clock.Now());
  for (int i = 0; i < 2; ++i) servers.Ask(*ben, "Mino.UseSkill", {"HASTE", 0});
  EXPECT_FALSE(Heard(*ben, "STATE u1"));
  Pass(600);
  EXPECT_TRUE(Heard(*ben, "STATE u1"));
  for (int i = 0; i < 2; ++i) servers.Ask(*ben, "Mino.UseSkillWithTarget", {"SLASH", slime.id});
  Pass(1000);
  const int health = slime.Health();
  Pass(3000);
  EXPECT_LT(slime.Health(), health) << "the fight goes on";
}

TEST_F(Ground, AnAutomaticFightUsesWhatIsLeftToIt) {
  slime.Character()["hp"] = slime.Character()["mHP"] = 10'000;
  // Off comes first, because heard keeps earlier records: after a round with skills on, their
  // absence could no longer be shown.
  for (const bool isOn : {false, true}) {
    player.Model("Preset")["skill"] = {{"A0", {{"id", "FIRE"}, {"on", isOn}}}, {"A1", {{"id", "HASTE"}, {"on", isOn}}}};
    servers.Ask(*ben, "Mino.Auto", {true, 20});
    Pass(5000);
    EXPECT_EQ(Heard(*ben, "SKILL_S u1"), isOn);
    EXPECT_EQ(Heard(*ben, "STATE u1"), isOn);
  }
  const M::Vec2 here = player.At(servers.game->TheWorld().clock.Now());
  servers.Ask(*ben, "Mino.M", ListOf(json::array{here.x, here.y, here.x - 6, here.y}));
  Pass(600);
  EXPECT_EQ(player.aim.target, "") << "who walks has something else in mind";
  const int health = slime.Health();
  Pass(9000);
  EXPECT_LT(slime.Health(), health) << "he comes back";
}

TEST_F(Ground, AWaveStrikesOnceWhomItPasses) {
  // Three harms lie ready though one should be used. A wave that struck twice would take 10 and
  // fail the last check.
  servers.game->Hits("u1", {"-5", "-5", "-5"});
  const int health = slime.Health();
  player.Stand(M::Vec2(slime.info.pos) - M::Vec2(6, 0));
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkill", {"WAVE", 0}), "OK");
  Pass(600);
  EXPECT_EQ(slime.Health(), health) << "it hasn't come so far";
  Pass(2000);
  EXPECT_EQ(slime.Health(), health - 5);
}

TEST_F(Ground, SomeWorkOnTheirUser) {
  player.Character()["hp"] = 50;
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkill", {"HASTE", 0}), "OK");
  EXPECT_TRUE(Heard(*ben, "STATE u1"));
  EXPECT_TRUE(player.Has("SWIFT", servers.game->TheWorld().clock.Now()));
  EXPECT_TRUE(Heard(*ben, "AE u1")) << "or others would see them lag behind";
  // No time passes between setting 50 and reading 80, so the difference of 30 is the skill's own,
  // without ordinary healing.
  EXPECT_EQ(servers.Ask(*ben, "Mino.UseSkill", {"FIRST_AID", 0}), "OK");
  EXPECT_EQ(player.Health(), 80);
  EXPECT_EQ(servers.Refused(*ben, "Mino.UseSkill", {"METEOR", 0}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Refused(*ben, "Mino.UseSkill", {"HASTE", "up"}), "WRONG_ARGUMENT");
}
