// The one place that knows every control, in the order in which they begin.
#pragma once
#include "game/game.h"
#include "lib/app/control_manager.h"

List<ControlType> CoreControls();   // once the cloud is reached
List<ControlType> StartControls();  // with the title screen
List<ControlType> GameControls();   // once the player is in
