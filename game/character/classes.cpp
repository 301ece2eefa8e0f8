/*
 * Makes the character classes known to the rest of the program in one call. Components are
 * registered by type at once, together with the records and the function that makes movers. The
 * controls and actors that can be invoked by name are only queued, as a function in
 * InvokeControl::Collections.
 */
#include "game/character/classes.h"

#include "game/character/actors/bodies.h"
#include "game/character/actors/character_ui.h"
#include "game/character/actors/greeters.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/movers.h"
#include "game/character/control/pd_control.h"
#include "game/character/records.h"
#include "game/character/states/stat_lines.h"
#include "game/character/states/state_icons.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/effects/effect_value.h"
#include "lib/core/invoke_control.h"

void RegisterCharacters() {
  Register<Character, Mino, MinoPresentation, MinoTester, MinoBody, Custom, PetBody, Greeters>();
  Register<CharacterUI, MinoUI, CharacterSignboard, CastGauge, HPGauge>();
  Register<CharacterAbilityItemUI, CharacterAbilityContainerUI, CharacterAbillityUI, CharacterBattleAbilityUI>();
  Register<CharacterStatePopupUI, StateListItemUI, CharacterBattleStatusUI, BuffPopup, BuffCell>();
  RegisterCharacterRecords();
  CharacterData::makeMover = &MakeMover;
  // Nothing in this function runs here; it is stored and does its registering when the collections
  // are run.
  InvokeControl::Collections.push_back([] {
    InvokeControl::Regist<MinoControl>();
    InvokeControl::Regist<EffectValueControl>();
    InvokeControl::Regist<PDControl>();
    // Scenes move whoever stands in them; nobody does from outside.
    const auto moves = {std::string_view("Stop"), std::string_view("LookAt"), std::string_view("Warp"),
                        std::string_view("WarpWithSync")};
    // The same list goes to each of the three actor classes, since Mino and MinoPresentation
    // inherit from Character and are registered on their own.
    InvokeControl::Regist<Character>(0, moves);
    InvokeControl::Regist<Mino>(0, moves);
    InvokeControl::Regist<MinoPresentation>(0, moves);
  });
}
