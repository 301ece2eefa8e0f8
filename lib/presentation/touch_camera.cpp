/*
 * Moves a camera around a middle point by the fingers on the screen. One finger shifts camera and
 * middle together, and after it is lifted the last step is repeated as a glide; two fingers zoom,
 * turn and tilt the camera about the middle, which stays put. Every shift passes through Step,
 * which holds the middle within the area and remembers the step for the glide. A second, separate
 * component places a camera beside an object and turns it there.
 */
#include "lib/presentation/touch_camera.h"

#include <glm/gtc/constants.hpp>

#include "engine/ui/fingers.h"

namespace M {

void MMoveController::EachFrame() {
  const auto& fingers = Fingers();
  if (fingers.empty()) {
    // Only lifting a single finger starts a glide: a pinch has cleared wasTouched, so it ends
    // without one.
    glides |= std::exchange(wasTouched, false);
    if (glides) Glide();
    return;
  }
  const Pointer& first = fingers.begin()->second.pointer;
  if (fingers.size() == 1) {
    if (!std::exchange(wasTouched, true)) glides = false;
    if (isEnable && first.move != Vec2(0)) Pan(first.move);
    return;
  }
  wasTouched = false;
  const Pointer& second = std::next(fingers.begin())->second.pointer;
  if (isEnable) Pinched(first.pos, second.pos, first.move, second.move);
}

Vec3 MMoveController::Limited(Vec3 step) const {
  if (!isPannigLimit) return step;
  // Clamps where the middle would land and returns the step that leads there. With the middle at
  // 9, a maximum of 10 and an oversize of 2, a step of -5 would end at 14; it is held at 12, so -3
  // remains.
  return targetPosition -
         glm::clamp(targetPosition - step, pannigMinArea - panningOverSize, pannigMaxArea + panningOverSize);
}
void MMoveController::Step(Vec3 step) {
  _lastMovingVector = Limited(step);
  targetPosition -= _lastMovingVector;
  targetTrans->SetPos(targetTrans->Pos() - _lastMovingVector);
}
void MMoveController::LookAtTarget() {
  if (targetTrans) targetTrans->SetTurn(Facing(targetPosition - targetTrans->Pos()));
}
void MMoveController::TurnAbout(Vec3 axis, float degrees) {
  const Quat turn = glm::angleAxis(glm::radians(degrees), axis);
  targetTrans->SetPos(targetPosition + turn * (targetTrans->Pos() - targetPosition));
  targetTrans->SetTurn(turn * targetTrans->Turn());
}

void MMoveController::Pan(Vec2 move) {
  // A quarter turn lays the screen's move on the ground: about (1, 0, 0), a move of (2, 3) becomes
  // (2, 0, 3) before the speed. panVector must not be zero, as it is normalized.
  Vec3 step = glm::angleAxis(glm::half_pi<float>(), glm::normalize(panVector)) * Vec3(move, 0) * panSpeed;
  // Only the turn about the vertical is taken over, so the step stays level however far the camera
  // is tilted.
  if (panTransformType == LOCAL) step = FromAngles({0, Angles(targetTrans->Turn()).y, 0}) * step;
  Step(step);
  LookAtTarget();
}

void MMoveController::Pinched(Vec2 first, Vec2 second, Vec2 firstMove, Vec2 secondMove) {
  const Vec2 now = second - first, before = now - secondMove + firstMove;
  // Fingers that part from 100 to 150 give -0.5 at a speed of 0.01, which halves the distance to
  // the middle.
  const float nearer = (glm::length(before) - glm::length(now)) * zoomSpeed;
  const Vec3 away = (targetTrans->Pos() - targetPosition) * (1 + nearer);
  // A zoom that would reach or pass a bound is dropped whole, not shortened. With both bounds at 0
  // there is no zoom.
  if (const float distance = glm::length(away); distance > minDistance && distance < maxDistance)
    targetTrans->SetPos(targetPosition + away);

  const float twist = glm::degrees(std::atan2(now.y, now.x) - std::atan2(before.y, before.x));
  // From 179 to -179 degrees the difference is -358; the remainder makes it the 2 degrees that the
  // fingers really turned.
  TurnAbout({0, 1, 0}, rotateYSpeed * std::remainder(twist, 360.0f));

  // Tilts only if both fingers move up or both move down, and then by the smaller of the two
  // moves.
  if (firstMove.y * secondMove.y <= 0) return;
  const float less = std::abs(firstMove.y) < std::abs(secondMove.y) ? firstMove.y : secondMove.y;
  const float angle = Angles(targetTrans->Turn()).x;
  // The difference to the clamped angle is what may still be turned: at 40 degrees with a minimum
  // of 35, a move of 10 at speed 1 leaves only 5.
  const float tilt = angle - glm::clamp(angle - less * rotateXSpeed, minXAngle, maxXAngle);
  TurnAbout(targetTrans->Turn() * Vec3(1, 0, 0), -tilt);
}

void MMoveController::Glide() {
  Vec3 step = _lastMovingVector * panFriction;
  bool isOver = false;
  for (int i = 0; isPannigLimit && i < 3; ++i) {  // whoever has gone too far is drawn back
    const float below = targetPosition[i] - pannigMinArea[i], above = targetPosition[i] - pannigMaxArea[i];
    // Step subtracts, so a negative addition moves the middle up: 5 below the minimum adds -0.11.
    // The fixed part keeps the pull from fading out near the edge.
    if (below < 0) step[i] += below * 0.02f - 0.01f;
    if (above > 0) step[i] += above * 0.02f + 0.01f;
    isOver |= below < 0 || above > 0;
  }
  Step(step);
  glides = isOver || glm::length(_lastMovingVector) > 0.01f;
}

void MCameraMover::LateFrame() {
  if (!PositionTarget) return;
  const Vec3 target = PositionTarget->Pos();
  // If both targets are the same object, only the offset remains to be turned with it. The
  // position is set first, because the turn below is reckoned from it.
  object->SetPos(RotationTarget ? RotationTarget->ToWorld(target - RotationTarget->Pos() + cameraPosOffset)
                                : target + cameraPosOffset);
  object->SetTurn(Facing(target + lookAtOffset - object->Pos()));
}

}
