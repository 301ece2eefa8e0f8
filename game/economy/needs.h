// What shops and draws ask of the rooms that build on them. While one is empty, its button is hidden.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

struct EconomyNeeds {
  static void (*announceNewCompanions)(bool arePets, const M::List<std::string>& drawn);  // what their owner gains for good; shown after the draw
  static void (*showAvatarOdds)(const std::string& odds), (*showPetOdds)(const std::string& odds);
};
