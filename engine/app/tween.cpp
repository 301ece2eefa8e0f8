/*
 * Changes objects over time: Play() puts a step function into one of two lists, for frames or for
 * fixed steps, and StepTweens() and StepFixedTweens() advance them. Each advance turns the time
 * spent into a share of the current loop, bends it by the ease and hands it to the step. The moves
 * and shakes are such steps, which take their starting values at their first call. A tween ends by
 * finishing, by being killed, or when its owner is gone, and leaves its list at the end of a pass.
 */
#include "engine/app/tween.h"

#include <cmath>

#include "engine/app/app.h"
#include "engine/app/frame.h"

namespace M {

// ---------------------------------------------------------------- eases

Ease::Ease(Kind kind) : kind(kind) {}

namespace {

float In(Ease::Kind kind, float t) {  // how each family begins
  constexpr float over = 1.70158f;
  switch (kind) {
    case Ease::inQuad:
      return t * t;
    case Ease::inQuart:
      return t * t * t * t;
    case Ease::inExpo:
      // The power alone would give about 0.001 at 0, so the start is set to 0 by hand.
      return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case Ease::inBack:
      // Dips below 0 before it rises: at t = 0.5 it is 0.25 * (1.35 - 1.70), about -0.09. Steps
      // must bear shares outside 0 to 1.
      return t * t * ((over + 1) * t - over);
    case Ease::inElastic:
      return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 20.943951f);
    default:
      return t;
  }
}

// A point holds its time in x, its value in y, and the slopes arriving and leaving in z and w. The
// share is stretched to the time of the last point. With points at times 0 and 2, values 0 and 1
// and flat slopes, share 0.25 is time 0.5, so t = 0.25 and the value 0.0625 * 2.5 = 0.156.
float OnCurve(const List<Vec4>& points, float share) {
  if (points.empty()) return share;
  const float time = share * points.back().x;
  if (time <= points.front().x) return points.front().y;
  for (size_t i = 1; i < points.size(); ++i) {
    const Vec4 &from = points[i - 1], &to = points[i];
    if (time > to.x) continue;
    const float length = to.x - from.x, t = length > 0 ? (time - from.x) / length : 1, u = 1 - t;
    // An infinite slope holds the old value until the next point is reached. It must not get into
    // the sum below, where infinity times 0 would give NaN.
    if (std::isinf(from.w) || std::isinf(to.z)) return t < 1 ? from.y : to.y;  // a step
    return u * u * (1 + 2 * t) * from.y + t * t * (3 - 2 * t) * to.y + length * t * u * (u * from.w - t * to.z);
  }
  return points.back().y;
}

}

float Ease::operator()(float t) const {
  if (kind == curve) return OnCurve(points, t);
  if (kind == linear) return t;
  // Pins both ends exactly. A curve has returned before this and may begin and end at other
  // values.
  if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
  // Each family: in, out, inOut.
  const int family = (kind - inQuad) / 3;
  // Relies on the order of Kind: from inQuad on, three to a family. inQuad + 4 is family 1 with
  // remainder 1, the out form of the second family.
  const auto in = static_cast<Kind>(inQuad + family * 3);
  // Out is the beginning run backwards, and inOut joins two halves: for the quad family at t =
  // 0.25, in gives 0.0625, out gives 1 - 0.5625 = 0.4375 and inOut gives 0.25 / 2 = 0.125.
  switch ((kind - inQuad) % 3) {
    case 0:
      return In(in, t);
    case 1:
      return 1 - In(in, 1 - t);
    default:
      return t < 0.5f ? In(in, 2 * t) / 2 : 1 - In(in, 2 - 2 * t) / 2;
  }
}

// ---------------------------------------------------------------- tweens

struct Tweens {
  List<Ptr<Tween>> all;
  static Tweens& OfFrames() {
    static Tweens& tweens = *new Tweens;
    return tweens;
  }
  static Tweens& OfSteps() {
    static Tweens& tweens = *new Tweens;
    return tweens;
  }
  void Advance(bool fixed) {
    // A step may start tweens, and the list may then move in memory: hence the index and the held
    // pointer instead of iterators. The count is taken beforehand, so new ones wait for the next
    // pass.
    for (size_t i = 0, count = all.size(); i < count; ++i) {  // what starts meanwhile is appended
      Ptr<Tween> tween = all[i];
      if (!tween->playing) continue;
      if (!tween->owner)
        tween->Kill();
      else
        tween->Advance(fixed ? Time::step : tween->motion.pace == Pace::Real ? Time::RealFrame() : Time::Frame());
    }
    // The only place where tweens leave the list. Kill() and Finish() just clear playing, so the
    // indexes above stay right during a pass.
    std::erase_if(all, [](auto& tween) { return !tween->playing; });
  }
  void Kill(Ref<Object> owner) {
    // Goes over a copy, because ending a task may wake code that plays new tweens and so changes
    // the list.
    for (auto& tween : List<Ptr<Tween>>(all))
      if (tween->owner == owner) tween->Kill();
  }
};

