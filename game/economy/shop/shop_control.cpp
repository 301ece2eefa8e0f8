/*
 * Applies the product rules to the player's own level, purchase record and the server's time.
 * GetBuyCount is the base: price, state, display and the check of a preceding product all take
 * their counts from it. It also brings an outdated record into the current period, so asking for a
 * count can write to shopData.
 */
#include "game/economy/shop/shop_control.h"

#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/items/info/item_info_control.h"
#include "lib/core/time_control.h"

SHOP_TYPE ShopControl::CurrentShopType = SHOP_TYPE::GACHA;
std::string ShopControl::LastBuyShopKey;

int ShopControl::GetLimitCount(const std::string& product) {
  const auto row = ShopAssetData::GetData(product);
  return row ? row->count : 0;
}

int ShopControl::GetBuyCount(const std::string& product) {
  const auto row = ShopAssetData::GetData(product);
  if (!row || !DataControl::shopData) return 0;
  // A reference, so the reset below changes the stored record. Its type holds the period and its
  // value the count; products of one group meet in the same record.
  KeyValueData& bought = DataControl::shopData->history[ProductRules::HistoryKey(*row)];
  const int64_t now = TimeControl::ServerUTCTime();
  const std::string period = ProductRules::PeriodID(row->refresh, now);
  // A weekly record may carry another ID than the one for now and still lie in this week; its
  // count must then be kept.
  const bool isSameWeek = row->refresh == SHOP_REFRESH::WEEKLY && Calendar::IsInWeek(bought.type, now);
  // With 3 bought yesterday, a daily product finds yesterday's ID here, takes today's and starts
  // again from 0.
  if (bought.type != period && !isSameWeek) {
    bought.type = period;
    bought.value = 0;
  }
  return bought.value;
}

KeyValueData ShopControl::GetCost(const std::string& product) {
  const auto row = ShopAssetData::GetData(product);
  if (!row) return {};
  // Only a rising price depends on the count, so other products don't touch the record.
  return ProductRules::CostAfter(*row, row->raise.empty() ? 0 : GetBuyCount(product));
}

bool ShopControl::CheckCost(const std::string& product) {
  const KeyValueData cost = GetCost(product);
  return cost.type == PURCHASE || cost.type == ADS || ItemInfoControl::GetItemCountWithLong(cost.sub) >= cost.value;
}

bool ShopControl::IsPrevComplete(const ShopAssetData& row) {
  const auto before = row.prev.empty() ? nullptr : ShopAssetData::GetDataWithoutError(row.prev);
  // No predecessor, an unknown one or one without a limit holds nothing back. Otherwise it must be
  // sold out: with a count of 3, two purchases are not enough.
  return !before || before->count == 0 || GetBuyCount(before->key) >= before->count;
}

PRODUCT_STATE ShopControl::GetProductState(const ShopAssetData& row) {
  // The 0 for an unlimited product is never compared, as StateOf skips the count check when
  // row.count is 0.
  return ProductRules::StateOf(row, MinoControl::GetLevel(), row.count ? GetBuyCount(row.key) : 0,
                               TimeControl::ServerUTCTime());
}

bool ShopControl::IsDisplay(const ShopAssetData& row) {
  if (row.isStep) return true;
  const int64_t now = TimeControl::ServerUTCTime();
  if (ProductRules::IsBefore(row, now) || ProductRules::IsAfter(row, now)) return false;
  // Once sold out, only a product that never refreshes disappears; a daily one stays in view, for
  // its count starts again. Level plays no part here, so a product can be on display and still be
  // in LEVEL_LIMIT.
  return row.refresh != SHOP_REFRESH::NEVER || row.count == 0 || GetBuyCount(row.key) < row.count;
}
