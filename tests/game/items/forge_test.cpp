/*
 * Drives the reinforce, enchant and restore pages of the forge against a tiny item sheet, odds
 * sheet and bag written out in the fixture. The sheets go in first, then data and inventory start,
 * and last the player's record is filled, so its rows can refer to known items. Each test opens a
 * page, hands it gear by id or taps a cell, lets time pass, and reads labels, cells and alarms
 * back. The sheets are shared by the whole program, so the destructor loads the usual ones again.
 */
#include <boost/json.hpp>

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/forge/inventory_enchant_ui.h"
#include "game/items/forge/inventory_reinforce_ui.h"
#include "game/items/forge/inventory_restore_ui.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/ui/alarm_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Forge : ScreensOfGame {
  Forge() {
    ItemAssetData::SetData(boost::json::parse(R"([
      {"key":"SWORD_1","category":"EQUIP","type":"WEAPON","grade":"COMMON",
       "ability":[{"type":"SET_EFFECT","sub":"ATTACK:ADD"}],"reinforce":[[5,6,6,7,7,8,8,9,9,10,10]]},
      {"key":"STONE_R","category":"MATERIAL","type":"REINFORCE","grade":"COMMON"},
      {"key":"STONE_E","category":"MATERIAL","type":"ENCHANT","grade":"COMMON"},
      {"key":"GOLD","category":"PROPERTY","type":"PROPERTY","grade":"COMMON"},
      {"key":"STONE_B","category":"MATERIAL","type":"RESTORE","grade":"COMMON"}])")
                               .as_array(),
                           1);
    // The odds for level 3 are those i1 meets. The enchant rows share one type but name two stats:
    // ATTACK:ADD in three rows, two of them with the same value, and CRIT:MUL in one.
    OddsAssetData::SetData(boost::json::parse(R"([
      {"key":"STONE_R_3_UP","frequency":75},{"key":"STONE_R_3_BREAK","frequency":5},
      {"key":"STONE_B_SUCCESS","frequency":60},{"key":"STONE_B_FAIL","frequency":40},
      {"key":"E1","type":"ENCHANT_W_COMMON","result":"ATTACK:ADD:5"},
      {"key":"E2","type":"ENCHANT_W_COMMON","result":"ATTACK:ADD:10"},
      {"key":"E3","type":"ENCHANT_W_COMMON","result":"ATTACK:ADD:10"},
      {"key":"E4","type":"ENCHANT_W_COMMON","result":"CRIT:MUL:1.05"}])")
                               .as_array(),
                           1);
    DataControl::Init();
    InventoryControl::Init();
    // The pieces differ on purpose: i1 stands at level 3, i2 and i3 name no level, i3 alone
    // carries an enchantment, and i4 lies among the broken ones.
    DataControl::MyLoadData->inventoryData->SetText(R"({
      "data": {"STONE_R": 2, "STONE_E": 1, "STONE_B": 1},
      "changeableItemDic": {"i1": {"id": "i1", "key": "SWORD_1", "lv": 3}, "i2": {"id": "i2", "key": "SWORD_1"},
        "i3": {"id": "i3", "key": "SWORD_1", "addition": {"ENCHANT": [{"type": "SET_EFFECT", "sub": "ATTACK:ADD:2"}]}}},
      "broken": {"i4": {"id": "i4", "key": "SWORD_1", "lv": 7}}})");
    DataControl::MyLoadData->propertyData->gold = 25;
  }
  ~Forge() override {
    DataControl::Dispose();
    LoadAllSheets();
  }

  // Gives the inventory's own row, not a private piece, so a change made through it is seen by the
  // pages.
  static Ptr<InvenItemData> Gear(const char* id) { return InventoryControl::GetInvenItemDataWithID(id); }
};

TEST_F(Forge, SaysWhatOneStepBringsAndCosts) {
  auto page = Open<InventoryReinforceUI>();
  // Both slots are filled before the test has chosen anything.
  EXPECT_TRUE(page->equipItemTrans->invenItemData() && page->materialItemTrans->invenItemData()) << "ready to begin";
  page->SetEquipData(Gear("i1"));
  Driver::Tap("materialContainer/InventoryItemCell");
  Pass(0.2f);
  Picture("forge_one");
  // The two labels are joined before the comparison: "3" now and "4" next make "34".
  EXPECT_EQ(page->tf_currentLV->text + page->tf_nextLV->text, "34");
  EXPECT_EQ(page->tf_successRate->text, MLocaleManager::Get("SUCCESS") + " 75%");
  EXPECT_EQ(page->tf_failRate->text, MLocaleManager::Get("FORGE_BREAKS") + " 5%");
  EXPECT_EQ(page->gold->state, ItemMaterialUI::ENOUGH);
}

