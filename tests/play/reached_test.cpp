// Doors of the world and of the bag, one after the other, by a thumb, with a picture in two languages behind each.
#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "engine/picture/models/model.h"
#include "engine/ui/input.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/place_type.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/forge/item_merge_ui.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/inventory_equip_ui.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/quest/ruins_ui.h"
#include "game/world/events/event_buttons.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/hold_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Each test gets a fresh Evening and starts on the main screen. An ASSERT that fails in SetUp
// keeps the test body from running, so the tests may count on bt_bag having been shown.
struct Reached : testing::Test {
  Evening evening;
  void SetUp() override {
    // The shape has to be known before EnterWorld. SHAPE=720x1280 gives width 720 and height 1280;
    // without the variable Evening keeps its own size.
    if (auto shape = std::getenv("SHAPE")) std::sscanf(shape, "%dx%d", &evening.width, &evening.height);
    evening.EnterWorld();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  }
  server::World& World() { return evening.Server().TheWorld(); }
  // Takes two pictures, for example guild and guild_ko. It ends in English again because the tests
  // compare English words such as "Shell ring" and "Village" afterwards. The frames let the page
  // settle and the new texts be laid out.
  void Look(const std::string& name) {
    Driver::Frames(40);
    evening.Picture(name);
    MLocaleManager::SetISOCode("ko");
    Driver::Frames(10);
    evening.Picture(name + "_ko");
    MLocaleManager::SetISOCode("en");
    Driver::Frames(10);
  }
  // True only if the screen goes away and no MConfirm stands there afterwards, which would mean
  // that Back had reached further than the top layer. MConfirm is looked for only once the screen
  // is gone.
  static bool BackCloses(std::string_view screen) {  // and nothing below it
    Driver::Back();
    return UntilGone(screen) && !Driver::Shown("MConfirm");
  }
  // Gives the cells names that a path can find: an item with changeable data goes by its id, as in
  // itemContainer/i1, another by its key, as in itemContainer/NAME_TAG. Cells without a row keep
  // their name. It names only the cells that exist now, so call it after the bag is open, and
  // again when it has been opened anew or changed.
  static void NameCells() {  // by key or id
    for (auto& cell : Object::All<InventoryItemCell>())
      if (const auto& row = cell->invenItemData())
        cell->object->name = row->changeableItemData ? row->changeableItemData->id : row->key;
  }
  // The buttons come up only near the thing, so they are renamed after their sprite at each try,
  // not once beforehand: HOLD is found as eventButtonContainer/ICON_HOLD. A failed ASSERT leaves
  // this helper alone, and the test that called it goes on to its next line.
  static void TapThingAtHand(const std::string& action) {  // once the hero is there
    ASSERT_TRUE(Driver::Until([&] {
      for (auto& button : Object::All<GameEventButtonUI>()) button->object->name = button->icon->sprite;
      return Driver::Shown("eventButtonContainer/ICON_" + action);
    })) << action;
    TapOn("eventButtonContainer/ICON_" + action);
  }
  // The popup has to come while the finger is still down; a short tap on the same button does
  // something else, as WithoutTheBag shows. The finger is lifted only after the popup was looked
  // for, so that the touch doesn't end as a tap.
  static void HoldFlask() {
    const Area flask = Driver::Where("GameMenuUI/bt_use");
    Driver::Press(0, flask.min + flask.size / 2.f);
    EXPECT_TRUE(UntilShown("ItemUsePopup/SmallItemUI"));
    Driver::Release(0);
  }
  // Counts what the server holds, not what the screen shows, so wait for a sign of the server's
  // answer before comparing.
  int Has(const char* key) { return static_cast<int>(server::CountOf(evening.Me(), key)); }
};

