#include "game/items/info/item_popup.h"

#include "lib/ui/mui_manager.h"

Lease<ItemPopup> ItemPopup::Create(const Ptr<InvenItemData>& row, MODE mode) {
  auto popup = MUIManager::ShowPopup<ItemPopup>();
  if (popup) popup->SetData(row, mode);
  return popup;
}
void ItemPopup::SetData(const Ptr<InvenItemData>&, MODE) {}
