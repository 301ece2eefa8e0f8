/*
 * Draws figures and islands, and keeps held objects on the joints of a figure. A figure's state is
 * made on demand by State(), which Bounds(), Show(), Joint() and MoveHeld() all go through, so the
 * model is chosen before any of them uses it. The pose in that state becomes joint places, which
 * go both to the drawing and to whatever is held. A stage only adds its own matrix to an island
 * that others may share.
 */
#include "engine/picture/models/figure.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/text.h"
#include "engine/picture/models/island.h"
#include "engine/picture/models/model.h"

namespace M {

namespace {

// Things on the map are set down with the camera's pitch or without: a figure leans as the look says in both.
glm::mat4 PlaceOf(const Object& object, const Model& model) {
  const auto& look = TheWorldLook();
  glm::mat4 place = object.Matrix();
  if (model.row->still || model.row->held) return place;
  const Vec3 pos = place[3], up = place[1];
  // The position is taken out so that the figure leans about its own foot and not about the
  // world's origin; the product below puts it back.
  place[3] = Vec4(0, 0, 0, 1);
  // The object's pitch is read from its up axis and taken off the wanted tilt. With a tilt of 20
  // degrees and an object pitched by 30 the lean is -10, which leaves 20 in all.
  const float pitch = std::atan2(up.z, up.y), lean = glm::radians(look.figureTilt) - pitch;
  const float lift = (model.row->fly + 2.6f * look.ink.width) * glm::length(up);  // its line stays above the ground
  return glm::translate(glm::mat4(1), pos + Vec3(0, lift, 0)) * glm::rotate(glm::mat4(1), lean, Vec3(1, 0, 0)) * place *
         glm::rotate(glm::mat4(1), glm::radians(look.figureYaw), Vec3(0, 1, 0)) *
         glm::scale(glm::mat4(1), Vec3(look.figureScale));
}

glm::mat4 MatrixOf(const JointPlace& place) {
  // A JointPlace holds rows, but glm takes columns: hence the transpose.
  return glm::transpose(glm::mat4(place[0], place[1], place[2], Vec4(0, 0, 0, 1)));
}

}

Ptr<const Model> ChooseModel(const List<std::string>& names, const Dict<std::string, Color>& tint,
                             const List<std::string>& wears) {
  if (names.empty()) return nullptr;
  const std::string name = Lower(names[0]);  // of a template, as the data sheets write it: SLIME
  if (auto model = Model::Get(name, tint, wears)) return model;
  if (names.size() == 1) return nullptr;
  uint64_t hash = 0;  // the same name, the same figure, on every device
  for (char letter : name) {
    // Unsigned 64 bits wrap alike everywhere, and the cast makes letters beyond ASCII independent
    // of whether char has a sign. Of 4 names the remainder picks one from 1 to 3; a single name
    // has returned above, so it never divides by 0.
    hash = (hash + static_cast<uint8_t>(letter)) * 0x9E3779B97F4A7C15ull;
    hash ^= hash >> 29;
  }
  return Model::Get(names[1 + hash % (names.size() - 1)], tint, wears);
}

// Chooses again only when names, tint or wears differ from the copies kept here. The copies are
// taken even if no model is found, so a missing one is logged once for each change and not at
// every call.
Posed& Figure::State() const {
  if (!posed) posed = Make<Posed>();
  if (posed->names != model || !(posed->tint == tint) || posed->wears != wears) {
    posed->names = model;
    posed->tint = tint;
    posed->wears = wears;
    posed->model = ChooseModel(model, tint, wears);
    if (!posed->model && !model.empty()) Log(Level::Error, "[Figure] no model " + model[0]);
  }
  return *posed;
}

void Figure::Created() {
  if (shared.empty()) shared = {Material::Named("ObjectMaterialNoLightmap")};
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
    drawn.push_back(ShowDisc(glow, ground + Vec3(0, 0.06f, 0), wide, wide));
    drawn.back().object = object.Get();
  }
  if (auto shadow = built.Shadow(ground, size)) {
    shadow->object = object.Get();
    if (!shared.empty()) shadow->material = shared[0].Get();  // goes when the figure has dissolved
    drawn.push_back(*shadow);
  }

