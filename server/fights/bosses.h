// Bosses and statues of guilds: everybody there sees who has done most to them.
#pragma once
#include "server/fights/fighter.h"

namespace server {

struct World;

void CountHarm(World&, Place&, const Fighter& striker, int harm);  // nothing elsewhere
void RewardForBoss(World&, Place&, const std::string& last, int64_t backAt);

}
