/*
 * Offers the player's items for sale and settles the trades that result. ExchangeSaleUI shows the
 * player's trades and the items that may be sold, and redraws when trades, inventory or shop data
 * change. A tap on an item opens ExchangeSalePopup, where price and count are typed and, after a
 * rewarded video, sent off; ExchangeSaleCell pays out, cancels or returns one trade.
 * ExchangeHistoryUI stands apart and reads past sales from the log database.
 */
#include "game/economy/exchange/exchange_sale_ui.h"

#include "game/data/config/general.h"
#include "game/data/config/goods.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/economy/exchange/trade_prices.h"
#include "game/economy/shop/ads_control.h"
#include "game/economy/shop/property_control.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/net/answer.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

constexpr const char *PRICE = "#,0.##", *WHOLE = "N0";
const ExchangeSaleUI::Categories& All() {
  static const auto& all = *new ExchangeSaleUI::Categories{"EQUIP", "ITEM", "MATERIAL"};
  return all;
}

std::string WhatIsKept() {
  return MLocaleManager::Get("TF_PER_TRADE") + " " +
         std::to_string(TradePrices::Commission(ConfigManager::TRADE_CHARGE)) + "%";
}

// An item without a row in the sheet is never offered, nor is one that is worn. The flags l and s
// are asked only of single pieces; a stack passes without them.
bool MayBeSold(const InvenItemData& item) {
  const auto& row = item.itemAssetData();
  const auto& single = item.changeableItemData;
  return row && row->trade && !item.IsEquip() && (!single || (!single->l && single->s));
}

// Shared by the trade cells, because the row that was tapped may show another trade by the time of
// the answer. OnAnswer sets it after a failure too.
constinit double answered = 0;  // when something was done about one of my trades
void OnAnswer(JSONResponse&) { answered = Time::Real(); }

}

// ---------------------------------------------------------------- one of my trades

void ExchangeSaleCell::SetData(const std::string& tradeKey, const Ptr<TradeData>& trade) {
  _tradeKey = tradeKey;
  _tradeData = trade;
  RegistRefreshableData(trade);
  const TradeView view = TradeView::Of(*trade);
  itemCell->SetData(view.item, InventoryItemCell::INFO);
  tf_name->text = view.name;
  TradeView::Write(tf_ability, view.ability);
  TradeView::Write(tf_enchant, view.enchant);
  tf_cost->text = NumberText(trade->c, PRICE);
  RefreshState();
  RefreshTime();
}
// The state picks the button: OUT is paid out, EXPIRE is returned, SELL can be cancelled.
void ExchangeSaleCell::RefreshState() {
  if (!_tradeData) return;
  const TRADE_STATE state = _tradeData->s;
  calculateGO->SetActive(state == TRADE_STATE::OUT);
  returnGO->SetActive(state == TRADE_STATE::EXPIRE);
  cancelGO->SetActive(state == TRADE_STATE::SELL);
  filmGO->SetActive(!AdsControl::ArePaidOff());
}
void ExchangeSaleCell::RefreshTime() {
  const int64_t left = _tradeData ? _tradeData->e - TimeControl::ServerUTCTime() : 0;
  const bool isOnSale = left > 0 && _tradeData->s == TRADE_STATE::SELL;
  tf_time->text = isOnSale ? MUtilTime::ToShortTimeString(left) + " " + MLocaleManager::Get("TIME_REMAIN") : "-";
  // With nothing left to count down, the cell leaves the per-second list by itself. Activated puts
  // it back, and for a finished trade the next tick takes it out again.
  if (!isOnSale) TimeControl::RemoveSecondChangeAction(this);
}
void ExchangeSaleCell::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &ExchangeSaleCell::RefreshTime});
}
void ExchangeSaleCell::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void ExchangeSaleCell::StandAt(int row) {
  if (row != place) movedAt = Time::Real();
  place = row;
}
// What is done with one row moves the others up, often long before the answer: a quick second tap would hit another.
bool ExchangeSaleCell::Rests() const {
  constexpr double rest = 0.5;  // seconds
  // The later of the two moments counts: if the row moved at 10.0 and an answer came at 10.3, taps
  // are ignored until 10.8.
  return Time::Real() - std::max(movedAt, answered) < rest;
}

void ExchangeSaleCell::OnClickCalculate() {  // by its key: the cell may be another trade's once the video has ended
  if (Rests()) return;
  AdsControl::ShowRewardedVideo([trade = _tradeKey](bool watched) {
    // A video that was broken off sends nothing, so the trade can still be paid out later.
    if (watched) TradeControl::Calculate(trade, &OnAnswer);
  });
}
void ExchangeSaleCell::OnClickCancel() {
  if (!Rests()) TradeControl::Cancel(_tradeKey, &OnAnswer);
}
void ExchangeSaleCell::OnClickReturn() {
  if (!Rests()) TradeControl::Return(_tradeKey, &OnAnswer);
}

