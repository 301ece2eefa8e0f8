/*
 * Sets the sub-scene state to NONE when a place's scene goes, unless the app is quitting.
 */
#include "game/world/places/game_scene.h"

#include "engine/app/app.h"
#include "game/ui/scenes/sub_scene_control.h"

void GameScene::DestroyScene() {
  if (!App::Quitting()) SubSceneControl::state.SetState(SCENE_MODE::NONE);
}
