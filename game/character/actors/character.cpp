/*
 * Acts out in the scene what a character's data says. SetData ties the actor to its data, which
 * then calls back: after simulation to start or end the walk, and on changes of stateMap to start
 * or stop lasting effects. Movement orders go to the data's ai, while corrections and warps write
 * the position into the data and move moveTrans themselves. OnRecycle undoes all ties so that the
 * pooled actor can take other data.
 */
#include "game/character/actors/character.h"

#include "engine/sound/sound.h"
#include "game/character/actors/overlays.h"
#include "game/character/simulation/ai.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/number_text.h"
#include "lib/presentation/particle_control.h"
#include "lib/presentation/presentation_control.h"

namespace {

const uint32_t ActionID = Id("Action");

}

const AnimationTable& Character::Animations() const {
  return AnimationsOf<IAnimationMoveable, IAnimationAttackable, IAnimationActionable, IAnimationMotionable>();
}

void Character::Created() {
  AnimationBase::Created();
  moveTrans = object;
  if (!CameraTarget) CameraTarget = object;
  if (!ActionTarget) ActionTarget = object;
}

// ---------------------------------------------------------------- its data

void Character::SetData(const Ptr<CharacterData>& data) {
  // An actor that is still bound ignores further data, so its handlers are not attached twice;
  // OnRecycle has to free it first.
  if (characterData || !data) return;
  characterData = data;
  if (data->trans) moveTrans = data->trans.Get();
  materialTweener = object->Get<MaterialPropertyTweener>();
  if (!materialTweener) materialTweener = object->Add<MaterialPropertyTweener>();
  if (data->type == SIMULATE_TYPE::BOSS && animator)  // a step would carry one so large through all who stand there
    animator->instead = {{"attack", "heave"}, {"throw", "heave"}, {"slam", "heave"}};
  data->Simulated = {this, &Character::SimulatedHandler};
  data->Subscribe({this, &Character::CharacterDataRefreshHandler});
  // The subscription reports only later changes, so effects for states the data already has are
  // started here.
  ResetExplorationState();
  // Data that is already dead goes straight to Death, and spawnEvent is not raised for it.
  if (data->State().Current() == SIMULATE_STATE::DEAD)
    Death();
  else
    spawnEvent();
}

// Call it after SetData, since characterData is used here without being asked for.
void Character::SetSpotOject(const Lease<SpotObject>& spot) {
  spotObject = spot;
  characterData->flipTrans = object;
  if (characterData->ai) characterData->ai->SetScale(object->Scale());
  if (characterData->State().Current() == SIMULATE_STATE::DEAD) Death();
}

void Character::OnRecycle() {
  MObjectPool::Recycle(std::exchange(characterSignboard, {}));
  if (castGauge) castGauge->Stop();
  castGauge = {};
  if (const auto data = std::exchange(characterData, nullptr)) {
    // Simulated holds a single handler. If another one has taken the place since, it must stay, so
    // only this actor's own is cleared.
    if (data->Simulated == Callback<>(this, &Character::SimulatedHandler)) data->Simulated = {};
    data->Unsubscribe({this, &Character::CharacterDataRefreshHandler});
  }
  // characterData is already empty here, so this only kills the glide and does not snap the actor
  // to the old position.
  EndCorrection();
  // Listeners are called before the lists are cleared. They find characterData gone but moveTrans
  // still in place.
  OnRecycleEvent();
  OnFall.Clear();
  OnRecycleEvent.Clear();
  // A clip still waiting for its time would otherwise play on whichever character the actor is
  // given next.
  for (auto& delayed : std::exchange(delayedAnimations, {})) delayed->Dispose();
  ClearAllStateAndParticle();
  ResetAnimation();
  spotObject = {};
  // Only now, because ClearAllStateAndParticle looks for effects among the children of the old
  // moveTrans.
  moveTrans = object;
}

// ---------------------------------------------------------------- states that last a while

void Character::CharacterDataRefreshHandler(CharacterData&, const Events& events) {
  for (auto& event : events) {
    if (event.field != "stateMap") continue;
    if (event.type == REFRESH_TYPE::REMOVE) RemoveStateParticle(event.key);
    if (event.type == REFRESH_TYPE::ADD) AddStateParticle(event.key);
  }
}

std::string Character::CharacterID() const { return characterData ? characterData->id : ""; }
bool Character::IsMoving() const { return characterData && characterData->IsMoving(); }

// IDLE comes last, after the ACTION_END that CastStop plays, so the actor ends up idle whatever it
// was doing.
void Character::Stun() {
  CastStop();
  Stop();
  PlayAnimation("IDLE");
}

void Character::ResetExplorationState() {
  if (!characterData) return;
  ExplorationStateControl::CheckAndEndState(*characterData);
  ClearAllStateAndParticle();
  for (auto& [state, data] : characterData->stateMap) AddStateParticle(state);
}

