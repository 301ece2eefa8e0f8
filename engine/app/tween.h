// Gliding: To(rect, &Rect::pos, {0, 40}, {.seconds = 0.3f, .ease = Ease::outBack});
#pragma once
#include <cmath>

#include "engine/app/object.h"
#include "engine/base/task.h"

namespace M {

struct Ease {  // by name, or key points of a curve
  enum Kind : uint8_t {
    linear,
    inQuad,
    outQuad,
    inOutQuad,
    inQuart,
    outQuart,
    inOutQuart,
    inExpo,
    outExpo,
    inOutExpo,
    inBack,
    outBack,
    inOutBack,
    inElastic,
    outElastic,
    inOutElastic,
    curve
  } kind;
  List<Vec4> points;  // time, value, slope before, slope after
  NAMES(Kind, linear, inQuad, outQuad, inOutQuad, inQuart, outQuart, inOutQuart, inExpo, outExpo, inOutExpo, inBack,
        outBack, inOutBack, inElastic, outElastic, inOutElastic, curve)
  FIELDS(Ease, kind, points)
  Ease(Kind = outQuad);
  float operator()(float share) const;
};
struct Motion {
  float seconds = 0, delay = 0;
  Ease ease;
  Pace pace = Pace::Game;
  int loops = 1;      // 0: without end
  bool back = false;  // every other loop runs backwards
  Callback<> done;
};

struct Tween : Counted {
  bool Playing() const { return playing; }
  void Kill();        // leaves the value where it is, calls nothing, ends who awaits it
  Task<> Finished();  // what `co_await tween` waits for

 private:
  friend struct Tweens;
  friend Ptr<Tween> Play(Ref<Object>, std::function<void(float)>, Motion);
  void Advance(float seconds), Finish();
  bool playing = true;
  float spent = 0;
  Ref<Object> owner;
  std::function<void(float)> step;
  Motion motion;
  std::optional<Later<>> finished;
};
inline auto operator co_await(const Ptr<Tween>& tween) { return tween->Finished().operator co_await(); }

// `step` gets the eased share, at last exactly 1. It ends silently with its owner.
Ptr<Tween> Play(Ref<Object> owner, std::function<void(float)> step, Motion);

template <class V> V Between(const V& from, const V& to, float share) {
  if (share == 1) return to;
  if constexpr (std::is_same_v<V, Color>)
    return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share,
            from.a + (to.a - from.a) * share};
  else if constexpr (std::is_same_v<V, Quat>)
    return glm::slerp(from, to, share);
  else if constexpr (std::is_integral_v<V>)
    return static_cast<V>(std::lround(static_cast<double>(from) + static_cast<double>(to - from) * share));
  else
    return from + (to - from) * share;
}
template <class B, std::derived_from<B> C, class V>
Ptr<Tween> To(Ref<C> component, V B::* member, std::type_identity_t<V> end, Motion motion) {
  return Play(
      component->object,
      [component, member, end, start = std::optional<V>()](float share) mutable {
        V& value = (*component).*member;
        if (!start) start = value;  // read at the first advance
        value = Between(*start, end, share);
      },
      std::move(motion));
}
Ptr<Tween> MoveTo(Ref<Object>, Vec3, Motion), LocalMoveTo(Ref<Object>, Vec3, Motion),
    ScaleTo(Ref<Object>, Vec3, Motion);
enum class Spin : uint8_t { Shortest, Full, AddWorld, AddLocal };
Ptr<Tween> TurnTo(Ref<Object>, Vec3 angles, Spin, Motion), LocalTurnTo(Ref<Object>, Vec3 angles, Spin, Motion);
Ptr<Tween> Along(Ref<Object>, List<Vec3> points, int resolution, Motion);  // Catmull-Rom, at constant speed
Ptr<Tween> Jump(Ref<Object>, Vec3 end, float height, int hops, Motion);

// These add to the axes whose power is not 0 and end where they began, however many overlap. They have an ease of
// their own.
struct Shaking {
  Vec3 power{1};
  int vibrato = 10;       // swings in a second
  float randomness = 90;  // degrees by which a swing may miss the opposite direction
  bool fade = true;
};
Ptr<Tween> ShakePos(Ref<Object>, Shaking, Motion), ShakeTurn(Ref<Object>, Shaking, Motion);
Ptr<Tween> PunchScale(Ref<Object>, Vec3 power, int vibrato, float elasticity, Motion);

void KillTweens(Ref<Object>);
Vec3 Approach(Vec3 now, Vec3 goal, Vec3& speed, float smooth, float step);  // critically damped, stable for any step

}
