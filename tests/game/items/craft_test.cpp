/*
 * Drives the craft page from its rules to its result popup. The fixture swaps in a fresh player
 * record and adds two recipes, one payable in wood or gold and one of wood alone with a daily
 * limit. Some tests ask CraftControl directly; most open the page, tap through it and read its
 * texts, buttons and gauge. Records, recipes and the limit are static, so they are set before the
 * page opens and cleared after each test.
 */
#include <boost/json.hpp>

#include "engine/ui/input.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_progress.h"
#include "game/items/craft/craft_item_ui.h"
#include "game/items/craft/craft_result_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

// Midnight UTC in milliseconds, so one second less still belongs to the day before.
constexpr int64_t monday = 1767571200000;  // 5 January 2026
// Has the form of TimeControl::AskServer and answers with the same moment each time, without
// waiting for anything.
Task<std::optional<int64_t>> Monday() { co_return monday; }

struct Crafting : ScreensOfGame {
  Crafting() {
    MLocaleManager::SetISOCode("en");
    // Has to come before Own, which writes straight into this record.
    DataControl::MyLoadData = Make<LoadData>();
    DataControl::MyLoadData->propertyData->gold = 100;
    InventoryControl::Init();
    Own("WOOD", 7);
    // One slot with two ways to pay: 2 wood or 20 gold.
    Recipe(R"({"key":"WOOD","category":"SEASON","goods":[["WOOD","GOLD"]],"count":[[2,20]],"fixP":75,
      "enrollEvent":[{"type":"ADD_ITEM","sub":"WOOD","value":1}]})");
    // Two slots, both of wood. Each piece adds 12.5 to the chance, so one in each makes 25%.
    Recipe(R"({"key":"GOLD","category":"SEASON","goods":[["WOOD"],["WOOD"]],"count":[[1],[1]],"percent":[[12.5],[12.5]],
      "limit":"LIMITED",
      "enrollEvent":[{"type":"ADD_ITEM","sub":"SWORD_1","value":1}]})");
    auto mission = Make<MissionAssetData>();
    mission->key = "LIMITED";
    mission->type = "DAILY";
    mission->limit = 10;
    MissionAssetData::rows.rows["LIMITED"] = mission;
    Made(0);
  }
  ~Crafting() override {
    for (const char* key : {"WOOD", "GOLD"}) RecipeAssetData::rows.rows.Remove(key);
    MissionAssetData::rows.rows.Remove("LIMITED");
    MissionControl::MissionValueDataDic.Remove("LIMITED");
    DataControl::MyLoadData = {};
  }
  // Sets the count already made under the mission's key, against its limit of 10.
  static void Made(int count) {  // of what has a limit
    auto data = Make<MissionValueData>();
    data->value = count;
    MissionControl::MissionValueDataDic["LIMITED"] = data;
  }
  // Writes the count without any notice. Where an open page must react, the tests go through
  // SetDictionaryData or SetFieldData instead.
  static void Own(const std::string& key, int count) { DataControl::MyLoadData->inventoryData->data[key] = count; }
  static void Recipe(const std::string& json) {
    auto row = Make<RecipeAssetData>();
    FromText(*row, json);
    RecipeAssetData::rows.rows[row->key] = row;
  }
  Lease<CraftItemUI> Open() {
    auto page = MUIManager::AddUI<CraftItemUI>();
    page->SetData("SEASON");
    Pass(0.5f);
    return page;
  }
};

}

TEST_F(Crafting, IsPossibleWithWhatIOwnAndWithinTheLimit) {
  const auto recipe = RecipeAssetData::GetData("WOOD"), limited = RecipeAssetData::GetData("GOLD");
  const GoodsChoice wood({"WOOD"}, {2}), gold({"GOLD"}, {20}), free({"WOOD"}, {0});
  // The first row gives 7 / 2 = 3. With two choices the scarcer one decides, 3 by wood against 100
  // / 20 = 5 by gold. A cost of 0 stops at 99, and a limit of 10 with 8 made leaves 2. The most
  // never falls below 1, even when nothing can be made or 12 are made already. IsCraftable doesn't
  // see the choice, so 0 wood still passes thanks to the gold.
  const struct {
    int wood, gold, made;
    const RecipeAssetData& recipe;
    List<GoodsChoice> chosen;
    bool isCraftable;
    int most;
  } cases[] = {
      {7, 100, 0, *recipe, {wood}, true, 3},     {0, 100, 0, *recipe, {wood}, true, 1},  // by the other material
      {0, 19, 0, *recipe, {gold}, false, 1},     {7, 100, 0, *recipe, {wood, gold}, true, 3},
      {7, 100, 0, *recipe, {free}, true, 99},    {70, 100, 8, *limited, {wood}, true, 2},
      {70, 100, 10, *limited, {wood}, false, 1}, {70, 100, 12, *limited, {wood}, false, 1}};
  for (auto& row : cases) {
    Own("WOOD", row.wood);
    DataControl::MyLoadData->propertyData->gold = row.gold;
    Made(row.made);
    EXPECT_EQ(CraftControl::IsCraftable(row.recipe), row.isCraftable) << row.wood << " wood, made " << row.made;
    EXPECT_EQ(CraftControl::GetMaxCraftCount(row.recipe, row.chosen), row.most)
        << row.wood << " wood, made " << row.made;
  }
  // 150% of 7 is 10.5, cut down to 10. An effect carries its number as the last piece of sub, so
  // the text is rewritten there; 0% yields no ability.
  EXPECT_EQ(CraftControl::GetModAbility({"ADD_HP", "", 7}, 150)->value, 10);
  EXPECT_EQ(CraftControl::GetModAbility({"SET_EFFECT", "ATTACK:ADD:7"}, 150)->sub, "ATTACK:ADD:10");
  EXPECT_FALSE(CraftControl::GetModAbility({"ADD_HP", "", 7}, 0));
}