// ---------------------------------------------------------------- the screen

void ExchangeSaleUI::SetData() {
  // The categories have to be chosen before Refresh, as RefreshInventory walks the list that is
  // set here.
  Choose("ALL");
  MUtils::AddOnlyOne(TradeControl::OnTradeDataChange, {Lease<ExchangeSaleUI>(this), &ExchangeSaleUI::Refresh});
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  RegistRefreshableData(DataControl::shopData, true);  // whoever has bought "ads" may sell more at once
  tf_tax->text = WhatIsKept();
  Refresh();
}
void ExchangeSaleUI::RefreshableDataHandler(RefreshableData<>& data, const Events&) {
  // The address tells the two subscriptions apart. A change in the inventory touches just the
  // items on offer, so the trades needn't be filled again.
  if (&data == DataControl::shopData.Get())
    Refresh();
  else
    RefreshInventory();
}
void ExchangeSaleUI::Refresh() {
  AlarmControl::RemoveAlarm(TradeControl::ALARM_PATH, true);  // also of what was sold, and paid out, before one's eyes
  RefreshTradingData();
  RefreshInventory();
  bt_shopEvent->SetActive(!AdsControl::ArePaidOff());
  tf_slotCount->text =
      std::to_string(TradeControl::TradingDataMap.size()) + " / " + std::to_string(TradeControl::GetTradeLimit());
}
void ExchangeSaleUI::RefreshTradingData() {
  const auto& trades = TradeControl::TradingDataMap;
  emptyGO->SetActive(trades.empty());
  int place = 0;
  onSale.Fill(sellContainer, trades.Keys(), [&](ExchangeSaleCell& cell, const std::string& id) {
    cell.SetData(id, trades.At(id));
    // Places are counted in the order of the keys. When a trade vanishes, a cell that slides from
    // place 3 to 2 notices the difference and rests for a moment.
    cell.StandAt(place++);
  });
}
void ExchangeSaleUI::RefreshInventory() {
  InventoryControl::Rows rows;
  for (auto& category : _currentCategoryList)
    for (auto& item : InventoryControl::GetSortedItemList(category))
      if (MayBeSold(*item)) rows.push_back(item);
  offered.Fill(itemContainer, rows, [this](InventoryItemCell& cell, const Ptr<InvenItemData>& item) {
    cell.SetData(item, InventoryItemCell::INVEN);
    cell.SetOnClickEvent({Lease<ExchangeSaleUI>(this), &ExchangeSaleUI::OnClickItemHandler});
  });
}
void ExchangeSaleUI::OnClickItemHandler(Lease<InventoryItemCell> cell) {
  if (auto popup = MUIManager::ShowPopup<ExchangeSalePopup>()) popup->SetData(cell->invenItemData());
}
void ExchangeSaleUI::OnClickItemCategory(const std::string& category) {
  Choose(category);
  RefreshInventory();
  ShowFrom(itemContainer);
}
// Sets the marks and the list but draws no rows, so callers refresh afterwards. An unknown name
// keeps the former list.
void ExchangeSaleUI::Choose(const std::string& category) {
  for (auto& [kind, mark] : kindMarks) mark->SetActive(kind == category);
  if (category == "ALL") _currentCategoryList = All();
  if (category == "EQUIP") _currentCategoryList = {"EQUIP"};
  if (category == "ETC") _currentCategoryList = {"ITEM", "MATERIAL"};
}
void ExchangeSaleUI::OnClickShopEvent() {
  // Set before the scene is shown, so that the popup finds its tab when it is built.
  ShopEventPopup::OPEN_TAB = AdsControl::ADS_EXT_KEY;
  SubSceneControl::ShowScene(SCENE_MODE::EVENT);
}
void ExchangeSaleUI::OnRecycle() {
  MUIItem::OnRecycle();
  onSale.Clear();
  offered.Clear();
}

// ---------------------------------------------------------------- the number pad

int ExchangeSalePopup::Tax() const { return ConfigManager::Number("TRADE_TAX") * _sellCost; }

