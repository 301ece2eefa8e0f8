// What companions and collections give for good is told on the banner.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"

void AnnounceGain(const std::string& titleKey, const KeyValueData& effect);  // once the banner is started
