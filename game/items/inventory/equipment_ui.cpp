/*
 * Shows the piece worn in a slot beside a candidate, with a grid of what fits, and sends the
 * choice. The caller sets the slot and the first candidate in EquipControl before SetData reads
 * them. A pick in the grid raises EquipableItemSelect, whose handler swaps the candidate and
 * redraws both sides, as does a change of the preset.
 */
#include "game/items/inventory/equipment_ui.h"

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/items/inventory/equip_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"

constinit Event<EquipmentUI::Row> EquipmentUI::EquipableItemSelect;

void EquipmentUI::SetData() {
  MUtils::AddOnlyOne(EquipableItemSelect, {Lease<EquipmentUI>(this), &EquipmentUI::EquipableItemSelectHandler});
  _changeItemData = EquipControl::SelectedItemData;
  RegistRefreshableData(DataControl::MyMinoData->preset);
  ShowGrid();
  Refresh();
}
void EquipmentUI::ShowGrid() {
  // RING1 and RING2 both draw on the single list RING; the other slots share their name with a
  // type.
  const bool isRing = EquipControl::SelectedItemType.starts_with("RING");
  const auto* mine = InventoryControl::invenItemDataDic.Find(isRing ? "RING" : EquipControl::SelectedItemType);
  if (!_itemScrollUI) _itemScrollUI = InvenItemScrollUI::CreateIn(equipItemContainer);
  // A type never owned has no list, so the grid is given an empty one.
  _itemScrollUI->SetData(InvenItemScrollUI::INVEN, {{"EQUIP", mine ? *mine : InventoryControl::Rows()}}, FILTER::EQUIP,
                         {}, {}, [](const Row& row) { EquipableItemSelect(row); });
}
void EquipmentUI::Refresh() {
  tf_ok->text = MLocaleManager::Get("OK");
  _equipedItemData = EquipControl::GetEquipedItemData(EquipControl::SelectedItemType);
  const bool isAlone = !_equipedItemData || !_changeItemData;  // two are compared by their numbers, not by their lines
  equipedItem->SetData(_equipedItemData, isAlone);
  equipableItem->SetData(_changeItemData, isAlone);
}
void EquipmentUI::EquipableItemSelectHandler(Row row) {
  _changeItemData = row;
  Refresh();
}

void EquipmentUI::OnClickEquip() {
  // The candidate comes first; without one, the button takes off what is worn. UnEquip wants a
  // slot, not an id, hence the look-up, which also tells the two ring slots apart. With neither,
  // the alert returns early and OnBack isn't reached.
  if (_changeItemData && _changeItemData->changeableItemData)
    EquipControl::Equip(_changeItemData->changeableItemData->id);
  else if (_equipedItemData)
    EquipControl::UnEquip(EquipControl::GetEquipedType(_equipedItemData->changeableItemData->id));
  else
    return MUIManager::ShowAlert(MLocaleManager::Get("NOT_FOUND_EQUIPABLE_ITEM"),
                                 MLocaleManager::Get("NOT_FOUND_EQUIPABLE_ITEM_D"));
  OnBack();
}
void EquipmentUI::OnRecycle() {
  MUIItem::OnRecycle();
  // With the lease gone, ShowGrid creates a new grid the next time instead of filling one whose
  // objects were recycled below.
  _itemScrollUI = {};
  _equipedItemData = _changeItemData = nullptr;
  MUtilTransform::RecycleAllChildTransform(equipItemContainer);
}
