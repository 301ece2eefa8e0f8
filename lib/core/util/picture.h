// Pictures laid over each other, colours by hue, and the triangle that covers a screen.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct MUtilImage {
  static Ptr<Picture> AlphaBlend(const Picture& bottom, const Picture& top);  // Error: of different sizes
};

struct MHsvColor {
  double H = 0, S = 0, V = 0;
  std::string ToString() const;  // {H,S,V}
};

Ptr<Mesh> GenerateFullScreenQuad();  // one triangle over the whole square from -1 to 1

}
