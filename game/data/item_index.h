// What the items' sheet says, by item.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct ItemIndex {
  static inline Dict<std::string, List<std::string>> ItemTagDic, ItemEffectStringDic;
  static inline Dict<std::string, Dict<std::string, int>> ItemSkillDic;
  static void Build();
};
