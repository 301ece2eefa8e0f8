/*
 * Opens the exchange screens on fresh data and checks order, prices, slots and the treatment of
 * other players' items. The fixture prepares data and inventory before it adds the browser. Offers
 * are handed straight to the browser's cells and handlers, as if they had been received, and a
 * short Pass lets the list rearrange before it is read. TradeControl keeps the cell list and the
 * sort direction in static members, so both carry over unless they are reset.
 */
#include "engine/ui/input.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/economy/exchange/exchange_sale_ui.h"
#include "game/economy/exchange/trade_control.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Catalogue : ScreensOfGame {
  Lease<ExchangeBuyUI> browser;
  Catalogue() {
    DataControl::Init();
    InventoryControl::Init();
    // Static, and turned round by the sorting test, so each test sets it anew.
    TradeControl::SORT_ASSENDING = true;
    browser = MUIManager::AddUI<ExchangeBuyUI>();
  }
  ~Catalogue() override {
    TradeControl::Dispose();
    DataControl::Dispose();
  }

  static std::string First() { return TradeControl::ExchangeBuyCellList[0]->invenItemData->key; }
  // Changes the cells of one item and announces it with Refresh; the frames after it give the list
  // time to sort itself.
  static void Offer(const std::string& thing, int listings) {
    for (auto& cell : TradeControl::ExchangeBuyCellList)
      if (cell->invenItemData->key == thing) {
        cell->tradeInfoData->c = listings;
        cell->tradeInfoData->Refresh();
      }
    Pass(0.1f);
  }
  std::string Prices() const {
    std::string all;
    // Children come in the order shown. A space follows each price, hence the one at the end of
    // the expected text.
    for (auto& row : browser->container->Children()) all += row->Get<ExchangeBuyCell>()->tf_cost->text + " ";
    return all;
  }
  void FifteenOffers() {
    for (int i = 0; i < 15; ++i) {
      auto trade = Make<TradeData>();
      trade->i = "WOOD";
      trade->q = 1;
      // 7 and 15 share no divisor, so i * 7 % 15 meets each remainder once: 1, 8, 15, 7, 14 and so
      // on. All of 1 to 15 occur, out of order, and T0 has the 1.
      trade->c = static_cast<float>(1 + i * 7 % 15);
      browser->TradeItemAddHandler("T" + std::to_string(i), trade);
    }
    Pass(0.1f);
  }
};

}

TEST_F(Catalogue, ListsFirstWhatIsOnSaleNow) {
  // The list is built by SetData, so the chair has to be marked as tradable before it.
  ItemAssetData::GetData("CHAIR_1")->trade = true;
  browser->SetData();
  Pass(0.1f);
  const size_t all = TradeControl::ExchangeBuyCellList.size();
  Offer("CHAIR_1", 1);
  ASSERT_EQ(First(), "CHAIR_1");
  EXPECT_TRUE(TradeControl::ExchangeBuyCellList[0]->invenItemData->changeableItemData) << "furniture has levels, too";
  Offer("CHAIR_1", 0);
  Offer("WOOD", 3);
  EXPECT_EQ(First(), "WOOD") << "the only thing that anybody sells";
  // WOOD still has its 3 listings, so a single sword of better grade outranks the larger number.
  Offer("SWORD_5", 1);
  EXPECT_EQ(First(), "SWORD_5") << "the better grade";
  Offer("SWORD_5", 0);
  EXPECT_EQ(First(), "WOOD");
  // Items whose listings fell back to 0 have moved down; none has left the list.
  EXPECT_EQ(TradeControl::ExchangeBuyCellList.size(), all);
}

TEST_F(Catalogue, BeginsEachListAtItsTop) {
  browser->SetData();
  Pass(0.1f);
  const auto list = browser->container->Above<Scroll>();
  // The far end from the start: a share of 1 is the top, 0 the bottom.
  list->SetShare({0, 0});
  auto sword = Make<ChangeableItemData>();
  sword->key = "SWORD_1";
  browser->SetData(InvenItemData(sword));
  Pass(0.1f);
  EXPECT_EQ(list->Share().y, 1) << "where the levels are that somebody sells";
}

TEST_F(Catalogue, SortsItsOffersByPrice) {
  browser->SetData(InvenItemData("WOOD", 0));
  FifteenOffers();
  EXPECT_EQ(Prices(), "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 ");
  // T0 was the offer at 1, so the list must now begin with 2.
  browser->TradeItemRemoveHandler("T0", {});
  Pass(0.1f);
  EXPECT_TRUE(Prices().starts_with("2 3 ")) << "the cheapest has been bought";
  browser->OnClickSortToggle();
  // The same ids come in again. "15 14 " at the start also shows that no offer is listed twice.
  FifteenOffers();
  EXPECT_TRUE(Prices().starts_with("15 14 "));
}

TEST_F(Catalogue, HasRoomForMoreTradesOnceVideosAreBoughtOff) {
  auto mine = MUIManager::AddUI<ExchangeSaleUI>();
  mine->SetData();
  EXPECT_EQ(mine->tf_slotCount->text, "0 / 5");
  mine->HideImmediate();  // the offer covers it
  DataControl::shopData->history["ads"] = {"ALL", "", 1};
  DataControl::shopData->Refresh();
  // The slot count and the offer button are worked out again on showing; a purchase made while the
  // screen was hidden appears only then.
  mine->ShowImmediate();
  EXPECT_EQ(mine->tf_slotCount->text, "0 / 10");
  EXPECT_FALSE(mine->bt_shopEvent->Active());
  auto pad = MUIManager::ShowPopup<ExchangeSalePopup>();
  pad->SetData(Make<InvenItemData>("WOOD", 9));
  EXPECT_FALSE(pad->filmGO->Active());
}

TEST_F(Catalogue, ShowsNoVideoToWhoOffersMoreThanTheyHave) {
  auto pad = MUIManager::ShowPopup<ExchangeSalePopup>();
  // An item with a count of 0: the film sign shows, yet selling stops with a message about the
  // shortage.
  pad->SetData(Make<InvenItemData>("WOOD", 0));
  EXPECT_TRUE(pad->filmGO->Active()) << "one comes before each sale";
  pad->OnClickSell();
  EXPECT_TRUE(Toasts("NOT_ENOUGH_ITEM"));
}

// Each player's things are counted from one: a sword for sale may be called like mine.
TEST_F(Catalogue, TakesNoneOfTheirThingsForMine) {
  DataControl::MyLoadData->inventoryData->SetText(R"({"changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}})");
  // My own i1 is worn, so looking up the stranger's sword by id alone would find mine and call it
  // equipped.
  DataControl::MyMinoData->preset->equip["WEAPON"] = "i1";
  TradeData offer;
  offer.equip = Make<ChangeableItemData>();
  offer.equip->id = "i1";
  offer.equip->key = "SWORD_3";
  const auto sword = TradeView::Of(offer).item;
  EXPECT_FALSE(sword->IsEquip());
  ItemInfoControl::OnClickItem(sword);
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("ItemPopup/equipButtonGO"));
  EXPECT_FALSE(Driver::Shown("ItemPopup/bt_dismantle"));
  ItemInfoControl::CloseItemPopup();
}
