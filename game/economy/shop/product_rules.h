// What a row of the shop sheet says, given the facts: client and server reckon alike.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"

enum class SHOP_REFRESH : int;
struct ShopAssetData;

ENUM(PRODUCT_STATE, AVAILABLE, TIME_LIMIT, LEVEL_LIMIT, COUNT_LIMIT)

struct ProductRules {
  static const std::string& HistoryKey(const ShopAssetData&);  // products of a group share one count
  static std::string PeriodID(SHOP_REFRESH, int64_t now);      // under which a purchase counts
  static KeyValueData CostAfter(const ShopAssetData&, int bought);
  // At a stall: `type` says what, `sub` the percent on what it is worth.
  static int StallPrice(const KeyValueData& goods, int worth);
  static bool IsForLevel(const ShopAssetData&, int level);  // in the shop of a place: "10~12,20"; "0": for everybody
  static PRODUCT_STATE StateOf(const ShopAssetData&, int level, int bought, int64_t now);
  static bool IsBefore(const ShopAssetData&, int64_t now), IsAfter(const ShopAssetData&, int64_t now);  // its window
};
