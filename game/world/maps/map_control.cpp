/*
 * Answers questions about the current stage and sorts the sheet's maps into groups and cards.
 * MapContainer registers itself here, and from then on its bounds serve the camera through
 * CameraBounds and clamp positions in ChangeMapInnerPosition. Changes to the player's place data
 * arrive at RefreshDataHandler, which passes those of mapState on to OnMapStateChange while a
 * container is present. Init builds the groups from MapAssetData::dataDic, so the sheets have to
 * be loaded before it runs.
 */
#include "game/world/maps/map_control.h"

#include "engine/movement/physics.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/world/maps/map.h"
#include "game/world/maps/map_container.h"
#include "game/world/places/place_control.h"
#include "lib/core/object_pool.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/needs.h"

std::string MapTarget::TargetMap, MapTarget::TargetMapGroup;
constinit Event<> MapControl::OnMapStateChange, MapControl::OnMapContainerChange;
constinit Dict<std::string, MapControl::Group> MapControl::MapGroupDic;
constinit Ref<Map> MapControl::CurrentMap;

namespace {

// How far above a position the ray for the ground starts, and so how much higher the ground may be
// and still be found.
constexpr float RAYCAST_HEIGHT = 100;
constinit Ref<MapContainer> current;

// Given as the lower corner and a size, not as two corners: limits of -15 and 15 become -15 with a
// width of 30. Without a container the rectangle is two million wide, in effect no limit.
PanRect CameraBounds() {
  if (!current) return {-1e6f, -1e6f, 2e6f, 2e6f};
  return {current->xCameraMin, current->yCameraMin, current->xCameraMax - current->xCameraMin,
          current->yCameraMax - current->yCameraMin};
}

}

void MapControl::Init() {
  MapTarget::TargetMap.clear();
  MapTarget::TargetMapGroup.clear();
  SetMapGroupDic();
  if (auto place = DataControl::placeData) place->SubscribeOnlyOne(&MapControl::RefreshDataHandler);
  PresentationNeeds::cameraBounds = &CameraBounds;
}
void MapControl::Dispose() {
  OnMapStateChange.Clear();
  if (auto place = DataControl::placeData) place->Unsubscribe(&MapControl::RefreshDataHandler);
}

// Sorted by group, then by type; within a list the maps keep the order of the sheet. LOCK maps and
// those without a group are left out.
void MapControl::SetMapGroupDic() {
  MapGroupDic.clear();
  for (auto [key, map] : MapAssetData::dataDic)
    if (map->type != PLACE_TYPE::LOCK && !map->group.empty()) MapGroupDic[map->group][map->type].push_back(map);
}

namespace {

// Story maps go by their region, so two STORY maps of one region have the same key and share a
// card.
const std::string& CardKey(const MapAssetData& map) { return map.type == PLACE_TYPE::STORY ? map.region : map.key; }
// A group outweighs the rest: a map that has one is compared by group alone, whatever the types.
// Without one, both type and card key must agree.
bool ShareCard(const MapAssetData& map, const MapAssetData& other) {
  if (!map.group.empty()) return map.group == other.group;
  return map.type == other.type && CardKey(map) == CardKey(other);
}

}

void MapControl::FindMaps(const List<Card>& cards) {
  List<Ptr<MapAssetData>> shown(cards.size());
  // If several maps match a card, as the maps of a story region do, the last one in the sheet
  // stays.
  for (auto [key, map] : MapAssetData::dataDic)
    for (size_t i = 0; i < cards.size(); ++i)
      if (cards[i].fits(*map) && cards[i].key == CardKey(*map)) shown[i] = map;
  // Say two cards ask for m1 and m9, the sheet has m1 and m2 without groups, and both fit both
  // cards. The first pass gave m1 its card; here m1 is skipped and m2 goes to the second card.
  for (auto [key, map] : MapAssetData::dataDic) {
    if (std::ranges::any_of(shown, [&](auto& other) { return other && ShareCard(*map, *other); })) continue;
    for (size_t i = 0; i < cards.size(); ++i) {
      if (shown[i] || !cards[i].fits(*map)) continue;
      shown[i] = map;
      break;
    }
  }
  for (size_t i = 0; i < cards.size(); ++i) {
    cards[i].object->SetActive(bool(shown[i]));
    if (shown[i]) cards[i].key = CardKey(*shown[i]);
  }
}

// `limit` names the map to be cleared first; a map without a limit is open.
bool MapControl::IsLocked(const MapAssetData& map) {
  const auto& cleared = DataControl::MyLoadData->clear;
  return !map.limit.empty() && std::find(cleared.begin(), cleared.end(), map.limit) == cleared.end();
}

// Listeners are called once for each mapState event, so a batch with two of them calls twice.
void MapControl::RefreshDataHandler(IslandData&, const Events& events) {
  for (auto& event : events) {
    if (event.field != "mapState") continue;
    if (!current) return;
    OnMapStateChange();
  }
}

// A switch that isn't held counts as empty text, and so it matches an empty value.
bool MapControl::CheckMapState(const std::string& key, const std::string& value) {
  auto place = DataControl::placeData;
  auto* held = place ? place->mapState.Find(key) : nullptr;
  return (held ? *held : std::string()) == value;
}

// What lies there goes back first, or the new isle would stand among the old one's objects.
void MapControl::ShowIsle(const MapAssetData& map, const Ref<Object>& in) {
  MUtilTransform::RecycleAllChildTransform(in);
  MObjectPool::Spawn("Prefab/GameScene/Isle/" + map.mapData.stage, in);
}

Ref<MapContainer> MapControl::CurrentMapContainer() { return current; }
void MapControl::SetCurrentMapContainer(Ref<MapContainer> container) {
  // Set before the event, so that listeners who ask for CurrentMapContainer get the new one.
  current = container;
  OnMapContainerChange();
}

// From y = 5 the ray starts at 105 and goes straight down. The mask lets it meet terrain alone, so
// characters and objects don't count as ground. Where there is none, the height is 0.
float MapControl::GetHeight(Vec3 position) {
  const Ray down{{position.x, position.y + RAYCAST_HEIGHT, position.z}, {0, -1, 0}};
  const Hit hit = Physics::Cast(down, 1e6f, 1u << LayerNamed("Terrain"));
  return hit ? hit.point.y : 0;
}

// Positions in map files are flat: their y is the world's z. A spot that the file knows also takes
// the turn of cameraPitch; one put down at the fallback keeps its own.
void MapControl::SetPositionAndRotation(const std::string& spotID, const Ref<Object>& spotObject, Vec2 fallback) {
  const auto& map = PlaceControl::CurrentMapAssetData;
  const SpotInfoData* info = map ? map->mapData.spotDataMap.Find(spotID) : nullptr;
  if (!info) return spotObject->SetPos({fallback.x, 0, fallback.y});  // where it was put down
  spotObject->SetPos({info->pos.x, 0, info->pos.y});
  if (current && current->cameraPitch) spotObject->SetTurn(current->cameraPitch->Turn());
}

// Changes the target itself, in x and z; the height stays. With xMax = 20 an x of 25 becomes 20.
void MapControl::ChangeMapInnerPosition(Vec3& target) {
  if (!current) return;
  const auto within = [](float& value, float low, float high) {
    value = value > high ? high : value < low ? low : value;
  };
  within(target.x, current->xMin, current->xMax);
  within(target.z, current->yMin, current->yMax);
}
