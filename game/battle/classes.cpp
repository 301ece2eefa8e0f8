#include "game/battle/classes.h"

#include "game/battle/combat/apply_battle_log.h"
#include "game/battle/combat/apply_signs.h"
#include "game/battle/combat/apply_value_ui.h"
#include "game/battle/combat/attack_control.h"
#include "game/battle/combat/battle_control.h"
#include "game/battle/combat/dead_popup.h"
#include "game/battle/combat/drop_item.h"
#include "game/battle/combat/fall_down_ui.h"
#include "game/battle/hud/active_skill_ui.h"
#include "game/battle/hud/game_action_ui.h"
#include "game/battle/hud/target_popup.h"
#include "game/battle/skills/character_skill_popup.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_equip_ui.h"
#include "game/battle/skills/skill_object.h"
#include "game/battle/skills/skill_popups.h"
#include "game/character/needs.h"
#include "game/ui/hud/main_menu_control.h"
#include "game/world/needs.h"
#include "lib/core/invoke_control.h"
#include "lib/presentation/needs.h"

void RegisterBattle() {
  Register<GameActionUI, ActiveSkillUI, SkillButtonUI, TargetPopup, TargetCell, SkillObject, ApplyShape>();
  Register<SkillEquipUI, SkillCell, SkillMaterialCell, SkillAbilityCell>();
  Register<SkillInfoPopup, SkillInfoPageItemUI, CharacterSkillInfoUI, UserSkillPopupUI, UserSkillItemUI>();
  Register<SkillApplyButtonUI, SkillPointUI>();
  Register<CharacterSkillPopupUI, CharacterSkillHeaderUI, SkillLevelItemUI>();
  Register<ApplyBattleLog, ApplyValueUI, DropItem, FallDownUI, DeadPopup, DeadCell>();
  Register<ApplyStateLogUI, ChangeStateLogUI, ApplySkillUI, ApplySkillBillboard, ApplyBattleLogUI, TurnChangeUI>();
  SkillUI::Register();
  BattleControl::RegisterRecords();
  InvokeControl::Collections.push_back([] { InvokeControl::Regist<SkillControl>(); });
  PresentationNeeds::showValue = [](int value, Vec3 place) { ApplyValueUI::Show(static_cast<float>(value), place); };
  CharacterNeeds::checkPower = &BattleControl::CheckBattlePower;
  CharacterNeeds::showFallDown = &FallDownUI::Create;
  WorldNeeds::showUserSkills = &SkillControl::ShowUserSkillPopup;
  WorldNeeds::checkPower = [](bool isOn) { BattleControl::IsCheckPower = isOn; };
  WorldNeeds::stopAutoBattle = [] {
    if (auto& hud = MainMenuControl::gameMenuUI) hud->gameActionUI->SetAuto(false);
  };
  WorldNeeds::totalPower = [] { return int64_t{BattleControl::TotalPower}; };
}
