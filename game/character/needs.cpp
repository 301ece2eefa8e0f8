#include "game/character/needs.h"

constinit void (*CharacterNeeds::showLevelUp)(int) = [](auto) {};
constinit void (*CharacterNeeds::showFallDown)() = [] {};
constinit void (*CharacterNeeds::checkPower)() = [] {};
constinit void (*CharacterNeeds::showExplorationEnd)() = [] {};
