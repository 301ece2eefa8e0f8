/*
 * Taps and drags on a small three-dimensional world, and checks who is meant and where. A camera
 * looks straight down from height 10; Do feeds touches in canvas places and runs a frame,
 * listeners add who was tapped and the rounded point to said, and TapAt takes that text out again.
 * Several tests depend on how many frames lie between two taps, since a quick one is judged by
 * what came before it.
 */
#include <cmath>

#include "engine/movement/physics.h"
#include "engine/picture/draw.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

// A camera over flat ground, with a monster in the middle and a map that takes what hits nothing else.
class WorldTest : public ScreenTest {
 protected:
  WorldTest() {
    auto eye = Object::New("eye");
    eye->SetPos({0, 10, 0});
    eye->SetTurn(FromAngles({90, 0, 0}));
    map = Object::New("map");
    auto touches = map->Add<Touches>();
    touches->camera = eye->Add<Camera>();
    touches->everywhere = true;
    map->Add<Tap>()->onTap.Add([this](Vec3 point) { Say("map", point); });
    pinch = map->Add<Pinch>();
    ground = Object::New("ground", map);
    auto soil = ground->Add<Collider>();
    // Puts the upper side of the soil at y = 0, so taps on the ground report a height of 0.
    soil->center = {0, -.5f, 0};
    soil->size = {50, 1, 50};
    monster = Object::New("monster");
    // The monster reaches from -1 to 1, so a tap from above meets it at height 1.
    monster->Add<Collider>()->size = Vec3(2);
    monster->Add<Tap>()->onTap.Add([this](Vec3 point) { Say("monster", point); });
    Frame();
  }
  ~WorldTest() override {
    // The screen is left to the base class, whose destructor still uses it.
    for (auto root : List<Ref<Object>>(Object::Roots()))
      if (root != screen->object) root->DestroyNow();
  }
  void Say(const char* who, Vec3 point) {
    said += std::string(who) + " " + std::to_string(std::lround(point.x)) + "," + std::to_string(std::lround(point.y)) +
            "," + std::to_string(std::lround(point.z)) + " ";
  }
  std::string TapAt(Vec2 at) {
    // Down and up come within one frame, and the exchange empties said for the next tap.
    Do({{Touch::Down, 1, at}, {Touch::Up, 1, at}});
    return std::exchange(said, "");
  }
  Ref<Object> map, ground, monster;
  Ref<Pinch> pinch;
  std::string said;
};

TEST_F(WorldTest, TheNearestTappedThingWins) {
  // From height 10, half the view is 10 * tan 30 degrees = 5.77, so one unit of ground is about
  // 115.5 on the canvas.
  const float unit = 667 / (10 * std::tan(glm::radians(30.f)));  // of the ground, on the canvas
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
  EXPECT_EQ(TapAt({-2 * unit, 3 * unit}), "map -2,0,3 ");
  auto wall = Object::New("wall");
  wall->SetPos({0, 4, 0});
  wall->Add<Collider>();
  EXPECT_EQ(TapAt({0, 0}), "map 0,5,0 ") << "what is solid hides what lies behind it";
  wall->Get<Collider>()->passes = true;
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
  wall->Get<Collider>()->passes = false;
  wall->Add<Tap>()->Enable(false);
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ") << "who takes no taps is in nobody's way";

  auto plate = Object::New("plate");
  plate->Add<Canvas>()->world = true;
  plate->Add<Rect>()->size = {1, 1};
  plate->SetPos({0, 6, 0});
  plate->Add<Tap>()->onTap.Add([this](Vec3 point) { Say("plate", point); });
  Frame();
  EXPECT_EQ(TapAt({0, 0}), "plate 0,6,0 ");

  auto button = Node("button", screen);
  button->hits = true;
  Frame();
  EXPECT_EQ(TapAt({0, 0}), "") << "screens are asked first";
}

