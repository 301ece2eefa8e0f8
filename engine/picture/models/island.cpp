/*
 * Builds islands from rows of outlines and keeps them by name and land size. Smoothed coast, paths
 * and blobs are cut into triangles and laid as flat sheets whose small differences in height
 * decide what covers what. Written props are set down together with strewn ones that keep clear of
 * them. Foam and ring become shapes of their own, as the foam moves and the ring is shown only at
 * times. Get() does all this once for each name and size; afterwards only ShowFoam() has anything
 * to work out.
 */
#include "engine/picture/models/island.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/app.h"
#include "engine/picture/models/model.h"
#include "engine/picture/models/shapes.h"

namespace M {

namespace {

namespace json = boost::json;
using Spot = glm::dvec2;  // x and z
using Outline = std::vector<Spot>;

struct Scatter {  // small plants and pebbles by chance
  double seed = 1;
  int n = 0;
  List<double> box;
  List<std::string> of;
  FIELDS(Scatter, seed, n, box, of)
};
using Tint = Dict<std::string, Color>;
struct PropOptions {
  float scale = 1, y = 0;
  std::optional<float> shadow, yaw, tilt;
  bool flip = false;
  Tint tint;
  FIELDS(PropOptions, scale, y, shadow, yaw, tilt, flip, tint)
};
struct StageRow {
  bool dry = false;
  double sea = 90;  // so far its deep water reaches; 0: it lies in another's
  std::string ground = "meadow", lip = "moss", road = "sand", verge = "verge";
  List<json::value> coast;    // [x, z]
  List<json::value> patches;  // [x, z, width, depth, colour]
  List<json::value> paths;    // [width, [x, z], …]
  List<json::value> waves;    // [x, z, width]
  List<json::value> props;    // [model, x, z, options]
  List<json::value> more;     // besides those of the stage that it is like
  std::optional<Scatter> scatter;
  Vec2 landSize{0};                     // that it was drawn for
  Dict<std::string, List<Tint>> tints;  // by model, in turn: another's trees become a forest of its own
  FIELDS(StageRow, dry, sea, ground, lip, road, verge, coast, patches, paths, waves, props, more, scatter, landSize,
         tints)
};
struct Prop {
  std::string model;
  Spot at{0};
  PropOptions options;
};

// Boost.JSON throws on a wrong type or a missing place, so a badly written row ends the build.
// to_number takes 3 as well as 3.0.
double Number(const json::value& row, size_t place) { return row.as_array().at(place).to_number<double>(); }
Spot SpotOf(const json::value& row, size_t place = 0) { return {Number(row, place), Number(row, place + 1)}; }
std::string Text(const json::value& row, size_t place) { return row.as_array().at(place).as_string().c_str(); }

Outline Curve(const Outline& points, bool closed, int steps) {  // smooth, through all points
  const int n = static_cast<int>(points.size());
  // A closed curve wraps round, so -1 is the last point; an open one repeats its ends.
  auto at = [&](int i) { return points[closed ? (i + n) % n : std::clamp(i, 0, n - 1)]; };
  Outline curve;
  for (int i = 0; i < (closed ? n : n - 1); ++i)
    for (int step = 0; step < steps; ++step) {
      const double t = double(step) / steps;
      const Spot a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
      // A Catmull-Rom span from b to c: t = 0 gives b exactly, and t = 1 would give c, with which
      // the next span begins. A closed curve of 8 points in 6 steps thus has 48 corners.
      curve.push_back(0.5 * (2.0 * b + (c - a) * t + (2.0 * a - 5.0 * b + 4.0 * c - d) * t * t +
                             (3.0 * b - a - 3.0 * c + d) * t * t * t));
    }
  // No span reaches t = 1, so an open curve still lacks its end: 3 points in 5 steps make 2 * 5 +
  // 1 = 11.
  if (!closed) curve.push_back(points.back());
  return curve;
}

// Twice the signed area of the triangle; a Spot's y is the world's z. (0, 0), (1, 0), (0, 1) gives
// 1, the other way round -1.
double Cross(Spot a, Spot b, Spot c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }
double Winding(const Outline& outline) {  // 1 or -1
  double area = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Spot a = outline[i], b = outline[(i + 1) % outline.size()];
    area += a.x * b.y - b.x * a.y;
  }
  return area < 0 ? -1 : 1;
}
// Moves each corner at right angles to the line between its neighbours, outwards for a positive
// `by` and inwards for a negative one, whichever way the outline runs. In the square (0, 0), (1,
// 0), (1, 1), (0, 1) the corner (1, 0) goes towards (1, -1). The number of corners stays the same.
Outline Grow(const Outline& outline, double by) {
  const double side = Winding(outline) * by;
  const size_t n = outline.size();
  Outline grown;
  for (size_t i = 0; i < n; ++i) {
    const Spot along = outline[(i + 1) % n] - outline[(i + n - 1) % n];
    // If both neighbours lie on one spot there is no direction: 1 avoids dividing by 0 and the
    // corner stays put.
    const double length = glm::length(along) > 0 ? glm::length(along) : 1;
    grown.push_back(outline[i] + Spot(along.y, -along.x) / length * side);
  }
  return grown;
}

std::vector<std::array<Spot, 3>> Ears(const Outline& outline) {  // cuts a polygon into triangles
  const double side = Winding(outline);
  std::vector<size_t> left(outline.size());
  for (size_t i = 0; i < left.size(); ++i) left[i] = i;
  std::vector<std::array<Spot, 3>> ears;
  auto isEar = [&](size_t before, size_t here, size_t after) {
    const Spot a = outline[before], b = outline[here], c = outline[after];
    // Multiplied by the winding, a positive value means a corner that bulges outwards; a hollow or
    // straight one can't be cut off.
    if (Cross(a, b, c) * side <= 0) return false;
    return std::none_of(left.begin(), left.end(), [&](size_t k) {
      const Spot q = outline[k];
      // Only corners strictly inside block the cut. One on an edge, or on the same spot as a
      // corner of the ear, gives a 0 and doesn't count.
      return k != before && k != here && k != after && Cross(a, b, q) * side > 0 && Cross(b, c, q) * side > 0 &&
             Cross(c, a, q) * side > 0;
    });
  };
  while (left.size() > 3) {
    // Holds the index plus one, so 0 can mean that no ear was found.
    size_t cut = 0;
    for (size_t i = 0; i < left.size() && !cut; ++i) {
      const size_t before = left[(i + left.size() - 1) % left.size()], after = left[(i + 1) % left.size()];
      if (!isEar(before, left[i], after)) continue;
      ears.push_back({outline[before], outline[left[i]], outline[after]});
      cut = i + 1;
    }
    left.erase(left.begin() + (cut ? cut - 1 : 0));  // a crossed outline has no ear: go on without the corner
  }
  if (left.size() == 3) ears.push_back({outline[left[0]], outline[left[1]], outline[left[2]]});
  return ears;
}

Outline Blob(Spot middle, double width, double depth, double seed, int corners = 12, double uneven = 0.14) {
  Chance chance(seed);
  Outline blob;
  for (int i = 0; i < corners; ++i) {
    // The radius varies about 1: a chance() of 0.5 leaves the corner on the ellipse, 0.75 puts it
    // 7% further out at the usual unevenness. The halving below is there because width and depth
    // are measured right across.
    const double angle = double(i) / corners * glm::two_pi<double>(), radius = 1 + (chance() - 0.5) * 2 * uneven;
    blob.push_back(middle + Spot(std::cos(angle) * width, std::sin(angle) * depth) / 2.0 * radius);
  }
  return blob;
}
Outline Ribbon(const Outline& points, double width, double seed) {
  const Outline curve = Curve(points, false, 5);
  Chance chance(seed);
  Outline left, right;
  for (size_t i = 0; i < curve.size(); ++i) {
    // The direction runs from the point before to the point after; at the ends the point itself
    // stands in for the missing one.
    const Spot along = curve[std::min(curve.size() - 1, i + 1)] - curve[i ? i - 1 : 0];
    // One chance() for both sides keeps the curve in the middle. At 0.4 the factor is exactly 1.
    const Spot out = Spot(-along.y, along.x) / glm::length(along) * (width / 2 * (0.9 + chance() * 0.25));
    left.push_back(curve[i] + out);
    right.push_back(curve[i] - out);
  }
  // One side forwards and the other backwards make a single outline; without the reversal it would
  // cross itself.
  left.insert(left.end(), right.rbegin(), right.rend());
  return left;
}

class Ground {  // sheets, one above the other
 public:
  void Lay(const Outline& outline, double y, std::string_view color) {
    for (auto [a, b, c] : Ears(outline)) {
      // All triangles are turned the same way, so that the cross product of b - a and c - a points
      // up like the normal, whatever the direction of the outline.
      if (Cross(a, b, c) > 0) std::swap(b, c);
      for (Spot p : {a, b, c}) Put({p.x, y, p.y}, {0, 1, 0}, color);
    }
  }
  void Hang(const Outline& outline, double y, std::string_view color, double depth) {  // the edge below a sheet
    const double side = Winding(outline);
    for (size_t i = 0; i < outline.size(); ++i) {
      Spot a = outline[i], b = outline[(i + 1) % outline.size()];
      // The winding turns the normal away from the sheet; the swap after it makes the two
      // triangles of the wall face the same way.
      const Point out = glm::normalize(Point((b.y - a.y) * side, 0, -(b.x - a.x) * side));
      if (side < 0) std::swap(a, b);
      const Point corners[] = {{a.x, y, a.y}, {b.x, y, b.y}, {b.x, y - depth, b.y}, {a.x, y - depth, a.y}};
      for (int k : {0, 1, 2, 0, 2, 3}) Put(corners[k], out, color);
    }
  }
  Ptr<const Shape> Finish() { return maker.Finish(); }

