// How rectangles get their sizes: widths first, from the root down, then heights, because wrapped text needs its width.
#pragma once
#include "engine/ui/draw.h"

namespace M {

struct Layout {
  static void Begin();  // contents may have changed: ask them again
  // Its own size, then the places that its Flow gives. `flows`: the parent has a Flow. True: so does this one.
  static bool Settle(Rect&, Vec2 parent, bool flows);
  static Vec2 Outer(Rect&);  // of what a rectangle stands in: another one, the screen, or nothing
  static Vec2 Size(const Rect&, Vec2 parent);
  static Vec2 Place(const Rect&, Vec2 parent, Vec2 parentPivot);
  static float Width(const Rect&, float span);  // as it likes it; `span`: what its anchors refer to
  static float Height(const Rect&, float width, float span);

 private:
  friend struct Grid;
  static std::optional<float> ContentWidth(const Rect&);
  static std::optional<float> ContentHeight(const Rect&, float width);
};

}
