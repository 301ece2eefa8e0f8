// What characters ask of rooms that build on them. Whoever owns one enters it when his control begins.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct CharacterNeeds {
  static void (*showGain)(int64_t exp);             // a line in the feed
  static void (*showMessage)(std::string text);     // the same, a sentence
  static void (*showLevelUp)(int level);            // the celebration
  static void (*showFallDown)();                    // my character has died
  static void (*checkPower)();                      // its stats have changed
  static void (*showExplorationEnd)();              // it died on a run
};
