/*
 * Parses formulas from text, optionally with a list of names, and calls them with the values for
 * these names in the same order. Text that can't be read throws when the formula is built, while
 * missing values throw at the call.
 */
#include "lib/core/formula.h"

#include <gtest/gtest.h>

#include <cmath>

namespace M {
namespace {

TEST(FormulaTest, Calculates) {
  struct {
    std::string text;
    double result;
  } rows[] = {
      {"1+2*3", 7},
      {"(1+2)*3", 9},
      {"2^3*2", 16},
      {"-2^2", -4},
      {"-(1.5-4)/2", 1.25},
      {"ceiling(1.2)", 2},
      {"round(2.5)", 3},
      {"ln(e)", 1},
      {"min(3, max (1,2))", 2},
      {"cos(PI)", -1},
      {"abs(-3)+floor(2.9)+sqrt(9)", 8},
      {"atan2(0,1)", 0},
      {"1/0", INFINITY},
  };
  // The rows show that a power binds tighter than the sign, so -2^2 is -4, and that 1/0 gives
  // infinity instead of an error.
  for (auto& row : rows) EXPECT_DOUBLE_EQ(Formula(row.text)(), row.result) << row.text;
}

TEST(FormulaTest, TakesNamesAnewAndExactly) {
  Formula power("ATTACK*2+max(MAX_HP,1)", {"ATTACK", "MAX_HP"});
  EXPECT_EQ(power(std::array{3.0, 0.0}), 7);
  // The moved formula must still work, so it can't depend on the place of the old object.
  Formula moved = std::move(power);
  EXPECT_EQ(moved(std::array{1.0, 10.0}), 12);
  EXPECT_EQ(Formula("x*100", {"x"})(0.5), 50);
  EXPECT_THROW(moved(), Error);
  EXPECT_THROW(Formula("attack", {"ATTACK"}), Error);
}

TEST(FormulaTest, RefusesWhatItCannotRead) {
  for (auto text : {"ATTACK*", "", "2 3", "sin()", "sum(1,2)", "_pi", "rnd(1,2,3)"})
    EXPECT_THROW(Formula{text}, Error) << text;
  EXPECT_THROW(Formula{"rnd" + std::string(100'000, ' ')}, Error);
}

TEST(FormulaTest, DrawsNewNumbers) {
  Formula any("rnd ( )"), to("rnd(4)"), between("rnd(-2, -1)");
  const auto first = any();
  int others = 0;
  for (int i = 0; i < 50; ++i) {
    const auto drawn = any();
    others += drawn != first;
    EXPECT_TRUE(drawn >= 0 && drawn <= 1);
    EXPECT_TRUE(to() <= 4 && between() >= -2 && between() <= -1);
  }
  // Equal draws are possible but rare. A number fixed at parsing would leave this count at 0.
  EXPECT_GT(others, 40);
}

}
}
