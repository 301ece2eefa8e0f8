// The bag, what is worn, and the forge, by taps.
#include <gtest/gtest.h>

#include "game/items/cells/inventory_item_cell.h"
#include "game/items/forge/inventory_reinforce_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Plays the bag and the forge by taps and compares what the display shows with the player's record
// on the server. Cells are named after the item they show, so that a test can tap them by list and
// key. Where an outcome hangs on chance, the draws are laid down before the tap. The tests cover
// breaking and mending, enchanting, the goal for several pieces, a run that is stopped or cut off,
// and loot that comes in under a finger.
struct Forge : testing::Test {
  Evening evening;
  server::World& World() { return evening.Server().TheWorld(); }
  // Reads the server's record and not the display, so a check through it holds only once the
  // request has been answered. That is why most callers wait with Until.
  const server::json::object& Bag(const char* list) { return evening.Me().Model("InventoryData").at(list).as_object(); }
  int Level() { return Bag("changeableItemDic").at("i1").at("lv").to_number<int>(); }

  static void Tap(std::string_view name) {
    TapOn(name);
    Driver::Frames(30);
  }
  static void NameCells() {  // by the thing that they show
    for (auto& cell : Object::All<InventoryItemCell>())
      if (cell->invenItemData()) cell->object->name = cell->invenItemData()->key;
  }
  // Names are given anew before each tap, because a cell may show another item by now. The list is
  // part of the path, since the same item can appear in more than one place on a page.
  static void TapIn(const std::string& list, const std::string& item) {
    NameCells();
    Tap(list + "/" + item);
  }
  bool Work(std::string_view button, double share, const std::function<bool()>& brings) {  // nothing is luckier than 0
    if (!UntilShown(button)) return false;
    Driver::Frames(30);
    // The draws are set only once the button is there, just before the tap. There are 99 equal
    // ones, so the outcome does not depend on how many a blow uses: 0 succeeds, 0.99 leaves the
    // sword as it was, and 0.65 breaks it at level 6.
    World().luck.NextDraws(server::List<double>(99, share));
    Driver::Tap(button);
    const bool has = Driver::Until(brings, 10);
    // Puts ordinary luck back whether or not the wait succeeded, so that no leftover draws reach
    // the next step. The result is kept in has until then.
    World().luck = server::Luck(1);
    return has;
  }
};

TEST_F(Forge, MakesASwordStrongerUntilItBreaksAndIsMended) {
  evening.ComeHome();
  evening.Give({{"STONE_R", 9}, {"STONE_B", 2}, {"STONE_E", 1}, {"POTION", 3}});
  Tap("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(60);
  evening.Picture("bag");
  TapIn("itemContainer", "SWORD_1");
  evening.Picture("sword");
  const auto isWorn = [&] { return evening.Me().Model("Preset").at("equip").as_object().contains("WEAPON"); };
  Tap("ItemEquipInfoPopup/bt_unequip");
  EXPECT_TRUE(Driver::Until([&] { return !isWorn(); }, 10));
  Driver::Frames(30);
  evening.Picture("bare");
  Tap("ItemEquipInfoPopup/bt_equip");
  EXPECT_TRUE(Driver::Until(isWorn, 10));
  Tap("ItemEquipInfoPopup/bt_reinforce");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  TapIn("materialContainer", "STONE_R");
  evening.Picture("forge");
  ASSERT_TRUE(Work("forge", 0.99, [] { return Driver::Shown("DisappearAlertUI"); }));
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), "It stays as it was");
  // One blow leaves one effect in the container. Another page is opened over the forge and closed
  // again, and the effect must be gone by then.
  const auto& blows = Object::Any<InventoryReinforceUI>()->effectContainer;
  EXPECT_EQ(blows->Children().size(), 1u);
  OpenByName("CraftUI.SetUI(EQUIP)");
  ASSERT_TRUE(UntilShown("CraftItemUI"));
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  EXPECT_TRUE(blows->Children().empty()) << "whoever comes back sees no old one";
  // Each round waits for its own level on the server before the next blow, so six blows lead from
  // 0 to 6 without skipping one.
  for (int level = 1; level <= 6; ++level) {
    ASSERT_TRUE(Work("forge", 0, [&] { return Level() == level; }));
    Driver::Frames(60);
  }
  evening.Picture("stronger");

  ASSERT_TRUE(Work("forge", 0.65, [&] { return !Bag("broken").empty(); }));  // now the hammer takes its time
  ASSERT_TRUE(UntilShown("DirectReinforceUI/bt_OK"));
  evening.Picture("broken");
  EXPECT_EQ(Object::Any<DirectReinforceUI>()->itemCell->object->Scale().x, 0) << "nothing is left of it";
  Tap("DirectReinforceUI/bt_OK");

  OpenByName("InventoryUI.SetUI(RESTORE)");
  ASSERT_TRUE(UntilShown("InventoryRestoreUI"));
  TapIn("equipContainer", "SWORD_1");
  TapIn("materialContainer", "STONE_B");
  evening.Picture("mend");
  ASSERT_TRUE(Work("bt_restore", 0, [&] { return Bag("broken").empty(); }));
  ASSERT_TRUE(UntilShown("DirectRestoreUI/bt_OK"));
  evening.Picture("mended");
  Tap("DirectRestoreUI/bt_OK");
  EXPECT_EQ(Level(), 6) << "back with its level";
  // The sword is back at level 6, where a blow has just broken it. So the page must open with the
  // choice still to be made, and not with the sword already laid in.
  OpenByName("InventoryUI.SetUI(REINFORCE)");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  EXPECT_TRUE(Driver::Shown("InventoryReinforceUI/chooseGO")) << "what may break is the player's choice";

  OpenByName("InventoryUI.SetUI(ENCHANT)");
  ASSERT_TRUE(UntilShown("InventoryEnchantUI"));
  TapIn("equipContainer", "SWORD_1");
  TapIn("materialContainer", "STONE_E");
  Tap("enchant");
  Driver::Frames(60);
  evening.Picture("enchanted");
  EXPECT_TRUE(Bag("changeableItemDic").at("i1").at("addition").as_object().contains("ENCHANT"));
  TapIn("chooseGO", "STONE_E");  // it was the last one
  EXPECT_TRUE(UntilShown("ItemPopup")) << "where to find another";
  Driver::Back();
  {
    // Bag gives read-only access, so the entry is copied, changed and written back through
    // Changes. Level 10 is reached without forging, and the page must then refuse to go further.
    boost::json::value strongest = Bag("changeableItemDic").at("i1");
    strongest.at("lv") = 10;
    server::Changes(World(), evening.Me()).Entry("InventoryData", "changeableItemDic", "i1", strongest);
  }
  OpenByName("InventoryUI.SetUI(REINFORCE)");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  TapIn("equipContainer", "SWORD_1");
  TapIn("materialContainer", "STONE_R");
  evening.Picture("strongest");
  EXPECT_EQ(Driver::Text("InventoryReinforceUI/chooseGO"), "It cannot grow any stronger.");
}

