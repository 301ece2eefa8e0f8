// Gathers triangles until the texture changes, then draws them at once.
#pragma once
#include <glm/mat4x4.hpp>
#include <span>

#include "engine/base/value.h"

namespace M {

struct Dab {  // a corner, as the chip reads it
  Vec3 pos{0};
  Vec2 uv{0};
  uint8_t color[4] = {255, 255, 255, 255};  // multiplied with its alpha
};
struct Brush {
  static void Begin(const glm::mat4& toScreen, bool inWorld);       // there, what stands in front hides it
  static void Add(uint32_t texture, std::span<const Dab> polygon);  // bulging everywhere
  static void Flush();
};

}
