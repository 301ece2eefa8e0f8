// What characters ask of rooms that build on them. Whoever owns one enters it when his control begins.
#pragma once
#include "game/game.h"

struct CharacterNeeds {
  static void (*showLevelUp)(int level);  // the celebration
  static void (*showFallDown)();          // my character has died
  static void (*showExplorationEnd)();    // it died on a run
  static void (*checkPower)();            // its stats have changed
};
