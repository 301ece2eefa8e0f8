/*
 * Casts a ray from the first finger into the world each frame and reports press, move, release and
 * pick; a blocker switches listeners off while a finger is down on it. A press begins at the first
 * hit, so a finger may slide onto a thing, and a miss leaves the last hit in place for Release.
 */
#include "lib/ui/widgets/picking.h"

#include "engine/picture/camera.h"
#include "lib/presentation/camera/camera_control.h"

namespace M {

MPickManager::STATE MPickManager::state = NONE;
constinit Hit MPickManager::lastPickedInfo;
float MPickManager::pickDelta = 0.4f;

void MPickManager::EachFrame() {
  const auto fingers = Input::Fingers();
  if (!fingers.empty()) return Cast(fingers.front().pos);
  if (state == PRESS) Release();
}

void MPickManager::Cast(Vec2 pixel) {
  const auto camera = _camera ? _camera : CameraControl::MainCamera();
  if (!camera) return;
  const Hit hit = Physics::Cast(camera->RayAt(pixel));
  if (!hit) return;
  lastPickedInfo = hit;
  if (state == PRESS) return _moveHandler(hit);
  state = PRESS;
  _pressPos = hit.point;
  _pressHandler(hit);
}

void MPickManager::Release() {
  state = NONE;
  const Hit hit = lastPickedInfo;
  _releaseHandler(hit);
  // With pickDelta 0.4, a last hit 0.3 from the first one is a pick, 0.5 is not.
  if (glm::distance(_pressPos, hit.point) <= pickDelta) _pickHandler(hit);
}

void MEventBlocker::On(Act act, const Pointer&) {
  Log(Level::Info, act == Act::Up ? "[MEventBlocker] OnPointerUp()" : "[MEventBlocker] OnPointerDown()");
  for (auto& object : eventListenerGOList) {
    if (!object) continue;
    for (Component* component : object->Components())
      if (auto* listener = component->As<MIEventListener>()) listener->isEnableListen = act == Act::Up;
  }
}

}
