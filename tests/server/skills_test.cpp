/*
 * Asks the server to learn, place and raise skills, to buy stat points and potions and to undo
 * deaths, and compares the answers and what then stands in the player's models. Each test has
 * servers of its own and one joined visitor. Requests go out through him, while the tests also
 * write the same player's models directly to set up a case. Later requests often lean on what
 * earlier ones left, so their order within a test matters.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "tests/server/servers.h"

using namespace server;

namespace {

struct Skills : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Player& player = servers.Of("u1");

  std::string Ask(std::string_view address, json::array arguments) {
    return servers.Ask(*ben, address, std::move(arguments));
  }
  void Own(const std::string& thing, int count) { player.Model("InventoryData").at("data").as_object()[thing] = count; }
  // Gives each button's name, its skill and whether it is on, in the order the JSON object keeps
  // them: SLASH switched off on A1 reads `A1 SLASH `.
  std::string Buttons(std::string_view set = "skill") {
    std::string all;
    for (auto& button : player.Model("Preset").at(set).as_object())
      all += std::string(button.key()) + " " + std::string(button.value().at("id").as_string()) +
             (button.value().at("on").as_bool() ? " on " : " ");
    return all;
  }
  int64_t Gold() { return player.Model("PropertyData").at("gold").to_number<int64_t>(); }
};

}

TEST_F(Skills, RefuseWhatMakesNoSense) {
  player.Model("MinoData").at("skill").as_object()["ACTIVE"] = {{"id", "ACTIVE"}, {"skillMap", {{"SLASH", 0}}}};
  // The rows run against the same player, one after another, so a refusal that changed anything
  // could spoil those below it. A3 is a button that may be named but holds nothing; A4 is no
  // button at all.
  struct {
    const char* address;
    json::array arguments;
    const char* code;
  } rows[] = {
      {"Mino.RegistSkill", {"FIRE", 0, "A1"}, "NOT_FOUND_DATA"},
      {"Mino.RegistSkill", {"SLASH", 3, "A1"}, "WRONG_ARGUMENT"},
      {"Mino.RegistSkill", {"SLASH", 0, "A4"}, "WRONG_ARGUMENT"},
      {"Mino.UnregistSkill", {1, "A0"}, "NOT_FOUND_DATA"},
      {"Mino.SetSkillOn", {"A3", true}, "NOT_FOUND_DATA"},
      {"Mino.SetSkillIndex", {3}, "WRONG_ARGUMENT"},
      {"Mino.LearnSkill", {"PASSIVE", "FIRE", 0, json::array{0}}, "NOT_FOUND_DATA"},
      {"Mino.LearnSkill", {"ACTIVE", "FIRE", 1, json::array{0, 0}}, "WRONG_ARGUMENT"},
      {"Mino.LearnSkill", {"ACTIVE", "FIRE", 0, json::array()}, "WRONG_ARGUMENT"},
      {"Mino.LearnSkill", {"ACTIVE", "FIRE", 0, json::array{1}}, "WRONG_ARGUMENT"},
      {"Mino.LearnSkill", {"ACTIVE", "WAVE", 0, json::array{0}}, "NOT_ENOUGH_ITEM"},
      {"Mino.LearnSkill", {"ACTIVE", "SLASH_2", 0, json::array{0}}, "NOT_READY"},
      {"Mino.StatUp", {"LUCK", 1}, "WRONG_ARGUMENT"},
      {"Mino.StatUp", {"STR", 0}, "WRONG_ARGUMENT"},
      {"Mino.StatUp", {"STR", 101}, "WRONG_ARGUMENT"},
      {"Mino.StatReset", json::array(), "NOT_ENOUGH_STAT_RESET_GRADE"},
      {"Mino.EffectUp", {"P_X"}, "NOT_FOUND_DATA"},
      {"Mino.EffectUp", {"P_HP"}, "NOT_ENOUGH_ITEM"},
      {"Mino.Restore", {"GOLD", "1"}, "NOT_FOUND_DATA"},
      {"Mino.SetCustomData", {{{"WINGS", 1}}}, "WRONG_ARGUMENT"},
  };
  for (auto& [address, arguments, code] : rows)
    EXPECT_EQ(servers.Refused(*ben, address, arguments), code) << address << json::serialize(arguments);
}

TEST_F(Skills, LieOnButtonsOnceInASet) {
  player.Mino().at("skill").at("ACTIVE").at("skillMap").as_object()["FIRE"] = 0;
  EXPECT_EQ(Ask("Mino.RegistSkill", {"FIRE", 0, "A2"}), "OK");
  // SLASH lay on A0 from the start. Putting it on A1 takes it off there, which is why A0 is
  // missing below.
  EXPECT_EQ(Ask("Mino.RegistSkill", {"SLASH", 0, "A1"}), "OK");
  EXPECT_EQ(Buttons(), "A2 FIRE on A1 SLASH on ");
  EXPECT_EQ(Ask("Mino.SetSkillOn", {"A1", false}), "OK");
  EXPECT_EQ(Ask("Mino.UnregistSkill", {0, "A2"}), "OK");
  EXPECT_EQ(Buttons(), "A1 SLASH ");
  EXPECT_EQ(Ask("Mino.SetSkillIndex", {2}), "OK");
  EXPECT_EQ(player.Model("Preset").at("si"), 2);
}

TEST_F(Skills, AreLearnedRaisedAndEvolve) {
  Own("WOOD", 100);
  Own("STONE", 100);
  EXPECT_EQ(Ask("Mino.LearnSkill", {"ACTIVE", "FIRE", 0, json::array{0}}), "OK");
  EXPECT_EQ(player.Model("InventoryData").at("data").at("WOOD"), 97);
  // 1 is the highest level of SLASH, as the refusal of 2 shows, and SLASH_2 isn't open before it
  // is reached.
  EXPECT_EQ(Ask("Mino.LearnSkill", {"ACTIVE", "SLASH", 1, json::array{0}}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Mino.LearnSkill", {"ACTIVE", "SLASH", 2, json::array{0}}), "ALREADY_MAX_LEVEL");
  // A second set with SLASH switched off shows that evolving swaps the skill in both sets and
  // leaves the switch as it was. The map keeps SLASH beside SLASH_2.
  player.Model("Preset").at("skill1").as_object()["A3"] = {{"id", "SLASH"}, {"on", false}};
  EXPECT_EQ(Ask("Mino.LearnSkill", {"ACTIVE", "SLASH_2", 0, json::array{1}}), "OK");
  EXPECT_EQ(player.Model("InventoryData").at("data").at("STONE"), 95);
  EXPECT_EQ(Buttons(), "A0 SLASH_2 on ");
  EXPECT_EQ(Buttons("skill1"), "A3 SLASH_2 ");
  EXPECT_EQ(json::serialize(player.Mino().at("skill").at("ACTIVE").at("skillMap")),
            R"({"SLASH":1,"FIRE":0,"SLASH_2":0})");
  EXPECT_EQ(Ask("Mino.LearnSkill", {"PASSIVE", "TOUGH", 0, json::array()}), "OK") << "the first of its category";
}

TEST_F(Skills, PointsCostGoldAndMayFail) {
  // Three tries: the first succeeds despite 0.9, the second fails with 0.9, the third succeeds
  // with 0.1. That makes two points, but the failed try costs its 100 gold as well: 1000 - 300 =
  // 700.
  servers.game->TheWorld().luck.NextDraws({0.9, 0.9, 0.1});  // the very first one is sure
  EXPECT_EQ(Ask("Mino.StatUp", {"STR", 3}), "OK");
  EXPECT_EQ(ben->Answer("Mino.StatUp")->at("data"), 2);
  EXPECT_EQ(player.Mino().at("STR"), 2);
  EXPECT_EQ(Gold(), 700);
  // 150 gold pay for one try of the ten asked for. The request still succeeds, says in `ext` what
  // stopped it and leaves 50, too little for the next.
  player.Model("PropertyData")["gold"] = 150;
  EXPECT_EQ(Ask("Mino.StatUp", {"INT", 10}), "OK");
  EXPECT_EQ(ben->Answer("Mino.StatUp")->at("ext"), (json::object{{"STOP", "GOLD"}}));
  EXPECT_EQ(Gold(), 50);
  EXPECT_EQ(servers.Refused(*ben, "Mino.StatUp", {"INT", 1}), "NOT_ENOUGH_PROPERTY");

  player.Mino()["CON"] = 400;
  player.Mino()["INT"] = 300;
  // Enough for one try, so the refusal comes from CON being full and not from the purse.
  player.Model("PropertyData")["gold"] = 100;
  EXPECT_EQ(servers.Refused(*ben, "Mino.StatUp", {"CON", 1}), "ALREADY_STAT_MAX");
  EXPECT_EQ(Ask("Mino.StatReset", json::array()), "OK");
  EXPECT_EQ(player.Mino().at("CON"), 0);
  EXPECT_EQ(player.Model("InventoryData").at("data").at("STONE_R"), 1);
}

TEST_F(Skills, PotionsGrowUntilTheirPricesEnd) {
  const auto prices =
      servers.game->TheWorld().sheets.Share<M::Dict<std::string, M::List<int>>>("EFFECT_COST").At("P_HP");
  // The sum starts at 5, so five more than all the prices together: with prices of 2 and 3 that is
  // 10, and 5 are left after two raises.
  Own("HERB", std::accumulate(prices.begin(), prices.end(), 5));
  for (size_t i = 0; i < prices.size(); ++i) EXPECT_EQ(Ask("Mino.EffectUp", {"P_HP"}), "OK");
  EXPECT_EQ(player.Model("InventoryData").at("data").at("HERB"), 5);
  EXPECT_EQ(servers.Refused(*ben, "Mino.EffectUp", {"P_HP"}), "ALREADY_MAX_LEVEL");
}

TEST_F(Skills, GiveBackWhatADeathTook) {
  player.Model("LoadData")["dead"] = {{"1", {{"from", "WOLF"}, {"exp", 7}}}, {"2", {{"from", "WOLF"}, {"exp", 8}}}};
  player.Model("MissionSetData").at("missionDataMap").at("0").at("dataMap").as_object()["D_DEAD_RESTORE"] = {
      {"value", 3}, {"id", "20251231"}};  // all of yesterday's
  // For 100 gold, 3 of the lost 7 come back; crystals bring all 8 of the other death, so 3 + 8 =
  // 11.
  EXPECT_EQ(Ask("Mino.Restore", {"GOLD", "1"}), "OK");
  EXPECT_EQ(player.Mino().at("exp"), 3);
  EXPECT_EQ(Gold(), 900);
  EXPECT_EQ(Ask("Mino.Restore", {"CASH", "2"}), "OK");
  EXPECT_EQ(player.Mino().at("exp"), 11);
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 100) << "free a few times a day";
  EXPECT_TRUE(player.Model("LoadData").at("dead").as_object().empty());
  // Death 2 was the first free one of the day; 3 and 4 use up the rest, and 5 costs five crystals.
  // Had yesterday's count of 3 still mattered, 2 would have cost something already.
  player.Model("LoadData")["dead"] = {{"3", {{"exp", 1}}}, {"4", {{"exp", 1}}}, {"5", {{"exp", 1}}}};
  for (auto death : {"3", "4", "5"}) EXPECT_EQ(Ask("Mino.Restore", {"CASH", death}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 95) << "the fourth of a day isn't";
}

TEST_F(Skills, LooksKeepWhatIsNotNamed) {
  EXPECT_EQ(Ask("Mino.SetCustomData", {{{"HAIR", 2}}}), "OK");
  EXPECT_EQ(json::serialize(player.Mino().at("customData")), R"({"HAIR":2})") << "the rest as everybody has it";
}
