// Where a widget is painted: its place, what cuts it off, how finely its pictures are to be drawn.
#pragma once
#include "engine/ui/paint/atlas.h"
#include "engine/ui/shown.h"

namespace M {

struct Sprite;

struct Dot {  // a corner in the widget's own units
  Vec2 pos{0}, uv{0};
  Vec4 color{1};
};
using Dots = std::vector<Dot>;
struct Half {  // of the plane: what lies in that direction from a point
  Vec2 from{0}, towards{0};
};
void Keep(Dots& polygon, const Half&);

struct Easel {
  glm::mat4 toCanvas{1};
  const glm::mat4* toWorld = nullptr;  // none: a screen
  Area clip;
  Vec4 color{1};
  float pixels = 1;     // a unit of the widget is as large as so many
  bool upright = true;  // neither turned nor scaled: it can stand on whole pixels

  Vec2 Snap(Vec2) const;  // to the nearest whole pixel, if it is upright
  void Paint(uint32_t texture, Dots polygon) const;
  void Paint(uint32_t texture, Area at, Spot from, Color, std::span<const Half> within = {}) const;
  void Paint(const Sprite&, Area at, Color, float rim = 0, std::span<const Half> within = {}) const;
  void PaintDisc(Area at, Color, std::span<const Half> within) const;
  float Fineness() const;  // pixels, in steps while it scales: the atlas would fill up with sizes
};

}
