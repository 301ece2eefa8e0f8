// A thing that was tapped, wherever it was: told by the panel of its category.
#pragma once
#include "game/game.h"
#include "game/items/info/item_popup_mode.h"
#include "lib/ui/mui_item.h"

class ItemPanel;
class ItemUseInfoPopup;
class ItemEquipInfoPopup;
class ItemCharmInfoPopup;
class ItemInfoPopup;
struct InvenItemData;

class ItemPopup : public MUIItem, public ItemPopupMode {
 public:
  using Row = Ptr<InvenItemData>;
  Ref<ItemUseInfoPopup> usePopup;
  Ref<ItemEquipInfoPopup> equipPopup;
  Ref<ItemCharmInfoPopup> charmPopup;
  Ref<ItemInfoPopup> infoPopup;
  static Lease<ItemPopup> Create(const Row&, MODE);
  void SetData(const Row&, MODE);  // forgets the handlers: set them afterwards
  void SetOnClickCollect(Callback<Row>);
  void SetOnClose(Callback<Row> handler) { _onClose = std::move(handler); }
  void OnBack() override, OnRecycle() override;
  FIELDS(ItemPopup, MUIItem, usePopup, equipPopup, charmPopup, infoPopup)

 protected:
  virtual void CloseSelf();

 private:
  void OnPanelClosed(Row) { OnBack(); }
  List<Ref<ItemPanel>> Panels() const;
  void ForgetRows();
  Row _invenItemData;
  Callback<Row> _onClose;
};

class ItemViewPopup : public ItemPopup {  // over another popup, any number of them
 public:
  static Lease<ItemViewPopup> Create(const Row&);
  void SetData(const Row& row) { ItemPopup::SetData(row, VIEW); }
  FIELDS(ItemViewPopup, ItemPopup)

 protected:
  void CloseSelf() override { MUIItem::OnBack(); }
};
