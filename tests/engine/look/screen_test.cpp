// What the world and the screens look like together.
#include "engine/app/app.h"
#include "engine/app/resources.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/particles.h"
#include "engine/ui/draw.h"
#include "tests/kept.h"

namespace M {
namespace {

// Runs the app without a window, with a fixed frame time and a fixed seed, so that moving and
// random things look the same in every run.
struct LookTest : testing::Test {
  void SetUp() override {
    App::Begin({.window = false, .frame = 0.02f});
    Resources::Overlay("tests/engine/look/screens");
    Random::Seed(7);
  }
  void TearDown() override { App::End(); }
  static void ExpectPicture(const std::string& name) {
    // Eight steps of 0.02 make 0.16 seconds, so animations and particles are under way when the
    // picture is taken.
    for (int i = 0; i < 8; ++i) App::Step();
    ExpectAsKept("tests/engine/look/pictures/" + name);
  }
};

// Looks down at 35 degrees. The turn has to be set before the position, which is reckoned back
// from the target along Forward.
Ref<Camera> Film(Vec3 target, float distance) {  // as the game's camera looks
  auto camera = Object::New("camera")->Add<Camera>();
  camera->fov = 12;
  camera->farthest = 500;
  camera->background = Color::Named("deep");
  camera->object->SetTurn(FromAngles({35, 0, 0}));
  camera->object->SetPos(target - camera->object->Forward() * distance);
  return camera;
}
// With a parent, the place is meant relative to it; without one, it is a place in the world.
Ref<Figure> Stand(const char* model, Vec3 at, Ref<Object> parent = {}) {
  auto figure = Object::New(model, parent)->Add<Figure>();
  figure->model = {model};
  if (parent)
    figure->object->SetLocalPos(at);
  else
    figure->object->SetPos(at);
  return figure;
}

TEST_F(LookTest, WordsAndFiguresAmongRectangles) {
  auto screen = Object::Copy(Resources::Template("Words"));
  auto stand = [&](const char* spot, const char* model, float width) {
    for (auto& rect : screen->Below<Rect>())
      if (rect->object->name == spot) Stand(model, {0, 0, 0}, rect->object)->object->SetScale({width, 60, 60});
  };
  stand("left", "hero", 60);
  stand("middle", "pet", 60);
  // The negative width mirrors the figure.
  stand("right", "mossback", -60);
  for (auto& rect : screen->Below<Rect>()) {
    if (rect->object->name != "middle") continue;
    auto petals = Object::New("petals", rect->object);
    petals->SetScale(Vec3(60));
    petals->SetLocalPos({0, 120, 0});
    auto effect = petals->Add<Particles>();
    effect->effect = "LEVEL_UP";
    effect->Play();
  }
  ExpectPicture("words.png");
  Gpu::Forget();
  // No step is made in between, so the same frame must come out of what is rebuilt.
  ExpectAsKept("tests/engine/look/pictures/words.png");  // also when the chip was lost
}

TEST_F(LookTest, TheIslandWithANameAndAPreview) {
  Film({0, 1.4f, 0}, 110);
  Object::New("stage")->Add<Stage>()->stage = "island";
  Stand("hero", {0, 0, 0})->own = true;
  Stand("pet", {-3.3f, 0, -2});
  Object::Copy(Resources::Template("Plate"));

  // Stands 500 units aside, so that the preview's camera has it apart from the island.
  auto shown = Stand("wickling", {500, 0, 0});
  auto preview = Film({500, 1.8f, 0}, 30);
  preview->only = shown->object;
  preview->background = Color::Named("linen/0");
  preview->target = Picture::New(240, 240);
  auto screen = Object::New("screen")->Add<Canvas>()->object;
  screen->Add<Rect>();
  auto image = Object::New("image", screen)->Add<Image>();
  // The interface shows the same picture the preview's camera draws into.
  image->picture = preview->target;
  auto rect = image->object->Add<Rect>();
  rect->size = {240, 240};
  rect->pos = {-200, -400};

  ExpectPicture("island.png");
  const auto pixels = preview->target->Read();
  EXPECT_EQ(pixels[0].a, 0) << "nothing in the corner";
  // Row times width plus column: row 120, column 120 of 240 by 240.
  EXPECT_EQ(pixels[120 * 240 + 120].a, 1) << "somebody in the middle";
}

TEST_F(LookTest, HalfDissolvedInALampsLight) {
  Film({0, 1.8f, 0}, 50);
  Stand("hero", {-1.6f, 0, 0});
  // Only the second hero is changed, so the picture shows a whole one beside the dissolving one.
  for (auto& material : Stand("hero", {1.6f, 0, 0})->Own()) {
    material->Switch(Id("_ENABLEFULLGLOWDISSOLVE_ON"), true);
    material->Set(Id("_FullGlowDissolveFade"), 0.5f);
  }
  // Passes the parameter as a list of one, which is valid only during the call.
  auto setForAll = [](const char* name, Vec4 value) { Material::SetForAll(Id(name), {&value, 1}); };
  setForAll("VERTEXTLIGHT_COUNT", Vec4(1));
  setForAll("VERTEXTLIGHT_POSITION", {-3, 2, -2, 5});
  setForAll("VERTEXTLIGHT_COLOR", {0, 1, 1, 1});
  ExpectPicture("dissolving.png");
  // These values hold for all materials, so the light has to be put out again for later tests.
  setForAll("VERTEXTLIGHT_COUNT", Vec4(0));
}

}
}
