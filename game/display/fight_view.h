// What the camera follows: the hero, and in a fight the middle between him and his foe, kept where no sign covers it.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

struct FightView : Component {
  void FixedStep() override;
  FIELDS(FightView, Component)
};
