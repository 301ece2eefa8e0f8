// Which skills a character can use, and when they are ready.
#pragma once
#include "game/data/mino_data.h"

class SkillControl {
 public:
  static void BuildUserSkill(MinoData&);  // from the set of buttons in use; who was there keeps its cooldown
  static void ResetActiveTime(const std::string& skillKey);  // of mine: it cools again
};
