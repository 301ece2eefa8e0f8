/*
 * Makes the hero's components known through Register, then adds two entrances: MyCharacterPopupUI
 * registers its own scene, and the CHARACTER_CUSTOM mode gets CharacterCustomizingUI::Open.
 */
#include "game/hero/classes.h"

#include "game/hero/character_customizing_ui.h"
#include "game/hero/character_lvup_popup.h"
#include "game/hero/character_popups.h"
#include "game/hero/character_potion_ui.h"
#include "game/hero/character_stat_ui.h"
#include "game/hero/monster_info_popup.h"

void RegisterHero() {
  Register<CharacterStatUI, CharacterStatBlock, StatResultBox, StatResetUI, CharacterPotionUI, PotionSlotCell,
           PotionAbilityCell>();
  Register<MyCharacterPopupUI, CharacterPopupUI, EquipedItemSlot, MonsterInfoPopupUI>();
  Register<CharacterLvupPopup, LevelUpUI, CharacterCustomizingUI, LookFace>();
  MyCharacterPopupUI::RegisterScene();
  SubSceneControl::Register(SCENE_MODE::CHARACTER_CUSTOM, &CharacterCustomizingUI::Open);
}
