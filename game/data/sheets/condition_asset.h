// What a quest, mission, mail or map asks for.
#pragma once
#include "game/game.h"
#include "lib/assets/condition.h"

struct ConditionAssetData {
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
