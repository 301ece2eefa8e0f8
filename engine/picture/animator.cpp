/*
 * Drives figures by state machines. Setters and questions go to a machine made at first use. Once
 * a frame StepFigures steps the machines, hands their poses to the figures below, lets MoveHeld
 * follow, and last calls the methods left in `due`. The order counts: what is held can move only
 * after the poses are there.
 */
#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "engine/picture/model.h"
#include "engine/picture/states.h"
#include "engine/ui/rect.h"

namespace M {

// Reads `states` only when it makes the machine, so a later change doesn't reach a machine that is
// already there.
Machine& Animator::It() const {
  if (!machine) {
    static const auto& none = *new Ptr<const StateFile>(Make<StateFile>(""));  // a missing file leaves figures at rest
    auto file = StateFile::Get(states);
    machine = Make<Machine>(file ? file : none);
  }
  return *machine;
}

void Animator::Set(uint32_t id, bool on) { It().Write(id, on); }
void Animator::Set(uint32_t id, int value) { It().Write(id, static_cast<float>(value)); }
void Animator::Set(uint32_t id, float value) { It().Write(id, value); }
void Animator::Trigger(uint32_t id) { It().Write(id, 1); }
uint32_t Animator::State() const { return It().state ? It().state->id : 0; }
bool Animator::Tagged(uint32_t tag) const { return It().state && It().state->id == tag; }
void Animator::Reset() {
  if (machine) machine->Reset(*this);
}
void Animator::Destroyed() {
  if (machine) machine->Leave(*this);
  machine = nullptr;
}

namespace {

std::vector<View> Views() {
  std::vector<View> views;
  for (auto& camera : Object::All<Camera>()) views.push_back(View::Of(*camera));
  return views;
}

// Roughly: what hangs on a figure, and the camera's way within a frame, lie inside.
bool IsSeen(const Object& object, const std::vector<View>& views) {
  // With a height scale of 2 the box reaches 24 each way, with 0.5 still 12.
  const Vec3 at = object.Pos(), reach(12 * std::max(1.0f, std::abs(object.WorldScale().y)));
  const Box around{at - reach, at + reach};
  return views.empty() || std::any_of(views.begin(), views.end(), [&](auto& view) { return view.Sees(around); }) ||
         object.Above<Rect>();
}

void CallOn(Object& object, std::string_view method) {
  // A copy, since a called method may add or remove components.
  for (Component* component : std::vector<Component*>(object.Components())) {
    void* self = component;
    const Method* found = component->GetType().FindMethod(method, &self);
    if (found && found->takes.empty()) Quietly(component->GetType().name, [&] { found->call(self, nullptr); });
  }
}

}

void StepFigures() {
  const auto animators = Object::All<Animator>();
  const std::vector<View> views = Views();
  for (auto& animator : animators) {
    animator->It().seen = IsSeen(*animator->object, views);
    Quietly("Animator", [&] { animator->It().Step(*animator, Time::Frame()); });
  }
  for (auto& figure : Object::All<Figure>())
    if (auto animator = figure->object->Above<Animator>()) {
      figure->State().seen = animator->It().seen;
      // Out of sight, a figure keeps the last pose it got.
      if (animator->It().seen) figure->State().pose = animator->It().pose;
    }
  MoveHeld();

  for (auto& animator : animators) {  // last, with every hand where it belongs: a call may do anything
    if (!animator) continue;
    // Emptied before the calls, so what they add to `due` waits for the next frame. The animator
    // is asked for each time, since a method may destroy it.
    for (const std::string& method : std::exchange(animator->It().due, {}))
      if (animator) CallOn(*animator->object, method);
  }
}

}
