/*
 * Runs tweens on a clock with fixed steps of 0.1 seconds, so the value after a number of frames
 * can be worked out by hand. SetUp starts the app and makes the object to be moved, Frames steps
 * the app, and each test then reads the object or what its callbacks recorded. The last two tests
 * need no app: they check easing curves and the damped approach as plain functions.
 */
#include "engine/app/tween.h"

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/object.h"

namespace M {
namespace {

struct TweenTest : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.1f});
    object = Object::New("Bee");
  }
  void TearDown() override { App::End(); }
  static void Frames(int count) {
    while (count--) App::Step();
  }
  Ref<Object> object;
};
struct Gauge : Component {
  float fill = 1;
};

TEST_F(TweenTest, EndsExactlyAndThenTells) {
  auto gauge = object->Add<Gauge>();
  float told = -1;
  // Delay and duration add up to 0.45 seconds, so the tween ends in the fifth frame, between two
  // steps. The callback reads fill itself, which shows that the exact end value is written before
  // done is called.
  auto tween = To(gauge, &Gauge::fill, 0.3f, {.seconds = 0.35f, .delay = 0.1f, .done = [&] { told = gauge->fill; }});
  gauge->fill = 0.7f;  // the start is read when it begins to move
  // Uses up the delay and no more, so fill is still untouched.
  Frames(1);
  EXPECT_EQ(gauge->fill, 0.7f);
  Frames(1);
  EXPECT_GT(gauge->fill, 0.3f);
  EXPECT_LT(gauge->fill, 0.7f);
  Frames(3);
  EXPECT_EQ(told, 0.3f);
  EXPECT_FALSE(tween->Playing());

  // An empty motion reaches its end within one frame.
  To(gauge, &Gauge::fill, 5, {});
  Frames(1);
  EXPECT_EQ(gauge->fill, 5);
}

TEST_F(TweenTest, EndsWithItsObjectAndWhoeverAwaitsIt) {
  int calls = 0, arrived = 0;
  auto count = [&](float) { ++calls; };
  // Tween and counter come in as parameters because a coroutine keeps those in its own frame,
  // while captures would stay in the lambda object.
  auto walk = [](Ptr<Tween> tween, int* arrived) -> Task<> {
    co_await tween;
    ++*arrived;
  };
  // done and the line after co_await raise the same counter, so a zero later proves that neither
  // has run.
  const Motion motion{.seconds = 1, .done = [&] { ++arrived; }};
  auto waiting = walk(Play(object, count, motion), &arrived), killed = walk(Play(object, count, motion), &arrived);
  auto mine = Play(object, count, motion);
  auto ended = walk(mine, &arrived);
  // Ending the coroutine also ends the tween it awaits, although mine still holds it.
  ended.End();
  EXPECT_FALSE(mine->Playing());
  Frames(1);
  EXPECT_EQ(calls, 2);
  object->DestroyNow();
  Frames(1);
  EXPECT_TRUE(waiting.Done() && killed.Done());
  // Two calls came from the one frame before the object was destroyed, and nothing arrived: tweens
  // that die with their object skip done, and their waiters end without going on.
  EXPECT_EQ(calls + arrived, 2);

  object = Object::New("Other");
  // The task is not kept, yet it runs on. This motion has no done, so the 1 below comes from the
  // coroutine alone.
  walk(Play(object, count, {.seconds = 0.1f}), &arrived);
  Frames(1);
  EXPECT_EQ(arrived, 1);
}

TEST_F(TweenTest, LoopsThereAndBack) {
  // A loop of 0.2 seconds takes two frames. Without back, the end of the first loop is already the
  // start of the second, hence "0.5 0.0"; with back it reaches 1.0 and returns. In the last row
  // the delay takes one frame, then 0.25, 0.5, 0.75 and 1 are squared and cut to "0.0 0.2 0.5
  // 1.0".
  struct {
    Motion motion;
    std::string shares;
  } rows[] = {
      {{.seconds = 0.2f, .ease = Ease::linear, .loops = 2}, "0.5 0.0 0.5 1.0 "},
      {{.seconds = 0.2f, .ease = Ease::linear, .loops = 2, .back = true}, "0.5 1.0 0.5 0.0 "},
      {{.seconds = 0.4f, .delay = 0.1f, .ease = Ease::inQuad}, "0.0 0.0 0.2 0.5 1.0 "},
  };
  for (auto& row : rows) {
    std::string shares;
    // The text is cut and not rounded, so 0.001 is added to keep a share just below 0.5 from
    // reading as 0.4.
    auto tween =
        Play(object, [&](float share) { shares += std::to_string(share + 0.001f).substr(0, 3) + " "; }, row.motion);
    // More frames than the longest row needs, to show that a finished tween writes nothing more.
    Frames(8);
    EXPECT_EQ(shares, row.shares);
  }
}

TEST_F(TweenTest, ManyMayMoveOneThing) {
  MoveTo(object, {10, 0, 0}, {.seconds = 0.3f});
  MoveTo(object, {0, 5, 0}, {.seconds = 0.3f});
  Frames(3);
  EXPECT_EQ(object->Pos(), Vec3(0, 5, 0)) << "the newest writes last";
  // The second shake starts over the first and outlasts it. If it took a shaken place for its
  // start, the object would end beside {0, 5, 0}.
  ShakePos(object, {.power = {0, 0, 1}}, {.seconds = 0.5f});
  ShakePos(object, {.power = {0, 0, 2}}, {.seconds = 0.7f});
  PunchScale(object, Vec3(0.5f), 10, 1, {.seconds = 0.5f});
  ShakeTurn(object, {.power = Vec3(12), .vibrato = 8, .fade = false}, {.seconds = 0.5f});
  bool shook = false, grew = false, turned = false;
  // Eight frames cover the longest of the four, which lasts 0.7 seconds.
  for (int i = 0; i < 8; ++i) {
    Frames(1);
    shook |= std::abs(object->Pos().z) > 0.01f;
    grew |= object->Scale().x > 1.01f;
    turned |= std::abs(object->Turn().w) < 0.9999f;
  }
  EXPECT_TRUE(shook && grew && turned);
  EXPECT_LT(glm::distance(object->Pos(), {0, 5, 0}), 1e-5f) << "where it began, however many overlap";
  EXPECT_LT(glm::distance(object->Scale(), Vec3(1)), 1e-5f);
  // The sign is dropped because a quaternion and its negative are the same turn; 1 means no turn
  // at all.
  EXPECT_NEAR(std::abs(object->Turn().w), 1, 1e-5f);
}

