// Bought with gold, crystals, money and a video; refused with a reason.
#include <gtest/gtest.h>

#include "game/economy/shop/product_cell.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Purchases go in through the client's pages, while Own reads the server's record of the player,
// so a passing test has both ends agreeing. gtest builds a fresh fixture, and with it a fresh
// Evening, for each test.
struct Shop : testing::Test {
  Evening evening;

  // Goods lie one level deeper, under "data", while gold and cash sit directly in their model. A
  // key that isn't there yet counts as 0, so a poll may start before the first piece arrives.
  int64_t Own(std::string_view model, std::string_view what) {
    const auto& held = evening.Me().Model(model);
    const auto* count = (model == "InventoryData" ? held.at("data").as_object() : held).if_contains(what);
    return count ? count->to_number<int64_t>() : 0;
  }
  static bool Until(const std::function<bool()>& holds) { return Driver::Until(holds, 20); }
  // A failed ASSERT leaves only this helper, not the test that called it; the renaming is then
  // skipped and later paths to cells find no names.
  static void Open(const std::string& tab, std::string_view page) {  // as the entry in the side menu does
    OpenByName("ShopUI.SetUI(" + tab + ")");
    ASSERT_TRUE(UntilShown(page));
    Driver::Frames(60);
    NameCells();
  }
  static void CloseRewards() {
    Driver::Frames(120);
    // Back is pressed only while a popup is up; without one it would act on the shop page itself.
    if (MUIManager::CurrentPopup()) Driver::Back();
    Driver::Frames(30);
  }
  // Gives the cells their titles as object names, which is what makes paths like "Wood of the
  // day/price" work. The polls repeat it before they look, so a cell filled or retitled meanwhile
  // goes by its present title.
  static void NameCells() {
    for (auto& cell : Object::All<ProductCell>()) cell->object->name = cell->tf_title->text;
  }
  static bool UntilSays(const std::string& name, std::string_view text) {
    return Until([&] {
      NameCells();
      return Driver::Text(name).find(text) != std::string::npos;
    });
  }
  // Returns right after the tap, so the caller has to poll for the outcome.
  static void Buy(const std::string& product) {
    Driver::Frames(60);
    NameCells();
    Driver::Tap(product + "/buyGO");
  }
};

TEST_F(Shop, SellsForWhateverOneHasAndSaysWhyNot) {
  evening.Play();
  evening.ComeHome();
  TapInMenu("shop");
  ASSERT_TRUE(UntilShown("ShopGachaUI"));
  Driver::Frames(90);
  evening.Picture("wishes");
  TapOn("oddsGO");
  ASSERT_TRUE(UntilShown("AvatarGachaInfoPopup"));
  Driver::Frames(30);
  evening.Picture("odds");
  Driver::Back();

  Open("PRODUCT", "ShopProductUI");
  evening.Picture("goods");
  Buy("Wood of the day");
  ASSERT_TRUE(Until([&] { return Own("InventoryData", "WOOD") == 15; }));
  EXPECT_EQ(Own("PropertyData", "gold"), 900);
  CloseRewards();
  // The second piece costs more than the first: 900 - 150 leaves the 750 awaited below.
  ASSERT_TRUE(UntilSays("Wood of the day/price", "150"));
  Buy("Wood of the day");
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "gold") == 750; }));
  CloseRewards();
  ;
  // The comma runs NameCells first and yields only what Shown says.
  ASSERT_TRUE(Until([] { return NameCells(), Driver::Shown("Wood of the day/soldOutGO"); }));
  Buy("A little gold");  // a video of a dark second
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "gold") == 800; }));
  Driver::Frames(60);
  evening.Picture("bought");
  Buy("Wood for star dust");
  ASSERT_TRUE(UntilShown("ConfirmUsePopup")) << "crystals stand in";
  Driver::Frames(30);
  evening.Picture("crystals");
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "cash") == 90; }));

  Open("RECHARGE", "ShopCashUI");
  Buy("Handful of crystals");
  ASSERT_TRUE(UntilShown("MConfirm"));
  Driver::Frames(30);
  evening.Picture("money");
  Driver::Back();
  Driver::Frames(30);
  // That nothing was charged can't be polled for, so some frames pass first and the balance is
  // read once.
  EXPECT_EQ(Own("PropertyData", "cash"), 90) << "turned down";
  Buy("Handful of crystals");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "cash") == 190; }));

  Open("PREMIUM", "ShopPremiumUI");
  evening.Picture("packs");
  EXPECT_TRUE(Driver::Shown("prevLimitGO/\"Buy first: Starter's pack\""));
  Buy("Starter's pack");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "cash") == 290; }));
  // The first pack was paid with money and brought 100 crystals; this one takes 20 of them, 290 -
  // 20 = 270.
  Buy("Builder's pack");
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(Until([&] { return Own("PropertyData", "cash") == 270; }));
  CloseRewards();
  Driver::Frames(60);
  evening.Picture("pack");
}

