/*
 * Remembers when a finger was last on the screen and restarts the application once that is too
 * long ago. Being activated counts as a touch, so the wait never begins in the past.
 */
#include "game/start/click_checker.h"

#include "engine/app/app.h"
#include "engine/ui/input.h"
#include "game/data/config/general.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "lib/app/application_manager.h"

void ClickChecker::Activated() { _lastClickTime = Time::Real(); }

void ClickChecker::EachFrame() {
  if (!Input::Fingers().empty()) _lastClickTime = Time::Real();
  const float limit = ConfigManager::DISCONNECT_IDLE_TIME;  // 0: the configuration was not read
  const auto& me = DataControl::MyMinoData;
  const bool mayEnd = limit > 0 && ApplicationManager::state.Current() == APPLICATION_STATE::DONE && me && me->IsSet();
  // A character that plays by itself is exempt, however long the screen goes untouched.
  if (mayEnd && !me->characterData->auto_ && Time::Real() - _lastClickTime >= limit) ApplicationManager::Restart();
}
