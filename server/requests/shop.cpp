// Products: what they cost this player now, and how often he may have them.
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_texts.h"
#include "game/economy/shop/product_rules.h"
#include "lib/core/util/number_text.h"
#include "server/economy/draws.h"
#include "server/economy/goods.h"
#include "server/economy/odds.h"
#include "server/happened.h"
#include "server/requests/mail.h"
#include "server/requests/request.h"

namespace server {

namespace {

enum Way { BySpending, ByMoney, AsPackage };

// Lets each address sell only its own goods: PURCHASE rows go by money, TIME_PACK rows as
// packages, the rest by spending. A PURCHASE row asked for through Shop.Buy is refused as if it
// didn't exist. The row can be read without a test because the table's check has already found it.
M::Ptr<ShopAssetData> Product(const Request& request, Way way) {
  auto row = request.RowOf<ShopAssetData>(0);
  if ((row->cost.type == "PURCHASE") != (way == ByMoney) || (row->place == "TIME_PACK") != (way == AsPackage))
    throw Refusal{"NOT_FOUND_DATA"};
  return row;
}

// The history keeps one period and the count bought in it. If the period isn't the current one,
// the count is 0, so nothing has to be reset when a new period begins.
int BoughtOf(const Request& request, const ShopAssetData& row) {
  const M::KeyValueData bought = request.player.Get(&ShopData::history, ProductRules::HistoryKey(row));
  return bought.type == ProductRules::PeriodID(row.refresh, request.world.clock.Now()) ? bought.value : 0;
}

void CheckMayBuy(const Request& request, const ShopAssetData& row, int bought) {
  const PRODUCT_STATE state = ProductRules::StateOf(row, request.player.Level(), bought, request.world.clock.Now());
  if (state != PRODUCT_STATE::AVAILABLE) throw Refusal{std::string(M::NameOf(state))};
  const auto before = request.world.sheets.Find<ShopAssetData>(row.prev);
  // A product with a predecessor opens only when that one is used up: if it may be bought 2 times,
  // 1 purchase is still NOT_READY. A predecessor without a limit, count 0, doesn't hold it back.
  if (before && before->count != 0 && BoughtOf(request, *before) < before->count) throw Refusal{"NOT_READY"};
}

// What the buyer lacks of a thing, crystals may stand in for.
Goods PriceOf(const Request& request, const ShopAssetData& row, int bought) {
  const int64_t held = CountOf(request.player, row.cost.sub), missing = row.cost.value - held;
  // At a cost of 10 with 4 held and a cash of 3, the price is those 4 and 18 crystals for the
  // missing 6. If nothing is missing, or cash is 0, the usual cost applies.
  if (row.cash != 0 && missing > 0) return {{row.cost.sub, held}, {"CASH", row.cash * missing}};
  return ProductRules::CostAfter(row, bought);
}

void AddMileage(Request& request, const Goods& spent) {
  const auto rate = M::ParseNumber<float>(request.world.sheets.Find<ShareConfigAssetData>("MILEAGE_RATE")->value);
  // Only crystals earn mileage, those that stood in for something else included. The product is
  // cut to a whole number, and the small addition keeps a result just under one from losing a
  // point: at a rate of 0.1, 25 give 2 and 30 give 3.
  for (auto& [key, count, way] : spent)
    if (key == "CASH") Give(request.world, request.changes, {{"MILE", static_cast<int64_t>(count * rate + 1e-4)}});
}

// Rewards that are draws are rolled here, one kind after the other; everything else is given as it
// stands.
void HandOver(Request& request, const ShopAssetData& row) {
  for (auto& reward : row.rewards)
    if (reward.type == drawsAvatars || reward.type == drawsPets)
      Draw(request.world, request.changes, reward.type, reward.sub, reward.value, row.ext);
    else
      Give(request.world, request.changes, reward);
}

// Records the purchase and delivers it; whoever calls must have checked it and settled the
// payment. The new count is written with the current period, which replaces an older one.
void Sell(Request& request, const ShopAssetData& row, int bought) {
  Happened(request.world, request.changes, "BUY", {{"KEY", row.key}}, 1);
  const std::string period = ProductRules::PeriodID(row.refresh, request.world.clock.Now());
  request.changes.Set(&ShopData::history, ProductRules::HistoryKey(row), {period, "", bought + 1});
  if (row.rewardType == "MAIL")
    SendMail(request.world, request.player, {.kind = row.key, .gifts = row.rewards, .lives = 0}, shopBox);
  else if (row.place == "GUILD") {  // a turn of the wheel
    // The goods come from the odds under the product's key, not from its rewards. The answer names
    // the prize, as the client can't know it beforehand.
    const auto prize = DrawOdds(request.world, row.key);
    Give(request.world, request.changes, {{prize->result, prize->count}});
    request.answer.data = prize->result;
  } else
    HandOver(request, row);
}

// The count is read once, and the check, the price and the history all work from it. Reading it
// again after Sell would give one more.
void BuyFor(Request& request, const ShopAssetData& row) {
  const int bought = BoughtOf(request, row);
  CheckMayBuy(request, row, bought);
  const Goods price = PriceOf(request, row, bought);
  Pay(request.world, request.changes, price);
  // Looked at after paying, so that what the price took away no longer fills the bag. Mailed goods
  // don't go into the bag and need no room yet.
  if (row.rewardType != "MAIL" && row.cost.type != "ADS") CheckRoom(request.world, request.player, row.rewards);
  AddMileage(request, price);
  Sell(request, row, bought);
}

void Buy(Request& request) { BuyFor(request, *Product(request, BySpending)); }

// The player's entry holds the time at which the offer ends; at that very moment it is already too
// late. The entry is removed only after the purchase, so a refused one leaves the offer open, and
// a finished one uses it up.
void BuyTimePackage(Request& request) {
  const auto row = Product(request, AsPackage);
  if (request.player.Get(&ShopData::timePack, row->key) <= request.world.clock.Now()) throw Refusal{"TIME_LIMIT"};
  BuyFor(request, *row);
  request.changes.Remove(&ShopData::timePack, row->key);
}

// The store that stands in for a phone's has been paid: at home its player is believed. Where others play for money,
// the receipt comes along, and the phone's shop is asked here whether it is good, and only once.
void BuyForMoney(Request& request) {
  const auto row = Product(request, ByMoney);
  const int bought = BoughtOf(request, *row);
  CheckMayBuy(request, *row, bought);
  Sell(request, *row, bought);
}

}

std::span<const Address> ShopRequests() {
  static constexpr Address all[] = {{"Shop.Buy", Buy, {aRow<ShopAssetData>}},
                                    {"Shop.BuyTimePackage", BuyTimePackage, {aRow<ShopAssetData>}},
                                    {"Store.Buy", BuyForMoney, {aRow<ShopAssetData>}}};
  return all;
}

}
