// Screens of other rooms on the head-up display. Whoever owns one enters it in his room's door.
#pragma once
#include "engine/base/hold.h"
#include "game/game.h"

namespace M {
class MUIItem;
}

struct ScreenNeeds {
  static Lease<MUIItem> (*makeChat)();  // its window, hidden
  static Lease<MUIItem> (*makeDuel)();  // the display of duels, hidden
  static void (*showQuests)();
};
