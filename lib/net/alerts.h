// What the player reads when the server can't be reached or refuses: each of these ends in a fresh start.
#pragma once
#include "engine/base/value.h"

namespace M {

void AlertAndRestart(const std::string& title, const std::string& text);
void AlertDisconnected();

}
