// Chores on objects of scenes and screens: emptying lists, anchors, placement, layers.
#pragma once
#include "engine/app/tween.h"
#include "lib/core/util/math.h"

namespace M {

class MCoroutiner;
struct Camera;
struct Material;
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
  // The same upright; here `offset` begins where the object stands.
  static Ptr<Tween> MoveBezierCurves2D(Ref<Object> moving, Vec3 target, Vec3 offset, float duration, float amplify,
                                       Ease = {});
  static Ptr<Tween> MoveBezierCurves2D(Ref<Object> moving, Ref<Object> target, Vec3 offset, float duration,
                                       float amplify, Ease ease = {}) {
    return MoveBezierCurves2D(moving, target->Pos(), offset, duration, amplify, std::move(ease));
  }
  struct Flight {  // `count` copies of a template, one every `interval` seconds; each goes back to the pool by itself
    int count = 1;
    float interval = 0;
    Vec3 offset{0};
    float duration = 0, amplify = 0;
    Ease ease;
  };
  static Ptr<MCoroutiner> MoveBezierCurves(const std::string& path, Vec3 from, Vec3 to, const Flight&);
  static Ptr<MCoroutiner> MoveBezierCurves(const std::string& path, Ref<Object> from, Ref<Object> to, const Flight&);
};

struct MUtilEngine {
  static void SetLayerAllChildren(Object& object, int layerNum) { object.LayerTree(layerNum); }
  static void SetAllSharedMaterials(const Object&, const Ptr<Material>&);       // of every active renderer in the tree
  static void LoadAllMaterials(const Object&, List<Ptr<Material>>& materials);  // their own copies
  static void CopyTransform(Object& changed, const Object& from);
  static constexpr bool ContainsLayer(uint32_t layers, uint32_t others) { return layers & others; }  // any of them
  // Paths of records: flat rows of numbers, or one row for each point.
  using Floats = List<float>;
  static Vec3 ToVector(const Floats& xyz) { return {xyz[0], xyz[1], xyz[2]}; }
  static List<Vec3> ToVectorList(const Floats& xyz), ToVectorListWithoutY(const Floats& xz);  // a rest is ignored
  static List<Vec3> ToVectorList(const List<Floats>& xyz), ToVectorXZList(const List<Floats>& xz);
  static List<Vec2> ToVector2List(const List<Floats>& xy);
  static Vec3 ToLocalPosFromScreenPos(const Camera&, Vec2 screenPos, const Object&);
  static Vec3 ToLocalDeltaFromScreenDelta(const Camera&, Vec2 screenDelta, const Object&);
  // Whether this press follows the one before it at once and close by. The second kind hears presses in `area` only.
  static bool CheckGUIDoubleClick(Vec2 position, float threshold = 10, float limitTime = 0.3f);
  static bool CheckGUIDoubleClickWithRect(const Area& area, Vec2 position, float threshold = 10,
                                          float limitTime = 0.3f);
  static Quat GetRotateWithUpAxis(Vec3 source, Vec3 target);  // about the upright axis alone; +x is straight on
  static Quat SetRotateWithUpAxis(Object&, Vec3 target);
};

struct MUtilGraphic {  // of the whole tree, what is hidden included
  static void ChangeMaterialsRecursively(const Object& parent, const Ptr<Material>&);
  static void ChangeMaterialsRecursively(const Object& parent, std::string_view material);  // by its name
};

}
