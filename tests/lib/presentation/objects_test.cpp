/*
 * Three tests drive objects through simulated 20 ms frames and look at the state they are left in.
 * One follows a dissolve through the material it changes, one moves hearing between a camera and a
 * hero, and one lets lifetime rules run out. Order matters throughout, since later steps start
 * from what earlier ones left.
 */
#include "engine/picture/models/figure.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/camera/game_camera_moving.h"
#include "lib/presentation/lifetime.h"
#include "lib/presentation/material_property_tweener.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

using ObjectsTest = Running;

}

TEST_F(ObjectsTest, AFigureDissolvesAndComesBack) {
  auto hero = Object::New("hero");
  Object::New("body", hero)->Add<Figure>();
  auto other = Object::New("other")->Add<Figure>();
  auto tweener = hero->Add<MaterialPropertyTweener>();
  ASSERT_EQ(tweener->materialList.size(), 1u);
  const Material& material = *tweener->materialList[0];
  auto fade = [&] { return material.Get(tweener->DISSOLVE_ID); };
  auto dissolves = [&] { return material.IsOn(Id(tweener->DISSOLVE_EFFECT_KEYWORD)); };

  tweener->ShowWithDissolve(1);
  EXPECT_TRUE(dissolves());
  EXPECT_EQ(fade(), 0);
  Frames(2);
  EXPECT_NEAR(fade(), 0.5f, 0.03f);
  Frames(1.1f);
  EXPECT_FALSE(dissolves());

  // The hide begins 0.1 s into a 2 s show and takes over. After 0.25 s of its 0.5 s the value is
  // near 0.5, where the show alone would have reached about 0.17. The long wait then passes the
  // moment the show would have ended, to prove that it doesn't write any more.
  tweener->ShowWithDissolve(0, 2);
  Frames(0.1f);
  tweener->HideWithDissolve(0, 0.5f, true);
  Frames(0.25f);
  EXPECT_NEAR(fade(), 0.5f, 0.05f);
  EXPECT_TRUE(hero->Active());
  Frames(2.7f);
  EXPECT_EQ(fade(), 0) << "the earlier one has ended";
  EXPECT_FALSE(hero->Active());

  tweener->ShowWithDissolve(0, 1);
  EXPECT_TRUE(hero->Active());
  tweener->Reset();
  EXPECT_FALSE(dissolves());
  EXPECT_NE(other->shared[0].Get(), &material) << "nobody else is touched";
  EXPECT_FALSE(Object::New("a thing")->Add<MaterialPropertyTweener>()->ShowWithDissolve(1)) << "nothing to see";
}

TEST_F(ObjectsTest, TheHeroHearsInPlaceOfTheCamera) {
  auto camera = Object::New("camera")->Add<Listener>();
  // The empty override keeps the base's own setup from running, so the rig needs no pivot or lens.
  struct Rig : GameCameraMoving {
    void Created() override {}
  };
  auto rig = Object::New("rig")->Add<Rig>();
  rig->audioListener = camera;
  CameraControl::MainCameraMoving = rig;
  auto hero = Object::New("hero")->Add<AudioActivator>();
  EXPECT_FALSE(camera->Enabled());
  hero->object->SetActive(false);
  EXPECT_TRUE(camera->Enabled());
  rig->object->DestroyNow();
  hero->object->SetActive(true);
}

TEST_F(ObjectsTest, TimersOfALifeRunOn) {
  auto pattern = Object::NewPattern("spark");
  auto rule = pattern->Add<MDestroyer>();
  // The rule is changed on the pattern before copying, so a copy starts with the type asked for
  // and 2 s.
  auto made = [&](MDestroyer::DestroyType type) {
    rule->type = type;
    rule->value = 2;
    return Object::Copy(pattern);
  };
  // Switching off doesn't cancel a running timer. The object is enabled at 0 s and 1 s, so it goes
  // off at 2 s and, though enabled again at 2.1 s, once more at 3 s.
  auto shown = made(MDestroyer::ON_ENABLE_TIME_DISABLE);
  Frames(1);
  shown->SetActive(false);
  shown->SetActive(true);
  Frames(1.1f);
  EXPECT_FALSE(shown->Active()) << "2 s after the first time";
  shown->SetActive(true);
  Frames(1);
  EXPECT_FALSE(shown->Active()) << "and after the second";

  auto timed = made(MDestroyer::TIME_DESTROY), hidden = made(MDestroyer::ON_DISABLE);
  EXPECT_TRUE(made(MDestroyer::DONT_DESTROY)->survives);
  Frames(1);
  hidden->SetActive(false);
  App::Step();
  EXPECT_TRUE(timed);
  EXPECT_FALSE(hidden);
  Frames(1.1f);
  EXPECT_FALSE(timed);
}