TEST_F(Reached, AWheelInTheGuild) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/guild");
  TapOn("GuildListCell/bt_join");
  ASSERT_TRUE(UntilShown("GuildMainUI"));
  Look("guild");
  TapOn("GuildMainUI/wheel");
  ASSERT_TRUE(UntilShown("GuildSpinUI"));
  Look("wheel");
  // The two turns end in different ways: the first is waited out, the second is cut short by Back.
  // In both the counter goes up to 1/5 or 2/5 before the prize is shown, which is why RewardUI
  // must still be absent right after it.
  for (int turn = 1; turn <= 2; ++turn) {
    TapOn("GuildSpinUI/spin");
    ASSERT_TRUE(
        Driver::Until([&] { return Driver::Text("GuildSpinUI/tf_turns").ends_with(std::to_string(turn) + "/5"); }));
    EXPECT_FALSE(Driver::Shown("RewardUI")) << "first it turns";
    if (turn == 2) Driver::Back();  // who doesn't wait is told at once
    ASSERT_TRUE(UntilShown("RewardUI"));
    Look("prize");
    if (turn == 1) {
      TapOn("RewardUI/bt_ok");
      Driver::Frames(90);
    }
  }
  // Back in the second turn has closed the wheel as well, so the prize now stands over the guild
  // page and the wheel must be opened again to read its counter.
  ASSERT_TRUE(UntilGone("GuildSpinUI"));
  TapOn("RewardUI/bt_ok");
  TapOn("GuildMainUI/wheel");
  const auto hasTurned = [](const char* times) {
    return Driver::Until([&] { return Driver::Text("GuildSpinUI/tf_turns").ends_with(times); }, 5);
  };
  EXPECT_TRUE(hasTurned("2/5"));
  // Passes just the time that is left until the next day by the world's own clock, so the test
  // doesn't depend on the hour at which it starts. The page stays open and has to follow by
  // itself.
  evening.Pass(Calendar::NextDay(World().clock.Now()) - World().clock.Now());
  EXPECT_TRUE(hasTurned("0/5")) << "a new day";
}

TEST_F(Reached, ASwordThatLooksLikeAnother) {
  evening.Give({{"SWORD_4", 1}});
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(30);
  NameCells();
  TapOn("itemContainer/i1");
  TapOn("ItemEquipInfoPopup/bt_look");
  ASSERT_TRUE(UntilShown("SkinChangeUI"));
  Look("looks");
  TapOn("SkinChangeUI/SmallItemUI");
  TapOn("SkinChangeUI/bt_set");
  // The reset button is the sign that the new look was taken; the picture waits for it.
  ASSERT_TRUE(UntilShown("SkinChangeUI/bt_reset"));
  Look("looks_like_another");
  EXPECT_TRUE(BackCloses("SkinChangeUI"));
  Look("bag_with_a_look");
}

TEST_F(Reached, WhatFitsIntoAnEmptySlot) {
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  // Names the slots by their kind and returns the path of the empty mark, for example
  // InventoryEquipUI/HELMET/emptyGO. It is called before each tap on a slot, so slots built in the
  // meantime get their names too.
  const auto slotOf = [](const char* kind) {
    for (auto& slot : Object::All<InventoryEquipCell>()) slot->object->name = slot->equipType;
    return std::string("InventoryEquipUI/") + kind + "/emptyGO";
  };
  TapOn(slotOf("HELMET"));
  ASSERT_TRUE(UntilShown("EquipmentUI"));
  Look("slot_nothing");
  EXPECT_TRUE(BackCloses("EquipmentUI"));
  // RING_1 is the key of the thing, RING1 the slot it goes into; the two are not interchangeable.
  evening.Give({{"RING_1", 1}});
  TapOn(slotOf("RING1"));
  ASSERT_TRUE(UntilShown("EquipmentUI"));
  TapOn("EquipmentUI/SmallItemUI");
  EXPECT_EQ(Driver::Text("equipableItem/tf_name"), "Shell ring");
  EXPECT_EQ(Driver::Text("equipableItem/tf_grade"), "Common");
  Look("slot");
  TapOn("EquipmentUI/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return bool(EquipControl::GetEquipedItemData("RING1")); }, 10));
  EXPECT_TRUE(UntilGone("EquipmentUI"));
  Look("worn");
}

TEST_F(Reached, WhoIsInAGuild) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/guild");
  for (const char* list : {"GuildListCell", "GuildRankCell"}) {
    TapOn(std::string(list) + "/tf_name");
    ASSERT_TRUE(UntilShown("GuildInfoPopup/GuildMemberListItemUI"));
    Look(list);
    EXPECT_TRUE(BackCloses("GuildInfoPopup"));
    // One side is made a std::string because comparing two char pointers would compare addresses,
    // not letters. The ranking is opened only after the first round, since its cells are what the
    // second round taps.
    if (list == std::string("GuildListCell")) OpenByName("GuildUI.SetUI(GUILD_RANK)");
  }
}

