// The crystal shop's goods: drawn anew each day, each sold once. The server draws them; they lie in ShopData.
#pragma once
#include "engine/base/call.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"

namespace M {
class JSONResponse;
}

struct MarketControl {
  using Reply = Callback<JSONResponse&>;
  static constexpr const char *ADD_ITEM = "ADD_ITEM", *EMPTY = "EMPTY", *DIMENSION = "DIMENSION",
                              *DIMENSION_SET = "DIMENSION_SET";  // single things; several at once
  static void RefreshProduct(const std::string& type, Reply), BuyProduct(const std::string& type, int index, Reply),
      BuyProductSet(const std::string& type, Reply);
  static KeyValueData ProductToRewardData(const KeyValueData& product) {
    return {ADD_ITEM, product.type, product.value};
  }
};
