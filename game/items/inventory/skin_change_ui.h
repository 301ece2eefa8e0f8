// A thing gets the look of another that I own, or its own back.
#pragma once
#include "game/items/info/item_side.h"
#include "lib/ui/widgets/buttons.h"

class InvenItemScrollUI;

class SkinChangeUI : public MUIItem {
 public:
  using Row = Ptr<InvenItemData>;
  // source displays the item being changed and skin the look picked for it; _source and _skin hold
  // their data.
  Ref<ItemSide> source, skin;
  Ref<Object> skinItemContainer, bt_reset;
  Ref<MButton> bt_set;
  void SetData(const Row& source), Refresh(), OnItemSelectHandler(Row);
  void OnClickSetSkin(), OnClickResetSkin();
  void OnRecycle() override;
  void RefreshLocale() override { Refresh(); }
  FIELDS(SkinChangeUI, MUIItem, source, skin, skinItemContainer, bt_reset, bt_set)
  METHODS(SkinChangeUI, OnClickSetSkin, OnClickResetSkin)

 private:
  void ShowGrid(), Wear(const std::string& look);
  Lease<InvenItemScrollUI> _itemScrollUI;
  // _skin is null until a look is tapped. _source must be set before Refresh or Wear runs, as both
  // read through it.
  Row _source, _skin;
};
