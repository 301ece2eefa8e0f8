/*
 * Checks scenery that changes with time or with the objects present: sky colours, a blinking lamp,
 * vertex lights sorted by priority, and plants that react to explosions and masses. The components
 * work on their own once added, and after some frames the tests read the result from lights,
 * cameras or material values. Lights, masses and explosions are gathered from the whole scene, so
 * these tests remove or switch off what they made before they end.
 */
#include "lib/core/object_pool.h"
#include "lib/presentation/classes.h"
#include "lib/presentation/scenery/vertex_light_control.h"
#include "lib/presentation/scenery/vertex_manager.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

struct LightTest : Running {
  static void SetUpTestSuite() { RegisterPresentation(); }
  static size_t Count(const char* material, const char* id) {
    return static_cast<size_t>(Material::Named(material)->Get(Id(id)));
  }
};

}

TEST_F(LightTest, TheSkyFollowsTheDay) {
  auto sky = Object::New("sky")->Add<SkyColor>();
  sky->skyCamera = sky->object->Add<Camera>();
  sky->sunLight = Object::New("sun")->Add<Light>();
  sky->skyColorList = {{0, 0, 0, 1}, {1, 0, 0, 1}, {1, 1, 1, 1}};
  sky->sunColorList = {{0, 0, 1, 1}, {0, 1, 1, 1}};
  auto red = [&](float progress) {
    sky->SetDayProgress(progress);
    return sky->skyCamera->background.r;
  };
  // Three colours make two stretches, so 0.25 lies half way through the first and 0.5 at the
  // second colour. The two sun colours make one stretch, which puts green at 0.5 by noon. Progress
  // 1 wraps round to the first colour instead of showing the third.
  EXPECT_NEAR(red(0.25f), 0.5f, 0.001f);
  EXPECT_NEAR(red(0.5f), 1, 0.001f);
  EXPECT_NEAR(sky->sunLight->color.g, 0.5f, 0.001f);
  EXPECT_NEAR(red(1), 0, 0.001f) << "the next day begins";
  sky->skyColorList.clear();
  // An empty colour list has to be borne; the returned value is not looked at.
  red(0.5f);
}

TEST_F(LightTest, LampsFlickerInTheirRhythm) {
  auto blinker = Object::New("lamp")->Add<LightBlinker>();
  blinker->blinkLight = blinker->object->Add<Light>();
  blinker->blinkLight->power = 9;
  blinker->frequncy = 0.1f;
  Frames(0.1f);
  EXPECT_EQ(blinker->blinkLight->power, 9);
  Frames(0.04f);
  EXPECT_LE(blinker->blinkLight->power, 1);
}

TEST_F(LightTest, TheFourFirstLampsShine) {
  VertexLightControl::Init();
  List<Ref<VertexPointLight>> lamps;
  for (int priority : {2, 1, 1, 3, 0}) {
    lamps.push_back(Object::New("lamp")->Add<VertexPointLight>());
    lamps.back()->SetPriority(priority);
  }
  using Sorted = List<Ref<VertexPointLight>>;
  // Lower numbers come first, and equal ones keep the order in which they were made, so lamps[1]
  // stands before lamps[2]. Four places exist, and lamps[3] with priority 3 is left out.
  EXPECT_EQ(VertexLightControl::sortedLightList, (Sorted{lamps[4], lamps[1], lamps[2], lamps[0]}));
  lamps[1]->object->SetActive(false);
  lamps[3]->object->DestroyNow();
  EXPECT_EQ(VertexLightControl::sortedLightList, (Sorted{lamps[4], lamps[2], lamps[0]}));
  App::Step();
  // This new material was never given a count, so what it reads is the value shared by materials,
  // which is brought up to date during App::Step.
  Material any;
  EXPECT_EQ(any.Get(Id("VERTEXTLIGHT_COUNT")), 3);
  for (auto& lamp : lamps)
    if (lamp) lamp->object->DestroyNow();
  App::Step();
  EXPECT_EQ(any.Get(Id("VERTEXTLIGHT_COUNT")), 0);
  VertexLightControl::Dispose();
}

TEST_F(LightTest, PlantsGiveWay) {
  const char *wind = "ObjectMaterialWind", *masses = "ObjectMaterialWindMass";
  auto hero = Object::New("hero")->Add<VertexMass>();
  // Nine are made, but the material is told of 8 at most; the ninth still lives, and all nine are
  // back in the pool at the end.
  for (int i = 0; i < 9; ++i) VertexExplosion::CreateAndAutoDestroy({float(i), 0, 0}, 1, 3);
  Frames(0.1f);
  EXPECT_EQ(Count(wind, "_ExplosionCount"), 8u);
  EXPECT_EQ(Count(masses, "_MassCount"), 1u);
  const auto* strong = Material::Named(wind)->Find(Id("_ExplosionIntensity"));
  EXPECT_GT((*strong)[0].x, 0);
  Frames(1);
  // The explosions have run out by themselves, while a mass counts until its object is switched
  // off.
  hero->object->SetActive(false);
  App::Step();
  EXPECT_EQ(Count(wind, "_ExplosionCount"), 0u);
  EXPECT_EQ(Count(masses, "_MassCount"), 0u);
  EXPECT_EQ(MObjectPool::CountPooled(VertexExplosion::PATH), 9);
  MObjectPool::Reset();
}
