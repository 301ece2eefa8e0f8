// Plays effects by key: a row of the built-in table, else the template of that name.
#pragma once
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/presentation/needs.h"

namespace M {

struct ParticleData {
  std::string path;
  ATTACH_TARGET target = ATTACH_TARGET::NONE;
  Vec3 position{0}, offset{0}, rotation{0};  // offset: of a curve's middle
  PARTICLE_MODE mode = PARTICLE_MODE::NORMAL;
  bool useCurve = false;
  Ease curve;
  float delay = 0, duration = 1, moveDuration = 1, speed = 0;
  int count = 0;  // more than one: again and again, `interval` apart
  float interval = 0;
  bool lookForward = false, isRuntime = false;
  FIELDS(ParticleData, path, target, position, offset, rotation, mode, useCurve, curve, delay, duration, moveDuration,
         speed, count, interval, lookForward, isRuntime)
};

struct ParticleOption {  // what the caller adds
  Ref<Object> start, source;
  std::string sourceID;  // the character whose head is meant
  Lease<Object> target;
  Vec3 offset{0};
  float duration = -1, delay = -1;  // −1: the row's
};

struct ParticleControl {
  static Lease<AutoRecycleParticle> Play(const std::string& particleKey, const ParticleOption& = {});
  static Lease<AutoRecycleParticle> PlayWithCharacter(const std::string& particleKey, Ref<ICharacterActor>,
                                                      float duration = -1);
  static Lease<AutoRecycleParticle> PlayWithDuration(const std::string& particleKey, float duration);
  static Lease<AutoRecycleParticle> PlayWithSource(const std::string& particleKey, const std::string& sourceName);
  static Lease<AutoRecycleParticle> PlayWithCameraTarget(const std::string& particleKey);
  static std::string ParseOption(ParticleOption&, const std::string& text);  // "KEY:duration:delay" → KEY
  METHODS(ParticleControl, PlayWithCharacter, PlayWithDuration, PlayWithSource, PlayWithCameraTarget)
};

}