void Character::AddStateParticle(const std::string& stateKey) {
  const auto row = StateAssetData::GetDataWithoutError(stateKey);
  if (!row || row->particle.empty()) return;
  // Effects are kept by particle, not by state: two states whose rows name the same particle share
  // one running effect, and the end of either state stops it. The reference lets a finished effect
  // be replaced in its own entry.
  Lease<AutoRecycleParticle>& running = stateParticleDic[row->particle];
  if (!running) running = ParticleControl::PlayWithCharacter(row->particle, Ref<Character>(this), 0);
}
void Character::RemoveStateParticle(const std::string& stateKey) {
  const auto row = StateAssetData::GetDataWithoutError(stateKey);
  const auto* running = row ? stateParticleDic.Find(row->particle) : nullptr;
  if (!running) return;
  if (*running) (*running)->Stop();
  stateParticleDic.Remove(row->particle);
}
void Character::ClearAllStateAndParticle() {
  for (auto& [key, particle] : std::exchange(stateParticleDic, {}))
    if (particle) particle->StopImmediate();
  if (!moveTrans) return;
  // The loop walks a copy of the children, so it holds even if stopping an effect changes the
  // list. It also catches effects that hang on moveTrans but were never entered in
  // stateParticleDic.
  for (auto& child : List<Ref<Object>>(moveTrans->Children()))
    if (auto particle = child ? child->Get<AutoRecycleParticle>() : nullptr; particle && child->Active())
      particle->StopImmediate();
}

// ---------------------------------------------------------------- walking

void Character::SimulatedHandler() {
  // Compares what the animation shows with what the data does and acts only where they differ, so
  // a walk under way is not started anew at each simulation step.
  const bool walks = GetCurrentAnimationState<MOVE_STATE>() == MOVE_STATE::MOVE;
  if (IsMoving()) {
    // Walking begins from the corrected place; a glide left running would pull against the
    // simulation.
    EndCorrection();
    if (!walks)
      for (const char* key : {"ACTION_END", "M_END", IAnimationMoveable::MOVE})
        PlayAnimation(key);  // no gesture glides
  } else if (walks) {
    PlayAnimation(IAnimationMoveable::IDLE);
  }
}

void Character::MoveTo(Vec3 target, bool isTargetClear) {
  EndCorrection();
  if (characterData && characterData->ai) characterData->ai->MoveTo(target, isTargetClear);
}
void Character::Stop() {
  EndCorrection();
  if (characterData && characterData->ai) characterData->ai->MoveStop();
  if (GetCurrentAnimationState<MOVE_STATE>() == MOVE_STATE::MOVE) PlayAnimation(IAnimationMoveable::IDLE);
}
void Character::StopWithSync() {
  Stop();
  if (characterData && characterData->ai) characterData->ai->MoveStopWithSync();
}
void Character::StopWithCorrection(Vec3 pos) {
  Stop();
  PositionSync(pos, positionSyncDuration);
}
void Character::PositionSync(Vec3 pos, float duration) {
  EndCorrection();
  // The data is at the target at once and only the picture glides after it. The ground is flat: x
  // and z of the scene are x and y of the data, so {3, 0, 7} is stored as {3, 7}.
  if (characterData) characterData->pos = {pos.x, pos.z};
  _positionSyncTween = M::MoveTo(moveTrans, pos, {.seconds = duration});
}
void Character::EndCorrection() {  // they are there: whatever comes next begins there
  // Asked before the tween is taken away, since IsCorrected looks at it. A glide cut short jumps
  // to its end; one that has finished, or never was, moves nothing.
  const bool glides = IsCorrected();
  if (auto glide = std::exchange(_positionSyncTween, nullptr)) glide->Kill();
  if (glides && characterData && moveTrans) moveTrans->SetPos({characterData->pos.x, 0, characterData->pos.y});
}
void Character::Warp(Vec3 position) {
  // Stop ends a running glide first; otherwise its tween would go on pulling the actor away from
  // the new place.
  Stop();
  if (characterData) characterData->pos = {position.x, position.z};
  moveTrans->SetPos(position);
}
void Character::WarpWithSync(Vec3 position) {
  Warp(position);
  // Follows the warp, so the data already holds the new position when the ai stops with sync.
  StopWithSync();
}
void Character::LookAt(const Lease<Object>& target) {
  if (characterData && characterData->ai) characterData->ai->LookAt(target);
}
void Character::LookAt(float angle) {
  if (characterData && characterData->ai) characterData->ai->LookAt(angle);
}
Steps Character::WaitForStop() {
  while (IsMoving()) co_yield nullptr;
}

// ---------------------------------------------------------------- acting