void ExchangeSalePopup::SetData(const Ptr<InvenItemData>& item) {
  _invenItemData = item;
  _tradeInfoData = TradeControl::GetTradeInfoData(*item);
  const TradeInfoData& known = *_tradeInfoData;
  const auto& row = item->itemAssetData();
  // Takes the first price known: the lowest on sale if there are offers, then l if it is above
  // zero, then the value in the item's row, else 0. With no offers, l at 12.5 and a value of 20,
  // the result is 12.5.
  _usual = known.c > 0 ? known.min : known.l > 0 ? known.l : row ? static_cast<float>(row->value) : 0;
  _sellCount = 1;
  // Must be cleared before AskTheUsual, which proposes a price only as long as none was typed.
  _isPriced = false;
  AskTheUsual();
  itemCell->SetData(item, InventoryItemCell::INFO);
  tf_name->text = ItemInfoControl::GetItemName(*item);
  // A piece with its own record is sold alone, so its count can't be chosen.
  bt_sellCount->SetIsDisable(bool(item->changeableItemData));
  RegistRefreshableData(_tradeInfoData);
  tf_kept->text = WhatIsKept();
  filmGO->SetActive(!AdsControl::ArePaidOff());
  // Copies the price into the input field, hence its place after AskTheUsual.
  OnClickNumpadMode("COST");
  ShowNumbers();
  Refresh();
}
void ExchangeSalePopup::Refresh() { TradeView::WritePrices(*_tradeInfoData, tf_minCost, tf_maxCost, tf_lastCost); }
void ExchangeSalePopup::AskTheUsual() {  // nobody gives a legend away by a quick tap
  const auto most = static_cast<float>(ConfigManager::Number("TRADE_COST_MAX"));
  // The price is for the whole lot: 12.5 for each of 3 makes 37.5, cut to 37 and then raised to
  // the least price if that is higher. The cap comes before the cast, so a large count can't
  // overflow the int.
  const float total = std::min(_usual * static_cast<float>(_sellCount), most);
  if (!_isPriced) _sellCost = std::max(TradePrices::least, static_cast<int>(total));
}
void ExchangeSalePopup::ShowNumbers() {
  tf_sellCost->text = NumberText(_sellCost, WHOLE);
  tf_sellCount->text = NumberText(_sellCount, WHOLE);
  tf_sellEachCost->text = NumberText(TradePrices::Each(_sellCost, _sellCount), PRICE);
  tf_tax->text = NumberText(Tax(), WHOLE);
}

void ExchangeSalePopup::OnClickNumpadMode(const std::string& name) {
  if (name != "COST" && name != "COUNT") return;
  mode = name == "COST" ? COST : COUNT;
  costMark->SetActive(mode == COST);
  countMark->SetActive(mode == COUNT);
  // Makes the next digit replace the number shown instead of being added to it.
  _isChosen = true;
  inputField->text = std::to_string(Typed());
}
void ExchangeSalePopup::Type(const std::string& text) {
  const auto number = TryNumber<int64_t>(text);
  // Text that is refused changes neither field nor number: 2147483647 still passes, 2147483648 is
  // ignored.
  if (!number || *number > INT32_MAX) return;  // no such number of things
  _isChosen = false;
  const int most = ConfigManager::Number("TRADE_COST_MAX");
  inputField->text = text;
  Typed() = static_cast<int>(*number);
  // From now on a new count leaves the player's price alone.
  if (mode == COST) _isPriced = true;
  if (mode == COUNT) {
    // A typed 0 counts as 1, while the field keeps showing 0 so that the next digit replaces it. A
    // price may stay 0 here, and OnClickSell turns it down.
    _sellCount = std::max(_sellCount, 1);
    AskTheUsual();
  }
  // The field is rewritten along with the number, so both agree: with a maximum of 1000, typing
  // 1500 leaves 1000 in both.
  if (mode == COST && _sellCost > most) {
    _sellCost = most;
    inputField->text = std::to_string(most);
  }
  ShowNumbers();
}
void ExchangeSalePopup::OnClickNumpad(const std::string& digit) {
  // A leading zero gives way: "0" and then 5 make "5", while "12" and then 3 make "123".
  Type(_isChosen || inputField->text == "0" ? digit : inputField->text + digit);
}
void ExchangeSalePopup::OnClickBackspace() {
  const std::string& text = inputField->text;
  // The last digit turns into 0, as the empty text would not be a number: "123" becomes "12", "7"
  // becomes "0".
  Type(text.size() < 2 ? "0" : text.substr(0, text.size() - 1));
}
void ExchangeSalePopup::OnClickClear() { Type("0"); }
void ExchangeSalePopup::Step(int by) {
  // Counted in 64 bits, so a step up from the largest int doesn't overflow but is refused by Type.
  // Steps below 1 do nothing.
  if (const int64_t next = int64_t{Typed()} + by; next >= 1) Type(std::to_string(next));
}
void ExchangeSalePopup::OnClickIncrease() { Step(1); }
void ExchangeSalePopup::OnClickDecrease() { Step(-1); }

