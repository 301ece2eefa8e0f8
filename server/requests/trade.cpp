// The exchange between players.
#include "server/requests/trade.h"

#include <set>

#include "engine/base/hold.h"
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

enum State { selling, expired, sold };
constexpr int64_t lasts = 3 * M::Calendar::DAY;
constexpr size_t logged = 20;
constexpr const char* piecesOfADay = "D_NEIGHBOUR";

struct Trade {
  Player* seller;
  std::string id;
  json::object data;  // as the client reads it

  bool Is(State state) const { return data.at("s") == static_cast<int>(state); }
  const json::object* Thing() const { return data.contains("equip") ? &data.at("equip").as_object() : nullptr; }
  std::string Item() const { return std::string((Thing() ? Thing()->at("key") : data.at("i")).as_string()); }
  std::string Key() const {  // under which others find it: single things by level
    return Thing() ? Item() + "_" + std::to_string(Thing()->at("lv").as_int64()) : Item();
  }
  int Count() const { return Thing() ? 1 : data.at("q").to_number<int>(); }
  float Each() const { return data.at("c").to_number<float>(); }
};

M::List<Trade> AllTrades(const World& world) {
  M::List<Trade> all;
  for (auto& [id, player] : world.players)
    for (auto& entry : player->trades)
      all.push_back({player.get(), std::string(entry.key()), entry.value().as_object()});
  return all;
}

// ---------------------------------------------------------------- what everybody reads

void TellPrices(World& world, const std::string& key) {
  double least = 0, most = 0, last = 0;
  int64_t lastTime = 0;
  int count = 0;
  for (auto& trade : AllTrades(world)) {
    if (!trade.Is(selling) || (trade.Key() != key && trade.Item() != key)) continue;
    const double each = trade.Each();
    least = count ? std::min(least, each) : each;
    most = std::max(most, each);
    ++count;
  }
  for (auto& [id, player] : world.players)
    for (auto& entry : player->tradeLog) {
      const Trade done{player.get(), "", entry.as_object()};
      const int64_t time = done.data.at("e").as_int64();
      if ((done.Key() == key || done.Item() == key) && time >= lastTime) {
        last = done.Each();
        lastTime = time;
      }
    }
  world.cloud.Put("data", "tradeInfo/" + key, {{"min", least}, {"max", most}, {"l", last}, {"c", count}});
}

void Show(World& world, const Trade& trade, bool isOver = false) {
  const json::value told = isOver ? json::value() : json::value(trade.data);
  world.cloud.Put("data", "trading/" + trade.seller->id + "/" + trade.id, told);
  world.cloud.Put("data", "trade/" + trade.Key() + "/" + trade.id, trade.Is(selling) ? told : json::value());
}
void Publish(World& world, const Trade& trade, bool isOver = false) {
  Show(world, trade, isOver);
  TellPrices(world, trade.Key());
  if (trade.Thing()) TellPrices(world, trade.Item());
}

void Keep(World& world, Trade trade, State state) {
  trade.data["s"] = static_cast<int>(state);
  trade.seller->trades[trade.id] = trade.data;
  Publish(world, trade);
  if (world.changed) world.changed();
}
void End(World& world, const Trade& trade) {
  trade.seller->trades.erase(trade.id);
  Publish(world, trade, true);
}

void ExpireInTime(World& world, const Trade& trade) {
  const int64_t left = trade.data.at("e").as_int64() - world.clock.Now();
  world.clock.After(std::max<int64_t>(left, 0), [&world, seller = trade.seller->id, id = trade.id] {
    auto* player = world.players.Find(seller);
    const json::value* data = player ? (*player)->trades.if_contains(id) : nullptr;
    if (!data) return;
    const Trade trade{player->get(), id, data->as_object()};
    if (trade.Is(selling)) Keep(world, trade, expired);
  });
}

void PutOnSale(World& world, Player& seller, json::object data) {
  data["id"] = seller.id;
  data["e"] = world.clock.Now() + lasts;
  const Trade trade{&seller, seller.id + "-" + std::to_string(++seller.lastThing), std::move(data)};
  Keep(world, trade, selling);
  ExpireInTime(world, trade);
}

