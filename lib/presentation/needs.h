// What cameras, effects and presentations must know of the game. It hands these over at start.
#pragma once
#include "engine/base/call.h"
#include "lib/presentation/camera_moving.h"

namespace M {

enum class CameraGesture : uint8_t { NONE, ZOOM, MAP_PAN };

struct PresentationNeeds {
  static CameraGesture (*cameraGesture)();  // what fingers do with the camera in the present screen mode
  static Event<> onScreenMode;              // the game raises it at each change of mode
  static PanRect (*cameraBounds)();         // of the map that the player is in
};

}
