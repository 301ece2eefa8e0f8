/*
 * Lets an owned item take the look of another item of its type. SetData fixes the item and fills
 * the grid; a tap there comes back through the shared OnItemSelect event as the picked look.
 * Setting and resetting both end in Wear, which names Refresh as the callback to redraw the panel.
 */
#include "game/items/inventory/skin_change_ui.h"

#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"

void SkinChangeUI::SetData(const Row& source) {
  _source = source;
  // A look picked for the previous item must not carry over, since it alone enables the set
  // button.
  _skin = nullptr;
  MUtils::AddOnlyOne(ItemInfoControl::OnItemSelect, {Lease<SkinChangeUI>(this), &SkinChangeUI::OnItemSelectHandler});
  ShowGrid();
  Refresh();
}
void SkinChangeUI::ShowGrid() {  // things of the same kind that look different, each look once
  InventoryControl::Rows looks;
  // A type without rows in the dictionary leaves the grid empty.
  if (const auto* rows = InventoryControl::invenItemDataDic.Find(_source->itemAssetData()->type))
    for (auto& row : *rows)
      if (row->key != _source->key &&
          std::none_of(looks.begin(), looks.end(), [&](auto& one) { return one->key == row->key; }))
        looks.push_back(Make<InvenItemData>(row->key, 0));  // its own look, whatever it wears
  if (!_itemScrollUI) _itemScrollUI = InvenItemScrollUI::CreateIn(skinItemContainer);
  _itemScrollUI->SetData(InvenItemScrollUI::INVEN, {{"EQUIP", looks}}, FILTER::EQUIP, {}, {},
                         [](const Row& row) { ItemInfoControl::OnItemSelect(row); });
}
// Runs after a tap, as the callback of SetSkin and on a change of locale, so it reads everything
// anew from _source and _skin.
void SkinChangeUI::Refresh() {
  source->SetData(_source);
  skin->SetData(_skin, false);
  const auto& own = _source->changeableItemData;
  // An empty skin means the item wears its own look, and then there is nothing to reset.
  bt_reset->SetActive(own && !own->skin.empty());
  bt_set->SetIsDisable(!_skin);
}
void SkinChangeUI::OnItemSelectHandler(Row row) {
  _skin = row;
  Refresh();
}
void SkinChangeUI::OnClickSetSkin() {
  if (_skin) Wear(_skin->key);
}
void SkinChangeUI::OnClickResetSkin() { Wear({}); }
void SkinChangeUI::Wear(const std::string& look) {
  InventoryControl::SetSkin(_source->changeableItemData->id, look, {Lease<SkinChangeUI>(this), &SkinChangeUI::Refresh});
}
void SkinChangeUI::OnRecycle() {
  MUIItem::OnRecycle();
  _itemScrollUI = {};
  _source = _skin = nullptr;
  MUtilTransform::RecycleAllChildTransform(skinItemContainer);
}
