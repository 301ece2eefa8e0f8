// On the title: my hero and the pet, as this device saw them last.
#pragma once
#include "engine/picture/models/figure.h"
#include "game/game.h"

struct Mino;

struct Greeters : Component {
  Ref<Figure> hero, weapon, pet;
  void Created() override;
  static void Remember(const Mino&);
  FIELDS(Greeters, Component, hero, weapon, pet)
};
