// Rays, and the one thing that falls.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct Solid;  // physics.cpp: what the physics library knows of it
struct Collider : Component {
  enum Form : uint8_t { Cube, Ball, Capsule, Shape } form = Cube;  // Shape: the mesh beside it, or the outline
  Vec3 center{0}, size{1};
  List<Vec2> outline;                     // seen from above
  bool passes = false;                    // only tells who enters and leaves
  Event<Ref<Collider>> onEnter, onLeave;  // of whatever has a Body, or of all when there is one beside it
  Box Bounds() const;
  FIELDS(Collider, Component, form, center, size, outline, passes, onEnter, onLeave)
  void Activated() override, Deactivated() override;

 private:
  friend void StepBodies();
  Ptr<Solid> solid;
  NAMES(Form, Cube, Ball, Capsule, Shape)
};
struct Falling;
struct Body : Component {  // falls, rests on "Terrain" and touches nothing else
  float mass = 1;
  bool byCode = false;  // stays where it is put
  void Push(Vec3 impulse);
  FIELDS(Body, Component, mass, byCode)
  void Activated() override, Deactivated() override;

 private:
  friend void StepBodies();
  Ptr<Falling> falling;
};
struct Hit {
  Ref<Object> object;
  Vec3 point;
  float distance = 0;
  explicit operator bool() const { return bool(object); }
};
struct Physics {
  static Hit Cast(const Ray&, float length = 1e6f, uint32_t layers = ~0u, bool passing = false);
};
int LayerNamed(std::string_view name);  // Default, Terrain, Presentation, UI3D, UI

}
