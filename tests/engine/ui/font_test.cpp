/*
 * Checks which fonts supply a letter and how text is broken into lines and its letters are placed.
 * Most tests measure a text on one endless line first and then set it slightly narrower, so that
 * it has to break. Places in a text count letters, not bytes.
 */
#include "engine/ui/paint/typeset.h"

#include <algorithm>

#include "tests/engine/ui/screen.h"

using namespace M;

TEST(Fonts, BringWhatOurPlayersWriteAndBorrowTheRest) {
  // Asks the fonts named for "body" alone, so a letter that would be borrowed from the device
  // counts as missing.
  const auto has = [](char32_t letter) {
    const auto& own = FontsOf("body");
    return std::any_of(own.begin(), own.end(), [=](Font* font) { return font->Has(letter); });
  };
  for (char32_t letter : {U'a', U'ệ', U'Я', U'ก', U'꿀', U'뷁', U'♥', U'♪'})
    EXPECT_TRUE(has(letter)) << uint32_t(letter);
  EXPECT_FALSE(has(U'鯨'));
  ASSERT_TRUE(DevicesFont(U'鯨'));
  EXPECT_TRUE(DevicesFont(U'鯨')->Has(U'鯨'));
  EXPECT_FALSE(DevicesFont(0x10FFFE)) << "no font has it";
}

TEST(Letters, LeaveNoWordAloneOnTheLastLine) {
  Style style;
  style.wrap = true;
  const std::string words = "Build a boat and ask it. But be home for supper.";
  // One less than the whole text needs, so it takes two lines and the test sees which break was
  // chosen.
  const float most = Text::Measure(style, words, Vec2(1e6f)).x - 1;
  for (const bool even : {true, false}) {
    // Centred text is balanced and breaks before "But". At the left the first line is filled, and
    // the last word goes over.
    style.align = even ? Align::cm : Align::lt;
    const auto set = Typeset::Of(style, words, false, most);
    ASSERT_EQ(set->lines.size(), 2u);
    EXPECT_EQ(set->lines[1].place, words.find(even ? "But" : "supper"));
  }
}

TEST(Letters, KeepWordsAndAccentsWhole) {
  Style style;
  style.wrap = true;
  const struct {
    const char* words;
    // "숲에서" and the space are 4 letters though 10 bytes, so LV15부터 moves down whole.
    size_t next;  // where the second line begins
  } cases[] = {{"숲에서 LV15부터", 4}, {"아주 깊은 길드(3)에", 6}, {"the word goes", 9}};
  style.align = Align::lt;
  for (auto& [words, next] : cases) {
    const float most = Text::Measure(style, words, Vec2(1e6f)).x - 1;
    const auto set = Typeset::Of(style, words, false, most);
    ASSERT_EQ(set->lines.size(), 2u) << words;
    EXPECT_EQ(set->lines[1].place, next) << words;
  }
  // Five hundred accents on a single letter must not pile up beyond twice the size of the type.
  std::string tower = "a";
  for (int i = 0; i < 500; ++i) tower += "\u0301";
  for (auto& letter : Typeset::Of(style, tower, false, 500)->lines[0].letters)
    EXPECT_LT(std::abs(letter.pos.y), 2 * style.px) << "it would stand in other lines";
}

TEST(Letters, StandInTheOrderOfTheirLanguage) {
  Style style;
  style.wrap = true;
  const std::string words = "אבג 12 x";
  List<size_t> places;
  const auto& line = Typeset::Of(style, words, false, 500)->lines[0];
  for (auto& letter : line.letters) places.push_back(letter.place);
  // From left to right: x, a space, 12 in its usual order, a space, then the Hebrew letters
  // backwards, with the first one at the right edge.
  EXPECT_EQ(places, (List<size_t>{7, 6, 4, 5, 3, 2, 1, 0}));
  EXPECT_EQ(line.letters.back().begins, line.width) << "one begins to write on the right";
  // At four fifths of the width the x no longer fits. Though it stands at the far left, it comes
  // last in the text and so begins the second line.
  EXPECT_EQ(Typeset::Of(style, words, false, line.width * .8f)->lines[1].letters[0].place, 7u)
      << "lines follow each other";
}

struct Labels : ScreenTest {};
TEST_F(Labels, ShrinkBeforeTheyTearAWord) {
  const auto text = Node("label", screen, {118, 80})->object->Add<Text>();
  text->text = "Thirteen chairs";
  text->px = 30;
  text->wrap = true;
  // Letters 0 and 7 are the first and the last of "Thirteen": at the same height, the word is in
  // one piece.
  const auto isWhole = [&] { return text->Before(0).min.y == text->Before(7).min.y; };
  EXPECT_FALSE(isWhole());
  // Lets the type become smaller than 30, which is too wide for the label.
  text->fit = 20;
  EXPECT_TRUE(isWhole());
}
