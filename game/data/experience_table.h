// Which level an experience makes.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct ExperienceTable {
  static inline List<int64_t> EXP_ARRAY;  // by level
  static void Build();
  static int GetLevel(int64_t exp);  // past the table's end: 0
  static int64_t GetStartLevelExp(int64_t exp), GetNextLevelExp(int64_t exp);
};