void TellSale(World& world, const Player& seller, const json::value& sale) {
  world.cloud.Put("log", "log/" + seller.id + "/trade/" + std::to_string(sale.at("e").as_int64()), sale);
}
void MarkSold(World& world, Trade trade) {
  json::array& log = trade.seller->tradeLog;
  json::object entry = trade.data;
  const int64_t last = log.empty() ? 0 : log.back().at("e").as_int64();
  entry["e"] = std::max(world.clock.Now(), last + 1);  // by which each sale is known
  entry["s"] = static_cast<int>(sold);
  log.push_back(entry);
  if (log.size() > logged) log.erase(log.begin());
  TellSale(world, *trade.seller, entry);
  Keep(world, std::move(trade), sold);
}

// ---------------------------------------------------------------- requests

json::object TakeThing(Request& request, const std::string& item, const std::string& id) {
  const json::value* held = request.player.Things().if_contains(id);
  if (!held || !SlotOf(request, id).empty() || held->at("key").as_string() != item || held->at("l").as_bool() ||
      !held->at("s").as_bool())
    throw Refusal{"NOT_TRADE_ITEM"};
  json::object thing = held->as_object();
  request.changes.Entry("InventoryData", "changeableItemDic", id, nullptr);
  return thing;
}

void Sell(Request& request) {  // item, its id when it is a single one, how many, the price of all
  World& world = request.world;
  const std::string item = request.Text(0), id = request.Text(1);
  const int count = id.empty() ? request.Whole(2) : 1, total = request.Whole(3);
  const auto& history = request.changes.Of("ShopData").at("history").as_object();
  const json::value* ads = history.if_contains("ads");
  const bool isExtended = ads && ads->at("value").to_number<int>() > 0;
  if (static_cast<int>(request.player.trades.size()) >= request.Limit(isExtended ? "TRADE_MAX_EXT" : "TRADE_MAX"))
    throw Refusal{"TRADE_MAX_OVER"};
  const auto row = world.sheets.Find<ItemAssetData>(item);
  if (!row || !row->trade || count < 1 || total < TradePrices::least || total > request.Limit("TRADE_COST_MAX") ||
      IsSingle(world, item) == id.empty())
    throw Refusal{"NOT_TRADE_ITEM"};
  json::object data{{"c", TradePrices::Each(total, count)}};
  if (id.empty()) {
    Pay(world, request.changes, {{item, count}});
    data["i"] = item;
    data["q"] = count;
  } else
    data["equip"] = TakeThing(request, item, id);
  Pay(world, request.changes, {{"GOLD", int64_t{request.Limit("TRADE_TAX")} * total}});
  Happened(world, request.changes, "TRADE", {{"KEY", item}}, 1);
  PutOnSale(world, request.player, std::move(data));
}

void GiveGoods(Request& request, const Trade& trade) {
  if (trade.Thing())
    AddThing(request.changes, *trade.Thing());
  else
    Give(request.world, request.changes, {{trade.Item(), trade.Count()}});
}

void Buy(Request& request) {
  const std::string id = request.Text(0);
  for (auto& trade : AllTrades(request.world)) {
    if (trade.id != id || !trade.Is(selling)) continue;
    if (trade.seller == &request.player) throw Refusal{"CAN_NOT_BUY_REGISTER"};
    Pay(request.world, request.changes, {{"GOLD", TradePrices::Total(trade.Each(), trade.Count())}});
    CheckRoom(request.world, request.player, {{trade.Item(), trade.Count()}});
    GiveGoods(request, trade);
    Happened(request.world, request.changes, "TRADE", {{"KEY", trade.Item()}}, 1);
    return MarkSold(request.world, trade);
  }
  throw Refusal{"NOT_FOUND_TRADE"};
}