// With 2 seconds, 3 loops, back and a delay of 1, spent = 4.5 gives time 3.5, loop 1 and share
// 0.75, turned round to 0.25. With loops at 0 or below and a length above 0 it never ends by
// itself.
void Tween::Advance(float seconds) {
  Ptr<Tween> held = this;
  spent += seconds;
  const float time = spent - motion.delay;
  if (time < 0) return;
  // The last step gets a share of exactly 1, however far the frame overshot; if the last loop runs
  // back, that becomes 0, the start.
  const bool last = motion.seconds <= 0 || (motion.loops > 0 && time >= motion.seconds * motion.loops);
  const int loop = last ? std::max(motion.loops, 1) - 1 : static_cast<int>(time / motion.seconds);
  float share = last ? 1 : time / motion.seconds - loop;
  if (motion.back && loop % 2) share = 1 - share;
  // A step that fails ends the tween, or it would fail again each frame. The step may also kill
  // its own tween, so playing is asked once more before finishing.
  if (!Quietly("Tween", [&] { step(motion.ease(share)); })) return Kill();
  if (last && playing) Finish();
}

void Tween::Finish() {
  // Cleared first, so that a Kill() out of done() or from whoever waits does nothing. Dropping the
  // step frees what it has captured.
  playing = false;
  step = nullptr;
  Quietly("Tween", [&] { motion.done(); });
  if (finished) finished->Finish();
}

// Works once, and not after finishing; done() isn't called. The step is left in place, because
// Kill() may be called from inside it.
void Tween::Kill() {
  if (!std::exchange(playing, false)) return;
  Ptr<Tween> held = this;
  if (finished) finished->task.End();
}

// The promise is made only when somebody asks. If the tween is over by then, it is finished at
// once, or the caller would wait forever. In the other direction, ending the task kills the tween.
Task<> Tween::Finished() {
  if (!finished) {
    finished.emplace();
    finished->OnEnd(Weak(this, &Tween::Kill));
    if (!playing) finished->Finish();
  }
  return finished->task;
}

Ptr<Tween> Play(Ref<Object> owner, std::function<void(float)> step, Motion motion) {
  auto tween = Make<Tween>();
  tween->owner = owner;
  tween->step = std::move(step);
  tween->motion = std::move(motion);
  (tween->motion.pace == Pace::Fixed ? Tweens::OfSteps() : Tweens::OfFrames()).all.push_back(tween);
  return tween;
}

void StepTweens() { Tweens::OfFrames().Advance(false); }
void StepFixedTweens() { Tweens::OfSteps().Advance(true); }
void KillTweens(Ref<Object> owner) {
  Tweens::OfFrames().Kill(owner);
  Tweens::OfSteps().Kill(owner);
}

// ---------------------------------------------------------------- moves

namespace {

template <class V, class Read, class Write>
Ptr<Tween> Glide(Ref<Object> object, V end, Read read, Write write, Motion motion) {
  // The start is read at the first step, not when the tween is made: after a delay the object
  // glides from where it stands then. The object needs no check, as a tween without its owner is
  // killed before it can step.
  return Play(
      object,
      [=, start = std::optional<V>()](float share) mutable {
        if (!start) start = (object.Get()->*read)();
        (object.Get()->*write)(Between(*start, end, share));
      },
      std::move(motion));
}

Ptr<Tween> Turn(Ref<Object> object, Vec3 angles, Spin spin, Quat (Object::*read)() const, void (Object::*write)(Quat),
                Motion motion) {
  return Play(
      object,
      [=, start = std::optional<Quat>()](float share) mutable {
        if (!start) start = (object.Get()->*read)();
        auto turned = [&] {
          switch (spin) {
            case Spin::Full:
              // Blends the angles as numbers, so two full turns are really walked; as a rotation,
              // their end would equal the start.
              return FromAngles(Between(Angles(*start), angles, share));
            case Spin::AddWorld:
              // Multiplied from the left the turn goes about the outer axes, from the right, as
              // below, about the object's own.
              return FromAngles(angles * share) * *start;
            case Spin::AddLocal:
              return *start * FromAngles(angles * share);
            default:
              return Between(*start, FromAngles(angles), share);
          }
        };
        (object.Get()->*write)(turned());
      },
      std::move(motion));
}

// A smooth line through points, walked at constant speed.
class Path {
 public:
  // Measures the line in short chords and keeps the running length at each: 3 points with a
  // resolution of 10 give 20 chords and 21 lengths. Needs at least one point.
  Path(List<Vec3> through, int resolution) : points(std::move(through)), parts(std::max(resolution, 1)) {
    lengths.push_back(0);
    Vec3 last = points.front();
    for (int i = 1; i <= Segments() * parts; ++i) {
      const Vec3 next = At(static_cast<float>(i) / static_cast<float>(parts));
      lengths.push_back(lengths.back() + glm::distance(last, next));
      last = next;
    }
  }
  Vec3 operator()(float share) const {
    if (share >= 1 || lengths.back() == 0) return points.back();
    const float wanted = std::max(share, 0.0f) * lengths.back();
    // The search leaves out the first and the last entry, so after is at least 1 and never past
    // the end. With lengths 0, 1, 4 and share 0.5, wanted is 2, after is 2, and part is (2 - 1) /
    // 3.
    const size_t after = std::upper_bound(lengths.begin() + 1, lengths.end() - 1, wanted) - lengths.begin();
    // Points that coincide give chords of length 0; the lower bound keeps the division finite.
    const float part = (wanted - lengths[after - 1]) / std::max(lengths[after] - lengths[after - 1], 1e-9f);
    return At((static_cast<float>(after - 1) + part) / static_cast<float>(parts));
  }

