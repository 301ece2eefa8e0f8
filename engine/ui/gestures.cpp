/*
 * Turns the fingers held on one touch layer into pinch steps. Each call of Follow collects that
 * layer's fingers, StepOf compares them with the positions kept in `places` by the call before,
 * and Stretch adds scale and twist. Listeners hear one start, then changes, then one end; a turn
 * of the wheel sends a lone change while no gesture is going.
 */
#include <cmath>

#include "engine/ui/fingers.h"

namespace M {

namespace {

// The pointers lead into the map of fingers, so each is good only until its entry is erased.
std::vector<Finger*> FingersOn(const Ref<Touches>& layer) {
  std::vector<Finger*> held;
  for (auto& [id, finger] : Fingers())
    if (finger.layer && finger.layer == layer) held.push_back(&finger);
  return held;
}

// `places`: where they were in the last frame. Who has come down since moves nothing yet.
Pinch::Step StepOf(const std::vector<Finger*>& held, const std::map<int, Vec2>& places, bool begins) {
  Pinch::Step step{static_cast<int>(held.size()), Vec2(0), Vec2(0), 1, 0, {}, {}};
  int known = 0;
  for (size_t i = 0; i < held.size(); ++i) {
    const Pointer& pointer = held[i]->pointer;
    const auto place = places.find(pointer.id);
    const bool isKnown = place != places.end();
    const Vec2 before = begins ? pointer.press : isKnown ? place->second : pointer.pos;
    step.pos += pointer.pos / static_cast<float>(held.size());
    known += isKnown;
    if (isKnown) step.move += pointer.pos - before;
    for (size_t end = i; end < 2; ++end) {  // one finger alone is both
      step.now[end] = pointer.pos;
      step.before[end] = before;
    }
  }
  // Shared among the known fingers alone: if one of two is new and the other moved by 6, the move
  // is 6, not 3.
  if (known) step.move /= static_cast<float>(known);
  return step;
}

void Stretch(Pinch::Step& step) {
  const Vec2 now = step.now[1] - step.now[0], before = step.before[1] - step.before[0];
  if (glm::length(now) == 0 || glm::length(before) == 0) return;
  const float turned = std::atan2(now.y, now.x) - std::atan2(before.y, before.x);
  step.scale = glm::length(now) / glm::length(before);
  // The remainder takes the short way round: from 179° to -179° is a twist of 2°, not -358°.
  step.twist = glm::degrees(std::remainder(turned, 2 * glm::pi<float>()));
}

}

void StepGestures() {
  for (auto& pinch : Object::All<Pinch>())
    if (pinch) pinch->Follow();
}

void Pinch::Follow() {
  const auto held = FingersOn(object->Above<Touches>());
  if (held.empty()) return End();
  Step step = StepOf(held, places, !going);
  std::map<int, Vec2> now;
  for (Finger* finger : held) now[finger->pointer.id] = finger->pointer.pos;
  const bool isStill = std::exchange(places, now) == now;
  // Emptied here, the tap is not told when such a finger lifts.
  if (going || held.size() > 1)
    for (Finger* finger : held) finger->tap = {};

  if (!going) {
    if (std::ranges::none_of(held, &Finger::far)) return;
    going = true;
    step.move = Vec2(0);
    last = step;
    return onStart(step);
  }
  if (isStill) return;
  Stretch(step);
  last = step;
  onChange(step);
}

void Pinch::Turn(float notches, Vec2 pixel) {
  if (!going) onChange({2, pixel, Vec2(0), std::pow(1.1f, notches), 0, {pixel, pixel}, {pixel, pixel}});
}

void Pinch::End() {
  places.clear();
  if (!std::exchange(going, false)) return;
  // The end repeats the last positions, but with neutral values, so that applying it changes
  // nothing a second time.
  last.count = 0;
  last.move = Vec2(0);
  last.scale = 1;
  last.twist = 0;
  onEnd(Step(last));
}

void Pinch::Deactivated() { End(); }

}
