/*
 * Slides a content rectangle behind a window by drag, wheel or leftover speed. Spans measures both
 * in one space, and Back, Share, SetShare and Pulled work from it. On, Turn and SetShare move the
 * content at once; LateFrame then measures the speed while a finger holds it, or else lets it
 * glide or return to its end, and reports a changed share. A holder below 0 means that no finger
 * has it.
 */
#include <cmath>

#include "engine/app/app.h"
#include "engine/app/tween.h"
#include "engine/ui/fingers.h"

namespace M {

namespace {

constexpr float slowing = .135f;  // what is left of the speed after a second
constexpr float spring = .1f;     // seconds that an elastic end takes to come back

// Starts at .55 of the pull and nears a whole window without reaching it: in a window of 1000, a
// pull of 100 gives (1 − 1/1.055) × 1000, about 52.
float Stretched(float over, float window) {  // the further it is pulled, the less it follows
  if (window <= 0) return 0;
  return (1 - 1 / (std::abs(over) * .55f / window + 1)) * window * (over < 0 ? -1.f : 1.f);
}

}

Rect* Scroll::Window() const {
  if (viewport) return viewport.Get();
  return object->Get<Rect>().Get();
}

Scroll::Span Scroll::Spans() const {
  const Area window = Window()->Inner(), inner = content->Inner();
  const Vec2 place(content->object->LocalPos()), scale(content->object->Scale());
  Span span{place + inner.min * scale, place + inner.Max() * scale, window};
  // Pads the span to the window's size, so that Back has nothing to correct there. Window 500,
  // content 300, pivot 1: all 200 are added at the low end.
  const Vec2 lacks = glm::max(window.size - (span.high - span.low), Vec2(0));  // short content stays where its pivot is
  span.low -= lacks * content->at.pivot;
  span.high += lacks * (1.f - content->at.pivot);
  return span;
}

Vec2 Scroll::Back() const {
  if (!content || !Window() || movement == Free) return Vec2(0);
  const Span span = Spans();
  Vec2 back(0);
  for (int axis = 0; axis < 2; ++axis) {
    if (!Moves(axis)) continue;
    // Content at 40..900 in a window of 0..500 gives low = −40, the way back. Spans is at least as
    // long as the window, so only one end can be short.
    const float low = span.window.min[axis] - span.low[axis], high = span.window.Max()[axis] - span.high[axis];
    if (low < -.01f)
      back[axis] = low;
    else if (high > .01f)
      back[axis] = high;
  }
  return back;
}
Vec2 Scroll::ToRest() const { return Back(); }

Vec2 Scroll::Share() const {
  Vec2 share(0, 1);
  if (!content || !Window()) return share;
  const Span span = Spans();
  for (int axis = 0; axis < 2; ++axis) {
    const float room = span.high[axis] - span.low[axis] - span.window.size[axis];
    if (room > .01f) share[axis] = (span.window.min[axis] - span.low[axis]) / room;
  }
  return share;
}

void Scroll::SetShare(Vec2 share) {
  if (!content || !Window()) return;
  const Span span = Spans();
  for (int axis = 0; axis < 2; ++axis) {
    const float room = span.high[axis] - span.low[axis] - span.window.size[axis];
    if (room <= .01f || !std::isfinite(share[axis])) continue;
    // Undoes what Share computes: for share .2, room 500, window from 0 and a low end at −300, the
    // content moves by −100 + 300 = 200.
    content->pos[axis] += span.window.min[axis] - share[axis] * room - span.low[axis];
    speed[axis] = 0;
  }
}

Edges Scroll::Pulled() const {
  if (!content || !Window()) return {};
  const Span span = Spans();
  const Vec2 low = glm::max(span.low - span.window.min, Vec2(0)),
             high = glm::max(span.window.Max() - span.high, Vec2(0));
  return {low.x, high.y, high.x, low.y};
}

bool Scroll::Takes(Act act) const {
  return content && (horizontal || vertical) && (act == Act::BeginDrag || act == Act::Drag || act == Act::EndDrag);
}

void Scroll::On(Act act, const Pointer& pointer) {
  if (!content || !Window()) return;
  const Vec2 at = Ui::ToLocal(*Window(), pointer.pos);
  if (act == Act::BeginDrag && holder < 0) {
    holder = pointer.id;
    grip = at;
    start = last = content->pos;
    speed = Vec2(0);
  } else if (act == Act::EndDrag && holder == pointer.id) {
    holder = -1;
    LetGo();
  } else if (act == Act::Drag && holder == pointer.id) {
    // Counted from where the drag began, not from the last event, so that the grip stays true
    // after a pull beyond the end.
    for (int axis = 0; axis < 2; ++axis)
      if (Moves(axis)) content->pos[axis] = start[axis] + at[axis] - grip[axis];
    const Vec2 back = Back(), window = Window()->Size();
    // First exactly to the end, then out again by the softened pull. Back points inwards, hence
    // the minus.
    content->pos += back;
    if (movement == Elastic) content->pos -= Vec2(Stretched(back.x, window.x), Stretched(back.y, window.y));
  }
}

bool Scroll::Turn(float notches) {
  constexpr float way = 120;  // canvas units
  if (!Running() || !content || !Window() || holder >= 0) return false;
  const Vec2 before = content->pos;
  content->pos += vertical ? Vec2(0, -notches * way) : Vec2(notches * way, 0);
  // The wheel doesn't stretch: even an Elastic content goes straight to its end.
  content->pos += Back();
  speed = Vec2(0);
  return content->pos != before;
}

void Scroll::Deactivated() {
  // A holder left over would refuse every later BeginDrag and wheel turn.
  holder = -1;
  speed = Vec2(0);
}

void Scroll::LateFrame() {
  if (!content || !Window()) return;
  const float step = Time::RealFrame();
  if (holder >= 0) {
    // Smooths out single jerky frames: at 60 frames a second the newest speed counts for a sixth,
    // from .1 s on alone.
    if (step > 0) speed = glm::mix(speed, (content->pos - last) / step, std::min(1.f, step * 10));
  } else if (step > 0) {
    for (auto& [id, finger] : Fingers())
      if (finger.drag && finger.drag.Get() == object.Get()) speed = Vec2(0);  // a finger stops it
    const Vec2 rest = ToRest();
    for (int axis = 0; axis < 2; ++axis) {
      float& place = content->pos[axis];
      if (rest[axis] != 0 && movement == Clamped) {
        place += rest[axis];
        speed[axis] = 0;
      } else if (rest[axis] != 0) {
        Vec3 now(speed[axis], 0, 0);
        const float goal = place + rest[axis];
        place = Approach(Vec3(place, 0, 0), Vec3(goal, 0, 0), now, spring, step).x;
        speed[axis] = now.x;
        if (std::abs(place - goal) < .1f && std::abs(speed[axis]) < 1) {
          place = goal;
          speed[axis] = 0;
        }
      } else {
        // As a power of the time, the loss doesn't depend on the frame rate: 1000 is 135 after a
        // second.
        speed[axis] *= std::pow(slowing, step);
        if (std::abs(speed[axis]) < 1 || !Moves(axis)) speed[axis] = 0;
        place += speed[axis] * step;
      }
    }
    // The glide above may have passed an end in this very frame.
    if (movement == Clamped) content->pos += Back();
  }
  last = content->pos;
  const Vec2 share = Share();
  // The first frame finds told empty and only stores the share, without a call of onChange.
  const std::optional<Vec2> before = std::exchange(told, share);
  if (before && glm::distance(*before, share) > 1e-6f) onChange(share);
}

}
