// Locks that spring open.
#pragma once
#include "engine/picture/particles.h"
#include "game/game.h"
#include "lib/core/routines/routine.h"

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
