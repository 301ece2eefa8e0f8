// The exchange between players.
#include "server/requests/trade.h"

#include <set>

#include "engine/base/hold.h"
#include "game/data/records/social_data.h"
#include "game/data/records/trade_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/economy/exchange/trade_prices.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/economy/stalls.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

using State = TRADE_STATE;
constexpr int64_t lasts = 3 * M::Calendar::DAY;
constexpr size_t logged = 20;
constexpr const char* piecesOfADay = "D_NEIGHBOUR";

// A handle to one trade of one seller. It doesn't own the seller, and its data is the seller's own
// record: a change of state through it changes that record.
struct Trade {
  Player* seller;
  std::string id;
  M::Ptr<TradeData> data;  // as the client reads it

  const std::string& Item() const { return data->equip ? data->equip->key : data->i; }
  // SWORD_4 at level 3 gives "SWORD_4_3", while stacked goods such as WOOD keep their plain name.
  std::string Key() const {  // under which others find it: single things by level
    return data->equip ? Item() + "_" + std::to_string(data->equip->lv) : Item();
  }
  int Count() const { return data->equip ? 1 : data->q; }
};

// Gathers the trades into a list of its own, so callers can end or change trades, which alters the
// sellers' dictionaries, while they loop over it.
M::List<Trade> AllTrades(const World& world) {
  M::List<Trade> all;
  for (auto& [id, player] : world.players)
    for (auto& [trade, data] : player->trades) all.push_back({player.get(), trade, data});
  return all;
}

// ---------------------------------------------------------------- what everybody reads

void TellPrices(World& world, const std::string& key) {
  // Works out the figures for one key from scratch: lowest, highest and count from what is on
  // sale, the last price from the sellers' logs. Offers at 10 and 14 after a sale at 12 give min
  // 10, max 14, l 12 and c 2. The key may be a plain item, which takes in all its levels, or one
  // with a level.
  double least = 0, most = 0, last = 0;
  int64_t lastTime = 0;
  int count = 0;
  for (auto& trade : AllTrades(world)) {
    if (trade.data->s != State::SELL || (trade.Key() != key && trade.Item() != key)) continue;
    const double each = trade.data->c;
    // The first offer sets the minimum; compared with the starting 0 it would stay 0.
    least = count ? std::min(least, each) : each;
    most = std::max(most, each);
    ++count;
  }
  for (auto& [id, player] : world.players)
    for (auto& sale : player->tradeLog) {
      // Wrapped without an id, just to use Key and Item on a logged sale.
      const Trade done{player.get(), "", sale};
      if ((done.Key() == key || done.Item() == key) && sale->e >= lastTime) {
        last = sale->c;
        lastTime = sale->e;
      }
    }
  world.cloud.Put("data", "tradeInfo/" + key, {{"min", least}, {"max", most}, {"l", last}, {"c", count}});
}

// Writes a trade to two places: under its seller in any state until it is over, and under its key
// only while it is on sale. A sold or expired trade thus stays visible to the seller, and null
// replaces it for the others.
void Show(World& world, const Trade& trade, bool isOver = false) {
  json::value told;
  if (!isOver) M::ToJson(*trade.data, told);
  world.cloud.Put("data", "trading/" + trade.seller->id + "/" + trade.id, told);
  world.cloud.Put("data", "trade/" + trade.Key() + "/" + trade.id, trade.data->s == State::SELL ? told : json::value());
}
void Publish(World& world, const Trade& trade, bool isOver = false) {
  Show(world, trade, isOver);
  TellPrices(world, trade.Key());
  // A single thing counts under its level and under its plain item, so both prices have to be
  // renewed.
  if (trade.data->equip) TellPrices(world, trade.Item());
}

void Keep(World& world, const Trade& trade, State state) {
  // State and record are set before publishing, because TellPrices reads all trades again.
  trade.data->s = state;
  trade.seller->trades[trade.id] = trade.data;
  Publish(world, trade);
  if (world.changed) world.changed();
}
void End(World& world, const Trade& trade) {
  // Removed first, so that the prices published next no longer count it. The handle still holds
  // the data.
  trade.seller->trades.Remove(trade.id);
  Publish(world, trade, true);
}

void PutOnSale(World& world, Player& seller, const M::Ptr<TradeData>& data) {
  data->id = seller.id;
  data->e = world.clock.Now() + lasts;
  // The id joins the seller's id and a counter that goes up with each sale, so a seller's trades
  // don't share one.
  Keep(world, {&seller, seller.id + "-" + std::to_string(++seller.lastThing), data}, State::SELL);
}