 private:
  void Put(Point p, Point normal, std::string_view color) {
    // Adding 0 turns -0 into +0, so that equal places also have equal bits.
    Corner corner{.pos = Vec3(p) + 0.0f};
    Direct(corner.normal, normal);
    Direct(corner.hull, normal);
    Paint(corner.color, Color::Named(color));
    maker.Add(corner);
  }
  ShapeMaker maker;
};

// The first entry of a path is its width, the points follow. The seed depends only on the path's
// index, so a verge wavers along with its road.
std::vector<Outline> Roads(const StageRow& row, double wider) {
  std::vector<Outline> roads;
  for (const json::value& path : row.paths) {
    Outline points;
    for (size_t i = 1; i < path.as_array().size(); ++i) points.push_back(SpotOf(path.as_array()[i]));
    roads.push_back(Ribbon(points, Number(path, 0) + wider, double(roads.size()) + 5));
  }
  return roads;
}

void LayWater(const Outline& coast, double far, Ground& ground, Ground& foam) {
  const auto& rings = TheWorldLook().water.rings;
  // The first ring is the open water, a square laid only where the sea has a reach; its distance
  // isn't read.
  if (far > 0) ground.Lay({{-far, -far}, {far, -far}, {far, far}, {-far, far}}, -1.2, Text(rings[0], 1));
  for (size_t i = 1; i < rings.size(); ++i) {
    // The rings after it lie at -1.1, -1.05, -1 and so on, so a later one covers an earlier one.
    // That is why the table must list the widest first.
    const std::string color = Text(rings[i], 1);
    (color == "foam" ? foam : ground).Lay(Grow(coast, Number(rings[i], 0)), -1.1 + double(i - 1) * 0.05, color);
  }
}

void LayRing(const Outline& coast, Ground& ring) {  // between the lagoon and the foam
  // These heights fit between the second ring at -1.05 and the third at -1. The lagoon lies 0.01
  // above the coral and leaves a band 2.5 - 1.9 = 0.6 wide to be seen.
  ring.Lay(Grow(coast, 2.5), -1.03, "coral");
  ring.Lay(Grow(coast, 1.9), -1.02, "lagoon");
}

void LayLand(const StageRow& row, const Outline& coast, Ground& ground) {
  const auto& layers = TheWorldLook().layers;
  ground.Lay(coast, layers.sand, "sand");
  ground.Hang(coast, layers.sand, "clay", 0.9);
  const Outline grass = Grow(coast, -layers.beach);
  ground.Lay(grass, 0, row.ground);
  ground.Hang(grass, 0, row.lip, 0.4);
  for (size_t i = 0; i < row.patches.size(); ++i) {
    const json::value& patch = row.patches[i];
    const std::string color = Text(patch, 4);
    // Later patches lie higher: four of them get 0.01, 0.0175, 0.025 and 0.0325, all under the
    // verges at 0.04. No two share a height, which would make them flicker where they overlap.
    const double share = double(i) / double(row.patches.size());               // of what lies below the verges
    const double y = color == row.road ? 0.049 : glm::mix(0.01, 0.04, share);  // squares lie above them
    ground.Lay(Blob(SpotOf(patch), Number(patch, 2), Number(patch, 3), double(i) + 3), y, color);
  }
  const auto verges = Roads(row, 0.35), roads = Roads(row, 0);
  // The step of 0.002 keeps crossing paths apart. The fifth verge is at 0.048, still under the
  // first road at 0.05.
  for (size_t i = 0; i < roads.size(); ++i) {
    ground.Lay(verges[i], 0.04 + double(i) * 0.002, row.verge);
    ground.Lay(roads[i], 0.05 + double(i) * 0.002, row.road);
  }
  for (const json::value& wave : row.waves)
    ground.Lay(Blob(SpotOf(wave), Number(wave, 2), 0.22, Number(wave, 0) * 7 + 50, 10, 0.05), -0.84, "foam");
}

List<Prop> PropsOf(const StageRow& row) {
  List<Prop> props;
  for (const auto* list : {&row.props, &row.more})
    for (const json::value& written : *list) {
      Prop& prop = props.emplace_back(Prop{Text(written, 0), SpotOf(written, 1), {}});
      const auto* tints = row.tints.Find(prop.model);
      // The size already counts this prop and runs over all models: with 3 tints the first prop
      // takes number 1, the next 2, then 0.
      if (tints && !tints->empty()) prop.options.tint = (*tints)[props.size() % tints->size()];
      // Read after the tint dealt out above, so the prop's own options are applied on top of it.
      if (written.as_array().size() > 3) FromJson(prop.options, written.as_array()[3]);
    }
  return props;
}

// Never on a path, nor too near to anything.
void Strew(const StageRow& row, const Outline& coast, List<Prop>& props) {
  const Scatter& scatter = *row.scatter;
  static constexpr const char* petals[] = {"blossom", "cream", "wax"};
  constexpr double start = 2.4;  // round the middle, where everybody arrives
  const Outline grass = Grow(coast, -TheWorldLook().layers.beach - 0.5);
  // Made 1 wider, to leave about half a unit free on either side.
  const auto roads = Roads(row, 1);
  Chance chance(scatter.seed);
  // n counts the tries and not the plants. All five chances are drawn before the tests, so a
  // rejected try moves the sequence on just as far as an accepted one.
  for (int i = 0; i < scatter.n; ++i) {
    // The box holds the low x and z, then the high x and z.
    const Spot low(scatter.box[0], scatter.box[1]), high(scatter.box[2], scatter.box[3]);
    Prop prop;
    prop.at.x = low.x + chance() * (high.x - low.x);
    prop.at.y = low.y + chance() * (high.y - low.y);
    prop.options.scale = static_cast<float>(0.75 + chance() * 0.5);
    // chance() has to stay below 1 here and for the model, or the index would run past the list.
    prop.options.tint["petal"] = Color::Named(petals[int(chance() * 3)]);
    prop.model = scatter.of[size_t(chance() * double(scatter.of.size()))];
    auto covers = [&](const Outline& road) { return Holds(road, prop.at); };
    auto crowds = [&](const Prop& other) {
      // Without a shadow of its own the other one keeps 0.4 + 0.9 = 1.3 free around it. Plants
      // strewn earlier count as well.
      return glm::distance(other.at, prop.at) < other.options.shadow.value_or(0.4f) + 0.9;
    };
    if (Holds(grass, prop.at) && std::none_of(roads.begin(), roads.end(), covers) && glm::length(prop.at) >= start &&
        std::none_of(props.begin(), props.end(), crowds))
      props.push_back(prop);
  }
}

void SetDown(const Prop& prop, List<Drawn>& drawn) {
  const PropOptions& options = prop.options;
  const auto model = Model::Get(prop.model, options.tint);
  if (!model) return Log(Level::Error, "[Stage] no model " + prop.model);
  const Vec3 at(prop.at.x, 0, prop.at.y);
  // The shadow stays on the ground at height 0, even if the options lift the model.
  if (auto shadow = model->Shadow(at, options.scale, options.shadow)) drawn.push_back(*shadow);
  drawn.push_back(model->Show({.at = at + Vec3(0, options.y, 0),
                               .scale = options.scale,
                               .yaw = options.yaw,
                               .tilt = options.tilt,
                               .flip = options.flip}));
  static const auto wind = Material::Named("ObjectMaterialWind");
  // back() is the model just added and not its shadow, so this must follow directly.
  if (model->row->sways) drawn.back().material = wind.Get();
}

void Widen(json::value& row, Spot by, size_t place = 0) {
  json::array& numbers = row.as_array();
  numbers.at(place) = Number(row, place) * by.x;
  numbers.at(place + 1) = Number(row, place + 1) * by.y;
}
StageRow Widened(StageRow row, Spot by) {  // what stands there keeps its size
  for (json::value& point : row.coast) Widen(point, by);
  // Patches grow in place and size: x and z stand at 0, width and depth at 2.
  for (json::value& patch : row.patches)
    for (size_t place : {0, 2}) Widen(patch, by, place);
  // Starts at 1, as entry 0 is the width of the path, which stays.
  for (json::value& path : row.paths)
    for (size_t i = 1; i < path.as_array().size(); ++i) Widen(path.as_array()[i], by);
  for (json::value& wave : row.waves) Widen(wave, by);
  for (auto* list : {&row.props, &row.more})
    for (json::value& prop : *list) Widen(prop, by, 1);
  if (!row.scatter) return row;
  // Odd places of the box are z, even ones x.
  for (size_t i = 0; i < row.scatter->box.size(); ++i) row.scatter->box[i] *= i % 2 ? by.y : by.x;
  constexpr double most = 6000;  // each of them looks at all others
  // The number grows with the area to keep the density: 40 on land 2 times as wide and 1.5 times
  // as deep become 120.
  row.scatter->n = static_cast<int>(std::min(row.scatter->n * by.x * by.y, most));
  return row;
}

Ptr<Island> Build(const StageRow& row) {
  Outline coast;
  for (const json::value& point : row.coast) coast.push_back(SpotOf(point));
  coast = Curve(coast, true, 6);
  Ground ground, foam, ring;
  if (!row.dry) {
    LayWater(coast, row.sea, ground, foam);
    LayRing(coast, ring);
  }
  LayLand(row, coast, ground);
  auto island = Make<Island>();
  island->ground = ground.Finish();
  island->foam = foam.Finish();
  island->ring = ring.Finish();
  // Written props come first, so that the strewn ones find them in the list and keep away.
  List<Prop> props = PropsOf(row);
  if (row.scatter) Strew(row, coast, props);
  for (const Prop& prop : props) SetDown(prop, island->props);
  return island;
}

}

