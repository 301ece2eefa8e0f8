/*
 * Lets the player browse what others sell and buy one listing. ExchangeBuyUI goes through up to
 * three steps, from the catalogue over the levels of one piece of gear to its listings;
 * _tradeKeyStack remembers the way and Refresh rebuilds the page for the current step. Database
 * events merely collect listings in _tradeDic and set _dirty, and EachFrame does the redrawing. A
 * tap on a listing opens ExchangeBuyPopup, which checks the buyer and sends the purchase.
 */
#include "game/economy/exchange/exchange_buy_ui.h"

#include "engine/ui/input.h"
#include "game/economy/exchange/exchange_ui.h"
#include "game/economy/exchange/trade_prices.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/progress/reward/reward_ui.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

constexpr const char *PRICE = "#,0.##", *WHOLE = "N0";

struct Kind {  // what a button of the filter lists, and under which it shows
  const char *name, *button;
  List<std::string> types;
};
// Built on first use and never freed, so references into it hold until the program ends. A single
// type lights the button of its group: RING marks ACC, yet lists rings alone.
const List<Kind>& Kinds() {
  static const auto& kinds = *new List<Kind>([] {
    List<Kind> all{{"ALL", "ALL", {}},
                   {"WEAPON", "WEAPON", {"WEAPON"}},
                   {"DEFENCE", "DEFENCE", {"SHIELD", "GLOVE", "ARMOR", "PANTS", "HELMET", "SHOES", "SHOULDER"}},
                   {"ACC", "ACC", {"EARRING", "NECKLACE", "RING", "RUNE", "BELT"}},
                   {"ETC", "ETC", {"BOX", "REINFORCE", "ENCHANT", "TIME", "RESTORE", "MATERIAL"}},
                   {"GLOVE", "", {"GLOVE"}}};
    for (const char* one : {"SHIELD", "ARMOR", "PANTS", "HELMET", "SHOES", "SHOULDER"})
      all.push_back({one, "DEFENCE", {one}});
    for (const char* one : {"EARRING", "NECKLACE", "RING", "RUNE", "BELT"}) all.push_back({one, "ACC", {one}});
    return all;
  }());
  return kinds;
}

}

// ---------------------------------------------------------------- a row

void ExchangeBuyCell::ShowItem(const TradeView& view) {
  invenItemData = view.item;
  itemCell->SetData(view.item, InventoryItemCell::INFO);
  tf_name->text = view.name;
  // The order of the two tests matters: change is filled only for an item with an ability text,
  // and its own result then decides whether it takes the place of that text.
  const bool isGear = !view.ability.empty() && change->SetData(*view.item);
  change->object->SetActive(isGear);
  TradeView::Write(tf_ability, isGear ? "" : view.ability);
  TradeView::Write(tf_enchant, view.enchant);
}
void ExchangeBuyCell::SetData(const Ptr<InvenItemData>& item, const Ptr<TradeInfoData>& info,
                              Lease<ExchangeBuyUI> browser) {
  mode = TRADE_INFO;
  tradeInfoData = info;
  tradeData = nullptr;
  _exchangeBuyUI = browser;
  const bool isKind = browser->step == ExchangeBuyUI::FIRST;  // of any level: it has no strength yet
  ShowItem(isKind ? TradeView{item, ItemInfoControl::GetItemName(*item), "", ""} : TradeView::Of(item));
  RegistRefreshableData(info);
  Refresh();
}
void ExchangeBuyCell::SetData(const Ptr<TradeData>& trade, Lease<ExchangeBuyUI> browser) {
  mode = TRADE;
  tradeData = trade;
  tradeInfoData = nullptr;
  _exchangeBuyUI = browser;
  // The cell may have served as a catalogue row before; it must stop following that record, or its
  // changes would go on redrawing a listing.
  ClearAllRefreshableData();
  ShowItem(TradeView::Of(*trade));
  Refresh();
}

// Draws either kind of row. A catalogue row is enabled while something is on sale: with a count of
// 0 it shows "-" as the price and is dimmed. When that state flips, the browser is told, so that
// the rows are sorted anew.
void ExchangeBuyCell::Refresh() {
  const bool before = isEnable;
  if (mode == TRADE && tradeData) {
    const int64_t left = tradeData->e - TimeControl::ServerUTCTime();
    tf_cost->text = NumberText(tradeData->c, PRICE);
    tf_count->text = left > 0 ? MUtilTime::ToShortestTimeString(left) : "";
    isEnable = true;
  } else if (tradeInfoData) {
    isEnable = tradeInfoData->c > 0;
    tf_cost->text = isEnable ? NumberText(tradeInfoData->min, PRICE) : "-";
    tf_count->text = NumberText(tradeInfoData->c, WHOLE);
    if (isEnable != before && _exchangeBuyUI) _exchangeBuyUI->OnStateChangeHandler();
  }
  dim->SetActive(!isEnable);
}
void ExchangeBuyCell::OnClickCell() {
  if (_exchangeBuyUI) _exchangeBuyUI->OnClickCellHandler(this);
}
void ExchangeBuyCell::OnRecycle() {
  MUIItem::OnRecycle();
  tradeData = nullptr;
  tradeInfoData = nullptr;
  // The next use compares its state with this one, so a catalogue row without sellers counts as a
  // change and asks for a sort.
  isEnable = true;
}

