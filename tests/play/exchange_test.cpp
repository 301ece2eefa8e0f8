// A listing of one's own finds its buyer; a neighbour's sword is found by its level and bought.
#include <gtest/gtest.h>

#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Plays both sides of the exchange through the display and checks the player's goods on the
// server. It buys first, from catalogue to level to listing, with one refused purchase before the
// one that costs 700 gold. Then it offers two pieces of wood, moves the clock on a minute so that
// they are sold, collects the gold and takes a second offer back. The steps build on each other:
// the tap that must be ignored needs a sold listing and an open one side by side.
TEST(Exchange, FindsWhatOthersSellAndSellsWhatOneHas) {
  Evening evening;
  evening.Play();
  evening.ComeHome();
  server::Player& me = evening.Me();
  const auto open = [](const std::string& tab, std::string_view page) {
    OpenByName("ExchangeUI.SetUI(" + tab + ")");
    ASSERT_TRUE(UntilShown(page));
    Driver::Frames(60);
  };
  const auto choose = [](std::string_view name) {
    ASSERT_TRUE(Driver::Until([&] {
      for (auto& cell : Object::All<ExchangeBuyCell>())
        if (cell->object->ActiveInTree() && cell->isEnable && cell->tf_name->text == name) return true;
      return false;
    })) << name;
    Driver::Frames(30);
    Driver::Tap("ExchangeBuyCell/\"" + std::string(name) + "\"");
    Driver::Frames(60);
  };
  open("BUY", "ExchangeBuyUI");
  evening.Picture("catalogue");
  choose("Candle blade");
  evening.Picture("levels");
  choose("+1 Candle blade");
  evening.Picture("listings");
  // The same name again, but this time it is the listing and no longer the level. The 60 frames at
  // the end of choose give the page time to change, so that the cell of the step before is not
  // found again.
  choose("+1 Candle blade");
  ASSERT_TRUE(UntilShown("ExchangeBuyPopup"));
  Driver::Frames(60);
  evening.Picture("purchase");
  const int64_t gold = CountOf(me, "GOLD");
  // Only the next purchase is refused, so the second tap on the same button goes through. Gold is
  // read before both, and one price of 700 is all that may be missing afterwards.
  evening.Server().Next("Trade.Buy").Refuse("NOT_FOUND_TRADE");
  Driver::Tap("ExchangeBuyPopup/bt_buy");
  ASSERT_TRUE(UntilShown("DisappearAlertUI"));
  Driver::Frames(120);
  EXPECT_TRUE(Driver::Shown("ExchangeBuyPopup")) << "who failed may look again";
  Driver::Tap("ExchangeBuyPopup/bt_buy");
  ASSERT_TRUE(Driver::Until([&] { return CountOf(me, "GOLD") == gold - 700; }));
  TapOn("RewardUI/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("ExchangeBuyPopup"); }));
  EXPECT_TRUE(UntilShown("ExchangeBuyUI/emptyGO")) << "it was the only one";
  Driver::Frames(30);
  evening.Picture("gone");
  Driver::Back();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("ExchangeBuyUI/ExchangeBuyCell")) << "back to all things, not out";

  open("SELL", "ExchangeSaleUI");
  evening.Picture("selling");
  // Taps find their target by object name, so the cell that holds the wood is given one.
  for (auto& cell : Object::All<InventoryItemCell>())
    if (cell->object->ActiveInTree() && cell->invenItemData() && cell->invenItemData()->key == "WOOD")
      cell->object->name = "wood";
  Driver::Tap("wood");
  ASSERT_TRUE(UntilShown("ExchangeSalePopup"));
  Driver::Frames(60);
  // The pad writes the whole price first: 1, 10, 105, and back takes the 5 off again, which leaves
  // 10. With a count of 2 each piece costs 10 / 2 = 5.
  for (const char* key : {"1", "0", "5", "back"}) Driver::Tap(std::string("pad") + key);
  Driver::Tap("bt_sellCount");
  Driver::Tap("padclear");
  Driver::Tap("pad2");
  Driver::Frames(10);
  evening.Picture("pad");
  EXPECT_EQ(Driver::Text("tf_sellEachCost"), "5");
  Driver::Tap("ExchangeSalePopup/bt_sell");  // after a dark second
  ASSERT_TRUE(UntilShown("ExchangeSaleCell/cancelGO"));
  Driver::Frames(60);
  evening.Picture("offered");
  evening.Server().Advance(60'000);  // the neighbour looks round once a minute
  ASSERT_TRUE(UntilShown("ExchangeSaleCell/calculateGO"));
  server::AskFor(evening.Server().TheWorld(), me, "Trade.Sell", {"WOOD", "", 2, 10'000});
  ASSERT_TRUE(UntilShown("ExchangeSaleCell/cancelGO"));
  Driver::Frames(60);
  // Read after the sale, because the gold comes only when it is collected: 9 of the 10 asked.
  const int64_t before = CountOf(me, "GOLD");
  evening.Server().Next("Trade.Calculate").Delay(700);  // the list has long moved on
  Driver::Tap("ExchangeSaleCell/calculateGO");
  ASSERT_TRUE(Driver::Until([&] { return CountOf(me, "GOLD") == before + 9; }));
  ASSERT_TRUE(UntilGone("ExchangeSaleCell/calculateGO"));
  AwaitAnswers();
  // The sold cell has only just left the list, so this tap must do nothing. The one after 30 more
  // frames counts, and the two pieces on offer come back: 1 + 2 = 3.
  Driver::Tap("ExchangeSaleCell/cancelGO");
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("ExchangeSaleCell/cancelGO")) << "the thumb meant the gold";
  EXPECT_EQ(CountOf(me, "WOOD"), 1);
  Driver::Tap("ExchangeSaleCell/cancelGO");
  EXPECT_TRUE(UntilGone("ExchangeSaleCell"));
  EXPECT_EQ(CountOf(me, "WOOD"), 3);
  open("HISTORY", "ExchangeHistoryUI");
  ASSERT_TRUE(UntilShown("ExchangeHistoryCell"));
  evening.Picture("history");
}

}
