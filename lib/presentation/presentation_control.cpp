/*
 * Spawns a prefab by its key, either held by a source or free at a place in the world, and plays
 * the sound that goes with it. The other calls choose the source or the place and leave the rest
 * to Play. A name or object key that leads to nothing plays nothing, while the camera calls go on
 * without a source.
 */
#include "lib/presentation/presentation_control.h"

#include "engine/sound/sound.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/object_control.h"

namespace M {

namespace {

using Option = PresentationOption;

Lease<Object> PlayAt(const std::string& key, Ref<Object> source, Option::ATTACH_TYPE type) {
  // Play would take a missing source as none wanted and use pos, which is 0 here.
  return source ? PresentationControl::Play(key, {.source = source, .type = type}) : Lease<Object>();
}
Ref<Object> CameraTarget() { return CameraControl::MainCameraSet ? CameraControl::MainCameraSet->target : nullptr; }

}

Lease<Object> PresentationControl::Play(const std::string& presentationKey, const PresentationOption& option) {
  const std::string path = std::string(PATH) + presentationKey;
  // Held, it is spawned under the source and isn't moved below; free, it takes the source's place
  // of this moment, or pos when there is no source.
  const bool isHeld = option.type == Option::SOURCE;
  auto effect = AutoRecycleParticle::Spawn(path, isHeld ? option.source : nullptr, isHeld);
  if (!effect) return {};
  if (!isHeld) effect->object->SetPos(option.source ? option.source->Pos() : option.pos);
  Sound::PlayAt("SHOW_" + presentationKey, effect->object->Pos());
  return effect->object;
}

Lease<Object> PresentationControl::PlayWithSource(const std::string& particleKey, const std::string& sourceName) {
  return PlayAt(particleKey, Object::Named(sourceName), Option::SOURCE);
}
Lease<Object> PresentationControl::PlayWorldSource(const std::string& particleKey, const std::string& sourceName) {
  return PlayAt(particleKey, Object::Named(sourceName), Option::WORLD);
}
Lease<Object> PresentationControl::PlayWithCameraTarget(const std::string& particleKey) {
  return Play(particleKey, {.source = CameraTarget(), .type = Option::SOURCE});
}
Lease<Object> PresentationControl::PlayWorldCameraTarget(const std::string& particleKey) {
  // The type is WORLD by default, so the effect isn't tied to the target and doesn't go along with
  // it.
  return Play(particleKey, {.source = CameraTarget()});
}
Lease<Object> PresentationControl::PlayWithObject(const std::string& particleKey, const std::string& objKey) {
  return PlayAt(particleKey, ObjectControl::Where(objKey), Option::SOURCE);
}
Lease<Object> PresentationControl::PlayWorldObject(const std::string& particleKey, const std::string& objKey) {
  return PlayAt(particleKey, ObjectControl::Where(objKey), Option::WORLD);
}
Lease<Object> PresentationControl::PlayWorldPos(const std::string& particleKey, Vec3 worldPos) {
  return Play(particleKey, {.pos = worldPos});
}

}
