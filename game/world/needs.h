// What the world asks of rooms that build on it: screens that its services may not know, and how far the player is.
// Whoever owns one enters it in his room's door.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"

namespace M {
class MUIItem;
}
struct SpotData;

struct WorldNeeds {
  static int (*tutorialStep)();  // 200 and more: everything is open
  static bool AreLessonsOver() { return tutorialStep() >= 100; }
  // A list of the items with one of these tags. None: there is no such list; `onBack`: nothing was picked.
  static Lease<MUIItem> (*pickItem)(const List<std::string>& tags, bool isForRun, Callback<> onBack);
  static void (*showRewards)(const List<KeyValueData>&);
  static void (*showGuildQuest)(const SpotData&);
};
