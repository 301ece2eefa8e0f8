// The machine behind an animator: a file of lines, read from above.
#pragma once
#include "engine/movement/animator.h"
#include "engine/movement/clip.h"
#include "engine/ui/markup/template.h"

namespace M {

struct Condition {  // of a line's `when` or `until`
  uint32_t id = 0;
  bool isTrigger = false;       // its name ends in "Trigger"
  std::optional<float> equals;  // none: it is on
};
struct StateLine {
  std::string name, clip;
  uint32_t id = 0;
  float speed = 1, fade = 0.1f;
  bool loop = false, hold = false, rests = true;  // rests: no trigger leads here
  List<Condition> when, until;
  List<Word> users;  // classes that are told, each followed by its settings
  FIELDS(StateLine, clip, speed, fade, loop, hold)
};
struct StateFile : Counted {
  static Ptr<const StateFile> Get(const std::string& name);
  explicit StateFile(std::string text);
  std::string text;  // the words lie in it
  List<StateLine> states;
  Dict<uint32_t, bool> parameters;  // true: a trigger
};

struct Machine : Counted {
  explicit Machine(Ptr<const StateFile> file) : file(std::move(file)) {}
  void Write(uint32_t id, float value);
  void Step(Animator&, float seconds);
  void Enter(Animator&, const StateLine&), Leave(Animator&), Reset(Animator&);
  void Show(Pose&) const;  // all together
  ~Machine() override;

  Ptr<const StateFile> file;
  const StateLine* state = nullptr;
  Pose pose;
  List<std::string> due;  // methods that the clip calls now
  bool seen = true;       // else time passes, and no limb moves
  float pause = 0;        // seconds left of it
  Ptr<const Clip> added;  // on top of the state's
  float addedTime = 0;

 private:
  bool Holds(const List<Condition>&) const;
  bool Ended() const;
  const StateLine* Next() const;
  void UseUp(const List<Condition>&);
  void Play(float seconds);
  struct User {
    const Type* type = nullptr;
    void* self = nullptr;
    StateUser* face = nullptr;
  };
  std::map<uint32_t, float> values;  // triggers and flags: not 0; numbers nobody has written: -1
  bool written = false;              // since the last pose was reached
  bool triggered = false;            // else no line with a trigger can fit
  float time = 0, since = 0;         // of the clip; real seconds in this state
  Ptr<const Clip> clip;
  Pose before;  // blended out of
  std::map<const StateLine*, List<User>> users;
};

}
