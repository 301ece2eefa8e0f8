// Frames the place in its scene: the stage, its bounds, the first view, and taps that send my character walking.
#pragma once
#include "engine/picture/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"

class MapContainer : public Component {
 public:
  Ref<Touches> fullscreenLayer;
  Ref<Pinch> screenTransformGesture;
  Ref<Tap> tapGesture;
  float xMin = 0, xMax = 0, yMin = 0, yMax = 0;  // where one can walk: x, and the world's z
  Ref<Object> cameraPitch, spotContainer;        // cameraPitch: also how things on the map are turned
  Ref<M::Camera> startCamera;                    // the view as it was designed
  float cameraMargin = 0;
  float xCameraMin = 0, xCameraMax = 0, yCameraMin = 0, yCameraMax = 0;
  std::string sceneOpen;  // an effect over the screens when the place opens
  void Created() override, FirstFrame() override, Destroyed() override;
  FIELDS(MapContainer, Component, cameraPitch, spotContainer, startCamera, cameraMargin, sceneOpen)

 private:
  void AddGestures(), AddStage(), SetCamera(), OnTap(Vec3);
};