Trade MyTrade(Request& request, State state) {
  const std::string id = request.Text(0);
  const json::value* data = request.player.trades.if_contains(id);
  if (!data || data->at("s") != static_cast<int>(state)) throw Refusal{"NOT_FOUND_TRADE"};
  return {&request.player, id, data->as_object()};
}
template <State state> void TakeBack(Request& request) {
  const Trade trade = MyTrade(request, state);
  GiveGoods(request, trade);
  End(request.world, trade);
}
void Calculate(Request& request) {
  const Trade trade = MyTrade(request, sold);
  const auto charge = request.world.sheets.Share<float>("TRADE_CHARGE");
  Give(request.world, request.changes, {{"GOLD", TradePrices::Proceeds(trade.Each(), trade.Count(), charge)}});
  End(request.world, trade);
}

}

std::span<const Address> TradeRequests() {
  static constexpr Address all[] = {{"Trade.Sell", Sell, {aKey, aKey, aWhole, aWhole}},
                                    {"Trade.Buy", Buy, {aKey}},
                                    {"Trade.Cancel", TakeBack<selling>, {aKey}},
                                    {"Trade.Return", TakeBack<expired>, {aKey}},
                                    {"Trade.Calculate", Calculate, {aKey}}};
  return all;
}

void PublishTrades(World& world) {
  for (const char* node : {"trade", "trading", "tradeInfo"}) world.cloud.Put("data", node, nullptr);
  std::set<std::string> keys;
  for (auto& trade : AllTrades(world)) {
    Show(world, trade);
    keys.insert({trade.Key(), trade.Item()});
    if (trade.Is(selling)) ExpireInTime(world, trade);
  }
  for (auto& [id, player] : world.players)
    for (auto& entry : player->tradeLog) {
      const Trade done{player.get(), "", entry.as_object()};
      keys.insert({done.Key(), done.Item()});  // their last price is still known
      TellSale(world, *player, entry);
    }
  for (auto& key : keys) TellPrices(world, key);
}

void LeaveExchange(World& world, const Player& seller) {
  for (auto& trade : AllTrades(world))
    if (trade.seller == &seller) End(world, trade);
}

namespace {

json::object Ware(const World& world, const std::string& key, int count, double each) {
  if (!IsSingle(world, key)) return {{"i", key}, {"q", count}, {"c", each}};
  return {{"c", each},
          {"equip",
           {{"id", "m1"},
            {"key", key},
            {"skin", nullptr},
            {"addition", json::object()},
            {"lv", 1},
            {"l", false},
            {"s", true}}}};
}

}
void TradeLikeANeighbour(World& world, Player& neighbour) {
  const auto most = world.sheets.Find<MissionAssetData>(piecesOfADay);
  const auto takes = [&](const Trade& trade) {  // a few pieces a day from each seller, below their worth
    const auto row = world.sheets.Find<ItemAssetData>(trade.Item());
    const int taken = MissionOf(world, *trade.seller, *most).at("value").to_number<int>();
    return row && trade.Each() * 100 <= static_cast<float>(housePays * row->value) &&
           taken + trade.Count() <= most->limit;
  };
  M::Dict<std::string, bool> offered;
  for (auto& trade : AllTrades(world)) {
    if (trade.seller == &neighbour) {
      if (trade.Is(selling))
        offered[trade.Item()] = true;
      else
        End(world, trade);
      continue;
    }
    if (!trade.Is(selling) || !takes(trade)) continue;
    Changes changes(world, *trade.seller);
    CountMission(world, changes, piecesOfADay, trade.Count());
    MarkSold(world, trade);
  }
  if (!offered.Has("WOOD")) PutOnSale(world, neighbour, Ware(world, "WOOD", 5, 12));
  if (!offered.Has("SWORD_4")) PutOnSale(world, neighbour, Ware(world, "SWORD_4", 1, 700));
}

void Offer(World& world, Player& neighbour, const std::string& key, int count, double each) {
  for (auto& [id, data] : json::object(neighbour.trades)) {
    const Trade trade{&neighbour, std::string(id), data.as_object()};
    if (trade.Item() != key) continue;
    if (data.at("e").as_int64() > world.clock.Now()) return;
    End(world, trade);
  }
  PutOnSale(world, neighbour, Ware(world, key, count, each));
}

}
