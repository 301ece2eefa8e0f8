// A thing and its number, as rows of events name them.
#pragma once
#include "engine/base/type.h"
#include "game/game.h"

struct KeyValueAssetData {  // `value` holds the number as text
  std::string type, sub, value;
  FIELDS(KeyValueAssetData, type, sub, value)
};
