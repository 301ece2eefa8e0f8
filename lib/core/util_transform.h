// Chores on objects of scenes and screens: emptying lists, anchors, placement, layers.
#pragma once
#include "engine/app/tween.h"

namespace M {

struct Rect;

enum class AnchorPreset { STRETCH, RIGHT_TOP, RIGHT_BOTTOM, RIGHT_STRETCH, LEFT_BOTTOM, LEFT_TOP, LEFT_STRECH };

struct MUtilTransform {
  static void RecycleAllChildTransform(const Ref<Object>& parent);  // what the pool did not spawn is destroyed
  static void DestroyAllChildTransform(const Ref<Object>& parent);
  static void SetAnchor(Rect&, AnchorPreset), SetAnchorWithOffset(Rect&, AnchorPreset, Vec2 offsetMin, Vec2 offsetMax),
      SetAnchorWithZeroOffset(Rect&, AnchorPreset);         // fills its anchors exactly
  static void SetGlobalScale(Object&, Vec3 globalScale);    // leaves an axis alone that a parent has made flat
  static std::string GetAllParentPath(const Ref<Object>&);  // Root/Child/Object
  // On a smooth line through a point near `offset`, a place in the world, to where the target stands now.
  static Ptr<Tween> MoveBezierCurves(Ref<Object> moving, Vec3 target, Vec3 offset, float duration, float amplify,
                                     Ease = {});
  static Ptr<Tween> MoveBezierCurves(Ref<Object> moving, Ref<Object> target, Vec3 offset, float duration, float amplify,
                                     Ease ease = {}) {
    return MoveBezierCurves(moving, target->Pos(), offset, duration, amplify, std::move(ease));
  }
};

struct MUtilEngine {
  static void SetLayerAllChildren(Object& object, int layerNum) { object.LayerTree(layerNum); }
  static void CopyTransform(Object& changed, const Object& from);
  // Paths of records: flat rows of numbers, or one row for each point.
  using Floats = List<float>;
  static Vec3 ToVector(const Floats& xyz) { return {xyz[0], xyz[1], xyz[2]}; }
  static List<Vec3> ToVectorList(const Floats& xyz), ToVectorListWithoutY(const Floats& xz);  // a rest is ignored
  static List<Vec3> ToVectorList(const List<Floats>& xyz), ToVectorXZList(const List<Floats>& xz);
  static List<Vec2> ToVector2List(const List<Floats>& xy);
};

struct MUtil3D {
  static float AngleRelativeXZ(Vec3 source, Vec3 target);  // degrees, from +x toward +z
  static Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Quat turn) { return pivot + turn * (point - pivot); }
  static Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles) {
    return RotatePointAroundPivot(point, pivot, FromAngles(angles));
  }
};

}
