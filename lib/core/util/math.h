// Angles in degrees, points turned about points, what a matrix is made of.
#pragma once
#include <glm/mat4x4.hpp>

#include "engine/app/object.h"

namespace M {

struct MUtilMath {
  static float AngleXZ(Vec3 from, Vec3 to);  // from +z toward +x
  // Whether a point lies in the arc of so many degrees about the way from the centre to the target.
  static bool IsContainsAngle(Vec2 circleCenter, Vec2 circleTarget, float arcAngle, Vec2 checkPos);
  static bool IsContainsAngle(float sourceAngle, float arcAngle, float checkAngle);
};

struct MUtil3D {
  static float AngleRelativeXY(Vec3 source, Vec3 target), AngleRelativeXZ(Vec3 source, Vec3 target);  // from +x
  static Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Quat turn) { return pivot + turn * (point - pivot); }
  static Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles) {
    return RotatePointAroundPivot(point, pivot, FromAngles(angles));
  }
  static Vec3 GetPosition(const glm::mat4& matrix) { return matrix[3]; }
  static Vec3 GetScale(const glm::mat4&);
  static Quat GetRotation(const glm::mat4&);  // of a matrix that does not scale
  static void FromMatrix4x4(Object&, const glm::mat4&);
  static Vec3 ToXZ(Vec2 flat) { return {flat.x, 0, flat.y}; }
  static Vec2 ToXZ(Vec3 point) { return {point.x, point.z}; }
  static Vec3 SetXZ(Vec3 target, Vec2 source) { return {source.x, target.y, source.y}; }
};

}
