// The display of a duel: how both fare, how long it lasts, my skills. In an arena it takes the place of the usual one.
#pragma once
#include "engine/app/object.h"
#include "engine/base/hold.h"
#include "engine/base/task.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/presentation/motion_gauge.h"

enum class PLACE_TYPE : int;
struct ActiveSkillUI;
struct Mino;
struct MyCharacterProfileUI;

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