std::string PlaceOf(const TradeData& sale) { return "log/" + sale.id + "/trade/" + std::to_string(sale.e); }
void TellSale(World& world, const TradeData& sale) {
  json::value told;
  M::ToJson(sale, told);
  world.cloud.Put("log", PlaceOf(sale), told);
}
// Logs the sale and leaves the trade with the seller as OUT, until the gold is fetched through
// Calculate.
void MarkSold(World& world, const Trade& trade) {
  auto& log = trade.seller->tradeLog;
  const int64_t last = log.empty() ? 0 : log.back()->e;
  // The log gets a copy, since e is the end of the offer in the trade but the time of the sale in
  // the log.
  const auto sale = M::CloneOf(*trade.data);
  // At least 1 more than the sale before, as PlaceOf builds the address from it: two sales at 1000
  // are logged as 1000 and 1001, and neither overwrites the other.
  sale->e = std::max(world.clock.Now(), last + 1);  // by which each sale is known
  sale->s = State::OUT;
  log.push_back(sale);
  if (log.size() > logged) {
    // Has to come before the erase, because the address is made from the entry itself.
    world.cloud.Put("log", PlaceOf(*log.front()), nullptr);
    log.erase(log.begin());
  }
  TellSale(world, *sale);
  // Comes after the log is written: Keep publishes the prices, and the last price is read from the
  // log.
  Keep(world, trade, State::OUT);
}

// ---------------------------------------------------------------- requests

M::Ptr<ChangeableItemData> TakeThing(Request& request, const std::string& item, const std::string& id) {
  // The key must match the item named, because Sell checked the sheet's row for that item and not
  // for the thing itself.
  const auto thing = request.player.Get(&InventoryData::changeableItemDic, id);
  if (!thing || !SlotOf(request, id).empty() || thing->key != item || thing->l || !thing->s)
    throw Refusal{"NOT_TRADE_ITEM"};
  request.changes.Remove(&InventoryData::changeableItemDic, id);
  return thing;
}

void Sell(Request& request) {  // item, its id when it is a single one, how many, the price of all
  World& world = request.world;
  const std::string item = request.Text(0), id = request.Text(1);
  const int count = id.empty() ? request.Whole(2) : 1, total = request.Whole(3);
  const bool isExtended = request.player.Get(&ShopData::history, "ads").value > 0;
  // Sold and expired trades count too, until the seller collects them.
  if (static_cast<int>(request.player.trades.size()) >= request.Limit(isExtended ? "TRADE_MAX_EXT" : "TRADE_MAX"))
    throw Refusal{"TRADE_MAX_OVER"};
  const auto row = world.sheets.Find<ItemAssetData>(item);
  // The last part refuses a single thing without an id as well as stacked goods with one.
  if (!row || !row->trade || count < 1 || total < TradePrices::least || total > request.Limit("TRADE_COST_MAX") ||
      IsSingle(world, item) == id.empty())
    throw Refusal{"NOT_TRADE_ITEM"};
  const auto data = M::Make<TradeData>();
  data->c = TradePrices::Each(total, count);
  if (id.empty()) {
    Pay(world, request.changes, {{item, count}});
    data->i = item;
    data->q = count;
  } else
    data->equip = TakeThing(request, item, id);
  // Charged on top of the goods, as TRADE_TAX times the total, and not returned when the trade is
  // cancelled. The 64 bits keep the product from overflowing.
  Pay(world, request.changes, {{"GOLD", int64_t{request.Limit("TRADE_TAX")} * total}});
  Happened(world, request.changes, "TRADE", {{"KEY", item}}, 1);
  // Last, because it changes the seller's trades and the cloud directly and not through
  // request.changes; a refusal further up must find nothing on sale yet.
  PutOnSale(world, request.player, data);
}

void GiveGoods(Request& request, const Trade& trade) {
  if (trade.data->equip)
    AddThing(request.changes, *trade.data->equip);
  else
    Give(request.world, request.changes, {{trade.Item(), trade.Count()}});
}

void Buy(Request& request) {
  const std::string id = request.Text(0);
  for (auto& trade : AllTrades(request.world)) {
    if (trade.id != id || trade.data->s != State::SELL) continue;
    if (trade.seller == &request.player) throw Refusal{"CAN_NOT_BUY_REGISTER"};
    Pay(request.world, request.changes, {{"GOLD", TradePrices::Total(trade.data->c, trade.Count())}});
    CheckRoom(request.world, request.player, {{trade.Item(), trade.Count()}});
    GiveGoods(request, trade);
    Happened(request.world, request.changes, "TRADE", {{"KEY", trade.Item()}}, 1);
    // The seller gets no gold here, only the state OUT. It comes after payment and room are
    // checked, as it publishes at once.
    return MarkSold(request.world, trade);
  }
  throw Refusal{"NOT_FOUND_TRADE"};
}

