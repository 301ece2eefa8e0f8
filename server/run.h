// Runs: maps that one player has for themselves, with a goal and an end.
#pragma once
#include "server/requests/request.h"

namespace server {

void StartRun(Request&, PLACE_TYPE, const std::string& region, int step);
void EndRun(Request&, bool isCleared);  // the player stays until they leave; nothing outside of a run
void LeaveRun(Request&);                // whatever leads out of it
bool IsRun(const Place&);

}
