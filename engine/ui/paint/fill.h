// Outlines filled with colour, by FreeType's rasteriser: icons, the kit's parts and letters alike.
#pragma once
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <span>

#include "engine/base/value.h"

namespace M {

struct Bitmap {  // rows from below; colours are multiplied with their alpha
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;
  Bitmap(int width, int height) : width(width), height(height), rgba(size_t(width) * height * 4) {}
  void Fill(const FT_Outline&, Color);
};

class Outline {  // in pixels, y up
 public:
  enum Corner { Soft, Arc };  // a curve that begins so far away from it, or a part of a circle
  void Polygon(std::span<const Vec2> corners, float round, Corner = Soft);
  void Oval(Vec2 middle, Vec2 radius);
  Outline Line(float width) const;  // along its edge, half on either side
  const FT_Outline& Get();

 private:
  friend Outline Thicken(const FT_Outline&, float radius);
  void Add(Vec2, char tag);
  void Close();
  std::vector<FT_Vector> points;
  FT_Outline outline{};
  std::vector<std::remove_pointer_t<decltype(outline.tags)>> tags;  // each FreeType has its own types for these
  std::vector<std::remove_pointer_t<decltype(outline.contours)>> ends;
};
FT_Library FreeType();
// What lies within `radius` of an outline or inside it.
Outline Thicken(const FT_Outline&, float radius);

}
