/*
 * Casts rays at colliders and steps bodies by hand, without a running app. The fixture lays a wide
 * floor in the Terrain layer and gives the tests one thing with a collider; Down looks from above
 * at a place and tells what lies on top. Rays follow a moved object at once, while falling and the
 * enter and leave calls of areas happen only in StepBodies.
 */
#include "engine/movement/physics.h"

#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"

using namespace M;

namespace {

struct PhysicsTest : testing::Test {
  Ref<Object> ground = Object::New("ground"), thing = Object::New("thing");
  Ref<Collider> collider;
  PhysicsTest() {
    ground->layer = LayerNamed("Terrain");
    auto floor = ground->Add<Collider>();
    // Half a unit down with a height of 1 puts the floor's surface at exactly 0.
    floor->center = {0, -0.5f, 0};
    floor->size = {200, 1, 200};
    collider = thing->Add<Collider>();
  }
  ~PhysicsTest() override {
    ground->DestroyNow();
    thing->DestroyNow();
  }
  static Hit Down(float x, float z, uint32_t layers = ~0u, bool passing = false) {
    // The direction has length 2 on purpose: a top at 1.5 must be reported 48.5 away, in units of
    // the world and not of the direction.
    return Physics::Cast({{x, 50, z}, {0, -2, 0}}, 1000, layers, passing);
  }
};

}

TEST_F(PhysicsTest, ARaySeesEverythingWhereItStandsNow) {
  thing->SetPos({3, 1, 0});
  EXPECT_EQ(Down(3, 0).object, thing);
  EXPECT_NEAR(Down(3, 0).distance, 48.5f, 1e-3f);
  thing->SetPos({5, 1, 0});
  EXPECT_EQ(Down(3, 0).object, ground);
  EXPECT_NEAR(Down(3, 0).point.y, 0, 1e-3f);
  EXPECT_EQ(Down(5, 0).object, thing);
  EXPECT_EQ(Down(5, 0, 1u << ground->layer).object, ground);
  thing->SetActive(false);
  EXPECT_EQ(Down(5, 0).object, ground);
  thing->SetActive(true);
  collider->passes = true;
  EXPECT_EQ(Down(5, 0).object, ground);
  EXPECT_EQ(Down(5, 0, ~0u, true).object, thing);
  // Ten units from a height of 50 end far above everything.
  EXPECT_FALSE(Physics::Cast({{5, 50, 0}, {0, -1, 0}}, 10));
  EXPECT_FALSE(Physics::Cast({{5, 50, 0}, {0, 1, 0}}));
}

TEST_F(PhysicsTest, EveryFormIsHitWhereItIsSeen) {
  thing->SetPos({10, 0, 4});
  thing->SetScale({-2, 2, 2});  // mirrored and twice as large
  struct Case {
    Collider::Form form;
    float top, edge;  // above its middle; where it still is at the side
  };
  collider->center = {1, 2, 0};
  collider->size = {2, 4, 2};
  // The centre lands at x = 10 - 2 * 1 = 8 and y = 2 * 2 = 4. Cube and capsule reach 2 to the
  // side, so 1.9 hits and 2.1 misses. The ball takes its radius from the longest side, 4 * 2 / 2 =
  // 4, so 3.9 hits and 4.1 misses.
  for (const Case& one : {Case{Collider::Cube, 8, 1.9f}, {Collider::Capsule, 8, 1.9f}, {Collider::Ball, 8, 3.9f}}) {
    collider->form = one.form;
    const Hit hit = Down(8, 4);  // the middle lies on the other side
    ASSERT_EQ(hit.object, thing) << one.form;
    EXPECT_NEAR(hit.point.y, one.top, 0.02f) << one.form;
    EXPECT_EQ(Down(8 - one.edge, 4).object, thing) << one.form;
    EXPECT_EQ(Down(8 - one.edge - 0.2f, 4).object, ground) << one.form;
  }
  collider->form = Collider::Shape;
  collider->center = {0, 0, 0};
  collider->size = {1, 1, 1};
  // In the world the corners are (10, 4), (4, 4) and (10, 10). (9, 5) is (0.5, 0.5) in the outline
  // and inside; (11, 5) is (-0.5, 0.5) and outside.
  collider->outline = {{0, 0}, {3, 0}, {0, 3}};
  EXPECT_EQ(Down(9, 5).object, thing);
  EXPECT_EQ(Down(11, 5).object, ground);
  const Box bounds = collider->Bounds();
  EXPECT_NEAR(bounds.min.x, 4, 1e-4f);
  EXPECT_NEAR(bounds.max.z, 10, 1e-4f);
}

