// Short scenes without a word: a flash where somebody leaves, the mark where a walk will end.
#pragma once
#include "lib/presentation/auto_recycle_particle.h"

namespace M {

struct PresentationOption {
  Ref<Object> source;  // held by it, or at its place
  std::string sourceID;
  enum ATTACH_TYPE { WORLD, SOURCE } type = WORLD;
  Vec3 pos{0};
  float duration = -1, delay = -1;
};

struct PresentationControl {  // each gives the object, which goes back to the pool by itself; none: nothing plays
  static constexpr std::string_view PATH = "Prefab/Presentation/";
  static Lease<Object> Play(const std::string& presentationKey, const PresentationOption&);
  static Lease<Object> PlayWithSource(const std::string& particleKey, const std::string& sourceName);
  static Lease<Object> PlayWorldSource(const std::string& particleKey, const std::string& sourceName);
  static Lease<Object> PlayWithCameraTarget(const std::string& particleKey);
  static Lease<Object> PlayWorldCameraTarget(const std::string& particleKey);
  static Lease<Object> PlayWithObject(const std::string& particleKey, const std::string& objKey);
  static Lease<Object> PlayWorldObject(const std::string& particleKey, const std::string& objKey);
  static Lease<Object> PlayWorldPos(const std::string& particleKey, Vec3 worldPos);
  METHODS(PresentationControl, PlayWithSource, PlayWorldSource, PlayWithCameraTarget, PlayWorldCameraTarget)
};

}
