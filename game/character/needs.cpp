#include "game/character/needs.h"

constinit void (*CharacterNeeds::showGain)(int64_t) = [](auto) {};
constinit void (*CharacterNeeds::showMessage)(std::string) = [](auto) {};
constinit void (*CharacterNeeds::showLevelUp)(int) = [](auto) {};
constinit void (*CharacterNeeds::showFallDown)() = [] {};
constinit void (*CharacterNeeds::checkPower)() = [] {};
constinit void (*CharacterNeeds::showExplorationEnd)() = [] {};
