/*
 * Shows one item in a cell and handles taps on it. Every SetData overload and SetPercent end in
 * the one that takes a row and a mode; a bare key is first wrapped by Shown into a row made up for
 * display. That overload sets what stays fixed for the row, registers for its changes and calls
 * Refresh, which draws what can change. The mode decides on red dot, equip button and whether a
 * chance or a number is written. With no row, Refresh and the taps do nothing.
 */
#include "game/items/cells/inventory_item_cell.h"

#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/preset_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

int InventoryItemCell::Count() const { return _data ? _data->value : 0; }
std::string InventoryItemCell::Grade(const ItemAssetData* item) {
  return std::string(NameOf(item ? GradeNamed(item->grade) : GRADE::COMMON));
}

void InventoryItemCell::SetData(const Ptr<InvenItemData>& row, MODE mode) {
  if (!row) return SetDataEmpty();
  // Has to come before _data is replaced, as it compares the old row with the new. A cell reused
  // for another row thus starts unselected.
  _isSelect = _isSelect && _data == row;  // shown again: a finger may lie on its button
  _data = row;
  _mode = mode;
  _onClickEvent = {};
  const Ptr<ItemAssetData>& item = row->itemAssetData();
  boarder->sprite = FRAME + Grade(item.Get());
  image->object->SetActive(true);
  selectGO->SetActive(_isSelect);
  percentGO->SetActive(item && item->type == "BOX");
  const bool isMine = mode == INVEN;
  alarm->object->SetActive(isMine);
  // Outside INVEN the key is emptied, so a reused cell doesn't keep the dot of its former item.
  alarm->SetData(isMine ? row->AlarmKey() : "");
  RegistRefreshableData(row);
  Refresh();
}
void InventoryItemCell::SetData(const KeyValueData& row) {
  const auto item = ItemAssetData::GetData(row.sub);
  // An item that the sheet doesn't know counts as not tradable.
  SetData(row.sub, row.value, 0, item && item->trade);
}
void InventoryItemCell::SetData(const std::string& key, int count, int level, bool trade) {
  SetData(Shown(key, count, level, trade), INFO);
}
void InventoryItemCell::SetData(const Ptr<ChangeableItemData>& item, bool isBroken, MODE mode) {
  SetData(Make<InvenItemData>(item, isBroken), mode);
}
void InventoryItemCell::SetPercent(const std::string& key, float percent, bool trade) {
  // Stored before SetData, because that call already draws the text through Refresh.
  _percent = percent;
  SetData(Shown(key, 0, 0, trade), PERCENT);
}
void InventoryItemCell::SetDataEmpty() {
  // Otherwise the former row would go on calling Refresh on this cell.
  ClearAllRefreshableData();
  _data = nullptr;
  _isSelect = false;
  _onClickEvent = {};
  boarder->sprite = FRAME + Grade(nullptr);
  // Refresh returns early without a row, so whatever it would switch has to be hidden here.
  for (auto& part : {selectGO, percentGO, EquipContainer, lockGO, bt_equip}) part->SetActive(false);
  for (auto& part : {image->object, tf_count->object, alarm->object}) part->SetActive(false);
}
void InventoryItemCell::OnRecycle() {
  MUIItem::OnRecycle();
  _data = nullptr;
  _onClickEvent = {};
}

// Gear gets a single item made up on the spot, which carries the level and makes Refresh treat it
// as gear; the count is ignored then. Other items, and keys without a sheet entry, become a plain
// row with a count, and the level is ignored.
Ptr<InvenItemData> InventoryItemCell::Shown(const std::string& key, int count, int level, bool trade) {
  const auto item = ItemAssetData::GetData(key);
  if (!item || item->category != ItemInfoControl::EQUIP) return Make<InvenItemData>(key, count);
  const auto single = Make<ChangeableItemData>();
  single->key = key;
  single->lv = level;
  single->s = trade;
  return Make<InvenItemData>(single);
}

void InventoryItemCell::SetSelect(bool isSelect) {
  _isSelect = isSelect;
  selectGO->SetActive(isSelect);
  // The equip button depends on the selection and is switched in Refresh.
  Refresh();
}
void InventoryItemCell::SetOnClickEvent(Handler handler) { _onClickEvent = std::move(handler); }

void InventoryItemCell::Refresh() {
  if (!_data) return;
  ItemInfoControl::SetIconSprite(ItemInfoControl::LookOf(*_data), image);
  const ChangeableItemData* single = _data->changeableItemData.Get();
  // IsEquip is asked only of gear; for other rows isWorn is false at once.
  const bool isGear = _data->itemType == ITEM_SAVE_TYPE::EQUIP && single, isWorn = isGear && _data->IsEquip();
  EquipContainer->SetActive(isGear && _mode != PERCENT);
  EquipedGO->SetActive(isWorn);
  tf_lv->text = isGear && single->lv ? "+" + std::to_string(single->lv) : "";
  lockGO->SetActive(isGear && single->l);
  bt_equip->SetActive(isGear && _mode == INVEN && _isSelect);
  tf_equip->text = MLocaleManager::Get(isWorn ? "UNEQUIP" : "EQUIP");

  // Single items have no number worth showing; a count of zero and charms stay without one, too.
  const bool isCounted = !single && _data->value > 0 && _data->category != "CHARM";
  tf_count->object->SetActive(_mode == PERCENT || isCounted);
  // The chance is stored as a share: 0.05 is passed on as 5.
  tf_count->text = _mode == PERCENT ? ChanceText(_percent * 100) : NumberText(_data->value, "N0");
}

void InventoryItemCell::OnClickItem() {
  if (!_data) return;
  const Ptr<InvenItemData> row = _data;  // the handler may give this cell back
  const MODE mode = _mode;
  // A copy, since the handler may call SetData, which empties _onClickEvent while it is still
  // running. Without a handler the item's usual tap action follows, except for chances.
  if (const Handler handler = _onClickEvent)
    handler(this);
  else if (mode != PERCENT)
    ItemInfoControl::OnClickItem(row);
  // Uses the copies made above: after the handler, _data may be null or belong to another item.
  if (mode == INVEN) AlarmControl::RemoveAlarm(row->AlarmKey(), true);
}

// Toggles: gear that lies in a slot is taken off, other gear is put on. Taps right after a change
// of preset are ignored.
void InventoryItemCell::OnClickEquip() {
  if (!_data || !_data->changeableItemData || PresetControl::HasJustChanged()) return;
  const std::string& id = _data->changeableItemData->id;
  // The answer may come when the cell is gone, so the reply holds a lease and checks it before
  // refreshing.
  const EquipControl::Reply reply = [cell = Lease<InventoryItemCell>(this)](JSONResponse&) {
    if (cell) cell->Refresh();
  };
  const std::string slot = EquipControl::GetEquipedType(id);
  // No slot name means that the item isn't worn.
  if (slot.empty())
    EquipControl::Equip(id, reply);
  else
    EquipControl::UnEquip(slot, reply);
}

// Opens the chances of a box, judged by its first ability alone; items whose first ability isn't a
// GACHA type do nothing.
void InventoryItemCell::OnClickPercent() {
  const auto item = _data ? _data->itemAssetData() : nullptr;
  if (!item || item->ability.empty()) return;
  const KeyValueData& first = item->ability.front();
  // For the type "GACHA" and the sub "A" the call reads GachaInfoPopup.Open(A,true); a longer type
  // such as "GACHA_B" passes false.
  if (first.type.starts_with("GACHA"))
    OpenByName("GachaInfoPopup.Open(" + first.sub + "," + (first.type == "GACHA" ? "true" : "false") + ")");
}
