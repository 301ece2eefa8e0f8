/*
 * Checks how a character walks its path, which way it looks while walking or acting, and how the
 * registry of simulated characters finds and steps them. In the first half one character and its
 * AIUser share a CharacterData, and each call of Step runs one simulation step under a clock that
 * stands still unless a test moves it. In the second half the registry is static state, so it is
 * set up and disposed around each test. It doesn't keep its characters alive, so the tests hold
 * the owning pointers.
 */
#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "engine/app/object.h"
#include "game/character/simulation/ai.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/stats/effect_value_control.h"
#include "lib/core/time_control.h"

using testing::ElementsAre;

namespace {

// In milliseconds: below, a delay of 1000 at speed 3 makes 3 units of way.
constexpr int64_t noon = 1'767'268'800'000;

Ptr<CharacterData> Monster(const std::string& id, Vec3 at) {
  auto monster = Make<CharacterData>(SIMULATE_TYPE::MONSTER);
  monster->Init(id, Object::New(id));
  monster->trans->SetPos(at);
  monster->layer = CollisionLayer::MONSTER;
  return monster;
}

struct Walker : testing::Test {
  Ptr<CharacterData> data = Monster("w", {0, 0, 0});
  Ptr<AIUser> ai = Make<AIUser>();
  void SetUp() override {
    TimeControl::SetTimestamp(noon);
    data->flipTrans = Object::New("body");
    data->ai = ai;
    ai->SetData(*data);
    Speed(5);
  }
  void Speed(float move) { EffectValueControl::SetAppliedEffectValue(*data->effectValueSetData, "MOVE", move); }
  Vec3 Step() {
    ai->Simulate();
    return data->trans->Pos();
  }
  float Facing() { return data->flipTrans->Scale().x; }
};

void ExpectNear(Vec3 is, Vec3 wanted) {
  EXPECT_LT(glm::distance(is, wanted), 1e-4f) << is.x << " " << is.y << " " << is.z;
}

}

TEST_F(Walker, KeepsThePaceOverSeveralPoints) {
  // At speed 5 a step covers 0.1. Here 0.05 goes to the first point, 0.02 to the second, whose
  // height of 2 doesn't count, and the last 0.03 towards the third, which ends at z 0.05 with one
  // point left.
  data->SetPath({{0.05f, 0, 0}, {0.05f, 2, 0.02f}, {0.05f, 0, 1}});
  ExpectNear(Step(), {0.05f, 0, 0.05f});
  EXPECT_EQ(data->paths.size(), 1u);
  data->SetPath({{-1, 0, 0.05f}});
  ExpectNear(Step(), {-0.05f, 0, 0.05f});
  EXPECT_EQ(Facing(), -1);
  data->SetPath({{data->trans->Pos().x, 0, 9}});
  Step();
  EXPECT_EQ(Facing(), 1) << "straight up looks right";
  Speed(0);
  const Vec3 here = data->trans->Pos();
  ExpectNear(Step(), here);
}

TEST_F(Walker, FacesItsTargetWhileItActs) {
  auto foe = Monster("foe", {-3, 0, 0});
  data->target = foe->GetHandle();
  data->actionTime = noon + 1000;
  // The path leads right and the foe stands left, so the -1 can come only from the target.
  data->SetPath({{9, 0, 0}});
  ExpectNear(Step(), {0, 0, 0});
  EXPECT_EQ(Facing(), -1);
  foe = nullptr;  // gone before the next step
  Step();
  // The action is over at its very end time, and the path set before is still there to walk.
  TimeControl::SetTimestamp(noon + 1000);
  EXPECT_GT(Step().x, 0);
}

TEST_F(Walker, LooksByAngle) {
  // Once whole turns are taken off, the angles between 0 and 180 look right and both borders look
  // left: -270 and 450 count as 90.
  for (auto [angle, facing] : std::initializer_list<std::pair<float, float>>{
           {0, -1}, {90, 1}, {179, 1}, {180, -1}, {270, -1}, {-270, 1}, {450, 1}}) {
    ai->LookAt(angle);
    EXPECT_EQ(Facing(), facing) << angle;
  }
}