TEST_F(Reached, AnErrand) {
  TapOn("GameMenuUI/bt_quest");
  TapOn("questUI/tf_side");
  // The draws are fixed before the tap that asks for an errand, so that chance can't choose
  // another one: this pair leads to the errand for herbs that the rest of the test relies on.
  World().luck.NextDraws({0.6, 0});
  TapOn("questUI/getGO");
  ASSERT_TRUE(UntilShown("questUI/moveGO"));
  Look("errand");
  evening.Give({{"POTION", 1}, {"BOX", 1}});
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_potions") == "1"; }));
  // The popup is opened and narrowed to one kind on purpose, to leave a used cell behind. The
  // errand's page may take that cell up again, and the check on targetContainer below wants it
  // within 2 of the corner, not where it stood in the popup.
  HoldFlask();
  TapOn("ItemUsePopup/tabItemList[1]");  // potions alone: a cell is left over
  EXPECT_TRUE(BackCloses("ItemUsePopup"));
  TapOn("questUI/moveGO");
  ASSERT_TRUE(Driver::Until([] {
    const auto spot = TargetControl::SelectedSpotObject();
    return spot && spot->data->loot == "HERBS";
  })) << "to where they grow";
  // The same button does two things: without the herbs it led the hero to where they grow, with
  // enough of them in the bag it opens the page on which they are offered.
  evening.Give({{"HERB", 4}});
  TapOn("GameMenuUI/bt_quest");
  TapOn("questUI/moveGO");
  ASSERT_TRUE(UntilShown("QuestPopupUI/offer"));
  const Vec2 cell = Driver::Where("targetContainer/SmallItemUI").min;
  EXPECT_LT(glm::distance(cell, Driver::Where("QuestPopupUI/targetContainer").min), 2) << "wherever it stood before";
  Look("errand_asks");
  TapOn("QuestPopupUI/offer");
  TapOn("MConfirm/tf_ok");
  ASSERT_TRUE(UntilShown("questUI/doneGO"));
  // Four were given and the errand takes three. The count is read after doneGO is shown, when the
  // server has answered.
  EXPECT_EQ(Has("HERB"), 1);
  TapOn("questUI/doneGO");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Look("errand_paid");
  TapOn("RewardUI/bt_ok");
  // Other draws bring another errand, this time for wood. Nine pieces are enough for moveGO to
  // open the page at once, where the errand is given up instead of paid.
  World().luck.NextDraws({0.99, 0});
  TapOn("questUI/getGO");
  evening.Give({{"WOOD", 9}});
  TapOn("questUI/moveGO");
  TapOn("QuestPopupUI/giveUp");
  TapOn("ConfirmUsePopup/tf_ok");
  EXPECT_TRUE(UntilGone("ConfirmUsePopup") && !Driver::Shown("QuestPopupUI"));
}

TEST_F(Reached, TheMapsLayersOneByOne) {
  // The second round would find anything that the first left open or switched on. Back has to take
  // away one layer at a time: first the regions, then the info, then the map, with the layer
  // beneath still shown after each step.
  for (const bool isAgain : {false, true}) {
    TapOn("GameMenuUI/bt_map");
    TapOn("WorldMap/VILLIGE");
    ASSERT_TRUE(UntilShown("WorldMapUI/infoGO")) << isAgain;
    TapOn("WorldMapUI/bt_regions");
    ASSERT_TRUE(UntilShown("MapUI"));
    EXPECT_TRUE(BackCloses("MapUI"));
    EXPECT_TRUE(Driver::Shown("WorldMapUI/infoGO"));
    EXPECT_TRUE(BackCloses("WorldMapUI/infoGO"));
    EXPECT_TRUE(Driver::Shown("WorldMapUI"));
    EXPECT_TRUE(BackCloses("WorldMapUI"));
  }
  TapOn("GameMenuUI/bt_map");
  TapOn("WorldMap/VILLIGE");
  TapOn("WorldMapUI/bt_back");
  EXPECT_TRUE(UntilGone("WorldMapUI")) << "the arrow leaves at once";
}

