/*
 * Gives each hook a default that does nothing or returns an empty lease, so callers needn't test
 * for null.
 */
#include "game/character/needs.h"

#include "game/character/actors/character.h"
#include "lib/ui/mui_item.h"

constinit void (*CharacterNeeds::showFallDown)() = [] {};
constinit Lease<MUIItem> (*CharacterNeeds::showProfile)(const Lease<Character>&) = [](auto&) {
  return Lease<MUIItem>();
};
constinit Lease<Character> (*CharacterNeeds::foeAskedFor)() = [] { return Lease<Character>(); };
