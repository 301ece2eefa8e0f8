// What I have on sale and what I could add, the number pad that sets its price, and what became of earlier trades.
#pragma once
#include "engine/ui/input.h"
#include "game/economy/exchange/trade_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "lib/ui/widgets/buttons.h"
#include "lib/ui/widgets/cells.h"

// RefreshState and RefreshTime stand apart from SetData, so the state or the time can be drawn
// again while the cell stays bound to the same trade.
class ExchangeSaleCell : public MUIItem {  // one of my trades, with what can be done about it
 public:
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_ability, tf_enchant, tf_cost, tf_time;
  Ref<Object> calculateGO, returnGO, cancelGO;
  Ref<Object> filmGO;  // a video comes first
  void SetData(const std::string& tradeKey, const Ptr<TradeData>&), RefreshState(), RefreshTime();
  void StandAt(int row);  // of the list, from 0
  void OnClickCalculate(), OnClickCancel(), OnClickReturn();
  // Whatever changed in the data this cell is registered with, the whole state is drawn again; the
  // events themselves are not looked at.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { RefreshState(); }
  void Activated() override, Deactivated() override;
  // Refers to the cell's own string, so take a copy where the key must outlast the cell or its
  // next SetData.
  const std::string& TradeKey() const { return _tradeKey; }
  FIELDS(ExchangeSaleCell, MUIItem, itemCell, tf_name, tf_ability, tf_enchant, tf_cost, tf_time, calculateGO, returnGO,
         cancelGO, filmGO)
  METHODS(ExchangeSaleCell, OnClickCalculate, OnClickCancel, OnClickReturn)

 private:
  bool Rests() const;
  std::string _tradeKey;
  Ptr<TradeData> _tradeData;
  // Rows count from 0, so -1 means no row yet and cannot equal a row given to StandAt.
  int place = -1;
  double movedAt = 0;
};

class ExchangeSaleUI : public MUIItem {
 public:
  using Categories = List<std::string>;
  Ref<Object> sellContainer, itemContainer, bt_shopEvent;
  Ref<Object> emptyGO;                       // nothing is on sale
  Dict<std::string, Ref<Object>> kindMarks;  // of what is offered: ALL, EQUIP, ETC
  Ref<Text> tf_slotCount, tf_tax;
  void SetData(), Refresh(), RefreshTradingData(), RefreshInventory();
  void OnClickItemCategory(const std::string&), OnClickShopEvent(), OnClickItemHandler(Lease<InventoryItemCell>);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  void OnRecycle() override;
  FIELDS(ExchangeSaleUI, MUIItem, sellContainer, itemContainer, bt_shopEvent, emptyGO, kindMarks, tf_slotCount, tf_tax)
  METHODS(ExchangeSaleUI, OnClickItemCategory, OnClickShopEvent)

 private:
  void Choose(const std::string& category);
  Cells<ExchangeSaleCell> onSale;
  Cells<InventoryItemCell> offered;
  Categories _currentCategoryList;
};

class ExchangeSalePopup : public MUIItem {
 public:
  // The mode picks the number that Typed hands out. Until it is changed, that is the price.
  enum NUMPAD_MODE { COST, COUNT } mode = COST;
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_minCost, tf_maxCost, tf_lastCost, tf_tax, tf_kept, tf_sellCost, tf_sellEachCost, tf_sellCount,
      inputField;
  Ref<Object> costMark, countMark;  // which of the two is typed
  Ref<Object> filmGO;               // a video comes first
  Ref<MButton> bt_sellCount;
  void SetData(const Ptr<InvenItemData>&), Refresh();
  void OnClickNumpadMode(const std::string&), OnClickNumpad(const std::string& digit), OnClickBackspace(),
      OnClickClear(), OnClickIncrease(), OnClickDecrease(), OnClickSell(), Sell();
  // The events are not told apart: a change in any registered data redraws the whole popup.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ExchangeSalePopup, MUIItem, itemCell, tf_name, tf_minCost, tf_maxCost, tf_lastCost, tf_tax, tf_kept,
         tf_sellCost, tf_sellEachCost, tf_sellCount, inputField, costMark, countMark, filmGO, bt_sellCount)
  METHODS(ExchangeSalePopup, OnClickNumpadMode, OnClickNumpad, OnClickBackspace, OnClickClear, OnClickIncrease,
          OnClickDecrease, OnClickSell)

 private:
  void Type(const std::string& text), Step(int by), ShowNumbers(), AskTheUsual();
  // Returns a reference, so writing through it changes the field itself: _sellCost in COST mode,
  // _sellCount in COUNT mode. Code that uses it need not ask for the mode again.
  int& Typed() { return mode == COST ? _sellCost : _sellCount; }
  int Tax() const;
  // One piece for 10 to begin with. That equals TradePrices::least, the lowest sum for a whole
  // trade, but it is written out here and does not follow if that constant changes.
  int _sellCount = 1, _sellCost = 10;
  // Kept as a fraction, because a piece need not cost a whole number: 10 for 4 pieces is 2.5 each
  // by TradePrices::Each.
  float _usual = 0;        // price of a piece
  bool _isPriced = false;  // by me
  bool _isChosen = false;  // what is typed next takes the number's place
  // This and the price data below are null until assigned, so whatever reads them has to wait for
  // that or test them.
  Ptr<InvenItemData> _invenItemData;
  Ptr<TradeInfoData> _tradeInfoData;
};

class ExchangeHistoryCell : public MUIItem {
 public:
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_enchant, tf_cost, tf_result, tf_time;
  void SetData(const Ptr<TradeData>&);
  FIELDS(ExchangeHistoryCell, MUIItem, itemCell, tf_name, tf_enchant, tf_cost, tf_result, tf_time)
};
class ExchangeHistoryUI : public MUIItem {
 public:
  static constexpr const char* LOG_PATH = "log/";
  static constexpr int historyCount = 20;
  Ref<Object> historyContainer, emptyGO;
  void SetData(), Refresh();
  void OnRecycle() override;
  FIELDS(ExchangeHistoryUI, MUIItem, historyContainer, emptyGO)

 private:
  // Static and given a lease, not this: the task may go on after the screen has been recycled, so
  // the lease has to be tested after each wait before the screen is touched.
  static Task<> Read(Lease<ExchangeHistoryUI>);
  List<Ptr<TradeData>> _tradeDatas;
};
