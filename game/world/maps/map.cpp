/*
 * Scatters copies of prefabs through boxes and lets them drift along x. Splatting draws a prefab,
 * a place and a speed for each copy and records them in flowObjects; EachFrame moves what is
 * recorded there. A Map also enters itself as the current map, before its objects are scattered.
 */
#include "game/world/maps/map.h"

#include "engine/app/app.h"
#include "engine/app/resources.h"
#include "game/world/maps/map_control.h"

namespace {

// The extent is half the width: centre 10 and extent 3 give 7 to 13.
float Drawn(float center, float extent) { return Random::Real(center - extent, center + extent); }

}

void Map::Created() {
  MapControl::CurrentMap = this;
  MapFlow::Created();
}

void MapFlow::ClearFlowObjects() {
  // The list is emptied before the first Destroy, and objects that are already gone are passed
  // over.
  for (auto& flow : std::exchange(flowObjects, {}))
    if (flow.obj) flow.obj->Destroy();
}
void MapFlow::Dispose() { object->DestroyNow(); }

// EachFrame reads the place by the same flag; if the two differed, objects would jump each frame.
void MapFlow::Place(Object& drifting, Vec3 place) const {
  if (world)
    drifting.SetPos(place);
  else
    drifting.SetLocalPos(place);
}

void MapFlow::SplatFlowObjects() {
  // Makes a repeated call replace the old copies; the container is found by name and used again.
  ClearFlowObjects();
  if (mapFlowDataList.empty()) return;
  Ref<Object> container = object->Child(FlowContainer);
  if (!container) container = Object::New(std::string(FlowContainer), object);
  for (auto& kind : mapFlowDataList) Splat(kind, container);
}

void MapFlow::Splat(const MapFlowData& kind, const Ref<Object>& container) {
  if (kind.prefabList.empty()) return Log(Level::Warning, "Prefab list is empty. Cannot splat objects.");
  for (int i = 0; i < kind.count; ++i) {
    const auto& path = kind.prefabList[Random::Whole(0, static_cast<int>(kind.prefabList.size()))];
    const Ref<Object> pattern = Resources::Template(path);
    // A path without a template uses up its turn, so fewer than count objects may appear.
    if (!pattern) continue;
    Ref<Object> made = Object::Copy(pattern, container);
    const auto& [center, extents] = kind.bounds;
    Vec3 place;
    for (int axis = 0; axis < 3; ++axis) place[axis] = Drawn(center[axis], extents[axis]);
    Place(*made, place);
    flowObjects.push_back({made, Random::Real(kind.speed.x, kind.speed.y), kind.bounds, kind.speed});
  }
}

void MapFlow::EachFrame() {
  // Backwards, so that erasing an entry doesn't shift those still to be visited.
  for (size_t i = flowObjects.size(); i-- > 0;) {
    auto& flow = flowObjects[i];
    if (!flow.obj) {
      flowObjects.erase(flowObjects.begin() + static_cast<int>(i));
      continue;
    }
    Vec3 place = world ? flow.obj->Pos() : flow.obj->LocalPos();
    place.x += flow.speed * Time::Frame();
    const auto& [center, extents] = flow.bounds;
    const float left = center.x - extents.x, right = center.x + extents.x;
    if (place.x > right || place.x < left) {
      // In a box from -10 to 10, an object at 10.4 goes on from -10, and one at -10.4 from 10.
      place.x = place.x > right ? left : right;
      place.y = Drawn(center.y, extents.y);
      place.z = Drawn(center.z, extents.z);
      flow.speed = Random::Real(flow.speedRange.x, flow.speedRange.y);
    }
    Place(*flow.obj, place);
  }
}
