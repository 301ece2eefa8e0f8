// The way to a purchase: each thing that may be traded, the levels of one, the listings of others.
#pragma once
#include "game/economy/exchange/trade_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/gear_change.h"

class ExchangeBuyUI;

class ExchangeBuyCell : public MUIItem {
 public:
  enum MODE { TRADE_INFO, TRADE } mode = TRADE_INFO;  // a row of the catalogue; a listing
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_ability, tf_enchant, tf_cost, tf_count;
  Ref<GearChange> change;  // in place of what a piece of gear gives
  Ref<Object> dim;
  Ptr<InvenItemData> invenItemData;
  Ptr<TradeInfoData> tradeInfoData;
  Ptr<TradeData> tradeData;
  bool isEnable = true;
  void SetData(const Ptr<InvenItemData>&, const Ptr<TradeInfoData>&, Lease<ExchangeBuyUI>);
  void SetData(const Ptr<TradeData>&, Lease<ExchangeBuyUI>);
  void Refresh(), OnClickCell();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void OnRecycle() override;
  FIELDS(ExchangeBuyCell, MUIItem, itemCell, tf_name, tf_ability, tf_enchant, tf_cost, tf_count, change, dim)
  METHODS(ExchangeBuyCell, OnClickCell)

 private:
  void ShowItem(const TradeView&);
  Lease<ExchangeBuyUI> _exchangeBuyUI;
};

class ExchangeBuyUI : public MUIItem {
 public:
  enum STEP { FIRST, SECOND, THIRD } step = FIRST;
  Ref<Object> container, bt_prev, bt_sort;
  Ref<Object> emptyGO;                       // nobody sells the chosen thing
  Dict<std::string, Ref<Object>> typeMarks;  // of the chosen kind: ALL, WEAPON, DEFENCE, ACC, ETC
  Ref<Text> tf_lastRow, tf_sort;
  int showCount = 15;
  List<std::string> tradeTypeList;       // empty: all
  static void Find(Ptr<InvenItemData>);  // opens the exchange where others sell it
  void SetData(), SetData(const InvenItemData&), Refresh();
  void OnClickTradeType(const std::string& name), OnClickPrev(), OnClickSortToggle();
  void OnClickCellHandler(Lease<ExchangeBuyCell>), OnStateChangeHandler();
  void TradeItemAddHandler(const std::string& id, const Ptr<TradeData>&),
      TradeItemRemoveHandler(const std::string& id, const Ptr<TradeData>&);
  void OnBack() override { OnClickPrev(); }
  void EachFrame() override, OnRecycle() override;
  FIELDS(ExchangeBuyUI, MUIItem, container, bt_prev, bt_sort, emptyGO, typeMarks, tf_lastRow, tf_sort, showCount)
  METHODS(ExchangeBuyUI, OnClickTradeType, OnClickPrev, OnClickSortToggle)

 private:
  void Listen(), SortTradeItem();
  List<std::string> _tradeKeyStack;     // the item, then its level
  bool _dirty = false, _isLed = false;  // from elsewhere to one thing: the back key leads there again
  Ptr<DBStruct<TradeData>> _tradeDBS;
  Dict<std::string, Ptr<TradeData>> _tradeDic;
};

class ExchangeBuyPopup : public MUIItem {
 public:
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_minCost, tf_maxCost, tf_lastCost, tf_cost;
  Ref<Object> eachGO;  // a stack costs more than its piece
  Ref<ItemMaterialUI> price;
  void SetData(const Ptr<TradeData>&), Refresh(), OnClickBuy();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ExchangeBuyPopup, MUIItem, itemCell, tf_name, tf_minCost, tf_maxCost, tf_lastCost, tf_cost, eachGO, price)
  METHODS(ExchangeBuyPopup, OnClickBuy)

 private:
  Ptr<TradeInfoData> _tradeInfoData;
  Ptr<TradeData> _tradeData;
};
