// Who fights by himself: with "Auto", as the copy in a duel, or while his player is away.
#pragma once

namespace server {

struct Fighter;
struct Place;
struct Player;
struct World;

void FightAlone(World&, Player&);                         // at each step: drinks, strikes somebody, or rests
void FallAlone(World&, Player&, const Fighter& striker);  // learns from it; goes on once risen, or ends
void EndFights(const World&, const Place&);               // it is decided: nobody there strikes on

}
