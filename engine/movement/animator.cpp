/*
 * Runs the state machine behind each animator and carries its pose to the figures below it. Game
 * code writes parameters at any time; StepFigures then judges visibility, steps every machine,
 * hands poses to the seen figures, moves what is held and makes the calls that came due. Machines
 * are made on first use through It.
 */
#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/movement/states.h"
#include "engine/picture/camera.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/models/model.h"
#include "engine/ui/rect.h"

namespace M {

// The name in states is looked up here only while there is no machine, so parameters can be set
// before the first step.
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
// The longer pause wins: with 2 seconds standing, a call with 0.5 changes nothing.
void Animator::Pause(float seconds) { It().pause = std::max(It().pause, seconds); }
void Animator::Add(const std::string& clip) {
  // Replaces whatever was added before; an unknown name stores null.
  It().added = Clip::Get(clip);
  It().addedTime = 0;
}
void Animator::Reset() {
  if (machine) machine->Reset(*this);
}
void Animator::Destroyed() {
  // The machine leaves while the animator is still at hand, and only then is dropped.
  if (machine) machine->Leave(*this);
  machine = nullptr;
}

namespace {

struct Watch {  // the interface's camera has the world before it, too, and films none of it
  View view;
  uint32_t layers;
};
std::vector<Watch> Watches() {
  std::vector<Watch> watches;
  for (auto& camera : Object::All<Camera>()) watches.push_back({View::Of(*camera), camera->layers});
  return watches;
}

// Roughly: what hangs on a figure, and the camera's way within a frame, lie inside.
bool IsSeen(const Object& object, const std::vector<Watch>& watches) {
  // At scale 2 the box reaches 24 each way; at 0.5 it still reaches 12.
  const Vec3 at = object.Pos(), reach(12 * std::max(1.0f, std::abs(object.WorldScale().y)));
  const Box around{at - reach, at + reach};
  const auto sees = [&](const Watch& watch) { return watch.layers >> object.layer & 1 && watch.view.Sees(around); };
  // Without cameras, or under a Rect, everything counts as seen.
  return watches.empty() || std::any_of(watches.begin(), watches.end(), sees) || object.Above<Rect>();
}

void CallOn(Object& object, std::string_view method) {
  // Copied, because a called method may change the object's list of components.
  for (Component* component : std::vector<Component*>(object.Components())) {
    void* self = component;
    const Method* found = component->GetType().FindMethod(method, &self);
    if (found && found->takes.empty()) Quietly(component->GetType().name, [&] { found->call(self, nullptr); });
  }
}

}

void StepFigures() {
  const auto animators = Object::All<Animator>();
  const std::vector<Watch> watches = Watches();
  for (auto& animator : animators) {
    animator->It().seen = IsSeen(*animator->object, watches);
    Quietly("Animator", [&] { animator->It().Step(*animator, Time::Frame()); });
  }
  for (auto& figure : Object::All<Figure>())
    if (auto animator = figure->object->Above<Animator>()) {
      Posed& state = figure->State();
      state.seen = animator->It().seen;
      // An unseen figure keeps its last pose.
      if (state.seen) animator->It().Show(state.pose);
    }
  MoveHeld();

  for (auto& animator : animators) {  // last, with every hand where it belongs: a call may do anything
    // An earlier call may have destroyed this animator.
    if (!animator) continue;
    // The list is emptied first, so what a call queues on this animator waits for a later step.
    for (const std::string& method : std::exchange(animator->It().due, {}))
      if (animator) CallOn(*animator->object, method);
  }
}

}
