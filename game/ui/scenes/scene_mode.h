// What the place scenes can show: the world itself, in a base mode, or a full screen over it.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

ENUM(SCENE_MODE, NONE = 0, ANIMATION = 1, PLAYABLE = 2, HIDE_ALL = 3, NULL_ = 9, CHARACTER_CUSTOM = 10, NICKNAME = 11,
     GUILD_NAME = 12, ISLAND = 20, OTHER_ISLAND = 21, OPEN = 22, PVP = 23, GUILD_FIRST = 30, GUILD = 31, SKILL = 34,
     MAP = 38, EXPLORATION = 100, EXPLORATION_END = 102, RECORD_PLAY = 200, SUB_MENU = 201, SPOT_EVENT = 202,
     MONSTER_CORE = 203, CHARACTER = 204, INVENTORY = 205, QUEST = 210, ILLUSTRATION = 220, MISSION = 230, EVENT = 240,
     TIME_PACK = 250, FRIENDS = 260, MESSAGE = 270, MAIN_QUEST = 280, AVATAR = 290, DUNGEON = 300, ACHIEVE = 310,
     RANK = 320, SHOP = 400, TRADE = 410, ARTIFACT = 420, PASS = 430, CRAFT = 440, MAIL = 450, COLLECTION = 460,
     PVP_UI = 470, GUILD_WAR = 480, PET = 490, GACHA = 1000, SETTING = 1100, SLEEP = 1200)

// Else one sees how the display goes.
constexpr bool CoversWorld(SCENE_MODE mode) { return mode != SCENE_MODE::SPOT_EVENT && mode != SCENE_MODE::HIDE_ALL; }
