// The tables of resources/look that the world is made of.
#pragma once
#include <boost/json.hpp>

#include "engine/base/type.h"
#include "engine/picture/drawn.h"

namespace M {

struct ModelPart {   // one of four shapes, cut to size
  std::string on;    // the joint it hangs on
  std::string s, c;  // ball, lathe, box, slab, or a lock of hair; a colour of the palette, a tint or #5B3556
  Vec3 size{1}, at{0}, turn{0};
  bool both = false;     // again on the other side
  std::optional<int> n;  // how finely a ball is split, how many sides a lathe has
  std::optional<float> cut, floor;
  List<Vec2> prof, pts;
  float top = 1, edge = 0.8f, jit = 0, bend = 0, seed = 7, grad = 1, ink = 1;
  bool smooth = false, flat = false, glow = false, touch = false;
  bool up = false;  // hair that no hat has room for
  FIELDS(ModelPart, on, s, c, size, at, turn, both, n, cut, floor, prof, pts, top, edge, jit, bend, seed, grad, ink,
         smooth, flat, glow, touch, up)
};
struct ModelRow {
  float height = 1, radius = 0.9f, fly = 0;
  std::optional<float> shadow;
  bool still = false;                            // scenery, which neither leans nor turns to the camera
  bool fades = false;                            // before whomever it hides, as scenery does
  bool held = false;                             // in a hand, which has a size and a place already
  bool sways = false;                            // in the wind
  bool hat = false;                              // covers the top of the head
  Dict<std::string, std::string> tint;           // colour → colour
  std::string instead;                           // worn by another: takes the place of its parts in this colour
  Dict<std::string, boost::json::value> joints;  // ["parent", x, y, z]
  List<ModelPart> parts;
  FIELDS(ModelRow, height, radius, fly, shadow, still, fades, held, sways, hat, tint, instead, joints, parts)
};

struct Disc {  // soft and round, on the ground
  Color color;
  float alpha = 0.34f, core = 0.72f, radius = 1;
  FIELDS(Disc, color, alpha, core, radius)
};
struct WorldLook {
  struct View {
    float pitch = 35, distance = 110, fov = 12;
    FIELDS(View, pitch, distance, fov)
  } camera;
  float figureScale = 1.28f, figureTilt = 27, figureYaw = -28;
  Dict<std::string, std::string> tint;
  float cut = 0.07f, facet = 0.035f;
  struct Gradient {
    Color toDark, toLight;
    float dark = 0.3f, light = 0.1f;
    FIELDS(Gradient, toDark, toLight, dark, light)
  } gradient;
  struct Sunlight {
    Vec3 sunTurn{48, 42, 0};
    Color sun, shade, bounce, rim;
    float sunPower = 1, shadePower = 1, bouncePower = 0, rimPower = 0;
    List<float> edge;
    FIELDS(Sunlight, sunTurn, sun, shade, bounce, rim, sunPower, shadePower, bouncePower, rimPower, edge)
  } light;
  struct Ink {
    Color color;
    float width = 0.05f;
    FIELDS(Ink, color, width)
  } ink;
  Disc disc, own;
  struct Layers {
    float sand = -0.3f, beach = 1.5f;
    FIELDS(Layers, sand, beach)
  } layers;
  struct Water {
    List<boost::json::value> rings;  // [how far outside the coast, colour], from below
    FIELDS(Water, rings)
  } water;
  FIELDS(WorldLook, camera, figureScale, figureTilt, figureYaw, tint, cut, facet, gradient, light, ink, disc, own,
         layers, water)
};

const WorldLook& TheWorldLook();
const Dict<std::string, ModelRow>& TheModels();

// Of models, stages, motion or particles: the look's own rows, and those of resources/World.
boost::json::object WorldRows(const std::string& kind);
template <class T> Dict<std::string, T> ReadRows(const std::string& kind) {  // a broken row costs only itself
  Dict<std::string, T> rows;
  for (auto& row : WorldRows(kind)) Quietly(kind, [&] { FromJson(rows[row.key()], row.value()); });
  return rows;
}

}
