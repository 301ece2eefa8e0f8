#include <gtest/gtest.h>

#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_world.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/monsters.h"
#include "server/happened.h"
#include "server/run.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Tasks : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  World& world = servers.game->TheWorld();

  Player& Ben() { return servers.Of("u1"); }
  void Happen(std::string_view word, const std::string& key, int count) {
    Changes changes(world, Ben());
    Happened(world, changes, word, {{"KEY", key}}, count);
  }
  void Wait(int64_t ms) {
    servers.game->Advance(ms);
    ben = servers.Join("u1");  // whoever is silent for so long is gone
  }
  int64_t Own(const std::string& key) { return CountOf(Ben(), key); }
  int Counted(const std::string& key, int MissionValueData::* field = &MissionValueData::value) {
    return MissionOf(world, Ben(), *world.sheets.Find<MissionAssetData>(key)).*field;
  }
  std::string Ask(std::string_view address, json::array arguments) {
    return servers.Ask(*ben, address, std::move(arguments));
  }
  std::string Refused(std::string_view address, json::array arguments) {
    return servers.Refused(*ben, address, std::move(arguments));
  }
};

}

TEST_F(Tasks, AreGivenPaidAndGivenAgainAfterARest) {
  EXPECT_EQ(Refused("Quest.RewardSubQuest", {"REGION"}), "NOT_FOUND_DATA");
  EXPECT_EQ(Refused("Quest.AcceptSubQuest", {"REGION", 99}), "NOT_FOUND_DATA");
  EXPECT_EQ(Refused("Quest.AcceptSubQuest", {"MAIN", 200}), "NOT_FOUND_DATA");
  EXPECT_EQ(Ask("Quest.AcceptSubQuest", {"REGION", 1}), "OK");
  EXPECT_EQ(Refused("Quest.AcceptSubQuest", {"REGION", 1}), "NOT_READY");
  EXPECT_EQ(Refused("Quest.RewardSubQuest", {"REGION"}), "NOT_READY");
  Happen("F_KILL", "SLIME", 5);
  const int64_t wood = Own("WOOD");
  EXPECT_EQ(Ask("Quest.RewardSubQuest", {"REGION"}), "OK");
  EXPECT_EQ(Own("WOOD"), wood + 5);
  EXPECT_TRUE(Heard(*ben, "ADD_ITEM"));
  EXPECT_EQ(Refused("Quest.RewardSubQuest", {"REGION"}), "NOT_FOUND_DATA");
  EXPECT_EQ(Refused("Quest.AcceptSubQuest", {"REGION", 1}), "NOT_READY");
  Wait(10 * M::Calendar::MINUTE);
  EXPECT_EQ(Ask("Quest.AcceptSubQuest", {"REGION", 1}), "OK");
  EXPECT_EQ(Ask("Quest.CancelSubQuest", {"REGION"}), "OK");
  EXPECT_EQ(Refused("Quest.CancelSubQuest", {"REGION"}), "NOT_FOUND_DATA");
}

TEST_F(Tasks, ComeBesideTheStoryAsOftenAsTheDayAllows) {
  EXPECT_EQ(Refused("Quest.ResetSideQuest", {}), "NOT_FOUND_DATA");
  const int64_t gold = Own("GOLD");
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(Ask("Quest.AcceptSideQuest", {}), "OK");
    EXPECT_EQ(Refused("Quest.AcceptSideQuest", {}), "NOT_READY");
    EXPECT_EQ(Refused("Quest.RewardSideQuest", {}), "NOT_READY");
    Happen("F_KILL", "SLIME", 10);
    Happen("LOOT", "TREE", 5);
    servers.Of("u1").Model("InventoryData")["data"] = {{"HERB", 3}, {"WOOD", 5}};
    for (auto& [thing, count] : {std::pair("HERB", 3), std::pair("WOOD", 5)})  // one of them may be asked for
      servers.Ask(*ben, "Item.Offer", {{{thing, count}}, json::array()});
    EXPECT_EQ(Ask("Quest.RewardSideQuest", {}), "OK");
  }
  EXPECT_EQ(Own("GOLD"), gold + 500);
  EXPECT_TRUE(Heard(*ben, "REWARD_START") && Heard(*ben, "REWARD_END"));
  EXPECT_EQ(Refused("Quest.AcceptSideQuest", {}), "OUT_OF_LIMIT");
  Wait(M::Calendar::DAY);
  EXPECT_EQ(Ask("Quest.AcceptSideQuest", {}), "OK");
  const auto task = [&] { return Ben().Model("QuestSetData").at("side").at("key"); };
  const json::value before = task();
  EXPECT_EQ(Ask("Quest.ResetSideQuest", {}), "OK");
  EXPECT_EQ(Own("GOLD"), gold + 500) << "the first is free";
  EXPECT_NE(task(), before) << "another one";
  EXPECT_EQ(Ask("Quest.ResetSideQuest", {}), "OK");
  EXPECT_EQ(Own("GOLD"), gold + 400);
}