TEST_F(Crafting, NamesTheOtherWayToPay) {
  // Wood is the choice the page opens with, and the 100 gold would still pay for it.
  Own("WOOD", 0);
  Open();
  Driver::Tap("bt_craft");
  EXPECT_TRUE(Toasts("CRAFT_BY_OTHER"));
}

TEST_F(Crafting, IsSetByTaps) {
  auto page = Open();
  EXPECT_EQ(page->tf_name->text, "Wood");
  EXPECT_EQ(page->tf_percent->text, "75%");
  // Five taps from 1, yet it stops at 3, as 7 wood pay for no more.
  for (int i = 0; i < 5; ++i) page->OnClickCountPlus();
  EXPECT_EQ(page->tf_count->text, "3");
  Picture("craft_many");
  Driver::Tap("swapGO");  // to gold: 5 × 20
  Pass(0.2f);
  page->OnClickCountMax();
  EXPECT_EQ(page->tf_count->text, "5");
  // Back to wood the 5 can't stand, and the count drops to 3 by itself.
  Driver::Tap("swapGO");
  Pass(0.2f);
  EXPECT_EQ(page->tf_count->text, "3");

  page->SetData(RecipeAssetData::GetData("GOLD"));
  EXPECT_EQ(page->tf_percent2->text, "25%");
  // From 25% six steps of 12.5 reach the top, so nine go past it and the chance must stay at 100%.
  for (int i = 0; i < 9; ++i) page->OnClickPercentPlus();
  EXPECT_EQ(page->tf_percent2->text, "100%");
  Pass(0.1f);
  Picture("craft_chance");
  Made(10);
  Driver::Tap("bt_craft");
  EXPECT_TRUE(Toasts("OUT_OF_LIMIT"));
  // Lifts the limit, so that the next refusal can only be about the wood.
  Made(0);
  Own("WOOD", 3);  // enough for less
  Pass(2);
  Driver::Tap("bt_craft");
  EXPECT_TRUE(Toasts("NOT_ENOUGH_MATERIAL"));

  const auto list = page->recipeContainer->Above<Scroll>();
  page->SetData("EQUIP");
  Pass(0.1f);
  // A share of 0 is the bottom and 1 the top. Leaving the category and coming back must forget the
  // old place.
  list->SetShare({0, 0});
  page->SetData("ITEM");
  page->SetData("EQUIP");
  Pass(0.1f);
  EXPECT_EQ(list->Share().y, 1) << "from the top";
  // Ends up as the final gear recipe in sheet order, the farthest one to scroll to.
  Ptr<RecipeAssetData> last;
  for (auto [key, recipe] : RecipeAssetData::dataDic)
    if (recipe->category == "EQUIP") last = recipe;
  page->SetData(last);
  EXPECT_TRUE(Driver::Until([&] { return list->Share().y < 0.1f; }, 2)) << "down to the last one";
  Picture("craft_gear");
  page->Close();
}

TEST_F(Crafting, FollowsWhatIOwn) {
  auto page = Open();
  // Looks the cell up anew at each call, so it also holds when a change of goods rebuilds the
  // cells.
  const auto owned = [&] { return page->goodsContainer->Below<CraftGoodsCell>(false)[0]->tf_save->text; };
  DataControl::MyLoadData->inventoryData->SetDictionaryData("data", {{"WOOD", 9}});
  EXPECT_EQ(owned(), "9");
  Driver::Tap("swapGO");
  Pass(0.2f);
  DataControl::MyLoadData->propertyData->SetFieldData("gold", 30);
  EXPECT_EQ(owned(), "30");
  // With 30 gold the count can't go above 1. The other 30 arrive between press and release, which
  // raises the most to 3, and the tap must still count.
  const Area plus = Driver::Where("CraftItemUI/plus");
  Driver::Press(1, plus.min + plus.size / 2.f);
  Driver::Frames(2);
  DataControl::MyLoadData->propertyData->SetFieldData("gold", 60);
  Driver::Frames(2);
  Driver::Release(1);
  Driver::Frames(2);
  EXPECT_EQ(page->tf_count->text, "2") << "whatever comes in beneath the finger";
  const auto canMake = [&](int recipe) {
    return page->recipeContainer->Below<CraftRecipeCell>(false)[recipe]->alarmGO->Active();
  };
  EXPECT_TRUE(canMake(0) && canMake(1));
  // NULL_OBJECT marks the stack as removed, which is not the same as a count of 0.
  DataControl::MyLoadData->inventoryData->SetDictionaryData("data", {{"WOOD", RefreshableData<>::NULL_OBJECT()}});
  EXPECT_TRUE(canMake(0)) << "of gold";
  // The sprite goes by the chosen material: gold is chosen and pays, wood after the swap does not.
  // The alarm on the recipe goes by either.
  EXPECT_EQ(page->bt_craft->sprite, "key");
  Driver::Tap("swapGO");
  EXPECT_EQ(page->bt_craft->sprite, "soft") << "there is no wood";
  EXPECT_FALSE(canMake(1));
  page->Close();
}

