/*
 * Turns each stall action into one named server request, passing the type and, for a single
 * purchase, the index; the answer goes to the caller's reply.
 */
#include "game/economy/places/market_control.h"

#include "lib/net/request.h"

void MarketControl::RefreshProduct(const std::string& type, Reply reply) { Ask("Market.Refresh", type)->Send(reply); }
void MarketControl::BuyProduct(const std::string& type, int index, Reply reply) {
  Ask("Market.Buy", type, index)->Send(reply);
}
void MarketControl::BuyProductSet(const std::string& type, Reply reply) { Ask("Market.BuySet", type)->Send(reply); }
