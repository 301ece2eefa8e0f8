// Rules of side quests and the first steps.
#pragma once
#include "game/game.h"
#include "lib/assets/condition.h"

namespace ConfigManager {

extern int TUTORIAL_STEP;
extern MFormulaValue SIDE_QUEST_RESET_GOLD;
extern List<Dict<std::string, int>> SIDE_QUEST_REWARD;

}
