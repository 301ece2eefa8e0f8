/*
 * Turns figures and stages into Drawn entries for the frame, and keeps the objects that hang on a
 * figure's joints in step with its pose. Figure::State() is where the model gets chosen, so
 * bounds, drawing and joints agree on it. Show and MoveFollowers both work out the joint places
 * into the same list in that state; a drawn entry only refers to the list, which must therefore
 * outlive the frame's drawing.
 */
#include "engine/picture/figure.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/picture/island.h"
#include "engine/picture/model.h"

namespace M {

namespace {

// Things on the map are set down with the camera's pitch or without: a figure leans as the look says in both.
glm::mat4 PlaceOf(const Object& object, const Model& model) {
  const auto& look = TheWorldLook();
  glm::mat4 place = object.Matrix();
  if (model.row->still) return place;
  const Vec3 pos = place[3], up = place[1];
  // With the translation taken out, the lean turns the figure about its own origin, not about the
  // world's; the position comes back below, together with the lift.
  place[3] = Vec4(0, 0, 0, 1);
  // The up axis tells how far the object is pitched already: upright, (0, 1, 0) gives 0 and the
  // whole tilt is added; one pitched by just the tilt gets a lean of 0.
  const float pitch = std::atan2(up.z, up.y), lean = glm::radians(look.figureTilt) - pitch;
  const float lift = (model.row->fly + 2.6f * look.ink.width) * glm::length(up);  // its line stays above the ground
  return glm::translate(glm::mat4(1), pos + Vec3(0, lift, 0)) * glm::rotate(glm::mat4(1), lean, Vec3(1, 0, 0)) * place *
         glm::rotate(glm::mat4(1), glm::radians(look.figureYaw), Vec3(0, 1, 0)) *
         glm::scale(glm::mat4(1), Vec3(look.figureScale));
}

// The three rows go in as columns, so the matrix is transposed; the fourth row makes it affine.
glm::mat4 MatrixOf(const JointPlace& place) {
  return glm::transpose(glm::mat4(place[0], place[1], place[2], Vec4(0, 0, 0, 1)));
}

// Takes one scale from the first column, so it counts on an even one. At scale 0 no turn can be
// read, and the follower stays as it was.
void Follow(const glm::mat4& inObject, Object& follower) {
  const float scale = glm::length(Vec3(inObject[0]));
  if (scale == 0) return;
  follower.SetLocalPos(inObject[3]);
  follower.SetLocalTurn(glm::quat_cast(glm::mat3(inObject) / scale));
  follower.SetScale(Vec3(scale));
}

}

// The first name wins if it has a model. Otherwise its hash picks among the rest: with three
// names, 1 + hash % 2 gives the second or the third, never the missing first. If that one is
// missing too, the result is null.
Ptr<const Model> ChooseModel(const List<std::string>& names, const Dict<std::string, Color>& tint) {
  if (names.empty()) return nullptr;
  if (auto model = Model::Get(names[0], tint)) return model;
  if (names.size() == 1) return nullptr;
  uint32_t hash = 2166136261u;  // the same name, the same figure, on every device
  for (char letter : names[0]) hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619u;
  return Model::Get(names[1 + (hash >> 8) % (names.size() - 1)], tint);
}

// Compares names and tint at each call, so a changed member takes effect at the next use. The
// names are stored before the model is looked for: a missing one is logged once, not in each
// frame.
Posed& Figure::State() const {
  if (!posed) posed = Make<Posed>();
  if (posed->names != model || !(posed->tint == tint)) {
    posed->names = model, posed->tint = tint;
    posed->model = ChooseModel(model, tint);
    if (!posed->model && !model.empty()) Log(Level::Error, "[Figure] no model " + model[0]);
  }
  return *posed;
}

Box Figure::Bounds() const {
  const Posed& state = State();
  if (!state.model) return {object->Pos(), object->Pos()};
  return Moved(state.model->shape->bounds, PlaceOf(*object, *state.model));
}

void Figure::Show(List<Drawn>& drawn) {
  Posed& state = State();
  if (!state.model) return;
  const Model& built = *state.model;
  const Vec3 scale = object->WorldScale(), ground = object->Pos();
  const float size = std::abs(scale.y);
  if (own) {
    const Disc& glow = TheWorldLook().own;
    const float wide = glow.radius * TheWorldLook().figureScale * size;
    drawn.push_back(ShowDisc(glow, ground + Vec3(0, 0.06f, 0), wide, wide)), drawn.back().object = object.Get();
  }
  if (auto shadow = built.Shadow(ground, size)) drawn.push_back(*shadow), drawn.back().object = object.Get();

  built.Place(state.pose, state.places);
  // The reference holds only until the list grows again, so the disc and the shadow go in before
  // it.
  Drawn& figure = drawn.emplace_back();
  figure.shape = built.shape, figure.coarse = built.coarse;
  figure.object = object.Get();
  figure.matrix = PlaceOf(*object, built);
  figure.pose = state.places;
  if (!shared.empty()) figure.material = shared[0].Get();
  figure.bounds = Moved(built.shape->bounds, figure.matrix);
  // The shape's bounds are those of its built pose. At height 2 and size 1.5 each side moves out
  // by 1.5, lest a raised arm be left out of view.
  const Vec3 reach(0.5f * built.row->height * size);  // as far as a limb may swing
  figure.bounds.min -= reach, figure.bounds.max += reach;
}

Ref<Object> Figure::Joint(std::string_view name) {
  Posed& state = State();
  if (!state.model) return {};
  const int joint = state.model->JointNamed(name);
  // Looked up by number, so two names for one joint share a follower; an empty reference is passed
  // over and a new object made.
  for (auto& [number, follower] : state.followers)
    if (number == joint && follower) return follower;
  auto follower = Object::New(std::string(name), object);
  follower->LayerTree(object->layer);
  state.followers.emplace_back(joint, follower);
  return follower;
}

void MoveFollowers() {
  for (auto& figure : Object::All<Figure>()) {
    Posed& state = figure->State();
    if (!state.model || state.followers.empty()) continue;
    const Model& built = *state.model;
    // Followers are children of the figure's object, so the drawn place, lean and lift included,
    // is brought back into that object's space.
    const glm::mat4 toObject = glm::inverse(figure->object->Matrix()) * PlaceOf(*figure->object, built);
    built.Place(state.pose, state.places);
    std::erase_if(state.followers, [](auto& one) { return !one.second; });
    // A place moves points of the shape as built, so the joint's built position is applied first.
    // Cast to size_t, a negative number becomes huge, and one comparison keeps out both ends.
    for (auto& [joint, follower] : state.followers)
      if (static_cast<size_t>(joint) < built.joints.size())
        Follow(toObject * MatrixOf(state.places[joint]) * glm::translate(glm::mat4(1), built.joints[joint].at),
               *follower);
  }
}

Box Stage::Bounds() const {
  auto island = Island::Get(stage);
  return island ? Moved(island->ground->bounds, object->Matrix()) : Box{object->Pos(), object->Pos()};
}

void Stage::Show(List<Drawn>& drawn) {
  const auto island = Island::Get(stage);
  if (!island) return;
  const glm::mat4 matrix = object->Matrix();
  // Takes its entry by value: the island's own props stay relative to the island and can serve
  // several stages.
  auto show = [&](Drawn one) {
    one.object = object.Get();
    one.matrix = matrix * one.matrix;
    one.bounds = Moved(one.bounds, matrix);
    if (!shared.empty()) one.material = shared[0].Get();
    drawn.push_back(std::move(one));
  };
  show({.shape = island->ground, .bounds = island->ground->bounds});
  if (!island->foam->corners.empty()) show(island->ShowFoam());
  for (const Drawn& prop : island->props) show(prop);
}

}
