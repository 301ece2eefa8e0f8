// The pearl merchant: each player is offered a few things of their own a day, and one bundle, that no other shop has.
#include <boost/json/value_from.hpp>

#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

constexpr const char *single = "DIMENSION", *bundle = "DIMENSION_SET", *sold = "EMPTY";
constexpr const char* forPearls = "PEARLS";  // how such a thing is got
constexpr int thingsOfADay = 4, thingsInABundle = 3, mostPieces = 5;
constexpr int valueOfAPearl = 10, valueOfAFind = 100;  // in gold

int PriceOf(const ItemAssetData& item, int count) { return std::max(item.value * count / valueOfAPearl, 1); }

json::array Draw(World& world, int count) {
  M::List<M::Ptr<ItemAssetData>> wares;
  for (auto& item : world.sheets.All<ItemAssetData>())
    if (item->getType == forPearls && item->value > 0) wares.push_back(item);
  json::array drawn;
  for (; count > 0 && !wares.empty(); --count) {
    const size_t place = static_cast<size_t>(world.luck.Whole(static_cast<int>(wares.size())));
    const ItemAssetData& item = *wares[place];
    const int pieces = 1 + world.luck.Whole(std::clamp(valueOfAFind / item.value, 1, mostPieces));
    drawn.push_back({{"type", item.key}, {"sub", std::to_string(PriceOf(item, pieces))}, {"value", pieces}});
    wares.erase(wares.begin() + static_cast<std::ptrdiff_t>(place));
  }
  return drawn;
}

void Show(Request& request, const char* type, json::array items) {
  const std::string today = M::Calendar::DailyID(request.world.clock.Now());
  request.changes.Entry("ShopData", "product", type,
                        {{"timeID", today}, {"suffix", "TIDE"}, {"items", std::move(items)}});
}
json::array Today(const Request& request, const std::string& type) {  // none: they are of another day
  const json::value* set = request.changes.Of("ShopData").at("product").as_object().if_contains(type);
  const std::string today = M::Calendar::DailyID(request.world.clock.Now());
  return set && set->at("timeID").as_string() == today ? set->at("items").as_array() : json::array();
}

void Trade(Request& request, const M::List<M::KeyValueData>& products) {
  int64_t price = 0;
  for (auto& product : products) {
    const auto item = request.world.sheets.Find<ItemAssetData>(product.type);
    if (!item) throw Refusal{"NOT_READY"};
    price += PriceOf(*item, product.value);
  }
  Pay(request.world, request.changes, {{"DCASH", price}});
  Goods goods;
  for (auto& product : products) goods.push_back({product.type, product.value});
  CheckRoom(request.world, request.player, goods);
  Give(request.world, request.changes, goods);
  Happened(request.world, request.changes, "TRADE", {{"KEY", products[0].type}}, 1);
}

void Refresh(Request& request) {  // once a day
  const std::string type = request.Text(0);
  if (type != single && type != bundle) throw Refusal{"WRONG_ARGUMENT"};
  const json::object& sets = request.changes.Of("ShopData").at("product").as_object();
  const json::value* before = sets.if_contains(type);
  if (before && before->at("timeID").as_string() == M::Calendar::DailyID(request.world.clock.Now()))
    throw Refusal{"NOT_READY"};
  Show(request, single, Draw(request.world, thingsOfADay));
  Show(request, bundle, Draw(request.world, thingsInABundle));
}
void Buy(Request& request) {  // which of them
  const std::string type = request.Text(0);
  const size_t place = request.Whole(1);
  json::array items = Today(request, type);
  if (type != single || place >= items.size()) throw Refusal{"NOT_READY"};
  M::KeyValueData product;
  M::FromJson(product, items[place]);
  Trade(request, {product});
  items[place] = {{"type", sold}, {"sub", ""}, {"value", 0}};
  Show(request, single, std::move(items));
}
void BuySet(Request& request) {
  const json::array items = Today(request, bundle);
  if (request.Text(0) != bundle || items.empty()) throw Refusal{"NOT_READY"};
  M::List<M::KeyValueData> products;
  json::object got;
  for (auto& item : items) {
    M::FromJson(products.emplace_back(), item);
    got[products.back().type] = products.back().value;
  }
  Trade(request, products);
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
