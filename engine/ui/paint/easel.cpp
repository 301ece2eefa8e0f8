/*
 * Turns areas, discs and sprites into small textured polygons for the brush. A sprite is painted
 * as a whole picture, as a disc made of triangles or as a grid of nine parts, with pictures taken
 * from the atlas through SpotOf. Each shape is cut by the caller's half planes in its own
 * coordinates; then the polygon Paint moves it to the canvas, cuts it by `clip` and hands it to
 * Brush::Add.
 */
#include "engine/ui/paint/easel.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

#include "engine/app/app.h"
#include "engine/ui/paint/brush.h"
#include "engine/ui/paint/sprites.h"

namespace M {

// Adds a corner wherever an edge crosses the line, so a convex polygon stays convex and gains at
// most one. A corner on the line counts as inside.
void Keep(Dots& polygon, const Half& half) {
  Dots kept;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Dot &here = polygon[i], &next = polygon[(i + 1) % polygon.size()];
    const float in = glm::dot(here.pos - half.from, half.towards), after = glm::dot(next.pos - half.from, half.towards);
    if (in >= 0) kept.push_back(here);
    if ((in >= 0) == (after >= 0)) continue;
    // With 3 inside and 1 outside the cut lies at 3 / (3 + 1) = 0.75 of the way; the sides differ
    // here, so the divisor is never 0.
    const float share = in / (in - after);
    kept.push_back({glm::mix(here.pos, next.pos, share), glm::mix(here.uv, next.uv, share),
                    glm::mix(here.color, next.color, share)});
  }
  polygon = std::move(kept);
}

// Rounds in pixels counted from the screen's corner, because with an odd width the middle lies on
// a half pixel: at 101 wide, 2 pixels a unit and no shift, 10.1 becomes 10.25.
Vec2 Easel::Snap(Vec2 point) const {
  if (!upright) return point;
  const Vec2 shift = Vec2(toCanvas[3]), middle = Device::Screen() / 2.0f;
  return (glm::round((point + shift) * pixels + middle) - middle) / pixels - shift;
}

float Easel::Fineness() const {
  // Otherwise rounded up to a third of a doubling, so 1.5 becomes about 1.59: slightly different
  // sizes then share a picture in the atlas.
  return upright ? pixels : std::exp2(std::ceil(std::log2(std::max(pixels, 0.01f)) * 3) / 3);
}

void Easel::Paint(uint32_t texture, Dots polygon) const {
  Vec2 low(1e9f), high(-1e9f);
  for (Dot& dot : polygon) {
    dot.pos = Vec2(toCanvas * Vec4(dot.pos, 0, 1));
    low = glm::min(low, dot.pos);
    high = glm::max(high, dot.pos);
  }
  const Vec2 from = clip.min, to = clip.Max();
  if (low.x < from.x) Keep(polygon, {from, {1, 0}});
  if (low.y < from.y) Keep(polygon, {from, {0, 1}});
  if (high.x > to.x) Keep(polygon, {to, {-1, 0}});
  if (high.y > to.y) Keep(polygon, {to, {0, -1}});
  // A disc slice has 14 corners and `clip` adds up to four, which leaves six for half planes;
  // corners beyond 24 are dropped.
  std::array<Dab, 24> dabs;
  const size_t count = std::min(polygon.size(), dabs.size());
  for (size_t i = 0; i < count; ++i) {
    const Dot& dot = polygon[i];
    Dab& dab = dabs[i];
    dab.pos = toWorld ? Vec3(*toWorld * Vec4(dot.pos, 0, 1)) : Vec3(dot.pos, 0);
    dab.uv = dot.uv;
    Vec4 shown = glm::clamp(dot.color * color, 0.0f, 1.0f);
    // The added half makes the cast below round: white at alpha 0.5 gives 128 in each channel.
    shown = Vec4(Vec3(shown) * shown.a, shown.a) * 255.0f + 0.5f;
    for (int k = 0; k < 4; ++k) dab.color[k] = static_cast<uint8_t>(shown[k]);
  }
  Brush::Add(texture, {dabs.data(), count});
}

void Easel::Paint(uint32_t texture, Area at, Spot from, Color tint, std::span<const Half> within) const {
  const Vec2 low = at.min, high = at.Max();
  const Vec4 all(tint.r, tint.g, tint.b, tint.a);
  Dots corners = {{low, from.from, all},
                  {{high.x, low.y}, {from.to.x, from.from.y}, all},
                  {high, from.to, all},
                  {{low.x, high.y}, {from.from.x, from.to.y}, all}};
  for (const Half& half : within) Keep(corners, half);
  Paint(texture, std::move(corners));
}

