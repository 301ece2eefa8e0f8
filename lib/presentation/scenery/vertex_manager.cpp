/*
 * Gathers explosions and masses in two bounded lists and writes their places and strengths into
 * the plant materials in each late frame. Masses are listed while they are active. An explosion is
 * listed by Apply, has its strength moved by a tween, and leaves when the tween ends or it is
 * deactivated. The static calls do nothing while there is no manager.
 */
#include "lib/presentation/scenery/vertex_manager.h"

#include "lib/core/object_pool.h"

namespace M {

namespace {

// A full list drops the newcomer for good: it isn't remembered for when a place becomes free. One
// that is listed already keeps its place and isn't doubled.
template <class T> void AddTo(List<Ref<T>>& list, const Ref<T>& one, size_t most) {
  if (list.size() < most && std::find(list.begin(), list.end(), one) == list.end()) list.push_back(one);
}

}

void VertexManager::AddExplosion(Ref<VertexExplosion> explosion) {
  if (auto manager = Instance()) AddTo(manager->_explorationObjectList, explosion, MAX_EXPLOSION);
}
void VertexManager::RemoveExplosion(Ref<VertexExplosion> explosion) {
  if (auto manager = Instance()) std::erase(manager->_explorationObjectList, explosion);
}
void VertexManager::AddMassObject(Ref<VertexMass> mass) {
  if (auto manager = Instance()) AddTo(manager->_massObjectList, mass, MAX_MASS);
}
void VertexManager::RemoveMassObject(Ref<VertexMass> mass) {
  if (auto manager = Instance()) std::erase(manager->_massObjectList, mass);
}

void VertexManager::LateFrame() {
  static const uint32_t pushes = Id("_Explosion"), strengths = Id("_ExplosionIntensity"),
                        pushCount = Id("_ExplosionCount"), masses = Id("_Mass"), massCount = Id("_MassCount");
  List<Vec4> places, strong, heavy;
  for (auto& one : _explorationObjectList)
    if (one) {
      // The radius travels as the fourth number beside the position. Both lists grow together, so
      // the same index means the same explosion.
      places.push_back(Vec4(one->object->Pos(), one->rad));
      strong.push_back(Vec4(one->inten));
    }
  for (auto& one : _massObjectList)
    if (one) heavy.push_back(Vec4(one->object->Pos() + one->offset, one->rad));
  for (auto& material : {windMaterial, massMaterial}) {
    if (!material) continue;
    // Empty lists aren't sent, but the count below always is, so a count of 0 is what ends the
    // last push.
    if (!places.empty()) {
      material->Set(pushes, places);
      material->Set(strengths, strong);
    }
    material->Set(pushCount, static_cast<float>(places.size()));
  }
  // Only this material learns of the masses; the wind material gets the explosions alone.
  if (!massMaterial) return;
  if (!heavy.empty()) massMaterial->Set(masses, heavy);
  massMaterial->Set(massCount, static_cast<float>(heavy.size()));
}

void VertexMass::Activated() { VertexManager::AddMassObject(this); }
void VertexMass::Deactivated() { VertexManager::RemoveMassObject(this); }

Ref<VertexExplosion> VertexExplosion::CreateAndAutoDestroy(Vec3 position, float, float rad) {
  // An object from the pool may still carry the values of its last use, so they are set anew, and
  // before Apply, which reads them.
  auto explosion = MObjectPool::Spawn<VertexExplosion>(PATH);
  if (!explosion) return {};
  explosion->object->SetPos(position);
  explosion->rad = rad;
  explosion->duration = 0.5f;
  explosion->intenStart = 0;
  explosion->intenEnd = 1;
  explosion->autoDestroy = true;
  explosion->Apply();
  return explosion.Get();
}

void VertexExplosion::Apply() {
  // Two tweens would both write inten, so an earlier one is ended before the strength starts over.
  if (_tween) _tween->Kill();
  inten = intenStart;
  _tween = Play(object, [this](float share) { inten = Between(intenStart, intenEnd, share); },
                {.seconds = duration, .ease = curve, .done = {this, &VertexExplosion::Ended}});
  VertexManager::AddExplosion(this);
}
void VertexExplosion::Ended() {
  _tween = nullptr;
  // It gives up its place in the list before its object goes back to the pool, where it may soon
  // be spawned for another blow.
  VertexManager::RemoveExplosion(this);
  if (autoDestroy) MObjectPool::Recycle(Lease<Object>(object));
}
void VertexExplosion::Activated() {
  if (autoStart) Apply();
}
void VertexExplosion::Deactivated() { VertexManager::RemoveExplosion(this); }

}
