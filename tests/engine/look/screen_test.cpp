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