TEST_F(Shop, StartsAnewAtMidnight) {
  evening.Play();
  server::Clock& clock = evening.Server().TheWorld().clock;
  // Worked out anew at each call, because the clock runs on while the test shops.
  const auto left = [&] { return Calendar::NextDay(clock.Now()) - clock.Now(); };
  evening.Server().Advance(left() - 8 * Calendar::MINUTE);  // who is silent for ten is gone
  evening.ComeHome();
  Open("PRODUCT", "ShopProductUI");
  // Two purchases, at 100 and then 150, use up the day's supply.
  for (int64_t gold : {900, 750}) {
    Buy("Wood of the day");
    ASSERT_TRUE(Until([&] { return Own("PropertyData", "gold") == gold; }));
    CloseRewards();
  };
  ASSERT_TRUE(Until([] { return NameCells(), Driver::Shown("Wood of the day/soldOutGO"); }));
  // Lands one second past midnight. The jump is about eight minutes at most, which keeps it under
  // the ten mentioned above.
  evening.Server().Advance(left() + Calendar::SECOND);
  ;
  ASSERT_TRUE(Until([] { return NameCells(), Driver::Shown("Wood of the day/buyGO"); }));
  // The price is back at its first step, so 750 - 100 = 650 below.
  EXPECT_TRUE(UntilSays("Wood of the day/price", "100"));
  Buy("Wood of the day");
  EXPECT_TRUE(Until([&] { return Own("PropertyData", "gold") == 650; }));
}

TEST_F(Shop, AnOfferOpensByItselfAndGoesWhenItIsBought) {
  evening.Play();
  evening.ComeHome();
  EXPECT_FALSE(Driver::Shown("timePackGO"));
  server::World& world = evening.Server().TheWorld();
  // The same offer is given twice in a row, yet a single popup may open and a single purchase has
  // to clear the button.
  for (int offers = 0; offers < 2; ++offers) evening.Give(KeyValueData{"TIME_PACK", "TP_1", 24});
  ASSERT_TRUE(UntilShown("ShopTimeSalePopup"));
  Driver::Frames(60);
  evening.Picture("offer");
  Driver::Back();
  ASSERT_TRUE(UntilShown("timePackGO"));
  Driver::Frames(60);
  EXPECT_FALSE(Driver::Shown("ShopTimeSalePopup")) << "one page for both";
  evening.Picture("gift");
  Driver::Tap("timePackGO");
  TapOn("btn_buy");
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(Until([&] { return Own("InventoryData", "WOOD") == 104; }));
  CloseRewards();
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  EXPECT_FALSE(Driver::Shown("timePackGO"));

  {
    // The braces end the life of changes before the wait below. The entry holds the moment the
    // offer ends, one minute from now.
    server::Changes changes(world, evening.Me());
    changes.Entry("ShopData", "timePack", "TP_1", world.clock.Now() + Calendar::MINUTE);
  }
  ASSERT_TRUE(UntilShown("ShopTimeSalePopup"));
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilShown("timePackGO"));
  evening.Server().Advance(Calendar::MINUTE);
  EXPECT_TRUE(Until([] { return !Driver::Shown("timePackGO"); })) << "its time is over";
}

}
