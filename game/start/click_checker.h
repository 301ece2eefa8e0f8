// Starts the game again when nobody has touched it for long, so that the server has room for others.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

struct ClickChecker : Component {
  void Activated() override, EachFrame() override;
  FIELDS(ClickChecker, Component)

 private:
  double _lastClickTime = 0;
};
