// How a row of keys and values is shown: what kind of thing it speaks of, whether it is a gain, and whose icon it has.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"

ENUM(ITEM_INFO_TYPE, NONE, ADD_ITEM, PROPERTY, ITEM, ITEM_WITH_NAME, ABILITY, ABILITY_WITH_DATA, SKILL, USE_SKILL,
     STATE, DESCRIPTION, QUEST, MONSTER)
ENUM(VALUE_TYPE, NONE, PLUS, MINUS)

struct KeyValueAssetData;

struct InfoData {
  ITEM_INFO_TYPE itemInfoType = ITEM_INFO_TYPE::NONE;
  VALUE_TYPE valueType = VALUE_TYPE::NONE;
  std::string sub;  // empty: the row's own
};

struct InfoDataControl {
  static const InfoData* Get(const std::string& key);  // none: nothing is known of it
  static const InfoData *Get(const KeyValueData&), *Get(const KeyValueAssetData&);
  static std::string GetTitle(const KeyValueData&);
};
