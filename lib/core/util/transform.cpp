#include "lib/core/util/transform.h"

#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "engine/picture/draw.h"
#include "engine/ui/rect.h"
#include "lib/core/object_pool.h"
#include "lib/core/routines/routine_kinds.h"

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
  if (which < std::size(presets)) {
    rect.at.min = presets[which][0];
    rect.at.max = presets[which][1];
  }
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
Ptr<Tween> MUtilTransform::MoveBezierCurves2D(Ref<Object> moving, Vec3 target, Vec3 offset, float duration,
                                              float amplify, Ease ease) {
  offset += moving->Pos();
  for (int axis = 0; axis < 2; ++axis) offset[axis] += Random::Real(-amplify, amplify);
  return Along(moving, {offset, target}, 10, {.seconds = duration, .ease = std::move(ease)});
}

namespace {
Steps Fly(std::string path, std::function<Vec3()> from, std::function<Vec3()> to, MUtilTransform::Flight flight) {
  const auto wait = Make<MCoroutineTime>(flight.interval);
  for (int i = 0; i < flight.count; ++i) {
    if (const auto flying = MObjectPool::Spawn(path)) {
      flying->SetPos(from());
      MUtilTransform::MoveBezierCurves(Ref<Object>(flying.Get()), to(), flight.offset, flight.duration, flight.amplify,
                                       flight.ease);
    }
    co_yield wait;
  }
}
}
Ptr<MCoroutiner> MUtilTransform::MoveBezierCurves(const std::string& path, Vec3 from, Vec3 to, const Flight& flight) {
  return MCoroutiner::StartCoroutine(Fly(path, [from] { return from; }, [to] { return to; }, flight));
}
Ptr<MCoroutiner> MUtilTransform::MoveBezierCurves(const std::string& path, Ref<Object> from, Ref<Object> to,
                                                  const Flight& flight) {
  return MCoroutiner::StartCoroutine(Fly(path, [from] { return from->Pos(); }, [to] { return to->Pos(); }, flight));
}

namespace {
void Cover(const Object& tree, const Ptr<Material>& material, bool inactiveToo) {
  for (auto& renderer : tree.Below<Renderer>(inactiveToo))
    for (auto& slot : renderer->shared) slot = material;
}
}
void MUtilEngine::SetAllSharedMaterials(const Object& object, const Ptr<Material>& material) {
  Cover(object, material, false);
}
void MUtilGraphic::ChangeMaterialsRecursively(const Object& parent, const Ptr<Material>& material) {
  Cover(parent, material, true);
}
void MUtilGraphic::ChangeMaterialsRecursively(const Object& parent, std::string_view material) {
  ChangeMaterialsRecursively(parent, Material::Named(material));
}
void MUtilEngine::LoadAllMaterials(const Object& object, List<Ptr<Material>>& materials) {
  materials.clear();
  for (auto& renderer : object.Below<Renderer>(false))
    for (auto& material : renderer->Own()) materials.push_back(material);
}
void MUtilEngine::CopyTransform(Object& changed, const Object& from) {
  auto to = changed.Get<Rect>(), source = from.Get<Rect>();
  if (to && source) {
    to->at.min = source->at.min;
    to->at.max = source->at.max;
    to->inset = source->inset;
    to->pos = source->pos;
    to->size = source->size;
    to->z = source->z;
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

Vec3 MUtilEngine::ToLocalPosFromScreenPos(const Camera& camera, Vec2 screenPos, const Object& object) {
  return object.ToLocal(camera.ToWorld(Vec3(screenPos, 0)));
}
Vec3 MUtilEngine::ToLocalDeltaFromScreenDelta(const Camera& camera, Vec2 screenDelta, const Object& object) {
  const Vec3 pixel = ToLocalPosFromScreenPos(camera, {1, 1}, object) - ToLocalPosFromScreenPos(camera, {0, 0}, object);
  return {screenDelta.x * pixel.x, screenDelta.y * pixel.y, 0};
}

namespace {
struct Press {
  double when = -1e9;
  Vec2 where{0};
  bool Again(Vec2 position, float threshold, float limitTime) {
    const Press before = std::exchange(*this, {Time::Real(), position});
    return when - before.when < limitTime && glm::distance(position, before.where) < threshold;
  }
};
constinit Press press, pressInArea;
}
bool MUtilEngine::CheckGUIDoubleClick(Vec2 position, float threshold, float limitTime) {
  return press.Again(position, threshold, limitTime);
}
bool MUtilEngine::CheckGUIDoubleClickWithRect(const Area& area, Vec2 position, float threshold, float limitTime) {
  return area.Holds(position) && pressInArea.Again(position, threshold, limitTime);
}

Quat MUtilEngine::GetRotateWithUpAxis(Vec3 source, Vec3 target) {
  const Vec3 way = target - source;
  const float length = glm::length(way);
  const float angle = length < 1e-15f ? 0 : glm::degrees(std::acos(std::clamp(way.x / length, -1.0f, 1.0f)));
  return FromAngles({0, way.z > 0 ? -angle : angle, 0});
}
Quat MUtilEngine::SetRotateWithUpAxis(Object& object, Vec3 target) {
  const Quat turn = GetRotateWithUpAxis(object.Pos(), target);
  object.SetTurn(turn);
  return turn;
}

}
