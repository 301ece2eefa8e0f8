/*
 * Tests the shop from its bare rules to its screens: whether a product may be bought, what it
 * costs, and how purchases, videos and popups answer. The plain tests give level, count and time
 * straight to ProductRules and TradePrices. The Shop fixture swaps in a phone whose payments and
 * videos the test controls, fresh records and a clock standing at monday. Purchases are kept in
 * shopData->history under the product or its group, with the period they belong to, and nearly all
 * limits follow from that record and the clock.
 */
#include <gmock/gmock.h>

#include "engine/app/phone.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/exchange/trade_prices.h"
#include "game/economy/places/place_shops.h"
#include "game/economy/shop/ads_control.h"
#include "game/economy/shop/property_control.h"
#include "game/economy/shop/shop_control.h"
#include "game/social/guild/guild_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/calendar.h"
#include "lib/net/answer.h"
#include "tests/game/ui/screens.h"

namespace {

constexpr int64_t monday = 1767571200000;  // 5 January 2026

// Members are appended after the cost, so a text that isn't empty has to begin with a comma.
ShopAssetData Product(const std::string& members) {
  ShopAssetData row;
  FromText(row, R"({"key":"P","cost":{"type":"PROPERTY","sub":"GOLD","value":100})" + members + "}");
  return row;
}

// Takes the place of the server's clock, so a ticking clock also starts from monday.
Task<std::optional<int64_t>> Monday() { co_return monday; }

// Payments answer at once with whatever payment holds. A video stays open until the test calls
// Finish on it, which allows checks while it is running.
struct PhoneOfTest : Phone {
  Payment payment = Paid;
  bool isReady = true, fails = false;
  std::optional<Later<bool>> video;
  int shown = 0;
  Task<Payment> Buy(std::string, std::string) override { co_return payment; }
  bool VideoReady() override { return isReady; }
  Task<bool> ShowVideo() override {
    ++shown;
    if (fails) throw Error("no film in the camera");
    // Each showing gets a new Later, so an earlier result cannot end a later video.
    co_return co_await video.emplace().task;
  }
};

struct Shop : ScreensOfGame {
  // Read before the constructor body replaces the phone, so the destructor can put the old one
  // back.
  const Ptr<Phone> before = Phone::It();
  const Ptr<PhoneOfTest> phone = Make<PhoneOfTest>();
  std::string told;
  Shop() {
    Phone::It() = phone;
    DataControl::shopData = Make<ShopData>();
    DataControl::MyMinoData = Make<MinoData>(MinoData::DUMY);
    DataControl::MyLoadData = Make<LoadData>();
    TimeControl::SetTimestamp(monday);
  }
  ~Shop() override {
    Phone::It() = before;
    AdsControl::Dispose();
  }
  // Adds a word for each answer, so told reveals missing and repeated answers as well as wrong
  // ones.
  void Video() {
    AdsControl::ShowRewardedVideo([this](bool watched) { told += watched ? "watched " : "missed "; });
  }
};

}

TEST(Product, IsAsItsRowSays) {
  const int64_t sunday = monday - 1;
  // The raise is picked by the number bought and stays at its last value: 9 bought still costs 100
  // + 20. Both start and end belong to the period, and one millisecond outside gives TIME_LIMIT.
  // When several limits hold, level comes before count and count before time. The list "5,10" on
  // this row without a place does not stop level 1.
  const struct {
    const char* members;
    int bought, level;
    int64_t now;
    PRODUCT_STATE state;
    int price;
  } cases[] = {
      {"", 7, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"raise":[0,10,20])", 0, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"raise":[0,10,20])", 1, 1, monday, PRODUCT_STATE::AVAILABLE, 110},
      {R"(,"raise":[0,10,20])", 9, 1, monday, PRODUCT_STATE::AVAILABLE, 120},
      {R"(,"count":2)", 1, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"count":2)", 2, 1, monday, PRODUCT_STATE::COUNT_LIMIT, 100},
      {R"(,"count":2,"level":"5")", 2, 4, monday, PRODUCT_STATE::LEVEL_LIMIT, 100},
      {R"(,"level":"5")", 0, 5, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"level":"5,10")", 0, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"start":"2026-01-05T00:00:00Z")", 0, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"start":"2026-01-05T00:00:00Z")", 0, 1, sunday, PRODUCT_STATE::TIME_LIMIT, 100},
      {R"(,"end":"2026-01-05T00:00:00Z")", 0, 1, monday, PRODUCT_STATE::AVAILABLE, 100},
      {R"(,"end":"2026-01-05T00:00:00Z")", 0, 1, monday + 1, PRODUCT_STATE::TIME_LIMIT, 100},
      {R"(,"end":"2026-01-05T00:00:00Z","count":1)", 1, 1, monday + 1, PRODUCT_STATE::COUNT_LIMIT, 100},
  };
  for (auto& [members, bought, level, now, state, price] : cases) {
    const ShopAssetData row = Product(members);
    EXPECT_EQ(ProductRules::StateOf(row, level, bought, now), state) << members << bought;
    // The price is asked for even when a limit applies, so it must not depend on the state.
    EXPECT_EQ(ProductRules::CostAfter(row, bought).value, price) << members << bought;
  }
  EXPECT_EQ(ProductRules::PeriodID(SHOP_REFRESH::DAILY, monday), "20260105");
  EXPECT_EQ(ProductRules::PeriodID(SHOP_REFRESH::NEVER, monday), "ALL");
}

