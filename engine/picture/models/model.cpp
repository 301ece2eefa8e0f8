/*
 * Builds models from the rows of the look and sets them into the world. Model::Get collects a
 * model's joints and the parts of the row and of what it wears, has the parts cut, paints them and
 * remembers the result under a key of name, tints and clothes. Each part is cut once and shared by
 * the models that use it, so a new tint costs just the painting. Place then turns a pose into one
 * matrix per joint, while Show, Shadow and ShowDisc give what is drawn for one standing figure and
 * the disc below it.
 */
#include "engine/picture/models/model.h"

#include <boost/json.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/picture/models/shapes.h"

namespace M {

namespace {

std::string OtherSide(std::string joint) {
  if (joint.ends_with('L')) joint.back() = 'R';
  return joint;
}
// Mirrors the description in the plane x = 0 and leaves the cutting to CutPart, so the triangles
// need no turning round afterwards. A mirror keeps turns about x and reverses those about y and z.
ModelPart OtherSide(ModelPart part) {
  part.at.x = -part.at.x;
  part.turn.y = -part.turn.y;
  part.turn.z = -part.turn.z;
  part.bend = -part.bend;
  for (Vec2& p : part.pts) p.x = -p.x;
  return part;
}

// The nearest tint wins: the one asked for, then the row's, then the look's. A name that none of
// them knows is itself read as a colour.
Color ColorOf(const ModelPart& part, const ModelRow& row, const Dict<std::string, Color>& tint) {
  if (auto* own = tint.Find(part.c)) return *own;
  if (auto* own = row.tint.Find(part.c)) return Color::Named(*own);
  auto* usual = TheWorldLook().tint.Find(part.c);
  return Color::Named(usual ? *usual : part.c);
}

struct JointRow {  // ["parent", x, y, z]
  std::string parent;
  Vec3 at{0};
  explicit JointRow(const boost::json::value& row) {
    const auto& values = row.as_array();
    parent = values.at(0).as_string().c_str();
    for (int i = 0; i < 3; ++i) at[i] = values.at(i + 1).to_number<float>();
  }
};

// Adds the parents first, so a joint's parent has a lower index than the joint itself; Place needs
// this. A parent may already be there through another child, hence the search before anything is
// added.
void AddJoint(Model& model, const std::string& name) {
  const int number = JointNumber(name);
  for (auto& joint : model.joints)
    if (joint.number == number) return;
  const JointRow row(model.row->joints.At(name));
  if (!row.parent.empty()) AddJoint(model, row.parent);
  model.joints.push_back({number, model.JointNamed(row.parent), row.at});
}

// Gives pointers into the rows and not copies, because CutOnce knows a part by its address. The
// order of `wears` counts: a later piece also takes away matching parts of the earlier ones, which
// are in the list by then.
List<const ModelPart*> PartsOf(const ModelRow& row, const List<std::string>& wears) {
  List<const ModelPart*> parts;
  for (const ModelPart& part : row.parts) parts.push_back(&part);
  for (auto& name : wears) {
    const ModelRow* worn = TheModels().Find(name);
    if (!worn) continue;
    std::erase_if(parts, [&](auto* part) { return part->c == worn->instead; });
    for (const ModelPart& part : worn->parts)
      if (!part.up || !row.hat) parts.push_back(&part);
  }
  return parts;
}

constexpr float knee = 0.6f;

// Thin along at least two axes: 0.1 × 1 × 0.1 is a stick, 0.1 × 1 × 1 is a plate and is not.
bool IsStick(const ModelPart& part) {
  constexpr float thin = 0.2f;
  return (part.size.x < thin) + (part.size.y < thin) + (part.size.z < thin) > 1;
}

// The box round what lies above the knee. It starts as a point on the model's axis at knee height,
// so a part wholly below the knee, or a stick, adds no more than that point.
Box CoverOf(const ModelPart& part, const Cutout& cutout) {
  Box cover{Vec3(0, knee, 0), Vec3(0, knee, 0)};
  if (IsStick(part)) return cover;
  for (size_t i = 0; i < cutout.triangles.size(); ++i) {
    const Vec3 a = cutout.corners[cutout.triangles[i]].corner.pos;
    // The next corner of the same triangle; after the third comes the first again.
    const Vec3 b = cutout.corners[cutout.triangles[i % 3 == 2 ? i - 2 : i + 1]].corner.pos;
    if (std::max(a.y, b.y) < knee) continue;
    const Vec3 highest = a.y > b.y ? a : b, lowest = a.y > b.y ? b : a;
    // An edge that crosses the knee counts from the crossing on: from y = 0.2 to y = 1 the share
    // is 0.4 / 0.8, its middle. A level edge at or above the knee takes the first branch and so is
    // not divided by zero.
    const Vec3 low = lowest.y >= knee ? lowest : glm::mix(lowest, highest, (knee - lowest.y) / (highest.y - lowest.y));
    cover = {glm::min(cover.min, glm::min(low, highest)), glm::max(cover.max, glm::max(low, highest))};
  }
  return cover;
}

// Everybody in a village looks different, and is made of the same parts: each is cut once.
const Cutout& CutOnce(const ModelPart& part, bool otherSide, int coarser) {
  // The address of the part is the key, so rows must stay where they are and keep their contents.
  // A std::map leaves its entries in place when it grows, which keeps the returned references
  // good.
  static auto& known = *new std::map<std::tuple<const ModelPart*, bool, int>, Cutout>;
  const auto [found, isNew] = known.try_emplace({&part, otherSide, coarser});
  if (isNew) {
    found->second = CutPart(otherSide ? OtherSide(part) : part, coarser);
    found->second.cover = CoverOf(part, found->second);
  }
  return found->second;
}

Ptr<const Shape> Build(const Model& model, const List<const ModelPart*>& parts, const Dict<std::string, Color>& tint,
                       int coarser) {
  const auto shape = Make<Shape>();
  shape->cover = {Vec3(0, knee, 0), Vec3(0, knee, 0)};
  const auto add = [&](const ModelPart& part, bool otherSide) {
    const Cutout& cutout = CutOnce(part, otherSide, coarser);
    const Color color = ColorOf(part, *model.row, tint);
    const int joint = model.JointNamed(otherSide ? OtherSide(part.on) : part.on);
    // Triangles of a cutout count from its own first corner, so they are shifted by the corners
    // that the shape already has.
    const auto first = static_cast<uint32_t>(shape->corners.size());
    for (const auto& [unpainted, shade] : cutout.corners) {
      Corner& corner = shape->corners.emplace_back(unpainted);
      Paint(corner.color, color, shade);
      // An index into this model's joints, not a JointNumber. It has to fit into eight bits.
      corner.joint = static_cast<uint8_t>(joint);
      if (model.row->still && !part.touch) corner.ink = 0;
    }
    for (const uint32_t corner : cutout.triangles) shape->triangles.push_back(first + corner);
    shape->cover = {glm::min(shape->cover.min, cutout.cover.min), glm::max(shape->cover.max, cutout.cover.max)};
  };
  for (const ModelPart* part : parts) {
    add(*part, false);
    if (part->both) add(*part, true);
  }
  shape->bounds = BoundsOf(shape->corners);
  return shape;
}

Ptr<const Shape> BuildDisc(const Disc& disc) {  // full inside `core`, nothing at the rim
  constexpr int sides = 20;
  ShapeMaker maker;
  auto corner = [&](int i, float radius, float alpha) {
    // The remainder brings the last corner back to angle 0 exactly, so it agrees with the first in
    // every byte and the two become one.
    const float angle = i % sides * glm::two_pi<float>() / sides;
    Corner corner{.pos = Vec3(std::cos(angle), 0, std::sin(angle)) * radius + 0.0f};
    corner.normal[1] = corner.hull[1] = 127;
    Paint(corner.color, {disc.color.r, disc.color.g, disc.color.b, alpha * disc.alpha});
    maker.Add(corner);
  };
  // For each side one triangle of the full middle and two of the ring, where alpha falls from full
  // to nothing.
  for (int i = 0; i < sides; ++i) {
    corner(0, 0, 1);
    corner(i + 1, disc.core, 1);
    corner(i, disc.core, 1);
    corner(i, disc.core, 1);
    corner(i + 1, 1, 0);
    corner(i, 1, 0);
    corner(i, disc.core, 1);
    corner(i + 1, disc.core, 1);
    corner(i + 1, 1, 0);
  }
  return maker.Finish(true);
}

// Colours go in as raw bytes, so the slightest difference makes another model. The same clothes in
// another order do too, as PartsOf may then give other parts.
std::string KeyOf(const std::string& name, const Dict<std::string, Color>& tint, const List<std::string>& wears) {
  std::string key = name;
  for (auto& worn : wears) key += '+' + worn;
  for (auto& [part, color] : tint)
    key += ' ' + part + std::string(reinterpret_cast<const char*>(&color), sizeof(color));
  return key;
}

}

// The upright box round the turned box. Each axis adds its reach whatever its sign: a cube of half
// size 1, turned 45° about y, reaches 0.71 + 0.71 = 1.41 along x.
Box Moved(const Box& box, const glm::mat4& matrix) {
  const Vec3 middle = Vec3(matrix * Vec4((box.min + box.max) * 0.5f, 1)), half = (box.max - box.min) * 0.5f;
  const Vec3 reach =
      glm::abs(Vec3(matrix[0])) * half.x + glm::abs(Vec3(matrix[1])) * half.y + glm::abs(Vec3(matrix[2])) * half.z;
  return {middle - reach, middle + reach};
}

// Numbers are given in the order in which names are first asked for, so they hold for one run and
// must not be stored.
int JointNumber(std::string_view name) {
  static auto& numbers = *new std::unordered_map<std::string, int>;
  return numbers.try_emplace(std::string(name), static_cast<int>(numbers.size())).first->second;
}

Ptr<const Model> Model::Get(const std::string& name, const Dict<std::string, Color>& tint,
                            const List<std::string>& wears) {
  constexpr size_t most = 100;  // looks that are remembered though nobody wears them any more
  static auto& models = *new std::unordered_map<std::string, Ptr<Model>>;
  const ModelRow* row = TheModels().Find(name);
  if (!row) return nullptr;
  const std::string key = KeyOf(name, tint, wears);
  if (auto known = models.find(key); known != models.end()) return known->second;
  // One holder is this map itself. This has to come before the new entry, which is null until it
  // is made. Models still in use stay, so there can be more than a hundred.
  if (models.size() >= most) std::erase_if(models, [](auto& one) { return one.second->holders == 1; });
  Ptr<Model>& model = models[key];
  model = Make<Model>();
  model->row = row;
  // The whole, at index 0 with number -1. Parts whose joint is empty or unknown hang on it, since
  // JointNamed then gives 0.
  model->joints.push_back({});
  for (auto& [joint, place] : row->joints) AddJoint(*model, joint);
  const List<const ModelPart*> parts = PartsOf(*row, wears);
  model->shape = Build(*model, parts, tint, 0);
  if (!row->still) model->coarse = Build(*model, parts, tint, 1);
  return model;
}

int Model::JointNamed(std::string_view name) const {
  if (!name.empty())
    for (size_t i = 1; i < joints.size(); ++i)
      if (joints[i].number == JointNumber(name)) return static_cast<int>(i);
  return 0;
}

void Model::Place(const Pose& pose, List<JointPlace>& places) const {
  struct Frame {
    glm::mat3 axes{1};
    Vec3 origin{0};
  };
  // As many frames as a corner's eight-bit joint can tell apart. Index 0 keeps the unit frame.
  std::array<Frame, 256> frames;
  places.resize(joints.size());
  for (size_t i = 0; i < joints.size(); ++i) {
    const Joint& joint = joints[i];
    Frame& frame = frames[i];
    if (i > 0) {
      const Frame& parent = frames[joint.parent];
      const bool moves = static_cast<size_t>(joint.number) < pose.size();
      const JointTurn turned = moves ? pose[joint.number] : JointTurn();
      // The way from the parent's resting place turns and grows with the parent, but `move` is
      // added along the model's axes, not the parent's.
      frame.origin = parent.axes * (joint.at - joints[joint.parent].at) + parent.origin + turned.move;
      frame.axes = parent.axes * glm::mat3_cast(FromAngles(turned.turn));
      // Children start from these axes, so they take on the size as well.
      for (int axis = 0; axis < 3; ++axis) frame.axes[axis] *= turned.size[axis];
    }
    // Corners are stored in the model's space, so the joint's resting place is taken off before
    // turning. At rest the axes are unit and the origin equals joint.at, which makes the shift 0
    // and leaves corners where they are.
    const Vec3 shift = frame.origin - frame.axes * joint.at;
    for (int row = 0; row < 3; ++row)
      places[i][row] = Vec4(frame.axes[0][row], frame.axes[1][row], frame.axes[2][row], shift[row]);
  }
}

Drawn Model::Show(const Standing& standing) const {
  const auto& look = TheWorldLook();
  const bool still = row->still;
  const float lift = row->fly + (still ? 0 : 2.6f * look.ink.width);  // its line stays above the ground
  const Quat lean = FromAngles({standing.tilt.value_or(still ? 0 : look.figureTilt), 0, 0});
  const Quat turn = FromAngles({0, standing.yaw.value_or(still ? 0 : look.figureYaw), 0});
  const float scale = standing.scale * (still ? 1 : look.figureScale);
  Drawn drawn{.shape = shape, .coarse = coarse, .leans = !still && !standing.tilt};
  // Read from the right: size and flip, then the turn about the figure's own upright axis, then
  // the lean. So the lean goes the same way whatever the yaw.
  drawn.matrix = glm::translate(glm::mat4(1), standing.at + Vec3(0, lift, 0)) * glm::mat4_cast(lean * turn) *
                 glm::scale(glm::mat4(1), Vec3(standing.flip ? -scale : scale, scale, scale));
  drawn.bounds = Moved(shape->bounds, drawn.matrix);
  return drawn;
}

std::optional<Drawn> Model::Shadow(Vec3 at, float scale, std::optional<float> radius) const {
  const float wide = radius.value_or(row->shadow.value_or(row->radius));
  if (wide <= 0) return {};
  constexpr float above = 0.07f;
  // With the default radius 0.9, scale 1 and figureScale 1.28, k is 1.152 and the disc of a figure
  // reaches 1.32 to the side and 1.04 in depth.
  const float k = wide * scale * (row->still ? 1 : TheWorldLook().figureScale);
  if (row->still) return ShowDisc(TheWorldLook().disc, at + Vec3(k * 0.22f, above, k * 0.16f), k * 1.15f, k);
  return ShowDisc(TheWorldLook().disc, at + Vec3(0, above, 0), k * 1.15f, k * 0.9f, row->fly > 0 ? 0.6f : 1);
}

Drawn ShowDisc(const Disc& disc, Vec3 at, float width, float depth, float strength) {
  // Keyed by the disc's address and built once: the disc must live on, and later changes to its
  // colour or core do not show.
  static auto& shapes = *new std::unordered_map<const Disc*, Ptr<const Shape>>;
  Ptr<const Shape>& shape = shapes[&disc];
  if (!shape) shape = BuildDisc(disc);
  Drawn drawn{.shape = shape};
  drawn.matrix = glm::translate(glm::mat4(1), at) * glm::scale(glm::mat4(1), Vec3(width, 1, depth));
  drawn.tint.a = strength;
  drawn.bounds = Moved(shape->bounds, drawn.matrix);
  return drawn;
}

}
