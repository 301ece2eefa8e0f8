#include "lib/core/util_transform.h"

#include "engine/ui/rect.h"
#include "lib/core/object_pool.h"

namespace M {

namespace {

template <class F> void EachChildFromLast(const Ref<Object>& parent, F action) {
  const List<Ref<Object>> children = parent->Children();
  for (size_t i = children.size(); i-- > 0;)
    if (children[i]) action(children[i]);
}

}

void MUtilTransform::RecycleAllChildTransform(const Ref<Object>& parent) {
  EachChildFromLast(parent, [](const Ref<Object>& child) {
    if (!MObjectPool::Recycle(child) && child) child->DestroyNow();
  });
}
void MUtilTransform::DestroyAllChildTransform(const Ref<Object>& parent) {
  EachChildFromLast(parent, [](const Ref<Object>& child) { child->DestroyNow(); });
}

void MUtilTransform::SetAnchor(Rect& rect, AnchorPreset preset) {
  static constexpr Vec2 presets[][2] = {{{0, 0}, {1, 1}}, {{1, 1}, {1, 1}}, {{1, 0}, {1, 0}}, {{1, 0}, {1, 1}},
                                        {{0, 0}, {0, 0}}, {{0, 1}, {0, 1}}, {{0, 0}, {0, 1}}};
  const auto which = static_cast<size_t>(preset);
  if (which < std::size(presets)) rect.at.min = presets[which][0], rect.at.max = presets[which][1];
}
void MUtilTransform::SetAnchorWithOffset(Rect& rect, AnchorPreset preset, Vec2 offsetMin, Vec2 offsetMax) {
  SetAnchor(rect, preset);
  rect.inset = {};
  rect.size = offsetMax - offsetMin;
  rect.pos = offsetMin + rect.size * rect.at.pivot;
}
void MUtilTransform::SetAnchorWithZeroOffset(Rect& rect, AnchorPreset preset) {
  SetAnchorWithOffset(rect, preset, Vec2(0), Vec2(0));
}

void MUtilTransform::SetGlobalScale(Object& object, Vec3 globalScale) {
  const Vec3 before = object.Scale();
  object.SetScale(Vec3(1));
  const Vec3 above = object.WorldScale();
  Vec3 scale;
  for (int axis = 0; axis < 3; ++axis) scale[axis] = above[axis] == 0 ? before[axis] : globalScale[axis] / above[axis];
  object.SetScale(scale);
}

std::string MUtilTransform::GetAllParentPath(const Ref<Object>& object) {
  if (!object) return {};
  const auto parent = object->Parent();
  return parent ? GetAllParentPath(parent) + "/" + object->name : object->name;
}

Ptr<Tween> MUtilTransform::MoveBezierCurves(Ref<Object> moving, Vec3 target, Vec3 offset, float duration, float amplify,
                                            Ease ease) {
  for (int axis = 0; axis < 3; ++axis) offset[axis] += Random::Real(-amplify, amplify);
  return Along(moving, {offset, target}, 10, {.seconds = duration, .ease = std::move(ease)});
}

void MUtilEngine::CopyTransform(Object& changed, const Object& from) {
  auto to = changed.Get<Rect>(), source = from.Get<Rect>();
  if (to && source) {
    to->at.min = source->at.min, to->at.max = source->at.max, to->inset = source->inset;
    to->pos = source->pos, to->size = source->size, to->z = source->z;
  } else {
    changed.SetLocalPos(from.LocalPos());
  }
  changed.SetLocalTurn(from.LocalTurn());
  changed.SetScale(from.Scale());
}

List<Vec3> MUtilEngine::ToVectorList(const Floats& xyz) {
  List<Vec3> points;
  for (size_t i = 0; i + 2 < xyz.size(); i += 3) points.push_back({xyz[i], xyz[i + 1], xyz[i + 2]});
  return points;
}
List<Vec3> MUtilEngine::ToVectorListWithoutY(const Floats& xz) {
  List<Vec3> points;
  for (size_t i = 0; i + 1 < xz.size(); i += 2) points.push_back({xz[i], 0, xz[i + 1]});
  return points;
}
List<Vec3> MUtilEngine::ToVectorList(const List<Floats>& xyz) {
  List<Vec3> points;
  for (auto& point : xyz) points.push_back(ToVector(point));
  return points;
}
List<Vec3> MUtilEngine::ToVectorXZList(const List<Floats>& xz) {
  List<Vec3> points;
  for (auto& point : xz) points.push_back({point[0], 0, point[1]});
  return points;
}
List<Vec2> MUtilEngine::ToVector2List(const List<Floats>& xy) {
  List<Vec2> points;
  for (auto& point : xy) points.push_back({point[0], point[1]});
  return points;
}

float MUtil3D::AngleRelativeXZ(Vec3 source, Vec3 target) {
  return glm::degrees(std::atan2(target.z - source.z, target.x - source.x));
}

}
