/*
 * Makes itself known to ExplorationControl on awaking, then plays the map's music and, outside
 * OPEN and GUILD places, starts the title routine. It keeps that routine so as to stop it when
 * destroyed.
 */
#include "game/world/exploration/exploration_scene.h"

#include "engine/sound/sound.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"

void ExplorationScene::AwakeScene() { ExplorationControl::explorationScene = this; }

void ExplorationScene::ShowScene() {
  const auto& map = PlaceControl::CurrentMapAssetData;
  if (!map) return;
  Sound::Music(map->Music());
  if (map->type != PLACE_TYPE::OPEN && map->type != PLACE_TYPE::GUILD)
    titles = MCoroutiner::StartCoroutine(ExplorationControl::ExplorationStart());
}
void ExplorationScene::Destroyed() {
  // The scene can go while the titles are still waiting.
  if (auto unfinished = std::exchange(titles, nullptr)) unfinished->Dispose();
}

void ExplorationScene::DestroyScene() { object->Destroy(); }
