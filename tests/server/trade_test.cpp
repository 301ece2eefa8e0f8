// The exchange: who may sell what, who may buy it, and what becomes of it.
#include <gtest/gtest.h>

#include <filesystem>

#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/economy/stalls.h"
#include "server/requests/trade.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Exchange : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1"), ann = servers.Join("u2");
  World& world = servers.game->TheWorld();

  // Needs at least one trade. The id is copied, so it stays good when the trade itself is gone.
  std::string Id(const std::string& user = "u1") { return std::string(servers.Of(user).trades.begin()->first); }
  int64_t Gold(const std::string& user) { return CountOf(servers.Of(user), "GOLD"); }
  // The lines don't last through a long silence, so both join again.
  void Together(int64_t ms) {
    world.clock.Advance(ms);
    ben = servers.Join("u1");
    ann = servers.Join("u2");
  }
};

}

TEST_F(Exchange, WoodFindsABuyerAndItsSellerTheGold) {
  // The price is for the lot: three WOOD for 20 in all take the buyer from 1000 to 980. The seller
  // gets nothing until Calculate, and then 20 less a tenth, which is 18.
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
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"SWORD_1", "i1", 1, 100}), "NOT_TRADE_ITEM") << "each has one";
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 9, 100}), "NOT_ENOUGH_ITEM");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 1, 9}), "NOT_TRADE_ITEM");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"GOLD", "", 1, 10}), "NOT_TRADE_ITEM");
  // Five offers of one piece use up the five WOOD as well, yet the sixth is refused for the number
  // of offers: that limit is looked at before the goods.
  for (int i = 0; i < 5; ++i) EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"WOOD", "", 1, 10}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"WOOD", "", 1, 10}), "TRADE_MAX_OVER");
}

TEST_F(Exchange, ANeighbourBuysBelowItsWorthAndNoMoreThanAFewPiecesADay) {
  servers.Of("u1").Model("InventoryData").at("data").as_object()["HERB"] = 50;
  // Makes an offer, lets the neighbour look and learns from Calculate whether it was paid. What
  // wasn't sold is cancelled, so no old offer is left for the next round.
  const auto isSold = [&](int count, int total) {
    EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"HERB", "", count, total}), "OK");
    const std::string id = servers.Of("u1").trades.Keys().back();
    TradeLikeANeighbour(world, servers.Of("u2"));
    const bool sold = servers.Ask(*ben, "Trade.Calculate", {id}) == "OK";
    if (!sold) EXPECT_EQ(servers.Ask(*ben, "Trade.Cancel", {id}), "OK");
    return sold;
  };
  // Nine gold each is too dear, eight isn't. After 15 pieces, six more would make 21 and are
  // refused even at five each, while five make 20 and pass.
  EXPECT_FALSE(isSold(10, 90)) << "dearer than four fifths";
  EXPECT_TRUE(isSold(15, 120));
  EXPECT_FALSE(isSold(6, 30)) << "enough for today";
  EXPECT_TRUE(isSold(5, 40));
  Together(M::Calendar::DAY);
  EXPECT_TRUE(isSold(6, 30));
}

// Whatever the house sells, or somebody makes of it, brings no more there than it cost.
TEST_F(Exchange, MakesNoGoldFromNothing) {
  const auto& sheets = world.sheets;
  M::Dict<std::string, double> cheapest{{"GOLD", 1}};
  // Keeps the lowest known cost in gold of one piece and tells whether it fell. 1e9 stands for a
  // thing there is no known way to get yet.
  const auto offer = [&](const std::string& key, double cost) {
    if (!cheapest.Has(key)) cheapest[key] = 1e9;
    double& known = cheapest[key];
    const bool isCheaper = cost < known;
    known = std::min(known, cost);
    return isCheaper;
  };
  for (auto& item : sheets.All<ItemAssetData>())
    if (item->trade && item->value > 0 && !IsSingle(world, item->key)) offer(item->key, item->value * 1.2);
  // A product of 100 gold that brings ten pieces makes 10 each; rewards of 0 are left out, as they
  // would divide by zero.
  for (auto& product : sheets.All<ShopAssetData>())
    for (auto& reward : product->rewards)
      if (product->cost.sub == "GOLD" && product->place != "MAP" && reward.value > 0)
        offer(reward.sub, static_cast<double>(product->cost.value) / static_cast<double>(reward.value));
  // Takes the cheapest of the goods that may fill each place, adds these up and divides by the
  // chance in percent, so that failed tries are paid for too: 30 gold of goods at 50 percent come
  // to 60.
  const auto priceOf = [&](const RecipeAssetData& recipe) {
    double sum = 0, chance = 0;
    for (size_t i = 0; i < recipe.goods.size(); ++i) {
      double least = 1e9;
      for (size_t j = 0; j < recipe.goods[i].size(); ++j) {
        const double* each = cheapest.Find(recipe.goods[i][j]);
        if (each) least = std::min(least, *each * recipe.count[i][j]);
      }
      sum += least;
      if (!recipe.percent.empty()) chance += recipe.percent[i][0];
    }
    return sum / (recipe.percent.empty() ? recipe.fixP : chance) * 100;
  };
  // A recipe may use what a later one makes, so the passes go on until one lowers nothing. `|=`
  // doesn't cut short, so a pass looks at every recipe even after a cheaper one was found.
  for (bool isCheaper = true; isCheaper;) {  // what is made goes into other things
    isCheaper = false;
    for (auto& recipe : sheets.All<RecipeAssetData>()) isCheaper |= offer(recipe->key, priceOf(*recipe));
  }
  int compared = 0;
  for (auto& item : sheets.All<ItemAssetData>())
    if (const double* cost = cheapest.Find(item->key); cost && item->value > 0) {
      EXPECT_LE(item->value * housePays / 100.0, *cost) << item->key;
      ++compared;
    }
  // Without this, sheets that gave nothing to compare would pass as well.
  EXPECT_GT(compared, 20);
}