TEST_F(Forge, TakesNoPowerThatIsThereUnasked) {
  evening.ComeHome();
  evening.Give({{"STONE_E", 5}, {"SWORD_2", 1}});
  Driver::Frames(30);
  const auto stones = [&] { return server::CountOf(evening.Me(), "STONE_E"); };
  const auto open = [] {
    OpenByName("InventoryUI.SetUI(ENCHANT)");
    ASSERT_TRUE(UntilShown("InventoryEnchantUI"));
    Driver::Frames(60);
  };
  // No piece is tapped this time, and still a stone is spent, 5 to 4: the page has laid one in by
  // itself. At the second opening it must not, because the power from before would be lost.
  open();
  const std::string before = Driver::Text("InventoryEnchantUI/tf_enchantCount");
  Driver::Tap("enchant");
  // The second tap waits for the answer to the first, so it meets a page on which the new power
  // has already arrived.
  AwaitAnswers();
  Driver::Tap("enchant");  // a quick thumb
  Driver::Frames(60);
  EXPECT_EQ(stones(), 4) << "what has just come stays";
  EXPECT_NE(Driver::Text("InventoryEnchantUI/tf_enchantCount"), before);
  evening.Picture("enchant_anew");
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  open();
  evening.Picture("enchant_again");
  Driver::Tap("enchant");
  EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "it asks for a piece";
  Driver::Frames(60);
  EXPECT_EQ(stones(), 4);
  TapIn("equipContainer", "SWORD_1");
  Tap("enchant");
  EXPECT_TRUE(Driver::Until([&] { return stones() == 3; }, 10)) << "who wants another power may";

  OpenByName("InventoryUI.SetUI(REINFORCE)");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  // No such stone was given in this test, so the tap goes by the whole page and not by the
  // container of materials.
  TapIn("InventoryReinforceUI", "STONE_R");
  EXPECT_TRUE(UntilShown("ItemPopup")) << "where to find one";
  evening.Picture("stoneless");
}

