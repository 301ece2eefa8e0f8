/*
 * Paints images, sprites, triangles and lines by handing polygons to the easel. For an image,
 * Pieces says which half planes its filling leaves and Turns where its scrolled copies lie; Draw
 * paints each piece at each of these places. Strip widens a line into corners for Triangles, which
 * colours them and paints three at a time.
 */
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/picture/gpu.h"
#include "engine/ui/draw.h"
#include "engine/ui/paint/easel.h"
#include "engine/ui/paint/sprites.h"

namespace M {

namespace {

// A slice of a round cake, cut in quarters at most, so that each piece bulges everywhere.
std::vector<std::vector<Half>> Slices(Vec2 middle, float from, float amount) {
  std::vector<std::vector<Half>> slices;
  const float whole = glm::clamp(amount, 0.0f, 1.0f) * 360;
  // An amount of 0.6 is 216 degrees, which makes three pieces of 72. Two half planes can't enclose
  // more than half a circle, so a large slice needs several.
  const int count = static_cast<int>(std::ceil(whole / 90));
  // 0 degrees points to +y and 90 to +x.
  auto direction = [&](float degrees) {
    const float angle = glm::radians(from + degrees);
    return Vec2(std::sin(angle), std::cos(angle));
  };
  for (int i = 0; i < count; ++i) {
    const Vec2 start = direction(whole * i / count), end = direction(whole * (i + 1) / count);
    // Each direction is turned by a right angle towards the inside of the slice: from 0 to 90
    // degrees the halves are +x and +y, and what both share is that quarter.
    slices.push_back({{middle, {start.y, -start.x}}, {middle, {-end.y, end.x}}});
  }
  return slices;
}

std::vector<std::vector<Half>> Pieces(const Image& image, Area area) {
  // Clamping alone would let a NaN through; it counts as empty.
  const float amount = std::isfinite(image.amount) ? glm::clamp(image.amount, 0.0f, 1.0f) : 0;
  // One piece without any cut is the whole area; the empty list below is nothing at all.
  if (image.fill == Image::All || amount == 1) return {{}};
  if (amount == 0) return {};
  // A quarter of an area from 0 to 200 ends at 50, and what lies towards the smaller side of that
  // is kept.
  const Vec2 end = area.min + area.size * amount;
  if (image.fill == Image::X) return {{{end, {-1, 0}}}};
  if (image.fill == Image::Y) return {{{end, {0, -1}}}};
  return Slices(area.min + area.size / 2.0f, image.from, amount);
}

// Scrolled, it comes back in from the other side.
std::vector<Vec2> Turns(Vec2 offset) {
  // Only the fraction counts: -0.25 becomes 0.75, with copies at -0.75 and 0.25 that together
  // cover 0 to 1.
  offset -= glm::floor(offset);
  std::vector<Vec2> turns{-offset};
  if (offset.x > 0) turns.push_back(turns[0] + Vec2(1, 0));
  // The count is taken before the list grows, so each copy so far is doubled once: four when both
  // directions scroll.
  if (offset.y > 0)
    for (size_t i = 0, count = turns.size(); i < count; ++i) turns.push_back(turns[i] + Vec2(0, 1));
  return turns;
}

}

void Image::Draw(Painter& painter) {
  const Area area = painter.area;
  // Put this way round, a NaN size is turned away too.
  if (!(area.size.x > 0 && area.size.y > 0)) return;
  const Easel& easel = painter.easel;
  const M::Sprite* drawn = M::Sprite::Named(picture && !picture->sprite.empty() ? picture->sprite : sprite);
  const bool pixels = picture && picture->sprite.empty();
  if (!pixels && !drawn) return;
  const bool scrolls = offset != Vec2(0);
  for (std::vector<Half> piece : Pieces(*this, area))
    for (Vec2 turn : Turns(offset)) {
      // Shifted copies stick out of the area, so its four edges cut them as well. The piece is the
      // loop's own copy.
      if (scrolls)
        for (const Half& half :
             {Half{area.min, {1, 0}}, {area.min, {0, 1}}, {area.Max(), {-1, 0}}, {area.Max(), {0, -1}}})
          piece.push_back(half);
      const Area at{area.min + turn * area.size, area.size};
      if (pixels)
        easel.Paint(TextureOf(*picture), at, {{0, 0}, {1, 1}}, {}, piece);
      else
        easel.Paint(*drawn, at, {}, rim, piece);
    }
}

void Image::NativeSize() {
  auto rect = object->Get<Rect>();
  std::optional<Vec2> native = Sprites::Size(sprite);
  if (picture)
    native = picture->sprite.empty() ? Vec2(picture->width, picture->height) : Sprites::Size(picture->sprite);
  if (rect && native) {
    rect->at.max = rect->at.min;
    rect->size = *native;
  }
}

void Painter::Sprite(std::string_view name, Area at, Color color) {
  if (const M::Sprite* sprite = M::Sprite::Named(name)) easel.Paint(*sprite, at, color);
}

void Painter::Triangles(std::span<const Vec2> corners, std::span<const Color> colors) {
  // A point of the atlas that is white leaves the corner colours as they are, and lets these
  // triangles use the same texture as sprites.
  const Vec2 white = Atlas::White();
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    Dots triangle;
    for (size_t k = i; k < i + 3; ++k) {
      // The last colour serves all further corners, which is how Strip gets by with one.
      const Color color = colors.empty() ? Color() : colors[std::min(k, colors.size() - 1)];
      triangle.push_back({corners[k], white, {color.r, color.g, color.b, color.a}});
    }
    easel.Paint(Atlas::Texture(), std::move(triangle));
  }
}

void Painter::Strip(std::span<const Vec2> line, float width, Color color) {
  std::vector<Vec2> sides;
  for (size_t i = 0; i < line.size(); ++i) {
    // At either end the missing neighbour is the point itself. That gives a zero vector, and the
    // other side alone sets the direction.
    const Vec2 in = line[i] - line[i ? i - 1 : 0], out = line[std::min(i + 1, line.size() - 1)] - line[i];
    auto unit = [](Vec2 v) { return glm::length(v) > 0 ? glm::normalize(v) : Vec2(0); };
    const Vec2 along = unit(unit(in) + unit(out)), across(-along.y, along.x);
    // In a bend the sides must stand further out for the line to keep its width: at a right angle
    // 5 becomes 5 / 0.707, about 7.1. The limit of 0.3 stops a sharp bend from shooting out a long
    // spike.
    const float straight = std::max(0.3f, glm::dot(along, glm::length(in) > 0 ? unit(in) : unit(out)));
    sides.push_back(line[i] + across * (width / 2 / straight));
    sides.push_back(line[i] - across * (width / 2 / straight));
  }
  std::vector<Vec2> corners;
  // Point i has its sides at 2i and 2i + 1, and each stretch between two points becomes two
  // triangles. A single point paints nothing.
  for (size_t i = 2; i + 1 < sides.size(); i += 2)
    for (size_t k : {i - 2, i - 1, i, i - 1, i + 1, i}) corners.push_back(sides[k]);
  Triangles(corners, {&color, 1});
}

}