TEST_F(Crafting, BeginsItsLimitsAnewWithTheDay) {
  TimeControl::SetTimestamp(monday - Calendar::SECOND);
  // The old function is kept and put back at the end, because the pointer is static and later
  // tests use it too.
  const auto before = std::exchange(TimeControl::AskServer, &Monday);
  TimeControl::GetTimestamp();  // from now on it ticks
  Pass(0.1f);
  Made(10);
  auto page = Open();
  page->SetData(RecipeAssetData::GetData("GOLD"));
  EXPECT_EQ(page->tf_countLimit->text, "Made 10/10");
  // Nothing calls SetData after this; the page has to notice the new day by its own tick.
  Made(0);
  TimeControl::SetTimestamp(monday + Calendar::HOUR);
  Pass(1.5f);
  EXPECT_EQ(page->tf_countLimit->text, "Made 0/10");
  EXPECT_TRUE(page->recipeContainer->Below<CraftRecipeCell>(false)[1]->alarmGO->Active());
  // Hiding and showing must not stop the countdown, so five minutes later the text has to differ
  // from the copy taken here.
  page->HideImmediate();
  page->Show();  // where another page has covered it
  const std::string left = page->tf_timeLimit->text;
  TimeControl::SetTimestamp(monday + Calendar::HOUR + 5 * Calendar::MINUTE);
  Pass(1.5f);
  EXPECT_NE(page->tf_timeLimit->text, left);
  page->Close();
  TimeControl::Dispose();
  TimeControl::AskServer = before;
}

TEST_F(Crafting, CanBeStoppedBeforeAnythingIsSpent) {
  auto page = Open();
  Driver::Tap("bt_craft");
  Pass(0.5f);
  Picture("craft_process");
  // Half full after half a second, so the whole takes about one; the tolerance allows for uneven
  // frames.
  EXPECT_NEAR(page->processGauge->amount, 0.5f, 0.15f);
  EXPECT_TRUE(Driver::Shown("bt_stop"));
  Driver::Tap("bt_stop");
  Pass(1);
  EXPECT_EQ(page->processGauge->amount, 0);
  EXPECT_FALSE(Driver::Shown("bt_stop"));
  Driver::Tap("bt_craft");  // no curtain is left
  Pass(0.5f);
  EXPECT_TRUE(Driver::Shown("bt_stop"));
  // Closes in the middle of the process, then lets the second pass in which the rest of it would
  // have fallen due.
  page->Close();
  Pass(1);
}

TEST_F(Crafting, ShowsSeveralResultsOneByOne) {
  CraftResultData data;
  // Six entries in result stand for six cells, whatever their values are.
  FromText(data, R"({"result":[0,1,0,2,0,1],"craft":"WOOD","exp":0,"resultItem":null})");
  auto popup = CraftResultUI::Create(data, {});
  auto cells = [&] { return popup->itemContainer->Below<RewardItemUI>(false).size(); };
  Pass(0.4f);
  EXPECT_THAT(cells(), testing::AllOf(testing::Gt(0u), testing::Lt(4u)));
  // The first OK only brings out the remaining cells; the popup stays until the second.
  popup->OnClickOK();  // the rest at once
  Pass(0.3f);
  EXPECT_EQ(cells(), 6);
  Picture("craft_results");
  EXPECT_TRUE(Driver::Shown("CraftResultUI"));
  Driver::Tap("bt_ok");
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("CraftResultUI"));
}

TEST_F(Crafting, CountsAGainUp) {
  auto line = MUIManager::Spawn<CraftEventItemUI>(Object::New("list"));
  line->SetData({"GOLD", "GOLD"}, 120, 0.2f);
  // Read before any time has passed, so the count has to start from zero and not flash the final
  // sum.
  EXPECT_EQ(line->tf_value->text, "+0");
  Pass(1.2f);
  EXPECT_EQ(line->tf_value->text, "+120");
}
