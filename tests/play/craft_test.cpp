// A potion from herbs, by taps.
#include <gtest/gtest.h>

#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/items/craft/craft_item_ui.h"
#include "game/items/craft/craft_ui.h"
#include "game/ui/scenes/side_menu_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// There is no SetUp or TearDown here: each test comes home itself and asks for complaints as its
// last step.
struct Workshop : testing::Test {
  Evening evening;
  static void Tap(std::string_view name) {
    TapOn(name);
    Driver::Frames(30);
  }
  // Cells share one name, so they are renamed after their recipes first, and then one can be
  // tapped by key. This is repeated at each call, since cells may have been filled anew; those
  // without a recipe are passed over.
  static void TapRecipe(const std::string& key) {
    for (auto& cell : Object::All<CraftRecipeCell>())
      if (cell->recipeAssetData()) cell->object->name = "recipe " + cell->recipeAssetData()->key;
    Tap("recipe " + key);
  }
  // Empty when the craft page is not the current content.
  static std::string Shown() {  // what the chosen recipe makes
    const auto page = CraftUI::ContentUI().As<CraftItemUI>();
    return page ? page->tf_name->text : "";
  }
  // No entry and a count of 0 both read as 0, so a check need not know whether a used-up item
  // stays in the dictionary.
  static int Mine(const std::string& key) {
    const int* count = DataControl::MyLoadData->inventoryData->data.Find(key);
    return count ? *count : 0;
  }
};

TEST_F(Workshop, MakesPotionsFromHerbsOrGold) {
  evening.ComeHome();
  evening.Give({{"HERB", 3}, {"STONE", 3}});
  Tap("GameMenuUI/bt_menu");
  evening.Picture("menu");
  Tap("MenuPopup/craft");
  ASSERT_TRUE(UntilShown("CraftItemUI"));
  Driver::Frames(60);
  TapRecipe("POTION");
  evening.Picture("recipes");
  Tap("bt_craft");
  EXPECT_TRUE(Driver::Until([] { return Mine("POTION") == 1; }, 10));
  Driver::Frames(10);
  evening.Picture("made");
  // The potion took 2 of the 3 herbs.
  EXPECT_EQ(Mine("HERB"), 1);

  // The label names the price that is not in use: while herbs pay it offers gold, and after the
  // tap it offers herbs.
  EXPECT_EQ(Driver::Text("swapGO"), "or Gold × 20");
  Tap("swapGO");
  EXPECT_EQ(Driver::Text("swapGO"), "or Herbs × 2");
  // Four taps raise the amount from 1 to 5, and with the potion made before that makes 6.
  for (int i = 0; i < 4; ++i) Tap("plus");
  evening.Picture("for_gold");
  Tap("bt_craft");
  EXPECT_TRUE(Driver::Until([] { return Mine("POTION") == 6; }, 10));
  ASSERT_TRUE(UntilShown("CraftResultUI"));
  Driver::Frames(90);
  evening.Picture("results");
  Tap("CraftResultUI/bt_ok");
  evening.Give({{"HERB", 9}});
  Tap("bt_craft");
  EXPECT_TRUE(Driver::Until([] { return Mine("POTION") > 6; }, 10));
  // The 1 herb left and the 9 given are all still there, although there are now enough to pay
  // with.
  EXPECT_EQ(Mine("HERB"), 10) << "who brews for gold goes on brewing for gold";
  Driver::Frames(90);
  // The result window may or may not appear after this craft, and an open one would cover the side
  // menu tapped next.
  if (Driver::Shown("CraftResultUI/bt_ok")) Tap("CraftResultUI/bt_ok");

  MLocaleManager::SetISOCode("ko");
  // Names the entries by key, so that the tap finds its target whatever language the labels are
  // in.
  for (auto& entry : Object::All<GameSideMenuItemUI>())
    if (entry->data) entry->object->name = entry->data->key;
  Tap("CRAFT_EQUIP");
  Driver::Frames(60);
  evening.Picture("gear_ko");
  MLocaleManager::SetISOCode("en");
  Driver::Back();
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("ShopTimeSalePopup"));
  Driver::Back();  // out of the menu
  EXPECT_TRUE(UntilShown("ShopTimeSalePopup")) << "who has made so much gets an offer, once back in the world";
  Driver::Frames(30);
  Driver::Back();
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Workshop, APotionIsAMealAtTheBonfire) {
  evening.ComeHome();
  auto& world = evening.Server().TheWorld();
  auto& me = evening.Me();
  evening.Give({{"POTION", 2}});
  server::Changes(world, me).Entry("LoadData", "effect", "P_HP", 1);  // brewed stronger once
  me.Character()["hp"] = 20;
  ASSERT_TRUE(Driver::Until([] { return Mine("POTION") == 2; }, 10));
  TargetControl::SetCurrentSpotAndEvent("b1", "BONFIRE");
  ASSERT_TRUE(UntilShown("EventChoiceButtonUI"));
  Driver::Frames(150);  // on the way there
  evening.Picture("bonfire");
  // The quotes make the driver look for a text instead of a name; it is fetched through the locale
  // so that it matches what is shown.
  Tap("\"" + MLocaleManager::Get("EAT") + "\"");
  ASSERT_TRUE(UntilShown("ItemSelectPopupUI"));
  Driver::Frames(30);
  evening.Picture("meal");
  EXPECT_TRUE(Driver::Shown("\"+60\"")) << "what it will give me";
  Tap("ItemSelectItemUI/button");
  EXPECT_TRUE(Driver::Until([] { return Mine("POTION") == 1; }, 10));
  // 20 health and the 60 that were promised; more is allowed, as health may also grow by other
  // means meanwhile.
  EXPECT_GE(me.Character().at("hp").to_number<int>(), 80);
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Workshop, ComesBackFromWhateverCoveredIt) {
  evening.ComeHome();
  // The second round starts with what the first left in the pool, so state that clings to a reused
  // page would show.
  for (int round = 0; round < 2; ++round) {
    OpenByName("CraftUI.SetUI(ITEM)");
    ASSERT_TRUE(UntilShown("CraftItemUI"));
    const std::string chosen = Shown();
    Tap("resultItemCell");
    ASSERT_TRUE(UntilShown("ItemPopup"));
    if (round == 0) evening.Picture("potion");
    Driver::Back();
    EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("ItemPopup"); }, 5));
    OpenByName("ShopUI.SetUI(PRODUCT)");
    ASSERT_TRUE(UntilShown("ShopProductUI"));
    Driver::Frames(60);
    // Craft is opened a second time above the shop, which covers the first one. The way back leads
    // through the shop to the earlier page, which must still show its own recipe and not the
    // wooden sword.
    OpenByName("CraftUI.SetUI(EQUIP)");
    ASSERT_TRUE(UntilShown("CraftItemUI"));
    Driver::Frames(60);
    EXPECT_EQ(Shown(), "Wooden sword");
    Driver::Back();
    ASSERT_TRUE(UntilShown("ShopProductUI"));
    Driver::Frames(60);
    Driver::Back();
    ASSERT_TRUE(UntilShown("CraftItemUI"));
    Driver::Frames(60);
    EXPECT_EQ(Shown(), chosen);
    Driver::Back();
    EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
    Driver::Frames(60);
  }
  // Both craft pages of each round must have been handed back, or some would still count as
  // spawned.
  EXPECT_EQ(MObjectPool::CountSpawned("Prefab/UI/items/craft/CraftItemUI"), 0);
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

}
