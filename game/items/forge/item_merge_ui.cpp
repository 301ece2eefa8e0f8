/*
 * Merges one copy of an item into another in two steps. The select screen shows the main item,
 * lets a second copy be picked from a grid and opens a popup, which lists the skills and sends the
 * request. Both work on the static pair in MergeControl, so MainItem has to be set before either
 * is filled. When the answer arrives the popup closes and the select screen is drawn again.
 */
#include "game/items/forge/item_merge_ui.h"

#include "game/battle/skills/skill_popups.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/items/forge/merge_control.h"
#include "game/items/info/item_side.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

void ItemMergeSelectUI::SetData() {
  // A choice left from an earlier visit must not carry over, since the pair is static and outlives
  // the screen.
  MergeControl::SubItem = nullptr;
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  Refresh();
}
void ItemMergeSelectUI::Refresh() {
  // The chosen copy can vanish from the bag while it is selected, and a data change leads here
  // through RefreshableDataHandler.
  if (MergeControl::SubItem && MergeControl::SubItem->IsRemoved()) MergeControl::SubItem = nullptr;
  mainItem->SetData(MergeControl::MainItem);
  subItem->SetData(MergeControl::SubItem);
  bt_merge->SetIsDisable(!MergeControl::SubItem);
  // The grid is created once and then just given new data, until OnRecycle drops it.
  if (!itemScrollUI) itemScrollUI = InvenItemScrollUI::CreateIn(itemContainer);
  itemScrollUI->SetData(InventoryControl::invenItemDataDic, MergeControl::MainItem,
                        {Lease<ItemMergeSelectUI>(this), &ItemMergeSelectUI::OnClickItemHandler});
}
void ItemMergeSelectUI::OnRecycle() {
  MUIItem::OnRecycle();
  itemScrollUI = {};
  MUtilTransform::RecycleAllChildTransform(itemContainer);
}
void ItemMergeSelectUI::OnClickItemHandler(Ptr<InvenItemData> row) {
  MergeControl::SubItem = row;
  Refresh();
}
void ItemMergeSelectUI::OnClickMerge() {
  if (!MergeControl::SubItem) return;
  if (auto popup = MUIManager::ShowPopup<ItemMergePopup>()) popup->SetData(this);
}

void ItemMergePopup::SetData(Lease<ItemMergeSelectUI> openedBy) {
  _itemMergeSelectUI = openedBy;
  MUtilTransform::RecycleAllChildTransform(skillListContainer);
  bool canGrow = false;
  const ChangeableItemData& thing = *MergeControl::MainItem->changeableItemData;
  for (auto& [skill, level] : thing.GetSkillMap()) {
    auto cell = MUIManager::Spawn<SkillLevelItemUI>(skillListContainer);
    if (!cell) break;
    cell->SetData(thing, skill);
    // The state is read after SetData has filled the cell. One skill that can grow is enough to
    // show the merge button.
    canGrow = canGrow || cell->state == SkillLevelItemUI::MERGEABLE;
  }
  bt_merge->SetActive(canGrow);
}
void ItemMergePopup::OnClickMerge() {
  if (MergeControl::SubItem)
    MergeControl::Merge(MergeControl::MainItem, MergeControl::SubItem,
                        {Lease<ItemMergePopup>(this), &ItemMergePopup::OnMerged});
}
void ItemMergePopup::OnMerged(JSONResponse& answer) {
  // Copied first, because OnBack closes this popup and its own field may not survive that. The
  // lease is tested below in case the select screen is gone too.
  const auto select = _itemMergeSelectUI;
  DisappearAlertUI::Create(
      Format(MLocaleManager::Get("ITEM_MERGE_RESULT"), MLocaleManager::Get(answer.DataAs<std::string>())));
  OnBack();
  if (select) select->Refresh();
}
