// Who stands where by power, level and duels: made anew every ten minutes.
#pragma once
#include "server/changes.h"

namespace server {

void KeepRankings(World&);
void MakeRankings(World&);                // at once
void PublishRankings(World&);             // anew, after a start
void GiveStatesOfRank(World&, Changes&);  // those that the player's places earn, and no others

}
