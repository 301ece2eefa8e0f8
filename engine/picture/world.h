// What a camera has seen, brought to the chip and drawn there.
#pragma once
#include "engine/picture/drawn.h"

namespace M {

struct Seen {                                                                   // one thing before one camera
  enum Kind : uint8_t { Ink = 1, Fades = 2, Wind = 4, Lamps = 8, Glass = 16 };  // switches of its shader
  const Shape* shape = nullptr;
  const Drawn* drawn = nullptr;
  float depth = 0;
  bool mirrored = false;
  uint8_t kind = 0;
  struct Instance {  // as the shader reads it
    Vec4 x, y, z, tint, more;
    float upright = 0;
  } instance;
};
struct Sight {
  glm::mat4 toScreen{1};
  Vec3 toEye{0};
  uint32_t layers = ~0u;  // whose light
};
struct World {
  static void BringPoses(const List<Drawn>&, std::vector<float>& firsts);  // once a frame; where each begins, or −1
  static void Draw(std::vector<Seen>&, const Sight&);                      // changes their order
  // The first use of a shader stalls a phone: each frame tries one of those to come, while the splash still shows.
  static void WarmUp();
};

}