TEST(Trade, ComesToTheSameEverywhere) {
  // 2.5 x 3 = 7.5 becomes 8 and 2.5 x 5 = 12.5 becomes 12: halves go to the even neighbour, not
  // upwards.
  EXPECT_EQ(TradePrices::Total(2.5f, 3), 8);
  EXPECT_EQ(TradePrices::Total(2.5f, 5), 12) << "halves go to the even number";
  // The price of one may be a fraction, 3.33..., so that three of them come to 10 again and not to
  // 9.
  EXPECT_EQ(TradePrices::Total(TradePrices::Each(10, 3), 3), 10);
  EXPECT_EQ(TradePrices::Proceeds(2.5f, 3, 0.9f), 7);
  // The charge is the part the seller keeps. As a float, 0.8 lies slightly above 0.8, so cutting
  // off decimals could give 19; the percentage has to be rounded.
  for (auto [charge, percent] : {std::pair(0.9f, 10), {0.85f, 15}, {0.8f, 20}, {1.f, 0}})
    EXPECT_EQ(TradePrices::Commission(charge), percent);
  // The percentage applies to the whole stall: 3 x 15 = 45 becomes 54 with 20 and 36 with -20. An
  // empty one leaves 2 x 10 = 20.
  const struct {
    const char* percent;
    int count, worth, price;
  } stalls[] = {{"20", 3, 15, 54}, {"-20", 3, 15, 36}, {"60", 1, 100, 159}, {"", 2, 10, 20}};
  for (auto& [percent, count, worth, price] : stalls)
    EXPECT_EQ(ProductRules::StallPrice({"WOOD", percent, count}, worth), price) << percent;
}

TEST_F(Shop, CountsAreOfAPeriodAndOfAGroup) {
  ShopAssetData::TheSheet().SetDataFromText(R"([{"key":"A","group":"G","refresh":"DAILY","count":1},
      {"key":"B","group":"G","refresh":"DAILY"},{"key":"ONCE","count":1},{"key":"NEXT","prev":"ONCE"}])",
                                            1);
  auto& history = DataControl::shopData->history;
  history["G"] = {"20260105", "", 1};
  history["ONCE"] = {"ALL", "", 1};
  // Only the group G has a record, yet A and B both count 1: members of a group share their
  // purchases.
  EXPECT_EQ(ShopControl::GetBuyCount("A"), 1);
  EXPECT_EQ(ShopControl::GetBuyCount("B"), 1);
  EXPECT_TRUE(ShopControl::IsDisplay(*ShopAssetData::GetData("A"))) << "it comes back tomorrow";
  EXPECT_FALSE(ShopControl::IsDisplay(*ShopAssetData::GetData("ONCE")));
  EXPECT_TRUE(ShopControl::IsPrevComplete(*ShopAssetData::GetData("NEXT")));
  // A day later the record belongs to a period that is over. Asking for the count gives 0 and also
  // moves the stored record to the new day.
  TimeControl::SetTimestamp(monday + Calendar::DAY);
  EXPECT_EQ(ShopControl::GetBuyCount("A"), 0);
  EXPECT_EQ(history.At("G").type, "20260106");
  EXPECT_FALSE(DataControl::shopData->IsSet()) << "who looks fills nothing";
}

TEST_F(Shop, MyGuildsPointsAreACurrency) {
  EXPECT_EQ(PropertyControl::GetProperty("GP"), 0) << "no guild";
  const Ptr<GuildData> before = std::exchange(GuildControl::MyGuildData, Make<GuildData>());
  GuildControl::MyGuildData->p = 70;
  EXPECT_EQ(PropertyControl::GetProperty("GP"), 70);
  // MyGuildData is static, so the previous value goes back for the tests that follow.
  GuildControl::MyGuildData = before;
}