TEST_F(Tasks, CountOnBesideADamagedRecord) {
  Happen("F_KILL", "SLIME", 2);
  json::object& records = Ben().Model("MissionSetData").at("missionDataMap").at("0").at("dataMap").as_object();
  records.at("PASS_HUNT").at("value") = "?";
  Happen("F_KILL", "SLIME", 1);
  EXPECT_EQ(Counted("PASS_HUNT"), 1);
}

TEST_F(Tasks, CountEachDayOnce) {
  EXPECT_EQ(Counted("PASS_DAYS"), 1);
  ben = servers.Join("u1");
  EXPECT_EQ(Counted("PASS_DAYS"), 1);
  Wait(M::Calendar::DAY);
  EXPECT_EQ(Counted("PASS_DAYS"), 2);
  Wait(M::Calendar::DAY - M::Calendar::MINUTE);
  servers.game->Advance(M::Calendar::MINUTE);
  EXPECT_EQ(Counted("PASS_DAYS"), 3) << "also who plays past midnight";
  const int64_t gold = Own("GOLD");
  EXPECT_EQ(Ask("Mission.GetRewardAllStep", {"PASS_DAYS"}), "OK");
  EXPECT_EQ(Own("GOLD"), gold + 50);
  Happen("F_KILL", "SLIME", 30);
  EXPECT_EQ(Refused("Mission.GetRewardAllStep", {"PASS_HUNT"}), "NOT_READY") << "not bought";
  Changes(world, Ben()).Entry("ShopData", "history", "PASS_HUNT", {{"type", "ALL"}, {"value", 1}});
  EXPECT_EQ(Ask("Mission.GetRewardAllStep", {"PASS_HUNT"}), "OK");
  EXPECT_EQ(Counted("PASS_HUNT", &MissionValueData::loop), 1);
  EXPECT_EQ(Counted("PASS_HUNT", &MissionValueData::value), 0);
}

