// A camera's matrices, for whoever draws or asks where things are.
#pragma once
#include <glm/mat4x4.hpp>

#include "engine/picture/draw.h"

namespace M {

struct View {
  glm::mat4 toEye{1}, toScreen{1};  // world → along the view; world → from −1 to 1
  Vec2 pixels{1};
  static View Of(const Camera&);
  bool Sees(const Box&) const;
  float PixelsHigh(const Box&) const;
};

}
