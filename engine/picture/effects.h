// Particles and timelines.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Cloud;  // particles.cpp
struct Particles : Component {
  std::string effect;                          // a row of the look's `particles`; members set beside it win
  std::string look = "star", shape = "burst";  // star, disc, petal, ring; burst, ring, rising, trail
  List<Color> colors;
  List<float> size;  // over a particle's life
  int count = 8;
  float speed = 1, gravity = 0, life = 0.5f;
  bool loop = false;    // without end, `count` in a `life`
  bool flat = false;    // lies on the ground and doesn't face whoever looks
  bool plays = false;   // from activation on
  void Play(), Stop();  // Stop: no new ones
  bool Alive() const;   // any left, or more to come
  FIELDS(Particles, Component, effect, look, shape, colors, size, count, speed, gravity, life, loop, flat, plays)
  METHODS(Particles, Play, Stop)
  void Activated() override, Deactivated() override;

 private:
  friend void StepParticles();
  friend void ShowParticles(List<struct Drawn>&);
  Cloud& It();
  Ptr<Cloud> cloud;
};
struct Timeline;
struct Cue : Counted {  // one clip of a timeline; lib/presentation derives its own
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
