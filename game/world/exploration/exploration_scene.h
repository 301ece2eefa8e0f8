// What a place other than an island or a guild's has in its scene: it tells a run's start.
#pragma once
#include "game/game.h"
#include "lib/app/scene_manager.h"
#include "lib/core/routines/routine.h"

class ExplorationScene : public MScene {
 public:
  static constexpr const char* EXPLORATION = "EXPLORATION";
  void AwakeScene() override, ShowScene() override, DestroyScene() override;
  void Destroyed() override;
  FIELDS(ExplorationScene, MScene)

 private:
  Ptr<MCoroutine> titles;
};
