// The exchange: who may sell what, who may buy it, and what becomes of it.
#include <gtest/gtest.h>

#include <filesystem>

#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Exchange : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1"), ann = servers.Join("u2");
  World& world = servers.game->TheWorld();

  std::string Id(const std::string& user = "u1") { return std::string(servers.Of(user).trades.begin()->key()); }
  int64_t Gold(const std::string& user) { return CountOf(servers.Of(user), "GOLD"); }
  void Together(int64_t ms) {
    world.clock.Advance(ms);
    ben = servers.Join("u1"), ann = servers.Join("u2");
  }
};

}

TEST_F(Exchange, WoodFindsABuyerAndItsSellerTheGold) {
  EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"WOOD", "", 3, 20}), "OK");
  EXPECT_EQ(CountOf(servers.Of("u1"), "WOOD"), 2);
  EXPECT_EQ(servers.Refused(*ben, "Trade.Buy", {Id()}), "CAN_NOT_BUY_REGISTER");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Calculate", {Id()}), "NOT_FOUND_TRADE") << "nobody has paid";
  EXPECT_EQ(servers.Ask(*ann, "Trade.Buy", {Id()}), "OK");
  EXPECT_EQ(CountOf(servers.Of("u2"), "WOOD"), 8);
  EXPECT_EQ(Gold("u2"), 980);
  EXPECT_EQ(servers.Refused(*ann, "Trade.Buy", {Id()}), "NOT_FOUND_TRADE") << "once";
  EXPECT_EQ(servers.Refused(*ben, "Trade.Cancel", {Id()}), "NOT_FOUND_TRADE") << "too late";
  EXPECT_EQ(servers.Ask(*ben, "Trade.Calculate", {Id()}), "OK");
  EXPECT_EQ(Gold("u1"), 1018) << "nine tenths";
  EXPECT_TRUE(servers.Of("u1").trades.empty());
  EXPECT_EQ(servers.Of("u1").tradeLog.size(), 1u);
}

TEST_F(Exchange, TakesOnlyWhatMayBeSold) {
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"SWORD_1", "i1", 1, 100}), "NOT_TRADE_ITEM") << "worn";
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 9, 100}), "NOT_ENOUGH_ITEM");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 1, 9}), "NOT_TRADE_ITEM");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"GOLD", "", 1, 10}), "NOT_TRADE_ITEM");
  for (int i = 0; i < 5; ++i) EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"WOOD", "", 1, 10}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 1, 10}), "TRADE_MAX_OVER");
}

TEST_F(Exchange, ASwordComesBackAfterThreeDays) {
  {
    Changes changes(world, servers.Of("u1"));
    Give(world, changes, {{"SWORD_1", 1}});
  }
  EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"SWORD_1", "i2", 1, 500}), "OK");
  EXPECT_FALSE(servers.Of("u1").Model("InventoryData").at("changeableItemDic").as_object().contains("i2"));
  EXPECT_EQ(servers.Refused(*ben, "Trade.Return", {Id()}), "NOT_FOUND_TRADE");
  Together(3 * M::Calendar::DAY);
  EXPECT_EQ(servers.Refused(*ann, "Trade.Buy", {Id()}), "NOT_FOUND_TRADE");
  EXPECT_EQ(servers.Ask(*ben, "Trade.Return", {Id()}), "OK");
  EXPECT_EQ(servers.Of("u1").Model("InventoryData").at("changeableItemDic").as_object().size(), 2u);
}

TEST_F(Exchange, IsAsItWasAfterANewStart) {
  const auto file = std::filesystem::temp_directory_path() / ("honeytide-trade-" + std::to_string(getpid()) + ".json");
  {
    Servers kept(file.string());
    auto seller = kept.Join("u1");
    {
      Changes changes(kept.game->TheWorld(), kept.Of("u1"));
      Give(kept.game->TheWorld(), changes, {{"SWORD_1", 1}});
      kept.Of("u1").Model("InventoryData").at("changeableItemDic").at("i2").as_object()["lv"] = 4;
    }
    EXPECT_EQ(kept.Ask(*seller, "Trade.Sell", {"SWORD_1", "i2", 1, 500}), "OK");
    seller.reset();
    kept.Start();
    seller = kept.Join("u1");
    auto buyer = kept.Join("u2");
    const std::string id(kept.Of("u1").trades.begin()->key());
    EXPECT_EQ(kept.Ask(*buyer, "Trade.Buy", {id}), "OK");
    const json::object& things = kept.Of("u2").Model("InventoryData").at("changeableItemDic").as_object();
    EXPECT_TRUE(std::ranges::any_of(things, [](auto& thing) { return thing.value().at("lv") == 4; }));
    EXPECT_EQ(kept.Ask(*seller, "Trade.Calculate", {id}), "OK");
  }
  std::filesystem::remove(file);
}