TEST_F(WorldTest, ASignMeansTheThingThatItHangsOver) {
  auto sign = Node("sign", screen);
  sign->pos = {200, 300};
  sign->object->Add<SignOf>()->thing = monster;
  Frame();
  // Tapped through its sign, the monster reports its own place, not the point 0,1,0 on its upper
  // side.
  EXPECT_EQ(TapAt({200, 300}), "monster 0,0,0 ");
  int steps = 0;
  pinch->onChange.Add([&](const Pinch::Step&) { ++steps; });
  Do({{Touch::Down, 1, {200, 300}}});
  for (const float x : {220, 240, 260}) Do({{Touch::Move, 1, {x, 300}}});
  Do({{Touch::Up, 1, {260, 300}}});
  EXPECT_GT(steps, 0) << "a drag that begins there leads through the world";
  EXPECT_EQ(said, "");
  monster->Get<Tap>()->Enable(false);
  EXPECT_TRUE(TapAt({200, 300}).starts_with("map ")) << "whoever takes no taps is in nobody's way";
}

TEST_F(WorldTest, AQuickSecondTapMeansNothingThatTheFirstHasOpenedOrClosed) {
  monster->Get<Tap>()->onTap.Add([this](Vec3) {
    auto window = Node("window", screen, {300, 300});
    window->hits = true;
    window->object->Add<Button>()->onClick.Add([this, window] {
      said += "window ";
      window->object->DestroyNow();
    });
  });
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
  Frame();
  // The window is a few frames old, so neither it nor the monster behind it takes this tap; after
  // 20 more frames, a third of a second, the window does.
  EXPECT_EQ(TapAt({0, 0}), "");
  for (int i = 0; i < 20; ++i) Frame();
  EXPECT_EQ(TapAt({0, 0}), "window ") << "it has been seen";
  Frame();
  EXPECT_EQ(TapAt({0, 0}), "");
  for (int i = 0; i < 20; ++i) Frame();
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
}

TEST_F(WorldTest, AQuickSecondTapMeansTheSameThingThoughTheViewGlides) {
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
  // The middle of the view now shows the ground at 4,0,0, yet quick taps close to the first still
  // go to the monster, with the point beneath them.
  map->Get<Touches>()->camera->object->SetPos({4, 10, 0});
  for (int taps = 2; taps <= 4; ++taps) EXPECT_EQ(TapAt({5, 5}), "monster 4,0,0 ") << taps;
  for (int i = 0; i < 20; ++i) Frame();
  EXPECT_EQ(TapAt({0, 0}), "map 4,0,0 ") << "it isn't quick any more";
}

TEST_F(WorldTest, WhoTapsAlongTheGroundGoesOnThoughAThingPassesBeneathTheThumb) {
  const Ref<Object> eye = map->Get<Touches>()->camera->object;
  std::string way;
  // The middle lies over the monster, which spans -1 to 1, only at x = 0. This run began on the
  // map, so after that one hit the taps go back to it, whereas the run in the test above began on
  // the monster and stayed there.
  for (const float x : {-4.f, -2.f, 0.f, 2.f, 4.f}) {
    eye->SetPos({x, 10, 0});
    way += TapAt({0, 0});
    Frame();
  }
  EXPECT_EQ(way, "map -4,0,0 map -2,0,0 monster 0,1,0 map 2,0,0 map 4,0,0 ");
  for (int i = 0; i < 20; ++i) Frame();
  eye->SetPos({0, 10, 0});
  EXPECT_EQ(TapAt({0, 0}), "monster 0,1,0 ");
  eye->SetPos({4, 10, 0});
  // 60 and more from the first tap is too far to stay with the monster; 5,5 in the test above was
  // near enough.
  for (const float x : {60, 70, 75})
    EXPECT_TRUE(TapAt({x, 0}).starts_with("map ")) << "who taps beside a foe leaves it";
}