namespace {

// The picture in the atlas, drawn now if it isn't there. Its spot is as large as it would be without rounding.
Spot SpotOf(const Sprite& sprite, Vec2 scale, float line, float rim) {
  const Vec2 whole = (sprite.size + 2 * sprite.Overhang(rim));
  constexpr float most = 1000;
  scale = glm::min(scale, most / whole);
  if (!sprite.IsIcon())
    scale = glm::max(glm::round(whole * scale), Vec2(1)) / whole;  // what fills its edges stays full
  const Vec2 exact = whole * scale, pixels = glm::ceil(exact - 0.01f);
  // Sizes count in eighths of a pixel, with `line` above the lower 16 bits and `rim` in them: 5
  // and 0.5 are stored as 40 and 4.
  const Atlas::Key key{&sprite, uint32_t(std::lround(exact.x * 8)), uint32_t(std::lround(exact.y * 8)),
                       uint32_t(line * 8) << 16 | uint32_t(rim * 8)};
  auto spot = Atlas::Find(key);
  if (!spot) spot = Atlas::Put(key, sprite.Draw(scale, line, rim));
  // An icon of 20.4 pixels is taken to have a bitmap 21 wide, of which the spot covers 20.4.
  return {spot->from, spot->from + (spot->to - spot->from) * exact / pixels};
}

}

void Easel::PaintDisc(Area at, Color tint, std::span<const Half> within) const {
  constexpr int slices = 8, steps = 12;  // in each
  const Vec2 radius = at.size / 2.0f, middle = at.min + radius, white = Atlas::White();
  const Vec4 all(tint.r, tint.g, tint.b, tint.a);
  for (int slice = 0; slice < slices; ++slice) {
    Dots corners = {{middle, white, all}};
    for (int i = 0; i <= steps; ++i) {
      // Neighbouring slices compute their shared corner from the same fraction, 12 / 96 for the
      // first two, so no seam opens.
      const float angle = glm::two_pi<float>() * static_cast<float>(slice * steps + i) / (slices * steps);
      corners.push_back({middle + Vec2(std::cos(angle), std::sin(angle)) * radius, white, all});
    }
    for (const Half& half : within) Keep(corners, half);
    Paint(Atlas::Texture(), std::move(corners));
  }
}

void Easel::Paint(const Sprite& sprite, Area at, Color tint, float rim, std::span<const Half> within) const {
  if (!(at.size.x > 0 && at.size.y > 0)) return;
  const float fine = Fineness();
  const auto& slice = sprite.row->slice;
  if (slice.size() < 4) {
    if (sprite.IsIcon()) {  // never distorted
      const float side = std::min(at.size.x, at.size.y);
      at = {at.min + (at.size - side) / 2.0f, Vec2(side)};
    } else {
      const Vec2 from = Snap(at.min);
      at = {from, glm::max(Snap(at.Max()) - from, Vec2(1 / fine))};
    }
    constexpr float large = 128;  // in pixels: a few of them would fill the atlas in each frame
    if (sprite.isDisc && std::max(at.size.x, at.size.y) * fine > large) return PaintDisc(at, tint, within);
    constexpr float small = 36, usual = 5, bold = 8;  // small ones need a stronger line
    const Vec2 scale = at.size / sprite.size, margin = sprite.Overhang(rim) * scale;
    const Spot spot = SpotOf(sprite, scale * fine, at.size.x < small ? bold : usual, rim);
    Paint(Atlas::Texture(), {Snap(at.min - margin), at.size + 2.0f * margin}, spot, tint, within);
    return;
  }
  const Vec2 low(slice[0], slice[3]), high(slice[2], slice[1]);  // left and bottom, right and top
  const Vec2 fits = at.size / glm::max(low + high, Vec2(1));
  // Borders shrink when they don't fit but never grow: 20 left and 20 right in a width of 20 give
  // 0.5, and the middle column is skipped below.
  const float scale = std::min({1.0f, fits.x, fits.y});
  const Spot spot = SpotOf(sprite, Vec2(scale * fine), 0, 0);
  const Vec2 from = Snap(at.min), to = Snap(at.Max()), uv = (spot.to - spot.from) / sprite.size;
  const Vec2 places[] = {from, from + low * scale, to - high * scale, to};
  const Vec2 shares[] = {spot.from, spot.from + low * uv, spot.to - high * uv, spot.to};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      const Vec2 a(places[column].x, places[row].y), b(places[column + 1].x, places[row + 1].y);
      if (b.x - a.x < 1e-4f || b.y - a.y < 1e-4f) continue;
      Paint(Atlas::Texture(), {a, b - a},
            {{shares[column].x, shares[row].y}, {shares[column + 1].x, shares[row + 1].y}}, tint, within);
    }
}

}