TEST_F(Tasks, TakeTheTimeOfTheirPlace) {
  EXPECT_EQ(Refused("Place.Move", {"TIME_CAVE_1"}), "NOT_ENOUGH_TIME");
  Changes(world, Ben()).Entry("LoadData", "time", "CAVE", M::Calendar::MINUTE);
  EXPECT_EQ(Ask("Place.Move", {"TIME_CAVE_1"}), "OK");
  servers.game->Advance(20'000);
  EXPECT_EQ(Ask("Place.Move", {"SINGLE", "SINGLE_GROVE", 0}), "OK");
  EXPECT_EQ(Ben().Get(&LoadData::time, "CAVE"), 40'000);
  EXPECT_EQ(Refused("Place.Move", {"SINGLE", "ISLAND", 0}), "NOT_FOUND_MAP");
  EXPECT_EQ(Ask("Place.Move", {"TIME_CAVE_1"}), "OK");
  servers.game->Advance(40'000);
  EXPECT_EQ(Ben().place->map->key, "VILLIGE") << "the time is over";
  EXPECT_EQ(Ben().Get(&LoadData::time, "CAVE"), 0);

  Changes(world, Ben()).Entry("LoadData", "time", "CAVE", M::Calendar::MINUTE);
  Changes(world, Ben()).Entry("InventoryData", "data", "STONE_TIME_N_CAVE", 1);
  EXPECT_EQ(Ask("Place.Move", {"TIME_CAVE_1"}), "OK");
  servers.game->Advance(50'000);
  EXPECT_EQ(Ask("Item.Use", {"STONE_TIME_N_CAVE", 1}), "OK");
  EXPECT_EQ(Ben().Get(&LoadData::time, "CAVE"), 10'000 + 10 * M::Calendar::MINUTE);
  servers.game->Advance(11'000);
  EXPECT_EQ(Ben().place->map->key, "TIME_CAVE_1") << "a stone prolongs the stay";
  for (int i = 0; i < 2; ++i) {
    servers.game->Advance(5 * M::Calendar::MINUTE);
    Ask("Game.ProgressTutorial", {});
  }
  EXPECT_EQ(Ben().place->map->key, "VILLIGE");
  EXPECT_EQ(Ask("Place.Move", {"REEF"}), "OK");
}

TEST_F(Tasks, BringNoFoeBackSoonerWhoeverLeavesACaveAndReturns) {
  Changes(world, Ben()).Entry("LoadData", "time", "CAVE", M::Calendar::MINUTE);
  EXPECT_EQ(Ask("Place.Move", {"TIME_CAVE_1"}), "OK");
  const Monster& wolf = *Ben().place->monsters[0];
  Ben().Stand(M::Vec2(wolf.info.pos) + M::Vec2(1, 0));
  servers.game->Hits("u1", {"-9999"});
  EXPECT_EQ(Ask("Mino.SetTarget", {json::value(wolf.id)}), "OK");
  EXPECT_TRUE(wolf.IsDead());
  for (const bool isBack : {false, true}) {
    EXPECT_EQ(Ask("Place.Exit", {}), "OK");
    EXPECT_EQ(Ask("Place.Move", {"TIME_CAVE_1"}), "OK");
    EXPECT_EQ(Ben().place->monsters[0]->IsDead(), !isBack);
    servers.game->Advance(20'000);
  }
  EXPECT_EQ(Refused("Place.Move", {"TIME_CAVE_1"}), "ALREADY_IN_MAP");
  EXPECT_EQ(Ask("Place.Exit", {}), "OK");
  EXPECT_EQ(Ben().Get(&LoadData::time, "CAVE"), 20'000) << "what was outside costs nothing";
}

TEST_F(Tasks, OpenPrivatePlacesAsOftenAsTheDayAllows) {
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(Ask("Place.Move", {"LOCK", "", 0}), "OK");
    EXPECT_EQ(Ask("Place.Exit", {}), "OK");
  }
  EXPECT_EQ(Refused("Place.Move", {"LOCK", "", 0}), "OUT_OF_LIMIT");
  EXPECT_EQ(Ask("Place.Move", {"LOCK_GLADE"}), "OK") << "on foot";
  Wait(M::Calendar::DAY);  // elsewhere again
  EXPECT_EQ(Ask("Place.Move", {"LOCK", "", 0}), "OK");
}

TEST_F(Tasks, PayForEachRaidUntilItsLastStep) {
  const int64_t gold = Own("GOLD"), crystals = Own("CASH");
  for (int won = 1; won <= 3; ++won) {
    EXPECT_EQ(Ask("Place.Move", {"INSTANT", "RAID", 0}), "OK");
    Changes changes(world, Ben());
    EndRun(world, changes, true);
    EXPECT_EQ(Counted("ME_RAID"), won);
    EXPECT_EQ(Ask("Place.Exit", {}), "OK");
  }
  EXPECT_EQ(Own("GOLD"), gold + 200);
  EXPECT_EQ(Own("CASH"), crystals + 5);
}

TEST_F(Tasks, PayStepByStepAndAddUpToPoints) {
  EXPECT_EQ(Refused("Mission.GetReward", {"NOBODY"}), "NOT_FOUND_DATA");
  EXPECT_EQ(Refused("Mission.GetReward", {"D_KILL"}), "NOT_READY");
  Happen("F_KILL", "SLIME", 3);
  const int64_t gold = Own("GOLD");
  EXPECT_EQ(Ask("Mission.GetReward", {"D_KILL"}), "OK");
  EXPECT_EQ(Own("GOLD"), gold + 30);
  EXPECT_EQ(Counted("D_POINT"), 20);
  EXPECT_EQ(Refused("Mission.GetReward", {"D_KILL"}), "NOT_READY");
  EXPECT_EQ(Refused("Mission.GetRewards", ListOf(json::array{"D_POINT", "D_KILL"})), "NOT_READY") << "all or nothing";
  EXPECT_EQ(Ask("Mission.GetRewardAllStep", {"D_POINT"}), "OK");
  EXPECT_EQ(Counted("D_POINT", &MissionValueData::reward), 1);
  Wait(M::Calendar::DAY);
  EXPECT_EQ(Counted("D_POINT"), 0);
}
