// Cameras that fingers move freely, apart from the game's own rig.
#pragma once
#include "engine/ui/input.h"
#include "lib/presentation/lifetime.h"

namespace M {

// One finger pans over the ground and lets it glide, two zoom, turn about the middle and tilt.
struct MMoveController : MCacheObject {
  static inline bool isEnable = false;  // while a receiver is pressed
  float panSpeed = 0.05f, zoomSpeed = 0.01f, rotateXSpeed = 1, rotateYSpeed = 1;
  float panFriction = 1;    // a glide's speed is multiplied by it in each frame
  Ref<Object> targetTrans;  // the camera
  float minDistance = 0, maxDistance = 0, minXAngle = 0, maxXAngle = 0;
  Vec3 targetPosition{0}, panVector{1, 0, 0};
  enum TransformType : int { LOCAL, WORLD } panTransformType = LOCAL;  // LOCAL: as the camera looks
  bool isPannigLimit = false;
  Vec3 pannigMinArea{0}, pannigMaxArea{0};
  float panningOverSize = 0;  // how far beyond the area a finger can pull
  NAMES(TransformType, LOCAL, WORLD)
  FIELDS(MMoveController, MCacheObject, panSpeed, zoomSpeed, rotateXSpeed, rotateYSpeed, panFriction, targetTrans,
         minDistance, maxDistance, minXAngle, maxXAngle, targetPosition, panVector, panTransformType, isPannigLimit,
         pannigMinArea, pannigMaxArea, panningOverSize)
  void FirstFrame() override { LookAtTarget(); }
  void EachFrame() override;
  void Pan(Vec2 move), Pinched(Vec2 first, Vec2 second, Vec2 firstMove, Vec2 secondMove), Glide();

 private:
  Vec3 Limited(Vec3 step) const;
  void Step(Vec3), LookAtTarget(), TurnAbout(Vec3 axis, float degrees);
  Vec3 _lastMovingVector{0};
  bool wasTouched = false, glides = false;
};

struct MMoveControllerReceiver : Component, PointerUser {
  FIELDS(MMoveControllerReceiver, Component, PointerUser)
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up; }
  void On(Act act, const Pointer&) override { MMoveController::isEnable = act == Act::Down; }
};

struct MCameraMover : Component {  // keeps a camera beside something and turned to it
  Vec3 cameraPosOffset{0}, lookAtOffset{0};
  Ref<Object> PositionTarget, RotationTarget;  // RotationTarget: the offset turns with it
  FIELDS(MCameraMover, Component, cameraPosOffset, lookAtOffset, PositionTarget, RotationTarget)
  void LateFrame() override;
};

}
