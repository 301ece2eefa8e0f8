/*
 * Tells of one thing by switching on one of four panels, chosen by its category, and switching off
 * the others. SetData empties the close handler and has the panel report back to OnPanelClosed, so
 * a caller sets its handlers after it. Closing from the panel or by going back ends in OnBack,
 * which closes first and then tells the handler which row it was.
 */
#include "game/items/info/item_popup.h"

#include "game/items/info/item_info_control.h"
#include "game/items/info/item_panels.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/ui/mui_manager.h"

Lease<ItemPopup> ItemPopup::Create(const Row& row, MODE mode) {
  auto popup = MUIManager::ShowPopup<ItemPopup>();
  if (popup) popup->SetData(row, mode);
  return popup;
}
Lease<ItemViewPopup> ItemViewPopup::Create(const Row& row) {
  auto popup = MUIManager::ShowPopup<ItemViewPopup>();
  if (popup) popup->SetData(row);
  return popup;
}

void ItemPopup::SetData(const Row& row, MODE mode) {
  _invenItemData = row;
  _onClose = {};
  const std::string& category = row->category;
  const Ref<ItemPanel> shown = category == "ITEM"    ? Ref<ItemPanel>(usePopup)
                               : category == "EQUIP" ? Ref<ItemPanel>(equipPopup)
                               : category == "CHARM" ? Ref<ItemPanel>(charmPopup)
                                                     : Ref<ItemPanel>(infoPopup);
  // Has to come before shown->SetData, or it would also wipe what the new panel registers there.
  ForgetRows();
  for (auto& panel : Panels()) panel->object->SetActive(panel == shown);
  shown->SetData(row, {Lease<ItemPopup>(this), &ItemPopup::OnPanelClosed}, mode);
}

List<Ref<ItemPanel>> ItemPopup::Panels() const { return {usePopup, equipPopup, charmPopup, infoPopup}; }
void ItemPopup::ForgetRows() {  // or a panel that comes back would leave because its thing from before has gone
  for (auto& panel : Panels()) panel->ClearAllRefreshableData();
}
void ItemPopup::OnRecycle() {
  MUIItem::OnRecycle();
  ForgetRows();
}

void ItemPopup::SetOnClickCollect(Callback<Row> handler) {
  // Goes by the current row's category, so SetData must have run before.
  if (_invenItemData->category == "EQUIP")
    equipPopup->SetOnClickCollect(std::move(handler));
  else
    infoPopup->SetOnClickCollect(std::move(handler));
}

void ItemPopup::CloseSelf() { ItemInfoControl::CloseItemPopup(); }
void ItemPopup::OnBack() {
  const Row row = _invenItemData;
  // Row and handler are taken out before CloseSelf, which may recycle the popup. The exchange also
  // keeps the handler from being called for a second closing.
  const auto closed = std::exchange(_onClose, {});
  CloseSelf();
  closed(row);
}
