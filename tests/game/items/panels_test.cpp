/*
 * Opens the panels that describe an item, from popups and the bag's page to the lists for using,
 * choosing and finding things, and checks that they keep up with a bag that changes beneath them.
 * The fixture starts data, inventory and item info in that order. Tests fill the player's own
 * record, open a panel through ItemInfoControl or MUIManager, let time pass for it to slide in,
 * and then change the record or tap a button. What a panel shows, and what its callbacks report,
 * is compared afterwards.
 */
#include <boost/json.hpp>

#include "engine/ui/input.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_information.h"
#include "game/items/info/item_panels.h"
#include "game/items/info/item_select_popup.h"
#include "game/items/info/item_use_popup.h"
#include "game/items/inventory/inventory_equip_ui.h"
#include "game/items/inventory/preset_control.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/needs.h"
#include "tests/game/ui/screens.h"

namespace {

struct ItemPanels : ScreensOfGame {
  ItemPanels() {
    DataControl::Init();
    InventoryControl::Init();
    ItemInfoControl::Init();
  }
  // Open panels are closed first, while the item info and the data they show still exist.
  ~ItemPanels() override {
    ItemInfoControl::CloseItemPopup();
    ItemInfoControl::CloseItemInfoUI();
    ItemInfoControl::Dispose();
    DataControl::Dispose();
  }
  static InventoryData& Mine() { return *DataControl::MyLoadData->inventoryData; }
  // Fills the player's record and lets a moment pass, so that the change has reached the screens
  // before the test goes on.
  static void Own(const char* patch) {
    Mine().SetText(patch);
    Pass(0.05f);
  }
  // Makes a piece but does not put it into the bag; the caller stores it and calls Refresh.
  static Ptr<ChangeableItemData> Gear(int id) {
    auto sword = Make<ChangeableItemData>();
    sword->id = "i" + std::to_string(id);
    sword->key = "SWORD_1";
    return sword;
  }
};

// Every row of the sheet, as it is mine and as it is only shown.
TEST_F(ItemPanels, TellOfEveryThing) {
  List<std::string> complaints;
  // The log writes into a local list, so it has to be set back before the test ends.
  LogTo([&](Level level, std::string_view line) {
    if (level != Level::Info) complaints.emplace_back(line);
  });
  for (auto [key, item] : ItemAssetData::dataDic) {
    SCOPED_TRACE(key);
    Ptr<InvenItemData> row = Make<InvenItemData>(key, 3);
    // Things that differ from piece to piece need a piece of their own, here at level 4. The rest
    // are shown as a stack of three.
    if (ItemInfoControl::IsChangeableItem(*item)) {
      auto single = Make<ChangeableItemData>();
      single->id = "i1";
      single->key = key;
      single->lv = 4;
      row = Make<InvenItemData>(single);
    }
    ItemInfoControl::OnClickItem(row);
    Pass(0.4f);
    EXPECT_EQ(Driver::Text("ItemPopup/tf_name"), ItemInfoControl::GetItemName(*row));
    EXPECT_FALSE(ItemInfoControl::GetIconSprite(*item).empty());
    Picture("thing_" + key);
  }
  ItemInfoControl::CloseItemPopup();
  const auto sheet = MUIManager::AddUI("Prefab/Common/Screen")->object;
  float place = 0;
  for (auto [key, item] : ItemAssetData::dataDic)
    if (auto cell = MUIManager::Spawn<SmallItemUI>(sheet)) {
      cell->SetData(key, 1);
      // Lays the cells out seven to a row, 105 apart. The ninth, with place 8, comes to column 1
      // and row 1: x = -315 + 105 = -210 and y = 480 - 105 = 375.
      cell->RectTrans()->pos = Vec2(-315 + 105 * std::fmod(place, 7.f), 480 - 105 * std::floor(place / 7));
      // Counted only when a cell was spawned, so the grid has no gaps.
      ++place;
    }
  Pass(0.4f);
  Picture("all_things");
  LogTo({});
  EXPECT_THAT(complaints, testing::IsEmpty());
}

TEST_F(ItemPanels, OfferWhatTheirModeAllows) {
  Own(R"({"changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}, "data": {"WOOD": 3}})");
  using enum ItemPopup::MODE;
  // An empty item stands for the stack of wood, so each mode but the collecting ones is tried with
  // both a single piece and a stack.
  struct {
    ItemPopup::MODE mode;
    const char* item;
    bool actions, collect;
  } cases[] = {{INFO, "i1", true, false},         {VIEW, "i1", false, false}, {COLLECT_ADD, "i1", false, true},
               {COLLECT_REMOVE, "", false, true}, {INFO, "", true, false},    {VIEW, "", false, false}};
  for (auto& [mode, id, actions, collect] : cases) {
    SCOPED_TRACE(std::string(id) + std::to_string(mode));
    std::string told;
    const auto row = *id ? InventoryControl::GetInvenItemDataWithID(id) : InventoryControl::GetInvenItemData("WOOD");
    auto popup = ItemInfoControl::ShowItemPopup(row, mode);
    popup->SetOnClose([&](const Ptr<InvenItemData>& closed) { told += closed->key; });
    popup->SetOnClickCollect([&](const Ptr<InvenItemData>&) { told += "collect "; });
    Pass(0.4f);
    EXPECT_EQ(Driver::Shown(*id ? "equipButtonGO" : "buttonGO"), actions);
    EXPECT_EQ(Driver::Shown("collectButtonGO"), collect);
    if (collect) Driver::Tap("collectButtonGO");
    // Collecting does not close the popup. Going back does, and must report the row once, after
    // the word from the collect button.
    MUIManager::CurrentPopup()->OnBack();
    Pass(0.4f);
    EXPECT_EQ(told, (collect ? "collect " : "") + row->key);
    EXPECT_FALSE(Driver::Shown("ItemPopup"));
  }
}