TEST_F(TweenTest, TurnsAsAsked) {
  // Shortest goes from 350 over 360 to 30, so halfway is 10. Full keeps whole rounds: half of 720
  // is 360, which looks like 0. The last two rows reach the same end, one adding its turn about
  // the world's axis and the other about the object's own.
  struct {
    Vec3 start, angles;
    Spin spin;
    Vec3 half, end;
  } rows[] = {
      {{0, 350, 0}, {0, 30, 0}, Spin::Shortest, {0, 10, 0}, {0, 30, 0}},
      {{0, 0, 0}, {0, 720, 0}, Spin::Full, {0, 0, 0}, {0, 0, 0}},
      {{0, 0, 0}, {0, 180, 0}, Spin::Full, {0, 90, 0}, {0, 180, 0}},
      {{0, 0, 90}, {0, 90, 0}, Spin::AddWorld, {0, 45, 90}, {0, 90, 90}},
      {{0, 90, 0}, {0, 0, 90}, Spin::AddLocal, {0, 90, 45}, {0, 90, 90}},
  };
  for (auto& row : rows) {
    object->SetTurn(FromAngles(row.start));
    // Takes two frames, so the first shows the half and the second the end.
    TurnTo(object, row.angles, row.spin, {.seconds = 0.2f, .ease = Ease::linear});
    for (Vec3 wanted : {row.half, row.end}) {
      Frames(1);
      EXPECT_GT(std::abs(glm::dot(object->Turn(), FromAngles(wanted))), 0.9999f) << wanted.y << " " << wanted.z;
    }
  }
}

TEST_F(TweenTest, FollowsPathsAtConstantSpeed) {
  // The second leg is about 9 long and the way to {1, 1, 0} much shorter. Equal time for each leg
  // would give very uneven steps, while the limit below allows a ratio of 1.2.
  Along(object, {{1, 1, 0}, {10, 0, 0}}, 10, {.seconds = 1, .ease = Ease::linear});
  Vec3 last = object->Pos();
  float shortest = 99, longest = 0;
  for (int i = 0; i < 10; ++i) {
    Frames(1);
    const float way = glm::distance(last, object->Pos());
    shortest = std::min(shortest, way);
    longest = std::max(longest, way);
    last = object->Pos();
  }
  EXPECT_LT(longest, shortest * 1.2f);
  EXPECT_EQ(last, Vec3(10, 0, 0));

  Jump(object, {0, 0, 0}, 2, 2, {.seconds = 0.4f, .ease = Ease::linear});
  Frames(1);
  // One frame is a quarter of the way, so x falls from 10 to 7.5. With two hops that is the middle
  // of the first, at the full height of 2.
  EXPECT_LT(glm::distance(object->Pos(), {7.5f, 2, 0}), 1e-3f);
  Frames(3);
  EXPECT_EQ(object->Pos(), Vec3(0));
}

TEST(EaseTest, BeginsAtNothingAndEndsAtAll) {
  // Covers the kinds from linear up to curve, so a new kind must stand before curve to be checked
  // here.
  for (int kind = Ease::linear; kind < Ease::curve; ++kind) {
    const Ease ease(static_cast<Ease::Kind>(kind));
    EXPECT_EQ(ease(0), 0) << kind;
    EXPECT_EQ(ease(1), 1) << kind;
    // Just inside the ends the value must still be close to them, which catches a curve that is
    // only forced to 0 and 1 at the ends.
    EXPECT_NEAR(ease(0.001f), 0, 0.02f) << kind;
    EXPECT_NEAR(ease(0.999f), 1, 0.02f) << kind;
  }
  EXPECT_GT(Ease(Ease::outBack)(0.7f), 1);
  Ease hump(Ease::curve);
  // The curve leaves 0 with slope 4 and comes back to 0 with slope -4. At the middle each slope
  // weighs one eighth, so 0.5 + 0.5 gives 1. A curve of one's own need not end at 1.
  hump.points = {{0, 0, 0, 4}, {1, 0, -4, 0}};
  EXPECT_EQ(hump(0.5f), 1);
  EXPECT_EQ(hump(1), 0);
}

TEST(ApproachTest, IsStableForAnyStep) {
  // The steps reach from a fraction of the 0.3 to far above it: at 10 there are just two steps,
  // and the place must still arrive without overshooting.
  for (float step : {0.001f, 0.02f, 0.5f, 10.0f}) {
    // speed carries the motion from one step to the next, so it must live outside the loop and
    // start at zero.
    Vec3 place(0), speed(0);
    float highest = 0;
    for (float time = 0; time < 20; time += step) {
      place = Approach(place, {1, 0, 0}, speed, 0.3f, step);
      highest = std::max(highest, place.x);
    }
    EXPECT_NEAR(place.x, 1, 1e-3f) << step;
    EXPECT_LT(highest, 1.001f) << step;
  }
}

}
}
