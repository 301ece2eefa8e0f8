/*
 * Prepares the game and expects the check of its templates to find nothing.
 */
#include <gmock/gmock.h>

#include "engine/ui/markup/template.h"
#include "game/start/prepare.h"

TEST(Templates, HaveNoFault) {
  PrepareGame();
  EXPECT_THAT(M::CheckTemplates(), testing::IsEmpty());
}
