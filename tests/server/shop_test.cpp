// What the shop sells, to whom, and what it refuses.
#include <gtest/gtest.h>

#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/economy/stalls.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// Every test gets servers of its own with u1 joined. The order of the members matters, as the
// visitor, the world and the player are all taken from `servers`. Tests that join again replace
// `ben` only and go on with the same `player`.
struct Shop : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  World& world = servers.game->TheWorld();
  Player& player = servers.Of("u1");

  std::string Buy(const std::string& product, std::string_view address = "Shop.Buy") {
    return servers.Ask(*ben, address, {product});
  }
  std::string Refused(const std::string& product, std::string_view address = "Shop.Buy") {
    return servers.Refused(*ben, address, {product});
  }
  json::object& Owned(std::string_view model) { return player.Model(model).at("data").as_object(); }
};

}

// The first piece costs 100 of the 1000 gold, the second 150, and a third is refused. Each brings
// ten WOOD on top of the five there at first, hence 25. After a day the price is 100 again: 750 -
// 100 = 650.
TEST_F(Shop, PricesRiseUntilTheLimitAndStartAnewAtMidnight) {
  EXPECT_EQ(Buy("DAILY_WOOD"), "OK");
  EXPECT_EQ(CountOf(player, "GOLD"), 900);
  EXPECT_EQ(Buy("DAILY_WOOD"), "OK");
  EXPECT_EQ(CountOf(player, "GOLD"), 750);
  EXPECT_EQ(CountOf(player, "WOOD"), 25);
  EXPECT_EQ(Refused("DAILY_WOOD"), "COUNT_LIMIT");
  world.clock.Advance(M::Calendar::DAY);
  ben = servers.Join("u1");  // nobody stays silent for so long
  EXPECT_EQ(Buy("DAILY_WOOD"), "OK");
  EXPECT_EQ(CountOf(player, "GOLD"), 650);
}

// A product asked for at the wrong address gets the same answer as one that doesn't exist. STEP_1
// is bought at Store.Buy and opens STEP_2 at Shop.Buy, so these lines depend on their order.
TEST_F(Shop, RefusesWhatIsNotForThisPlayer) {
  EXPECT_EQ(Refused("GOLD_300"), "LEVEL_LIMIT");
  EXPECT_EQ(Refused("NOTHING"), "NOT_FOUND_DATA");
  EXPECT_EQ(Refused("CASH_100"), "NOT_FOUND_DATA") << "for money only";
  EXPECT_EQ(Refused("DAILY_WOOD", "Store.Buy"), "NOT_FOUND_DATA") << "not for money";
  EXPECT_EQ(Refused("STEP_2"), "NOT_READY") << "the first step first";
  EXPECT_EQ(Buy("STEP_1", "Store.Buy"), "OK");
  EXPECT_EQ(Refused("STEP_1", "Store.Buy"), "COUNT_LIMIT");
  EXPECT_EQ(Buy("STEP_2"), "OK");
  EXPECT_EQ(CountOf(player, "WOOD"), 75);
  player.Model("PropertyData")["gold"] = 49;
  EXPECT_EQ(Refused("DAILY_WOOD"), "NOT_ENOUGH_PROPERTY");
}