TEST_F(Forge, CountsThePiecesBelowTheTarget) {
  auto page = Open<InventoryReinforceUI>();
  page->OnClickMultiMode();
  for (auto id : {"i1", "i2", "i3"}) page->SetEquipData(Gear(id));
  // Twenty steps are more than the whole range of 1 to 10, so the goal comes to rest at 1 wherever
  // it began. Two steps up then make it 3.
  for (int i = 0; i < 20; ++i) page->OnClickTargetLevelDown();  // it begins with something to gain
  for (int i = 0; i < 2; ++i) page->OnClickTargetLevelUp();
  Pass(0.2f);
  Picture("forge_several");
  // i1 already stands at 3 and costs nothing, so the 20 is for i2 and i3 together.
  EXPECT_EQ(page->gold->tf_value->text, "20") << "one of the three has reached level 3";
  for (int i = 0; i < 20; ++i) page->OnClickTargetLevelDown();
  EXPECT_EQ(page->tf_targetLevel->text, "1");
  for (int i = 0; i < 20; ++i) page->OnClickTargetLevelUp();
  EXPECT_EQ(page->tf_targetLevel->text, "10");
  // A goal of 10 for these pieces asks for more than the two STONE_R in the bag, so starting ends
  // in a message.
  page->OnClickStart();
  EXPECT_TRUE(Toasts("REQUIRE_MATERIAL_ITEM"));
}

TEST_F(Forge, TakesNoGoalFromAPieceAtItsBest) {
  // The level is written into the shared piece before the page opens, so the page meets i2 already
  // at 10.
  Gear("i2")->changeableItemData->lv = 10;
  auto page = Open<InventoryReinforceUI>();
  page->OnClickMultiMode();
  // The pieces add up from one round to the next. i2 has nothing to gain and leaves the goal at 1,
  // i1 at level 3 lifts it to 4, and i3 with its lower level does not pull it down again. The
  // first entry spells out std::pair because the braced ones after it give no type to deduce.
  for (auto [id, goal] : {std::pair("i2", "1"), {"i1", "4"}, {"i3", "4"}}) {
    page->SetEquipData(Gear(id));
    EXPECT_EQ(page->tf_targetLevel->text, goal) << id;
  }
}

// Each mode keeps its own choice: i1 is picked in the single mode, is not marked in the other, and
// is marked again on the way back.
TEST_F(Forge, MarksThePieceThatItWorksOn) {
  auto page = Open<InventoryReinforceUI>();
  // Joins the ids of the marked cells in the order in which the container holds them.
  const auto marked = [&] {
    std::string ids;
    for (auto& cell : page->equipContainer->Below<InventoryItemCell>())
      if (cell->IsSelect()) ids += cell->invenItemData()->changeableItemData->id;
    return ids;
  };
  page->SetEquipData(Gear("i1"));
  page->OnClickMultiMode();
  EXPECT_EQ(marked(), "");
  page->SetEquipData(Gear("i2"));
  page->SetEquipData(Gear("i3"));
  EXPECT_EQ(marked(), "i2i3");
  page->OnClickOneMode();
  EXPECT_EQ(marked(), "i1");
}

TEST_F(Forge, LightsUpOnlyWhatHasJustChanged) {
  const auto sheet = MUIManager::AddUI("Prefab/Common/PopupSheet")->object;
  const auto line = MUIManager::Spawn<AbillityCompareItemUI>(sheet);
  line->SetData("", "1", "2");
  line->ShowEffect();
  // The reference is taken before the line goes back to the pool, so the last check looks at the
  // very effect that was lit. A reused line must not come out still glowing.
  const Ref<Object> effect = line->effect;
  EXPECT_TRUE(effect->Active());
  MObjectPool::Recycle(line);
  MUIManager::Spawn<AbillityCompareItemUI>(sheet)->SetData("", "1", "2");
  EXPECT_FALSE(effect->Active());
}

TEST_F(Forge, ShowsThePowersThatMayCome) {
  auto page = Open<InventoryEnchantUI>();
  page->SetEquipData(Gear("i3"));
  Driver::Tap("materialContainer/InventoryItemCell");
  Pass(0.2f);
  Picture("forge_enchant");
  EXPECT_EQ(page->abillityContainer->Children().size(), 1u);
  // Four rows of odds fold into two lines, one for ATTACK:ADD with 5 and 10 and one for CRIT:MUL.
  EXPECT_EQ(page->enchantableContainer->Children().size(), 2u) << "one for each stat, with all its values";
}

TEST_F(Forge, OffersWhatIsBroken) {
  // The alarm is raised by hand so that opening the page has something to clear.
  AlarmControl::AddAlarm("INVENTORY/RESTORE", true);
  auto page = Open<InventoryRestoreUI>();
  EXPECT_EQ(AlarmControl::Count("INVENTORY/RESTORE"), 0);
  Driver::Tap("equipContainer/InventoryItemCell");
  Driver::Tap("materialContainer/InventoryItemCell");
  Pass(0.2f);
  Picture("forge_restore");
  EXPECT_EQ(page->tf_successRate->text, MLocaleManager::Get("SUCCESS") + " 60%");
  // A null entry takes i4 out of the broken ones while the page is open. The page must then show
  // its empty state, and the change must not raise the alarm anew.
  DataControl::MyLoadData->inventoryData->SetDictionaryData("broken", {{"i4", RefreshableData<>::NULL_OBJECT()}});
  EXPECT_TRUE(page->emptyGO->Active());
  EXPECT_EQ(AlarmControl::Count("INVENTORY/RESTORE"), 0) << "nothing is left to mend";
}

}
