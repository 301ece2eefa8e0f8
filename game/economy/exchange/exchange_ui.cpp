/*
 * Ties the name of each exchange page to the function that opens it.
 */
#include "game/economy/exchange/exchange_ui.h"

#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/economy/exchange/exchange_sale_ui.h"

std::span<const ExchangeUI::Page> ExchangeUI::Pages() {
  // Static, because the returned span only points at the array.
  static constexpr Page all[] = {{"BUY", &Open<ExchangeBuyUI>},
                                 {"SELL", &Open<ExchangeSaleUI>},
                                 {"CALC", &Open<ExchangeCalculateUI>},
                                 {"HISTORY", &Open<ExchangeHistoryUI>}};
  return all;
}