// In the bag: another thing takes the panel's place, and what is gone takes it along.
TEST_F(ItemPanels, LeaveWithTheirThing) {
  Own(R"({"changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}, "data": {"WOOD": 3}})");
  std::string told;
  const auto closed = [&](const Ptr<InvenItemData>& row) { told += row->key; };
  ItemInfoControl::ShowItemInfoUI(InventoryControl::GetInvenItemDataWithID("i1"), closed, ItemPopup::INVEN);
  // The second call takes the panel over without calling the first one's callback, which is why
  // the text at the end is "WOOD" alone.
  ItemInfoControl::ShowItemInfoUI(InventoryControl::GetInvenItemData("WOOD"), closed, ItemPopup::INVEN);
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("ItemInfoPopup"));
  EXPECT_FALSE(Driver::Shown("ItemEquipInfoPopup"));
  // The null entry removes the last wood. The panel must close by itself and still tell whoever
  // opened it.
  Mine().SetDictionaryData("data", {{"WOOD", RefreshableData<>::NULL_OBJECT()}});
  Pass(0.4f);
  EXPECT_FALSE(Driver::Shown("ItemInfoPopup"));
  EXPECT_EQ(told, "WOOD");
}

TEST_F(ItemPanels, LieOverWhateverTheirThingWasTappedIn) {
  const auto wood = InventoryControl::GetInvenItemData("WOOD"), hide = InventoryControl::GetInvenItemData("HIDE");
  ItemInfoControl::OnClickItem(wood);
  MUIManager::ShowPopup<ItemSourcePopup>()->SetData(*wood->itemAssetData());
  // The item popup already lies beneath the sources. It has to come to the top with the new thing
  // instead of a third one opening, so the count stays at 2.
  ItemInfoControl::OnClickItem(hide);
  EXPECT_EQ(MUIManager::CurrentPopup(), ItemInfoControl::ShowItemPopup(hide, ItemPopup::INFO));
  EXPECT_EQ(MUIManager::PopupCount(), 2) << "there is one at most";
}

// Loot comes while a worn thing is looked at.
TEST_F(ItemPanels, AreOpenForTheOneThingThatIsMarked) {
  Own(R"({"changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}, "data": {"WOOD": 3}})");
  // Written straight into the preset before the page is built, so no event is needed yet.
  DataControl::MyMinoData->preset->equip["WEAPON"] = "i1";
  const auto sheet = MUIManager::AddUI("Prefab/Common/PopupSheet")->object;
  auto page = MUIManager::Spawn<InventoryEquipUI>(sheet);
  page->SetData();
  const auto marked = [&] {
    const auto cells = page->object->Below<InventoryItemCell>();
    // Counts marks over the whole page, the slots as well as the list, so a mark left behind in
    // either would show.
    return std::count_if(cells.begin(), cells.end(), [](auto& cell) { return cell->IsSelect(); });
  };
  for (auto& slot : page->object->Below<InventoryEquipCell>())
    if (slot->equipType == "WEAPON") slot->inventoryItemCell->OnClickItem();
  EXPECT_EQ(marked(), 1);
  // New loot refreshes the page while the panel is open. The mark has to survive that and stay the
  // only one.
  Mine().SetDictionaryData("data", {{"HERB", 1}});
  EXPECT_EQ(marked(), 1);
  Pass(0.4f);
  DataControl::MyMinoData->preset->equip.clear();  // by its slot's own button
  // Clearing the dictionary tells nobody, so the event is called by hand. The panel stays open and
  // now offers to put the piece on.
  PresetControl::OnEquipChange();
  Pass(0.1f);
  EXPECT_TRUE(Driver::Shown("ItemEquipInfoPopup/bt_equip"));
  // Choosing several pieces excludes looking at one, so the panel closes and its mark goes.
  page->OnClickBatchDismentleMode();
  Pass(0.4f);
  EXPECT_FALSE(Driver::Shown("ItemEquipInfoPopup"));
  EXPECT_EQ(marked(), 0);
}

