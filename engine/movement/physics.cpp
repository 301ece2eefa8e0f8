/*
 * Casts rays at colliders, lets bodies fall onto the ground and tells areas who enters and leaves,
 * all in one Bullet world made on first use. An active Collider owns a Solid, which lists itself
 * in that world and rebuilds its shape when Refresh finds a change. An active Body owns a Falling,
 * a sphere that stands for it in the simulation. StepBodies tells the areas first, then refreshes
 * the solids, copies places into Bullet, steps, and copies them back; Cast refreshes what it may
 * hit by itself.
 */
#include "engine/movement/physics.h"

#include <btBulletDynamicsCommon.h>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/models/model.h"
#include "engine/picture/models/shapes.h"

namespace M {

namespace {

// The position in this list is the layer's number and its bit in a mask, so "Terrain" is 1;
// reordering changes both.
constexpr std::string_view layerNames[] = {"Default", "Terrain", "Presentation", "UI3D", "UI"};
enum Group { ground = 1, others = 2, falling = 4 };  // only what falls touches anything, and only the ground

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btTransform ToBullet(Vec3 pos, Quat turn) {
  return btTransform(btQuaternion(turn.x, turn.y, turn.z, turn.w), ToBullet(pos));
}

struct World {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  // Declared after the parts it is given, since members are built in this order.
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
  std::vector<Solid*> solids;
  // Counts the living Falling objects; at zero StepBodies skips the simulation.
  int falling = 0;
  World() {
    world.setGravity({0, -9.81f, 0});
    // Bullet then refits the boxes of active objects only; a solid that has changed gets a new one
    // by being taken out and added again.
    world.setForceUpdateAllAabbs(false);
  }
};
World& TheWorld() {
  static auto& world = *new World;
  return world;
}

// The corners of an outline's side walls and lids, or of the mesh beside the collider: three a triangle.
std::vector<Vec3> Corners(const Collider& collider) {
  std::vector<Vec3> corners;
  if (!collider.outline.empty()) {
    const auto& outline = collider.outline;
    const Vec3 up(0, collider.size.y / 2, 0);
    auto at = [&](size_t i) {
      return collider.center + Vec3(outline[i % outline.size()].x, 0, outline[i % outline.size()].y);
    };
    for (size_t i = 0; i < outline.size(); ++i) {
      const Vec3 a = at(i), b = at(i + 1);
      // Two triangles make the wall between neighbouring points, and the modulo in at closes the
      // ring.
      corners.insert(corners.end(), {a - up, b - up, b + up, a - up, b + up, a + up});
      // The lids are fans from the first point. Of four points, i = 1 and 2 fill each lid, and i =
      // 3 adds a triangle without area.
      if (i > 0) corners.insert(corners.end(), {at(0) + up, a + up, b + up, at(0) - up, a - up, b - up});
    }
  } else if (auto renderer = collider.object->Get<Renderer>(); renderer && renderer->mesh) {
    for (auto& part : renderer->mesh->parts)
      for (uint32_t corner : part) corners.push_back(renderer->mesh->points[corner]);
  }
  return corners;
}

}

struct Solid : Counted {
  explicit Solid(Collider& collider) : collider(collider) {
    // Leads a ray's hit from the Bullet object back to its Solid.
    object.setUserPointer(this);
    TheWorld().solids.push_back(this);
  }
  ~Solid() override {
    Withdraw();
    std::erase(TheWorld().solids, this);
  }
  // Passable colliders are seen only when the caller asks for them with passing.
  bool SeenBy(uint32_t layers, bool passing) const {
    return layers >> collider.object->layer & 1 && (passing || !collider.passes);
  }
  void Refresh() {  // to where it stands now
    Now now{collider.form, collider.center, collider.size, collider.object->Matrix(), collider.object->layer};
    // Without a shape it tries again each time, as a mesh may have turned up since.
    if (shape && now == known) return;
    Withdraw();
    known = now;
    Build();
    if (!shape) return;
    object.setCollisionShape(shape.get());
    // Other solids get an empty mask and stop nothing that falls, yet rays find them, because
    // Nearest does its own filtering.
    const bool isGround = now.layer == LayerNamed("Terrain") && !collider.passes;
    TheWorld().world.addCollisionObject(&object, isGround ? ground : others, isGround ? falling : 0);
  }
  const btCollisionObject& Object() const { return object; }
  bool Present() const { return bool(shape); }

