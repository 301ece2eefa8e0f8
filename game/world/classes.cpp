#include "game/world/classes.h"

#include "game/world/assist/assist_popups.h"
#include "game/world/exploration/exploration_state_control.h"
#include "game/world/places/game_scene.h"
#include "game/world/places/map.h"
#include "game/world/places/map_container.h"
#include "game/world/places/sub_scene_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/world_map.h"
#include "lib/ui/mui_manager.h"

namespace {

SubSceneControl::Screens BuildWorldMap() {
  auto map = MUIManager::AddUI<WorldMap>();
  if (!map) return {};
  map->SetData();
  auto panel = MUIManager::AddUI<WorldMapUI>();
  if (panel) panel->SetData(map.Get());
  return {panel, map};
}

}

void RegisterWorld() {
  Register<GameScene, Map, MapFlow, MapContainer, SpotObject>();
  Register<WorldMap, WorldMapItem, WorldMapUI, MapChannelPopup, MapChannelCell>();
  Register<AssistPopup, AssistResultPopup>();
  ExplorationStateControl::RegisterRecords();
  SubSceneControl::Register(SCENE_MODE::MAP, &BuildWorldMap);
}