 private:
  int Segments() const { return static_cast<int>(points.size()) - 1; }
  Vec3 At(float place) const {
    // The end of the line belongs to the last segment with t = 1, not to a segment behind it.
    const int i = std::clamp(static_cast<int>(place), 0, std::max(Segments() - 1, 0));
    const float t = place - static_cast<float>(i);
    const Vec3 b = points[i], c = points[std::min(i + 1, Segments())];
    // The curve runs from b to c and takes its direction from the neighbours a and d. At the ends,
    // where one is lacking, the nearer point's other neighbour is mirrored.
    const Vec3 a = i > 0 ? points[i - 1] : 2.0f * b - c, d = i + 2 <= Segments() ? points[i + 2] : 2.0f * c - b;
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
  }
  List<Vec3> points;
  int parts;
  List<float> lengths;
};

}

Ptr<Tween> MoveTo(Ref<Object> object, Vec3 end, Motion motion) {
  return Glide(object, end, &Object::Pos, &Object::SetPos, std::move(motion));
}
Ptr<Tween> LocalMoveTo(Ref<Object> object, Vec3 end, Motion motion) {
  return Glide(object, end, &Object::LocalPos, &Object::SetLocalPos, std::move(motion));
}
Ptr<Tween> ScaleTo(Ref<Object> object, Vec3 end, Motion motion) {
  return Glide(object, end, &Object::Scale, &Object::SetScale, std::move(motion));
}
Ptr<Tween> TurnTo(Ref<Object> object, Vec3 angles, Spin spin, Motion motion) {
  return Turn(object, angles, spin, &Object::Turn, &Object::SetTurn, std::move(motion));
}
Ptr<Tween> LocalTurnTo(Ref<Object> object, Vec3 angles, Spin spin, Motion motion) {
  return Turn(object, angles, spin, &Object::LocalTurn, &Object::SetLocalTurn, std::move(motion));
}

Ptr<Tween> Along(Ref<Object> object, List<Vec3> points, int resolution, Motion motion) {
  return Play(
      object,
      [=, path = std::optional<Path>()](float share) mutable {
        if (!path) {
          // The line begins where the object is at the first step, so the path has a point even if
          // the list is empty.
          points.insert(points.begin(), object->Pos());
          path.emplace(points, resolution);
        }
        object->SetPos((*path)(share));
      },
      std::move(motion));
}

Ptr<Tween> Jump(Ref<Object> object, Vec3 end, float height, int hops, Motion motion) {
  return Play(
      object,
      [=, start = std::optional<Vec3>()](float share) mutable {
        if (!start) start = object->Pos();
        // Each hop is a parabola that reaches height at t = 0.5: with 2 hops, share 0.25 gives hop
        // 0.5 and so the full height. At share 1, t is 0 and the object lands on the end.
        const float hop = share * static_cast<float>(std::max(hops, 1)), t = hop - std::floor(hop);
        object->SetPos(Between(*start, end, share) + Vec3(0, 4 * height * t * (1 - t), 0));
      },
      std::move(motion));
}

// ---------------------------------------------------------------- shakes

