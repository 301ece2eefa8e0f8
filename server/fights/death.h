// A player falls, and rises again.
#pragma once
#include "server/fights/fighter.h"

namespace server {

struct Answer;
struct Player;
struct World;

void Fall(World&, Player&, const Fighter& striker);
void Rise(World&, Player&);                                  // at the start of the place
void Wake(Player&, const World&, Answer* toldIn = nullptr);  // alive, wherever they are led to

}
