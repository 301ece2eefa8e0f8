// The numbers that rise over whoever is hit or healed.
#pragma once
#include "game/character/actors/character.h"

class ApplyBattleLog {
 public:
  enum class LOG_TYPE { NORMAL, DAMAGE, HEAL, CRITICAL, MISS, BLOCK };
  static void Show(const Character& target, LOG_TYPE, int damage);
  static void Show(const Character& target, LOG_TYPE, const std::string& text);
};
