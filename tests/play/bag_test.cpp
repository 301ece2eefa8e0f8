// What I own and wear, by taps: rings, potions, boxes, and what it is worth in a fight.
#include <gtest/gtest.h>

#include "game/battle/combat/battle_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "game/hero/character_potion_ui.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/craft/craft_control.h"
#include "game/items/forge/item_merge_ui.h"
#include "game/items/forge/merge_control.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_information.h"
#include "game/items/info/item_select_popup.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/equipment_ui.h"
#include "game/items/inventory/skin_change_ui.h"
#include "game/progress/quest/quest_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Googletest builds a new Bag for each test, so every test has an Evening of its own, and the ids
// of things given start from the same point each time.
struct Bag : testing::Test {
  Evening evening;
  server::World& World() { return evening.Server().TheWorld(); }
  // The Changes object lives exactly as long as this call: it is made before the callback and
  // destroyed when Change returns, so the frames a test runs next come after it has ended.
  void Change(const std::function<void(server::Changes&)>& change) {
    server::Changes changes(World(), evening.Me());
    change(changes);
  }
  // The 20 frames let a window open or close before the next step. Where the timing itself
  // matters, the tests call Driver::Tap and count their own frames.
  static void Tap(const std::string& name) {
    TapOn(name);
    Driver::Frames(20);
  }
  // Gives every filled cell a name that a tap can find: a thing with an id of its own is called
  // "i3", a plain stack "POTION". Empty cells keep the name they have. The names stay as they are
  // when the bag changes, so this has to run again before cells are looked up.
  static void NameCells() {  // by key or id
    for (auto& cell : Object::All<InventoryItemCell>())
      if (const auto& row = cell->invenItemData())
        cell->object->name = row->changeableItemData ? row->changeableItemData->id : row->key;
  }
  static void TapItem(const std::string& id) {  // in the grid
    NameCells();
    Tap("itemContainer/" + id);
  }
  static int Attack() { return EffectValueControl::GetAppliedValueToInt("ATTACK"); }
};

