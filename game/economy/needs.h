// What shops and draws ask of the rooms that build on them. While one is empty, its button is hidden.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

struct EconomyNeeds {
  static void (*announceNewCompanions)(bool arePets, const M::List<std::string>& drawn);  // what their owner gains for good; shown after the draw
  static void (*addDrawn)(const M::Ref<M::Object>& container, const std::string& key, bool isPet);  // tells of itself
  static void (*showAvatarOdds)(const std::string& odds), (*showPetOdds)(const std::string& odds);
};
