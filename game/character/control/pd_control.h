// Directs my character from outside: the server's word, a timeline.
#pragma once
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"

struct PDControl {
  static void PlayAnimation(const std::string& animation) { MinoControl::MyMino()->PlayAnimation(animation); }
  METHODS(PDControl, PlayAnimation)
};
