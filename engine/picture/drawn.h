// What a frame shows: figures, stages, effects and plain meshes hand it over once, every camera chooses from it.
#pragma once
#include <glm/mat3x4.hpp>
#include <glm/mat4x4.hpp>

#include "engine/picture/draw.h"

namespace M {

struct Corner {  // as the chip reads it
  Vec3 pos{0};
  int8_t normal[3] = {}, glow = 0;  // 127: shines by itself
  int8_t hull[3] = {}, ink = 0;     // the normal averaged over all triangles that meet here; 127: carries the dark line
  uint8_t color[4] = {255, 255, 255, 255};
  uint8_t joint = 0, uv[2] = {}, spare = 0;
};
struct Shape : Counted {  // never written after it was made: who changes makes a new one
  List<Corner> corners;
  List<uint32_t> triangles;   // clockwise
  bool glass = false;         // see-through: drawn last, from back to front, without ink
  Box bounds;                 // as built
  Box cover;                  // of a model, what can hide somebody: all above the knee but sticks
  mutable Ptr<Counted> chip;  // its buffers, made again when the context was lost
};

using JointPlace = glm::mat3x4;  // three rows of a matrix, three texels: x' = dot(place[0], {x, y, z, 1})

struct Drawn {
  Ptr<const Shape> shape, coarse;      // coarse, if any: enough below 120 pixels
  const Object* object = nullptr;      // its layer and its tree decide which cameras see it
  const Material* material = nullptr;  // none: lit
  glm::mat4 matrix{1};                 // to the world; one that mirrors swaps the sides
  std::span<const JointPlace> pose;    // by Corner::joint; none: the shape stands as built
  Color tint;                          // multiplied
  bool faces = false;   // turned to whoever looks: the matrix holds its place, and its size seen from there
  bool leans = false;   // back, to be seen whole: what stands behind it shall not hide it
  bool alive = false;   // a figure, or what one wears and holds: not scenery
  bool person = false;  // seen through scenery that it stands in
  bool sought = false;  // also through what stands before it
  bool mine = false;    // and best of all
  Box bounds;           // in the world
};

void ShowParticles(List<Drawn>&);  // particles.cpp

}