namespace {

// From 0 through each peak back to 0.
Vec3 Swing(const List<Vec3>& peaks, float share) {
  if (share >= 1) return Vec3(0);
  // Three peaks make four legs, as the way starts and ends at 0. Share 0.5 is then place 2,
  // exactly at the second peak.
  const float place = share * static_cast<float>(peaks.size() + 1);
  const size_t i = static_cast<size_t>(place);
  const Vec3 from = i > 0 ? peaks[i - 1] : Vec3(0), to = i < peaks.size() ? peaks[i] : Vec3(0);
  return Between(from, to, Ease(Ease::inOutQuad)(place - static_cast<float>(i)));
}

template <class Add> Ptr<Tween> Sway(Ref<Object> object, List<Vec3> peaks, Add add, Motion motion) {
  // Swing() eases each leg by itself; another ease over the whole would distort the rhythm.
  motion.ease = Ease::linear;
  return Play(
      object,
      [=, last = Vec3(0)](float share) mutable {
        const Vec3 now = Swing(peaks, share);
        // Only the change since the last step is added, so other moves of the same object go on
        // beneath the shake. As the swing ends at 0, the changes add up to nothing.
        add(*object, last, now);
        last = now;
      },
      std::move(motion));
}

int Swings(int vibrato, const Motion& motion) {
  // vibrato counts swings per second: 10 over half a second makes 5. There are at least two,
  // however short the motion.
  return std::max(2, static_cast<int>(static_cast<float>(vibrato) * motion.seconds));
}

List<Vec3> Peaks(const Shaking& shaking, const Motion& motion) {
  List<Vec3> peaks;
  const int count = Swings(shaking.vibrato, motion);
  float angle = Random::Real(0, 360);
  for (int i = 0; i < count; ++i) {
    // With 5 peaks the strengths are 1, 0.8, 0.6, 0.4 and 0.2.
    const float fade = shaking.fade ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
    const float aside = Random::Real(-shaking.randomness, shaking.randomness);
    const float flat = glm::radians(angle), deep = glm::radians(aside);
    peaks.push_back(shaking.power * fade *
                    Vec3(std::cos(flat) * std::cos(deep), std::sin(flat), std::cos(flat) * std::sin(deep)));
    // Half a turn on, give or take the randomness, so each peak lies roughly opposite the one
    // before.
    angle += 180 + Random::Real(-shaking.randomness, shaking.randomness);
  }
  return peaks;
}

}

Ptr<Tween> ShakePos(Ref<Object> object, Shaking shaking, Motion motion) {
  auto add = [](Object& object, Vec3 last, Vec3 now) { object.SetLocalPos(object.LocalPos() + (now - last)); };
  return Sway(object, Peaks(shaking, motion), add, std::move(motion));
}
Ptr<Tween> ShakeTurn(Ref<Object> object, Shaking shaking, Motion motion) {
  auto add = [](Object& object, Vec3 last, Vec3 now) {
    // Turns can't be subtracted like positions: the last sway is undone first, then the new one is
    // applied. Normalizing keeps rounding errors from adding up over many steps.
    object.SetLocalTurn(glm::normalize(object.LocalTurn() * glm::inverse(FromAngles(last)) * FromAngles(now)));
  };
  return Sway(object, Peaks(shaking, motion), add, std::move(motion));
}
Ptr<Tween> PunchScale(Ref<Object> object, Vec3 power, int vibrato, float elasticity, Motion motion) {
  List<Vec3> peaks;
  const int count = Swings(vibrato, motion);
  // Every second peak goes the other way, weakened by elasticity: power 1, elasticity 0.5 and 4
  // peaks give 1, -0.375, 0.5 and -0.125.
  for (int i = 0; i < count; ++i)
    peaks.push_back(power * (1 - static_cast<float>(i) / static_cast<float>(count)) * (i % 2 ? -elasticity : 1.0f));
  auto add = [](Object& object, Vec3 last, Vec3 now) { object.SetScale(object.Scale() + (now - last)); };
  return Sway(object, peaks, add, std::move(motion));
}

// Follows a goal like a spring damped just enough not to oscillate. The caller keeps speed between
// calls and passes it in again. The motion is solved exactly for the whole step, so long frames
// don't make it unstable. With smooth 1, step 0.5, a distance of 1 and no speed, pull is 2, fade
// 0.368 and the distance left 2 * 0.368 = 0.736.
Vec3 Approach(Vec3 now, Vec3 goal, Vec3& speed, float smooth, float step) {
  if (smooth <= 0) {
    speed = Vec3(0);
    return goal;
  }
  const float pull = 2 / smooth, fade = std::exp(-pull * step);
  const Vec3 away = now - goal, rest = (speed + pull * away) * step;
  speed = (speed - pull * rest) * fade;
  return goal + (away + rest) * fade;
}

}
