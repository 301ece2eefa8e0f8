/*
 * Plays particle effects and presentations by key and checks how long they live, where they stand
 * and that they return to the object pool. Play hands out a Lease that turns false as soon as the
 * effect is recycled, and the tests use it both to measure lifetimes and to notice stale handles.
 * Rows and patterns come from the tests' own resource folder, laid over the others before the
 * suite begins. Each test gets a fresh hero and enemy, and the pool is reset after it.
 */
#include <fstream>

#include "engine/app/frame.h"
#include "engine/movement/animator.h"
#include "lib/presentation/classes.h"
#include "lib/presentation/particle_control.h"
#include "lib/presentation/presentation_control.h"
#include "lib/ui/object_control.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

struct Actor : Component, ICharacterActor {
  std::string CharacterID() const override { return "HERO"; }
  Ref<Object> MoveTrans() const override { return object; }
  float Height() const override { return 3; }
};
// The character callback is set once for the suite but reads this at each call, so it finds the
// actor that SetUp made for the running test.
Ref<Actor> actor;

struct EffectsTest : Running {
  Ref<Object> hero = Object::New("hero"), enemy = Object::New("enemy");
  static void SetUpTestSuite() {
    Resources::Overlay("tests/lib/presentation/resources");
    RegisterPresentation();
    PresentationNeeds::character = [](const std::string& id) -> Ref<ICharacterActor> {
      return id == "HERO" ? actor : nullptr;
    };
  }
  void SetUp() override {
    hero->SetPos({2, 0, 0});
    enemy->SetPos({2, 0, 6});
    actor = hero->Add<Actor>();
  }
  void TearDown() override { MObjectPool::Reset(); }
  // Steps until the handle turns false and counts 0.02 seconds a step. It gives up after 500
  // steps, so an effect that never ends shows up as 10 seconds instead of hanging the test.
  static float Lasts(const Lease<AutoRecycleParticle>& effect) {
    int frames = 0;
    for (; effect && frames < 500; ++frames) App::Step();
    return float(frames) * 0.02f;
  }
};

void ExpectAt(const Lease<AutoRecycleParticle>& effect, Vec3 place) {
  ASSERT_TRUE(effect);
  const Vec3 is = effect->object->Pos();
  EXPECT_LT(glm::distance(is, place), 0.001f) << is.x << ' ' << is.y << ' ' << is.z;
}

}

TEST_F(EffectsTest, EachLivesAsLongAsItsRowSaysAndGoesBackToThePool) {
  struct Case {
    const char* key;
    // A duration of -1 leaves the time to the row, so the first ONCE and the first TIMED run as
    // written there.
    float least, most, duration = -1;
  };
  for (const Case& one : {Case{"ONCE", 0.2f, 0.4f},
                          {"ONCE", 0.2f, 0.4f, 0},
                          {"TIMED", 0.5f, 1.7f},
                          {"TIMED", 1, 2.2f, 1},
                          {"CURVE", 0.4f, 1.6f},
                          {"THROWN", 0.4f, 1.6f},
                          {"ARROW", 0.5f, 1.8f},
                          {"CRIT", 0.2f, 0.6f}}) {
    SCOPED_TRACE(one.key);
    // Counted before and after: equal numbers show that the effect went back to the pool and did
    // not just lose its handle.
    const int out =
        MObjectPool::CountSpawned("Prefab/Particle/HOLD") + MObjectPool::CountSpawned("Prefab/Particle/HIT");
    const float lasted =
        Lasts(ParticleControl::Play(one.key, {.start = hero, .target = enemy, .duration = one.duration}));
    EXPECT_GE(lasted, one.least);
    EXPECT_LE(lasted, one.most);
    EXPECT_EQ(MObjectPool::CountSpawned("Prefab/Particle/HOLD") + MObjectPool::CountSpawned("Prefab/Particle/HIT"),
              out);
  }
  auto aura = ParticleControl::PlayWithCharacter("TIMED", actor, 0);
  Frames(5);
  ASSERT_TRUE(aura) << "0 seconds: until it is stopped";
  // Stop ends the effect gently: the handle stays valid until the remaining particles are gone.
  // StopImmediate, used in the next test, recycles at once.
  aura->Stop();
  EXPECT_TRUE(aura) << "its last stars still shine";
  EXPECT_LT(Lasts(aura), 1.3f);
}

TEST_F(EffectsTest, AHandleIsDeadWhenTheEffectServesSomeoneElse) {
  auto first = ParticleControl::Play("ENDLESS", {.start = hero});
  Frames(0.1f);
  first->StopImmediate();
  auto second = ParticleControl::Play("ENDLESS", {.start = enemy});
  // The pool hands the same object to the second effect, so the first handle must be dead although
  // the object lives on; otherwise its owner could stop someone else's effect.
  EXPECT_FALSE(first);
  ASSERT_TRUE(second);
  Frames(0.1f);
  MObjectPool::Recycle(second);
  EXPECT_FALSE(second);
  EXPECT_EQ(MObjectPool::CountPooled("Prefab/Particle/HOLD"), 1) << "the same one, once";
}