TEST_F(Shop, AVideoThatFailsBlocksNoOther) {
  phone->fails = true;
  Video();
  EXPECT_EQ(told, "missed ");
  EXPECT_EQ(ApplicationManager::PauseMode, "");
  phone->fails = false;
  Video();
  Video();
  // The failed attempt and the one now running. The third request, made while a video is open, is
  // dropped without an answer, which is why told gains a single "watched " below.
  EXPECT_EQ(phone->shown, 2) << "one at a time";
  EXPECT_EQ(ApplicationManager::PauseMode, "ADS");
  phone->video->Finish(true);
  EXPECT_EQ(told, "missed watched ");
  Video();
  AdsControl::Dispose();  // a restart
  // The phone still reports the end of the video after Dispose; the callback belongs to the time
  // before and must not be called.
  phone->video->Finish(true);
  EXPECT_EQ(told, "missed watched ") << "whoever is here now has watched nothing";
  EXPECT_EQ(ApplicationManager::PauseMode, "");
  phone->isReady = false;
  Video();
  EXPECT_TRUE(Toasts("NOT_AVAILABLE_ADS"));
  // With videos bought off the reward comes at once, although the phone has none ready. The
  // request just before it got a toast and no answer.
  DataControl::shopData->history["ads"] = {"ALL", "", 1};
  Video();
  EXPECT_EQ(told, "missed watched watched ");
}

TEST_F(Shop, MoneyIsAnsweredOnceWhateverCameOfIt) {
  // Each payment leads to exactly one call of the handler; since the text is appended, a second
  // call would show as a doubled word. Pending, Cancelled and Failed all arrive as no success, and
  // only Paid brings a message.
  const struct {
    Phone::Payment payment;
    const char* told;
    bool isToasted;
  } cases[] = {{Phone::Paid, "bought", true},
               {Phone::Pending, "nothing", false},
               {Phone::Cancelled, "nothing", false},
               {Phone::Failed, "nothing", false}};
  for (auto& [payment, wanted, isToasted] : cases) {
    phone->payment = payment;
    told.clear();
    EXPECT_TRUE(ShopControl::Buy("CASH_100", false,
                                 [this](JSONResponse& answer) { told += answer.IsSuccess() ? "bought" : "nothing"; }));
    EXPECT_EQ(told, wanted);
    Pass(0.3f);
    EXPECT_EQ(Driver::Shown("DisappearAlertUI"), isToasted) << payment;
    // The message has to be gone before the next case checks that none is shown.
    Pass(4);
  }
  DataControl::shopData->history["STEP_1"] = {"ALL", "", 1};
  EXPECT_FALSE(ShopControl::CheckCostAndBuy(*ShopAssetData::GetData("STEP_1"), false,
                                            [this](JSONResponse&) { told = "asked"; }));
  // The word is left from the last case above; the handler would have overwritten it with "asked".
  EXPECT_EQ(told, "nothing") << "bought out: nobody pays for it";
}

TEST_F(Shop, AsksBeforeItTakesAndSaysWhatIsShort) {
  DataControl::MyLoadData->propertyData->gold = 60;
  DataControl::MyLoadData->propertyData->cash = 40;
  DataControl::MyLoadData->propertyData->mile = 4;
  // The purse holds 60 gold, 40 cash and 4 mile, and the values lie exactly at or one above these.
  // In the fifth case one mile is missing, and at "cash":1 a single unit of cash covers it, so it
  // may still be bought.
  const struct {
    const char *members, *question, *toast;
  } cases[] = {
      {R"("cost":{"type":"PROPERTY","sub":"CASH","value":40})", "ConfirmUsePopup", ""},
      {R"("cost":{"type":"PROPERTY","sub":"CASH","value":41})", "MConfirm", ""},  // to where crystals are sold
      {R"("cost":{"type":"PROPERTY","sub":"GOLD","value":61})", "", "NOT_ENOUGH_PROPERTY"},
      {R"("cost":{"type":"PROPERTY","sub":"MILE","value":4},"cash":1)", "ConfirmUsePopup", ""},
      {R"("cost":{"type":"PROPERTY","sub":"MILE","value":5},"cash":1)", "ConfirmUsePopup", ""},  // a crystal for one
      {R"("cost":{"type":"ADS"},"start":"2030-01-01T00:00:00Z")", "", "NOT_READY"},
      {R"("cost":{"type":"ADS"},"end":"2020-01-01T00:00:00Z")", "", "PERIOD_EXPIRED"}};
  for (auto& [members, question, toast] : cases) {
    ShopAssetData::TheSheet().SetDataFromText(R"([{"key":"P",)" + std::string(members) + "}]", 1);
    // False in all cases: either a popup asks first or the purchase is refused, so nothing is
    // taken by this call itself.
    EXPECT_FALSE(ShopControl::CheckCostAndBuy(*ShopAssetData::GetData("P"), false)) << members;
    Pass(0.4f);
    // An empty question means that no popup at all may be open.
    EXPECT_EQ(*question ? Driver::Shown(question) : MUIManager::PopupCount() == 0, true) << members;
    if (*toast) EXPECT_TRUE(Toasts(toast)) << members;
    MUIManager::CloseAllPopup();
    Pass(4);
  }
}

