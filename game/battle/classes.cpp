#include "game/battle/classes.h"

#include "game/battle/hud/game_action_ui.h"
#include "game/battle/skills/skill_object.h"

void RegisterBattle() { Register<GameActionUI, SkillObject, ApplyShape>(); }
