// Beds on a player's island: each takes a seed and bears what that grows into. An island ends with its last guest, so
// what grows there is kept with its owner.
#pragma once
#include "server/requests/request.h"

namespace server {

void ShowGarden(const World&, Place& island);  // as it is by now, when the island opens
void Sow(Request&, const std::string& bed, const std::string& seed);
void ClearBed(Request&, const std::string& bed);  // after the harvest

}
