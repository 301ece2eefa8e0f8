// The actor of a character: it stands in the scene and plays what the character's data and the server's records say.
// Monsters are plain ones, players derive.
#pragma once
#include "game/game.h"
#include "lib/core/object_pool.h"
#include "lib/core/refreshable_data.h"
#include "lib/presentation/animation_base.h"
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/presentation/material_property_tweener.h"
#include "lib/presentation/needs.h"

class SpotObject;
struct CastGauge;
struct CharacterData;
struct CharacterSignboard;

struct Character : AnimationBase, ICharacterActor, IObjectPoolItem {
  static constexpr const char* FOOT_STEP = "FOOT_STEP";
  static constexpr float positionSyncDuration = 0.16f;

  // Of the template.
  float radius = 0.5f, height = 2;
  Vec3 center{0};
  Ref<Object> CameraTarget, ActionTarget;  // what cameras and effects aim at; without one, the actor
  int attackActionCount = 1, gethitActionCount = 1;
  Event<> spawnEvent;  // it appears alive

  Ptr<CharacterData> characterData;                                // none: in the pool
  Ref<Object> moveTrans;                                           // what moves: of a monster, its spot
  Dict<std::string, Lease<AutoRecycleParticle>> stateParticleDic;  // by effect
  Ref<MaterialPropertyTweener> materialTweener;
  Event<> OnFall, OnRecycleEvent;  // heard once
  Lease<CharacterSignboard> characterSignboard;
  Lease<CastGauge> castGauge;
  Lease<SpotObject> spotObject;

  void Created() override;
  virtual void SetData(const Ptr<CharacterData>&);  // once; the next after it went back to the pool
  void SetSpotOject(const Lease<SpotObject>&);
  std::string CharacterID() const override;
  Ref<Object> MoveTrans() const override { return moveTrans; }
  float Height() const override { return height; }

  void AddStateParticle(const std::string& stateKey), RemoveStateParticle(const std::string& stateKey);
  void Stun();
  void ResetExplorationState(), ClearAllStateAndParticle();

  bool IsMoving() const;
  void MoveTo(Vec3 target, bool isTargetClear = false), Stop(), StopWithSync();
  void StopWithCorrection(Vec3 pos), PositionSync(Vec3 pos, float duration), EndCorrection();
  bool IsCorrected() const { return _positionSyncTween && _positionSyncTween->Playing(); }  // glides there
  void Warp(Vec3 position), WarpWithSync(Vec3 position);
  void LookAt(const Lease<Object>& target), LookAt(float angle);
  Steps WaitForStop();
  void FootL() { Step(); }
  void FootR() { Step(); }

  // With seconds before the key, as in 2.5:SKILL_1, it is played then.
  void PlayAnimationWithParse(const std::string& key, bool isClearDelayAnim = false);
  virtual void Attack(), GetHit(int value), Death(), Appear(), Disappear(), Shoot();
  virtual void Apply() {}
  void Guard();  // after a blow: turned to the foe until the next one
  virtual void Hit() { PlaySound("HIT"); }
  void Strike() { PlaySound("WORK"); }  // with an axe, a hammer
  void GetHeal() {}
  void CastStart(const std::string& castAni, float duration), CastStop();
  void PlaySound(const std::string& key), PlayParticle(const std::string& key);
  void OnRecycle() override;
  FIELDS(Character, AnimationBase, radius, height, center, CameraTarget, ActionTarget, attackActionCount,
         gethitActionCount, spawnEvent)
  using MethodsClass = Character;
  template <class Self = Character> static std::span<const Method> Methods() {
    static constexpr Method all[] = {
        M_EACH(M_METHOD, Stop, Warp, WarpWithSync, FootL, FootR, Attack, Apply, Guard, Hit, Shoot, PlaySound,
               PlayParticle) MethodOf<Self, static_cast<void (Character::*)(float)>(&Character::LookAt)>("LookAt")};
    return all;
  }

 protected:
  const AnimationTable& Animations() const override;
  void OnAnimationChange(const std::string& key) override;

 private:
  void Step();
  void SimulatedHandler(), CharacterDataRefreshHandler(CharacterData&, const Events&);
  Ptr<Tween> _positionSyncTween;
  List<Ptr<MCoroutine>> delayedAnimations;
};
