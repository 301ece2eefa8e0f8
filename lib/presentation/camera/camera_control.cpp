/*
 * Keeps the camera rigs by name, together with the settings that they share. The rig called MAIN
 * sits in two static fields outside the dictionary and is replaced by the next one of that name,
 * while another name stays taken until its rig is removed or Dispose empties the dictionary.
 */
#include "lib/presentation/camera/camera_control.h"

#include "engine/app/resources.h"

namespace M {

constinit Ref<ICameraMoving> CameraControl::MainCameraMoving;
constinit Ptr<CameraSet> CameraControl::MainCameraSet;
constinit Dict<std::string, Ptr<CameraSet>> CameraControl::CameraSetDic;

const Ptr<CameraMovingSettings>& CameraControl::cameraMovingSettings() {
  static const auto& settings = *[] {  // once: maps and the settings screen write into it
    auto loaded = Resources::Load<CameraMovingSettings>("Setting/CameraMovingSettings");
    // Never destroyed, so the reference stays good until the process ends. Without the resource,
    // an empty set of settings takes its place and lookups find no rows.
    return new auto(loaded ? loaded : Make<CameraMovingSettings>());
  }();
  return settings;
}

Ptr<CameraSet> CameraControl::SetCamera(Ref<ICameraMoving> moving) {
  const std::string name = moving->Name();
  if (CameraSetDic.Has(name)) return nullptr;
  auto set = Make<CameraSet>();
  set->SetCameraMoving(moving);
  if (name == MAIN_CAMERA_NAME) {
    MainCameraMoving = moving;
    MainCameraSet = set;
  } else
    CameraSetDic[name] = set;
  return set;
}

void CameraControl::RemoveCamera(const Ptr<CameraSet>& set) {
  set->Dispose();
  // The name is copied because it lives in the entry that Remove destroys.
  for (auto& [name, other] : CameraSetDic)
    if (other == set) return void(CameraSetDic.Remove(std::string(name)));
}

Ptr<CameraMovingSetData> CameraControl::SetCameraMovingSet(const std::string& id) {
  return MainCameraSet ? MainCameraSet->SetCameraMovingSet(id) : nullptr;
}
Ptr<CameraMovingSetData> CameraControl::SetCameraMovingSet(Ref<ICameraMoving> moving, const std::string& id) {
  auto set = GetCameraSet(moving);
  return set ? set->SetCameraMovingSet(id) : nullptr;
}
Ptr<CameraSet> CameraControl::GetCameraSet(Ref<ICameraMoving> moving) {
  auto* found = moving ? CameraSetDic.Find(moving->Name()) : nullptr;
  return found ? *found : nullptr;
}

void CameraControl::Dispose() {
  if (MainCameraSet) MainCameraSet->Dispose();
  // The dictionary is emptied first, so nothing that a disposal sets off can change it during the
  // loop.
  for (auto& [name, set] : std::exchange(CameraSetDic, {})) set->Dispose();
}

}
