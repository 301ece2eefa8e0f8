// Pictures laid over each other.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct MUtilImage {
  static Ptr<Picture> AlphaBlend(const Picture& bottom, const Picture& top);  // Error: of different sizes
};

}
