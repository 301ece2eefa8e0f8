// A duel: one player against a copy of another, who may be away or elsewhere. Nothing that happens there lasts.
#pragma once
#include "server/players/player.h"

namespace server {

struct Answer;
struct World;

struct Duel {
  Player copy;               // fights by itself
  std::string challenger;    // whose place this is
  std::string from = {};     // the place where they stood
  int64_t start = 0;         // 0: the challenger has just come
  int health = 0, mana = 0;  // that the challenger came with
  bool isOver = false;
};

// A new arena with the opponent's copy in it, or that in which the player stands. Refuses who has no opponent.
Place& OpenArena(World&, const Player& challenger, const std::string& opponent);
void Decide(World&, Place&, const Fighter& loser);
void CloseArena(World&, Player& challenger, Place& left, Answer* toldIn = nullptr);

}
