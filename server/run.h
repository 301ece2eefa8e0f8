// Runs: maps that one player, or in a public one a few together, have for themselves, with a goal and an end.
#pragma once
#include "server/requests/request.h"

enum class PLACE_TYPE : int;

namespace server {

// STORY by region and step; LOCK by its map, or none: the first that isn't won; INSTANT by its category; PUBLIC by its
// map, together with whoever is in `there`.
void StartRun(Request&, PLACE_TYPE, const std::string& target, int step, Place* there = nullptr);
void EndRun(World&, Changes&, bool isCleared);  // the player stays until they leave; nothing outside of a run
void EndRunWithLastFoe(World&, Changes&);       // where no chest waits behind it
void LeaveRun(Player&, Answer&);                // whatever leads out of it
bool IsRun(const Place&);
bool HasFoes(const Place&);  // somebody still guards it

}
