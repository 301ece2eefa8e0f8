/*
 * Builds the playable frame of a place when its component is created. Created adds the touch
 * layers, makes this container MapControl's current one, copies or improvises the stage for
 * PlaceControl::CurrentMapAssetData and hands the designed view to the camera rig. The stage's
 * size gives two rectangles around the origin, one for walking and one inset by cameraMargin for
 * the camera, and MapControl clamps positions and bounds the view with them. Taps return through
 * OnTap, which passes them to MinoControl if the mode of the moment lets one walk.
 */
#include "game/world/maps/map_container.h"

#include "engine/app/resources.h"
#include "engine/movement/physics.h"
#include "engine/picture/models/figure.h"
#include "game/character/control/mino_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/map.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/camera/game_camera_moving.h"
#include "lib/ui/mui_manager.h"

namespace {

// Takes the component that the object already has and adds one only if it is missing, so a layer
// set up in the scene isn't doubled.
template <class T> Ref<T> Have(const Ref<Object>& object) {
  auto here = object->Get<T>();
  return here ? here : object->Add<T>();
}

Ref<Map> FlatGround(const MapRawData& file) {  // a meadow, where nobody has drawn more
  auto ground = Object::New("Ground");
  auto plate = ground->Add<Collider>();
  // The plate is 1 thick and its centre lies half of that below the origin, so its top is at y =
  // 0.
  plate->size = {file.size.x, 1, file.size.y};
  plate->center = {0, -.5f, 0};
  // MapControl::GetHeight casts its ray against this layer alone; on another one the plate would
  // not be found.
  ground->layer = LayerNamed("Terrain");
  auto scenery = ground->Add<M::Stage>();
  scenery->stage = "anywhere";
  scenery->landSize = file.size;
  auto map = ground->Add<Map>();
  map->mapSize = file.size;
  return map;
}

bool WalksByTap(SCENE_MODE mode) {
  return (SubSceneControl::IsBaseMode(mode) && mode != SCENE_MODE::PVP) || mode == SCENE_MODE::SPOT_EVENT;
}

}

// AddGestures has to come before SetCamera, which uses fullscreenLayer and screenTransformGesture.
// The container is announced before AddStage has worked out the bounds.
void MapContainer::Created() {
  AddGestures();
  MapControl::SetCurrentMapContainer(this);
  if (startCamera) startCamera->object->SetActive(false);
  AddStage();
  SetCamera();
}

void MapContainer::AddGestures() {
  fullscreenLayer = Have<Touches>(object);
  fullscreenLayer->everywhere = true;
  screenTransformGesture = Have<Pinch>(object);
  tapGesture = Have<Tap>(object);
  tapGesture->onTap.Add({this, &MapContainer::OnTap});
}

// Without a current map the bounds keep their zeros. A stage that isn't named, has no template or
// carries no Map is replaced by flat ground of the size in the map file.
void MapContainer::AddStage() {
  const auto& row = PlaceControl::CurrentMapAssetData;
  if (!row) return;
  const MapRawData& file = row->mapData;
  const Ref<Object> pattern = file.stage.empty() ? nullptr : Resources::Template("Prefab/Stage/" + file.stage);
  Ref<Map> map = pattern ? Object::Copy(pattern)->Get<Map>() : nullptr;
  if (!map) map = FlatGround(file);
  // The size comes from the Map on the stage, which may differ from file.size. With 40 by 30 and a
  // margin of 5, x runs from -20 to 20 and the camera's x from -15 to 15; y runs from -15 to 15
  // and the camera's from -10 to 10.
  const Vec2 half = map->mapSize * .5f;
  xMin = -half.x;
  xMax = half.x;
  yMin = -half.y;
  yMax = half.y;
  // The margin must stay below half of the shorter side, or the lower limit passes the upper one.
  xCameraMin = cameraMargin - half.x;
  xCameraMax = half.x - cameraMargin;
  yCameraMin = cameraMargin - half.y;
  yCameraMax = half.y - cameraMargin;
}

// The view that the scene was designed with becomes that of the mode "BASIC".
void MapContainer::SetCamera() {
  const auto rig = CameraControl::MainCameraMoving;
  if (!rig || !startCamera) return;
  rig->SetPresetCamera(startCamera);
  fullscreenLayer->camera = rig->Camera();
  if (auto moving = rig.As<GameCameraMoving>()) {
    moving->SetData("PLAY");
    moving->SetGesture(screenTransformGesture);
  }
  // The settings are shared, so the entry is changed in place and holds for whoever reads "BASIC"
  // afterwards.
  auto* basic = CameraControl::cameraMovingSettings()->cameraMovingDataDic.Find("BASIC");
  if (!basic) return;
  // Local x and y become the camera's offset, while z becomes the zoom, to which the player's
  // stored zoom is added: -20 and 3 give -17. cameraPitch must be set by now.
  const Vec3 place = startCamera->object->LocalPos();
  (*basic)->cameraPos = {place.x, place.y, 0};
  (*basic)->zoom = place.z + GameControl::PersistantMProperty().GetFloat("zoom");
  (*basic)->pitch = Angles(cameraPitch->LocalTurn()).x;
}

void MapContainer::FirstFrame() {
  if (sceneOpen.empty()) return;
  MObjectPool::Spawn(sceneOpen, MUIManager::Instance()->UIAbsoluteCanvasTrans->object, true);
}
void MapContainer::Destroyed() { SpotControl::ClearAllObject(); }

// The mode is asked at the moment of the tap, so the gesture can stay connected while modes
// change.
void MapContainer::OnTap(Vec3 point) {
  if (WalksByTap(SubSceneControl::state.Current())) MinoControl::Move(point, false, true);
}
