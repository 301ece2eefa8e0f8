#include "engine/ui/paint/font.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace M;

TEST(Fonts, BringWhatOurPlayersWriteAndBorrowTheRest) {
  const auto has = [](char32_t letter) {
    const auto& own = FontsOf("body");
    return std::any_of(own.begin(), own.end(), [=](Font* font) { return font->Has(letter); });
  };
  for (char32_t letter : {U'a', U'ệ', U'Я', U'ก', U'꿀', U'뷁'}) EXPECT_TRUE(has(letter)) << uint32_t(letter);
  EXPECT_FALSE(has(U'鯨'));
  ASSERT_TRUE(DevicesFont(U'鯨'));
  EXPECT_TRUE(DevicesFont(U'鯨')->Has(U'鯨'));
  EXPECT_FALSE(DevicesFont(0x10FFFE)) << "no font has it";
}