TEST_F(Reached, WhatRegionsAskFor) {
  TapOn("GameMenuUI/bt_map");
  TapOn("WorldMapUI/bt_regions");
  ASSERT_TRUE(UntilShown("MapUI/goalsGO"));
  Look("regions");
  // Seven more make twelve, so the hero came with five; the region takes ten, and two are left at
  // the check below.
  evening.Give({{"WOOD", 7}});  // twelve
  TapOn("MapUI/goalsGO");
  ASSERT_TRUE(UntilShown("RegionGoalsPopup/registGO"));
  Look("region_asks");
  TapOn("RegionGoalsPopup/registGO");
  ASSERT_TRUE(UntilShown("RewardUI"));
  EXPECT_EQ(Has("WOOD"), 2);
  Look("region_pays");
  TapOn("RewardUI/bt_ok");
  ASSERT_TRUE(UntilGone("RewardUI"));
  Look("region_asks_for_more");
  evening.Give({{"WOOD", 200}});
  // With 200 more the region can be paid again and again until it asks for nothing it could get.
  // The loop ends when the button stays away for the short limit of 2. Waiting for RewardUI to go
  // keeps the next search from starting while the reward still covers the popup.
  while (Driver::Until([] { return Driver::Shown("RegionGoalsPopup/registGO"); }, 2)) {
    TapOn("RegionGoalsPopup/registGO");
    TapOn("RewardUI/bt_ok");
    UntilGone("RewardUI");
  }
  // A name in quotes looks for a shown text, not for an object of that name.
  EXPECT_TRUE(Driver::Shown("RegionGoalsPopup/\"Wood\"")) << "what was asked for";
  Look("region_has_enough");
  EXPECT_TRUE(BackCloses("RegionGoalsPopup"));
  EXPECT_TRUE(Driver::Shown("MapUI"));
}

TEST_F(Reached, AnotherName) {
  evening.Give({{"NAME_TAG", 2}});
  for (const char* name : {"Big Wave", "Small Wave", "Calm Sea"}) {  // the first is free
    TapOn("GameMenuUI/bt_bag");
    ASSERT_TRUE(UntilShown("InventoryEquipUI"));
    Driver::Frames(30);
    NameCells();
    TapOn("itemContainer/NAME_TAG");
    if (name == std::string("Big Wave")) Look("name_tag");
    TapOn("ItemUseInfoPopup/bt_use");
    ASSERT_TRUE(UntilShown("NickNameUI"));
    Driver::Write("NickNameUI/if_nickname", name);
    TapOn("NickNameUI/bt_ok");
    ASSERT_TRUE(Driver::Until([&] { return evening.Me().name == name; }, 10)) << name;
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
    // Without a tag there is no NAME_TAG cell to tap in the next round, so the loop must end here.
    if (Has("NAME_TAG") == 0) break;
  }
  EXPECT_EQ(Has("NAME_TAG"), 0);
}

TEST_F(Reached, WhatIsBuried) {
  const auto earth = SpotControl::GetSpotObjectInCurrentPlace("d1");
  ASSERT_TRUE(earth);
  MinoControl::Move("d1");
  ASSERT_TRUE(UntilShown("GameEventButtonUI"));
  Look("earth");
  TapOn("GameEventButtonUI");
  ASSERT_TRUE(UntilShown("TreasureEventUI"));
  // Digging goes on by itself and ends in the reward, so one picture is taken here without Look,
  // whose change of language would need more frames.
  Driver::Frames(50);
  evening.Picture("digging");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Look("found");
  EXPECT_TRUE(BackCloses("RewardUI"));
  TapOn("GameEventButtonUI");
  EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "not again at once";
}

