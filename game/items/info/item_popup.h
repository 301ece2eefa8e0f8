// An item that was tapped, wherever it was: told by the panel of its category.
#pragma once
#include "game/items/inventory/inven_item_data.h"
#include "lib/ui/mui_item.h"

struct ItemPopup : MUIItem {
  enum MODE { INVEN, INFO, COLLECT_ADD, COLLECT_REMOVE, VIEW };
  static Lease<ItemPopup> Create(const Ptr<InvenItemData>&, MODE);
  void SetData(const Ptr<InvenItemData>&, MODE);
  FIELDS(ItemPopup, MUIItem)
};