Drawn Island::ShowFoam() const {
  constexpr float depth = 0.15f, seconds = 3;
  // Half the size of the foam, by which ShowFoam() divides: the foam must have corners, as
  // Stage::Show() checks beforehand.
  const Vec3 reach = (foam->bounds.max - foam->bounds.min) * 0.5f;
  const float breath = depth * float(std::sin(Time::Now() / seconds * glm::two_pi<double>()));
  Drawn drawn{.shape = foam};
  // Dividing by the reach moves the edge equally far on small and large islands: at a reach of 30
  // and a breath of 0.15 the scale is 1.005 and the edge goes to 30.15.
  drawn.matrix = glm::scale(glm::mat4(1), {1 + breath / reach.x, 1, 1 + breath / reach.z});
  drawn.bounds = Moved(foam->bounds, drawn.matrix);
  return drawn;
}

Ptr<const Island> Island::Get(const std::string& name, Vec2 landSize) {
  static const auto& rows = *new auto(ReadRows<StageRow>("stages"));
  static auto& islands = *new std::unordered_map<std::string, std::map<std::pair<float, float>, Ptr<Island>>>;
  // The entry is there before anything is built. An unknown name, or a build that throws, leaves
  // it null, and later calls return that null without another try.
  auto [place, isNew] = islands[name].try_emplace({landSize.x, landSize.y});
  if (const StageRow* row = rows.Find(name); isNew && row)
    Quietly("Stage", [&] {
      const bool fits = landSize == Vec2(0) || row->landSize == Vec2(0);
      // The factors are taken for each axis: a row drawn for 30 by 40 and wanted at 60 by 40 is
      // widened by 2 and 1.
      place->second = Build(fits ? *row : Widened(*row, Spot(landSize / row->landSize)));
    });
  return place->second;
}

}
