/*
 * Builds models from the rows of a table and works out where their joints go in a pose. Get() sets
 * up the joints first, as the parts look up theirs by name while the shape is built, and keeps the
 * result for each name and tint. Place() then walks the joints once, from parent to child, and
 * gives a matrix for each.
 */
#include "engine/picture/model.h"

#include <boost/json.hpp>

#include "engine/picture/shapes.h"

namespace M {

namespace {

// Mirrors at the plane x = 0: places change sign in x, turns about y and z are reversed and those
// about x stay. A joint "armL" becomes "armR"; one without the final L is kept, so both halves
// hang on it.
ModelPart OtherSide(ModelPart part) {
  if (part.on.ends_with('L')) part.on.back() = 'R';
  part.at.x = -part.at.x, part.turn.y = -part.turn.y, part.turn.z = -part.turn.z, part.bend = -part.bend;
  for (Vec2& p : part.pts) p.x = -p.x;
  return part;
}

// The caller's tint wins over that of the look; a name found in neither is taken as a colour
// itself.
Color ColorOf(const ModelPart& part, const Dict<std::string, Color>& tint) {
  if (auto* own = tint.Find(part.c)) return *own;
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

// Puts the parent in first by calling itself, so a parent has a lower index than its children.
// Place() relies on that order.
void AddJoint(Model& model, const std::string& name) {
  const int number = JointNumber(name);
  for (auto& joint : model.joints)
    if (joint.number == number) return;
  const JointRow row(model.row->joints.At(name));
  if (!row.parent.empty()) AddJoint(model, row.parent);
  model.joints.push_back({number, model.JointNamed(row.parent), row.at});
}

Ptr<const Shape> Build(const Model& model, const Dict<std::string, Color>& tint, int coarser) {
  ShapeMaker maker;
  auto add = [&](const ModelPart& part) {
    const int joint = model.JointNamed(part.on);
    for (Corner& corner : BuildPart(part, ColorOf(part, tint), coarser)) {
      corner.joint = static_cast<uint8_t>(joint);
      if (model.row->still && !part.touch) corner.ink = 0;
      maker.Add(corner);
    }
  };
  for (const ModelPart& part : model.row->parts) {
    add(part);
    if (part.both) add(OtherSide(part));
  }
  return maker.Finish();
}

std::string KeyOf(const std::string& name, const Dict<std::string, Color>& tint) {
  std::string key = name;
  for (auto& [part, color] : tint)
    key += ' ' + part + std::string(reinterpret_cast<const char*>(&color), sizeof(color));
  return key;
}

}

int JointNumber(std::string_view name) {
  // Numbers are dealt out in the order of asking, 0, 1, 2 …, and shared by all models. They index
  // a pose, while an index into model.joints holds for that model alone.
  static auto& numbers = *new std::unordered_map<std::string, int>;
  return numbers.try_emplace(std::string(name), static_cast<int>(numbers.size())).first->second;
}

Ptr<const Model> Model::Get(const std::string& name, const Dict<std::string, Color>& tint) {
  static auto& models = *new std::unordered_map<std::string, Ptr<Model>>;
  const ModelRow* row = TheModels().Find(name);
  if (!row) return nullptr;
  Ptr<Model>& model = models[KeyOf(name, tint)];
  if (model) return model;
  model = Make<Model>();
  model->row = row;
  // Joint 0 is the model's root: JointNamed() falls back to it for an empty or unknown name.
  model->joints.push_back({});
  for (auto& [joint, place] : row->joints) AddJoint(*model, joint);
  model->shape = Build(*model, tint, 0);
  if (!row->still) model->coarse = Build(*model, tint, 1);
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
  std::array<Frame, 256> frames;
  places.resize(joints.size());
  for (size_t i = 0; i < joints.size(); ++i) {
    const Joint& joint = joints[i];
    Frame& frame = frames[i];
    if (i > 0) {
      const Frame& parent = frames[joint.parent];
      // A pose may be shorter than the numbers in use; a joint beyond its end rests.
      const bool moves = static_cast<size_t>(joint.number) < pose.size();
      const JointTurn turned = moves ? pose[joint.number] : JointTurn();
      frame.origin = parent.axes * (joint.at - joints[joint.parent].at) + parent.origin + turned.move;
      frame.axes = parent.axes * glm::mat3_cast(FromAngles(turned.turn));
    }
    // Corners are given in model space, so the joint's own place is taken off before it turns. At
    // rest the axes are 1 and the origin equals joint.at: the shift is 0 and nothing moves.
    const Vec3 shift = frame.origin - frame.axes * joint.at;
    // glm stores columns, so the first index picks the axis; what is written are three rows with
    // the shift last.
    for (int row = 0; row < 3; ++row)
      places[i][row] = Vec4(frame.axes[0][row], frame.axes[1][row], frame.axes[2][row], shift[row]);
  }
}

}
