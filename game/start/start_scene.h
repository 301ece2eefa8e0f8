// The first two scenes: the splash, then the start with its progress and the title.
#pragma once
#include "game/game.h"
#include "lib/app/scene_manager.h"

struct InitScene : Component {
  void Created() override, FirstFrame() override;
  FIELDS(InitScene, Component)

 private:
  Task<> Show();
};

struct StartScene : MScene {
  void AwakeScene() override, ShowScene() override, DestroyScene() override;
  FIELDS(StartScene, MScene)

 private:
  static void OnQueueHandler(int queue), OnEscapeEventHandler();
};