// ---------------------------------------------------------------- the browser

void ExchangeBuyUI::Find(Ptr<InvenItemData> wanted) {
  // The buy page has to be put up first, as the next line looks for it in the exchange's content.
  // If something else is there, the cast yields null and nothing is searched.
  ExchangeUI::SetUI("BUY");
  if (auto browser = ExchangeUI::ContentUI().As<ExchangeBuyUI>()) browser->SetData(*wanted);
}
void ExchangeBuyUI::SetData() {
  step = FIRST;
  OnClickTradeType("ALL");
}
// Enters past the catalogue with a single key on the stack. A stackable thing goes straight to its
// listings, anything else to its levels first.
void ExchangeBuyUI::SetData(const InvenItemData& item) {
  _tradeKeyStack = {item.key};
  _isLed = true;
  step = item.itemType == ITEM_SAVE_TYPE::STACKABLE ? THIRD : SECOND;
  Refresh();
}

void ExchangeBuyUI::Refresh() {
  // The former query goes first, so that its events can't add listings to the page that is being
  // built.
  if (auto before = std::exchange(_tradeDBS, nullptr)) before->Dispose();
  _dirty = false;
  if (step == FIRST) _isLed = false;
  takesBack = step != FIRST && !_isLed;
  bt_prev->SetActive(step != FIRST);
  bt_sort->SetActive(step == THIRD);
  emptyGO->SetActive(false);
  tf_lastRow->text = MLocaleManager::Get(step == THIRD ? "TF_REMAIN_TIME" : "TF_REMAIN_COUNT");
  tf_sort->text = MLocaleManager::Get(TradeControl::SORT_ASSENDING ? "TRADE_CHEAP" : "TRADE_DEAR");
  if (step == FIRST) {
    _tradeKeyStack.clear();
    TradeControl::SetAllTradeInfo(*this);
  } else if (step == SECOND) {
    TradeControl::SetTradeInfoWithLevel(_tradeKeyStack.back(), *this);
  } else {
    Listen();
  }
  ShowFrom(container);
}

void ExchangeBuyUI::Listen() {
  // Old rows are cleared before the database is looked for, so without one the page is empty and
  // doesn't show another item's listings.
  MUtilTransform::RecycleAllChildTransform(container);
  _tradeDic.clear();
  if (!FirebaseControl::database) return;
  // The top of the stack names the branch: the item's own key, or the key of one level of it.
  // Ordering by "c", the price, puts the cheapest first, so the first 15 (the default of
  // showCount) are the cheapest and the last 15 the dearest.
  _tradeDBS = Make<DBStruct<TradeData>>(TradeControl::TRADE_PATH + _tradeKeyStack.back(), FirebaseControl::database);
  _tradeDBS->SetOrderByChild("c");
  if (TradeControl::SORT_ASSENDING)
    _tradeDBS->SetLimitToFirst(showCount);
  else
    _tradeDBS->SetLimitToLast(showCount);
  const Lease<ExchangeBuyUI> use(this);
  _tradeDBS->AddChildAddListener({use, &ExchangeBuyUI::TradeItemAddHandler});
  _tradeDBS->AddChildRemoveListener({use, &ExchangeBuyUI::TradeItemRemoveHandler});
  _tradeDBS->GetChildrenSnapshotAsync([use, asked = _tradeDBS](const List<Snapshot>& listings) {
    // The answer can arrive after the page was recycled or turned to another item. It counts only
    // if the page still exists and its current query is the one that asked.
    if (use && use->_tradeDBS == asked) use->emptyGO->SetActive(listings.empty());
  });
}
void ExchangeBuyUI::TradeItemAddHandler(const std::string& id, const Ptr<TradeData>& trade) {
  if (!trade) return;
  // The record takes its database key along, because the purchase later names the listing by it.
  trade->tradeKey = id;
  _tradeDic[id] = trade;
  _dirty = true;
}
void ExchangeBuyUI::TradeItemRemoveHandler(const std::string& id, const Ptr<TradeData>&) {
  _tradeDic.Remove(id);
  _dirty = true;
}
void ExchangeBuyUI::OnStateChangeHandler() { _dirty = true; }
// Gathers whatever changed since the last frame into one sort. While a finger is down _dirty stays
// set, so the work is put off and not lost.
void ExchangeBuyUI::EachFrame() {
  if (!_dirty || !Input::Fingers().empty()) return;  // no row moves beneath a finger
  _dirty = false;
  if (step == THIRD)
    SortTradeItem();
  else
    TradeControl::SortExchangeBuyCellList(step == SECOND);
}

