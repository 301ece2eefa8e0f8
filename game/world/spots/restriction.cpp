/*
 * Shows a lock and opens it in steps: Unlock only starts the routine, which stops the lock's
 * particles, plays the opening ones half a second later and hides the lock after another half.
 */
#include "game/world/spots/restriction.h"

#include "game/progress/talk/tutorial_control.h"
#include "lib/core/routines/routine_kinds.h"

void Restriction::Lock() {
  lockGO->SetActive(true);
  if (lockParticle) lockParticle->Play();
}
void Restriction::Unlock() { MCoroutiner::StartCoroutine(Open()); }
Steps Restriction::Open() {
  const auto wait = Make<MCoroutineTime>(0.5f);
  if (lockParticle) lockParticle->Stop();
  co_yield wait;
  if (unlockParticle) unlockParticle->Play();
  co_yield wait;
  TutorialControl::SideTalk(RESTRICTION_UNLOCK);
  lockGO->SetActive(false);
}
