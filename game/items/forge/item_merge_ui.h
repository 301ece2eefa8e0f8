// Which copy of a thing goes into the other, and which skills grow by it.
#pragma once
#include "game/items/cells/inven_item_scroll_ui.h"
#include "lib/ui/widgets/buttons.h"

struct ItemSide;

class ItemMergeSelectUI : public MUIItem {
 public:
  Ref<ItemSide> mainItem, subItem;
  Ref<Object> itemContainer;  // of the grid
  Ref<MButton> bt_merge;
  void SetData(), Refresh(), OnClickItemHandler(Ptr<InvenItemData>), OnClickMerge();
  void OnRecycle() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }  // one copy is used up
  FIELDS(ItemMergeSelectUI, MUIItem, mainItem, subItem, itemContainer, bt_merge)
  METHODS(ItemMergeSelectUI, OnClickMerge)

 private:
  Lease<InvenItemScrollUI> itemScrollUI;
};

class ItemMergePopup : public MUIItem {
 public:
  Ref<Object> skillListContainer, bt_merge;
  void SetData(Lease<ItemMergeSelectUI>), OnClickMerge();
  FIELDS(ItemMergePopup, MUIItem, skillListContainer, bt_merge)
  METHODS(ItemMergePopup, OnClickMerge)

 private:
  void OnMerged(JSONResponse&);
  Lease<ItemMergeSelectUI> _itemMergeSelectUI;
};
