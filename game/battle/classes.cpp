/*
 * Makes the battle's components known to the engine and plugs battle functions into the hooks of
 * more general code. RegisterBattle does it all in one go: types first, then the classes that
 * register themselves, then the callbacks through which records, presentation and characters reach
 * the battle's displays.
 */
#include "game/battle/classes.h"

#include "game/battle/combat/apply_battle_log.h"
#include "game/battle/combat/apply_signs.h"
#include "game/battle/combat/apply_value_ui.h"
#include "game/battle/combat/attack_control.h"
#include "game/battle/combat/battle_control.h"
#include "game/battle/combat/dead_popup.h"
#include "game/battle/combat/drop_item.h"
#include "game/battle/combat/fall_down_ui.h"
#include "game/battle/combat/target_popup.h"
#include "game/battle/duel/pvp_result_ui.h"
#include "game/battle/duel/pvp_ui.h"
#include "game/battle/skills/character_skill_popup.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_equip_ui.h"
#include "game/battle/skills/skill_object.h"
#include "game/battle/skills/skill_popups.h"
#include "game/character/needs.h"
#include "lib/core/invoke_control.h"
#include "lib/net/records/record_player.h"
#include "lib/presentation/needs.h"

void RegisterBattle() {
  Register<TargetPopup, TargetCell, SkillObject, ApplyShape>();
  Register<SkillEquipUI, SkillCell, SkillMaterialCell, SkillAbilityCell>();
  Register<SkillInfoPopup, SkillInfoPageItemUI, CharacterSkillInfoUI, UserSkillPopupUI, UserSkillItemUI>();
  Register<SkillPointUI>();
  Register<CharacterSkillPopupUI, CharacterSkillHeaderUI, SkillLevelItemUI>();
  Register<ApplyBattleLog, ApplyValueUI, DropItem, FallDownUI, DeadPopup, DeadCell>();
  Register<ApplyStateLogUI, ChangeStateLogUI, ApplySkillUI, ApplySkillBillboard, ApplyBattleLogUI, TurnChangeUI>();
  Register<PVPResultUI, PvpLogUI, PvpLogCell>();
  SkillUI::Register();
  PvpUI::Register();
  BattleControl::RegisterRecords();
  // Only queued here: SkillControl is registered when the collection is run. A second call of
  // RegisterBattle would queue it twice.
  InvokeControl::Collections.push_back([] { InvokeControl::Regist<SkillControl>(); });
  // A wrapper is needed because the hook hands over an int, while ApplyValueUI::Show takes a
  // float.
  PresentationNeeds::showValue = [](int value, Vec3 place) { ApplyValueUI::Show(static_cast<float>(value), place); };
  constexpr float lastBlowIsSeen = 0.8f;
  // Both records ignore their arguments; the name alone decides whether the result opens as won or
  // lost.
  CommandRecordPlayer::Register("PVP_W", [](auto&, auto&) { PVPResultUI::Open(true); }, lastBlowIsSeen);
  CommandRecordPlayer::Register("PVP_L", [](auto&, auto&) { PVPResultUI::Open(false); }, lastBlowIsSeen);
  CharacterNeeds::showFallDown = &FallDownUI::Create;
}
