// A camera's matrices, for whoever draws or asks where things are.
#pragma once
#include <glm/mat4x4.hpp>

#include "engine/picture/draw.h"

namespace M {

struct View {
  glm::mat4 toEye{1}, toScreen{1};  // world → along the view; world → from −1 to 1
  Vec2 pixels{1};
  float upright = 0;  // so much nearer is what leans hidden, for each unit of height: as if it stood upright
  static View Of(const Camera&);
  static View Of(const Camera&, float nearest, float farthest);
  bool Sees(const Box&) const;
  float PixelsHigh(const Box&) const;
  glm::mat4 Upright(const glm::mat4& place) const;  // looks the same, and is as near as a figure's part at its height
};

// What a tree that stands among rectangles shows in this frame. Its models are drawn as the map's camera would see
// them, cut off by an area in pixels.
struct Drawn;
const std::vector<const Drawn*>& OnScreen(const Object& root);
void DrawOnScreen(const Object& root, const glm::mat4& toScreen, Area within, float alpha);

bool IsFilmed(const Picture&);                   // a camera has drawn into it, and the device hasn't lost that since
Ptr<Picture> ReadPicture(std::string_view png);  // of a file that isn't among the resources; Error: it is none

}