  Collider& collider;
  List<Ref<Collider>> inside;  // of one that tells

 private:
  // What the present shape was built from; anything new that Build reads from the collider belongs
  // here too, or Refresh will miss its changes.
  struct Now {
    Collider::Form form;
    Vec3 center, size;
    glm::mat4 matrix;
    int layer;
    bool operator==(const Now&) const = default;
  };
  // A shape is set exactly while the object is in the world. The object has to leave before the
  // shape goes, and the shape before the triangles it points to.
  void Withdraw() {
    if (shape) TheWorld().world.removeCollisionObject(&object);
    shape.reset();
    triangles.reset();
  }
  void Build() {
    const glm::mat3 axes(known.matrix);
    // A Bullet transform carries no scale, so the lengths of the axes go into the size.
    const Vec3 scale(glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2])), size = known.size * scale;
    if (scale.x == 0 || scale.y == 0 || scale.z == 0) return;  // nothing to hit
    const Vec3 middle(known.matrix * Vec4(known.center, 1));
    object.setWorldTransform(ToBullet(middle, collider.object->Turn()));  // these forms look the same when mirrored
    switch (known.form) {
      case Collider::Cube:
        shape = std::make_unique<btBoxShape>(ToBullet(size / 2.0f));
        break;
      case Collider::Ball:
        shape = std::make_unique<btSphereShape>(std::max({size.x, size.y, size.z}) / 2);
        break;
      case Collider::Capsule: {
        const float width = std::max(size.x, size.z);
        // Bullet's height leaves out the round ends: a size of 1 by 2 by 1 gives radius 0.5 and
        // height 1, 2 in all. Anything lower than it is wide becomes a ball.
        shape = std::make_unique<btCapsuleShape>(width / 2, std::max(0.0f, size.y - width));
        break;
      }
      case Collider::Shape:
        return BuildTriangles();
    }
  }
  void BuildTriangles() {
    const auto corners = Corners(collider);
    if (corners.size() < 3) return;
    triangles = std::make_unique<btTriangleMesh>();
    auto place = [&](Vec3 corner) { return ToBullet(Vec3(known.matrix * Vec4(corner, 1))); };
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
      triangles->addTriangle(place(corners[i]), place(corners[i + 1]), place(corners[i + 2]));
    // The corners are already in world space, mirroring and skew included, so the transform that
    // Build set must be undone.
    object.setWorldTransform(btTransform::getIdentity());
    shape = std::make_unique<btBvhTriangleMeshShape>(triangles.get(), true);
  }
  btCollisionObject object;
  std::unique_ptr<btTriangleMesh> triangles;
  std::unique_ptr<btCollisionShape> shape;
  Now known{};
};

// The shape itself waits for the first Refresh.
void Collider::Activated() { solid = Make<Solid>(*this); }
void Collider::Deactivated() { solid = nullptr; }

Box Collider::Bounds() const {
  Box box{center - size / 2.0f, center + size / 2.0f};
  if (form == Shape) {
    const auto corners = Corners(*this);
    // Starts from a real corner, so that size has no say in the box unless there are no corners.
    if (!corners.empty()) box = {corners[0], corners[0]};
    for (Vec3 corner : corners) {
      box.min = glm::min(box.min, corner);
      box.max = glm::max(box.max, corner);
    }
  }
  return Moved(box, object->Matrix());
}

namespace {

struct Nearest : btCollisionWorld::ClosestRayResultCallback {
  uint32_t layers;
  bool passing;
  Nearest(const btVector3& from, const btVector3& to, uint32_t layers, bool passing)
      : ClosestRayResultCallback(from, to), layers(layers), passing(passing) {}
  // Replaces Bullet's test of groups, by which most solids would be invisible to a ray.
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    auto* solid = static_cast<Solid*>(static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer());
    return solid && solid->SeenBy(layers, passing);
  }
};

