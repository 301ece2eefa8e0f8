/*
 * Connects the world's classes and screens to the shared registries. One call registers the
 * classes, hands CharacterNeeds a way to open a profile, and gives SubSceneControl and
 * SpotEventControl the functions that build their screens. Those builders sit in the unnamed
 * namespace and run later, when a screen mode or a kind of event asks for them. Each adds its UI
 * through MUIManager, fills it only if that worked, and returns leases on what it put up.
 */
#include "game/world/classes.h"

#include "game/character/control/target_control.h"
#include "game/character/needs.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/assist/assist_control.h"
#include "game/world/assist/assist_popups.h"
#include "game/world/events/event_buttons.h"
#include "game/world/events/event_ui.h"
#include "game/world/events/plant_event_ui.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/events/treasure_event_ui.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/exploration/exploration_ruin_ui.h"
#include "game/world/exploration/exploration_scene.h"
#include "game/world/exploration/region_rows.h"
#include "game/world/exploration/region_screens.h"
#include "game/world/exploration/run_choices.h"
#include "game/world/exploration/run_screens.h"
#include "game/world/maps/map.h"
#include "game/world/maps/map_bound_container.h"
#include "game/world/maps/map_container.h"
#include "game/world/maps/spot_info.h"
#include "game/world/places/game_scene.h"
#include "game/world/places/place_control.h"
#include "game/world/places/vantor_manager.h"
#include "game/world/spots/mark_spots.h"
#include "game/world/spots/plant.h"
#include "game/world/spots/restriction.h"
#include "game/world/spots/signboards.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_profile_ui.h"
#include "game/world/spots/time_board_ui.h"
#include "game/world/travel/destination.h"
#include "game/world/travel/nav_control.h"
#include "game/world/travel/world_map.h"
#include "lib/core/invoke_control.h"
#include "lib/ui/mui_manager.h"

namespace {

// The map comes first because the panel's SetData takes a pointer to it. Without a map there is
// nothing to steer, so the result is empty and no panel is added.
SubSceneControl::Screens BuildWorldMap() {
  auto map = MUIManager::AddUI<WorldMap>();
  if (!map) return {};
  map->SetData();
  auto panel = MUIManager::AddUI<WorldMapUI>();
  if (panel) panel->SetData(map.Get());
  return {panel, map};
}

Lease<MUIItem> ShowProfile(const Lease<Character>& selected) {
  auto profile = MUIManager::AddAbsoluteUI<SpotProfileUI>();
  if (profile) profile->object->SetIndex(0);  // below what I have open
  if (profile) profile->SetData(selected);
  return profile;
}

// Serves event screens whose SetData takes the spot and the event key. The signature is that of
// SpotEventControl's openers, so an instantiation can be registered as it stands.
template <class Screen> Lease<MUIItem> OpenEvent(SpotObject& spot, const std::string& eventKey) {
  auto screen = MUIManager::AddUI<Screen>();
  if (screen) screen->SetData(spot, eventKey);
  return screen;
}
// Both parameters are there only for the opener's signature: this screen is filled without the
// spot or the key.
Lease<MUIItem> OpenRuin(SpotObject&, const std::string&) {
  auto screen = MUIManager::AddAbsoluteUI<ExplorationRuinUI>();
  if (screen) screen->SetData();
  return screen;
}

SubSceneControl::Screens BuildRunEnd() {  // it lies over everything and closes by itself
  auto end = MUIManager::AddAbsoluteUI<ExplorationEndUI>();
  if (end) end->SetData(ExplorationControl::explorationData());
  return {end};
}

}

void RegisterWorld() {
  Register<GameScene, Map, MapFlow, VantorManager, MapContainer, MapBoundContainer, SpotInfo, BuildTimelineUI>();
  Register<SpotObject, TimeSpot, AreaCircle, Plant, Restriction, SpotTarget>();
  Register<SpotSignboard, TimeSignboard, SpotProfileUI, TimeBoardUI>();
  Register<EventUI, EventChoiceButtonUI, EventMessageItemUI, TreasureEventUI, PlantEventUI>();
  Register<GameEventButtonUI, GameEventInfoButtonUI>();
  Register<WorldMap, WorldMapItem, WorldMapUI, MapChannelPopup, MapChannelCell, Destination>();
  Register<AssistPopup, AssistResultPopup>();
  Register<ExplorationControl, ExplorationScene, ExplorationStartTitleUI, ExplorationEndUI, ExplorationUI>();
  Register<ExplorationSignboard, ExplorationMapUI, ExplorationAreaButtonUI, ExplorationDetailUI>();
  Register<ExplorationRuinUI, RuinStampUI>();
  Register<ExplorationReadyUI, ExplorationBagUI, ExplorationMoveUI, ExplorationStartStateItemUI>();
  Register<ExplorationChoiceStateUI, ExplorationChoiceStateItemUI>();
  Register<RegionItemUI, RegionSpotUI, RegionCaveUI, RegionQuestUI, ModuleLineUI>();
  PlaceControl::RegisterRecords();
  SpotControl::RegisterRecords();
  // A hook, so that code which knows only CharacterNeeds can open a profile without including the
  // world's screens.
  CharacterNeeds::showProfile = &ShowProfile;
  SubSceneControl::Register(SCENE_MODE::MAP, &BuildWorldMap);
  // The builder gets no arguments: OpenSelected reads the spot and the event from TargetControl,
  // so the selection must be made before this mode is shown.
  SubSceneControl::Register(SCENE_MODE::SPOT_EVENT, &SpotEventControl::OpenSelected);
  SubSceneControl::Register(SCENE_MODE::EXPLORATION_END, &BuildRunEnd);
  // COMMON also serves actions whose name matches no event type. PLANT and WATER need no entry
  // here, as SpotEventControl answers them with the item picker before it looks into this table.
  SpotEventControl::Register(SpotEventControl::COMMON, &OpenEvent<EventUI>);
  SpotEventControl::Register(SpotEventControl::TREASURE, &OpenEvent<TreasureEventUI>);
  SpotEventControl::Register(SpotEventControl::EXPLORATION_RUIN, &OpenRuin);
  // Only stored here: the three controls are registered when the callback is called, not while
  // RegisterWorld runs.
  InvokeControl::Collections.push_back([] {
    InvokeControl::Regist<PlaceControl>();
    InvokeControl::Regist<NavControl>();
    InvokeControl::Regist<AssistControl>();
  });
}
