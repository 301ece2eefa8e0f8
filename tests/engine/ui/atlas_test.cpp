/*
 * Fills the atlas with 200 pictures of mixed sizes and checks that each can be found, lies within
 * the unit square and overlaps no other. Then one huge picture makes it begin anew.
 */
#include "engine/ui/paint/atlas.h"

#include <gtest/gtest.h>

#include "engine/picture/gpu.h"

using namespace M;

namespace {

Spot PutOne(uint32_t number, int width, int height) { return Atlas::Put({&Atlas::side, number}, {width, height}); }
// Spots that merely share an edge count as apart.
bool Apart(const Spot& one, const Spot& other) {
  return one.to.x <= other.from.x || other.to.x <= one.from.x || one.to.y <= other.from.y || other.to.y <= one.from.y;
}

}

TEST(Atlas, HoldsAWholeEveningsPicturesAndBeginsAnewWhenItIsFull) {
  ASSERT_TRUE(Gpu::Ready());
  std::vector<Spot> spots;
  for (uint32_t i = 0; i < 200; ++i)
    spots.push_back(PutOne(i, 20 + i * 37 % 200, 10 + i * 53 % 240));  // of all heights
  for (uint32_t i = 0; i < spots.size(); ++i) {
    EXPECT_TRUE(Atlas::Find({&Atlas::side, i})) << i;
    EXPECT_LE(std::max(spots[i].to.x, spots[i].to.y), 1);
    for (uint32_t k = 0; k < i; ++k) EXPECT_TRUE(Apart(spots[i], spots[k])) << i << " lies on " << k;
  }
  // This doesn't fit beside the others: it is found, and picture 0 is gone.
  PutOne(1000, 2000, 2000);
  EXPECT_TRUE(Atlas::Find({&Atlas::side, 1000}));
  EXPECT_FALSE(Atlas::Find({&Atlas::side, 0}));
  Atlas::White();
}
