// Whole screens as pictures. PICTURES=<folder> keeps them, to be looked at.
#include <gtest/gtest.h>

#include <fstream>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/picture/effects.h"
#include "engine/picture/figure.h"
#include "engine/ui/draw.h"

using namespace M;

namespace {

struct Screens : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.02f});
    Resources::Overlay("tests/engine/look/screens");
  }
  void TearDown() override { App::End(); }
  static std::string Take(const std::string& name) {
    for (int i = 0; i < 8; ++i) App::Step();
    std::string picture = PictureOfFrame();
    if (auto folder = App::Setting("PICTURES"))
      std::ofstream(*folder + "/" + name + ".png", std::ios::binary) << picture;
    return picture;
  }
};

Ref<Camera> Film(Vec3 target, float distance) {  // as the game's camera looks
  auto camera = Object::New("camera")->Add<Camera>();
  camera->fov = 12, camera->farthest = 500, camera->background = Color::Named("deep");
  camera->object->SetTurn(FromAngles({35, 0, 0}));
  camera->object->SetPos(target - camera->object->Forward() * distance);
  return camera;
}
Ref<Figure> Stand(const char* model, Vec3 at) {
  auto figure = Object::New(model)->Add<Figure>();
  figure->model = {model}, figure->object->SetPos(at);
  return figure;
}

}

TEST_F(Screens, Kit) {
  Object::Copy(Resources::Template("Kit"));
  EXPECT_FALSE(Take("kit").empty());
}

TEST_F(Screens, WordsAndFigures) {
  auto screen = Object::Copy(Resources::Template("Words"));
  for (auto [name, model] : {std::pair("hero", "hero"), {"pet", "pet"}, {"foe", "mossback"}})
    for (auto& rect : screen->Below<Rect>())
      if (auto spot = rect->object->Child(name)) {
        auto figure = Object::New("figure", rect->object);
        figure->SetScale(spot->Scale());
        if (std::string_view(name) == "pet") {
          auto glow = Object::New("glow", rect->object);
          glow->SetScale(Vec3(60)), glow->SetPos(rect->object->Pos() + Vec3(0, 120, 0));
          auto effect = glow->Add<Particles>();
          effect->effect = "LEVEL_UP", effect->Play();
        }
        figure->Add<Figure>()->model = {model};
      }
  EXPECT_FALSE(Take("words").empty());
}

TEST_F(Screens, IslandWithPlatesAndAPreview) {
  Film({0, 1.4f, 0}, 110);
  Object::New("stage")->Add<Stage>()->stage = "island";
  Stand("hero", {0, 0, 0})->own = true;
  Stand("pet", {-3.3f, 0, -2});
  Object::Copy(Resources::Template("Plate"));

  auto shown = Stand("wickling", {500, 0, 0});
  auto preview = Film(Vec3(500, 1.8f, 0), 30);
  preview->only = shown->object, preview->background = Color::Named("linen/0");
  preview->target = Picture::New(240, 240);
  auto screen = Object::New("screen")->Add<Canvas>()->object;
  screen->Add<Rect>();
  auto image = Object::New("image", screen)->Add<Image>();
  image->picture = preview->target;
  auto rect = image->object->Add<Rect>();
  rect->size = {240, 240}, rect->pos = {-200, -400};
  Take("plates");
  auto pixels = preview->target->Read();
  EXPECT_EQ(pixels[0].a, 0) << "nothing in the corner";
  EXPECT_EQ(pixels[120 * 240 + 120].a, 1) << "somebody in the middle";
}

TEST_F(Screens, HalfDissolvedInTheLampsLight) {
  Film({0, 1.8f, 0}, 50);
  auto hero = Stand("hero", {1.6f, 0, 0});
  Stand("hero", {-1.6f, 0, 0});
  Take("whole");
  for (auto& material : hero->Own()) {
    material->Switch(Id("_ENABLEFULLGLOWDISSOLVE_ON"), true);
    material->Set(Id("_FullGlowDissolveFade"), 0.5f);
  }
  auto all = [](const char* name, Vec4 value) { Material::SetForAll(Id(name), {&value, 1}); };
  all("VERTEXTLIGHT_COUNT", Vec4(1)), all("VERTEXTLIGHT_POSITION", {-3, 2, -2, 5}),
      all("VERTEXTLIGHT_COLOR", {0, 1, 1, 1});
  Take("dissolving");
  all("VERTEXTLIGHT_COUNT", Vec4(0));
}

TEST_F(Screens, DISABLED_Times) {
  Object::Copy(Resources::Template("Kit"));
  for (int i = 0; i < 5; ++i) {
    using Clock = std::chrono::steady_clock;
    auto since = [](Clock::time_point start) {
      return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
    };
    auto start = Clock::now();
    App::Step();
    double stepped = since(start);
    PictureOfFrame();
    std::printf("step %.1f ms, picture %.1f ms\n", stepped, since(start) - stepped);
  }
}
