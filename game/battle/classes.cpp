#include "game/battle/classes.h"

#include "game/battle/combat/battle_control.h"
#include "game/battle/hud/game_action_ui.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_object.h"
#include "game/character/needs.h"
#include "game/world/needs.h"
#include "lib/core/invoke_control.h"

void RegisterBattle() {
  Register<GameActionUI, SkillObject, ApplyShape>();
  BattleControl::RegisterRecords();
  InvokeControl::Collections.push_back([] { InvokeControl::Regist<SkillControl>(); });
  CharacterNeeds::checkPower = &BattleControl::CheckBattlePower;
  WorldNeeds::checkPower = [](bool isOn) { BattleControl::IsCheckPower = isOn; };
  WorldNeeds::totalPower = [] { return int64_t{BattleControl::TotalPower}; };
}
