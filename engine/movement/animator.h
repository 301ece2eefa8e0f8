// Chooses how figures move: game code sets parameters, a file of states answers with clips.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct Machine;                            // states.h
struct Animator : Component {              // moves every figure of its tree
  std::string states = "figure";           // resources/Animation/figure.states
  Dict<std::string, std::string> instead;  // clip → clip, for this one
  void Set(uint32_t id, bool), Set(uint32_t id, int), Set(uint32_t id, float),
      Trigger(uint32_t id);  // unknown: nothing
  uint32_t State() const;
  bool Tagged(uint32_t tag) const;
  void Pause(float seconds);          // its own motion alone stands still
  void Add(const std::string& clip);  // once, on top of whatever it does
  void Reset();
  FIELDS(Animator, Component, states, instead)
  METHODS(Animator, Add)
  void Destroyed() override;

 private:
  friend void StepFigures();
  Machine& It() const;
  mutable Ptr<Machine> machine;
};
struct StateUser {  // a class named in a state's line
  virtual ~StateUser() = default;
  virtual void Enter(Animator&) = 0, Leave(Animator&) = 0;
};

}