// The bag's page counts what other tabs hold, begins each tab at its top, and offers gear that came while it was
// covered.
TEST_F(ItemPanels, AreOpenedFromAPageThatKeepsUp) {
  Own(R"({"changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}, "data": {"WOOD": 3}})");
  // The pieces i2 to i59 join i1, which makes 59, and the wood makes 60. They are stored first and
  // announced by one Refresh.
  for (int i = 2; i < 60; ++i) Mine().changeableItemDic["i" + std::to_string(i)] = Gear(i);
  Mine().Refresh();
  auto page = MUIManager::Spawn<InventoryEquipUI>(MUIManager::AddUI("Prefab/Common/Screen")->object);
  page->SetData();
  Pass(0.1f);
  const auto list = page->itemContainer->Above<Scroll>();
  // Scrolls to the bottom; a share of 1 is the top. Without this step the check after the change
  // of tab would prove nothing.
  list->SetShare({0, 0});
  page->tabUI->SetSelectedTab("EQUIP");
  Pass(0.1f);
  EXPECT_EQ(list->Share().y, 1);
  EXPECT_TRUE(page->tf_itemCount->text.starts_with("60/"));
  // The EQUIP tab does not show herbs, yet the total must rise to 61.
  Mine().SetDictionaryData("data", {{"HERB", 1}});
  EXPECT_TRUE(page->tf_itemCount->text.starts_with("61/"));

  page->OnClickBatchDismentleMode();
  page->HideImmediate();
  // The new piece arrives while the page is hidden. When it is shown again, the list must hold i1
  // to i60, which are 60 cells without the stacks.
  Mine().changeableItemDic["i60"] = Gear(60);
  Mine().Refresh();
  page->ShowImmediate();
  EXPECT_EQ(page->itemContainer->Below<InventoryItemCell>(false).size(), 60u);
}

TEST_F(ItemPanels, CountWhatComesIn) {  // while one looks at what something costs
  Own(R"({"data": {"WOOD": 3}})");
  // The row asks for 10, as a price would. The saved number must be what the bag holds, 3, and
  // must follow it to 5 while the popup stays open.
  ItemInfoControl::OnClickItem(Make<InvenItemData>("WOOD", 10));
  Pass(0.4f);
  EXPECT_EQ(Driver::Text("ItemPopup/tf_saved"), "3");
  Own(R"({"data": {"WOOD": 5}})");
  EXPECT_EQ(Driver::Text("ItemPopup/tf_saved"), "5");
}

TEST_F(ItemPanels, ForgetTheThingBefore) {
  Own(R"({"data": {"POTION": 1, "BOX": 1, "WOOD": 3}})");
  const auto potion = InventoryControl::GetInvenItemData("POTION"), box = InventoryControl::GetInvenItemData("BOX"),
             wood = InventoryControl::GetInvenItemData("WOOD");
  const auto drink = [] { Mine().SetDictionaryData("data", {{"POTION", RefreshableData<>::NULL_OBJECT()}}); };
  // The potion is left behind in two ways, by showing wood in the same popup or by closing it. In
  // both cases the popup must stop listening to the potion.
  for (bool isClosed : {false, true}) {
    Own(R"({"data": {"POTION": 1, "BOX": 1, "WOOD": 3}})");
    const auto panel = ItemInfoControl::ShowItemInfoUI(wood, {}, ItemPopup::INVEN);
    ItemInfoControl::OnClickItem(potion);
    Pass(0.4f);
    if (isClosed)
      MUIManager::CurrentPopup()->OnBack();
    else
      ItemInfoControl::OnClickItem(wood);
    Pass(0.4f);
    // The potion vanishes after the popup has left it. A listener still tied to it would close the
    // popup that now shows the box, or the bag's panel with the wood.
    drink();
    ItemInfoControl::OnClickItem(box);
    Pass(0.4f);
    EXPECT_TRUE(Driver::Shown("ItemPopup")) << isClosed;
    EXPECT_TRUE(panel && panel->UIState() == UI_STATE::SHOW) << isClosed;
    ItemInfoControl::CloseItemPopup();
    Pass(0.4f);
  }
}

