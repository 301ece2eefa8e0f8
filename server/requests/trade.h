// What players sell each other. Everybody reads it in the cloud's database, which forgets all with its process: the
// sellers keep it here.
#pragma once
#include "server/world.h"

namespace server {

void PublishTrades(World&);                 // anew, after a start
void ExpireTrades(World&);                  // each minute: a timer each would fill the memory
void LeaveExchange(World&, const Player&);  // for good, with what they sell
void TradeLikeANeighbour(World&, Player&);  // keeps something on sale, and buys what is cheap: nobody trades alone
void Offer(World&, Player&, const std::string& key, int count, float each);  // anew when the last one's time is over

}
