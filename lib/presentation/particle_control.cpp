/*
 * Plays a particle effect from a table row, or from defaults when the key has none, mixed with
 * what the caller adds. The calls end in PlayRow, which settles where the effect belongs, creates
 * it, places it, sets its times and movement and then starts the sound. A row with a count above
 * one that comes by Play goes through Repeat, and the caller gets an empty lease.
 */
#include "lib/presentation/particle_control.h"

#include "engine/sound/sound.h"
#include "lib/assets/built_in_control.h"
#include "lib/core/util/number_text.h"
#include "lib/presentation/camera/camera_control.h"

namespace M {

namespace {

const ParticleData* RowOf(const std::string& key) {
  // Read once at the first call and never freed, so the pointers given out stay good to the end.
  static const auto& rows = *new auto(BuiltInControl::Read<Dict<std::string, ParticleData>>("particleDataDic"));
  return rows.Find(key);
}
// A key without a row, say Spark, becomes the runtime row of Prefab/Particle/Spark; PlayRow then
// asks that template for target and duration.
ParticleData RowOrTemplate(const std::string& key) {
  if (const ParticleData* row = RowOf(key)) return *row;
  ParticleData row;
  row.path = "Prefab/Particle/" + key;
  row.isRuntime = true;
  return row;
}

void Place(AutoRecycleParticle& effect, const ParticleData& row, ATTACH_TARGET target, const ParticleOption& option) {
  using enum ATTACH_TARGET;
  Object& object = *effect.object;
  Vec3 place = row.position;
  if (target != GROUND) place += option.offset;
  // For a runtime row the local place that the new object already has counts too.
  if (row.isRuntime && (target == WORLD || target == SOURCE || target == GROUND)) place += object.LocalPos();
  if (target == WORLD || target == GROUND) {
    // Without a start the place is taken as a point of the world.
    object.SetPos(option.start ? place + option.start->Pos() : place);
  } else {
    auto character = target == CHARACTER_HEAD && PresentationNeeds::character
                         ? PresentationNeeds::character(option.sourceID)
                         : nullptr;
    if (character) place.y += character->Height();
    object.SetLocalPos(place);
  }
  // A local turn goes with the parent. Other table rows get a turn in the world, whatever way the
  // parent faces, and other runtime effects keep the one they have.
  if (target == CHARACTER_ROTATE)
    object.SetLocalTurn(FromAngles(row.rotation));
  else if (!row.isRuntime)
    object.SetTurn(FromAngles(row.rotation));
}

void SetMovement(AutoRecycleParticle& effect, const ParticleData& row, const ParticleOption& option) {
  using enum PARTICLE_MODE;
  switch (row.mode) {
    case NORMAL:
      return;
    case MOVE_FORWARD:
      return effect.SetMoveForward(row.speed);
    case FOLLOW:
      return effect.SetFollowTarget(option.target, row.position, row.speed, false);
    case FOLLOW_AND_DESTROTY:
    case FOLLOW_AND_DESTROTY_FROM_SOURCE:
      return effect.SetFollowTarget(option.target, row.position, row.speed, true);
    case BEZIER:
      return effect.SetBezireTarget(option.target, row.offset, row.speed, row.moveDuration);
    case PARABOLA:
      return effect.SetParabolaTarget(option.target, row.offset.y, row.moveDuration);
  }
}

Lease<AutoRecycleParticle> PlayRow(const std::string& key, ParticleData row, ParticleOption option) {
  using enum ATTACH_TARGET;
  if (row.isRuntime)
    if (auto pattern = Resources::Template(row.path)) {
      auto usual = pattern->Get<AutoRecycleParticle>();
      row.target = usual ? usual->attach : WORLD;
      if (usual) row.duration = usual->duration;
    }
  ATTACH_TARGET target = row.target;
  // The source has to become the start here, before Create and Place read it.
  if (row.mode == PARTICLE_MODE::FOLLOW_AND_DESTROTY_FROM_SOURCE) {
    if (option.source) option.start = option.source;
    target = SOURCE;
  }
  // A table row without a target plays nothing; a runtime one may go on, held by the start.
  if (target == NONE && !row.isRuntime) return {};
  const bool isInWorld = target == WORLD || target == GROUND;
  auto effect = AutoRecycleParticle::Create(row.path, isInWorld ? Ref<Object>() : option.start);
  if (!effect) return {};
  Place(*effect, row, target, option);
  // Only exactly −1 falls back to the row, so a delay of 0 from the caller counts.
  effect->SetDelay(option.delay == -1 ? row.delay : option.delay);
  effect->SetDuration(option.duration == -1 ? row.duration : option.duration);
  effect->lookForward = row.lookForward;
  if (row.useCurve) effect->SetCurve(row.curve);
  // Last of the settings, because it may end the effect, and the lease is then empty.
  SetMovement(*effect, row, option);
  if (effect) Sound::PlayAt("SHOW_" + key, effect->object->Pos());  // with nobody to fly to it's gone
  return effect;
}

// Takes copies, because it goes on after the caller's references are gone.
Task<> Repeat(std::string key, ParticleData row, ParticleOption option) {
  // Remembered now, since a start that is destroyed later looks like one that was never given.
  const bool hasStart = bool(option.start);
  for (int i = 0; i < row.count; ++i) {
    if (hasStart && !option.start) co_return;
    PlayRow(key, row, option);
    co_await Delay(row.interval);
  }
}

}

Lease<AutoRecycleParticle> ParticleControl::Play(const std::string& particleKey, const ParticleOption& option) {
  const ParticleData row = RowOrTemplate(particleKey);
  if (row.count <= 1) return PlayRow(particleKey, row, option);
  Repeat(particleKey, row, option);
  return {};
}
Lease<AutoRecycleParticle> ParticleControl::PlayWithCharacter(const std::string& particleKey,
                                                              Ref<ICharacterActor> character, float duration) {
  if (particleKey.empty() || !character) return {};
  // Goes past the count, so even a repeating row plays once here.
  return PlayRow(particleKey, RowOrTemplate(particleKey),
                 {.start = character->MoveTrans(), .sourceID = character->CharacterID(), .duration = duration});
}
Lease<AutoRecycleParticle> ParticleControl::PlayWithDuration(const std::string& particleKey, float duration) {
  return Play(particleKey, {.duration = duration});
}
Lease<AutoRecycleParticle> ParticleControl::PlayWithSource(const std::string& particleKey,
                                                           const std::string& sourceName) {
  auto source = Object::Named(sourceName);
  return source ? Play(particleKey, {.start = source}) : Lease<AutoRecycleParticle>();
}
Lease<AutoRecycleParticle> ParticleControl::PlayWithCameraTarget(const std::string& particleKey) {
  const auto& rig = CameraControl::MainCameraSet;
  return Play(particleKey, {.start = rig ? rig->target : nullptr});
}

std::string ParticleControl::ParseOption(ParticleOption& option, const std::string& text) {
  const auto parts = Split(text, ':');
  // "Spark:2:0.5" sets a duration of 2 and a delay of 0.5; with one part, or more than three, the
  // option stays as it was.
  if (parts.size() == 2 || parts.size() == 3) option.duration = ParseNumber<float>(parts[1]);
  if (parts.size() == 3) option.delay = ParseNumber<float>(parts[2]);
  return std::string(parts[0]);
}

}