// Sorts upwards and turns the finished list round when the dearest come first: prices 5, 3, 4 give
// 3, 4, 5 or 5, 4, 3.
void ExchangeBuyUI::SortTradeItem() {
  emptyGO->SetActive(_tradeDic.empty());
  std::multimap<float, Ptr<TradeData>> byPrice;  // equal ones in the order of their arrival
  for (auto& [id, trade] : _tradeDic) byPrice.emplace(trade->c, trade);
  List<Ptr<TradeData>> trades;
  for (auto& [price, trade] : byPrice) trades.push_back(trade);
  if (!TradeControl::SORT_ASSENDING) std::reverse(trades.begin(), trades.end());
  FillList<ExchangeBuyCell>(container, trades, this);
}

void ExchangeBuyUI::OnClickTradeType(const std::string& name) {
  const auto& kinds = Kinds();
  const auto kind = std::find_if(kinds.begin(), kinds.end(), [&](auto& one) { return name == one.name; });
  // An unknown name leaves step, filter and marks as they are.
  if (kind == kinds.end()) return;
  if (*kind->button)
    for (auto& [button, mark] : typeMarks) mark->SetActive(button == kind->button);
  tradeTypeList = kind->types;
  step = FIRST;
  Refresh();
}
void ExchangeBuyUI::OnClickPrev() {
  if (step == FIRST) return;
  // One key goes with each step back. Gear at its listings holds item and level, so the item
  // remains and SECOND follows; a stackable thing holds one key, so nothing remains and the
  // catalogue follows. The test above keeps this from popping an empty stack.
  _tradeKeyStack.pop_back();
  step = step == THIRD && !_tradeKeyStack.empty() ? SECOND : FIRST;
  Refresh();
}
void ExchangeBuyUI::OnClickSortToggle() {
  // The choice is static and outlives this page. A new query is needed, not just a new order,
  // since the other end of the price list may hold different listings.
  TradeControl::SORT_ASSENDING = !TradeControl::SORT_ASSENDING;
  Refresh();
}
void ExchangeBuyUI::OnClickCellHandler(Lease<ExchangeBuyCell> cell) {
  if (!cell->isEnable) return;
  if (step == THIRD) {
    if (auto popup = MUIManager::ShowPopup<ExchangeBuyPopup>()) popup->SetData(cell->tradeData);
    return;
  }
  const InvenItemData& item = *cell->invenItemData;
  // The catalogue adds the item's key, the level page the key of that level. Things without
  // changeableItemData have no levels and skip SECOND.
  _tradeKeyStack.push_back(step == SECOND ? TradeControl::GetTradeKey(item) : item.key);
  step = step == FIRST && item.changeableItemData ? SECOND : THIRD;
  Refresh();
}
void ExchangeBuyUI::OnRecycle() {
  MUIItem::OnRecycle();
  if (auto before = std::exchange(_tradeDBS, nullptr)) before->Dispose();
  MUtilTransform::RecycleAllChildTransform(container);
  _tradeDic.clear();
  _tradeKeyStack.clear();
  _dirty = false;
}

// ---------------------------------------------------------------- the purchase

void ExchangeBuyPopup::SetData(const Ptr<TradeData>& trade) {
  _tradeData = trade;
  const TradeView view = TradeView::Of(*trade);
  itemCell->SetData(view.item, InventoryItemCell::INFO);
  tf_name->text = view.name;
  tf_cost->text = NumberText(trade->c, PRICE);
  // Gear counts as one piece whatever q holds, so the price of a piece is marked as such only for
  // a stack of two or more.
  eachGO->SetActive(!trade->equip && trade->q > 1);
  price->SetData("GOLD", TradePrices::Total(trade->c, trade->equip ? 1 : trade->q));
  _tradeInfoData = TradeControl::GetTradeInfoData(*view.item);
  RegistRefreshableData(_tradeInfoData);
  Refresh();
}
void ExchangeBuyPopup::Refresh() { TradeView::WritePrices(*_tradeInfoData, tf_minCost, tf_maxCost, tf_lastCost); }
void ExchangeBuyPopup::OnClickBuy() {
  if (_tradeData->id == UserControl::userID()) return Toast("CAN_NOT_BUY_REGISTER");
  if (!price->CheckMaterial()) return;
  const auto& single = _tradeData->equip;
  // Noted before the request, because the popup may be gone when the answer comes and the buyer is
  // still shown what was bought.
  const KeyValueData bought{RewardUI::ADD_ITEM, single ? single->key : _tradeData->i, single ? 1 : _tradeData->q};
  TradeControl::Buy(_tradeData->tradeKey, [self = Lease<ExchangeBuyPopup>(this), bought](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    if (self) self->OnBack();
    RewardUI::Create(bought);
  });
}
