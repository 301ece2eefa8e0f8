// A stall: a merchant's goods for gold, or what a dealer takes. Others deal there, too.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"

namespace M {
class JSONResponse;
}
class InventoryItemCell;
class SpotObject;

enum class MARKET_TYPE { MARKET_BUY, MARKET_SELL };  // the market buys: I hand things over; it sells: I pay

class MarketItemUI : public MUIItem {
 public:
  enum STATE { LESS, ENOUGH } state = LESS;
  using Handler = Callback<int>;
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_title, tf_percent, tf_price, tf_need;
  Ref<Object> infoGO, emptyGO, needGO;
  Ref<Image> button;  // turns to linen while I lack gold or things
  void SetData(MARKET_TYPE, const KeyValueData&, int index, Handler onTrade), Refresh(), OnClickTrade();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(MarketItemUI, MUIItem, itemCell, tf_title, tf_percent, tf_price, tf_need, infoGO, emptyGO, needGO, button)
  METHODS(MarketItemUI, OnClickTrade)

 private:
  MARKET_TYPE type = MARKET_TYPE::MARKET_SELL;
  KeyValueData goods;
  int index = 0, price = 0;
  Handler clicked;
};

class MarketEventUI : public MUIItem {
 public:
  Ref<Object> container, buyGO, sellGO;
  void SetData(SpotObject&), Refresh(), OnClickTrade(int index), OnClickClose();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void OnRecycle() override;
  FIELDS(MarketEventUI, MUIItem, container, buyGO, sellGO)
  METHODS(MarketEventUI, OnClickClose)

 private:
  void OnAnswer(JSONResponse&);
  Lease<SpotObject> spot;
  KeyValueData traded;  // while the answer is awaited
  MARKET_TYPE type = MARKET_TYPE::MARKET_SELL;
};
