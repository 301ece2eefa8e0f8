// What fights ask of rooms that build on them. Whoever owns one enters it in his room's door.
#pragma once
#include "game/game.h"

struct BattleNeeds {
  // None: there is no such list yet, and no button for it.
  static bool (*isWatched)(const std::string& userID);       // on my watch list
  static bool (*isEnemyGuild)(const std::string& guildKey);  // at war with mine
};
