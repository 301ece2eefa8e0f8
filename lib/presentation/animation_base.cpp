#include "lib/presentation/animation_base.h"

#include "engine/movement/states.h"
#include "lib/app/debug.h"
#include "lib/core/routines/routine_kinds.h"

namespace M {

using enum ANIMATOR_PROPERTY_TYPE;

AnimationAttribute::AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property)
    : stateType(stateType), animationKey(std::move(key)), propertyID(Id(property)) {}
AnimationAttribute::AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, bool value)
    : AnimationAttribute(stateType, std::move(key), property) {
  type = BOOL;
  boolValue = value;
}
AnimationAttribute::AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, int value)
    : AnimationAttribute(stateType, std::move(key), property) {
  type = INT;
  intValue = value;
}
AnimationAttribute::AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, float value)
    : AnimationAttribute(stateType, std::move(key), property) {
  type = FLOAT;
  floatValue = value;
}
AnimationAttribute::AnimationAttribute(std::string key, Method method)
    : animationKey(std::move(key)), type(INVOKE), methodInfo(method) {}

// ---------------------------------------------------------------- the keys

AnimationAttributes IAnimationMoveable::Attributes() {
  const auto family = MOVE_STATE_TYPE;
  return {{family, IDLE, "Moving", false}, {family, MOVE, "Moving", true}};
}
AnimationAttributes IAnimationLiveable::Attributes() {
  const auto family = LIVE_STATE_TYPE;
  return {{family, NONE, "eat", false}, {family, EAT, "eat", true}};
}
AnimationAttributes IAnimationMotionable::Attributes() {
  const auto family = &TypeOf<MOTION_STATE>;
  AnimationAttributes all{{family, "M_END", "MotionEndTrigger"}};
  for (int number = 1; number <= 10; ++number) {
    const std::string key = "M" + std::to_string(number);
    all.push_back({family, key, "Action", number});
    all.push_back({family, key, "MotionTrigger"});
  }
  return all;
}
AnimationAttributes IAnimationAttackable::Attributes() {
  const auto family = &TypeOf<ATTACK_STATE>;
  const char* strike = "AttackTrigger";
  AnimationAttributes all{{family, "ATTACK", "Moving", false},
                          {family, "ATTACK", strike},
                          {family, "STRONG_ATTACK", "Action", 2},
                          {family, "STRONG_ATTACK", "Weapon", 6},
                          {family, "STRONG_ATTACK", "Moving", false},
                          {family, "STRONG_ATTACK", strike},
                          {family, "GROUND_SLAM", "Action", 20},
                          {family, "GROUND_SLAM", "Weapon", 1},
                          {family, "GROUND_SLAM", "Moving", false},
                          {family, "GROUND_SLAM", strike},
                          {family, "SKILL_CAST", "Action", 10},
                          {family, "SKILL_CAST", "ActionEnd", false},
                          {family, "SKILL_CAST", strike},
                          {family, "ACTION_END", "ActionEnd", true},
                          {family, "GET_HIT", "GetHitTrigger"},
                          {family, "DEATH", "DeathTrigger"}};
  auto add = [&](const std::string& key, int action) {
    all.push_back({family, key, "Action", action});
    all.push_back({family, key, strike});
  };
  for (int number = 1; number <= 9; ++number) add("ATTACK_" + std::to_string(number), number - 1);
  for (int number = 1; number <= 4; ++number) add("SKILL_" + std::to_string(number), 10 + number);
  return all;
}
AnimationAttributes IAnimationActionable::Attributes() {
  const auto family = &TypeOf<ACTION_STATE>;
  AnimationAttributes all;
  for (auto [key, action] : std::initializer_list<std::pair<const char*, int>>{{"PICKUP", 1},
                                                                               {"ACTIVATE", 2},
                                                                               {"BOOST", 3},
                                                                               {"EAT", 5},
                                                                               {"WATERING", 6},
                                                                               {"INSTALL", 11},
                                                                               {"FORGE", 12},
                                                                               {"FIX", 13},
                                                                               {"REST", 100},
                                                                               {"MINING", 110},
                                                                               {"FARMING", 111},
                                                                               {"LUMBERING", 112},
                                                                               {"COLLECT", 120},
                                                                               {"SITTING", 200},
                                                                               {"LAYDOWN", 201},
                                                                               {"LAYDOWN_D", 202}}) {
    all.push_back({family, key, "Action", action});
    all.push_back({family, key, "Weapon", -1});
    all.push_back({family, key, "ActionTrigger"});
  }
  all.push_back({family, "ACTION_END", "ActionEndTrigger"});
  return all;
}

