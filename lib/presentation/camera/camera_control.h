// The registry of camera rigs. "MAIN" is the one that the rest of the game speaks to.
#pragma once
#include "lib/presentation/camera/camera_set.h"

namespace M {

struct CameraControl {
  static constexpr const char* MAIN_CAMERA_NAME = "MAIN";
  static Ref<ICameraMoving> MainCameraMoving;
  static Ptr<CameraSet> MainCameraSet;  // none before the first place; afterwards its camera may have gone
  static Dict<std::string, Ptr<CameraSet>> CameraSetDic;  // every other one by name

  static void Init() {}
  static void Dispose();
  static const Ptr<CameraMovingSettings>& cameraMovingSettings();
  static Ref<Camera> MainCamera() { return MainCameraSet ? MainCameraSet->camera : nullptr; }
  static Ptr<CameraSet> SetCamera(Ref<ICameraMoving>);  // none: a living camera has this name
  static void RemoveCamera(const Ptr<CameraSet>&);      // its camera is being destroyed
  static Ptr<CameraMovingSetData> SetCameraMovingSet(const std::string& id);
  static Ptr<CameraMovingSetData> SetCameraMovingSet(Ref<ICameraMoving>, const std::string& id);
  static Ptr<CameraSet> GetCameraSet(Ref<ICameraMoving>);  // none for the main one
};

}