// Looks only among the player's own trades, and demands the state that the request is for: a lot
// that was sold meanwhile can't be cancelled.
Trade MyTrade(Request& request, State state) {
  const std::string id = request.Text(0);
  const auto* data = request.player.trades.Find(id);
  if (!data || (*data)->s != state) throw Refusal{"NOT_FOUND_TRADE"};
  return {&request.player, id, *data};
}
// Cancel and Return differ only in the state they accept; both give the goods back and end the
// trade.
template <State state> void TakeBack(Request& request) {
  const Trade trade = MyTrade(request, state);
  GiveGoods(request, trade);
  End(request.world, trade);
}
void Calculate(Request& request) {
  const Trade trade = MyTrade(request, State::OUT);
  const auto charge = request.world.sheets.Share<float>("TRADE_CHARGE");
  Give(request.world, request.changes, {{"GOLD", TradePrices::Proceeds(trade.data->c, trade.Count(), charge)}});
  // With the trade gone, a second request finds nothing to collect.
  End(request.world, trade);
}

}

std::span<const Address> TradeRequests() {
  static constexpr Address all[] = {{"Trade.Sell", Sell, {aKey, aKey, aWhole, aWhole}},
                                    {"Trade.Buy", Buy, {aKey}},
                                    {"Trade.Cancel", TakeBack<State::SELL>, {aKey}},
                                    {"Trade.Return", TakeBack<State::EXPIRE>, {aKey}},
                                    {"Trade.Calculate", Calculate, {aKey}}};
  return all;
}

void PublishTrades(World& world) {
  for (const char* node : {"trade", "trading", "tradeInfo"}) world.cloud.Put("data", node, nullptr);
  // Each key is priced once at the end, however many trades share it; that is why the loop calls
  // Show and not Publish.
  std::set<std::string> keys;
  for (auto& trade : AllTrades(world)) {
    Show(world, trade);
    keys.insert({trade.Key(), trade.Item()});
  }
  for (auto& [id, player] : world.players)
    for (auto& sale : player->tradeLog) {
      const Trade done{player.get(), "", sale};
      keys.insert({done.Key(), done.Item()});  // their last price is still known
      TellSale(world, *sale);
    }
  for (auto& key : keys) TellPrices(world, key);
}

void ExpireTrades(World& world) {
  // The goods stay in the trade as EXPIRE until the seller asks for them with Trade.Return.
  for (auto& trade : AllTrades(world))
    if (trade.data->s == State::SELL && trade.data->e <= world.clock.Now()) Keep(world, trade, State::EXPIRE);
}

void LeaveExchange(World& world, const Player& seller) {
  // Ends trades in any state; neither goods nor gold are handed out.
  for (auto& trade : AllTrades(world))
    if (trade.seller == &seller) End(world, trade);
}

namespace {

// For a single thing the count is ignored.
M::Ptr<TradeData> Ware(const World& world, const std::string& key, int count, float each) {
  const auto data = M::Make<TradeData>();
  data->c = each;
  if (IsSingle(world, key)) {
    data->equip = M::Make<ChangeableItemData>(NewThing(key, 1));
  } else {
    data->i = key;
    data->q = count;
  }
  return data;
}

}

void TradeLikeANeighbour(World& world, Player& neighbour) {
  const auto most = world.sheets.Find<MissionAssetData>(piecesOfADay);
  // housePays is a percentage: at 50, an item worth 20 is bought for up to 10 a piece. A lot is
  // taken whole or not at all: with a limit of 10 and 8 taken, one of 3 stays.
  const auto takes = [&](const Trade& trade) {  // a few pieces a day from each seller, below their worth
    const auto row = world.sheets.Find<ItemAssetData>(trade.Item());
    const int taken = MissionOf(world, *trade.seller, *most).value;
    return row && trade.data->c * 100 <= static_cast<float>(housePays * row->value) &&
           taken + trade.Count() <= most->limit;
  };
  M::Dict<std::string, bool> offered;
  for (auto& trade : AllTrades(world)) {
    if (trade.seller == &neighbour) {
      // What it still offers is noted, so no second lot is added below; its sold or expired trades
      // are cleared here.
      if (trade.data->s == State::SELL)
        offered[trade.Item()] = true;
      else
        End(world, trade);
      continue;
    }
    if (trade.data->s != State::SELL || !takes(trade)) continue;
    // The day's count is kept with the seller, not with the neighbour.
    Changes changes(world, *trade.seller);
    CountMission(world, changes, piecesOfADay, trade.Count());
    MarkSold(world, trade);
  }
  if (!offered.Has("WOOD")) PutOnSale(world, neighbour, Ware(world, "WOOD", 5, 12));
  if (!offered.Has("SWORD_4")) PutOnSale(world, neighbour, Ware(world, "SWORD_4", 1, 700));
}

void Offer(World& world, Player& neighbour, const std::string& key, int count, float each) {
  for (auto& trade : AllTrades(world)) {
    if (trade.seller != &neighbour || trade.Item() != key) continue;
    // A lot blocks a new one until its time is over, even when it has been sold.
    if (trade.data->e > world.clock.Now()) return;
    End(world, trade);
  }
  PutOnSale(world, neighbour, Ware(world, key, count, each));
}

}