void ExchangeSalePopup::OnClickSell() {
  if (static_cast<int>(TradeControl::TradingDataMap.size()) >= TradeControl::GetTradeLimit())
    return Toast("TRADE_MAX_OVER");
  if (_sellCost < TradePrices::least) return Toast("NOT_ENOUGH_SELL_COST");
  if (_sellCount <= 0) return Toast("NOT_ENOUGH_SELL_COUNT");
  // Tax drops fractions: at a rate of 0.05 a price of 150 gives 7.5, so 7 gold are enough.
  if (PropertyControl::Gold() < Tax()) return Toast("NOT_ENOUGH_GOLD");
  if (!_invenItemData) return;
  if (!_invenItemData->changeableItemData && InventoryControl::GetItemCount(_invenItemData->key) < _sellCount)
    return Toast("NOT_ENOUGH_ITEM");  // nobody watches for what the server would refuse
  AdsControl::ShowRewardedVideo([self = Lease<ExchangeSalePopup>(this)](bool watched) {
    // If the popup was closed during the video, nothing is sold.
    if (self && watched) self->Sell();
  });
}
void ExchangeSalePopup::Sell() {
  const auto& single = _invenItemData->changeableItemData;
  // A single piece is named by its id and goes as one; a stack goes with an empty id and the typed
  // count. The cost is that of the whole lot, not of a piece.
  TradeControl::Sell(_invenItemData->key, single ? single->id : "", single ? 1 : _sellCount, _sellCost,
                     [self = Lease<ExchangeSalePopup>(this)](JSONResponse& answer) {
                       // After a failure the popup stays open with its numbers, so the player can
                       // try again.
                       if (self && answer.IsSuccess()) self->OnBack();
                     });
}

// ---------------------------------------------------------------- what was sold

void ExchangeHistoryCell::SetData(const Ptr<TradeData>& trade) {
  const TradeView view = TradeView::Of(*trade);
  itemCell->SetData(view.item, InventoryItemCell::INFO);
  tf_name->text = view.name;
  TradeView::Write(tf_enchant, view.enchant);
  const int count = trade->equip ? 1 : trade->q;
  tf_cost->text = NumberText(TradePrices::Total(trade->c, count), PRICE);
  tf_result->text = NumberText(TradePrices::Proceeds(trade->c, count, ConfigManager::TRADE_CHARGE), PRICE);
  // A time that still lies ahead has no elapsed time to show, so the text stays empty.
  tf_time->text = trade->e < TimeControl::ServerUTCTime() ? MUtilTime::ToElapseTime(trade->e) : "";
}

void ExchangeHistoryUI::SetData() {
  // The rows go at once because the log is read later; the mark for an empty list also waits for
  // the result, or it would show during each read.
  MUtilTransform::RecycleAllChildTransform(historyContainer);
  emptyGO->SetActive(false);
  Read(this);
}
Task<> ExchangeHistoryUI::Read(Lease<ExchangeHistoryUI> history) {
  if (!FirebaseControl::log) co_return;
  // Keys sort the log, and taking the last ones keeps the read to historyCount entries.
  const Branch log =
      FirebaseControl::log->Child(LOG_PATH + UserControl::userID() + "/trade").ByKey().Last(historyCount);
  List<Ptr<TradeData>> trades;
  try {
    for (const Snapshot& child : (co_await log.Get()).children) {
      trades.push_back(Make<TradeData>());
      FromText(*trades.back(), child.json);
    }
  } catch (const std::exception&) {
    LogCaught("ExchangeHistoryUI");
    // One record that throws empties the whole list, including those already read, so the screen
    // then looks as if nothing was sold.
    trades.clear();
  }
  // The screen may have gone while the read was awaited, which is why it is held by a lease and
  // checked here before use.
  if (!history) co_return;
  history->_tradeDatas = std::move(trades);
  history->Refresh();
}
void ExchangeHistoryUI::Refresh() {
  emptyGO->SetActive(_tradeDatas.empty());
  FillList<ExchangeHistoryCell>(historyContainer, _tradeDatas);
  ShowFrom(historyContainer, {0, 0});  // the newest comes last
}
void ExchangeHistoryUI::OnRecycle() {
  MUIItem::OnRecycle();
  MUtilTransform::RecycleAllChildTransform(historyContainer);
  _tradeDatas.clear();
}
