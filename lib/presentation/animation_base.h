// Actors play keys: each writes what the figure's animator reads. An actor's class names its sets of keys once:
//   const AnimationTable& Animations() const override { return AnimationsOf<IAnimationMoveable,
//   IAnimationAttackable>(); }
#pragma once
#include "engine/movement/animator.h"
#include "lib/core/routines/routine.h"

namespace M {

class AnimationBase;

ENUM(ANIMATOR_PROPERTY_TYPE, TRIGER, BOOL, INT, FLOAT, INVOKE)
ENUM(MOVE_STATE, IDLE, MOVE)
ENUM(LIVE_STATE, NONE, EAT)
ENUM(MOTION_STATE, NONE, MOTION, MOTION_END)
ENUM(ATTACK_STATE, ATTACK, GET_HIT, DIE)
ENUM(ACTION_STATE, PICKUP, ACTIVATE, BOOST, COLLECT, EAT)

struct AnimationAttribute {  // one thing that a key does
  using Method = void (*)(AnimationBase&, const std::string& key);
  TypeFunction stateType = nullptr;  // the family that the key belongs to: &TypeOf<MOVE_STATE>
  std::string animationKey;
  ANIMATOR_PROPERTY_TYPE type = ANIMATOR_PROPERTY_TYPE::TRIGER;
  bool boolValue = false;
  float floatValue = 0;
  int intValue = 0;
  Method methodInfo = nullptr;
  uint32_t propertyID = 0;

  AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property);
  AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, bool value);
  AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, int value);
  AnimationAttribute(TypeFunction stateType, std::string key, std::string_view property, float value);
  AnimationAttribute(std::string key, Method);
};
using AnimationAttributes = List<AnimationAttribute>;
using AnimationTable = Dict<std::string, AnimationAttributes>;  // by key

struct IAnimationMoveable {
  static constexpr TypeFunction MOVE_STATE_TYPE = &TypeOf<MOVE_STATE>;
  static constexpr const char *IDLE = "IDLE", *MOVE = "MOVE";
  static AnimationAttributes Attributes();
};
struct IAnimationLiveable {
  static constexpr TypeFunction LIVE_STATE_TYPE = &TypeOf<LIVE_STATE>;
  static constexpr const char *NONE = "NONE", *EAT = "EAT";
  static AnimationAttributes Attributes();
};
struct IAnimationMotionable {
  static AnimationAttributes Attributes();
};
struct IAnimationAttackable {
  static AnimationAttributes Attributes();
};
struct IAnimationActionable {
  static AnimationAttributes Attributes();
};

AnimationTable JoinAnimations(std::initializer_list<AnimationAttributes>);  // a key of two sets does what both say
template <class... Interfaces> const AnimationTable& AnimationsOf() {
  static const auto& table = *new AnimationTable(JoinAnimations({Interfaces::Attributes()...}));
  return table;
}

class AnimationBase : public Component {
 public:
  Ref<Animator> animator;  // beside it; whoever changes bodies gives it the new one's
  void Created() override;

  // False: the actor has no such key, or no animator. A lower period than that of the last key is refused.
  virtual bool PlayAnimation(const std::string& key);
  virtual bool PlayAnimation(const std::string& key, int period);
  virtual void OnAnimationChange([[maybe_unused]] const std::string& key) {}  // before anything is written
  Steps PlayAnimationStart(std::string key);                                  // until its state was entered and left

  const std::string& CurrentAnimation() const { return _currentAnimation; }
  std::string GetCurrentAnimationState(TypeFunction stateType) const;  // the last key of that family
  template <class T> T GetCurrentAnimationState() const {
    return ValueNamed<T>(GetCurrentAnimationState(&TypeOf<T>)).value_or(T{});
  }
  void SetCurrentAnimationState(TypeFunction stateType, const std::string& key);
  void ResetAnimation();  // when the actor goes back to the pool: the next one begins at rest

 protected:
  virtual const AnimationTable& Animations() const;

 private:
  void Write(const AnimationAttribute&, const std::string& key);
  std::string _currentAnimation;
  int _period = 0;
  Dict<TypeFunction, std::string> _animationStateDic;
  Ptr<MCoroutine> _animatorStateCheckCoroutine;
};

// Named in a state's line: sets a trigger some time after the state was entered, unless it was left before.
struct AnimationControllerBase : StateUser {
  enum CONTROL_TYPE : int { NONE, SET_TRRIGER } type = NONE;
  float delay = 0;
  std::string value;
  NAMES(CONTROL_TYPE, NONE, SET_TRRIGER)
  FIELDS(AnimationControllerBase, StateUser, type, delay, value)
  void Enter(Animator&) override, Leave(Animator&) override;

 private:
  Ptr<MCoroutine> pending;
};

// What the keys "M1" to "M10" do, for a figure without an actor. 0: it stands at rest.
void PlayGesture(Animator&, int number);

struct JUtilAnimation {  // other clips for one animator: asks for each clip of its states
  static void CreateOverrideControl(Animator&, const std::function<std::string(const std::string& clip)>&);
};

}
