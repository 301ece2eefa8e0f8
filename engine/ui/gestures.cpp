#include <cmath>

#include "engine/ui/fingers.h"

namespace M {

void StepGestures() {
  for (auto& pinch : Object::All<Pinch>())
    if (pinch) pinch->Follow();
}

void Pinch::Follow() {
  const auto layer = object->Above<Touches>();
  std::vector<Finger*> held;
  for (auto& [id, finger] : Fingers())
    if (finger.layer && finger.layer == layer) held.push_back(&finger);
  if (held.empty()) return End();

  Step step{static_cast<int>(held.size()), Vec2(0), Vec2(0), 1, 0, {}, {}};
  int known = 0;  // who has come down since the last frame moves nothing yet
  bool far = false;
  for (Finger* finger : held) {
    const Pointer& pointer = finger->pointer;
    step.pos += pointer.pos / static_cast<float>(held.size());
    far |= finger->far;
    auto place = places.find(pointer.id);
    const Vec2 before = !going ? pointer.press : place == places.end() ? pointer.pos : place->second;
    if (place != places.end()) step.move += pointer.pos - before, ++known;
    if (finger == held[0]) step.now[0] = step.now[1] = pointer.pos, step.before[0] = step.before[1] = before;
    if (held.size() > 1 && finger == held[1]) step.now[1] = pointer.pos, step.before[1] = before;
  }
  std::map<int, Vec2> now;
  for (Finger* finger : held) now[finger->pointer.id] = finger->pointer.pos;
  const bool still = now == places;
  places = std::move(now);
  if (going || held.size() > 1)
    for (Finger* finger : held) finger->tap = {};

  if (!going) {
    if (!far) return;
    going = true, step.move = Vec2(0), last = step;
    return onStart(step);
  }
  if (still) return;
  if (known) step.move /= static_cast<float>(known);
  const Vec2 span = step.now[1] - step.now[0], spanBefore = step.before[1] - step.before[0];
  if (glm::length(span) > 0 && glm::length(spanBefore) > 0) {
    step.scale = glm::length(span) / glm::length(spanBefore);
    step.twist = glm::degrees(
        std::remainder(std::atan2(span.y, span.x) - std::atan2(spanBefore.y, spanBefore.x), 2 * glm::pi<float>()));
  }
  last = step;
  onChange(step);
}

void Pinch::Turn(float notches, Vec2 pixel) {
  if (!going) onChange({2, pixel, Vec2(0), std::pow(1.1f, notches), 0, {pixel, pixel}, {pixel, pixel}});
}

void Pinch::End() {
  places.clear();
  if (!std::exchange(going, false)) return;
  last.count = 0, last.move = Vec2(0), last.scale = 1, last.twist = 0;
  onEnd(Step(last));
}

void Pinch::Deactivated() { End(); }

}
