// The four shapes that everything in the world is cut from, and the maker that turns triangles into what is drawn.
#pragma once
#include <array>
#include <glm/gtc/type_precision.hpp>
#include <unordered_set>

#include "engine/picture/models/look.h"

namespace M {

using Point = glm::dvec3;
using Triangle = std::array<Point, 3>;
using Triangles = std::vector<Triangle>;

struct Chance {  // the same row of numbers for the same seed, on every machine
  explicit Chance(double seed);
  double operator()();  // in [0, 1)
  uint32_t state;
};
double Exact(float);  // the decimal that a table says, not its nearest float: seeds grow from it

// Triangles in a box of size 1 round the origin.
Triangles Ball(int splits);
Triangles Lathe(const List<Vec2>& profile, int sides);  // radius and height from bottom to top; 0.5: full width
Triangles CutBox(Point cut, double top);                // shares of the size
Triangles Slab(const List<Vec2>& outline, double edge);

template <class Outline, class P> bool Holds(const Outline& outline, P point) {  // seen from above
  bool holds = false;  // odd: so many edges lie to the right of it
  for (size_t i = 0, k = outline.size() - 1; i < outline.size(); k = i++) {
    const P a = outline[i], b = outline[k];
    if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
      holds = !holds;
  }
  return holds;
}

template <class T> class Distinct {  // things that agree in every byte become one
 public:
  Distinct() = default;
  Distinct(const Distinct&) = delete;
  uint32_t Place(const T& thing) {  // in the list
    const auto last = static_cast<uint32_t>(list.size());
    list.push_back(thing);
    const auto [place, isNew] = places.insert(last);
    if (!isNew) list.pop_back();
    return *place;
  }
  List<T> Take() {
    places.clear();
    return std::exchange(list, {});
  }

 private:
  static_assert(std::is_trivially_copyable_v<T>);
  struct Bytes {
    const List<T>* list;
    std::string_view Of(uint32_t i) const { return {reinterpret_cast<const char*>(&(*list)[i]), sizeof(T)}; }
    size_t operator()(uint32_t i) const { return std::hash<std::string_view>()(Of(i)); }
    bool operator()(uint32_t one, uint32_t other) const { return Of(one) == Of(other); }
  };
  List<T> list;
  std::unordered_set<uint32_t, Bytes, Bytes> places{0, Bytes{&list}, Bytes{&list}};
};

class ShapeMaker {
 public:
  void Add(const Corner& corner) { triangles.push_back(corners.Place(corner)); }
  Ptr<Shape> Finish(bool glass = false);

 private:
  Distinct<Corner> corners;
  List<uint32_t> triangles;
};
Box BoundsOf(const List<Corner>&);
void Direct(int8_t (&to)[3], Point direction);  // of length 1
void Paint(uint8_t (&to)[4], Color);

// A part of a model in the model's space, cut but not yet painted.
struct Cutout {
  struct Shade {  // shares of the look's gradient, and how bright a facet is
    float dark = 0, light = 0, bright = 1;
  };
  struct Unpainted {
    Corner corner;
    Shade shade;
  };
  List<Unpainted> corners;
  List<uint32_t> triangles;
  Box cover;  // its share in Shape::cover
};
Cutout CutPart(const ModelPart&, int coarser = 0);
void Paint(uint8_t (&to)[4], Color base, const Cutout::Shade&);

}