TEST_F(PhysicsTest, ABodyFallsRestsIsTakenOverAndThrownAgain) {
  auto other = Object::New("in the way");
  other->Add<Collider>()->size = {20, 1, 20};
  other->SetPos({0, 3, 0});
  collider->size = {0.6f, 0.6f, 0.6f};
  thing->SetPos({0, 6, 0});
  auto body = thing->Add<Body>();
  auto seconds = [](float time) {
    for (int i = 0; i < std::lround(time / Time::step); ++i) StepBodies();
  };
  seconds(0.5f);
  EXPECT_NEAR(thing->Pos().y, 6 - 0.5f * 9.81f * 0.25f, 0.15f);
  seconds(4);
  // Half its height of 0.6 above the floor; the slab at 3 would have held it at 3.8.
  EXPECT_NEAR(thing->Pos().y, 0.3f, 0.05f) << "on the ground, through everything else";
  body->byCode = true;
  thing->SetPos({4, 5, 0});
  seconds(1);
  EXPECT_EQ(thing->Pos(), Vec3(4, 5, 0));
  body->byCode = false;
  // After 0.3 seconds this makes about x = 4 + 0.6 and y = 5 + 1.5 - 0.44, well past both limits.
  body->Push({2, 5, 0});
  seconds(0.3f);
  EXPECT_GT(thing->Pos().y, 5.5f);
  EXPECT_GT(thing->Pos().x, 4.4f);
  other->DestroyNow();
}

TEST_F(PhysicsTest, AnAreaTellsWhoEntersAndLeaves) {
  std::string told;
  auto area = Object::New("area")->Add<Collider>();
  area->passes = true;
  area->size = {6, 2, 6};
  area->outline = {{-3, -3}, {-3, 3}, {3, -3}};
  area->onEnter.Add([&](Ref<Collider> who) { told += "+" + who->object->name; });
  // The one who left may have been destroyed meanwhile, so the reference has to be tested before
  // its name is read.
  area->onLeave.Add([&](Ref<Collider> who) { told += who ? "-" + who->object->name : "-gone"; });
  auto walker = Object::New("walker");
  walker->Add<Collider>();
  auto at = [&](Vec3 place) {
    walker->SetPos(place);
    StepBodies();
    // Hands out what was told and empties it, so each place answers only for its own step.
    return std::exchange(told, {});
  };
  EXPECT_EQ(at({0, 0, 0}), "") << "scenery doesn't enter";
  walker->Add<Body>()->byCode = true;
  for (auto form : {Collider::Cube, Collider::Ball, Collider::Capsule, Collider::Shape}) {
    area->form = form;
    EXPECT_EQ(at({-1, 0, -1}), "+walker") << form;
    EXPECT_EQ(at({-1.5f, 0, -1}), "") << form;
    // The corner (2.9, 2.9) is inside the cube, but 4.1 from the middle, beyond the round forms'
    // 3, and across the outline's slanted side. Only the cube therefore still has someone to lose
    // at the next place.
    EXPECT_EQ(at({2.9f, 0, 2.9f}), form == Collider::Cube ? "" : "-walker") << form;
    EXPECT_EQ(at({9, 0, 0}), form == Collider::Cube ? "-walker" : "") << form;
  }
  at({-1, 0, -1});
  walker->DestroyNow();
  StepBodies();
  EXPECT_EQ(told, "-gone");
}
