/*
 * Plays effects by name and counts what would be drawn. After advances the clock and all particles
 * together, then collects the drawn list, so each call goes on from where the last one stopped.
 * Alive is checked separately, because an effect may live on while nothing is shown.
 */
#include <gmock/gmock.h>

#include "engine/app/frame.h"
#include "engine/picture/drawn.h"
#include "engine/picture/particles.h"

using namespace M;

namespace {

struct ParticlesTest : testing::Test {
  Ref<Object> object = Object::New("effect");
  Ref<Particles> particles = object->Add<Particles>();
  ParticlesTest() { StartClock(0.02f); }
  ~ParticlesTest() override { object->DestroyNow(); }
  // Fifty steps a second, as the clock is set: After(0.04f) is two steps.
  static List<Drawn> After(float seconds) {
    for (int i = 0; i < std::lround(seconds * 50); ++i) {
      AdvanceClock();
      StepParticles();
    }
    List<Drawn> drawn;
    ShowParticles(drawn);
    return drawn;
  }
};

}

TEST_F(ParticlesTest, ABurstFliesApartAndEnds) {
  particles->effect = "HIT";
  EXPECT_FALSE(particles->Alive());
  particles->Play();
  EXPECT_TRUE(particles->Alive());
  object->SetPos({5, 1, 0});
  object->SetScale({2, 2, 2});
  // The second list is taken 0.14 seconds after the start, not 0.1. By then the pieces must be
  // farther out and smaller.
  const auto near = After(0.04f), far = After(0.1f);
  ASSERT_EQ(near.size(), 7u);
  EXPECT_EQ(near[0].shape, far[6].shape) << "one draw call";
  auto reach = [](const Drawn& one) { return glm::length(Vec3(one.matrix[3]) - Vec3(5, 1, 0)); };
  EXPECT_GT(reach(far[3]), reach(near[3]) + 0.5f);
  EXPECT_LT(glm::length(far[3].matrix[0]), glm::length(near[3].matrix[0]));
  EXPECT_TRUE(After(0.3f).empty());
  EXPECT_FALSE(particles->Alive());
  particles->Play();
  EXPECT_EQ(After(0.04f).size(), 7u) << "the same again";
}

TEST_F(ParticlesTest, ALoopSpreadsItsCountOverALifeUntilItIsStopped) {
  particles->effect = "TOUCHABLE";
  particles->count = 30;  // wins over the row
  particles->Play();
  const size_t seen = After(6).size();
  EXPECT_GE(seen, 24u);
  EXPECT_LE(seen, 31u);
  // Stopping ends only the supply; the particles already there live out their time, which 1.3
  // seconds must cover.
  particles->Stop();
  EXPECT_TRUE(particles->Alive());
  After(1.3f);
  EXPECT_FALSE(particles->Alive());
}

TEST_F(ParticlesTest, HiddenItStandsStillAndIsGoneAfterwards) {
  particles->effect = "LEVEL_UP";
  particles->Play();
  EXPECT_EQ(After(0.1f).size(), 30u);
  object->SetActive(false);
  EXPECT_TRUE(After(0.1f).empty());
  object->SetActive(true);
  EXPECT_FALSE(particles->Alive());
  // With this set, becoming active starts the effect without a call to Play.
  particles->plays = true;
  object->SetActive(false);
  object->SetActive(true);
  EXPECT_TRUE(particles->Alive());
}

TEST_F(ParticlesTest, NothingIsSeenOfAnUnknownEffect) {
  particles->effect = "NO SUCH EFFECT";
  particles->Play();
  EXPECT_TRUE(After(0.1f).empty());
  EXPECT_FALSE(particles->Alive());
}