TEST_F(WorldTest, ADragIsNeverATap) {
  M::List<Pinch::Step> steps;
  int starts = 0, ends = 0;
  pinch->onStart.Add([&](const Pinch::Step&) { ++starts; });
  pinch->onChange.Add([&](const Pinch::Step& step) { steps.push_back(step); });
  pinch->onEnd.Add([&](const Pinch::Step&) { ++ends; });
  Do({{Touch::Down, 1, {0, 0}}});
  // 10 is still within a tap; 20 starts the drag, and the move after that is the first change,
  // 5,5.
  Do({{Touch::Move, 1, {10, 0}}});
  EXPECT_EQ(starts, 0);
  Do({{Touch::Move, 1, {20, 0}}});
  Do({{Touch::Move, 1, {25, 5}}});
  ASSERT_EQ(steps.size(), 1u);
  EXPECT_EQ(steps[0].move, Vec2(5, 5));

  Do({{Touch::Down, 2, {125, 5}}});
  // The middle between the fingers goes from 75,5 to 25,105, which is the move of -50,100; their
  // distance grows from 100 to 200.
  Do({{Touch::Move, 2, {25, 205}}});  // twice as far away, a quarter turn to the left
  ASSERT_FALSE(steps.empty());
  EXPECT_EQ(steps.back().count, 2);
  EXPECT_NEAR(steps.back().scale, 2, .001f);
  EXPECT_NEAR(steps.back().twist, 90, .001f);
  EXPECT_EQ(steps.back().move, Vec2(-50, 100));
  Do({{Touch::Up, 1, {25, 5}}});
  // One finger is still down, so the drag goes on until that one leaves too.
  EXPECT_EQ(ends, 0);
  Do({{Touch::Cancel, 2, {25, 205}}});
  EXPECT_EQ(starts, 1);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(said, "");

  Wheel(2, {0, 0});
  EXPECT_EQ(steps.back().count, 2) << "the mouse's wheel is two fingers";
  // Two notches at 1.1 each make 1.1 * 1.1.
  EXPECT_NEAR(steps.back().scale, 1.21f, .001f);
}

TEST_F(WorldTest, AThumbThatCameTooEarlyDrags) {
  int steps = 0, ends = 0;
  pinch->onChange.Add([&](const Pinch::Step&) { ++steps; });
  pinch->onEnd.Add([&](const Pinch::Step&) { ++ends; });
  // The first round ends by lifting the thumb, the second by LetGoOfAll; both must end the drag
  // exactly once.
  for (int time = 0; time < 2; ++time) {
    auto dim = Node("dim", screen, {2000, 2000});
    dim->hits = true;
    Frame();
    Do({{Touch::Down, 1, {0, 0}}});
    Do({{Touch::Move, 1, {40, 0}}});
    Do({{Touch::Move, 1, {60, 0}}});
    EXPECT_EQ(steps, 0) << "something covers the world";
    // With the cover gone, the same finger, never lifted, begins to drag the world.
    dim->object->DestroyNow();
    Frame();
    Do({{Touch::Move, 1, {80, 0}}});
    Do({{Touch::Move, 1, {90, 0}}});
    EXPECT_GT(std::exchange(steps, 0), 0);
    if (time == 0) {
      Do({{Touch::Up, 1, {90, 0}}});
    } else {
      LetGoOfAll();  // the phone is locked, and the thumb leaves it unseen
      Do({{Touch::Move, 1, {99, 0}}});
      EXPECT_EQ(steps, 0);
    }
    EXPECT_EQ(std::exchange(ends, 0), 1);
  }
  auto dim = Node("dim", screen, {2000, 2000});
  dim->hits = true;
  Frame();
  Do({{Touch::Down, 1, {0, 0}}});
  dim->object->DestroyNow();
  Frame();
  Do({{Touch::Up, 1, {0, 0}}});
  EXPECT_EQ(said, "") << "a tap on what has gone is none";
}

}
}
