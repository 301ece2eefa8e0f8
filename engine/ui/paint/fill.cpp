/*
 * Turns corners and curves into FreeType outlines and blends them into bitmaps whose colours are
 * multiplied with their alpha. Points go in as pixels and are kept in FreeType's fixed point; each
 * contour is closed, and Get lends the gathered arrays to the library. Bitmap::Fill hands an
 * outline to the smooth rasteriser, which calls PutSpans back with runs of covered pixels. Line
 * and Thicken send an outline through a stroker and copy what comes out into a new Outline.
 */
#include "engine/ui/paint/fill.h"

#include FT_STROKER_H
#include <cmath>
#include <glm/geometric.hpp>

namespace M {

namespace {

struct Pen {
  Bitmap* bitmap;
  int red, green, blue, alpha;  // 0 to 255
};

// The rasteriser runs without a clip box in direct mode, so runs may lie partly or wholly outside
// the bitmap and have to be cut here. A run from -2 of length 5 paints the pixels 0 to 2.
void PutSpans(int y, int count, const FT_Span* spans, void* user) {
  const Pen& pen = *static_cast<const Pen*>(user);
  Bitmap& bitmap = *pen.bitmap;
  if (y < 0 || y >= bitmap.height) return;
  for (const FT_Span& span : std::span(spans, count)) {
    const int cover = span.coverage * pen.alpha / 255, from = std::max<int>(span.x, 0);
    uint8_t* pixel = &bitmap.rgba[(size_t(y) * bitmap.width + from) * 4];
    for (int x = from; x < std::min<int>(span.x + span.len, bitmap.width); ++x, pixel += 4) {
      // The fourth part is 255, so alpha gathers by the same formula: red 200 at cover 128 over an
      // empty pixel leaves 100 in red and 128 in alpha.
      const int part[] = {pen.red, pen.green, pen.blue, 255};
      for (int i = 0; i < 4; ++i) pixel[i] = static_cast<uint8_t>((part[i] * cover + pixel[i] * (255 - cover)) / 255);
    }
  }
}

// FreeType counts in 64ths of a pixel: 1.5 becomes 96.
FT_Pos ToFixed(float value) { return std::lround(value * 64); }

}

FT_Library FreeType() {
  // Made at the first call. If that throws, the next call tries again.
  static FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made)) throw Error("no rasteriser for letters");
    return made;
  }();
  return library;
}

void Bitmap::Fill(const FT_Outline& outline, Color color) {
  const auto part = [](float value) { return static_cast<int>(std::lround(glm::clamp(value, 0.f, 1.f) * 255)); };
  Pen pen{this, part(color.r), part(color.g), part(color.b), part(color.a)};
  FT_Raster_Params how{};
  how.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT;
  how.gray_spans = PutSpans;
  how.user = &pen;
  FT_Outline copy = outline;
  FT_Outline_Render(FreeType(), &copy, &how);
}

void Outline::Add(Vec2 point, char tag) {
  points.push_back({ToFixed(point.x), ToFixed(point.y)});
  tags.push_back(tag);
}
// FreeType wants the index of a contour's last point, not its length: after four points it is 3.
void Outline::Close() { ends.push_back(static_cast<short>(points.size() - 1)); }

constexpr float bend = 0.5522847f;  // makes four curves a circle

void Outline::Polygon(std::span<const Vec2> corners, float round, Corner kind) {
  const size_t n = corners.size();
  for (size_t i = 0; i < n; ++i) {
    const Vec2 here = corners[i];
    if (round <= 0) {
      Add(here, FT_CURVE_TAG_ON);
      continue;
    }
    // A corner takes at most half of an edge, so that two neighbours' curves can't overlap: on an
    // edge of 10, a rounding of 8 begins 5 away. Where two corners coincide there is no direction
    // to go, and dividing by the length would fail.
    auto towards = [&](Vec2 other) {
      const float length = glm::distance(here, other);
      return length > 0 ? here + (other - here) * (std::min(round, length / 2) / length) : here;
    };
    const Vec2 from = towards(corners[(i + n - 1) % n]), to = towards(corners[(i + 1) % n]);
    Add(from, FT_CURVE_TAG_ON);
    if (kind == Arc) {
      Add(glm::mix(from, here, bend), FT_CURVE_TAG_CUBIC);
      Add(glm::mix(to, here, bend), FT_CURVE_TAG_CUBIC);
    } else
      Add(here, FT_CURVE_TAG_CONIC);
    Add(to, FT_CURVE_TAG_ON);
  }
  if (n > 0) Close();
}

// Runs from +x to +y when both radii have the same sign. Turning the sign of one reverses it,
// which makes a hole in an oval around it.
void Outline::Oval(Vec2 middle, Vec2 radius) {
  const Vec2 axes[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  for (int i = 0; i < 4; ++i) {
    const Vec2 here = axes[i], next = axes[(i + 1) % 4];
    Add(middle + here * radius, FT_CURVE_TAG_ON);
    Add(middle + (here + next * bend) * radius, FT_CURVE_TAG_CUBIC);
    Add(middle + (next + here * bend) * radius, FT_CURVE_TAG_CUBIC);
  }
  Close();
}

// The result points into this Outline's vectors, so it holds only until a point is added or the
// Outline is gone.
const FT_Outline& Outline::Get() {
  outline.n_points = static_cast<short>(points.size());
  outline.n_contours = static_cast<short>(ends.size());
  outline.points = points.data();
  outline.tags = tags.data();
  outline.contours = ends.data();
  return outline;
}

namespace {

struct Stroker {
  FT_Stroker it = nullptr;
  explicit Stroker(float radius) {
    if (FT_Stroker_New(FreeType(), &it)) throw Error("no line can be drawn");
    FT_Stroker_Set(it, ToFixed(radius), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
  }
  ~Stroker() { FT_Stroker_Done(it); }
};

}

Outline Outline::Line(float width) const {
  Stroker stroker(width / 2);
  // Get merely refreshes the view of the arrays, hence the cast. The false below treats the
  // contours as closed, which gives a border on both sides.
  FT_Outline along = const_cast<Outline*>(this)->Get();
  FT_Stroker_ParseOutline(stroker.it, &along, false);
  FT_UInt points = 0, contours = 0;
  FT_Stroker_GetCounts(stroker.it, &points, &contours);
  Outline line;
  line.points.resize(points);
  line.tags.resize(points);
  line.ends.resize(contours);
  // The counts start at 0 because the export appends behind them and raises them itself; the
  // arrays must already be large enough.
  FT_Outline out{0, 0, line.points.data(), line.tags.data(), line.ends.data(), 0};
  FT_Stroker_Export(stroker.it, &out);
  return line;
}

Outline Thicken(const FT_Outline& thin, float radius) {
  Stroker stroker(radius);
  FT_Outline copy = thin;
  FT_Stroker_ParseOutline(stroker.it, &copy, false);
  // Which side is outside depends on the direction the contours run in. That border alone, when
  // filled, covers the inside as well.
  const FT_StrokerBorder outside = FT_Outline_GetOutsideBorder(&copy);
  FT_UInt points = 0, contours = 0;
  FT_Stroker_GetBorderCounts(stroker.it, outside, &points, &contours);
  Outline thick;
  thick.points.resize(points);
  thick.tags.resize(points);
  thick.ends.resize(contours);
  FT_Outline out{0, 0, thick.points.data(), thick.tags.data(), thick.ends.data(), 0};
  FT_Stroker_ExportBorder(stroker.it, outside, &out);
  return thick;
}

}