TEST_F(Reached, ABossForEverybody) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/dungeons");
  ASSERT_TRUE(UntilShown("DungeonLevelUI"));
  // The cells share one name, so the wanted one is found by its key and renamed; then the list is
  // moved to bring it to where the thumb can tap it.
  for (auto& cell : Object::All<DungeonCell>())
    if (cell->key == "MOON_GLADE") cell->object->name = "boss";
  Object::Any<DungeonLevelUI>()->object->Below<Scroll>().front()->SetShare({0, 0});
  Look("dungeons");
  TapOn("DungeonLevelUI/boss/enter");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN_BOSS && HasArrived(); }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  // Four small blows, 33 together, give the rank board time to be seen; the fifth, of 9000, ends
  // the fight and brings the reward. They are set before bt_auto starts the hero fighting.
  evening.Server().Hits(UserControl::userID(), {"-12", "-7", "-9", "-5", "-9000"});
  TapOn("GameMenuUI/bt_auto");
  ASSERT_TRUE(UntilShown("RankBoardItemUI"));
  Look("boss");
  ASSERT_TRUE(UntilShown("BossRewardUI"));
  Look("boss_reward");
  EXPECT_TRUE(BackCloses("BossRewardUI"));
  EXPECT_TRUE(UntilShown("GameMenuUI/timeBoardUI")) << "when she is back";
  Look("boss_gone");
}

TEST_F(Reached, WithoutTheBag) {
  // The same tap has four outcomes, tried in turn: unhurt with nothing to use, an empty popup;
  // hurt without potions, a message; unhurt with potions, another message; hurt with potions, one
  // is drunk. The first two are tried twice, since an earlier tap must not change the answer.
  for (const bool isAgain : {false, true}) {
    TapOn("GameMenuUI/bt_use");
    ASSERT_TRUE(UntilShown("ItemUsePopup"));
    EXPECT_TRUE(Driver::Shown("ItemUsePopup/emptyGO"));
    if (!isAgain) Look("use_nothing");
    EXPECT_TRUE(BackCloses("ItemUsePopup"));
  }
  // Sets the health on the server and on the screen's side in one go. If only one were changed,
  // the button and the server could judge the same tap differently.
  const auto setHealth = [&](int health) {
    evening.Me().Character()["hp"] = DataControl::MyMinoData->characterData->hp = health;
  };
  for (const bool isAgain : {false, true}) {
    setHealth(10);
    TapOn("GameMenuUI/bt_use");
    EXPECT_TRUE(UntilShown("\"No potions left. Craft makes more.\""));
    EXPECT_FALSE(Driver::Shown("ItemUsePopup")) << "it would cover the fight";
    if (!isAgain) Look("use_no_potion");
    // The message has to be gone before the next round, or that round would find the old one and
    // prove nothing.
    EXPECT_TRUE(UntilGone("DisappearAlertUI"));
  }
  setHealth(evening.Me().MostHealth());
  evening.Give({{"POTION", 3}, {"BOX", 1}});
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_potions") == "3"; }));
  TapOn("GameMenuUI/bt_use");
  EXPECT_TRUE(UntilShown("\"You are not hurt.\""));
  EXPECT_FALSE(Driver::Shown("ItemUsePopup"));
  setHealth(10);
  TapOn("GameMenuUI/bt_use");
  EXPECT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_potions") == "2"; })) << "one touch drinks";
  EXPECT_GT(evening.Me().Health(), 10);
  // The drink must be settled before the next touch, so that its answer doesn't change the popup
  // that is counted below.
  AwaitAnswers();
  HoldFlask();
  EXPECT_TRUE(Driver::Until([] { return Object::All<SmallItemUI>().size() == 2; })) << "held, it shows all there is";
  Look("use");
  TapOn("ItemUsePopup/tabItemList[1]");
  EXPECT_TRUE(Driver::Until([] { return Object::All<SmallItemUI>().size() == 1; })) << "potions alone";
  TapOn("ItemUsePopup/tabItemList[0]");
  // This takes whichever cell comes first, the potions or the box. So either is accepted below:
  // potions from 2 to 1, or the box from 1 to 0.
  TapOn("ItemUsePopup/SmallItemUI");
  TapOn("ItemPopup/bt_use");
  EXPECT_TRUE(Driver::Until([&] { return Has("POTION") == 1 || Has("BOX") == 0; }, 10));
  Look("used");
}

