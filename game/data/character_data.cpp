/*
 * Sets a character's type; the other fields keep their defaults.
 */
#include "game/data/character_data.h"

CharacterData::CharacterData(SIMULATE_TYPE type) { this->type = type; }