TEST_F(Bag, IsWornDrunkAndOpened) {
  evening.ComeHome();
  TapOn("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  EXPECT_EQ(Driver::Text("InventoryEquipUI/tf_levelName"), "Lv.1 " + evening.Me().name);
  int sum = 0;
  // The power shown must be exactly the sum of the three parts shown: with 12, 3 and 5 in the
  // parts it would have to read "20".
  for (const char* part : {"tf_attackP", "tf_attackM", "tf_armor"}) sum += std::stoi(Driver::Text(part));
  EXPECT_EQ(std::to_string(sum), Driver::Text("InventoryEquipUI/tf_power"));
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  // Both are noted while the sword is still worn. The attack serves twice: it must fall when the
  // sword goes, and come back to exactly this number after bt_auto.
  const int attack = Attack(), power = BattleControl::TotalPower;
  // A null entry empties the slot on the server alone, without a request from the client, so the
  // drop in Attack shows that the news arrived and was applied.
  Change([](auto& changes) { changes.Entry("Preset", "equip", "WEAPON", nullptr); });
  ASSERT_TRUE(Driver::Until([&] { return Attack() < attack; }, 10)) << "the server takes the sword away";
  Driver::Frames(10);
  EXPECT_LT(BattleControl::TotalPower, power);

  // Low enough for the potion to show: the check further down wants at least 70, a gain of 50 or
  // more.
  evening.Me().Character()["hp"] = 20;
  // The hero already owns i1, so the three rings become i2, i3 and i4. The tests below count the
  // ids of what they give in the same way.
  evening.Give({{"RING_1", 3}, {"POTION", 2}, {"BOX", 1}, {"HIDE", 30}, {"COAT_3", 1}});
  EXPECT_TRUE(UntilShown("bt_bag/alarmGO")) << "a dot leads to what is new";
  Tap("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(30);
  evening.Picture("bag_bare");
  Tap("InventoryEquipUI/bt_auto");
  ASSERT_TRUE(Driver::Until([&] { return Attack() == attack; }, 10));
  // The attack is back as soon as the sword is worn, which says nothing of the rings, so they are
  // waited for separately.
  ASSERT_TRUE(Driver::Until([] { return !EquipControl::GetEquipedType("i3").empty(); }, 10));
  EXPECT_EQ(EquipControl::GetEquipedType("i3"), "RING2");
  Driver::Frames(30);
  TapItem("i3");
  evening.Picture("bag_ring");
  Tap("ItemEquipInfoPopup/bt_unequip");
  EXPECT_TRUE(Driver::Until([] { return EquipControl::GetEquipedType("i3").empty(); }, 10)) << "the second of two";
  ASSERT_TRUE(UntilShown("ItemEquipInfoPopup/bt_equip"));
  // Driver::Tap follows at once on the button's appearance. The 60 frames afterwards leave time
  // for an equip request, had one been sent, to be answered and to show up in the check.
  Driver::Tap("ItemEquipInfoPopup/bt_equip");
  Driver::Frames(60);
  EXPECT_EQ(EquipControl::GetEquipedType("i3"), "") << "a quick second tap doesn't mean what has just appeared";

  // The dot is looked up by the cell's name before anything is tapped, so the names must be fresh
  // here already.
  NameCells();
  EXPECT_TRUE(Driver::Shown("itemContainer/POTION/alarmGO"));
  TapItem("POTION");
  EXPECT_FALSE(Driver::Shown("itemContainer/POTION/alarmGO")) << "seen";
  evening.Picture("bag_potion");
  Tap("ItemUseInfoPopup/bt_use");
  EXPECT_TRUE(
      Driver::Until([&] { return evening.Me().Character().at("hp").to_number<int>() >= 70; }, 10));  // rest heals, too
  TapItem("BOX");
  Tap("ItemUseInfoPopup/bt_use");
  EXPECT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(60);
  evening.Picture("bag_box");
  Tap("RewardUI/bt_ok");
  // Read only after the box has been opened and its rewards closed, so that the sole difference
  // left to measure is the price of the room, 100.
  const int64_t gold = server::CountOf(evening.Me(), "GOLD");
  Tap("InventoryEquipUI/bt_buySlot");
  ASSERT_TRUE(UntilShown("ConfirmUsePopup"));
  evening.Picture("bag_room");
  EXPECT_EQ(server::CountOf(evening.Me(), "GOLD"), gold) << "it asks first";
  Tap("ConfirmUsePopup/tf_ok");
  EXPECT_TRUE(Driver::Until([&] { return server::CountOf(evening.Me(), "GOLD") == gold - 100; }, 10));
  // 110 swords are more than the bag holds, even with the room just bought, so the craft that
  // follows must end in an alert.
  evening.Give({{"SWORD_1", 110}});
  Driver::Frames(120);
  CraftControl::Craft("SWORD_1", 1, {0}, {});
  EXPECT_TRUE(UntilShown("DisappearAlertUI"));
  Driver::Frames(30);
  evening.Picture("bag_full");
  EXPECT_TRUE(Driver::Shown("InventoryEquipUI/InventoryItemCell/alarmGO"));
  evening.Give({{"ADD_EXP", 400}});
  // The space after "Lv.1" matters: without it, level 10 or 12 would still count as level 1.
  EXPECT_TRUE(Driver::Until([] { return !Driver::Text("InventoryEquipUI/tf_levelName").starts_with("Lv.1 "); }, 5))
      << "fights go on meanwhile";
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  EXPECT_FALSE(Driver::Shown("bt_bag/alarmGO")) << "whoever leaves has seen it all";
}

TEST_F(Bag, KeepsTheBetterRingAndWhatWasForged) {
  evening.ComeHome();
  // Copies the thing out of the server's record, raises the level in the copy and writes the whole
  // entry back through Changes, under the same id.
  const auto strengthen = [&](const char* id, int level) {
    boost::json::value thing = evening.Me().Model("InventoryData").at("changeableItemDic").at(id);
    thing.at("lv") = level;
    Change([&](auto& changes) { changes.Entry("InventoryData", "changeableItemDic", id, thing); });
  };
  // These become i2 to i5, four rings of one kind that differ only by the level given to i2.
  evening.Give({{"RING_6", 4}});
  strengthen("i2", 8);
  Tap("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(30);
  // i2 takes the first place and must keep it. Each later ring has to go to the other one, so i4
  // and i5 push out an equal ring and not the one of level 8.
  for (const char* ring : {"i2", "i3", "i4", "i5"}) {
    TapItem(ring);
    Tap("ItemEquipInfoPopup/bt_equip");
    ASSERT_TRUE(Driver::Until([&] { return !EquipControl::GetEquipedType(ring).empty(); }, 10)) << ring;
    EXPECT_EQ(EquipControl::GetEquipedType("i2"), "RING1") << ring;
    Driver::Frames(30);
  }
  evening.Picture("bag_rings");

  strengthen("i5", 7);
  evening.Give({{"RING_7", 2}, {"HAT_2", 1}});
  // The two rings given just now are i6 and i7, which makes the hat i8. Its level 10 is what lets
  // it outdo the rarer hat that comes next.
  strengthen("i8", 10);
  Driver::Frames(60);
  Tap("InventoryEquipUI/bt_auto");
  ASSERT_TRUE(Driver::Until([] { return EquipControl::GetEquipedType("i8") == "HELMET"; }, 10));
  evening.Give({{"HAT_3", 1}});  // rarer, and gives less
  Driver::Frames(240);
  // Taken after 240 frames, when the change of equipment has settled. A power read too early would
  // differ in the loop without anything having been swapped.
  const int power = BattleControl::TotalPower;
  // A second round catches a choice that swaps to and fro between two sets. The 120 frames let the
  // first alert go, so that the second round waits for one of its own.
  for (int time = 0; time < 2; ++time) {
    Tap("InventoryEquipUI/bt_auto");
    EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "there is nothing better";
    Driver::Frames(120);
    EXPECT_EQ(BattleControl::TotalPower, power);
  }
}

TEST_F(Bag, LeadsToWhereThingsAreFound) {
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  // Each row is a thing, the place picked from its list of sources, and the screen that the place
  // leads to. WOOD comes twice because its two sources are different places, and GOLD and CASH
  // share a source but end in different shops.
  const struct {
    const char *item, *source, *screen;
  } cases[] = {{"HIDE", "FOREST_1", "WorldMapUI/infoGO"},
               {"WAX", "LOCK_GLADE", "WorldMapUI/infoGO"},  // by the way into what lies behind it
               {"WOOD", "SINGLE_GROVE", "DungeonLevelUI"},
               {"WOOD", "REEF", "DungeonLevelUI"},
               {"BOX", "GUILD_BOSS_1", "GuildListUI"},
               {"GOLD", "SOURCE_SHOP", "ShopProductUI"},
               {"CASH", "SOURCE_SHOP", "ShopCashUI"}};
  for (auto& [item, source, screen] : cases) {
    SCOPED_TRACE(source);
    // Opened first so that a window lies beneath the item's own. The count of 0 further down then
    // proves that the whole pile was closed and not just the top one.
    OpenByName("MonsterInfoPopupUI.Open(WOLF)");  // which shows what wolves leave
    ItemInfoControl::OnClickItem(InventoryControl::GetInvenItemData(item));
    ASSERT_TRUE(UntilShown("ItemPopup/bt_source"));
    Tap("ItemPopup/bt_source");
    // The rows have no names to tap by, so the one whose text begins with the place's name in the
    // current language is named after its source. The text may go on after that name.
    for (auto& row : Object::All<ItemSourceCell>())
      if (row->tf_source->text.starts_with(MLocaleManager::Get(source))) row->object->name = source;
    Tap(std::string(source) + "/bt_move");
    EXPECT_TRUE(UntilShown(screen));
    EXPECT_EQ(MUIManager::PopupCount(), 0);
    Driver::Frames(30);
    evening.Picture(std::string("way_to_") + source);
    Driver::Back();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  }
  for (auto& [button, screen] : {std::pair("bt_craft", "CraftItemUI"), std::pair("bt_trade", "ExchangeBuyUI")}) {
    SCOPED_TRACE(button);
    // Its going is checked on its own below, besides the count of popups.
    CharacterPotionUI::Open();  // a window with herbs in it, say
    OpenByName("MonsterInfoPopupUI.Open(WOLF)");
    ItemInfoControl::OnClickItem(InventoryControl::GetInvenItemData("POTION"));
    ASSERT_TRUE(UntilShown("ItemPopup/bt_source"));
    Tap(std::string("ItemPopup/") + button);
    EXPECT_TRUE(UntilShown(screen));
    EXPECT_EQ(MUIManager::PopupCount(), 0);
    EXPECT_TRUE(UntilGone("CharacterPotionUI"));
    Driver::Frames(30);
    evening.Picture(std::string("way_by_") + button);
    Driver::Back();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  }

  Tap("GameMenuUI/bt_bag");  // what grows here is pointed at
  ItemInfoControl::OnClickItem(InventoryControl::GetInvenItemData("HERB"));
  Tap("ItemPopup/bt_source");
  // Here the text must be the island's name and nothing more, unlike the rows above. No screen
  // opens: the guide appears and the menu is back in view, so the bag has closed.
  for (auto& row : Object::All<ItemSourceCell>())
    if (row->tf_source->text == MLocaleManager::Get("ISLAND")) row->object->name = "here";
  Tap("here/bt_move");
  ASSERT_TRUE(UntilShown("MGuide/guideTrans"));
  EXPECT_TRUE(Driver::Shown("GameMenuUI/bt_bag"));
  evening.Picture("way_to_herbs");
}

// Using the tag opens another screen on top of the bag. The item's panel must go with it, and one
// step back must lead to the bag itself.
TEST_F(Bag, TakesItsPanelAlongWhenAThingLeadsElsewhere) {
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  evening.Give({{"NAME_TAG", 1}});
  Tap("GameMenuUI/bt_bag");
  ASSERT_TRUE(UntilShown("InventoryEquipUI"));
  Driver::Frames(30);
  TapItem("NAME_TAG");
  Tap("ItemUseInfoPopup/bt_use");
  ASSERT_TRUE(UntilShown("NickNameUI"));
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("ItemUseInfoPopup"); }, 5));
  evening.Picture("name_tag");
  Driver::Back();
  EXPECT_TRUE(UntilShown("InventoryEquipUI"));
}

