/*
 * Checks the helpers for text, colours, transforms, numbers, random draws, pictures, meshes and
 * waiting. Cases that need objects, frames or drawing run on the Objects fixture, a windowless app
 * whose frame is fixed at 0.1 s, so counting steps is counting time. Its teardown resets the pools
 * before the app ends. What a case changes for the whole program, such as the time scale or the
 * translation function, it puts back itself.
 */
#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "engine/ui/classes.h"
#include "engine/ui/draw.h"
#include "lib/core/object_pool.h"
#include "lib/core/random_control.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number.h"
#include "lib/core/util/picture.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"

namespace M {
namespace {

TEST(TextTest, WritesDurations) {
  // Replaces translation by the first letter of the key. The old function is kept and put back at
  // the end, because other code shares it.
  const auto localize = std::exchange(MUtilTime::Localize, [](const std::string& key) { return key.substr(0, 1); });
  constexpr int64_t second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour;
  struct {
    int64_t duration;
    // One unit, two units or all, from the largest that isn't zero. Units below that one are
    // written even at 0, and parts of a second are cut off: 999 ms are 0S.
    std::string shortest, shorter, whole;
  } rows[] = {
      {day + hour + minute + second, "1D", "1D 1H", "1D 1H 1M 1S"},
      {day - 1, "23H", "23H 59M", "23H 59M 59S"},
      {hour, "1H", "1H 0M", "1H 0M 0S"},
      {61 * second, "1M", "1M 1S", "1M 1S"},
      {999, "0S", "0S", "0S"},
      {-5 * second, "-5S", "-5S", "-5S"},
  };
  for (auto& row : rows) {
    EXPECT_EQ(MUtilTime::ToShortestTimeString(row.duration), row.shortest);
    EXPECT_EQ(MUtilTime::ToShortTimeString(row.duration), row.shorter);
    EXPECT_EQ(MUtilTime::ToTimeString(row.duration), row.whole);
  }
  EXPECT_EQ(MUtilTime::ToShortTimeString(day + hour, "d", "h", "m", "s"), "1d1h");
  EXPECT_EQ(MUtilTime::ToElapseTime(TimeControl::ServerUTCTime() + 5 * second), "0SA") << "by another clock";
  MUtilTime::Localize = localize;
}

TEST(TextTest, CleansNames) {
  struct {
    std::string name;
    // An ASCII letter takes one place and other letters two, and there are twice as many places as
    // the limit. With 3, honeytide is cut to six letters and a꿀b물c to 1 + 2 + 1 + 2.
    int limit;
    // Blanks at the front go in either case; without this flag, runs further on shrink to one
    // blank.
    bool blanks;
    std::string clean;
  } rows[] = {
      {"  a   b  ", 10, false, "a b "},  {"  a   b  ", 10, true, "a   b  "},
      {"honeytide", 3, false, "honeyt"}, {"꿀물결이야", 3, false, "꿀물결"},
      {"a꿀b물c", 3, false, "a꿀b물"},   {"e\u0301e\u0301", 1, false, "e\u0301"},
      {"🐝🐝", 1, false, "🐝"},          {"", 5, false, ""},
      {"a\t\u3000b", 5, false, "a b"},
  };
  for (auto& row : rows) EXPECT_EQ(MUtilString::ParseToName(row.name, row.limit, row.blanks), row.clean);
  // In bytes: two bees of four each and the joiner of three between them make one letter of 11.
  EXPECT_EQ(MUtilString::LongestLetter("ae\u0301🐝\u200d🐝b"), 11u);
  EXPECT_EQ(MUtilString::SubstringEx("e\u0301a", 0, 1), "e");
  EXPECT_EQ(MUtilString::SubstringEx("e\u0301abc", 0, 2), "e\u0301a");
  EXPECT_EQ(MUtilString::SubstringEx("a🐝b", 0, 2), "a");
  EXPECT_TRUE(MUtilString::IsASCII("") && MUtilString::IsASCII("~"));
  EXPECT_FALSE(MUtilString::IsASCII("é"));
}

TEST(TextTest, SpeaksOtherEncodings) {
  EXPECT_EQ(MUtilString::ToEncodedByte("꿀 1", "EUC-KR"), "\xb2\xdc 1");
  EXPECT_EQ(MUtilString::ToEncodedString("\xb2\xdc 1", "EUC-KR"), "꿀 1");
  EXPECT_EQ(MUtilString::ToEncodedByte("", "UTF-16LE"), "");
  EXPECT_THROW(MUtilString::ToEncodedByte("a", "honey"), Error);
}

TEST(TextTest, ReadsColours) {
  EXPECT_EQ(MUtilColor::ToColor("ff000080"), (Color{1, 0, 0, 128 / 255.0f}));
  EXPECT_EQ(MUtilColor::ToColor("00FF00"), (Color{0, 1, 0, 1}));
  for (auto wrong : {"#ff0000", "", "ff00zz", "ff00f-"}) EXPECT_THROW(MUtilColor::ToColor(wrong), Error) << wrong;
}

struct Objects : testing::Test {
  void SetUp() override { App::Begin({.window = false, .frame = 0.1f}); }
  void TearDown() override {
    MObjectPool::Reset();
    App::End();
  }
};

TEST_F(Objects, EmptyTheirLists) {
  auto pattern = Object::NewPattern("Cell"), list = Object::New("List");
  for (int i = 0; i < 2; ++i) MObjectPool::Spawn(pattern, list);
  auto other = Object::New("Other", list);
  EXPECT_EQ(MUtilTransform::GetAllParentPath(other), "List/Other");
  // Children that came from the pool go back to it, the others are destroyed.
  MUtilTransform::RecycleAllChildTransform(list);
  EXPECT_TRUE(list->Children().empty());
  EXPECT_EQ(MObjectPool::CountPooled(pattern), 2);
  EXPECT_FALSE(other);
  pattern->DestroyNow();
}

TEST_F(Objects, StandWhereTheyShould) {
  auto parent = Object::New("Parent"), child = Object::New("Child", parent);
  parent->SetScale({4, 4, 0});
  // The child needs 2 / 4 = 0.5 on x and y. On z the parent's scale is 0, which cannot be divided
  // by, and 1 is used.
  MUtilTransform::SetGlobalScale(*child, Vec3(2));
  EXPECT_EQ(child->Scale(), Vec3(0.5f, 0.5f, 1));

  auto frame = Object::New("Frame")->Add<Rect>(), plate = Object::New("Plate", frame->object)->Add<Rect>();
  frame->size = {200, 100};
  plate->size = plate->pos = {7, 7};
  MUtilTransform::SetAnchorWithZeroOffset(*plate, AnchorPreset::STRETCH);
  EXPECT_EQ(plate->Size(), Vec2(200, 100));
  // The offsets count from the right edge: 30 wide, and 10 less at both bottom and top, 100 - 20 =
  // 80. The centre lies 100 - 15 = 85 to the right of the frame's.
  MUtilTransform::SetAnchorWithOffset(*plate, AnchorPreset::RIGHT_STRETCH, {-30, 10}, {0, -10});
  EXPECT_EQ(plate->Size(), Vec2(30, 80));
  EXPECT_EQ(plate->object->LocalPos(), Vec3(85, 0, 0));
  auto copy = Object::New("Copy", frame->object)->Add<Rect>();
  MUtilEngine::CopyTransform(*copy->object, *plate->object);
  EXPECT_EQ(copy->Size(), Vec2(30, 80));
  EXPECT_EQ(copy->object->LocalPos(), Vec3(85, 0, 0));

  EXPECT_EQ(MUtilEngine::ToVectorListWithoutY({1, 2, 3}), (List<Vec3>{{1, 0, 2}}));
  EXPECT_TRUE(MUtilEngine::ToVectorList({1, 2}).empty());
  EXPECT_THROW(MUtilEngine::ToVectorXZList({{1}}), Error);
  EXPECT_LT(glm::distance(MUtil3D::RotatePointAroundPivot({2, 0, 0}, {1, 0, 0}, Vec3(0, 90, 0)), {1, 0, -1}), 1e-5f);
}

TEST_F(Objects, WearOneMaterial) {
  auto tree = Object::New("tree"), hidden = Object::New("hidden", tree);
  const auto crown = tree->Add<Renderer>(), nest = hidden->Add<Renderer>();
  crown->shared = {nullptr, nullptr};
  nest->shared = {nullptr};
  hidden->SetActive(false);
  const auto bark = Make<Material>(), leaf = Make<Material>();
  // Reaches inactive objects as well, unlike the next call.
  MUtilGraphic::ChangeMaterialsRecursively(*tree, bark);
  MUtilEngine::SetAllSharedMaterials(*tree, leaf);
  EXPECT_TRUE(crown->shared[0] == leaf && crown->shared[1] == leaf);
  EXPECT_TRUE(nest->shared[0] == bark) << "what is hidden keeps its own";
}

TEST_F(Objects, FlyInCurves) {
  auto bird = Object::New("Bird");
  MUtilTransform::MoveBezierCurves2D(bird, Vec3(10, 0, 0), {5, 5, 0}, 1, 0, Ease::linear);
  float highest = 0;
  for (int i = 0; i < 11; ++i) {
    App::Step();
    highest = std::max(highest, bird->Pos().y);
  }
  EXPECT_EQ(bird->Pos(), Vec3(10, 0, 0));
  // The path rises to the height of the middle point; as the control point of a quadratic curve it
  // would give 2.5.
  EXPECT_NEAR(highest, 5, 0.5f);

  RegisterEngine();
  const auto flying = [] { return MObjectPool::CountSpawned("Prefab/Common/Logo"); };
  auto flock = MUtilTransform::MoveBezierCurves("Prefab/Common/Logo", Vec3(0), Vec3(1),
                                                {.count = 3, .interval = 0.2f, .duration = 0.1f});
  EXPECT_EQ(flying(), 1) << "the first at once";
  for (int i = 0; i < 3; ++i) App::Step();
  EXPECT_EQ(flying(), 2);
  for (int i = 0; i < 6; ++i) App::Step();
  // A flight takes 0.1 s and the last has ended, yet all three still count as spawned: landing
  // does not recycle them.
  EXPECT_EQ(flying(), 3);
  EXPECT_EQ(flock->state(), COROUTINE_STATE::DONE);
}

TEST_F(Objects, CountUp) {
  auto text = Object::New("Score")->Add<Text>();
  MUtilNumber::SetNumberAnimation(text, " G", 0, 100, 1, Ease::linear);
  for (int i = 0; i < 5; ++i) App::Step();
  // Replaces the animation that is still running. After 0.4 of 0.5 s, 203 * 0.2 = 40.6 is cut down
  // to 40. The steps after that go past the end of the first animation, which must not write
  // again.
  MUtilNumber::SetNumberAnimation(text, "", 203, 0, 0.5f, Ease::linear);
  for (int i = 0; i < 4; ++i) App::Step();
  EXPECT_EQ(text->text, "40") << "the first one has ended";
  for (int i = 0; i < 9; ++i) App::Step();
  EXPECT_EQ(text->text, "0");
}

TEST(MathTest, DrawsTheSameNumbersForTheSameSeed) {
  // The seed goes in already scrambled, so the test does the xor itself.
  MRandom random(0x5DEECE66D ^ 42);  // the values of a well-known generator for the seed 42
  EXPECT_EQ(random.nextInt(), -1170105035);
  EXPECT_EQ(random.nextInt(), 234785527);
  for (int n : {1, 7, 64})
    for (int i = 0; i < 50; ++i) {
      const int drawn = random.nextInt(n);
      EXPECT_TRUE(drawn >= 0 && drawn < n);
    }
  EXPECT_THROW(random.nextInt(0), Error);

  // Three numbers of at most 10 reach 30 in one way. In the last check, three of at least 5 cannot
  // come down to 12.
  EXPECT_EQ(MUtilNumber::GenerateRandomNumbers(3, 0, 10, 30), (List<int>{10, 10, 10}));
  for (int i = 0; i < 50; ++i) {
    int sum = 0;
    for (int number : MUtilNumber::GenerateRandomNumbers(5, 2, 9, 31)) {
      EXPECT_TRUE(number >= 2 && number <= 9) << number;
      sum += number;
    }
    EXPECT_EQ(sum, 31);
  }
  EXPECT_THROW(MUtilNumber::GenerateRandomNumbers(3, 5, 10, 12), Error);
}

TEST(MathTest, TakesMatricesApart) {
  // In a half turn the real part of the quaternion is 0, where a conversion that divides by it
  // breaks down. A quaternion and its negative are the same rotation, hence the absolute value.
  for (Vec3 angles : {Vec3(10, 20, 30), Vec3(180, 0, 0), Vec3(0, 180, 0), Vec3(0, 0, 180), Vec3(0, 180, 90)}) {
    const Quat turn = FromAngles(angles);
    EXPECT_NEAR(std::abs(glm::dot(MUtil3D::GetRotation(glm::mat4(glm::mat3(turn))), turn)), 1, 1e-5f) << angles.y;
  }
  const Vec2 centre(0), target(1, 0);
  // The angle is the whole opening, 45 degrees to each side: (1, 0.5) lies at about 27 degrees,
  // (0, 1) at 90.
  for (auto& [point, inside] : {std::pair(Vec2(1, 0.5f), true), {{0, 1}, false}, {{1, -0.5f}, true}})
    EXPECT_EQ(MUtilMath::IsContainsAngle(centre, target, 90, point), inside) << point.x << ',' << point.y;
}

TEST_F(Objects, HearDoubleClicks) {
  EXPECT_FALSE(MUtilEngine::CheckGUIDoubleClick({100, 100}));
  App::Step();
  App::Step();
  // Two frames, 0.2 s, and a distance of 5 from the first click still make a double click.
  EXPECT_TRUE(MUtilEngine::CheckGUIDoubleClick({103, 104}));
  EXPECT_TRUE(MUtilEngine::CheckGUIDoubleClick({103, 104}));
  EXPECT_FALSE(MUtilEngine::CheckGUIDoubleClick({103, 120})) << "too far away";
  for (int i = 0; i < 4; ++i) App::Step();
  EXPECT_FALSE(MUtilEngine::CheckGUIDoubleClick({103, 120})) << "too late";
  EXPECT_FALSE(MUtilEngine::CheckGUIDoubleClickWithRect({{0, 0}, {10, 10}}, {10, 5}));
}

TEST_F(Objects, LayPicturesOverEachOther) {
  const auto picture = [](Vec4 color, int width = 1) {
    auto made = Picture::New(width, 1);
    made->Write(std::vector<Vec4>(width, color));
    return made;
  };
  const Vec4 red(1, 0, 0, 1), halfBlue(0, 0, 1, 0.5f);
  const Vec4 mixed = MUtilImage::AlphaBlend(*picture(red), *picture(halfBlue))->Read()[0];
  EXPECT_LT(glm::distance(mixed, Vec4(0.5f, 0, 0.5f, 1)), 0.01f);
  EXPECT_LT(glm::distance(MUtilImage::AlphaBlend(*picture(red), *picture(Vec4(0)))->Read()[0], red), 0.01f);
  EXPECT_THROW(MUtilImage::AlphaBlend(*picture(red), *picture(red, 2)), Error);
}

TEST(ColourTest, WritesHues) {
  struct {
    MHsvColor color;
    std::string text;
  } rows[] = {{{}, "{0,0,0}"}, {{120, 0.5, 1}, "{120,0.5,1}"}, {{0.1, 1, 0.25}, "{0.1,1,0.25}"}};
  for (auto& row : rows) EXPECT_EQ(row.color.ToString(), row.text);
}

TEST(MeshTest, CoversTheScreenWithOneTriangle) {
  const auto mesh = GenerateFullScreenQuad();
  const Vec3 a = mesh->points[0], b = mesh->points[1], c = mesh->points[2];
  for (Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}) {
    // How far along the edges a to b and a to c the corner lies; it is inside when both are at
    // least 0 and their sum is at most 1. Reckoning x and y apart like this needs b level with a,
    // and c straight above or below it.
    const float right = (corner.x - a.x) / (b.x - a.x), up = (corner.y - a.y) / (c.y - a.y);
    EXPECT_TRUE(right >= 0 && up >= 0 && right + up <= 1);
    const Vec2 uv = mesh->uv[0] + right * (mesh->uv[1] - mesh->uv[0]) + up * (mesh->uv[2] - mesh->uv[0]);
    EXPECT_EQ(uv, (corner + 1.0f) / 2.0f);
  }
}

TEST_F(Objects, WaitWhileTheGameStands) {
  Time::scale = 0;
  for (auto [seconds, frames] : {std::pair(-1.0f, 0), {0.0f, 0}, {0.25f, 3}}) {
    // The wait goes on in spite of the scale of 0: 0.25 s take three frames of 0.1, and zero or
    // less does not wait at all. The limit of 10 keeps a wait that does not end from hanging the
    // test.
    Steps wait = WaitForSecondsRealtime(seconds);
    int waited = 0;
    for (; wait.Advance() && waited < 10; ++waited) App::Step();
    EXPECT_EQ(waited, frames) << seconds;
  }
  Time::scale = 1;
}

}
}
