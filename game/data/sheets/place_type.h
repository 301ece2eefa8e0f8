// What kind of place a map is, and who may do what there.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

ENUM(PLACE_TYPE, NONE, WORLD, ISLAND, DUMMY_ISLAND, OPEN, OPEN_PVP, OPEN_BOSS, OPEN_BOSS_PVP, STORY, LOCK, SINGLE,
     PUBLIC, INSTANT, TIME, TIME_PVP, PVP, PVP_TEST, GUILD, GUILD_STORY, GUILD_BOSS, GUILD_PVP, GUILD_WAR, TEST)
ENUM(PERMISSION, OWN = 1, MEMBER = 2, INVITE = 4, GUEST = 8)  // a lower value means more rights
