// What kind of place a map is, and who may do what there.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

ENUM(PLACE_TYPE, NONE, WORLD, ISLAND, DUMMY_ISLAND, OPEN, OPEN_PVP, OPEN_BOSS, OPEN_BOSS_PVP, STORY, LOCK, SINGLE,
     PUBLIC, INSTANT, TIME, TIME_PVP, PVP, PVP_TEST, GUILD, GUILD_STORY, GUILD_BOSS, GUILD_PVP, GUILD_WAR, TEST)
ENUM(PERMISSION, OWN = 1, MEMBER = 2, INVITE = 4, GUEST = 8)  // a lower value means more rights

constexpr bool IsOpenLand(PLACE_TYPE type) {  // anybody may go there, to the channel of their choice
  return type >= PLACE_TYPE::OPEN && type <= PLACE_TYPE::OPEN_BOSS_PVP;
}
constexpr bool IsRun(PLACE_TYPE type) {  // a map that one player or a few have for themselves
  using enum PLACE_TYPE;
  return type == STORY || type == LOCK || type == INSTANT || type == GUILD_STORY || type == PUBLIC;
}
constexpr bool HasRankedBoss(PLACE_TYPE type) {  // who harms it most gains most
  using enum PLACE_TYPE;
  return type == OPEN_BOSS || type == OPEN_BOSS_PVP || type == GUILD_BOSS;
}
constexpr bool BossesSleepIn(PLACE_TYPE type) {  // among others: left alone until chosen. Elsewhere one comes for him
  return IsOpenLand(type) && !HasRankedBoss(type);
}
constexpr bool GuildsFightIn(PLACE_TYPE type) {  // whoever shares a guild stands together, all others strike each other
  using enum PLACE_TYPE;
  return type == OPEN_PVP || type == OPEN_BOSS_PVP || type == GUILD_WAR;
}
constexpr bool PlayersFightIn(PLACE_TYPE type) {
  using enum PLACE_TYPE;
  return GuildsFightIn(type) || type == TIME_PVP || type == PVP || type == PVP_TEST || type == GUILD_PVP;
}
