// What I may buy and at what price, and the one way to buy it. The server decides; my record of purchases is ShopData.
#pragma once
#include "engine/base/call.h"
#include "game/economy/shop/product_rules.h"

namespace M {
class JSONResponse;
}

ENUM(SHOP_TYPE, GACHA, PREMIUM, PRODUCT, RECHARGE, STEPUP)

class ShopControl {
 public:
  using Reply = Callback<JSONResponse&>;                             // before the shop says what came of it
  static constexpr const char *PURCHASE = "PURCHASE", *ADS = "ADS";  // paid with money; by watching a video
  static SHOP_TYPE CurrentShopType;                                  // chosen in the side menu
  static std::string LastBuyShopKey;

  static int GetLimitCount(const std::string& product), GetBuyCount(const std::string& product);  // in this period
  static KeyValueData GetCost(const std::string& product);
  static bool CheckCost(const std::string& product);
  static bool IsPrevComplete(const ShopAssetData&);
  static PRODUCT_STATE GetProductState(const ShopAssetData&);
  static bool IsDisplay(const ShopAssetData&);

  // True: it is on its way, no question was asked. What can't be bought says why.
  static bool CheckCostAndBuy(const ShopAssetData&, bool withRewardUI, Reply = {});
  static bool Buy(const std::string& product, bool withRewardUI, Reply = {});
  static bool BuyWithAdditionalCash(const std::string& product, bool withRewardUI, Reply = {});
  static bool BuyAgain(Reply = {});
  static void BuyInternal(const std::string& product, bool withRewardUI, Reply = {});
  static void BuyInternalDone(const ShopAssetData&, bool withRewardUI);
};