TEST_F(Shop, ADailyProductOfALongEventComesBackEachDay) {
  ShopAssetData::TheSheet().SetDataFromText(R"([{"key":"P","refresh":"DAILY","count":1,"end":"2026-01-08T00:00:00Z",
      "cost":{"type":"PROPERTY","sub":"GOLD","value":1},"rewards":[{"type":"ADD_ITEM","sub":"WOOD","value":1}]}])",
                                            1);
  DataControl::shopData->history["P"] = {"20260105", "", 1};
  const auto before = std::exchange(TimeControl::AskServer, &Monday);
  TimeControl::GetTimestamp();  // from now on it ticks
  auto cell = MUIManager::Spawn<ShopProductNormalCell>(MUIManager::Instance()->UICanvasTrans->object);
  // Changes the shared row itself; the cell shows it only after the next SetData.
  ShopAssetData::GetData("P")->level = "99";
  cell->SetData(ShopAssetData::GetData("P"));
  EXPECT_TRUE(cell->LevelLimitGO->Active() && !cell->TimeLimitGO->Active()) << "the level alone";
  ShopAssetData::GetData("P")->level = "";
  cell->SetData(ShopAssetData::GetData("P"));
  // Once the level no longer hides it, the time left until the end is shown, even while today's
  // one piece is sold out.
  EXPECT_TRUE(cell->TimeLimitGO->Active());
  EXPECT_TRUE(cell->soldOutGO->Active());
  // No SetData here: the cell has to notice the new day by itself while frames run.
  TimeControl::SetTimestamp(monday + Calendar::DAY);
  Pass(1.5f);
  EXPECT_FALSE(cell->soldOutGO->Active());
  // 9 January is past the end on the 8th, so the cell removes itself and the pointer to it turns
  // empty.
  TimeControl::SetTimestamp(monday + 4 * Calendar::DAY);
  Pass(1.5f);
  EXPECT_FALSE(cell) << "the event is over";
  // Stops the ticking clock before the usual way to ask the server is put back.
  TimeControl::Dispose();
  TimeControl::AskServer = before;
}

TEST_F(Shop, APlaceSellsToTheLevelsOfItsRows) {
  // The part shared by all four rows; it starts with a comma because it follows the level.
  const std::string sold = R"(,"count":3,"refresh":"DAILY","cost":{"type":"PROPERTY","sub":"GOLD","value":30},)"
                           R"("rewards":[{"type":"ADD_ITEM","sub":"HERB","value":2}]})";
  ShopAssetData::TheSheet().SetDataFromText(R"([{"key":"SOME","place":"RUINS","level":"10~12,20")" + sold +
                                                R"(,{"key":"ALL","place":"RUINS","level":"0")" + sold +
                                                R"(,{"key":"NONE","place":"RUINS","level":"ten")" + sold +
                                                R"(,{"key":"ELSEWHERE","place":"COOPERATION","level":"0")" + sold + "]",
                                            1);
  const auto& sheet = ShopAssetData::dataDic;
  std::string listed;
  for (int level : {9, 10, 12, 13, 20})
    for (auto [key, row] : sheet)
      if (row->place == "RUINS" && ProductRules::IsForLevel(*row, level)) listed += key.substr(0, 1);
  // Rows come in sheet order, SOME before ALL. Level 9 gives A, 10 and 12 give SA, 13 gives A, 20
  // gives SA. "10~12,20" is a range plus a single level, "0" admits everyone, and "ten", which is
  // no number, admits nobody.
  EXPECT_EQ(listed, "ASASAASA");
  // On a row with a place, a level outside its list counts as LEVEL_LIMIT.
  EXPECT_EQ(ProductRules::StateOf(*ShopAssetData::GetData("SOME"), 13, 0, monday), PRODUCT_STATE::LEVEL_LIMIT);

  // No experience puts the player below level 10, so ALL is the only row the ruins have for them.
  DataControl::MyMinoData->exp = 0;
  auto ruins = MUIManager::AddUI<StructureRuinsShopUI>();
  ruins->SetData(DataControl::MyMinoData);
  Pass(0.5f);
  Picture("shop_of_ruins");
  auto helpers = MUIManager::AddUI<CooperationShopUI>();
  helpers->SetData();
  Pass(0.5f);
  Picture("shop_of_helpers");
  EXPECT_EQ(ruins->container->Children().size(), 1u);
  // ELSEWHERE alone belongs to this place; the three rows of the ruins must not appear here.
  EXPECT_EQ(helpers->container->Children().size(), 1u);
}