TEST_F(Reached, TwoWandsBecomeOne) {
  evening.Give({{"WAND_1", 3}});
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(30);
  NameCells();
  TapOn("itemContainer/i2");
  Look("wand");
  TapOn("ItemEquipInfoPopup/bt_merge");
  ASSERT_TRUE(UntilShown("ItemMergeSelectUI"));
  Look("merge");
  EXPECT_TRUE(BackCloses("ItemMergeSelectUI"));
  EXPECT_TRUE(Driver::Shown("InventoryEquipUI"));

  // The cells are named again before the tap, because the bag may have built them anew while the
  // merge page was open.
  NameCells();
  TapOn("itemContainer/i2");
  TapOn("ItemEquipInfoPopup/bt_merge");
  TapOn("ItemMergeSelectUI/SmallItemUI");
  TapOn("ItemMergeSelectUI/bt_merge");
  TapOn("ItemMergePopup/bt_merge");
  // Looks the item up afresh at each try, so that it sees the row as it is after the merge and
  // doesn't hold on to one that was replaced.
  const auto skills = [] { return InventoryControl::GetInvenItemDataWithID("i2")->changeableItemData->GetSkillMap(); };
  EXPECT_TRUE(Driver::Until([&] { return skills().At("SLASH") == 2; }, 10));
  ASSERT_TRUE(UntilGone("ItemMergePopup"));
  // Of three wands one was kept and one used up, which leaves a single one to choose.
  EXPECT_EQ(Object::Any<ItemMergeSelectUI>()->object->Below<SmallItemUI>().size(), 1u);
  Look("merged");
  EXPECT_TRUE(BackCloses("ItemMergeSelectUI"));
  NameCells();
  TapOn("itemContainer/i2");
  ASSERT_TRUE(UntilShown("ItemEquipInfoPopup/bt_equip"));
  EXPECT_FALSE(Driver::Shown("ItemEquipInfoPopup/bt_merge")) << "it knows all there is";
}

