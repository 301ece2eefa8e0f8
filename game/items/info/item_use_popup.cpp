/*
 * Shows the things that can be used in a grid, with tabs to narrow them down. SetData listens to
 * the inventory, makes the grid if there is none and fills it; a change of tab or of the
 * inventory's contents fills it again through Refresh. OnRecycle gives the grid up, so the next
 * SetData makes a new one. FoodListItemUI fills a single entry of a food list, apart from that
 * grid.
 */
#include "game/items/info/item_use_popup.h"

#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "lib/core/util/transform.h"

void ItemUsePopup::Created() {
  MUIItem::Created();
  // Added here and not in SetData, which can run again for the same popup and would add the
  // handler twice.
  tabUI->TabChange.Add({this, &ItemUsePopup::OnTab});
}
void ItemUsePopup::OnTab(const std::string&) { Refresh(); }
void ItemUsePopup::ShowWhetherEmpty() { emptyGO->SetActive(!_itemScrollUI || _itemScrollUI->ItemTotalCount() == 0); }

void ItemUsePopup::SetData() {
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  BattleControl::State.AddStateChangeHandler({Lease<ItemUsePopup>(this), &ItemUsePopup::OnBattle});
  if (!_itemScrollUI) _itemScrollUI = InvenItemScrollUI::Create(frame, {0, 0}, frame->Get<Rect>()->Size(), 5, true);
  SetViewMode("ALL");
  Refresh();
}
void ItemUsePopup::Refresh() {
  if (!_itemScrollUI) return;
  const std::string tab = tabUI->SelectedTab();
  // On FOOD the tag is FOOD and the filter ALL. On another tab the tag is USE and the filter is
  // the one named like the tab, or ALL if no filter has that name.
  const bool isFood = tab == "FOOD";  // that is a tag as well, which potions have
  const auto filter = isFood ? FILTER::ALL : ValueNamed<FILTER>(tab).value_or(FILTER::ALL);
  _itemScrollUI->SetData(InvenItemScrollUI::QUICK, InventoryControl::invenItemDataDic, filter, {isFood ? tab : "USE"},
                         {});
  ShowWhetherEmpty();
}
void ItemUsePopup::OnRecycle() {
  MUIItem::OnRecycle();
  // Emptied so that Refresh returns early until SetData has made another grid.
  _itemScrollUI = {};
  MUtilTransform::RecycleAllChildTransform(frame);
}
void ItemUsePopup::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  for (const RefreshEventData& event : events)
    if (event.type == REFRESH_TYPE::ALL || event.field == "data" || event.field == "changeableItemDic")
      return Refresh();
}

void FoodListItemUI::SetData(const Ptr<InvenItemData>& row, int count) {
  invenItemData = row;
  image->sprite = ConfigManager::THUMB_NAIL + row->key;
  const auto& item = row->itemAssetData();
  if (!item) return;
  gradeImage->color = ColorNamed(item->grade, gradeImage->color);
  // A stack shows its count, such as X3, and takes its abilities from the sheet for that many. A
  // single thing shows no number and takes them from its own row.
  const bool isStack = row->itemType == ITEM_SAVE_TYPE::STACKABLE;
  tf_count->text = isStack ? "X" + std::to_string(count) : "";
  if (isStack)
    ItemInfoControl::SetAbilityUI(*item, abilityContainer, count);
  else
    ItemInfoControl::SetAbilityUI(*row, abilityContainer);
}
