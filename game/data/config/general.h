// Numbers and texts by name, and what a client is told about itself.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

namespace ConfigManager {

extern Dict<std::string, int> INT_MAP;
extern Dict<std::string, int64_t> LONG_MAP;

// The client's own.
extern Dict<std::string, int> CLIENT_INT_MAP;
extern Dict<std::string, std::string> STRING_DIC;
extern List<std::string> TIP_LIST, LANGUAGE;
extern float DISCONNECT_IDLE_TIME;
extern Dict<std::string, float> SERVER_CCU;

int Number(std::string_view name, int without = 0);  // of either map; `without` where it isn't set

}
