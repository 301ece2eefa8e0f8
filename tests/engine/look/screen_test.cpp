// Whole screens as pictures. PICTURES=<folder> keeps them, to be looked at.
#include <gtest/gtest.h>

#include <fstream>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/frame.h"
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
    App::Step(), App::Step();
    std::string picture = PictureOfFrame();
    if (auto folder = App::Setting("PICTURES"))
      std::ofstream(*folder + "/" + name + ".png", std::ios::binary) << picture;
    return picture;
  }
};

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
        figure->Add<Figure>()->model = {model};
      }
  EXPECT_FALSE(Take("words").empty());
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
