// Sparks, petals, rings: many small shapes that one component lets fly.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Swarm;  // particles.cpp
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
  Swarm& It();
  Ptr<Swarm> swarm;
};

}
