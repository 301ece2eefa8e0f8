/*
 * Fills the stalls of a place with goods for the day and settles deals over them. The goods live
 * in the spot's "ext", where a deal reads them by position and then marks the position as sold.
 * Stocking again writes them all anew, sold ones included, so a deal also extends how long the
 * place is kept. Players present are told of each change by a patch of that field.
 */
#include "server/economy/stalls.h"

#include <boost/json/value_from.hpp>

#include "game/data/sheets/asset_items.h"
#include "game/economy/shop/product_rules.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/happened.h"

namespace server {

namespace {

// A sold good keeps its place under this type. As long as no item has that key, another try at it
// finds no row and is refused.
constexpr const char *sells = "MARKET_SELL", *buys = "MARKET_BUY", *sold = "EMPTY";
constexpr int goodsOfADay = 6, mostPieces = 5;
constexpr int64_t unseen = 2000;  // who taps so soon after the goods have changed means the old ones

// The same stall has the same goods all day, however often its place is opened.
json::array GoodsOf(const World& world, const std::string& stall, bool isMerchant) {
  M::List<std::string> wares;
  // Single things are left out, since a deal pays and gives by count.
  for (auto& item : world.sheets.All<ItemAssetData>())
    if (item->trade && item->value > 0 && !IsSingle(world, item->key)) wares.push_back(item->key);
  // The seed joins the stall and the day, so that stalls differ from each other and from yesterday
  // without anything being stored.
  std::mt19937 luck(static_cast<uint32_t>(std::hash<std::string>()(stall + M::Calendar::DailyID(world.clock.Now()))));
  // Both ends are included.
  const auto between = [&](int from, int to) { return from + static_cast<int>(luck() % (to - from + 1)); };
  std::shuffle(wares.begin(), wares.end(), luck);
  json::array goods;
  for (int i = 0; i < goodsOfADay && !wares.empty(); ++i) {
    // A merchant's percentage is positive, from 20 to 60. A dealer's is negative: with housePays
    // at 80 it runs from -20 to -50.
    const int percent = isMerchant ? between(20, 60) : -between(100 - housePays, 50);
    // With fewer than six wares they come round again: of 4, places 4 and 5 repeat the first two.
    // With none the stall stays empty.
    goods.push_back({{"type", wares[static_cast<size_t>(i) % wares.size()]},
                     {"sub", std::to_string(percent)},
                     {"value", between(1, mostPieces)}});
  }
  return goods;
}

json::array PatchOf(const json::object& spot) { return {spot.at("spot"), "ext", spot.at("ext")}; }

bool IsStall(const EventAssetData& event) { return event.action == sells || event.action == buys; }

}

void StockStalls(World& world, Place& place) {
  json::array records;
  for (auto& entry : place.spots) {
    json::object& spot = entry.value().as_object();
    const auto event = world.sheets.Find<EventAssetData>(std::string(spot.at("key").as_string()));
    if (!event || !IsStall(*event)) continue;
    spot["ext"] = GoodsOf(world, place.id + "/" + std::string(entry.key()), event->action == sells);
    records.push_back(Update("IFIELD", PatchOf(spot)));
  }
  if (records.empty()) return;
  // `stocked` moves only when somebody may still have the old goods on screen; whoever enters
  // later needn't wait.
  if (!place.people.empty()) {
    world.Tell(place, records);
    place.stocked = world.clock.Now();
  }
}
void StockAtMidnight(World& world) {
  world.clock.Each(M::Calendar::DAY, [&world] {
    for (auto& [id, place] : world.places) StockStalls(world, *place);
  });
}

bool DealAtStall(Request& request, json::object& spot, const EventAssetData& event) {
  if (!IsStall(event)) return false;
  json::array& goods = spot.at("ext").as_array();
  const auto place = M::TryNumber<uint32_t>(request.Text(3));
  // Unsigned, so a negative number is refused along with text and positions past the end.
  if (!place || *place >= goods.size()) throw Refusal{"WRONG_ARGUMENT"};
  M::KeyValueData row;
  M::FromJson(row, goods[*place]);
  const auto item = request.world.sheets.Find<ItemAssetData>(row.type);
  // The player must be in a place here. A good just sold to somebody else and a tap within two
  // seconds of restocking get the same refusal.
  if (!item || request.world.clock.Now() < request.player.place->stocked + unseen) throw Refusal{"MARKET_QUICKER"};
  const Good thing{row.type, row.value}, gold{"GOLD", ProductRules::StallPrice(row, item->value)};
  const bool isMerchant = event.action == sells;
  Pay(request.world, request.changes, {isMerchant ? gold : thing});
  // Only a merchant's ware can need a slot; a dealer gives gold.
  if (isMerchant) CheckRoom(request.world, request.player, {thing});
  Give(request.world, request.changes, {isMerchant ? thing : gold});
  if (isMerchant)
    request.answer.ext = {{"REWARD", json::array{{{"type", "ADD_ITEM"}, {"sub", row.type}, {"value", row.value}}}}};
  // Overwritten and not erased, so the positions that other clients know still fit.
  goods[*place] = {{"type", sold}};
  int64_t& kept = request.player.place->keptUntil;  // or they would be there again for whoever comes next
  // Only ever moves later, so a longer stay set elsewhere isn't cut short.
  kept = std::max(kept, M::Calendar::NextDay(request.world.clock.Now()));
  request.answer.Call("ModelControl.UpdateField", PatchOf(spot));
  request.world.Tell(*request.player.place, {Update("IFIELD", PatchOf(spot))}, &request.player);
  // One trade, in either direction and however many pieces.
  Happened(request.world, request.changes, "TRADE", {{"KEY", row.type}}, 1);
  return true;
}

}
