// Whoever leaves their hero to the server goes on fighting where they stood, for a part of the day.
#pragma once
#include "server/requests/request.h"

namespace server {

void WantAssist(Request&, float leastHealth);  // once the connection ends; refuses when today's time is used
bool BeginAssist(World&, Player&);             // false: the player hasn't asked for it
void WatchAssist(World&, Player&);             // at each step: has it ended?
void EndAssist(World&, Player&);               // the hero leaves the place; nothing without one
void TellAssist(Player&);                      // once, what they had when it began

}
