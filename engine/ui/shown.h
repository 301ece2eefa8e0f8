// What stands on the screens in this frame, as the layout found it: painted from front to back of this list, touched
// from its end. Made anew in each frame.
#pragma once
#include "engine/ui/rect.h"

namespace M {

struct Camera;

struct Shown {
  Ref<Object> object;      // with a Rect, or the root of something else that hangs below one: a figure
  Ref<Rect> rect;          // none: a figure
  glm::mat4 matrix{1};     // from its own units, its pivot being 0, to the canvas units round the screen's centre
  Vec2 size{0}, pivot{0};  // its rectangle reaches from −pivot × size to (1 − pivot) × size
  Area clip;               // cut off by this, in canvas units
  float alpha = 1;         // of all groups above, and its own
  bool takes = true, blocks = true;
  bool Holds(Vec2 point) const;  // in canvas units; cut off parts don't count
};
struct ShownCanvas {
  Ref<Canvas> canvas;  // in the world: its nodes are measured from it, `FromWorldCanvas` leads on from there
  int order = 0;
  std::vector<Shown> nodes;  // from the back to the front
};
const std::vector<ShownCanvas>& ShownCanvases();  // on screens, from the back to the front; then those in the world
glm::mat4 FromWorldCanvas(const Canvas&, const Camera&);

}
