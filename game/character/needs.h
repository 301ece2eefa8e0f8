// What characters ask of rooms that build on them. Whoever owns one enters it when his control begins.
#pragma once
#include "engine/base/hold.h"
#include "game/game.h"

namespace M {
class MUIItem;
}
struct Character;

struct CharacterNeeds {
  static Lease<MUIItem> (*showProfile)(const Lease<Character>&);  // of who is selected
  static void (*showFallDown)();                                  // my character has died
  static Lease<Character> (*foeAskedFor)();                       // whom a quest wants next in this place
};