// A map names what lies there, none of it mine.
TEST_F(ItemPanels, TellOfKindsThatAreOnlyNamed) {
  Own(R"({"data": {"BOX": 3}})");
  // The row says 0, but the bag holds boxes. Use is offered by what is owned, and still is when 3
  // have become 2.
  ItemInfoControl::OnClickItem(Make<InvenItemData>("BOX", 0));
  Pass(0.4f);
  Mine().SetDictionaryData("data", {{"BOX", 2}});
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("ItemPopup/bt_use")) << "the next one can be opened, too";
  // No piece stands behind this row, so its abilities have to come from the sheet.
  ItemInfoControl::OnClickItem(Make<InvenItemData>("SWORD_1", 0));
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("ItemPopup/ItemAbilityLargeCell"));
}

TEST_F(ItemPanels, TellWhereThingsAreFound) {
  // There is no wood in this bag; the sources are shown for it all the same.
  ItemInfoControl::OnClickItem(InventoryControl::GetInvenItemData("WOOD"));
  Pass(0.4f);
  Driver::Tap("ItemPopup/bt_source");
  Pass(0.4f);
  Picture("sources");
  EXPECT_FALSE(Driver::Text("ItemSourceCell/tf_source").empty());
}

TEST_F(ItemPanels, OfferAtAGlanceWhatCanBeUsed) {
  Own(R"({"data": {"POTION": 3, "BOX": 1, "WOOD": 9}})");
  auto popup = MUIManager::ShowPopup<ItemUsePopup>();
  popup->SetData();
  Pass(0.4f);
  Picture("use_list");
  // POTION and BOX can be used, while WOOD is left out.
  EXPECT_EQ(Object::All<SmallItemUI>().size(), 2u);
  ItemInfoControl::OnClickItem(InventoryControl::GetInvenItemData("POTION"));
  Pass(0.4f);
  // The item's own popup lies over the list. The list must stay open and drop the one cell.
  Mine().SetDictionaryData("data", {{"POTION", RefreshableData<>::NULL_OBJECT()}});  // the last one is drunk
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("ItemUsePopup"));
  EXPECT_EQ(Object::All<SmallItemUI>().size(), 1u);
  // A battle closes the list even when it is over again before any time has passed, since the
  // change itself is what counts.
  BattleControl::State.SetState(BattleControl::STATE::BATTLE);
  BattleControl::State.SetState(BattleControl::STATE::NONE);
  Pass(0.4f);
  EXPECT_FALSE(Driver::Shown("ItemUsePopup"));
}

TEST_F(ItemPanels, LetOneChooseWhatToHandIn) {
  Own(R"({"data": {"WOOD": 9}, "changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1"}}})");
  auto quest = Make<QuestData>();
  quest->target = 10;
  // The quest has 7 of 10, so 3 are still to be handed in.
  quest->value = 7;
  auto popup = MUIManager::ShowPopup<ItemSelectPopupUI>();
  popup->SetData(quest, "WOOD");
  Pass(0.4f);
  popup->OnClickSelect();
  EXPECT_TRUE(Toasts("ITEM_SELECT_EMPTY"));
  // Waits until the message is gone, so that the next one is not mistaken for it.
  Pass(3);
  Driver::Tap("ItemSelectItemUI/button");
  Pass(0.4f);
  // Three steps up end above the 3 wanted, because the slider does not begin at zero.
  for (int i = 0; i < 3; ++i) Object::All<ItemSelectSliderUI>()[0]->OnClickPlus();
  Picture("select_count");
  Driver::Tap("ItemSelectSliderUI/bt_ok");
  Pass(0.4f);
  Picture("select");
  popup->OnClickSelect();
  // The slider accepts too many; the refusal comes when the choice is confirmed.
  EXPECT_TRUE(Toasts("ITEM_SELECT_OVER")) << "three are asked for";
  Pass(3);
  Driver::Tap("ItemSelectItemUI/button");  // takes it back
  Pass(0.2f);
  EXPECT_FALSE(Driver::Shown("ItemSelectItemUI/tf_button"));
  popup->Close();

  int backs = 0;
  // Nothing fits this tag, yet the popup opens and says so. Going back must call the function
  // exactly once.
  EXPECT_TRUE(WorldNeeds::pickItem({"NOTHING"}, false, [&] { ++backs; }));
  Pass(0.4f);
  EXPECT_TRUE(Driver::Shown("emptyGO"));
  MUIManager::CurrentPopup()->OnBack();
  EXPECT_EQ(backs, 1);
}

}
