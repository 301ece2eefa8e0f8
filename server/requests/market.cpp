// The pearl merchant: each player is offered a few things of their own a day, and one bundle, that no other shop has.
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

// Refresh draws both offers and keeps them in the player's shop data, stamped with the day. Buy
// and BuySet fetch them through Today, which treats an offer of another day as none, and leave the
// deal to Trade. Trade works the price out again from the item's value and doesn't read the one
// shown in the offer. Afterwards Show writes the offer back without what was sold.
constexpr const char *single = "DIMENSION", *bundle = "DIMENSION_SET", *sold = "EMPTY";
constexpr const char* forPearls = "PEARLS";  // how such a thing is got
constexpr int thingsOfADay = 4, thingsInABundle = 3, mostPieces = 5;
constexpr int valueOfAPearl = 10, valueOfAFind = 100;  // in gold

// Rounded down, but at least one pearl: three pieces of value 25 make 75 gold and cost 7.
int PriceOf(const ItemAssetData& item, int count) { return std::max(item.value * count / valueOfAPearl, 1); }

using Wares = M::List<M::KeyValueData>;  // what, for how many pearls, how many pieces

Wares Draw(World& world, int count) {
  M::List<M::Ptr<ItemAssetData>> all;
  // A value of 0 must stay out, as the number of pieces is found by dividing by it.
  for (auto& item : world.sheets.All<ItemAssetData>())
    if (item->getType == forPearls && item->value > 0) all.push_back(item);
  Wares drawn;
  for (; count > 0 && !all.empty(); --count) {
    const size_t place = static_cast<size_t>(world.luck.Whole(static_cast<int>(all.size())));
    const ItemAssetData& item = *all[place];
    // Cheap things come in more pieces: a value of 30 gives one to three, 5 is capped at five, 200
    // gives just one.
    const int pieces = 1 + world.luck.Whole(std::clamp(valueOfAFind / item.value, 1, mostPieces));
    drawn.push_back({item.key, std::to_string(PriceOf(item, pieces)), pieces});
    // Nothing is drawn twice; when the things run out, the list stays shorter than asked.
    all.erase(all.begin() + static_cast<std::ptrdiff_t>(place));
  }
  return drawn;
}

void Show(Request& request, const char* type, const Wares& items) {
  ProductSetData set;
  set.timeID = M::Calendar::DailyID(request.world.clock.Now());
  set.suffix = "TIDE";
  set.items = items;
  request.changes.Set(&ShopData::product, type, set);
}
M::Ptr<ProductSetData> Today(const Request& request, const std::string& type) {  // none: it is of another day
  const auto set = request.player.Get(&ShopData::product, type);
  return set && set->timeID == M::Calendar::DailyID(request.world.clock.Now()) ? set : nullptr;
}

void Trade(Request& request, const Wares& products) {
  int64_t price = 0;
  for (auto& product : products) {
    const auto item = request.world.sheets.Find<ItemAssetData>(product.type);
    // A slot sold before says EMPTY instead of an item's key, so a second purchase ends here as
    // long as no item bears that key.
    if (!item) throw Refusal{"NOT_READY"};
    price += PriceOf(*item, product.value);
  }
  Pay(request.world, request.changes, {{"DCASH", price}});
  Goods goods;
  for (auto& product : products) goods.push_back({product.type, product.value});
  CheckRoom(request.world, request.player, goods);
  Give(request.world, request.changes, goods);
  // Needs at least one product, which both callers see to.
  Happened(request.world, request.changes, "TRADE", {{"KEY", products[0].type}}, 1);
}

void Refresh(Request& request) {  // once a day
  const std::string type = request.Text(0);
  if (type != single && type != bundle) throw Refusal{"WRONG_ARGUMENT"};
  // Both offers are renewed together, so the day of either one speaks for both.
  if (Today(request, type)) throw Refusal{"NOT_READY"};
  Show(request, single, Draw(request.world, thingsOfADay));
  Show(request, bundle, Draw(request.world, thingsInABundle));
}
void Buy(Request& request) {  // which of them
  const std::string type = request.Text(0);
  const size_t place = request.Whole(1);
  const auto set = Today(request, type);
  if (type != single || !set || place >= set->items.size()) throw Refusal{"NOT_READY"};
  Trade(request, {set->items[place]});
  // Emptied, not erased, or the places of the things after it would shift.
  set->items[place] = {sold, "", 0};
  Show(request, single, set->items);
}
void BuySet(Request& request) {
  const auto set = Today(request, bundle);
  if (request.Text(0) != bundle || !set || set->items.empty()) throw Refusal{"NOT_READY"};
  json::object got;
  for (auto& item : set->items) got[item.type] = item.value;
  Trade(request, set->items);
  // The empty set still bears today's stamp, so Refresh stays refused and so does a second
  // purchase.
  Show(request, bundle, {});
  request.answer.data = std::move(got);
}

}

std::span<const Address> MarketRequests() {
  static constexpr Address all[] = {
      {"Market.Refresh", Refresh, {aKey}}, {"Market.Buy", Buy, {aKey, aWhole}}, {"Market.BuySet", BuySet, {aKey}}};
  return all;
}

}
