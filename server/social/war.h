// The guilds' weekly war: they bid for a battle, the two strongest bidders meet in it, and whose statue falls has lost.
#pragma once
#include "server/world.h"

namespace server {

void Bid(World&, Changes&, const std::string& week, const std::string& battle);  // refuses
void Withdraw(World&, Changes&, const std::string& week, const std::string& battle);
Place& WarPlace(World&, const Player&, const std::string& battle);  // refuses whoever may not fight there now
void EndWar(World&, Place&, const std::string& loser);              // a guild; empty: time is over
void ForgetBid(World&, Guild&);                                     // it is no longer there
void PublishBids(World&);                                           // anew, after a start

}