// The part of a ray inside a box: a short ray is an exact one.
bool Clip(const Box& box, Vec3 from, Vec3 along, float& start, float& end) {
  for (int i = 0; i < 3; ++i) {
    // Parallel to these two sides: the ray is between them all the way or not at all, and dividing
    // by zero is avoided.
    if (along[i] == 0) {
      if (from[i] < box.min[i] || from[i] > box.max[i]) return false;
      continue;
    }
    float in = (box.min[i] - from[i]) / along[i], out = (box.max[i] - from[i]) / along[i];
    // A ray going the negative way meets the far side first.
    if (in > out) std::swap(in, out);
    start = std::max(start, in);
    end = std::min(end, out);
  }
  return start <= end;
}

}

Hit Physics::Cast(const Ray& ray, float length, uint32_t layers, bool passing) {
  if (glm::length(ray.along) == 0) return {};
  const Vec3 along = glm::normalize(ray.along);
  // Inside out, so the first solid's box replaces it entirely.
  Box reach{Vec3(1e30f), Vec3(-1e30f)};
  for (Solid* solid : TheWorld().solids) {
    if (!solid->SeenBy(layers, passing)) continue;
    // Rays may be cast between steps, after code has moved things.
    solid->Refresh();
    if (!solid->Present()) continue;
    btVector3 min, max;
    solid->Object().getCollisionShape()->getAabb(solid->Object().getWorldTransform(), min, max);
    reach.min = glm::min(reach.min, FromBullet(min));
    reach.max = glm::max(reach.max, FromBullet(max));
  }
  // Gives flat boxes some depth; a ray onto a level floor could otherwise be cut down to a single
  // point.
  constexpr float margin = 0.5f;
  float start = 0, end = length;
  if (!Clip({reach.min - margin, reach.max + margin}, ray.from, along, start, end)) return {};

  const btVector3 from = ToBullet(ray.from + along * start), to = ToBullet(ray.from + along * end);
  Nearest nearest(from, to, layers, passing);
  TheWorld().world.rayTest(from, to, nearest);
  if (!nearest.hasHit()) return {};
  auto* solid = static_cast<Solid*>(nearest.m_collisionObject->getUserPointer());
  // The fraction belongs to the shortened ray: from 5 to 15, a fraction of 0.3 is a distance of 8.
  const float distance = start + (end - start) * nearest.m_closestHitFraction;
  return {solid->collider.object, ray.from + along * distance, distance};
}

int LayerNamed(std::string_view name) {
  const auto found = std::find(std::begin(layerNames), std::end(layerNames), name);
  if (found == std::end(layerNames)) throw Error("no layer " + std::string(name));
  return static_cast<int>(found - std::begin(layerNames));
}

struct Falling : Counted {
  explicit Falling(Body& owner) : owner(owner) {
    const auto collider = owner.object->Get<Collider>();
    const Box bounds = collider ? collider->Bounds() : Box{Vec3(-0.25f), Vec3(0.25f)};
    const Vec3 half = glm::max((bounds.max - bounds.min) / 2.0f, Vec3(0.05f));
    // From the object's position to the sphere's centre. A cube of side 1 standing on its position
    // gives radius 0.5 and a lift of 0.5 upward.
    lift = (bounds.min + bounds.max) / 2.0f - (collider ? owner.object->Pos() : Vec3(0));
    shape = std::make_unique<btSphereShape>(std::min({half.x, half.y, half.z}));
    btVector3 inertia;
    shape->calculateLocalInertia(owner.mass, inertia);
    body = std::make_unique<btRigidBody>(owner.mass, nullptr, shape.get(), inertia);
    body->setDamping(0.05f, 0.6f);
    body->setFriction(0.8f);
    body->setRestitution(0.3f);
    TheWorld().world.addRigidBody(body.get(), falling, ground);
    ++TheWorld().falling;
  }
  ~Falling() override {
    // Bullet keeps a plain pointer, so the body leaves the world before it is destroyed.
    TheWorld().world.removeRigidBody(body.get());
    --TheWorld().falling;
  }
  void Stop() {
    body->setLinearVelocity({0, 0, 0});
    body->setAngularVelocity({0, 0, 0});
    body->clearForces();
  }
  void Before() {
    if (owner.byCode) Stop();
    const Vec3 pos = owner.object->Pos();
    // Untouched since the last step, the body keeps its speed and may stay asleep. At first left
    // is NaN, which equals nothing, so the body is placed at least once.
    if (!owner.byCode && pos == left) return;
    body->setWorldTransform(ToBullet(pos + lift, owner.object->Turn()));
    body->activate(true);
  }
  void After() {
    if (owner.byCode) return;
    // Only the position returns; the rolling of the sphere does not turn the object.
    owner.object->SetPos(FromBullet(body->getWorldTransform().getOrigin()) - lift);
    // Read back rather than reused, since setting a position may round it and Before compares
    // exactly.
    left = owner.object->Pos();
  }

