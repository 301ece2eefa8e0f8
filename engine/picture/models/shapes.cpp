/*
 * Cuts a part of a model into triangles and works out what each corner needs except its final
 * colour. CutPart leads the way: Raw picks a shape of size 1, Form dents, bends and places it,
 * FaceOutwards sets the winding, and then normals and shades are gathered and equal corners
 * merged. One Chance runs through the dents and then the facets, so changing the order or number
 * of its draws changes how parts look. ShapeMaker::Finish is the shorter way, for corners that
 * come ready made.
 */
#include "engine/picture/models/shapes.h"

#include <cmath>
#include <cstring>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

namespace M {

namespace {

const List<Vec2> lock = {{0.03f, -0.5f}, {0.34f, -0.12f}, {0.5f, 0.22f}, {0.3f, 0.5f}};  // a strand of hair, tip down

using Place = std::array<int64_t, 3>;
// Rounds to a grid of 1/500, so corners that should be one but differ by a rounding error get the
// same place: 0.1 and 0.1001 both give 50. Whole numbers also have no negative zero to upset a
// comparison by bytes.
Place PlaceOf(Point p) {
  return {int64_t(std::floor(p.x * 500 + 0.5)), int64_t(std::floor(p.y * 500 + 0.5)),
          int64_t(std::floor(p.z * 500 + 0.5))};
}
Point Normal(const Triangle& t) { return glm::cross(t[1] - t[0], t[2] - t[0]); }
// Normals that cancel out sum to zero, and normalizing that would give no number; it stays zero.
Point Unit(Point p) { return glm::length(p) > 0 ? glm::normalize(p) : p; }

// `coarser` matters to balls alone: with the usual n of 1, a step of 1 leaves 20 triangles instead
// of 80. A shape of no known name is turned as a lathe.
Triangles Raw(const ModelPart& part, int coarser) {
  const Point size(part.size);
  if (part.s == "ball") return Ball(std::max(0, part.n.value_or(1) - coarser));
  if (part.s == "box") {
    const double cut = part.cut.value_or(TheWorldLook().cut);
    // The cut is given in units and CutBox wants shares of the size, so it is divided to be
    // equally wide on each axis: 0.07 on a side of 2 is 0.035. The limit of 0.45 leaves a tenth of
    // a thin side flat.
    return CutBox(glm::min(Point(0.45), cut / size), part.top);
  }
  if (part.s == "slab") return Slab(part.pts, part.edge);
  if (part.s == "lock") return Lathe(lock, 6);
  const List<Vec2> straight = {{0.5f, -0.5f}, {0.5f * part.top, 0.5f}};
  return Lathe(part.prof.empty() ? straight : part.prof, part.n.value_or(8));
}

// Dents, bends, cuts off below the floor, turns and sets down.
void Form(Triangles& triangles, const ModelPart& part, Chance& chance) {
  const Point size(part.size);
  const glm::dmat3 turn = glm::mat3_cast(glm::dquat(FromAngles(part.turn)));
  Distinct<Place> places;
  std::vector<double> dents;
  for (Triangle& triangle : triangles)
    for (Point& corner : triangle) {
      Point p = corner * size;
      if (part.jit != 0) {
        // Looked up from the corner before it is changed. Triangles that meet in a corner get the
        // same dent, or the surface would tear open.
        const uint32_t place = places.Place(PlaceOf(corner));
        // A new place has the next free number, which is the size of `dents`. A jit of 0.1 gives
        // factors from 0.9 to 1.1.
        if (place == dents.size()) dents.push_back(1 + (chance() - 0.5) * 2 * part.jit);
        p *= dents[place];
      }
      // Grows with the square of the height: nothing at the bottom, a quarter of the bend in the
      // middle, all of it at the top.
      p.x += part.bend * (corner.y + 0.5) * (corner.y + 0.5);
      // Corners below the floor are lifted onto it. The floor is a share of the height, measured
      // from the part's middle: -0.3 of a height of 2 is -0.6. It comes before the turn, so it
      // tilts with the part.
      if (part.floor) p.y = std::max(p.y, double(*part.floor) * size.y);
      corner = turn * p + Point(part.at);
    }
}

// Every triangle gets its outside to the right side; those without an area go.
void FaceOutwards(Triangles& triangles, const ModelPart& part) {
  // CutPart normalizes the normal of each triangle that is left, which needs a length above zero.
  std::erase_if(triangles, [](const Triangle& t) { return glm::length(Normal(t)) < 1e-9; });
  const bool turned = part.s == "lathe" || part.s == "lock", bent = part.s == "ball" && part.bend != 0;
  if (turned || bent) return;  // right as built, and hollow: the middle tells nothing
  // CutBox and Slab wind their triangles without regard to the side, so one whose normal points
  // towards the part's middle gets two corners swapped.
  for (Triangle& t : triangles)
    if (glm::dot(Normal(t), (t[0] + t[1] + t[2]) / 3.0 - Point(part.at)) < 0) std::swap(t[1], t[2]);
}

Color Blend(Color one, Color other, double share) {
  auto mix = [&](float a, float b) { return float(a + (b - a) * share); };
  return {mix(one.r, other.r), mix(one.g, other.g), mix(one.b, other.b), one.a};
}

}

// The detour through int64_t is needed: a double too big for uint32_t may not be converted to it
// directly, while int64_t to uint32_t just keeps the low 32 bits.
Chance::Chance(double seed) : state(static_cast<uint32_t>(static_cast<int64_t>(seed * 2654435761.0))) {
  if (!state) state = 1;
}
double Chance::operator()() {
  state = (state ^ state >> 15) * 2246822519u + 1013904223u;
  return state / 4294967296.0;
}
// 0.1f is really 0.1000000015, and times the factor in Chance even that moves the state by about
// 4, which would start another row of numbers.
double Exact(float value) { return std::round(double(value) * 1e5) / 1e5; }

// Starts from the 20 faces of an icosahedron; each split makes four of one and pushes the new
// corners out to the sphere, so 0, 1 and 2 splits give 20, 80 and 320 triangles.
Triangles Ball(int splits) {
  const double t = (1 + std::sqrt(5.0)) / 2;
  Point v[] = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
               {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
  static constexpr int faces[][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                     {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                     {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                     {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
  for (Point& p : v) p = glm::normalize(p);
  Triangles ball;
  for (auto& [a, b, c] : faces) ball.push_back({v[a], v[b], v[c]});
  for (; splits > 0; --splits) {
    Triangles finer;
    for (auto& [a, b, c] : ball) {
      const Point ab = glm::normalize(a + b), bc = glm::normalize(b + c), ca = glm::normalize(c + a);
      finer.insert(finer.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
    }
    ball = std::move(finer);
  }
  // From radius 1 to 0.5, after the splits, because they normalize to length 1.
  for (Triangle& triangle : ball)
    for (Point& p : triangle) p /= 2.0;
  return ball;
}

// The half step in the angle turns a flat side to the front: four sides have corners at 45°, 135°
// and so on. Where the radius is below `tip`, the triangle would have no area and is left out, and
// an end that is wider gets a lid. Eight straight sides make 32 triangles, a cone 16.
Triangles Lathe(const List<Vec2>& profile, int sides) {
  auto at = [&](double radius, double y, int i) {
    const double angle = (i + 0.5) / sides * 2 * glm::pi<double>();
    return Point(radius * std::sin(angle), y, -radius * std::cos(angle));
  };
  constexpr double tip = 1e-4;
  Triangles turned;
  if (profile.empty()) return turned;
  const Vec2 first = profile.front(), last = profile.back();
  for (int i = 0; i < sides; ++i) {
    for (size_t k = 0; k + 1 < profile.size(); ++k) {
      const Vec2 low = profile[k], high = profile[k + 1];
      if (low.x > tip) turned.push_back({at(low.x, low.y, i), at(high.x, high.y, i + 1), at(low.x, low.y, i + 1)});
      if (high.x > tip) turned.push_back({at(low.x, low.y, i), at(high.x, high.y, i), at(high.x, high.y, i + 1)});
    }
    if (first.x > tip) turned.push_back({at(first.x, first.y, i), at(first.x, first.y, i + 1), Point(0, first.y, 0)});
    if (last.x > tip) turned.push_back({at(last.x, last.y, i + 1), at(last.x, last.y, i), Point(0, last.y, 0)});
  }
  return turned;
}

// Each corner of the box becomes three points, one on each face that meets there. With a cut of
// 0.1, the one for x lies at (0.5, 0.4, 0.4). Six faces, twelve edges and eight corner triangles
// make 12 + 24 + 8 = 44 triangles.
Triangles CutBox(Point cut, double top) {
  auto corner = [&](std::array<int, 3> side, int axis) {  // the one of three that lies on this axis's face
    Point p;
    for (int i = 0; i < 3; ++i) p[i] = side[i] * (i == axis ? 0.5 : 0.5 - cut[i]);
    return p;
  };
  Triangles box;
  auto quad = [&](Point a, Point b, Point c, Point d) { box.insert(box.end(), {{a, b, c}, {a, c, d}}); };
  for (int axis = 0; axis < 3; ++axis)
    for (int d : {-1, 1}) {
      const int u = (axis + 1) % 3, w = (axis + 2) % 3;
      auto side = [&](int i, int j) {
        std::array<int, 3> s = {};
        s[axis] = d;
        s[u] = i;
        s[w] = j;
        return s;
      };
      quad(corner(side(-1, -1), axis), corner(side(1, -1), axis), corner(side(1, 1), axis), corner(side(-1, 1), axis));
      for (int e : {-1, 1})
        quad(corner(side(e, -1), axis), corner(side(e, 1), axis), corner(side(e, 1), u), corner(side(e, -1), u));
    }
  for (int x : {-1, 1})
    for (int y : {-1, 1})
      for (int z : {-1, 1}) box.push_back({corner({x, y, z}, 0), corner({x, y, z}, 1), corner({x, y, z}, 2)});
  for (Triangle& triangle : box)
    for (Point& p : triangle) {
      // Narrows evenly with height: a top of 0.5 gives 1 at the bottom, 0.75 in the middle and 0.5
      // at the top.
      const double wider = 1 + (top - 1) * (p.y + 0.5);
      p.x *= wider;
      p.z *= wider;
    }
  return box;
}

// The outline is full size halfway through the thickness and drawn in towards the middle by `edge`
// on both faces, which slopes the rim. The faces are fans round the mean of the corners, so that
// point must see the whole outline. An empty outline gives no triangles.
Triangles Slab(const List<Vec2>& outline, double edge) {
  const int n = static_cast<int>(outline.size());
  Point middle(0);
  for (Vec2 p : outline) middle += Point(p.x, p.y, 0) / double(n);
  auto at = [&](int i, double z) {
    const Point p(outline[i % n].x, outline[i % n].y, 0);
    return middle + (p - middle) * (z != 0 ? edge : 1) + Point(0, 0, z / 2);
  };
  Triangles slab;
  for (int i = 0; i < n; ++i)
    for (int z : {-1, 1})
      slab.insert(slab.end(), {{at(i, 0), at(i + 1, 0), at(i + 1, z)},
                               {at(i, 0), at(i + 1, z), at(i, z)},
                               {at(i, z), at(i + 1, z), middle + Point(0, 0, z / 2.0)}});
  return slab;
}

// The range is -127 to 127, so opposite directions stay exact opposites.
void Direct(int8_t (&to)[3], Point direction) {
  for (int i = 0; i < 3; ++i) to[i] = static_cast<int8_t>(std::lround(std::clamp(direction[i], -1.0, 1.0) * 127));
}
void Paint(uint8_t (&to)[4], Color color) {
  const float parts[] = {color.r, color.g, color.b, color.a};
  for (int i = 0; i < 4; ++i) to[i] = static_cast<uint8_t>(std::lround(std::clamp(parts[i], 0.0f, 1.0f) * 255));
}

Box BoundsOf(const List<Corner>& corners) {
  if (corners.empty()) return {};
  Box bounds{corners[0].pos, corners[0].pos};
  for (const Corner& corner : corners) bounds = {glm::min(bounds.min, corner.pos), glm::max(bounds.max, corner.pos)};
  return bounds;
}

Ptr<Shape> ShapeMaker::Finish(bool glass) {
  const auto made = Make<Shape>();
  made->corners = corners.Take();
  made->triangles = std::exchange(triangles, {});
  made->glass = glass;
  made->bounds = BoundsOf(made->corners);
  return made;
}

// The light goes over the darkened colour. A bright above 1 may push a channel past the top, which
// the other Paint clamps; alpha stays that of the base.
void Paint(uint8_t (&to)[4], Color base, const Cutout::Shade& shade) {
  const auto& gradient = TheWorldLook().gradient;
  const Color color = Blend(Blend(base, gradient.toDark, shade.dark), gradient.toLight, shade.light);
  Paint(to, {color.r * shade.bright, color.g * shade.bright, color.b * shade.bright, base.a});
}

Cutout CutPart(const ModelPart& part, int coarser) {
  Chance chance(Exact(part.seed) + Exact(part.size.x) * 13 + Exact(part.size.y) * 7);
  Triangles triangles = Raw(part, coarser);
  Form(triangles, part, chance);
  double low = 1e9, high = -1e9;
  for (const Triangle& triangle : triangles)
    for (Point p : triangle) {
      low = std::min(low, p.y);
      high = std::max(high, p.y);
    }
  FaceOutwards(triangles, part);

  Distinct<Place> places;
  // Each triangle counts the same, whatever its size. The sums must be complete before the first
  // corner is written, hence a walk of its own.
  std::vector<Point> normals;  // by place: the sum of all triangles that meet there
  for (const Triangle& triangle : triangles)
    for (Point p : triangle) {
      const uint32_t place = places.Place(PlaceOf(p));
      if (place == normals.size()) normals.emplace_back(0);
      normals[place] += glm::normalize(Normal(triangle));
    }

  const auto& look = TheWorldLook();
  Cutout cutout;
  Distinct<Cutout::Unpainted> corners;
  for (const Triangle& triangle : triangles) {
    const double bright = part.smooth ? 1 : 1 + (chance() - 0.5) * 2 * look.facet;
    for (Point p : triangle) {
      // The same for all corners at a place, even where their normals part at a hard edge.
      const Point hull = Unit(normals[places.Place(PlaceOf(p))]);
      // A part without height would divide by zero; here it gets 0 and counts as bottom. At 0.75
      // and grad 1 the usual look gives dark 0.3 × 0.125 = 0.0375 and light 0.1 × 0.5625 = 0.056.
      const double up = high > low ? (p.y - low) / (high - low) : p.y - low;
      Cutout::Shade shade{.bright = static_cast<float>(bright)};
      if (!part.flat) {
        shade.dark = static_cast<float>(look.gradient.dark * part.grad * std::pow(1 - up, 1.5));
        shade.light = static_cast<float>(look.gradient.light * up * up);
      }
      Corner corner{.pos = Vec3(p) + 0.0f};  // no negative zeros: they would tell equal corners apart
      Direct(corner.normal, part.smooth ? hull : glm::normalize(Normal(triangle)));
      Direct(corner.hull, hull);
      corner.glow = part.glow ? 127 : 0;
      // `touch` takes full ink whatever `ink` says. A share of 1 fills the int8_t, so larger ones
      // do not fit.
      corner.ink = part.touch ? 127 : static_cast<int8_t>(std::lround(part.ink * 127));
      // Shade is compared too, so facets of unlike brightness keep their own corners while smooth
      // parts can share theirs.
      cutout.triangles.push_back(corners.Place({corner, shade}));
    }
  }
  cutout.corners = corners.Take();
  return cutout;
}

}
