/*
 * Checks that a player's state and the calls that bring it to the screen change together, and how
 * goods are paid, given and taken back. The tests start with one player who has joined, and a
 * Changes that writes to that player's state and puts its calls into `answer`. Pay and Give work
 * through the same Changes, so what they do can be read from the state, the calls or the records.
 */
#include "server/changes.h"

#include <gtest/gtest.h>

#include "server/economy/goods.h"
#include "server/players/undo.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Changed : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  World& world = servers.game->TheWorld();
  Player& player = servers.Of("u1");
  Answer answer;
  Changes changes{world, player, answer};

  // Reading empties the list, so the next look shows only what came since.
  std::string Calls() {
    std::string all;
    for (auto& call : answer.calls) all += json::serialize(call.at("args")) + "\n";
    answer.calls.clear();
    return all;
  }
};

}

TEST_F(Changed, TheStateAndTheScreenAlike) {
  changes.Field("Preset", "si", 2);
  changes.Entry("InventoryData", "data", "WOOD", 7);
  changes.Entry("InventoryData", "data", "HERB", 2);
  // Three neighbouring entries of one field go out as one call. WOOD keeps its first place in it,
  // but its 7 gives way to the mark for a removed key.
  changes.Entry("InventoryData", "data", "WOOD", nullptr);
  changes.At("QuestSetData", "mainList", 0, {{"key", "MQ_200"}});
  EXPECT_EQ(player.Mino().at("preset").at("si"), 2);
  EXPECT_FALSE(changes.player.Model("InventoryData").at("data").as_object().contains("WOOD"));
  EXPECT_EQ(Calls(), R"(["Preset","si",2]
["InventoryData","data",{"WOOD":{"@N":""},"HERB":2}]
["QuestSetData","mainList",0,{"key":"MQ_200"}]
)");
}

TEST_F(Changed, ListsKeepTheirOrder) {
  for (const char* key : {"A", "B", "C"}) changes.Entry("LoadData", "kill", key, 1);
  changes.Field("Preset", "si", 1);
  // The Field in between keeps this removal out of the first call: A, B and C make one, si the
  // second, this the third. Filling the gap with the last entry would put C before B.
  changes.Entry("LoadData", "kill", "A", nullptr);
  EXPECT_EQ(json::serialize(changes.player.Model("LoadData").at("kill")), R"({"B":1,"C":1})");
  EXPECT_EQ(answer.calls.size(), 3u) << "only neighbours go together";
}

TEST_F(Changed, CostsAreTakenWholeOrNotAtAll) {
  const auto refusal = [&](const Goods& costs) -> std::string {
    try {
      return Pay(world, changes, costs), "";
    } catch (const Refusal& refused) { return refused.code; }
  };
  const json::object before = player.state;
  EXPECT_EQ(refusal({{"GOLD", 10}, {"WOOD", 6}}), "NOT_ENOUGH_ITEM");
  EXPECT_EQ(refusal({{"WOOD", 3}, {"WOOD", 3}}), "NOT_ENOUGH_ITEM") << "twice three is six";
  // More than 32 bits hold: cut down to an int, the price would turn negative and seem affordable.
  // The wood alone could be paid, so it must not be gone when the cash is refused.
  EXPECT_EQ(refusal({{"WOOD", 1}, {"CASH", 3'000'000'000}}), "NOT_ENOUGH_PROPERTY");
  EXPECT_EQ(player.state, before);
  EXPECT_EQ(refusal({{"GOLD", 10}, {"WOOD", 5}}), "");
  EXPECT_EQ(CountOf(player, "GOLD"), 990);
  EXPECT_EQ(CountOf(player, "WOOD"), 0);
}

TEST_F(Changed, RewardsStackStandAloneAndRaise) {
  Give(world, changes, {{"MILE", 5}, {"HERB", 2}, {"SWORD_1", 2}, {"ADD_EXP", 100}});
  EXPECT_EQ(CountOf(player, "MILE"), 5);
  EXPECT_EQ(CountOf(player, "HERB"), 2);
  const auto& things = changes.player.Model("InventoryData").at("changeableItemDic").as_object();
  // One sword was there before; the two new ones don't stack but get ids of their own, up to i3.
  ASSERT_EQ(things.size(), 3u);
  EXPECT_EQ(things.at("i3").at("key"), "SWORD_1");
  EXPECT_EQ(player.Level(), 2);
  EXPECT_EQ(player.Character().at("hp"), player.Character().at("mHP"));
  ASSERT_EQ(answer.records.size(), 3u);
  EXPECT_EQ(answer.records[0].at("type"), "LEVEL_UP");
}

TEST_F(Changed, ACharmWorksFromItsFirstDayOn) {
  for (int i = 0; i < 2; ++i) Give(world, changes, {{"CHARM_1", 1}});
  EXPECT_EQ(changes.player.Model("LoadData").at("charm"), json::array{"CHARM_1"});
}

TEST_F(Changed, ARefusalTakesBackEachSingleThing) {
  const json::object before = player.state;
  Undo undo(player);
  EXPECT_FALSE(undo.HasChanged());
  Give(world, changes, {{"SWORD_1", 1}});
  changes.Entry("InventoryData", "changeableItemDic", "i1", nullptr);
  EXPECT_TRUE(undo.HasChanged());
  undo.TakeBack();
  EXPECT_EQ(player.state, before);
}

TEST_F(Changed, ForSomebodyElseItGoesOutByItself) {
  const size_t heard = ben->heard.size();
  Changes(world, player).Field("PropertyData", "gold", 5);
  servers.Run();
  ASSERT_EQ(ben->heard.size(), heard + 1);
  EXPECT_EQ(ben->heard.back().at("b").at("invoke").at(0).at("args"), (json::array{"PropertyData", "gold", 5}));
  ben.reset();
  servers.Run();
  Changes(world, player).Field("PropertyData", "gold", 6);  // away: the next first push tells it
  EXPECT_EQ(CountOf(player, "GOLD"), 6);
}