TEST_F(Bag, IsLeftByWayOfItsBench) {
  evening.EnterWorld();
  // The first step back leaves the bench and the second the bag. The second round shows that the
  // bag opens as a bag again, with bt_break in it, and hasn't stayed at the bench.
  for (int again = 0; again < 2; ++again) {
    Tap("GameMenuUI/bt_bag");
    Tap("InventoryEquipUI/bt_break");
    ASSERT_TRUE(UntilShown("InventoryEquipUI/bt_dismantle"));
    Driver::Back();
    EXPECT_TRUE(UntilShown("InventoryEquipUI/bt_break"));
    Driver::Back();
    EXPECT_TRUE(UntilGone("InventoryEquipUI"));
  }
}

TEST_F(Bag, PaysForWhatTurnsRedAfterwards) {
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_bag"));
  auto price = MUIManager::Spawn<ItemMaterialUI>(MUIManager::Instance()->UICanvasTrans->object);
  // The hero has exactly 5 WOOD at the start: 5 is enough, and after paying 1 the remaining 4 are
  // less. The state must turn by itself, as SetData isn't called again.
  price->SetData("WOOD", 5);
  EXPECT_EQ(price->state, ItemMaterialUI::ENOUGH);
  Change([&](auto& changes) { server::Pay(World(), changes, {{"WOOD", 1}}); });
  EXPECT_TRUE(Driver::Until([&] { return price->state == ItemMaterialUI::LESS; }, 10));
  EXPECT_TRUE(price->tf_value->color == price->lessColor);
  // Spawned by hand into the canvas, so it has to be given back by hand.
  MObjectPool::Recycle(price);
}

