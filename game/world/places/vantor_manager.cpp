/*
 * Gives a hovering model its shine and its motion. SetState goes through State, whose handler
 * picks a random colour from the list for that state, and a duration starts a wait that ends in
 * IDLE. The motion runs while the component is active: it starts a bobbing and a turning tween,
 * then draws a new colour at random intervals.
 */
#include "game/world/places/vantor_manager.h"

#include "lib/core/random_control.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/ui/object_control.h"

void VantorManager::Created() {
  State.AddStateChangeHandler({this, &VantorManager::OnState});
  if (!isPresentation) ObjectControl::Regist(MODEL_NAME, this);
}
void VantorManager::Activated() {
  if (isMotion) motion = MCoroutiner::StartCoroutine(MotionStart());
}
void VantorManager::Deactivated() {
  if (auto routine = std::exchange(motion, nullptr)) routine->Dispose();
  for (auto tween : {std::exchange(rising, nullptr), std::exchange(turning, nullptr)})
    if (tween) tween->Kill();
}

void VantorManager::SetState(STATE state, float duration) {
  // An earlier wait has to go first, or it would end the new state too soon: 5 seconds of ACTIVE
  // followed after 3 by SPECIAL would fall back to IDLE 2 seconds later.
  if (auto waiting = std::exchange(stateWait, nullptr)) waiting->Dispose();
  State.SetState(state);
  if (state != IDLE && duration > 0)
    stateWait = MCoroutineTime::StartCoroutine(duration, [self = Ref<VantorManager>(this)] {
      if (self) self->State.SetState(IDLE);
    });
}

void VantorManager::OnState(const STATE& state) {
  // RUIN has no list of its own and takes the idle colours.
  Look(state == ACTIVE ? activeMaterialList : state == SPECIAL ? specialMaterialList : idleMaterialList);
}
void VantorManager::Look(const List<Color>& looks) {
  // An empty list leaves the colour as it is.
  if (meshRenderer && !looks.empty()) meshRenderer->tint["shine"] = RandomControl::GetRandomElement(looks);
}

Steps VantorManager::MotionStart() {
  const float from = hoverTransform->LocalPos().y;
  const Quat facing = hoverTransform->LocalTurn();
  // hoverDeltaY is a height to reach, not a distance: from 0.2 with 0.5, way is 0.3 and a share of
  // 1 gives 0.5. Only y is replaced.
  rising = Play(hoverTransform,
                [hovering = hoverTransform, from, way = hoverDeltaY - from](float share) {
                  Vec3 place = hovering->LocalPos();
                  place.y = from + way * share;
                  hovering->SetLocalPos(place);
                },
                {.seconds = hoverPosDuration, .ease = Ease::inOutQuad, .loops = 0, .back = true});
  turning = Play(hoverTransform,
                 [hovering = hoverTransform, facing](float share) {
                   // The turn is added to the facing at the start, so a share of 0.25 stands 90
                   // degrees from it.
                   hovering->SetLocalTurn(facing * glm::angleAxis(glm::radians(360 * share), Vec3(0, 1, 0)));
                 },
                 {.seconds = hoverRorateDuration, .ease = Ease::inOutQuad, .loops = 0});
  while (true) {
    co_yield Make<MCoroutineTime>(Random::Real(motionDurationMin, motionDurationMax));
    Look(idleMaterialList);
  }
}
