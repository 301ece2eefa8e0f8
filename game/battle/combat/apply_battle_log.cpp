#include "game/battle/combat/apply_battle_log.h"

void ApplyBattleLog::Show(const Character& target, LOG_TYPE type, int damage) {
  Show(target, type, std::to_string(damage));
}
void ApplyBattleLog::Show(const Character&, LOG_TYPE, const std::string&) {}
