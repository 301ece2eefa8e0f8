/*
 * Finds what lies under a pixel. StrikeScreens searches the canvases that are not in the world,
 * from the last shown to the first. StrikeWorld asks the signs first, then sends a ray through the
 * colliders, and lets widgets on world canvases win only where they are nearer than what the ray
 * met. If nothing is struck, a layer that is `everywhere` answers with its own object and a point
 * on the ground.
 */
#include "engine/ui/hit.h"

#include "engine/movement/physics.h"
#include "engine/ui/shown.h"

namespace M {

bool Takes(const Object& object, Act act) {
  for (Component* component : object.Components())
    if (component->Running())
      if (auto* user = component->As<PointerUser>(); user && user->Takes(act)) return true;
  return false;
}

bool Catches(const Object& object) {
  auto rect = object.Get<Rect>();
  if (rect && rect->hits) return true;
  for (Act act : {Act::Click, Act::Drag, Act::Down, Act::Up, Act::BeginDrag, Act::EndDrag})
    if (Takes(object, act)) return true;
  return false;
}

// Starts with the node itself; empty if neither it nor a parent takes the act.
Ref<Object> Taker(Ref<Object> from, Act act) {
  while (from && !Takes(*from, act)) from = from->Parent();
  return from;
}

Struck StrikeScreens(Vec2 pixel, const Object* least) {
  const Vec2 point(Ui::ToWorld(pixel));
  auto& canvases = ShownCanvases();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    if (!canvas->canvas || canvas->canvas->world) continue;
    for (auto node = canvas->nodes.rbegin(); node != canvas->nodes.rend(); ++node) {
      if (!node->blocks || !node->object || !node->object->ActiveInTree()) continue;
      // `least` needs neither to hold the point nor to catch anything, but it must block and be
      // active, and whatever comes earlier in this backward walk still wins.
      if (node->object.Get() == least || (node->Holds(point) && Catches(*node->object)))
        return {node->object, node->takes, Vec3(point, 0)};
    }
  }
  return {};
}

namespace {

// The first collider below the thing that has a running Tap on itself or above it decides.
Ref<Tap> TapOf(const Object& thing) {  // that a finger on the thing itself would meet
  for (auto& solid : thing.Below<Collider>(false))
    if (auto tap = solid->object->Above<Tap>(); tap && tap->Running()) return tap;
  return {};
}
// Signs hang over everything else in the world, but a drag that begins on one leads through the world all the same.
Struck StrikeSigns(Vec2 pixel) {
  const Vec2 point(Ui::ToWorld(pixel));
  auto& canvases = ShownCanvases();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    if (!canvas->canvas || canvas->canvas->world) continue;
    for (auto node = canvas->nodes.rbegin(); node != canvas->nodes.rend(); ++node) {
      const auto sign = node->object ? node->object->Get<SignOf>() : Ref<SignOf>();
      if (!sign || !sign->Running() || !sign->thing || !node->Holds(point)) continue;
      if (const auto tap = TapOf(*sign->thing)) return {tap->object, true, sign->thing->Pos()};
    }
  }
  return {};
}

// An empty `struck` with a short distance means that something solid ends the ray there; widgets
// beyond it are then out of reach.
struct Nearest {
  Struck struck;
  float distance = 1e6f;
};

// A solid thing hides what lies behind it; what only tells who enters, or takes no taps now, lets the ray through.
Nearest StrikeColliders(const Touches& layer, Ray ray, std::optional<Vec3>& ground) {
  float passed = 0;
  // At most 16 things are looked through, so the loop ends even if the ray keeps meeting the same
  // one.
  for (int i = 0; i < 16; ++i) {
    const Hit hit = Physics::Cast(ray, 1e6f, layer.layers, true);
    if (!hit) break;
    const auto tap = hit.object->Above<Tap>();
    // The layer's own Tap doesn't count as a thing: such a collider goes on to be treated as
    // ground.
    if (tap && tap->Running() && tap->object != layer.object)
      return {{tap->object, true, hit.point}, passed + hit.distance};
    auto collider = hit.object->Get<Collider>();
    const bool isInNobodysWay = (tap && !tap->Enabled()) || (collider && collider->passes);
    if (!isInNobodysWay) {
      ground = hit.point;
      return {{}, passed + hit.distance};
    }
    // Starts a little behind the hit, so as not to meet the same surface again. `passed` grows by
    // the same step and keeps distances measured from the camera's ray: hits after 5 and then 3
    // give 8.01.
    ray.from = hit.point + ray.along * .01f;
    passed += hit.distance + .01f;
  }
  return {};
}

void StrikeWidgets(const Touches& layer, const Camera& camera, const Ray& ray, Nearest& nearest) {
  for (auto& canvas : ShownCanvases()) {
    if (!canvas.canvas || !canvas.canvas->world) continue;
    if (!(layer.layers >> canvas.canvas->object->layer & 1)) continue;
    const glm::mat4 matrix = FromWorldCanvas(*canvas.canvas, camera);
    // A canvas squeezed flat has no inverse.
    if (glm::determinant(matrix) == 0) continue;
    const glm::mat4 back = glm::inverse(matrix);
    // The direction is transformed but not normalized, so a distance found in canvas space is also
    // the distance along the ray in the world.
    const Vec3 from(back * Vec4(ray.from, 1)), along(back * Vec4(ray.along, 0));
    if (along.z == 0) continue;
    const float distance = -from.z / along.z;  // to the canvas, which is flat
    // Behind the start, or no nearer than the best so far; at equal distance the earlier find
    // stays.
    if (distance <= 0 || distance >= nearest.distance) continue;
    const Vec2 point(from + along * distance);
    for (auto node = canvas.nodes.rbegin(); node != canvas.nodes.rend(); ++node) {
      if (!node->blocks || !node->Holds(point) || !node->object || !node->object->ActiveInTree()) continue;
      auto tap = node->object->Get<Tap>();
      if (!(tap && tap->Running()) && !Catches(*node->object)) continue;
      nearest = {{node->object, node->takes, ray.from + ray.along * distance}, distance};
      break;
    }
  }
}

}

Struck StrikeWorld(const Touches& layer, Vec2 pixel) {
  if (!layer.camera || !layer.camera->Running()) return {};
  if (auto sign = StrikeSigns(pixel)) return sign;
  const Camera& camera = *layer.camera;
  const Ray ray = camera.RayAt(pixel);
  std::optional<Vec3> ground;
  Nearest nearest = StrikeColliders(layer, ray, ground);
  StrikeWidgets(layer, camera, ray, nearest);
  if (nearest.struck || !layer.everywhere) return nearest.struck;
  // Where the ray meets y = 0: from a height of 10 with along.y = -0.5 it goes 20 along. A ray
  // that doesn't descend and met nothing solid leaves its own start as the point.
  if (!ground && ray.along.y < 0) ground = ray.from - ray.along * (ray.from.y / ray.along.y);
  return {layer.object, true, ground.value_or(ray.from)};
}

}
