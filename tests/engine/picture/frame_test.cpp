/*
 * Renders whole frames without a window and compares single pixels of the resulting PNGs. Each
 * test starts and ends the App, places a camera with Film, puts figures before it and reads
 * colours with At at a share of the picture's width and height. Most checks take one picture as a
 * reference, change one thing and measure with Far how much the colour moved, so they depend on
 * both pictures showing the same pose.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/gpu.h"
#include "engine/picture/models/figure.h"

using namespace M;

namespace {

struct Pictures : testing::Test {
  void SetUp() override { App::Begin({.width = 375, .height = 667, .window = false, .frame = 0.02f}); }
  void TearDown() override { App::End(); }
  Ref<Camera> Film(Vec3 target) {  // as the game's camera stands
    auto camera = Object::New("camera")->Add<Camera>();
    camera->fov = 12;
    camera->farthest = 500;
    camera->background = Color::Named("deep");
    camera->object->SetTurn(FromAngles({35, 0, 0}));
    // Steps back 110 along the view, so the target lies in the middle of the picture at that
    // depth.
    camera->object->SetPos(target - camera->object->Forward() * 110.0f);
    return camera;
  }
  static Color At(const std::string& png, Vec2 share) {
    int width = 0, height = 0;
    auto rgba = ReadPng(png, width, height);
    // Four bytes a pixel, row after row: the middle of 375 by 667 is column 187 of row 333, so
    // byte (333 * 375 + 187) * 4 = 500248. Both shares must stay below 1, or the index leaves the
    // row or the picture.
    size_t i = (size_t(share.y * height) * width + size_t(share.x * width)) * 4;
    return {rgba[i] / 255.0f, rgba[i + 1] / 255.0f, rgba[i + 2] / 255.0f, 1};
  }
  // Adds up the differences of red, green and blue, from 0 for equal to 3 for black against white;
  // alpha doesn't count.
  static float Far(Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b); }
};

}

TEST_F(Pictures, TheHeroStandsOnTheIsland) {
  Film({0, 1.4f, 0});
  auto stage = Object::New("stage")->Add<Stage>();
  stage->stage = "island";
  auto hero = Object::New("hero")->Add<Figure>();
  hero->model = {"hero"};
  App::Step();
  std::string with = PictureOfFrame();
  // Keeps the picture for a human eye if the setting names a folder.
  if (auto folder = App::Setting("PICTURES")) std::ofstream(*folder + "/island.png", std::ios::binary) << with;
  hero->object->DestroyNow();
  std::string without = PictureOfFrame();
  EXPECT_GT(Far(At(with, {0.5f, 0.56f}), At(without, {0.5f, 0.56f})), 0.3f) << "the hero is in the middle";
  EXPECT_LT(Far(At(without, {0.01f, 0.99f}), Color::Named("deep")), 0.3f) << "water around";
  Gpu::Forget();
  EXPECT_EQ(PictureOfFrame(), without) << "the same after the chip was lost";
}

TEST_F(Pictures, ACrownFadesBeforeMyHero) {
  Film({0, 1.4f, 0});
  auto hero = Object::New("hero")->Add<Figure>(), tree = Object::New("tree")->Add<Figure>();
  hero->model = {"hero"};
  tree->model = {"tree"};
  tree->object->SetPos({0, 0, -3});
  App::Step();
  const Vec2 middle(0.5f, 0.5f);
  const Color crown = At(PictureOfFrame(), middle);
  // With the tree hidden the same pixel shows the hero. The two colours are the ends of the scale
  // on which fading is measured below.
  tree->object->SetActive(false);
  const Color body = At(PictureOfFrame(), middle);
  tree->object->SetActive(true);
  ASSERT_GT(Far(crown, body), 0.3f) << "it hides others";
  hero->own = true;
  // The crown must give up more than two thirds of its difference: if crown and body are 0.9
  // apart, less than 0.3 may remain.
  EXPECT_LT(Far(At(PictureOfFrame(), middle), body), Far(crown, body) / 3);
  tree->object->SetPos({0, 0, 2});
  EXPECT_EQ(Far(At(PictureOfFrame(), middle), body), 0) << "he stands before it";
  tree->object->SetPos({5, 0, -3});
  const std::string beside = PictureOfFrame();
  hero->own = false;
  EXPECT_EQ(Far(At(beside, {0.8f, 0.4f}), At(PictureOfFrame(), {0.8f, 0.4f})), 0) << "nor does one beside him fade";

  auto friendly = Object::New("friend")->Add<Figure>();
  friendly->model = {"hero"};
  hero->own = true;
  // The hero moves aside and a friend with the same model stands behind the crown instead, which
  // must not fade until he is sought.
  hero->object->SetPos({-5, 0, 0});
  tree->object->SetPos({0, 0, -3});
  EXPECT_EQ(Far(At(PictureOfFrame(), middle), crown), 0) << "only my hero and foes are looked for";
  friendly->sought = true;
  App::Step();
  const float atOnce = Far(At(PictureOfFrame(), middle), crown);
  // Together with the step before, 13 frames or 0.26 seconds. The first may show less than a third
  // of the final change.
  for (int i = 0; i < 12; ++i) App::Step();
  const float atLast = Far(At(PictureOfFrame(), middle), crown);
  EXPECT_GT(atLast, 0.1f);
  EXPECT_LT(atOnce, atLast / 3) << "it doesn't flash";
}

// He leans back, and so into the house.
TEST_F(Pictures, NoRoofCutsOffAHeadAtTheDoor) {
  Film({0, 1.4f, 0});
  auto hero = Object::New("hero")->Add<Figure>(), house = Object::New("house")->Add<Figure>();
  hero->model = {"hero"};
  house->model = {"house"};
  house->object->SetPos({0, 0, 2.6f});
  App::Step();
  const Vec2 hair(0.5f, 0.43f);
  const Color roof = At(PictureOfFrame(), hair);
  hero->own = true;
  const Color whole = At(PictureOfFrame(), hair);
  EXPECT_GT(Far(whole, roof), 0.3f);
  house->object->SetActive(false);
  // Exactly equal to the picture without a house, so no trace of the roof may be left over the
  // hair.
  EXPECT_EQ(Far(At(PictureOfFrame(), hair), whole), 0);
}

TEST_F(Pictures, PixelsAndPlacesAgree) {
  auto camera = Film({3, 0, 2});
  const auto sees = [&](Vec2 screen) {  // where the hero stands
    const Vec3 corner = camera->object->ToLocal(camera->ToWorld({screen, 110}));
    // The corner's offset from the middle is half the view; times 20, rounded and divided by 10 it
    // is the full size to a tenth.
    return glm::round(Vec2(corner) * 20.0f) / 10.0f;
  };
  struct {
    Vec2 screen, seen;
  } cases[] = {{{500, 667}, {17.3f, 23.1f}}, {{375, 667}, {13, 23.1f}}, {{300, 667}, {13, 28.9f}}};
  for (auto& [screen, seen] : cases) {
    Device::SetResolution(screen);
    for (Vec3 point : {Vec3(3, 0, 2), Vec3(-2, 4, 7)}) {
      Vec3 pixel = camera->ToPixel(point);
      EXPECT_LT(glm::distance(camera->ToWorld(pixel), point), 0.01f);
      Ray ray = camera->RayAt(Vec2(pixel));
      // Drops the point on to the ray; this finds the nearest place only if along has length one.
      EXPECT_LT(glm::distance(ray.from + ray.along * glm::dot(point - ray.from, ray.along), point), 0.01f);
    }
    EXPECT_LT(glm::distance(Vec2(camera->ToPixel({3, 0, 2})), screen / 2.0f), 0.1f);
    EXPECT_EQ(sees(screen), seen) << "taller than the design: only more of the world";
  }
  camera->target = Picture::New(300, 667);
  // Here the height stays and the width shrinks: 23.1 * 300 / 667 = 10.4.
  EXPECT_EQ(sees({300, 667}), Vec2(10.4f, 23.1f)) << "a picture on a page stays as it is";
}
