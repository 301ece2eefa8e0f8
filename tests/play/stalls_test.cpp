// The village's merchant sells for gold, its dealer pays for things, and others see what is gone.
#include <gtest/gtest.h>

#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/economy/places/market_event_ui.h"
#include "game/world/places/place_control.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The merchant and the dealer are tried alike: tap the last of the offered rows, wait for the
// server's counts to change, then check that the row is spent.
TEST(Stalls, SellAndBuyWhatTheDayBrings) {
  Evening evening;
  evening.Play();
  evening.ComeHome();
  TapInMenu("village");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_map") == "Village"; }));
  Driver::Frames(200);
  server::Player& me = evening.Me();
  const auto open = [](const char* spot, const char* event) {
    TargetControl::SetCurrentSpotAndEvent(spot, event);
    ASSERT_TRUE(UntilShown("MarketEventUI"));
    Driver::Frames(200);  // on the way there
  };
  // Parses the spot's "ext" text anew at each call, so a later call shows the sale while wares and
  // wanted keep the rows as they were before it.
  const auto goodsOf = [&](std::string_view spot) {
    List<KeyValueData> goods;
    FromJson(goods, me.place->spots.at(spot).at("ext"));
    return goods;
  };
  open("m1", "MERCHANT");
  evening.Picture("merchant");
  const auto wares = goodsOf("m1");
  ASSERT_EQ(wares.size(), 6u);
  // Only differences are checked, so it doesn't matter what the player owns already: with 2 held
  // and a row of 5, the wait ends at 7.
  const int64_t held = CountOf(me, wares[5].type), gold = CountOf(me, "GOLD");
  Driver::Tap("MarketItemUI/button");  // the last one
  ASSERT_TRUE(Driver::Until([&] { return CountOf(me, wares[5].type) == held + wares[5].value; }));
  EXPECT_LT(CountOf(me, "GOLD"), gold);
  // A sold row stays in its place as EMPTY, so index 5 still means the same row.
  EXPECT_EQ(goodsOf("m1")[5].type, "EMPTY");
  Driver::Frames(120);
  evening.Picture("reward");
  Driver::Back();
  Driver::Frames(60);
  evening.Picture("sold");
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));

  const auto wanted = goodsOf("m2");
  // Fifty of every kind that the dealer wants, so that there is something to hand over.
  for (auto& row : wanted) evening.Give({{row.type, 50}});
  open("m2", "DEALER");
  evening.Picture("dealer");
  const int64_t before = CountOf(me, "GOLD");
  Driver::Tap("MarketItemUI/button");
  ASSERT_TRUE(Driver::Until([&] { return CountOf(me, "GOLD") > before; }));
  EXPECT_TRUE(Driver::Until([&] { return MObjectPool::CountSpawned("Prefab/Item/" + wanted[5].type) > 0; }, 5))
      << "what I have sold flies to the dealer";
  Driver::Frames(30);
  evening.Picture("handed_over");
  EXPECT_EQ(goodsOf("m2")[5].type, "EMPTY");
}

TEST(Stalls, TheForestsStandGivesOnceAndSellsAfterwards) {
  Evening evening;
  evening.Play();
  evening.ComeHome();
  PlaceControl::Move("FOREST_1");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_map") == "Deep forest"; }));
  Driver::Frames(200);
  server::Player& me = evening.Me();
  TargetControl::SetCurrentSpotAndEvent("m1", "STAND");
  ASSERT_TRUE(UntilShown("MapShopEventUI"));
  Driver::Frames(90);
  evening.Picture("free");
  EXPECT_EQ(Driver::Text("tf_cost"), "Free");
  const int64_t wood = CountOf(me, "WOOD"), gold = CountOf(me, "GOLD");
  TapOn("MapShopEventUI/tf_cost");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("tf_cost") == "50"; }));
  // Sent as soon as the price has changed to 50. It must buy nothing: wood stands at +3
  // afterwards, not at +6.
  TapOn("MapShopEventUI/tf_cost");  // an impatient thumb meant the gift
  Driver::Frames(70);
  EXPECT_EQ(CountOf(me, "WOOD"), wood + 3);
  TapOn("MapShopEventUI/tf_cost");
  ASSERT_TRUE(Driver::Until([&] { return CountOf(me, "WOOD") == wood + 6; }));
  EXPECT_EQ(CountOf(me, "GOLD"), gold - 50);

  server::World& world = evening.Server().TheWorld();
  // Takes all the gold that is left, which is what was held less the 50 just paid. The if keeps
  // changes alive for this one statement, so it is gone before the next frames run.
  if (server::Changes changes(world, me); true) Pay(world, changes, {{"GOLD", gold - 50}});
  Driver::Frames(70);
  TapOn("MapShopEventUI/tf_cost");
  ASSERT_TRUE(UntilShown("DisappearAlertUI")) << "too dear";
  evening.Give({{"GOLD", 50}});
  Driver::Frames(10);
  TapOn("MapShopEventUI/tf_cost");
  // Three for the gift and three for each of two purchases make nine.
  EXPECT_TRUE(Driver::Until([&] { return CountOf(me, "WOOD") == wood + 9; }, 5)) << "who can pay now needn't wait";
}

}
