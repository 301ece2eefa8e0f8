// What cameras, effects and presentations must know of the game. It hands these over at start.
#pragma once
#include "engine/base/call.h"
#include "lib/presentation/camera/camera_moving.h"

namespace M {

enum class CameraGesture : uint8_t { NONE, ZOOM, MAP_PAN };

struct ICharacterActor {  // a figure of the place that effects are put on
  virtual ~ICharacterActor() = default;
  virtual std::string CharacterID() const = 0;
  virtual Ref<Object> MoveTrans() const = 0;  // what moves it
  virtual float Height() const = 0;
};

struct PresentationNeeds {
  static CameraGesture (*cameraGesture)();          // what fingers do with the camera in the present screen mode
  static bool (*isBaseMode)();                      // the player is in a place, with no other scene over it
  static Event<> onScreenMode;                      // the game raises it at each change of mode
  static Event<> onPlaceOut;                        // and this one whenever the player leaves a place
  static PanRect (*cameraBounds)();                 // of the map that the player is in
  static void (*showValue)(int value, Vec3 place);  // a number that rises and goes
  static Ref<ICharacterActor> (*character)(const std::string& id);  // in the present place; none: not there
};

}
