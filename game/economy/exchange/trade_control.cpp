/*
 * Holds live copies of my trades and of market prices, builds the buying catalogue from them and
 * sends trade requests. Init attaches listeners to my trades, and these keep TradingDataMap up to
 * date. Prices are bound one key at a time, when InfoAt is first asked for them, and catalogue
 * rows share the same price objects. The requests change nothing here themselves: what they lead
 * to comes back through the listeners.
 */
#include "game/economy/exchange/trade_control.h"

#include "game/data/config/general.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/economy/shop/ads_control.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/request.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_manager.h"

bool TradeControl::SORT_ASSENDING = false;
constinit Dict<std::string, Ptr<DBStruct<TradeInfoData>>> TradeControl::tradeInfoMap;
constinit Dict<std::string, Ptr<TradeInfoData>> TradeControl::infos;
constinit List<Lease<ExchangeBuyCell>> TradeControl::ExchangeBuyCellList;
constinit Dict<std::string, TradeControl::Trade> TradeControl::TradingDataMap;
constinit Event<> TradeControl::OnTradeDataChange;
constinit Ptr<DBStruct<TradeData>> TradeControl::_myTradingDBS;

// ---------------------------------------------------------------- in words

template <class From> static std::string EffectsOf(const From& from) {
  constexpr std::string_view between = ", ";
  std::string all = ItemInfoControl::GetAbilityListOnlyEffect(from, between);
  // The list may come with a separator after its last entry as well: "a, b, " becomes "a, b". An
  // empty list stays empty.
  if (all.ends_with(between)) all.resize(all.size() - between.size());
  return all;
}
TradeView TradeView::Of(const Ptr<InvenItemData>& item) {
  const auto& single = item->changeableItemData;
  // Only single items carry additions. For a stack, or an item without ENCHANT, this is null and
  // the enchant text stays empty.
  const auto* added = single ? single->addition.Find("ENCHANT") : nullptr;
  return {item, ItemInfoControl::GetItemName(*item), EffectsOf(*item), added ? EffectsOf(*added) : ""};
}
TradeView TradeView::Of(const TradeData& trade) {
  // Without equipment the trade is a stack, described by its key and count alone.
  if (!trade.equip) return Of(Make<InvenItemData>(trade.i, trade.q));
  // A copy, so that clearing the id below leaves the trade's own record as it came.
  const auto offered = Make<ChangeableItemData>(*trade.equip);
  offered->id.clear();  // each player's things are counted anew: one of mine may be called the same
  return Of(Make<InvenItemData>(offered));
}
void TradeView::Write(const Ref<Text>& line, const std::string& words) {
  line->text = words;
  line->object->SetActive(!words.empty());
}
void TradeView::WritePrices(const TradeInfoData& info, const Ref<Text>& least, const Ref<Text>& most,
                            const Ref<Text>& last) {
  const auto price = [](float one) { return one > 0 ? NumberText(one, "#,0.##") : "-"; };  // nobody has sold it yet
  least->text = price(info.min);
  most->text = price(info.max);
  last->text = price(info.l);
}

// ---------------------------------------------------------------- my own trades

void TradeControl::Init() {
  tradeInfoMap.clear();
  infos.clear();
  ExchangeBuyCellList.clear();
  TradingDataMap.clear();
  if (!FirebaseControl::database) return;
  FirebaseControl::database->Child("tradeInfo").Gather();  // one stream for a thousand prices
  _myTradingDBS = Make<DBStruct<TradeData>>(TRADING_PATH + UserControl::userID(), FirebaseControl::database);
  _myTradingDBS->AddChildAddListener(&TradeControl::OnAdded);
  _myTradingDBS->AddChildRemoveListener(&TradeControl::OnRemoved);
  _myTradingDBS->AddChildChangeListener(&TradeControl::OnChanged);
}
void TradeControl::Dispose() {
  tradeInfoMap.clear();
  infos.clear();
  ExchangeBuyCellList.clear();
  // The member is null before the old binding is disposed of, so a second call finds nothing to
  // do.
  if (auto own = std::exchange(_myTradingDBS, nullptr)) own->Dispose();
}

void TradeControl::OnAdded(const std::string& id, const Trade& trade) {
  if (!trade) return;
  TradingDataMap[id] = trade;
  OnTradeDataChange();
  if (trade->s != TRADE_STATE::SELL) AlarmControl::AddAlarm(ALARM_PATH, true);
}
void TradeControl::OnRemoved(const std::string& id, const Trade&) {
  TradingDataMap.Remove(id);
  OnTradeDataChange();
}
void TradeControl::OnChanged(const std::string& id, const Trade& trade) {
  // The known object is updated, not replaced, so whoever holds a pointer to it keeps the current
  // trade. OnTradeDataChange stays silent because no trade has come or gone.
  if (Trade* known = TradingDataMap.Find(id)) (*known)->SetData(trade);
  AlarmControl::AddAlarm(ALARM_PATH, true);
}

int TradeControl::GetTradeLimit() {
  return ConfigManager::Number(AdsControl::ArePaidOff() ? "TRADE_MAX_EXT" : "TRADE_MAX");
}

// ---------------------------------------------------------------- prices

