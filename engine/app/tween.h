// Gliding: To(rect, &Rect::pos, {0, 40}, {.seconds = 0.3f, .ease = Ease::outBack});
#pragma once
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
  friend ENUM_NAMES(Kind, linear, inQuad, outQuad, inOutQuad, inQuart, outQuart, inOutQuart, inExpo, outExpo, inOutExpo,
                    inBack, outBack, inOutBack, inElastic, outElastic, inOutElastic, curve) FIELDS(Ease, kind, points)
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
  bool Playing() const;
  void Kill();
};
auto operator co_await(const Ptr<Tween>&);
template <class B, std::derived_from<B> C, class V>
Ptr<Tween> To(Ref<C> component, V B::* member, std::type_identity_t<V> end, Motion);
Ptr<Tween> Play(Ref<Object> owner, std::function<void(float)> step,
                Motion);  // step gets the eased share, at last exactly 1
Ptr<Tween> MoveTo(Ref<Object>, Vec3, Motion), LocalMoveTo(Ref<Object>, Vec3, Motion),
    ScaleTo(Ref<Object>, Vec3, Motion);
enum class Spin : uint8_t { Shortest, Full, AddWorld, AddLocal };
Ptr<Tween> TurnTo(Ref<Object>, Vec3 angles, Spin, Motion), LocalTurnTo(Ref<Object>, Vec3 angles, Spin, Motion);
Ptr<Tween> Along(Ref<Object>, List<Vec3> points, int resolution, Motion);  // Catmull-Rom, at constant speed
Ptr<Tween> Jump(Ref<Object>, Vec3 end, float height, int hops, Motion);
struct Shaking {
  Vec3 power{1};
  int vibrato = 10;
  float randomness = 90;
  bool fade = true;
};
Ptr<Tween> ShakePos(Ref<Object>, Shaking, Motion), ShakeTurn(Ref<Object>, Shaking, Motion);
Ptr<Tween> PunchScale(Ref<Object>, Vec3 power, int vibrato, float elasticity, Motion);
void KillTweens(Ref<Object>);
Vec3 Approach(Vec3 now, Vec3 goal, Vec3& speed, float smooth, float step);  // critically damped, stable for any step

}
