/*
 * Puts item cells on one sheet, fills them with known goods and checks their texts, row counts and
 * colours. The fixture starts the data and inventory controls and places cells by column and row;
 * two tests also save pictures. The grid test feeds one index through several modes and filters,
 * and the price test changes what is owned and expects the cells to follow without being filled
 * again.
 */
#include <boost/json.hpp>

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/economy/shop/property_item_ui.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/items/cells/item_counter.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/cells/key_value_cells.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/inventory/inventory_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "tests/game/ui/screens.h"

namespace {

struct ItemCells : ScreensOfGame {
  // Made by a member initializer, hence after the base class is set up and before the
  // constructor's body, which already sizes it.
  Ref<Object> panel = MUIManager::AddUI("Prefab/Common/PopupSheet")->object;
  ItemCells() {
    DataControl::Init();
    InventoryControl::Init();
    panel->Get<Rect>()->size = {720, 1300};
  }
  ~ItemCells() override { DataControl::Dispose(); }

  // Slots lie 138 apart, and y falls as the row grows: column 2, row 1 is at (6, 422).
  template <class T> Lease<T> At(int column, int row) {
    auto cell = MUIManager::Spawn<T>(panel);
    cell->RectTrans()->pos = {-270 + column * 138, 560 - row * 138};
    return cell;
  }
  // Every sword has the id i1, so two of them differ only by the object and the values passed in.
  static Ptr<InvenItemData> Sword(int level, bool isLocked) {
    auto sword = Make<ChangeableItemData>();
    sword->id = "i1";
    sword->key = "SWORD_1";
    sword->lv = level;
    sword->l = isLocked;
    return Make<InvenItemData>(sword);
  }
};

TEST_F(ItemCells, ShowWhatTheyHold) {
  using enum InventoryItemCell::MODE;
  At<InventoryItemCell>(0, 0)->SetData(Sword(7, true), INVEN);
  auto chosen = At<InventoryItemCell>(1, 0);
  chosen->SetData(Sword(0, false), INVEN);
  chosen->SetSelect(true);
  auto wood = At<InventoryItemCell>(2, 0);
  const auto row = Make<InvenItemData>("WOOD", 2500);
  wood->SetData(row, INVEN);
  EXPECT_EQ(wood->tf_count->text, "2,500");
  At<InventoryItemCell>(3, 0)->SetPercent("WOOD", 0.0125f);
  At<InventoryItemCell>(4, 0)->SetDataEmpty();
  // The key is a bare pointer, so it is wrapped in a string to compare the letters and not the
  // address. EXP alone goes in as ADD_EXP.
  for (auto& [column, key, value] : {std::tuple(0, "GOLD", 2000), {1, "SWORD_1", 1}, {2, "WOOD", 12}, {3, "EXP", 60}})
    At<RewardItemUI>(column, 1)->SetData({key == std::string("EXP") ? "ADD_EXP" : "ADD_ITEM", key, value}, column == 1);
  At<RewardItemUI>(4, 1)->SetData(List<KeyValueData>{{"ADD_ITEM", "GOLD", 5}, {"ADD_ITEM", "WOOD", 5}}, false);
  At<SmallItemUI>(0, 2)->SetData("WOOD", 12);
  At<SmallItemUI>(1, 2)->SetData(Sword(10, false));
  At<ItemMaterialUI>(2, 2)->SetData("WOOD", 5);
  At<ItemMaterialUI>(3, 2)->SetData("WOOD", 0);
  At<ItemMaterialUI>(4, 2)->SetData("GOLD", 1500);
  At<ItemCounter>(0, 3)->SetData("GOLD");
  At<ItemCountCell>(2, 3)->SetData("WOOD");
  At<PropertyItemUI>(4, 3)->SetData(PROPERTY_TYPE::CASH);
  At<ValueCheakUI>(0, 4)->SetData(3, 5);
  At<ValueCheakUI>(2, 4)->SetData("Lv", 5, 5);
  // Goes on where the row above ends: columns 3 and 4 give x 144 and 282, and y 8 is 560 - 4 *
  // 138, the same row 4.
  int column = 3;
  for (float value : {-12.6f, 2500.f})
    CompareValueUI::Show(value, 36, panel)->RectTrans()->pos = {-270 + column++ * 138, 8};
  Pass(0.1f);
  Picture("cells");
}

TEST_F(ItemCells, FillAGridRowByRow) {
  InventoryControl::Index owned;
  for (int i = 0; i < 7; ++i) owned["MATERIAL"].push_back(Make<InvenItemData>("WOOD", i + 1));
  // Both lists share the same two swords, as gear is filed under its category and its type. The
  // grid must not count them twice, and the empty ITEM list gets no head.
  owned["EQUIP"] = owned["WEAPON"] = {Sword(0, false), Sword(3, false)};
  owned["ITEM"] = {};
  auto grid = InvenItemScrollUI::Create(panel, {40, 40}, {564, 600}, 3, true);
  grid->SetData(InvenItemScrollUI::INVEN, owned, FILTER::ALL, {}, {}, {});
  EXPECT_EQ(grid->ItemTotalCount(), 6) << "two heads, rows of 3, 3 and 1, one row of gear";
  Pass(0.1f);
  Picture("grid");
  // Seven stacks and two swords make nine cells, which fill three rows of three.
  grid->SetData(InvenItemScrollUI::QUICK, owned, FILTER::ALL, {}, {}, {});
  EXPECT_EQ(grid->ItemTotalCount(), 3) << "all in one row after the other, without heads";
  // Counted twice, this stack would be a tenth cell and open a fourth row.
  owned["FOOD"] = {owned["MATERIAL"][0]};
  grid->SetData(InvenItemScrollUI::QUICK, owned, FILTER::ALL, {}, {}, {});
  EXPECT_EQ(grid->ItemTotalCount(), 3) << "what is of two kinds comes once";
  owned.Remove("FOOD");
  grid->SetFilter(FILTER::WEAPON);
  EXPECT_EQ(grid->ItemTotalCount(), 1);
  grid->SetData(InvenItemScrollUI::INVEN, owned, FILTER::ALL, {}, {}, {});
  EXPECT_EQ(grid->ItemTotalCount(), 6) << "as it was at first";
  std::string tapped;
  // The sword handed in, with lv 0, isn't offered itself, so the first cell to tap is the one with
  // lv 3.
  grid->SetData(owned, owned["WEAPON"][0],
                [&](const Ptr<InvenItemData>& row) { tapped += std::to_string(row->changeableItemData->lv); });
  Pass(0.1f);
  Driver::Tap("SmallItemUI");
  EXPECT_EQ(tapped, "3") << "the others of its kind";
}

TEST_F(ItemCells, TurnRedWhenTheirPriceIsSpent) {
  LoadData& mine = *DataControl::MyLoadData;
  const auto wood = At<ItemMaterialUI>(0, 0), gold = At<ItemMaterialUI>(1, 0);
  wood->SetData("WOOD", 5);
  // Beyond the 2,147,483,647 of a signed 32-bit integer, so both price and purse need a wider
  // type.
  gold->SetData("GOLD", 3'000'000'000);
  // CheckMaterial answers and, on a refusal, also raises the toast; a price that is met must raise
  // none. The three seconds at the end keep a toast from being taken for that of the next check.
  const auto check = [&](ItemMaterialUI& price, bool isEnough, const char* refusal) {
    EXPECT_EQ(price.state == ItemMaterialUI::ENOUGH, isEnough);
    EXPECT_EQ(price.tf_value->color, isEnough ? price.enoughColor : price.lessColor);
    EXPECT_EQ(price.CheckMaterial(), isEnough);
    EXPECT_EQ(Toasts(refusal), !isEnough);
    Pass(3);
  };
  // Wood hasn't been entered in the bag at all, which counts as owning none.
  check(*wood, false, "NOT_ENOUGH_ITEM");
  mine.inventoryData->SetDictionaryData("data", {{"WOOD", 5}});
  check(*wood, true, "NOT_ENOUGH_ITEM");
  mine.inventoryData->SetDictionaryData("data", {{"WOOD", 4}});
  check(*wood, false, "NOT_ENOUGH_ITEM");
  // A plain assignment to the field tells nobody, so Refresh has to follow before the cell is
  // looked at.
  mine.propertyData->gold = 3'000'000'000;
  mine.propertyData->Refresh();
  check(*gold, true, "NOT_ENOUGH_PROPERTY");
  // One below the price. As a float this number would round up to 3,000,000,000 and pass as
  // enough.
  mine.propertyData->gold = 2'999'999'999;
  mine.propertyData->Refresh();
  check(*gold, false, "NOT_ENOUGH_PROPERTY");
}

}
