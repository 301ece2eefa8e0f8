// Whoever deletes their account leaves everybody and everything.
#pragma once
#include "server/world.h"

namespace server {

void LeaveForGood(World&, Player&);  // who is no more afterwards, here and in the cloud

}