// `Give` may go past the limit of the bag, which is how the test fills it. More WOOD joins the
// WOOD there, but a sword needs a place of its own and is refused until INVEN_SLOT is bought. The
// same request is sent before and after.
TEST_F(Shop, SellsRoomInTheBagForWhatOneAsksFor) {
  {
    Changes changes(world, player);
    Give(world, changes, {{"SWORD_1", 100}, {"WOOD", 10}});  // loot and gifts always fit
  }
  const json::array sword{"SWORD_1", 1, json::array{0}};
  EXPECT_EQ(servers.Refused(*ben, "Item.Craft", sword), "BAG_FULL");
  EXPECT_EQ(Buy("DAILY_WOOD"), "OK") << "there is wood already";
  EXPECT_EQ(Buy("INVEN_SLOT"), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Item.Craft", sword), "OK");
}

// MILE_WOOD costs ten MILE: four are there, six crystals fill the gap, and 100 - 6 leaves 94. A
// tenth of the crystals spent comes back as MILE, rounded down, so the fifty for `ads` give five.
TEST_F(Shop, CrystalsStandInForWhatIsMissingAndGiveMileage) {
  player.Model("PropertyData")["mile"] = 4;
  EXPECT_EQ(Buy("MILE_WOOD"), "OK");  // four of ten, and a crystal for each of the other six
  EXPECT_EQ(CountOf(player, "CASH"), 94);
  EXPECT_EQ(CountOf(player, "MILE"), 0) << "a tenth of six is nothing yet";
  EXPECT_EQ(Buy("ads"), "OK");
  EXPECT_EQ(CountOf(player, "CASH"), 44);
  EXPECT_EQ(CountOf(player, "MILE"), 5);
}

// The package has an address of its own, so Shop.Buy doesn't know it even while it is offered.
// `Give` with TIME_PACK opens the offer, and buying closes it again.
TEST_F(Shop, APackageIsSoldOnceAndOnlyWhileItIsOffered) {
  EXPECT_EQ(Refused("TP_1", "Shop.BuyTimePackage"), "TIME_LIMIT");
  {
    Changes changes(world, player);
    Give(world, changes, M::KeyValueData{"TIME_PACK", "TP_1", 24});
  }
  EXPECT_EQ(Refused("TP_1"), "NOT_FOUND_DATA");
  EXPECT_EQ(Buy("TP_1", "Shop.BuyTimePackage"), "OK");
  EXPECT_EQ(CountOf(player, "WOOD"), 104);
  EXPECT_EQ(Refused("TP_1", "Shop.BuyTimePackage"), "TIME_LIMIT");
}

TEST_F(Shop, DrawsCompanionsAndTheBestInTheEnd) {
  player.Model("PropertyData")["cash"] = 200;
  world.luck.NextDraws({0.0, 0.0, 0.995, 0.0});  // the first of the common ones; a legend, of which there is one
  EXPECT_EQ(Buy("SUM_AVA_1"), "OK");
  EXPECT_EQ(Owned("AvatarSetData").at("AVA_1").at("count"), 1) << "a copy of the one that everybody has";
  EXPECT_EQ(Buy("SUM_AVA_1"), "OK");
  // The first AVA_2 is the companion itself and no copy, so its count starts at 0.
  EXPECT_EQ(Owned("AvatarSetData").at("AVA_2").at("count"), 0);
  const json::array& records = ben->Answer("Shop.Buy")->at("r").at(0).at("items").as_array();
  EXPECT_EQ(records, (json::array{json::object{{"type", "SUMMON_AVATAR"}, {"sub", "AVA_2"}}}));
  EXPECT_EQ(player.Model("LoadData").at("gacha"), (json::object{{"SUM_AVA", 2}}));

  // With 98 on the counter, the second of these ten summons is the hundredth. It brings the legend
  // although 0.0 alone gives a common one, and it sets the counter back to 0; the eight left then
  // count up to 8. Twenty numbers are laid out because each summon takes two.
  player.Model("LoadData")["gacha"] = {{"SUM_AVA", 98}};
  world.luck.NextDraws(M::List<double>(20, 0.0));
  EXPECT_EQ(Buy("SUM_AVA_10"), "OK");
  EXPECT_EQ(Owned("AvatarSetData").at("AVA_2").at("count"), 1) << "the hundredth";
  EXPECT_EQ(player.Model("LoadData").at("gacha"), (json::object{{"SUM_AVA", 8}}));

  EXPECT_EQ(Buy("SUM_OLD_1"), "OK");
  EXPECT_EQ(player.Model("LoadData").at("gacha"), (json::object{{"SUM_AVA", 8}, {"SUM_OLD", 1}}));
}

TEST_F(Shop, PearlsBuyWhatTheDayBringsEachThingOnce) {
  const auto ask = [&](std::string_view address, const json::array& with) {
    return servers.Refused(*ben, address, with);
  };
  // Returns a copy, so an offer taken from it stays as it was when a purchase changes the model.
  const auto set = [&](const char* type) {
    return player.Model("ShopData").at("product").at(type).at("items").as_array();
  };
  EXPECT_EQ(ask("Market.Buy", {"DIMENSION", 0}), "NOT_READY");
  const auto things = world.sheets.All<ItemAssetData>();
  // The entry is changed in place and the sheets share it, so the Refresh below meets a value of 0
  // and must leave the thing out. The sheets need at least one item of PEARLS for this.
  const auto worthless = *std::ranges::find_if(things, [](auto& item) { return item->getType == "PEARLS"; });
  worthless->value = 0;
  EXPECT_EQ(servers.Ask(*ben, "Market.Refresh", {"DIMENSION"}), "OK");
  for (auto& offer : set("DIMENSION")) EXPECT_NE(offer.at("type").as_string(), worthless->key);
  EXPECT_EQ(ask("Market.Refresh", {"DIMENSION"}), "NOT_READY") << "once a day";
  const json::object first = set("DIMENSION").at(0).as_object();
  const std::string thing(first.at("type").as_string());
  player.Model("PropertyData")["dcash"] = 0;
  EXPECT_EQ(ask("Market.Buy", {"DIMENSION", 0}), "NOT_ENOUGH_PROPERTY");
  player.Model("PropertyData")["dcash"] = 1000;
  // Which thing lies first isn't fixed here, so the test measures from what is held now and asks
  // only that some DCASH is gone.
  const int64_t held = CountOf(player, thing);
  EXPECT_EQ(servers.Ask(*ben, "Market.Buy", {"DIMENSION", 0}), "OK");
  EXPECT_EQ(CountOf(player, thing), held + first.at("value").to_number<int>());
  EXPECT_LT(CountOf(player, "DCASH"), 1000);
  EXPECT_EQ(ask("Market.Buy", {"DIMENSION", 0}), "NOT_READY") << "sold";
  EXPECT_EQ(ask("Market.Buy", {"DIMENSION", 99}), "NOT_READY");
  EXPECT_EQ(servers.Ask(*ben, "Market.BuySet", {"DIMENSION_SET"}), "OK");
  EXPECT_EQ(ben->Answer("Market.BuySet")->at("data").as_object().size(), 3u);
  EXPECT_EQ(ask("Market.BuySet", {"DIMENSION_SET"}), "NOT_READY");
  // A new day ends the old offers but brings no new ones by itself: they come when Refresh is
  // asked.
  world.clock.Advance(M::Calendar::DAY);
  ben = servers.Join("u1");
  EXPECT_EQ(ask("Market.Buy", {"DIMENSION", 1}), "NOT_READY") << "of yesterday";
  EXPECT_EQ(servers.Ask(*ben, "Market.Refresh", {"DIMENSION"}), "OK");
}

TEST_F(Shop, WhatOneHasBoughtAtAStallIsGoneForAll) {
  const auto ann = servers.Join("u2");
  for (auto* visitor : {ben.get(), ann.get()}) servers.Ask(*visitor, "Place.Move", {"VILLIGE"});
  const auto wares = [&] { return player.place->spots.at("m1").at("ext").as_array(); };
  for (const char* user : {"u1", "u2"}) {
    servers.Of(user).Stand({-2, 7});
    servers.Of(user).Model("PropertyData")["gold"] = 5000;
  }
  ann->heard.clear();
  EXPECT_EQ(servers.Ask(*ben, "Event.Process", {"m1", "MERCHANT", 0, "2"}), "OK");
  EXPECT_EQ(wares()[2], (json::object{{"type", "EMPTY"}}));
  EXPECT_TRUE(Heard(*ann, "IFIELD"));
  EXPECT_EQ(servers.Refused(*ann, "Event.Process", {"m1", "MERCHANT", 0, "2"}), "MARKET_QUICKER");
  EXPECT_EQ(servers.Ask(*ann, "Event.Process", {"m1", "MERCHANT", 0, "3"}), "OK");
  for (auto* visitor : {ben.get(), ann.get()}) servers.Ask(*visitor, "Place.Move", {"ISLAND"});
  world.clock.Advance(5 * M::Calendar::MINUTE);
  servers.Run();
  for (auto* visitor : {ben.get(), ann.get()}) servers.Ask(*visitor, "Place.Move", {"VILLIGE"});
  EXPECT_EQ(wares()[2], (json::object{{"type", "EMPTY"}})) << "though nobody was there for a while";
  for (const char* user : {"u1", "u2"}) servers.Of(user).Stand({-2, 7});
  // Called directly instead of waiting for midnight. Number 4 may now be another ware than the one
  // she saw, so a request right after the change is refused; 2000 ms later it counts as meant for
  // the new one.
  StockStalls(world, *player.place);  // midnight
  EXPECT_EQ(servers.Refused(*ann, "Event.Process", {"m1", "MERCHANT", 0, "4"}), "MARKET_QUICKER") << "meant another";
  world.clock.Advance(2000);
  EXPECT_EQ(servers.Ask(*ann, "Event.Process", {"m1", "MERCHANT", 0, "4"}), "OK");
}

// Opening the place three times must not leave three restockings waiting. The test goes to a
// minute before midnight, steps two minutes on and counts the frames that bring the wares of m1; a
// timer for each opening would give more than one.
TEST_F(Shop, StallsGetNewWaresOnceADay) {
  for (int i = 0; i < 3; ++i) {  // their place is forgotten, and opened again
    servers.Ask(*ben, "Place.Move", {"VILLIGE"});
    servers.Ask(*ben, "Place.Move", {"ISLAND"});
    world.clock.Advance(3 * M::Calendar::MINUTE);
  }
  ben.reset();
  servers.Run();
  const int64_t now = world.clock.Now();
  // At 10:00 this is 14 hours less a minute, which leads to 23:59, and the two minutes below then
  // cross midnight once.
  world.clock.Advance(M::Calendar::NextDay(now) - now - M::Calendar::MINUTE);
  ben = servers.Join("u1");
  servers.Ask(*ben, "Place.Move", {"VILLIGE"});
  ben->heard.clear();
  world.clock.Advance(2 * M::Calendar::MINUTE);
  servers.Run();
  EXPECT_EQ(
      std::ranges::count_if(
          ben->heard, [](auto& frame) { return json::serialize(frame).find(R"("m1","ext")") != std::string::npos; }),
      1);
}

// Luck isn't set, so any of the three prizes will do. A spin costs 100 gold and brings 50 gold,
// five WOOD or one crystal. Each comparison counts as 1 when true, so a sum of 1 means one prize
// and no second.
TEST_F(Shop, TurnsTheGuildsWheelForAPrize) {
  const int64_t gold = CountOf(player, "GOLD"), wood = CountOf(player, "WOOD"), crystals = CountOf(player, "CASH");
  EXPECT_EQ(Buy("GUILD_SPIN"), "OK");
  const int prizes = (CountOf(player, "GOLD") == gold - 100 + 50) + (CountOf(player, "WOOD") == wood + 5) +
                     (CountOf(player, "CASH") == crystals + 1);
  EXPECT_EQ(prizes, 1);
}