TEST_F(Exchange, ASwordComesBackAfterThreeDays) {
  {
    Changes changes(world, servers.Of("u1"));
    Give(world, changes, {{"SWORD_4", 1}});
  }
  // The sword given is i2, beside the i1 that was there from the start. What is worn can't be
  // sold, so i1 has to be put on again first.
  EXPECT_EQ(servers.Ask(*ben, "Item.Equip", {"i2"}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Trade.Sell", {"SWORD_4", "i2", 1, 500}), "NOT_TRADE_ITEM") << "worn";
  EXPECT_EQ(servers.Ask(*ben, "Item.Equip", {"i1"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"SWORD_4", "i2", 1, 500}), "OK");
  EXPECT_FALSE(servers.Of("u1").Model("InventoryData").at("changeableItemDic").as_object().contains("i2"));
  EXPECT_EQ(servers.Refused(*ben, "Trade.Return", {Id()}), "NOT_FOUND_TRADE");
  // Before three days are over the seller can't take the sword back; afterwards nobody can buy it,
  // and he can.
  Together(3 * M::Calendar::DAY);
  EXPECT_EQ(servers.Refused(*ann, "Trade.Buy", {Id()}), "NOT_FOUND_TRADE");
  EXPECT_EQ(servers.Ask(*ben, "Trade.Return", {Id()}), "OK");
  EXPECT_EQ(servers.Of("u1").Model("InventoryData").at("changeableItemDic").as_object().size(), 2u);
}

TEST_F(Exchange, IsAsItWasAfterANewStart) {
  // The process id in the name keeps test runs side by side from sharing a file.
  const auto file = std::filesystem::temp_directory_path() / ("honeytide-trade-" + std::to_string(getpid()) + ".json");
  {
    Servers kept(file.string());
    auto seller = kept.Join("u1");
    {
      Changes changes(kept.game->TheWorld(), kept.Of("u1"));
      Give(kept.game->TheWorld(), changes, {{"SWORD_4", 1}});
      // Level 4 marks the sword, to show that its state and not only its name passes through the
      // file and on to the buyer.
      kept.Of("u1").Model("InventoryData").at("changeableItemDic").at("i2").as_object()["lv"] = 4;
    }
    EXPECT_EQ(kept.Ask(*seller, "Trade.Sell", {"SWORD_4", "i2", 1, 500}), "OK");
    // The seller leaves before the new start and joins after it, and the id is then read from the
    // trades that were loaded.
    seller.reset();
    kept.Start();
    seller = kept.Join("u1");
    auto buyer = kept.Join("u2");
    const std::string id(kept.Of("u1").trades.begin()->first);
    EXPECT_EQ(kept.Ask(*buyer, "Trade.Buy", {id}), "OK");
    const json::object& things = kept.Of("u2").Model("InventoryData").at("changeableItemDic").as_object();
    EXPECT_TRUE(std::ranges::any_of(things, [](auto& thing) { return thing.value().at("lv") == 4; }));
    EXPECT_EQ(kept.Ask(*seller, "Trade.Calculate", {id}), "OK");
  }
  std::filesystem::remove(file);
}
