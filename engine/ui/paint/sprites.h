// Pictures written as lines of a table: icons and the parts of the kit, in the colours that a name picks.
#pragma once
#include "engine/base/type.h"
#include "engine/ui/paint/fill.h"

namespace M {

struct SpriteRow {
  std::string is, a, b, c, tile;
  std::optional<float> line;  // of ink round its shapes
  Vec2 size{0};               // 0: an icon on the look's grid
  List<float> slice;          // left, top, right, bottom: what lies outside keeps its size when the sprite is stretched
  List<std::string> draw;
  FIELDS(SpriteRow, is, a, b, c, tile, line, size, slice, draw)
};
struct Sprite {
  const SpriteRow* row = nullptr;
  uint32_t colors = 0;    // which of the row's
  List<std::string> own;  // in place of its a, b, c
  Vec2 size{0};
  bool isDisc = false;                           // nothing but a white oval from edge to edge
  static const Sprite* Named(std::string_view);  // none: no table knows such a name
  bool IsIcon() const { return row->size == Vec2(0); }
  float Overhang(float rim) const;  // how far lines and a cream rim stand out, in units of the sprite
  Bitmap Draw(Vec2 scale, float line, float rim) const;  // larger by the overhang on each side
};

}
