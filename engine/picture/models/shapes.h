// The four shapes that everything in the world is cut from, and the maker that turns triangles into what is drawn.
#pragma once
#include <array>
#include <glm/gtc/type_precision.hpp>
#include <unordered_map>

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

struct ShapeMaker {  // corners that agree in everything become one
  void Add(const Corner&);
  Ptr<Shape> Finish(bool glass = false);

 private:
  Ptr<Shape> made = Make<Shape>();
  std::unordered_map<std::string, uint32_t> places;
};
void Direct(int8_t (&to)[3], Point direction);  // of length 1
void Paint(uint8_t (&to)[4], Color);

// A part of a model in the model's space: three corners a triangle.
std::vector<Corner> BuildPart(const ModelPart&, Color base, int coarser = 0);

}
