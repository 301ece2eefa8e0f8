// Colours by the names that the sheets give them.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

namespace ConfigManager {

extern Dict<std::string, std::string> COLOR_HEX_DIC;
extern Dict<std::string, Color> COLOR_DIC;
extern Dict<std::string, List<Color>> CUSTOM_COLOR_DIC;  // by what they are for; the sheets name none

}

Color ColorNamed(const std::string& name, const Color& otherwise = {});
