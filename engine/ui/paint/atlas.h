// One texture for all that screens are painted with, so that a whole screen is a draw call or two.
#pragma once
#include <optional>

#include "engine/ui/paint/fill.h"

namespace M {

struct Spot {  // in the texture: lower left, upper right
  Vec2 from{0}, to{0};
  Vec2 shift{0};  // of a letter: from the pen's place to its lower left corner, in pixels
};
struct Atlas {
  struct Key {  // whose picture, and how large, how bold …
    const void* of = nullptr;
    uint32_t a = 0, b = 0, c = 0;
    bool operator==(const Key&) const = default;
  };
  static constexpr int side = 2048;
  static std::optional<Spot> Find(const Key&);
  static Spot Put(const Key&, const Bitmap&,
                  Vec2 shift = Vec2(0));  // a full atlas starts anew: use the spot before the next one
  static Vec2 White();
  static uint32_t Texture();
};

}
