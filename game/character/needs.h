// What characters ask of rooms that build on them. Whoever owns one enters it when his control begins.
#pragma once
#include <optional>

#include "engine/base/hold.h"
#include "game/game.h"

namespace M {
class MUIItem;
}
struct Character;

struct CharacterNeeds {
  static std::optional<Vec2> (*stick)();  // where the player's thumb leads, at most 1 long; none: nowhere
  static Lease<MUIItem> (*showProfile)(const Lease<Character>&);  // of who is selected
  static void (*showLevelUp)(int level);                          // the celebration
  static void (*showFallDown)();                                  // my character has died
  static void (*showExplorationEnd)();                            // it died on a run
  static void (*checkPower)();                                    // its stats have changed
};
