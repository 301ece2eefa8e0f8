// The display of a duel: how both fare, how long it lasts, my skills. In an arena it takes the place of the usual one.
#pragma once
#include "engine/ui/draw.h"
#include "game/battle/hud/active_skill_ui.h"
#include "game/data/sheets/asset_common.h"
#include "game/ui/hud/my_character_profile_ui.h"

struct Mino;

struct GamePVPMenuUI : MUIItem {
  Ref<MyCharacterProfileUI> myCharacterProfileUI, otherCharacterProfileUI;
  Ref<M::Text> tf_myName, tf_otherName, tf_time;
  Ref<Object> readyGO, goGO;  // off: nothing counts down
  Ref<ActiveSkillUI> activeSkillUI;
  Lease<Mino> targetCharacter;  // none: not here yet

  static Lease<GamePVPMenuUI> Create();  // hidden until there is a duel
  void SetData(), SecondChangeHandler();
  void Activated() override, Deactivated() override, Dispose() override;
  FIELDS(GamePVPMenuUI, MUIItem, myCharacterProfileUI, otherCharacterProfileUI, tf_myName, tf_otherName, tf_time,
         readyGO, goGO, activeSkillUI)

 private:
  void PlaceTypeChangeHandler(const PLACE_TYPE&), Init();
  Task<> FindOpponent(Cancel);
  Cancel searching;
};