TEST_F(Walker, CatchesUpWithAPathThatCameLate) {
  Speed(3);
  const List<Vec3> path{{4, 0, 0}, {4, 0, 4}};
  struct Case {
    int64_t late;
    Vec3 there;
  };
  // The way is speed times delay: 2000 ms make 6 units, 4 to the corner and 2 beyond it, and 10
  // seconds end at the last point. The 0.15 units of 50 ms aren't made up for.
  for (auto& [late, there] :
       std::initializer_list<Case>{{50, {0, 0, 0}}, {1000, {3, 0, 0}}, {2000, {4, 0, 2}}, {10'000, {4, 0, 4}}}) {
    data->trans->SetPos(Vec3(0));
    ai->SetPathSync({0, 0}, noon - late, path);
    ExpectNear(data->trans->Pos(), there);
    EXPECT_EQ(data->paths.size(), 2u) << "walked on by way of the first";
  }
  data->trans->SetPos({7, 0, 7});
  // From the origin the same path and delay led to (4, 0, 2), but a character that stands
  // elsewhere isn't moved.
  ai->SetPathSync({0}, noon - 2000, path);
  ExpectNear(data->trans->Pos(), {7, 0, 7});
}

// ---------------------------------------------------------------- who is there

namespace {

struct Registry : testing::Test {
  void SetUp() override { SimulateControl::Init(); }
  void TearDown() override { SimulateControl::Dispose(); }
  static std::string Nearest(Vec3 from, float radius, const char* layer = CollisionLayer::MONSTER) {
    const auto found = SimulateControl::GetNearestSimulateData(from, radius, layer).lock();
    return found ? found->ID() : "";
  }
};

}

TEST_F(Registry, FindsTheNearestThatLives) {
  // The dead one is nearest to the origin and must be passed over.
  auto first = Monster("first", {2, 10, 0}), second = Monster("second", {-2, 0, 0}), dead = Monster("dead", {1, 0, 0});
  for (auto& one : {first, second, dead}) SimulateControl::AddSimulateData(one->id, one);
  dead->mstate.SetState(SIMULATE_STATE::DEAD);
  EXPECT_EQ(Nearest({0, 0, 0}, 2), "first") << "height doesn't count, the first of equals wins";
  EXPECT_EQ(Nearest({0, 0, 0}, 1.999f), "");
  EXPECT_EQ(Nearest({-1, 0, 0}, 9), "second");
  EXPECT_EQ(Nearest({0, 0, 0}, 9, "nowhere"), "");
  first = nullptr;
  EXPECT_EQ(Nearest({0, 0, 0}, 2), "second") << "its owner has let it go";
}

TEST_F(Registry, FollowsLayers) {
  auto one = Monster("one", {0, 0, 0});
  int steps = 0;
  one->Simulated = [&] { ++steps; };
  SimulateControl::AddSimulateData("one", one);
  SimulateControl::ResetSimulateData("one", *one, "B");
  EXPECT_EQ(Nearest({0, 0, 0}, 1), "");
  one->layer = "C";  // by a new record
  SimulateControl::AddSimulateData("one", one);
  // Joined, the two answers would read oneone for a character left in both layers.
  EXPECT_EQ(Nearest({0, 0, 0}, 1, "B") + Nearest({0, 0, 0}, 1, "C"), "one");
  SimulateControl::UpdateSimulateData();
  EXPECT_EQ(steps, 1);
  // The registry isn't told of D, so removal has to go by the layer it noted itself.
  one->layer = "D";
  auto other = Monster("one", {0, 0, 0});
  SimulateControl::RemoveSimulateData("one", other);
  EXPECT_TRUE(SimulateControl::simulateDataDic.Has("one")) << "somebody else's id";
  SimulateControl::RemoveSimulateData("one", one);
  SimulateControl::UpdateSimulateData();
  EXPECT_EQ(steps, 1) << "gone from the layer under which it was found";
}

TEST_F(Registry, ABrokenStepCostsOnlyItself) {
  auto broken = Monster("broken", {0, 0, 0}), sound = Monster("sound", {0, 0, 0});
  int steps = 0;
  broken->Simulated = [] { throw Error("no connection"); };
  sound->Simulated = [&] { ++steps; };
  for (auto& one : {broken, sound}) SimulateControl::AddSimulateData(one->id, one);
  LogTo([](auto, auto) {});
  SimulateControl::UpdateSimulateData();
  LogTo({});
  EXPECT_EQ(steps, 1);
  SimulateControl::ClearSimulateDataWithoutMe("sound");
  EXPECT_THAT(SimulateControl::simulateDataDic.Keys(), ElementsAre("sound"));
}