std::string TradeControl::GetTradeKey(const InvenItemData& item) {
  const auto& single = item.changeableItemData;
  return single ? item.key + "_" + std::to_string(single->lv) : item.key;
}
Ptr<TradeInfoData> TradeControl::GetTradeInfoData(const InvenItemData& item) { return InfoAt(GetTradeKey(item)); }
Ptr<TradeInfoData> TradeControl::InfoAt(const std::string& key) {
  // A reference to the map's slot, so assigning to it below fills the cache. Later calls with the
  // same key return the same object.
  Ptr<TradeInfoData>& info = infos[key];
  if (info) return info;
  info = Make<TradeInfoData>();
  if (!FirebaseControl::database) return info;
  // The map keeps the binding alive until Init or Dispose clears it. The caller gets the object at
  // once, and the prices may arrive in it later.
  auto& place = tradeInfoMap[key] = Make<DBStruct<TradeInfoData>>(TRADE_INFO_PATH + key, FirebaseControl::database);
  place->SetRefreshableData(info, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
  return info;
}

// ---------------------------------------------------------------- the catalogue

namespace {

Ptr<InvenItemData> Sample(const ItemAssetData& row, int level) {  // as others would sell it
  // A stack has no level, so the level is dropped; the count of 0 says that this is no real
  // holding.
  if (InventoryControl::GetItemType(row) == ITEM_SAVE_TYPE::STACKABLE) return Make<InvenItemData>(row.key, 0);
  const auto single = Make<ChangeableItemData>();
  single->key = row.key;
  single->s = true;
  single->lv = level;
  return Make<InvenItemData>(single);
}

void AddRow(ExchangeBuyUI& browser, const Ptr<InvenItemData>& item, const Ptr<TradeInfoData>& info) {
  auto cell = MUIManager::Spawn<ExchangeBuyCell>(browser.container);
  // If no cell could be spawned, the row is left out and the others go on.
  if (!cell) return;
  TradeControl::ExchangeBuyCellList.push_back(cell);
  cell->SetData(item, info, &browser);
}

// The default comparison goes through the fields in the order they are declared, so that order
// decides the sorting. False is less than true, which puts the empty ones last.
struct Rank {  // what comes first in the catalogue is less
  bool isEmpty;
  int first, second;
  auto operator<=>(const Rank&) const = default;
};
Rank RankOf(const ExchangeBuyCell& cell, bool byLevel) {
  const InvenItemData& item = *cell.invenItemData;
  const bool isEmpty = cell.tradeInfoData->c <= 0;
  if (byLevel) return {isEmpty, item.changeableItemData ? item.changeableItemData->lv : 0, 0};
  const auto& row = item.itemAssetData();
  const auto grade = row ? GradeNamed(row->grade) : GRADE::COMMON;
  // The grade is negated so that a higher one comes first: 3 becomes -3, which is less than the -1
  // of grade 1. Things of equal grade follow the order of their slots.
  return {isEmpty, -static_cast<int>(grade), InventoryControl::SlotOrder(row ? row->type : "")};
}

}

void TradeControl::SetAllTradeInfo(ExchangeBuyUI& browser) {
  MUtilTransform::RecycleAllChildTransform(browser.container);
  ExchangeBuyCellList.clear();
  const auto& wanted = browser.tradeTypeList;
  for (auto [key, row] : ItemAssetData::dataDic) {
    // An empty list of types means that every type is wanted.
    const bool isWanted = wanted.empty() || std::find(wanted.begin(), wanted.end(), row->type) != wanted.end();
    if (row->trade && isWanted) AddRow(browser, Sample(*row, 0), InfoAt(key));
  }
  SortExchangeBuyCellList(false);
}
void TradeControl::SetTradeInfoWithLevel(const std::string& itemKey, ExchangeBuyUI& browser) {
  MUtilTransform::RecycleAllChildTransform(browser.container);
  ExchangeBuyCellList.clear();
  const auto row = ItemAssetData::GetData(itemKey);
  // Both ends are included: a maximum of 10 gives 11 rows, levels 0 to 10. For an unknown item the
  // row is null and the catalogue stays empty.
  for (int level = 0; row && level <= ConfigManager::Number("REINFORCE_MAX"); ++level)
    AddRow(browser, Sample(*row, level), InfoAt(itemKey + "_" + std::to_string(level)));
  SortExchangeBuyCellList(true);
}
void TradeControl::SortExchangeBuyCellList(bool byLevel) {
  std::multimap<Rank, Lease<ExchangeBuyCell>> sorted;  // equal ones keep their order
  // Takes the rows out and leaves the list empty, to be filled again in order. Rows whose lease
  // has run out are dropped here.
  for (auto& cell : std::exchange(ExchangeBuyCellList, {}))
    if (cell) sorted.emplace(RankOf(*cell, byLevel), cell);
  for (auto& [rank, cell] : sorted) {
    // The size is read before the row is added, so it is the row's own place: 0 for the first, 1
    // for the next.
    cell->object->SetIndex(static_cast<int>(ExchangeBuyCellList.size()));
    ExchangeBuyCellList.push_back(cell);
  }
}

// ---------------------------------------------------------------- requests

void TradeControl::Sell(const std::string& itemKey, const std::string& itemID, int count, int cost, Reply reply) {
  Ask("Trade.Sell", itemKey, itemID, count, cost)->Send(std::move(reply));
}
void TradeControl::Buy(const std::string& id, Reply reply) { Ask("Trade.Buy", id)->Send(std::move(reply)); }
void TradeControl::Cancel(const std::string& id, Reply reply) { Ask("Trade.Cancel", id)->Send(std::move(reply)); }
void TradeControl::Return(const std::string& id, Reply reply) { Ask("Trade.Return", id)->Send(std::move(reply)); }
void TradeControl::Calculate(const std::string& id, Reply reply) { Ask("Trade.Calculate", id)->Send(std::move(reply)); }
