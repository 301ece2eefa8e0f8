// What rows of several sheets are made of.
#pragma once
#include "game/game.h"
#include "lib/assets/condition.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

ENUM(GRADE, COMMON, RARE, SPECIAL, UNIQUE, LEGEND, MYTHIC)
ENUM(PLACE_TYPE, NONE, WORLD, ISLAND, DUMMY_ISLAND, OPEN, OPEN_PVP, OPEN_BOSS, OPEN_BOSS_PVP, STORY, LOCK, SINGLE,
     PUBLIC, INSTANT, TIME, TIME_PVP, PVP, PVP_TEST, GUILD, GUILD_STORY, GUILD_BOSS, GUILD_PVP, GUILD_WAR, TEST)
ENUM(PERMISSION, OWN = 1, MEMBER = 2, INVITE = 4, GUEST = 8)  // a lower value means more rights

struct ConditionAssetData {  // of a quest, mission, mail or map
  enum TYPE : int { MUST, ANY } type = MUST;
  std::string key, sub;  // what is tested, and a qualifier such as an item
  MCondition condition;
  NAMES(TYPE, MUST, ANY)
  FIELDS(ConditionAssetData, type, key, sub, condition)
};
struct EventConditionAssetData {
  List<ConditionAssetData> conditionList;
  List<std::string> invalidList;  // keys that make the set fail
  FIELDS(EventConditionAssetData, conditionList, invalidList)
};
struct KeyValueAssetData {  // `value` holds the number as text
  std::string type, sub, value;
  FIELDS(KeyValueAssetData, type, sub, value)
};
