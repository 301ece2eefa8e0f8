/*
 * Moves cameras straight from finger input or from the places of other objects. MMoveController
 * pans, pinches and glides targetTrans together with or around targetPosition, and hears fingers
 * only while the static isEnable is set, which MMoveControllerReceiver does on press and undoes on
 * release. MDemoCamera collects speeds in Feel, then applies and damps them in EachFrame.
 * MCameraMover needs no fingers and places its object in LateFrame.
 */
#include "lib/presentation/camera/touch_camera.h"

#include <glm/gtc/constants.hpp>

#include "engine/movement/physics.h"
#include "engine/ui/draw.h"
#include "engine/ui/fingers.h"

namespace M {

namespace {
// Applies one rotation to both place and orientation, so the distance to the pivot and the pivot's
// spot in the view stay the same. The axis must have length 1.
void TurnAbout(Object& camera, Vec3 pivot, Vec3 axis, float degrees) {
  const Quat turn = glm::angleAxis(glm::radians(degrees), axis);
  camera.SetPos(pivot + turn * (camera.Pos() - pivot));
  camera.SetTurn(turn * camera.Turn());
}
}

void MMoveController::MarkFingers() {
  if (!marks) marks = Object::New("fingers")->Add<Canvas>();
  // Discs are thrown away and made anew in each frame, so none has to be matched to a finger that
  // came or went.
  for (auto& mark : marks->object->Children()) mark->Destroy();
  for (auto& [id, finger] : Fingers()) {
    auto mark = Object::New("finger", marks->object);
    mark->Add<Rect>()->size = Vec2(60);
    mark->Add<Image>()->sprite = "disc";
    mark->SetPos(Ui::ToWorld(finger.pointer.pos));
  }
}

void MMoveController::EachFrame() {
  if (showDebug) MarkFingers();
  const auto& fingers = Fingers();
  if (fingers.empty()) {
    // wasTouched is set only by a frame with one finger, and exchange clears it, so lifting that
    // finger starts one glide. From then on Glide itself decides when to end.
    glides |= std::exchange(wasTouched, false);
    if (glides) Glide();
    return;
  }
  const Pointer& first = fingers.begin()->second.pointer;
  // The glide above doesn't ask for this: the receiver clears isEnable on release, just when
  // gliding begins.
  const bool isHeard = isEnable && isEnableListen;
  if (fingers.size() == 1) {
    // The first frame of a new touch stops a glide under way.
    if (!std::exchange(wasTouched, true)) glides = false;
    if (isHeard && first.move != Vec2(0)) Pan(first.move);
    return;
  }
  // Keeps two fingers lifted together from starting a glide.
  wasTouched = false;
  const Pointer& second = std::next(fingers.begin())->second.pointer;
  if (isHeard) Pinched(first.pos, second.pos, first.move, second.move);
}

// Cuts the step so that targetPosition stays in the area widened by panningOverSize. Steps are
// subtracted: from 5 with step -10, maximum 8 and over-size 2, the goal 15 is clamped to 10 and
// the step becomes -5.
Vec3 MMoveController::Limited(Vec3 step) const {
  if (!isPannigLimit) return step;
  return targetPosition -
         glm::clamp(targetPosition - step, pannigMinArea - panningOverSize, pannigMaxArea + panningOverSize);
}
// Middle and camera move by the same vector, which keeps distance and angle. The step is stored
// after limiting, and Glide takes it as its speed.
void MMoveController::Step(Vec3 step) {
  _lastMovingVector = Limited(step);
  targetPosition -= _lastMovingVector;
  targetTrans->SetPos(targetTrans->Pos() - _lastMovingVector);
}
void MMoveController::LookAtTarget() {
  if (targetTrans) targetTrans->SetTurn(Facing(targetPosition - targetTrans->Pos()));
}

void MMoveController::Pan(Vec2 move) {
  // The quarter turn lays the screen's drag on the ground: about the default panVector, (3, 4, 0)
  // becomes (3, 0, 4). A panVector of length 0 can't be normalised.
  Vec3 step = glm::angleAxis(glm::half_pi<float>(), glm::normalize(panVector)) * Vec3(move, 0) * panSpeed;
  if (panTransformType == LOCAL) step = FromAngles({0, Angles(targetTrans->Turn()).y, 0}) * step;
  Step(step);
  LookAtTarget();
}

void MMoveController::Pinched(Vec2 first, Vec2 second, Vec2 firstMove, Vec2 secondMove) {
  const Vec2 now = second - first, before = now - secondMove + firstMove;
  // Fingers spreading from 200 to 220 give -0.2 at a zoomSpeed of 0.01, so a distance of 10
  // becomes 8.
  const float nearer = (glm::length(before) - glm::length(now)) * zoomSpeed;
  const Vec3 away = (targetTrans->Pos() - targetPosition) * (1 + nearer);
  // A zoom that would leave the range is dropped whole, not clamped. With both distances left at 0
  // none passes.
  if (const float distance = glm::length(away); distance > minDistance && distance < maxDistance)
    targetTrans->SetPos(targetPosition + away);

  const float twist = glm::degrees(std::atan2(now.y, now.x) - std::atan2(before.y, before.x));
  // The angle jumps at half a turn: from 179 to -179 degrees the difference is -358, which
  // remainder brings back to 2.
  TurnAbout(*targetTrans, targetPosition, {0, 1, 0}, rotateYSpeed * std::remainder(twist, 360.0f));

  if (firstMove.y * secondMove.y <= 0) return;
  const float less = std::abs(firstMove.y) < std::abs(secondMove.y) ? firstMove.y : secondMove.y;
  const float angle = Angles(targetTrans->Turn()).x;
  // Only the part of the tilt that the limits allow is left. At angle 50, a wish for 65 and
  // maxXAngle 60, tilt is -10 and the camera turns by 10.
  const float tilt = angle - glm::clamp(angle - less * rotateXSpeed, minXAngle, maxXAngle);
  TurnAbout(*targetTrans, targetPosition, targetTrans->Turn() * Vec3(1, 0, 0), -tilt);
}

void MMoveController::Glide() {
  Vec3 step = _lastMovingVector * panFriction;
  bool isOver = false;
  for (int i = 0; isPannigLimit && i < 3; ++i) {  // whoever has gone too far is drawn back
    const float below = targetPosition[i] - pannigMinArea[i], above = targetPosition[i] - pannigMaxArea[i];
    // Step subtracts, so a negative step raises the position. At 5 below the minimum the pull is
    // -0.11; the constant 0.01 keeps it from fading out just before the edge.
    if (below < 0) step[i] += below * 0.02f - 0.01f;
    if (above > 0) step[i] += above * 0.02f + 0.01f;
    isOver |= below < 0 || above > 0;
  }
  Step(step);
  glides = isOver || glm::length(_lastMovingVector) > 0.01f;
}

// ---------------------------------------------------------------- to show something off

void MDemoCamera::FirstFrame() {
  start = {object->Pos(), object->Turn()};
  if (Pivot) pivotStart = {Pivot->Pos(), Pivot->Turn()};
}
void MDemoCamera::ResetView() {
  object->SetPos(start.pos);
  object->SetTurn(start.turn);
  if (Pivot) {
    Pivot->SetPos(pivotStart.pos);
    Pivot->SetTurn(pivotStart.turn);
  }
  // Without this the leftover speeds would carry the restored view away again.
  orbitAcceleration = panAcceleration = Vec2(0);
  zoomAcceleration = 0;
}

void MDemoCamera::Feel(const List<Pointer>& fingers) {
  if (fingers.empty()) return;
  constexpr float farthest = 150;  // pixels a frame
  const Vec2 move = glm::clamp(fingers[0].move, Vec2(-farthest), Vec2(farthest));
  if (fingers.size() == 1) {
    // The clamp holds for what one frame adds, not for the sum: a move of 20 at strength 3 adds 50
    // instead of 60.
    orbitAcceleration += glm::clamp(Vec2(move.x, -move.y) * OrbitStrg, Vec2(-OrbitClamp), Vec2(OrbitClamp));
  } else {
    // Panning is stronger from further away: at distance 1.5 between 1 and 2 the strength is 0.3,
    // midway from 0.1 to 0.5. The two distances must differ.
    const float away = (glm::distance(object->Pos(), Pivot->Pos()) - ZoomDistMin) / (ZoomDistMax - ZoomDistMin);
    panAcceleration = -move * glm::mix(PanStrgMin, PanStrgMax, glm::clamp(away, 0.0f, 1.0f));
  }
}

void MDemoCamera::EachFrame() {
  if (!Pivot) return;
  Feel(Input::Fingers());
  const float seconds = Time::Frame(), tilt = Angles(object->LocalTurn()).x;
  float& up = orbitAcceleration.y;
  // Angles above 180 stand for tilts the other way, so 300 is 60 degrees past level on that side.
  // Only speed leading further out is cut; at 62 the way back stays open.
  if ((tilt >= XMax && tilt < 180 && up > 0) || (tilt > 180 && tilt <= XMin && up < 0)) up = 0;
  TurnAbout(*object, Pivot->Pos(), object->Turn() * Vec3(1, 0, 0), up * seconds);
  TurnAbout(*object, Pivot->Pos(), {0, 1, 0}, orbitAcceleration.x * seconds);

  const Vec3 step = object->Turn() * Vec3(panAcceleration * seconds, 0);
  Pivot->SetPos(Pivot->Pos() + step);
  object->SetPos(object->Pos() + step);

  zoomAcceleration = glm::clamp(zoomAcceleration + Input::Wheel() * ZoomStrg, -ZoomClamp, ZoomClamp);
  const float distance = glm::distance(object->Pos(), Pivot->Pos());
  // Each direction has its own limit, so a camera that is too near can still back off.
  if (zoomAcceleration > 0 ? distance >= ZoomDistMin : distance <= ZoomDistMax)
    object->SetPos(object->Pos() + object->Forward() * zoomAcceleration * seconds);

  // At 8 and a frame of 0.02 seconds, 0.84 of the speed is kept. The clamp stops a long frame from
  // reversing it.
  const float kept = 1 - glm::clamp(Decceleration * seconds, 0.0f, 1.0f);
  orbitAcceleration *= kept;
  panAcceleration *= kept;
  zoomAcceleration *= kept;
}

void MMoveControllerReceiver::FirstFrame() {
  if (!useBoxCollider) return;
  Ref<Collider> box = object->Get<Collider>();
  if (!box) box = object->Add<Collider>();
  box->center = center;
  box->size = size;
}
void MMoveControllerReceiver::On(Act act, const Pointer&) {
  const bool isDown = act == Act::Down;
  Log(Level::Info,
      std::string("[MMoveControllerReceiver] OnPointer") + (isDown ? "Down" : "Up") + "() : " + object->name);
  // Takes lets only Down and Up through, so anything but Down is a release. The flag is static and
  // holds for every MMoveController.
  MMoveController::isEnable = isDown;
}

void MCameraMover::LateFrame() {
  if (!PositionTarget) return;
  const Vec3 target = PositionTarget->Pos();
  // When both targets are the same object the difference is 0, and just the offset is turned with
  // it.
  object->SetPos(RotationTarget ? RotationTarget->ToWorld(target - RotationTarget->Pos() + cameraPosOffset)
                                : target + cameraPosOffset);
  // Comes after SetPos because the direction is measured from the new place.
  object->SetTurn(Facing(target + lookAtOffset - object->Pos()));
}

}