TEST_F(EffectsTest, EachStandsWhereItsRowSays) {
  const ParticleOption option{.start = hero, .sourceID = "HERO", .offset = {1, 0, 0}};
  // The hero stands at (2, 0, 0) and the option adds 1 to x; the row lifts the effect by 1, giving
  // (3, 1, 0). GROUND leaves the option's offset out, and HEAD comes out higher by the actor's
  // height of 3.
  ExpectAt(ParticleControl::Play("ONCE", option), {3, 1, 0});
  ExpectAt(ParticleControl::Play("GROUND", option), {2, 1, 0});
  ExpectAt(ParticleControl::Play("HEAD", option), {3, 4, 0});
  ExpectAt(ParticleControl::Play("DEAD", option), {3, 0, 0});
  ExpectAt(ParticleControl::PlayWithSource("ONCE", "enemy"), {2, 1, 6});
  EXPECT_FALSE(ParticleControl::PlayWithSource("ONCE", "nobody"));
  hero->SetTurn(FromAngles({0, 90, 0}));
  // With the hero turned by 90 degrees, TURNED ends up 90 degrees beyond him, while GROUND just
  // takes his turn.
  EXPECT_NEAR(Angles(ParticleControl::Play("TURNED", option)->object->Turn()).y, 180, 0.1f);
  EXPECT_NEAR(Angles(ParticleControl::Play("GROUND", option)->object->Turn()).y, 90, 0.1f);
}

TEST_F(EffectsTest, AnArrowNeverPassesItsTarget) {
  App::End();
  // With frames of 0.05 seconds the arrow covers 0.5 a step, so its third step would reach 1.5 and
  // must be cut to the target's 1.25. OnStop follows one step later, so the arrow is seen at its
  // target for a frame.
  App::Begin({.window = false, .frame = 0.05f});
  auto target = Object::New("target");
  target->SetPos({0, 0, 1.25f});
  auto arrow = ParticleControl::Play("ARROW", {.target = target});
  int stopped = 0;
  arrow->OnStop.Add([&] { ++stopped; });
  for (float place : {0.5f, 1.0f, 1.25f}) {
    App::Step();
    ExpectAt(arrow, {0, 0, place});
    EXPECT_EQ(stopped, 0);
  }
  App::Step();
  EXPECT_EQ(stopped, 1);
  arrow = ParticleControl::Play("ARROW", {.target = target});
  App::Step();
  App::Step();
  // The target vanishes in mid-flight, after two steps, and the arrow still has to end by itself.
  target->DestroyNow();
  EXPECT_LT(Lasts(arrow), 3);
  EXPECT_FALSE(ParticleControl::Play("ARROW", {.target = target})) << "nobody to fly to";
}

TEST_F(EffectsTest, ARowRepeatsWhileItsStartIsThere) {
  // Adds the effects in use to those back in the pool, so one that has already finished still
  // counts.
  auto played = [] {
    return MObjectPool::CountSpawned("Prefab/Particle/HIT") + MObjectPool::CountPooled("Prefab/Particle/HIT");
  };
  // A repeating row returns an empty handle, although its first effect has been played.
  EXPECT_FALSE(ParticleControl::Play("THRICE", {.start = enemy, .duration = 0.9f}));
  EXPECT_EQ(played(), 1);
  Frames(0.22f);
  EXPECT_EQ(played(), 2);
  enemy->DestroyNow();
  Frames(1);
  // The third repetition never comes, because the start was destroyed after the second.
  EXPECT_EQ(played(), 2);
}

TEST_F(EffectsTest, SkillsWriteTimesBehindAKey) {
  ParticleOption option;
  EXPECT_EQ(ParticleControl::ParseOption(option, "HIT"), "HIT");
  EXPECT_EQ(option.duration, -1);
  // The text reads key, duration, delay; parts left out keep what the option had, as the -1 above
  // shows.
  EXPECT_EQ(ParticleControl::ParseOption(option, "HIT:0.5:2"), "HIT");
  EXPECT_EQ(option.duration, 0.5f);
  EXPECT_EQ(option.delay, 2);
  EXPECT_FALSE(ParticleControl::Play("NO/SUCH", option));
}

TEST_F(EffectsTest, PresentationsPlayAndGoBack) {
  ObjectControl::Regist("HERO", actor);
  for (const char* key : {"teleport_up", "teleport_down", "die", "SpotTarget_ground"}) {
    SCOPED_TRACE(key);
    auto inWorld = PresentationControl::PlayWorldObject(key, "HERO");
    auto held = PresentationControl::PlayWithSource(key, "hero");
    ASSERT_TRUE(inWorld && held);
    // The one in the world is checked by its place, the held one by its parent, through which it
    // moves along with the hero.
    EXPECT_EQ(inWorld->Pos(), Vec3(2, 0, 0));
    EXPECT_EQ(held->Parent(), hero);
    Frames(0.1f);
    EXPECT_TRUE(inWorld->Below<Particles>()[0]->Alive());
    // Where the setting PICTURES names a folder, each presentation also leaves a picture there for
    // people to look at; the test does not depend on it.
    if (auto folder = App::Setting("PICTURES"))
      std::ofstream(*folder + "/" + key + ".png", std::ios::binary) << PictureOfFrame();
    Frames(2);
    EXPECT_FALSE(inWorld || held);
  }
  EXPECT_FALSE(PresentationControl::PlayWorldPos("NOWHERE", Vec3(0)));
  EXPECT_FALSE(PresentationControl::PlayWithObject("die", "NOBODY"));
}
