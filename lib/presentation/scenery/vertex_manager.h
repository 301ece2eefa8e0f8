// Plants give way: pushed off by short blows, pressed down by whoever stands among them.
#pragma once
#include "engine/app/tween.h"
#include "engine/picture/draw.h"
#include "lib/core/singleton.h"

namespace M {

// A blow whose strength runs from intenStart to intenEnd within duration seconds. It counts only
// between Apply and its end; with autoDestroy its object then returns to the pool.
struct VertexExplosion : Component {
  float intenStart = 0, intenEnd = 1, rad = 5, duration = 0.5f;
  Ease curve;
  bool autoStart = false, autoDestroy = false;
  float inten = 0;  // now
  static constexpr const char* PATH = "Prefab/Effect/VertexExplosion";
  static Ref<VertexExplosion> CreateAndAutoDestroy(Vec3 position, float force, float rad);
  void Apply();
  void Activated() override;
  void Deactivated() override;
  FIELDS(VertexExplosion, Component, intenStart, intenEnd, rad, duration, curve, autoStart, autoDestroy)
  METHODS(VertexExplosion, Apply)

 private:
  void Ended();
  // Kept so that a new Apply can end the running one; null once it has run out.
  Ptr<Tween> _tween;
};

// Presses from its object's position plus offset, read anew in each frame, so it may move freely
// while active.
struct VertexMass : Component {
  Vec3 offset{0};
  float rad = 1, inten = 1;
  void Activated() override;
  void Deactivated() override;
  FIELDS(VertexMass, Component, offset, rad, inten)
};

class VertexManager : public MSingletonWithComponent<VertexManager> {
 public:
  static constexpr size_t MAX_EXPLOSION = 8, MAX_MASS = 16;  // whoever comes later is not seen
  static void AddExplosion(Ref<VertexExplosion>), RemoveExplosion(Ref<VertexExplosion>);
  static void AddMassObject(Ref<VertexMass>), RemoveMassObject(Ref<VertexMass>);
  void LateFrame() override;

 private:
  // Looked up by name when the manager is made; LateFrame passes over one that is null.
  Ptr<Material> windMaterial = Material::Named("ObjectMaterialWind"),
                massMaterial = Material::Named("ObjectMaterialWindMass");
  // Both lists hold a component at most once, in the order of arrival.
  List<Ref<VertexExplosion>> _explorationObjectList;
  List<Ref<VertexMass>> _massObjectList;
};

}
