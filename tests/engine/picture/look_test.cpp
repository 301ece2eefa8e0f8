/*
 * Builds every model, stage and motion the tables name and checks that the results are whole and
 * that no error was logged on the way. Faults catches the log for as long as it lives, so it has
 * to exist before the first build. The other tests pin down what the model cache shares and lets
 * go, how tints act and how one row builds on another.
 */
#include <gmock/gmock.h>

#include "engine/movement/clip.h"
#include "engine/picture/models/island.h"

using namespace M;

namespace {

struct Faults {  // what the log says meanwhile
  List<std::string> all;
  Faults() {
    LogTo([this](Level level, std::string_view text) {
      if (level == Level::Error) all.emplace_back(text);
    });
  }
  // Takes the listener away, since it writes into this object.
  ~Faults() { LogTo({}); }
};

}

TEST(Look, EveryModelBuilds) {
  Faults faults;
  EXPECT_GT(TheModels().size(), 15u);
  for (auto& [name, row] : TheModels()) {
    SCOPED_TRACE(name);
    const auto model = Model::Get(name);
    const Shape& shape = *model->shape;
    EXPECT_FALSE(shape.triangles.empty());
    for (const Corner& corner : shape.corners) ASSERT_LT(corner.joint, model->joints.size());
    // For a height of 2 the top may lie between 1.2 and 2.8. Low and held models are left out.
    if (row.height > 1 && !row.held) EXPECT_NEAR(shape.bounds.max.y, row.height, 0.4f * row.height);
  }
  EXPECT_EQ(faults.all, List<std::string>());
}

TEST(Look, CornersAreSharedAndACoarserMeshServesFromAfar) {
  const auto hero = Model::Get("hero");
  EXPECT_EQ(hero->shape->triangles.size(), 2414u * 3);
  // The triangles name 7242 corners, so at most 4900 stored ones means that neighbours share.
  EXPECT_LE(hero->shape->corners.size(), 4900u);
  EXPECT_EQ(hero->coarse->triangles.size(), 1454u * 3);
}

TEST(Look, TintsColourTheirPartsOnly) {
  auto count = [](const Model& model, auto fits) {
    return std::count_if(model.shape->corners.begin(), model.shape->corners.end(), fits);
  };
  auto green = [](const Corner& corner) { return corner.color[1] > corner.color[0] + 60; };
  const auto usual = Model::Get("hero"), dyed = Model::Get("hero", {{"hair", Color{0, 1, 0, 1}}});
  EXPECT_EQ(usual->shape->triangles.size(), dyed->shape->triangles.size());
  EXPECT_GT(count(*dyed, green), count(*usual, green) + 500);
  EXPECT_EQ(dyed, Model::Get("hero", {{"hair", Color{0, 1, 0, 1}}}));  // built once
}

TEST(Look, OfWhoeverWasMetOnlyThoseAroundAreKept) {
  // Reports its own end through a flag. Hung on a shape's chip, it shows when the cache lets that
  // model go.
  struct Told : Counted {
    bool& gone;
    explicit Told(bool& gone) : gone(gone) {}
    ~Told() override { gone = true; }
  };
  const auto meet = [](int who) {
    // Each number gives another blue and so a model of its own.
    return Model::Get("hero", {{"hair", Color{0, 0, static_cast<float>(who) / 500, 1}}});
  };
  bool isGone = false, isFriendGone = false;
  // Nobody holds this model after the line, only the cache can; the friend below stays held
  // throughout.
  meet(0)->shape->chip = Make<Told>(isGone);
  const auto friends = meet(1);
  friends->shape->chip = Make<Told>(isFriendGone);
  for (int who = 2; who < 300; ++who) meet(who);
  EXPECT_TRUE(isGone);
  EXPECT_FALSE(isFriendGone);
  // The cache may outlive this test, and the chip refers to a local flag, so it has to go first.
  friends->shape->chip = nullptr;
}

TEST(Look, EveryStageAndMotionBuilds) {
  Faults faults;
  for (auto& stage : WorldRows("stages")) {
    SCOPED_TRACE(std::string(stage.key()));
    const auto island = Island::Get(std::string(stage.key()));
    ASSERT_TRUE(island);
    EXPECT_GT(island->ground->triangles.size(), 100u);
    EXPECT_EQ(island->props.empty(), stage.key() == "nest") << "only eggs lie there";
  }
  for (auto& motion : WorldRows("motion")) {
    const auto clip = Clip::Get(std::string(motion.key()));
    ASSERT_TRUE(clip) << motion.key();
    // A call at or after the clip's end might not be reached.
    for (auto& [at, method] : clip->calls) EXPECT_LT(at, clip->length) << motion.key();
  }
  EXPECT_EQ(faults.all, List<std::string>());
}

TEST(Look, ARowMayBeLikeAnother) {
  const auto hero = Model::Get("hero"), mino = Model::Get("mino"), sailor = Model::Get("sailor");
  EXPECT_EQ(mino->joints.size(), hero->joints.size());
  EXPECT_LT(mino->shape->triangles.size(), hero->shape->triangles.size()) << "without the sword";
  EXPECT_GT(sailor->shape->triangles.size(), mino->shape->triangles.size()) << "with a cap";
  EXPECT_TRUE(TheModels().At("tree").sways && TheModels().At("tree").still) << "bettered, not replaced";
}
