// Begins the game's own controls once the player is in, and leads into the first place.
#pragma once
#include "engine/base/task.h"
#include "game/game.h"

struct InitControl {
  static bool IsInited();
  static void Init(), Dispose();
};

Task<> EnterWorld();  // waits for the player's models
