#include "game/character/needs.h"

#include "game/character/actors/character.h"
#include "lib/ui/mui_item.h"

constinit void (*CharacterNeeds::showLevelUp)(int) = [](auto) {};
constinit void (*CharacterNeeds::showFallDown)() = [] {};
constinit void (*CharacterNeeds::checkPower)() = [] {};
constinit void (*CharacterNeeds::showExplorationEnd)() = [] {};
constinit std::optional<Vec2> (*CharacterNeeds::stick)() = [] { return std::optional<Vec2>(); };
constinit Lease<MUIItem> (*CharacterNeeds::showProfile)(const Lease<Character>&) = [](auto&) {
  return Lease<MUIItem>();
};
