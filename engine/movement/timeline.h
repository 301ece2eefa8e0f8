// Scenes that play by themselves: a file of lines tells what happens when.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Timeline;
struct Cue : Counted {  // one clip of a timeline; the game derives its own
  double start = 0, length = 0;
  FIELDS(Cue, start, length)
  virtual void Begin(Timeline&) {}
  virtual void Finish(Timeline&, [[maybe_unused]] bool reachedEnd) {}
};
struct Playing;                // timeline.cpp
struct Timeline : Component {  // a file of lines: a time, a cue's class, its members
  double time = 0, speed = 1;
  Event<> onStop;
  FIELDS(Timeline, Component, time, speed, onStop)
  bool Play(std::string_view path);  // false: no such file
  void Stop();                       // also tells onStop, as the end does; being destroyed does not
  void Destroyed() override;

 private:
  friend void StepTimelines();
  void Step(float seconds);
  Ptr<Playing> playing;
};

}
