// What gives some spots their look: plants that grow up, locks that spring open.
#pragma once
#include "engine/picture/effects.h"
#include "game/game.h"
#include "lib/core/object_pool.h"
#include "lib/core/routine.h"

class SpotObject;

class Plant : public Component {  // a sprout until the spot's duration is over
 public:
  void SetData(SpotObject&), SetPlantActive(bool isGrown), Dispose();
  FIELDS(Plant, Component)

 private:
  void CheckGrown();
  Lease<SpotObject> spotObject;
  std::optional<bool> isActive;  // grown; none: nothing stands there yet
  Lease<Object> plantObject;
};

class Restriction : public Component {  // a template's states lock and unlock it
 public:
  static constexpr const char* RESTRICTION_UNLOCK = "RESTRICTION_UNLOCK";
  Ref<Object> lockGO;
  Ref<Particles> lockParticle, unlockParticle;
  void Lock(), Unlock();
  FIELDS(Restriction, Component, lockGO, lockParticle, unlockParticle)
  METHODS(Restriction, Lock, Unlock)

 private:
  Steps Open();
};