TEST_F(Forge, LeavesTheGoalAloneWhenAPieceIsTakenBack) {
  evening.ComeHome();
  evening.Give({{"STONE_R", 60}, {"COAT_2", 1}, {"HAT_2", 1}});
  {
    boost::json::value strong = Bag("changeableItemDic").at("i2");
    strong.at("lv") = 7;
    server::Changes(World(), evening.Me()).Entry("InventoryData", "changeableItemDic", "i2", strong);
  }
  OpenByName("InventoryUI.SetUI(REINFORCE)");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  Tap("bt_several");
  const auto goal = [] { return Driver::Text("InventoryReinforceUI/tf_targetLevel"); };
  TapIn("equipContainer", "SWORD_1");
  TapIn("equipContainer", "HAT_2");
  EXPECT_EQ(goal(), "1");
  // The first tap adds the coat and the second takes it back. It is done twice, so that a goal
  // which creeps up a little each time is noticed as well.
  for (int time = 0; time < 2; ++time) {
    TapIn("equipContainer", "COAT_2");
    TapIn("equipContainer", "COAT_2");
    EXPECT_EQ(goal(), "1");
  }
  TapIn("materialContainer", "STONE_R");
  // The sword and the hat are to rise one level each, so two draws of 0 are laid ready.
  World().luck.NextDraws({0, 0});
  Tap("forge");
  // The sword's level alone is not enough, since the hat may still be in work. The run is over
  // when the stop button has gone.
  ASSERT_TRUE(Driver::Until([&] { return Level() == 1 && !Driver::Shown("bt_stop"); }, 10));
  TapIn("equipContainer", "COAT_2");
  EXPECT_EQ(goal(), "1") << "nor does one that is added raise the others";
  TapIn("equipContainer", "COAT_2");
  EXPECT_EQ(goal(), "1");
  EXPECT_FALSE(Driver::Shown("mayBreakGO"));
  // Six steps up from a goal of 1 lead to 7, and that last step is the first that may break a
  // piece.
  for (int i = 0; i < 6; ++i) {
    Driver::Tap("InventoryReinforceUI/bt_up");
    Driver::Frames(10);
  }
  EXPECT_TRUE(Driver::Shown("mayBreakGO")) << "from level 6 to 7";
  evening.Picture("goal");
}

TEST_F(Forge, WorksOnSeveralPiecesUntilItIsStopped) {
  evening.ComeHome();
  evening.Give({{"STONE_R", 60}, {"SWORD_1", 2}});
  // The lowest level among all pieces, so waiting for 2 means that every one has got there. The 99
  // is only a start above any level used here.
  const auto least = [&] {
    int level = 99;
    for (auto& [id, thing] : Bag("changeableItemDic")) level = std::min(level, thing.at("lv").to_number<int>());
    return level;
  };
  const auto open = [&] {
    OpenByName("InventoryUI.SetUI(REINFORCE)");
    ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
    Tap("bt_several");
    for (auto& cell : Object::All<InventoryItemCell>())
      if (cell->object->Parent()->name == "equipContainer") cell->OnClickItem();
    TapIn("materialContainer", "STONE_R");
    for (int i = 0; i < 9; ++i) {
      Driver::Tap("InventoryReinforceUI/bt_up");
      Driver::Frames(5);
    }
  };
  open();
  evening.Picture("several");
  ASSERT_TRUE(Work("forge", 0, [&] { return least() >= 2; }));
  evening.Picture("running");
  Tap("bt_stop");
  Driver::Frames(60);
  // Read only after 60 frames, because a blow that was under way at the stop may still land. From
  // then on the level must hold still.
  const int reached = least();
  Driver::Frames(240);
  EXPECT_EQ(least(), reached) << "nothing more is spent";
  EXPECT_FALSE(Driver::Shown("bt_stop"));

  ASSERT_TRUE(Work("forge", 0, [&] { return least() > reached; }));
  // The run is cut off by leaving the place and not by the stop button. Afterwards the bag must
  // still open and close as usual, which shows that nothing of the run holds the screen.
  PlaceControl::Move("VILLIGE");  // the screen closes in the middle
  ASSERT_TRUE(Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::OPEN; }));
  Driver::Frames(200);
  Tap("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(60);
  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return SubSceneControl::state.Current() == SCENE_MODE::OPEN; }, 10));
}

TEST_F(Forge, TakesATapWhileLootComesIn) {
  evening.EnterWorld();
  const auto find = [&](const char* item) { evening.Give({{item, 1}}); };
  find("STONE_R");
  find("STONE_B");
  OpenByName("InventoryUI.SetUI(REINFORCE)");
  ASSERT_TRUE(UntilShown("InventoryReinforceUI"));
  Driver::Frames(60);
  for (const char* loot : {"STONE_R", "POTION", "SWORD_2"}) {  // also another stone of the kind that is touched
    NameCells();
    for (const char* name : {"equipContainer/SWORD_1", "materialContainer/STONE_R"}) {
      const Area cell = Driver::Where(name);
      // Pressed and released by hand, not tapped, so that the loot can come in between. The finger
      // goes to the middle of the cell as it lay before: a corner at 100 and a width of 80 give
      // 140.
      Driver::Press(0, cell.min + cell.size * 0.5f);
      Driver::Frames(2);
      find(loot);
      Driver::Frames(10);
      Driver::Release(0);
      Driver::Frames(2);
    }
    const auto screen = Object::Any<InventoryReinforceUI>();
    ASSERT_TRUE(screen->equipItemTrans->invenItemData() && screen->materialItemTrans->invenItemData()) << loot;
    EXPECT_EQ(screen->equipItemTrans->invenItemData()->key, "SWORD_1") << loot;
    EXPECT_EQ(screen->materialItemTrans->invenItemData()->key, "STONE_R") << loot;
    screen->SetData();
  }
}

}
