// The scene of a place.
#pragma once
#include "game/game.h"
#include "lib/app/scene_manager.h"

struct GameScene : MScene {
  void DestroyScene() override;
  FIELDS(GameScene, MScene)
};