TEST_F(Bag, MergesRestylesAndChooses) {  // screens that nothing opens yet
  evening.ComeHome();
  // The wands are i2 to i4 and the sword is i5. As i5 is the last of them, waiting for it covers
  // the others too.
  evening.Give({{"WAND_1", 3}, {"SWORD_2", 1}});
  const auto thing = [](const char* id) { return InventoryControl::GetInvenItemDataWithID(id); };
  ASSERT_TRUE(Driver::Until([&] { return bool(thing("i5")); }, 10));

  // The screen takes the thing to be improved from this shared field, so it has to be set before
  // SetData.
  MergeControl::MainItem = thing("i2");
  auto merge = MUIManager::AddAbsoluteUI<ItemMergeSelectUI>();
  merge->SetData();
  Driver::Frames(40);
  evening.Picture("merge_empty");
  Driver::Tap("ItemMergeSelectUI/SmallItemUI");
  Driver::Frames(20);
  evening.Picture("merge");
  Tap("ItemMergeSelectUI/bt_merge");
  Driver::Frames(20);
  evening.Picture("merge_skills");
  Tap("ItemMergePopup/bt_merge");
  // The thing is looked up anew at each try, so the check reads the record as it stands after the
  // server's answer. The thing used up must be forgotten as well, or the next merge would begin
  // with it.
  EXPECT_TRUE(Driver::Until([&] { return thing("i2")->changeableItemData->GetSkillMap().At("SLASH") == 2; }, 10));
  Driver::Frames(20);
  EXPECT_FALSE(MergeControl::SubItem);
  EXPECT_FALSE(Driver::Shown("ItemMergePopup"));
  merge->Close();
  Driver::Frames(20);

  auto look = MUIManager::AddAbsoluteUI<SkinChangeUI>();
  look->SetData(thing("i1"));
  Driver::Frames(40);
  // The button to take a look off is there only while one is worn: hidden here, shown after
  // bt_set.
  EXPECT_FALSE(Driver::Shown("bt_reset"));
  Driver::Tap("SkinChangeUI/SmallItemUI");
  Driver::Frames(20);
  evening.Picture("look");
  Tap("SkinChangeUI/bt_set");
  EXPECT_TRUE(UntilShown("bt_reset"));
  Driver::Frames(20);
  evening.Picture("look_worn");
  Tap("SkinChangeUI/bt_reset");
  EXPECT_TRUE(Driver::Until([&] { return thing("i1")->changeableItemData->skin.empty(); }, 10));
  look->Close();
  Driver::Frames(20);

  // EquipmentUI has no argument for the kind of thing to list. It is read from this shared field,
  // which must be set first.
  EquipControl::SelectedItemType = "WEAPON";
  auto choice = MUIManager::AddAbsoluteUI<EquipmentUI>();
  choice->SetData();
  Driver::Frames(40);
  evening.Picture("choice");
  Driver::Tap("EquipmentUI/SmallItemUI");  // the last one
  Driver::Frames(20);
  evening.Picture("choice_two");
  Tap("EquipmentUI/bt_ok");
  EXPECT_TRUE(Driver::Until([] { return EquipControl::GetEquipedType("i5") == "WEAPON"; }, 10));
}

TEST_F(Bag, GivesWhatAQuestAsksFor) {
  evening.ComeHome();
  const auto quest = QuestControl::questSetData->mainList[0];
  // Rewrites the first main quest in the server's own sheet, so that the test has an offer of WOOD
  // whatever that quest normally asks for.
  const auto row = World().sheets.Find<QuestAssetData>(quest->key);
  row->mission = "QUEST_OFFER";
  row->condition = {{.key = "ITEM_KEY", .condition = {"=", "WOOD"}}};
  auto popup = MUIManager::ShowPopup<ItemSelectPopupUI>();
  popup->SetData(quest, "WOOD");
  Tap("ItemSelectItemUI/button");
  Tap("ItemSelectSliderUI/bt_ok");
  evening.Picture("offer");
  Tap("ItemSelectPopupUI/offerGO");
  EXPECT_TRUE(Driver::Until([&] { return quest->value == 1; }, 10));
  // One of the 5 that the hero starts with is gone, so exactly one was handed over.
  EXPECT_EQ(server::CountOf(evening.Me(), "WOOD"), 4);
  // The handle turns false once the popup is gone, so this tells that it closed by itself after
  // the offer.
  EXPECT_FALSE(popup);
}

}
