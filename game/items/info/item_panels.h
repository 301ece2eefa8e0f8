// What there is to know of one thing, and what can be done with it: a panel for each kind. In the bag it lies over the
// list, elsewhere in a popup.
#pragma once
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_popup.h"
#include "lib/net/event_bus.h"
#include "lib/ui/widgets/buttons.h"

class ItemAbilityCell;
struct RecipeAssetData;

// Keeps the thing, its sheet entry, its recipe and the mode in one place, and leaves the drawing
// to Refresh, which each kind must write. It can't be made by itself, because Refresh is pure
// virtual.
class ItemPanel : public MUIItem {
 public:
  using MODE = ItemPopup::MODE;
  using Row = Ptr<InvenItemData>;
  Ref<Text> tf_name, tf_grade;
  void SetData(const Row&, Callback<Row> onClose, MODE);
  void OnClickTrade(), OnClickCraft(), OnClickSource();
  void OnBack() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  virtual void Refresh() = 0;
  FIELDS(ItemPanel, MUIItem, tf_name, tf_grade)
  METHODS(ItemPanel, OnClickTrade, OnClickCraft, OnClickSource)

 protected:
  // A hook that does nothing unless overridden. The equip, info and use panels have their own, the
  // charm panel does not.
  virtual void Begin() {}  // with another thing
  // True for each panel here but ItemEquipInfoPopup, which answers false.
  virtual bool ClosesOthers() const { return true; }
  void ShowItem(const Ref<InventoryItemCell>&), ShowButtons(const Ref<MButton>& trade, const Ref<MButton>& craft);
  // Static, with a lease in place of this, so the task doesn't rest on a bare pointer to a panel
  // that may go before it ends. The row comes by value for the same reason.
  static Task<> Leave(Lease<ItemPanel>, Row gone);
  Row _invenItemData;
  Ptr<ItemAssetData> item;  // of the sheet
  Ptr<RecipeAssetData> _recipeAssetData;
  // ItemPopup puts its OnPanelClosed here. That ignores the row it is given and hands on the
  // popup's own.
  Callback<Row> _onClose;
  MODE _mode = ItemPopup::INFO;
};

// Still abstract: it adds the collection's button and handler, but no Refresh. The charm and use
// panels derive from ItemPanel directly and so can't be offered to a collection.
class CollectablePanel : public ItemPanel {  // also offered to a collection, which then has the only button
 public:
  Ref<Object> tradeGO, collectGO, collectButtonGO;  // tradeGO: it can't be traded
  Ref<ItemAbilityCell> collectAbility;
  Ref<MButton> bt_trade, bt_craft;
  Ref<Text> tf_collect;
  void SetOnClickCollect(Callback<Row> handler) { _onClickCollect = std::move(handler); }
  // Passes the row held at the time of the click. The handler stays in place afterwards, so a
  // second click calls it again.
  void OnClickCollect() { _onClickCollect(_invenItemData); }
  FIELDS(CollectablePanel, ItemPanel, tradeGO, collectGO, collectButtonGO, collectAbility, bt_trade, bt_craft,
         tf_collect)
  METHODS(CollectablePanel, OnClickCollect)

 protected:
  void ShowActions(const Ref<Object>& buttons), ShowCollect(int level);
  Callback<Row> _onClickCollect;
};

class ItemEquipInfoPopup : public CollectablePanel {
 public:
  Ref<InventoryItemCell> equipItemCell;
  Ref<Object> abilityContainer, reinforceContainer, enchantContainer, equipButtonGO, ownGO, bt_equip, bt_unequip;
  Ref<Object> growGO, bt_merge, bt_look;  // what only some pieces can do
  Ref<MButton> bt_dismantle, bt_lock;
  void Refresh() override;
  void OnClickEquip(), OnClickUnquip(), OnClickReinforce(), OnClickDismantle(), OnClickLockToggle(), OnClickMerge();
  void OnClickLook();
  void Activated() override, Deactivated() override;
  FIELDS(ItemEquipInfoPopup, CollectablePanel, equipItemCell, abilityContainer, reinforceContainer, enchantContainer,
         equipButtonGO, ownGO, bt_equip, bt_unequip, growGO, bt_merge, bt_look, bt_dismantle, bt_lock)
  METHODS(ItemEquipInfoPopup, OnClickEquip, OnClickUnquip, OnClickReinforce, OnClickDismantle, OnClickLockToggle,
          OnClickMerge, OnClickLook)

 protected:
  void Begin() override;
  bool ClosesOthers() const override { return false; }

 private:
  // Nothing is read from the answer itself: the panel just draws itself again from the data it
  // holds.
  void OnAnswer(JSONResponse&) { Refresh(); }
  void Dismantle();
  bool CanBeMerged() const, HasOtherLooks() const;
  std::string ID() const;  // empty: it is only shown
};

class ItemInfoPopup : public CollectablePanel {
 public:
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_description, tf_saved;
  Ref<Object> buttonGO;
  void Refresh() override;
  FIELDS(ItemInfoPopup, CollectablePanel, itemCell, tf_description, tf_saved, buttonGO)

 protected:
  void Begin() override;
};

// Adds only fields to fill and a Refresh: no state, no click handlers and no Begin of its own.
class ItemCharmInfoPopup : public ItemPanel {
 public:
  Ref<InventoryItemCell> itemCell;
  Ref<Object> abilityContainer;
  Ref<Text> tf_time;
  void Refresh() override;
  FIELDS(ItemCharmInfoPopup, ItemPanel, itemCell, abilityContainer, tf_time)
};

class ItemUseInfoPopup : public ItemPanel {
 public:
  static constexpr const char* ITEM_USE_MAX = "ITEM_USE_MAX";
  Ref<Object> nonTradeGO, descriptionContainer, useGO;  // useGO: for what I own
  Ref<InventoryItemCell> inventoryItemUI;
  Ref<Text> tf_count;
  Ref<MButton> bt_trade, bt_craft;
  void Refresh() override;
  // Neither this nor OnClickMinus checks a limit. From the first count of 1, minus hands 0 to
  // SetCount.
  void OnClickPlus() { SetCount(_count + 1); }
  void OnClickMinus() { SetCount(_count - 1); }
  void OnClickMin(), OnClickMax(), OnClickUse();
  FIELDS(ItemUseInfoPopup, ItemPanel, nonTradeGO, descriptionContainer, useGO, inventoryItemUI, tf_count, bt_trade,
         bt_craft)
  METHODS(ItemUseInfoPopup, OnClickPlus, OnClickMinus, OnClickMin, OnClickMax, OnClickUse)

 protected:
  void Begin() override;

 private:
  void SetCount(int);
  int Most() const;  // at once
  int _count = 1;
};
