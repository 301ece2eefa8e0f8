/*
 * Registers the display's component types, the sleep screen as a scene mode, and the main menu for
 * calls by name.
 */
#include "game/display/classes.h"

#include "game/display/exp_gauge_ui.h"
#include "game/display/fight_view.h"
#include "game/display/game_pvp_menu_ui.h"
#include "game/display/indicators/other_indicator_ui.h"
#include "game/display/joystick_ui.h"
#include "game/display/main_menu_control.h"
#include "game/display/sleep_ui.h"
#include "game/display/warning_ui.h"
#include "lib/core/invoke_control.h"

void RegisterDisplay() {
  Register<GameMenuUI, GameActionUI, ActiveSkillUI, SkillButtonUI, SkillApplyButtonUI, MyCharacterProfileUI, JoystickUI,
           FightView>();
  Register<IndicatorUI, OtherIndicatorUI, EXPGaugeUI, WarningUI, GamePVPMenuUI, SleepUI, MainMenuControl>();
  SubSceneControl::Register(SCENE_MODE::SLEEP, &SleepUI::Open);
  // Only stores a function: MainMenuControl is registered when the collection is run, not during
  // this call.
  InvokeControl::Collections.push_back([] { InvokeControl::Regist<MainMenuControl>(); });
}