  // An unseen figure keeps its last places, which saves the work; the first time they are needed
  // in any case.
  if (state.seen || state.places.empty()) built.Place(state.pose, state.places);
  Drawn& figure = drawn.emplace_back();
  figure.shape = built.shape;
  figure.coarse = built.coarse;
  figure.object = object.Get();
  figure.matrix = PlaceOf(*object, built);
  figure.pose = state.places;
  figure.mine = own;
  figure.person = person;
  figure.sought = own || sought;
  figure.leans = !built.row->still;
  figure.alive = figure.leans && !built.row->fades;
  figure.tint.a = alpha;
  if (!shared.empty()) figure.material = shared[0].Get();
  figure.bounds = Moved(built.shape->bounds, figure.matrix);
  if (!figure.alive) return;
  // The bounds come from the shape at rest, so they are widened on all sides: a height of 2 at
  // size 1 adds 1 each way.
  const Vec3 reach(0.5f * built.row->height * size);  // as far as a limb may swing
  figure.bounds.min -= reach;
  figure.bounds.max += reach;
}

// Asking twice for a joint gives the same child. A new one starts at the joint's resting place, so
// it sits right on the joint until its place is changed. Without a model the result is empty.
Ref<Object> Figure::Joint(std::string_view name) {
  const auto& built = State().model;
  if (!built) return {};
  for (auto& child : object->Children())
    if (auto held = child->Get<Held>(); held && held->joint == name) return child;
  auto child = Object::New(std::string(name), object);
  child->LayerTree(object->layer);
  auto held = child->Add<Held>();
  held->joint = name;
  held->place = built->joints[built->JointNamed(name)].at;
  return child;
}

void MoveHeld() {
  for (auto& held : Object::All<Held>()) {
    const auto figure = held->object->Above<Figure>();
    if (!figure || !figure->State().model) continue;
    Posed& state = figure->State();
    const Model& built = *state.model;
    // Placed anew even for figures that Show() skips, so the poses have to be written before this
    // runs.
    built.Place(state.pose, state.places);
    // Read from right to left: the held thing in model space, the joint's movement, the figure in
    // the world, then back into the parent's space, which the local setters below expect.
    const glm::mat4 inParent = glm::inverse(held->object->Parent()->Matrix()) * PlaceOf(*figure->object, built) *
                               MatrixOf(state.places[built.JointNamed(held->joint)]) *
                               glm::translate(glm::mat4(1), held->place) * glm::mat4_cast(FromAngles(held->angles));
    const float scale = glm::length(Vec3(inParent[0]));
    // Written as a negation so that NaN is caught too; the inverse of a flat matrix gives NaN or
    // infinity.
    if (!(scale > 0) || std::isinf(scale)) continue;  // the parent has no size
    held->object->SetLocalPos(inParent[3]);
    held->object->SetLocalTurn(glm::quat_cast(glm::mat3(inParent) / scale));
    held->object->SetScale(Vec3(scale));
  }
}

Box Stage::Bounds() const {
  auto island = Island::Get(stage, landSize);
  return island ? Moved(island->ground->bounds, object->Matrix()) : Box{object->Pos(), object->Pos()};
}

void Stage::Show(List<Drawn>& drawn) {
  const auto island = Island::Get(stage, landSize);
  if (!island) return;
  const glm::mat4 matrix = object->Matrix();
  // Takes a copy, since the island's own list is shared and must stay in island space.
  auto show = [&](Drawn one) {
    one.object = object.Get();
    one.matrix = matrix * one.matrix;
    one.bounds = Moved(one.bounds, matrix);
    drawn.push_back(std::move(one));
  };
  show({.shape = island->ground, .bounds = island->ground->bounds});
  if (isChosen && !island->ring->corners.empty()) show({.shape = island->ring, .bounds = island->ring->bounds});
  if (!island->foam->corners.empty()) show(island->ShowFoam());
  for (const Drawn& prop : island->props) show(prop);
}

}
