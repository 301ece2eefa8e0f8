/*
 * Gives the hooks defaults that do nothing, so callers needn't check for null; step 200 makes
 * AreLessonsOver true.
 */
#include "game/world/needs.h"

#include "lib/ui/mui_item.h"

constinit int (*WorldNeeds::tutorialStep)() = [] { return 200; };
constinit Lease<MUIItem> (*WorldNeeds::pickItem)(const List<std::string>&, bool, Callback<>) = [](auto&, bool, auto) {
  return Lease<MUIItem>();
};
constinit void (*WorldNeeds::showRewards)(const List<KeyValueData>&) = [](auto&) {};
constinit void (*WorldNeeds::showGuildQuest)(const SpotData&) = [](auto&) {};
