/*
 * Connects a scene's camera objects to a CameraSet and turns finger gestures into movement of the
 * pivot, pitch and camera objects. Created registers the component with CameraControl and keeps
 * the set it gets back, FixedStep drives that set, and Destroyed hands it back. OnGesture asks
 * PresentationNeeds what the fingers mean at the moment and passes the step to Zoom or Pan. Both
 * need the limits that SetData loads; until then gestures do nothing. Move and Pan share
 * PivotPositionTarget, the place the pivot is heading for.
 */
#include "lib/presentation/camera/game_camera_moving.h"

#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/needs.h"
#include "lib/ui/mui_manager.h"

namespace M {

namespace {

float Within(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
bool IsOutside(float value, float low, float length) { return value < low || value > low + length; }
// Uses the pivot's yaw alone, so a step with y 0 stays level however the pivot is pitched.
Vec3 TurnedLike(const Object& pivot, Vec3 step) { return FromAngles({0, Angles(pivot.Turn()).y, 0}) * step; }

}

void GameCameraMoving::Created() {
  object->SetLocalPos(Vec3(0));
  // Pan takes its steps off this target, so it must begin where the pivot stands or the first drag
  // would make the camera jump.
  PivotPositionTarget = pivotTrans->LocalPos();
  _cameraSet = CameraControl::SetCamera(Ref<ICameraMoving>::Raw(static_cast<ICameraMoving*>(this), GetLife()));
  PresentationNeeds::onScreenMode.Add({this, &GameCameraMoving::ScreenModeChanged});
}
// Takes back both subscriptions, since the handlers carry a pointer to this component and must not
// outlive it.
void GameCameraMoving::Destroyed() {
  PresentationNeeds::onScreenMode.Remove({this, &GameCameraMoving::ScreenModeChanged});
  SetGesture(nullptr);
  if (_cameraSet) CameraControl::RemoveCamera(_cameraSet);
}
void GameCameraMoving::FixedStep() {
  if (_cameraSet) _cameraSet->FixedStep();
}

// An id that is already current or can't be found changes nothing: the earlier limits stay in
// force.
void GameCameraMoving::SetData(const std::string& id) {
  if (id == CurrentMode) return;
  auto found = CameraControl::SetCameraMovingSet(id);
  if (!found) return;
  CurrentMode = id;
  _cameraMovingSetData = found;
  SetPanLimits();
}
void GameCameraMoving::SetMode(const std::string& cameraMovingMode, Ref<Object> target, Callback<> onComplete) {
  // Without a set no mode can run, so onComplete is called at once and a caller waiting for it can
  // go on.
  if (!_cameraSet) return onComplete();
  _cameraSet->SetCameraMovingMode(cameraMovingMode, target, std::move(onComplete), true);
}
void GameCameraMoving::SetPresetCamera(Ref<M::Camera> preset) {
  const Vec3 place = preset->object->LocalPos();
  if (_cameraSet) {
    _cameraSet->MapCameraZoom = place.z;
    _cameraSet->SetMapCameraPosition({place.x, place.y, 0});
  }
  camera->fov = preset->fov;
}

Vec3 GameCameraMoving::GetTargetCameraPosition(Vec3 position) const {
  if (!PresentationNeeds::cameraBounds) return position;
  const PanRect map = PresentationNeeds::cameraBounds();
  const float height = _cameraSet ? _cameraSet->MapCameraPosition().y : position.y;
  return {Within(position.x, map.x, map.x + map.width), height, Within(position.z, map.y, map.y + map.height)};
}
void GameCameraMoving::Move(Vec3 target, Vec3 offset, float duration) {
  // The destination is stored before the glide has finished, so a Pan in the meantime continues
  // from there and not from the pivot's momentary place.
  PivotPositionTarget = target + TurnedLike(*pivotTrans, offset);
  LocalMoveTo(pivotTrans, PivotPositionTarget, {.seconds = duration, .ease = Ease::outQuart});
}

// ---------------------------------------------------------------- limits

void GameCameraMoving::ScreenModeChanged() { SetPanLimitOverrideAnchor(nullptr); }
void GameCameraMoving::SetPanLimitOverrideAnchor(Ref<Object> anchor) {
  _panLimitOverrideAnchor = anchor;
  SetPanLimits();
}
// An anchor makes the rectangle's x and y offsets from its position. That position is read here
// once, so the limits don't follow an anchor that moves later.
void GameCameraMoving::SetPanLimits() {
  if (!_cameraMovingSetData) return;
  const float bounce = _cameraMovingSetData->panLimitBounce;
  _panLimitRect = _cameraMovingSetData->panLimitRect;
  if (_panLimitOverrideAnchor) {
    const Vec3 middle = _panLimitOverrideAnchor->Pos();
    _panLimitRect.x += middle.x;
    _panLimitRect.y += middle.z;
  }
  // Bounce is added on both sides, hence twice in the size: x 0, width 10 and bounce 2 give x -2
  // and width 14.
  _panLimitBounceRect = {_panLimitRect.x - bounce, _panLimitRect.y - bounce, _panLimitRect.width + 2 * bounce,
                         _panLimitRect.height + 2 * bounce};
}

// ---------------------------------------------------------------- fingers

void GameCameraMoving::SetGesture(Ref<Pinch> gesture) {
  // Leaves the former gesture first, so this camera listens to one Pinch at most. Null only
  // disconnects, which Destroyed relies on.
  if (_gesture) _gesture->onChange.Remove({this, &GameCameraMoving::OnGesture});
  _gesture = gesture;
  if (_gesture) _gesture->onChange.Add({this, &GameCameraMoving::OnGesture});
}

void GameCameraMoving::OnGesture(const Pinch::Step& step) {
  if (!GestureEnable || !_cameraMovingSetData || !PresentationNeeds::cameraGesture) return;
  const CameraGesture gesture = PresentationNeeds::cameraGesture();
  if (gesture == CameraGesture::ZOOM) Zoom(step);
  if (gesture == CameraGesture::MAP_PAN) Pan(step);
}

void GameCameraMoving::Zoom(const Pinch::Step& step) {
  if (step.count < 2) return;
  const CameraMovingSetData& limits = *_cameraMovingSetData;
  Vec3 place = camTrans->LocalPos();  // x and y belong to a shake under way
  // A scale of 1 means no change. With scale 1.1 and ZoomSpeed 10, z grows by 1 before it is
  // clamped.
  place.z = Within(place.z + (step.scale - 1) * limits.ZoomSpeed, limits.ZoomLimitMin, limits.ZoomLimitMax);
  camTrans->SetLocalPos(place);
}

void GameCameraMoving::Pan(const Pinch::Step& drag) {
  if (drag.count != 1) return;
  const CameraMovingSetData& limits = *_cameraMovingSetData;
  // At a z of ZoomLimitMax the factor is PanSpeed itself, at half that z half of it. ZoomLimitMax
  // must not be 0.
  const float factor = ZoomValue() * limits.PanSpeed / limits.ZoomLimitMax;  // further away: faster
  Vec3 step = TurnedLike(*pivotTrans, Vec3(drag.move.x, 0, drag.move.y) * factor);
  const PanRect &soft = _panLimitRect, &hard = _panLimitBounceRect;
  Vec3& place = PivotPositionTarget;
  // Beyond the soft rectangle an axis moves at half speed, and the hard one stops it. With soft x
  // from 0 to 10 and bounce 2, a place at 11 and a step of -4 give 13, clamped to 12.
  if (IsOutside(place.x, soft.x, soft.width)) step.x /= 2;
  if (IsOutside(place.z, soft.y, soft.height)) step.z /= 2;
  place -= step;
  place.x = Within(place.x, hard.x, hard.x + hard.width);
  place.z = Within(place.z, hard.y, hard.y + hard.height);
  LocalMoveTo(pivotTrans, place, {.seconds = limits.panSliding, .ease = Ease::outQuart});
}

void GameCameraMoving::FreeMove(const Pinch::Step& step) {
  if (!_cameraMovingSetData) return;
  // A count other than 1 must come with the places of two fingers, as both are read below.
  if (step.count == 1) return Pan(step);
  const float first = step.before[0].y - step.now[0].y, second = step.before[1].y - step.now[1].y;
  // Positive only when both fingers move the same way up or down, so a plain pinch doesn't pitch.
  // The smaller move decides: 6 and 2 pitch by 2.
  if (first * second > 0) {
    Vec3 angles = Angles(pitchTrans->LocalTurn());
    const float less = std::abs(first) < std::abs(second) ? first : second;
    angles.x = Within(angles.x + less, _cameraMovingSetData->PitchLimitMin, _cameraMovingSetData->PitchLimitMax);
    pitchTrans->SetLocalTurn(FromAngles(angles));
  }
  // Multiplied from the left, the twist turns about the world's upright axis and leaves the
  // pivot's tilt as it is.
  pivotTrans->SetTurn(FromAngles({0, step.twist, 0}) * pivotTrans->Turn());
  Zoom(step);
}

void ExplorationCamera::Created() {
  if (!isOriginal) MUIManager::ShowAlert("Alert", "Dumy explorationCamera is activated!");
}

}
