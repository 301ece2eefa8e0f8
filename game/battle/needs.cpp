/*
 * Defines both hooks as null, before any dynamic initialisation runs.
 */
#include "game/battle/needs.h"

constinit bool (*BattleNeeds::isWatched)(const std::string&) = nullptr;
constinit bool (*BattleNeeds::isEnemyGuild)(const std::string&) = nullptr;
