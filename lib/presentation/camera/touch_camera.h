// Cameras that fingers move freely, apart from the game's own rig.
#pragma once
#include "lib/presentation/lifetime.h"
#include "lib/ui/widgets/picking.h"

namespace M {

// One finger pans over the ground and lets it glide, two zoom, turn about the middle and tilt.
struct MMoveController : MCacheObject, MIEventListener {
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
  bool showDebug = false;     // a disc under each finger
  NAMES(TransformType, LOCAL, WORLD)
  FIELDS(MMoveController, MCacheObject, panSpeed, zoomSpeed, rotateXSpeed, rotateYSpeed, panFriction, targetTrans,
         minDistance, maxDistance, minXAngle, maxXAngle, targetPosition, panVector, panTransformType, isPannigLimit,
         pannigMinArea, pannigMaxArea, panningOverSize, showDebug)
  void FirstFrame() override { LookAtTarget(); }
  void EachFrame() override;
  void Pan(Vec2 move), Pinched(Vec2 first, Vec2 second, Vec2 firstMove, Vec2 secondMove), Glide();

 private:
  Vec3 Limited(Vec3 step) const;
  void Step(Vec3), LookAtTarget(), MarkFingers();
  Ref<Canvas> marks;
  Vec3 _lastMovingVector{0};
  bool wasTouched = false, glides = false;
};

struct MMoveControllerReceiver : Component, PointerUser {
  bool useBoxCollider = false;  // a box of its own catches the fingers
  Vec3 center{0}, size{1};
  FIELDS(MMoveControllerReceiver, Component, PointerUser, useBoxCollider, center, size)
  void FirstFrame() override;
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up; }
  void On(Act, const Pointer&) override;
};

struct MDemoCamera : Component {  // shows something off: one finger turns about it, two move it, the wheel goes nearer
  static constexpr float XMax = 60, XMin = 300;  // how far it tilts; degrees
  Ref<Object> Pivot;
  float OrbitStrg = 3, OrbitClamp = 50, PanStrgMin = 0.1f, PanStrgMax = 0.5f, ZoomStrg = 40, ZoomClamp = 30,
        ZoomDistMin = 1, ZoomDistMax = 2, Decceleration = 8;
  FIELDS(MDemoCamera, Component, Pivot, OrbitStrg, OrbitClamp, PanStrgMin, PanStrgMax, ZoomStrg, ZoomClamp, ZoomDistMin,
         ZoomDistMax, Decceleration)
  METHODS(MDemoCamera, ResetView)
  void FirstFrame() override, EachFrame() override;
  void ResetView();  // as it was in the beginning

 private:
  struct Pose {
    Vec3 pos{0};
    Quat turn{1, 0, 0, 0};
  };
  void Feel(const List<Pointer>&);
  Pose start, pivotStart;
  Vec2 orbitAcceleration{0}, panAcceleration{0};
  float zoomAcceleration = 0;
};

struct MCameraMover : Component {  // keeps a camera beside something and turned to it
  Vec3 cameraPosOffset{0}, lookAtOffset{0};
  Ref<Object> PositionTarget, RotationTarget;  // RotationTarget: the offset turns with it
  FIELDS(MCameraMover, Component, cameraPosOffset, lookAtOffset, PositionTarget, RotationTarget)
  void LateFrame() override;
};

}
