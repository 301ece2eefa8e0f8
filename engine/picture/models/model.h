// A model of the look, built once for each set of tints, and the joints that move it.
#pragma once
#include "engine/picture/models/look.h"

namespace M {

int JointNumber(std::string_view name);  // the same in every model: one clip moves them all

struct JointTurn {
  Vec3 turn{0}, move{0}, size{1};  // degrees, units, times
};
using Pose = List<JointTurn>;  // by JointNumber; joints beyond its end rest

struct Standing {  // how a figure is set down in the world
  Vec3 at{0};
  float scale = 1;
  std::optional<float> yaw, tilt;  // degrees; none: as the look says
  bool flip = false;
};

struct Model : Counted {
  static Ptr<const Model> Get(const std::string& name, const Dict<std::string, Color>& tint = {},
                              const List<std::string>& wears = {});  // none: no such row

  const ModelRow* row = nullptr;
  Ptr<const Shape> shape, coarse;
  struct Joint {
    int number = -1, parent = 0;
    Vec3 at{0};
  };
  List<Joint> joints;                      // parents first; the first is the whole and never moves
  int JointNamed(std::string_view) const;  // 0: none of this name
  void Place(const Pose&, List<JointPlace>&) const;

  Drawn Show(const Standing&) const;
  std::optional<Drawn> Shadow(Vec3 at, float scale, std::optional<float> radius = {}) const;  // on the ground below
};

struct Posed : Counted {  // a figure's own part in its model
  Ptr<const Model> model;
  List<std::string> names;  // what the model was chosen and built from
  Dict<std::string, Color> tint;
  List<std::string> wears;
  Pose pose;
  List<JointPlace> places;
  bool seen = true;  // out of everybody's view its limbs rest
};
Ptr<const Model> ChooseModel(const List<std::string>& names, const Dict<std::string, Color>& tint,
                             const List<std::string>& wears = {});
void MoveHeld();  // after the poses of a frame

Drawn ShowDisc(const Disc&, Vec3 at, float width, float depth, float strength = 1);
Box Moved(const Box&, const glm::mat4&);

}
