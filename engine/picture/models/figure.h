// What templates place in the world of the look's models: figures, what they hold, whole islands.
#pragma once
#include "engine/picture/draw.h"

namespace M {

struct Posed;
struct Figure : Renderer {
  List<std::string> model;        // the first that the table has; else one of the others, by the template's name
  Dict<std::string, Color> tint;  // hair, cloth, trim, scarf … of the table
  List<std::string> wears;        // other models on it: locks, a beard. What the table lacks is left out
  float alpha = 1;
  bool own = false;                          // stands in a soft light: that's me
  bool person = false;                       // seen through what it stands in
  bool sought = false;                       // a foe: also through what stands before it
  Ref<Object> Joint(std::string_view name);  // an object that follows the joint: for a weapon, an effect
  FIELDS(Figure, Renderer, model, tint, wears, alpha, own, person, sought)
  void Created() override;
  Box Bounds() const override;
  void Show(List<Drawn>&) override;
  Posed& State() const;  // model.h: what the animator writes

 private:
  mutable Ptr<Posed> posed;
};
struct Held : Component {  // its object stands where a joint of the figure above has gone: a hand, a saddle
  std::string joint;
  Vec3 place{0}, angles{0};  // as it would stand while the figure rests, in the model's own space
  FIELDS(Held, Component, joint, place, angles)
};
struct Stage : Renderer {  // ground, water and scenery of an island
  std::string stage;
  Vec2 landSize{0};  // 0: as it was drawn
  bool isChosen = false;
  FIELDS(Stage, Renderer, stage, landSize, isChosen)
  Box Bounds() const override;
  void Show(List<Drawn>&) override;
};

}