void Character::PlayAnimationWithParse(const std::string& key, bool isClearDelayAnim) {
  if (key.empty()) return;
  // Clearing applies to an immediate key too: with the flag set, nothing scheduled earlier can
  // break into what is played now.
  if (isClearDelayAnim)
    for (auto& delayed : std::exchange(delayedAnimations, {})) delayed->Dispose();
  const auto parts = Split(key, ':');
  if (parts.size() == 1) return void(PlayAnimation(key));
  // Finished waits are dropped here, or the list would grow with each delayed key until the actor
  // is recycled.
  std::erase_if(delayedAnimations, [](auto& one) { return one->state() != COROUTINE_STATE::PROCESSING; });
  // The wait holds a Lease and asks it again, since the actor may be gone when the time is up.
  delayedAnimations.push_back(MCoroutineTime::StartCoroutine(
      ParseNumber<float>(parts[0]), [self = Lease<Character>(this), then = std::string(parts[1])] {
        if (self) self->PlayAnimation(then);
      }));
}

void Character::Attack() {
  if (!animator) return;
  // Set before the key is played, so that the number is in place when ATTACK begins.
  animator->Set(ActionID, Random::Whole(1, attackActionCount + 1));
  PlayAnimation("ATTACK", 10);
}
void Character::Guard() {
  if (animator) animator->Trigger(Id("GuardTrigger"));
}
void Character::OnAnimationChange(const std::string&) {
  if (animator) animator->Set(Id("GuardTrigger"), false);  // or the last blow's would end what begins now
}
void Character::GetHit(int value) {
  if (animator) animator->Set(ActionID, Random::Whole(1, gethitActionCount + 1));
  if (animator && animator->Tagged(Id("IDLE"))) PlayAnimation("GET_HIT");  // else it would break off a blow
  const auto* guard = stateParticleDic.Find("GUARD_KEEP");
  // A blow of 0 shows the guard effect only while GUARD_KEEP is running: the entry must exist and
  // its effect must still be alive.
  if (value == 0 && guard && *guard) PlayParticle("GUARD");
}
void Character::Shoot() {
  // The data does not keep its target alive, so it is locked for the length of the call; without a
  // target no arrow flies.
  const auto target = characterData ? characterData->target.lock() : nullptr;
  if (!target || !target->Trans()) return;
  ParticleControl::Play("ARROW", {.start = object, .target = target->Trans()});
}

void Character::CastStart(const std::string& castAni, float duration) {
  PlayAnimation(castAni.empty() ? "SKILL_CAST" : castAni);
  // A cast begun during another takes over its gauge instead of spawning a second one.
  if (!castGauge) castGauge = MObjectPool::Spawn<CastGauge>("Prefab/UI/CastGauge", moveTrans);
  PlayParticle("CAST_1");
  if (!castGauge) return;
  castGauge->SetData(height);
  castGauge->Play(duration, [self = Lease<Character>(this)] {
    if (!self) return;
    // The gauge has run out by itself, so the handle is dropped and a later CastStop does not stop
    // it again.
    self->castGauge = {};
    self->PlayAnimation("ACTION_END");
  });
}
void Character::CastStop() {
  if (castGauge) castGauge->Stop();
  castGauge = {};
  // Played even when there was no gauge, so a cast whose gauge could not be spawned still gets its
  // end.
  PlayAnimation("ACTION_END");
}

void Character::Step() {
  PlaySound(std::string(FOOT_STEP) + "_" + DataControl::CurrentRegion());
  if (characterData && characterData->IsMine()) ParticleControl::Play("STEP", {.start = moveTrans});
}
void Character::PlaySound(const std::string& key) { Sound::PlayAt(key, moveTrans->Pos()); }
void Character::PlayParticle(const std::string& key) {
  ParticleControl::Play(key, {.start = moveTrans, .source = moveTrans, .offset = center});
}

void Character::Appear() { object->SetActive(true); }
void Character::Disappear() { object->SetActive(false); }

void Character::Death() {
  if (!characterData) return;
  // The state is set before Stop and before OnFall is raised, so listeners already find the
  // character dead.
  characterData->State().SetState(SIMULATE_STATE::DEAD);
  Stop();
  // A player vanishes at once and leaves an effect at the place. Monsters and bosses stay visible
  // here and raise OnFall for whoever listens; other types are merely stopped.
  switch (characterData->type) {
    case SIMULATE_TYPE::USER:
      Disappear();
      PresentationControl::PlayWorldPos("die", moveTrans->Pos());
      return;
    case SIMULATE_TYPE::MONSTER:
    case SIMULATE_TYPE::BOSS:
      PlayParticle(characterData->type == SIMULATE_TYPE::BOSS ? "DEAD_BOSS" : "DEAD");
      return OnFall();
    default:
      return;
  }
}
