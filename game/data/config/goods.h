// Rules of the bag, the forge and the shops.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

namespace ConfigManager {

extern int INVEN_SLOT_MAX, INVEN_SLOT_PLUS;
extern List<std::string> EQUIP_TYPE;
extern Dict<std::string, int> REINFORCE_GOLD, ENCHANT_GOLD;
extern Dict<std::string, std::string> ENCHANT_TYPE;
extern float TRADE_CHARGE, MILEAGE_RATE;
extern int SUMMON_TOP;

}