  Body& owner;
  Vec3 lift{0}, left{std::numeric_limits<float>::quiet_NaN()};  // where the last step left it: moved since by code?
  std::unique_ptr<btCollisionShape> shape;
  std::unique_ptr<btRigidBody> body;
};

void Body::Activated() { falling = Make<Falling>(*this); }
void Body::Deactivated() { falling = nullptr; }
void Body::Push(Vec3 impulse) {
  // A body moved by code loses its speed before each step, so a push would come to nothing.
  if (!falling || byCode) return;
  falling->body->activate(true);
  falling->body->applyCentralImpulse(ToBullet(impulse));
}

namespace {

bool Meets(const Collider& area, const Box& other) {
  const Box own = area.Bounds();
  for (int i = 0; i < 3; ++i)
    if (own.min[i] > other.max[i] || own.max[i] < other.min[i]) return false;
  // From the middle of the area to the nearest point of the other box. For a ball of radius 1 and
  // a nearest point at (0.8, 0, 0.8) that is about 1.13, so they do not meet although their boxes
  // overlap.
  const Vec3 middle = (own.min + own.max) / 2.0f, away = glm::clamp(middle, other.min, other.max) - middle;
  const float radius = (own.max.x - own.min.x) / 2;
  if (area.form == Collider::Ball) return glm::length(away) <= radius;
  // Height is left to the box test above, so a capsule acts as an upright cylinder.
  if (area.form == Collider::Capsule) return glm::length(Vec2(away.x, away.z)) <= radius;
  if (area.form != Collider::Shape || area.outline.empty()) return true;
  // For an outline it is the middle of the other box that must lie inside.
  const Vec3 place = area.object->ToLocal((other.min + other.max) / 2.0f) - area.center;
  return Holds(area.outline, Vec2(place.x, place.z));
}

void TellWhoPasses(Collider& area, List<Ref<Collider>>& inside) {
  const bool moves = bool(area.object->Get<Body>());
  List<Ref<Collider>> now;
  for (Solid* other : TheWorld().solids) {
    if (&other->collider == &area || other->collider.passes) continue;
    // Two colliders that both lack a Body are not tested against each other.
    if ((moves || other->collider.object->Get<Body>()) && Meets(area, other->collider.Bounds()))
      now.push_back(&other->collider);
  }
  // Stored before anyone is told: a handler may destroy the area, and the list with it, so inside
  // is not touched afterwards.
  const auto before = std::exchange(inside, now);
  const Ref<Collider> held = &area;
  auto tell = [&](const auto& whom, const auto& known, Event<Ref<Collider>> Collider::* event) {
    // Tells of those in one list and not in the other, as long as the area itself still exists.
    for (auto& one : whom)
      if (held && std::find(known.begin(), known.end(), one) == known.end()) ((*held).*event)(one);
  };
  tell(before, now, &Collider::onLeave);
  tell(now, before, &Collider::onEnter);
}

}

void StepBodies() {
  World& world = TheWorld();
  // Gathered first, as handlers may create or remove colliders and so change the list of solids.
  List<Ref<Collider>> areas;
  for (Solid* solid : world.solids)
    if (solid->collider.passes && !(solid->collider.onEnter.Empty() && solid->collider.onLeave.Empty()))
      areas.push_back(&solid->collider);
  for (auto& area : areas)
    if (area && area->solid) TellWhoPasses(*area, area->solid->inside);
  if (!world.falling) return;
  for (Solid* solid : world.solids) solid->Refresh();
  const auto bodies = Object::All<Body>();
  for (auto& body : bodies) body->falling->Before();
  // With no substeps allowed, Bullet makes one step of exactly this length and does not
  // interpolate.
  world.world.stepSimulation(Time::step, 0);
  for (auto& body : bodies) body->falling->After();
}

}