AnimationTable JoinAnimations(std::initializer_list<AnimationAttributes> sets) {
  AnimationTable table;
  for (const auto& set : sets)
    for (const auto& attribute : set) table[attribute.animationKey].push_back(attribute);
  return table;
}

// ---------------------------------------------------------------- playing them

const AnimationTable& AnimationBase::Animations() const { return AnimationsOf<>(); }

void AnimationBase::Created() { animator = object->Get<Animator>(); }

void AnimationBase::Write(const AnimationAttribute& attribute, const std::string& key) {
  switch (attribute.type) {
    case TRIGER:
      return animator->Trigger(attribute.propertyID);
    case BOOL:
      return animator->Set(attribute.propertyID, attribute.boolValue);
    case INT:
      return animator->Set(attribute.propertyID, attribute.intValue);
    case FLOAT:
      return animator->Set(attribute.propertyID, attribute.floatValue);
    case INVOKE:
      return attribute.methodInfo(*this, key);
  }
}

bool AnimationBase::PlayAnimation(const std::string& key) {
  const AnimationAttributes* attributes = Animations().Find(key);
  if (!attributes || !MAssert::AssertNotNull(animator, "animator is null")) return false;
  _currentAnimation = key;
  _period = 0;
  OnAnimationChange(key);
  for (const auto& attribute : *attributes) Write(attribute, key);
  SetCurrentAnimationState(attributes->front().stateType, key);
  return true;
}

bool AnimationBase::PlayAnimation(const std::string& key, int period) {
  if (period < _period || !PlayAnimation(key)) return false;
  _period = period;
  return true;
}

Steps AnimationBase::PlayAnimationStart(std::string key) {
  if (!PlayAnimation(key)) co_return;
  if (_animatorStateCheckCoroutine) _animatorStateCheckCoroutine->Dispose();
  auto wait = _animatorStateCheckCoroutine = MCoroutineAnimator::StartCoroutine(animator, key);
  co_yield wait;
  if (_animatorStateCheckCoroutine == wait) _animatorStateCheckCoroutine = nullptr;
}

std::string AnimationBase::GetCurrentAnimationState(TypeFunction stateType) const {
  const std::string* key = _animationStateDic.Find(stateType);
  return key ? *key : std::string();
}

void AnimationBase::ResetAnimation() {
  if (auto wait = std::exchange(_animatorStateCheckCoroutine, nullptr)) wait->Dispose();
  _currentAnimation.clear();
  _animationStateDic.clear();
  _period = 0;
  if (animator) animator->Reset();
}

// ---------------------------------------------------------------- beside the driver

void AnimationControllerBase::Enter(Animator& animator) {
  if (type != SET_TRRIGER) return;
  pending = MCoroutineTime::StartCoroutine(delay, [animator = Ref<Animator>(&animator), trigger = Id(value)] {
    if (animator) animator->Trigger(trigger);
  });
}
void AnimationControllerBase::Leave(Animator&) {
  if (auto late = std::exchange(pending, nullptr)) late->Dispose();
}

void PlayGesture(Animator& animator, int number) {
  animator.Set(Id("Action"), number);
  animator.Trigger(Id(number ? "MotionTrigger" : "MotionEndTrigger"));
}

void JUtilAnimation::CreateOverrideControl(Animator& animator,
                                           const std::function<std::string(const std::string& clip)>& other) {
  animator.instead.clear();
  auto file = StateFile::Get(animator.states);
  if (!file) return;
  for (const StateLine& state : file->states)
    if (std::string clip = other(state.clip); !clip.empty()) animator.instead[state.clip] = clip;
}

void AnimationBase::SetCurrentAnimationState(TypeFunction stateType, const std::string& key) {
  _animationStateDic[stateType] = key;
}

}
