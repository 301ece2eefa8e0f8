// Rules of a hero's stats, steps, fights and fall.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct EffectValueData;

namespace ConfigManager {

using Effects = List<EffectValueData>;

extern List<std::string> SYSTEM_EFFECT_VALUE;  // MOVE:ORI:4: what everybody has
extern int STAT_STR_MAX, STAT_CON_MAX, STAT_INT_MAX;
extern Effects STAT_STR, STAT_CON, STAT_INT;  // what a point gives
extern int STAT_GRADE, STAT_RESET_GRADE, SKILL_BUTTON;
extern Dict<std::string, Effects> EFFECT;  // what can be bought for good
extern Dict<std::string, List<int>> EFFECT_COST;
extern Dict<std::string, float> EFFECT_VALUE_MAX;
extern List<std::string> EFFECT_CONST;
extern std::string ATTACK_P_FORMULA, ATTACK_M_FORMULA, ARMOR_FORMULA;
extern List<std::string> HP_HIDE;
extern int PVP_LOG_COUNT;

extern float MOVE_SYNC;  // how far ahead the stick aims, in seconds of walking
extern int64_t MOVE_SYNC_MIN_TIME, MOVE_SYNC_TIME;
extern float MOVE_SYNC_DISTANCE;

extern int REVIVAL_DIRECT_FREE;
extern float REVIVAL_HP;
extern int DEAD_RECORD;
extern float DEAD_PENALTY;
extern Dict<std::string, List<float>> DEAD_RESTORE;  // by currency: its cost, the share of lost experience

}