TEST_F(Reached, AMerchantForPearls) {
  evening.Give({{"DCASH", 100}});
  TapInMenu("village");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_map") == "Village" && HasArrived(); }));
  MinoControl::Move("m3");
  TapThingAtHand("MARKET_DIMENSION");
  ASSERT_TRUE(UntilShown("DCrystalShopItemUI"));
  Look("pearls");
  TapOn("DCrystalShopUI/bt_buySet");
  TapOn("RewardUI/bt_ok");
  EXPECT_TRUE(UntilShown("DCrystalShopUI/setEmptyGO"));
  // Read between the two purchases, so that each is seen to cost something on its own. The prices
  // are left open: the checks ask only for less than before.
  const int left = Has("DCASH");
  EXPECT_LT(left, 100);
  TapOn("DCrystalShopItemUI/bt_buy");
  TapOn("RewardUI/bt_ok");
  EXPECT_LT(Has("DCASH"), left);
  Look("pearls_spent");
  EXPECT_TRUE(BackCloses("DCrystalShopUI"));
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

TEST_F(Reached, ABedThatTakesASeed) {
  // The second round shows that a bed can be used again after the harvest. Two seeds are given in
  // the first, one for each round, so only the first begins with an empty choice.
  for (const bool isAgain : {false, true}) {
    MinoControl::Move("p1");
    TapThingAtHand("PLANT");
    ASSERT_TRUE(UntilShown("ItemSelectPopupUI"));
    if (!isAgain) {
      Look("no_seeds");
      EXPECT_TRUE(BackCloses("ItemSelectPopupUI"));
      evening.Give({{"SEED_HERB", 2}});
      MinoControl::Move("p1");
      TapThingAtHand("PLANT");
    }
    TapOn("ItemSelectItemUI/button");
    ASSERT_TRUE(Driver::Until([&] { return evening.Me().garden.contains("p1"); }, 10));
    if (!isAgain) {
      Driver::Frames(60);
      Look("sprout");
    }
    // The same button that brings the harvest later gives only a message while the plant is young;
    // the time passed after it makes the plant ripe.
    TapThingAtHand("GET_SEED_HERB");
    EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "it grows";
    evening.Pass(10 * 60'000);
    Driver::Frames(90);
    if (!isAgain) Look("grown");
    // Read just before the harvest, because the herbs of the first round are still in the bag:
    // what counts is the growth by five.
    const int before = Has("HERB");
    TapThingAtHand("GET_SEED_HERB");
    EXPECT_TRUE(Driver::Until([&] { return Has("HERB") == before + 5; }, 10));
    EXPECT_TRUE(evening.Me().garden.empty());
    Driver::Frames(90);
  }
  // This needs no bed: it goes through the loot tables and asks for a model under the thing's name
  // in small letters, so HERB must be found as herb.
  for (auto [key, loot] : LootAssetData::dataDic)
    for (auto& [item, weight] : loot->resultMap)
      EXPECT_TRUE(Model::Get(Lower(item))) << item << " would fly into the bag as a sack";
}

TEST_F(Reached, ABarrelToCarry) {
  // Returns a copy of the server's record at each call, so the position kept in before stays as it
  // was while later calls see the new one.
  const auto barrel = [&] { return evening.Me().place->spots.at("c1").as_object(); };
  const server::json::value before = barrel().at("pos");
  MinoControl::Move("c1");
  TapThingAtHand("HOLD");
  ASSERT_TRUE(Driver::Until([] { return bool(HoldControl::MyHoldSpotObject); }, 10));
  // The hero has to walk between lifting and putting down, or the two positions could be the same
  // and the comparison below would fail.
  MinoControl::Move("b1");
  Driver::Frames(60);
  Look("carrying");
  TapThingAtHand("PUT");
  ASSERT_TRUE(Driver::Until([] { return !HoldControl::MyHoldSpotObject; }, 10));
  EXPECT_NE(barrel().at("pos"), before);
  MinoControl::Move("t1");
  Driver::Frames(60);
  Look("put_down");
}

TEST_F(Reached, WhatTheStonesWishFor) {
  TapInMenu("village");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GameMenuUI/tf_map") == "Village" && HasArrived(); }));
  ASSERT_TRUE(UntilShown("SideTalkItemUI")) << "Mia has a word for who comes for the first time";
  Look("by_the_way");
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryUI"));
  Driver::Frames(20);
  EXPECT_FALSE(Driver::Shown("SideTalkUI/tf_message")) << "not over a page";
  Driver::Back();
  EXPECT_TRUE(UntilShown("SideTalkItemUI")) << "but afterwards";
  // The wishes are random, so the thing and its number are read from the server's first ruin and
  // not written down here. Each call returns a copy that is soon gone, which is why the key is
  // kept as a string of its own.
  const auto wish = [&] { return evening.Me().Model("QuestSetData").at("ruin").at(0).at("ext").as_object(); };
  const std::string thing(wish().begin()->key());
  const int before = Has(thing.c_str());
  // Just as many are given as are wished for, so the count must return to what it was: with 5
  // before and a wish for 3 it goes to 8 and back to 5.
  evening.Give({{thing, wish().begin()->value().to_number<int>()}});
  MinoControl::Move("r1");
  TapThingAtHand("RUINS");
  ASSERT_TRUE(UntilShown("RuinsUI"));
  Look("wishes");
  // Cards are named by their place in the row, so card0 is the first, the one that belongs to the
  // wish read above.
  for (auto& card : Object::All<QuestItemUI>()) card->object->name = "card" + std::to_string(card->object->Index());
  TapOn("RuinsUI/card0/bt_sendGO");
  EXPECT_TRUE(Driver::Until([&] { return Has(thing.c_str()) == before; }, 10));
  EXPECT_TRUE(UntilShown("RuinsUI/card0/waitingGO"));
  Look("wish_met");
  EXPECT_TRUE(BackCloses("RuinsUI"));
}

}
