/*
 * Covers the basic helpers: numbers written by pattern, text with numbered places, a list that
 * keeps its storage, and random draws by weight or percent. Format passes the part after a colon
 * on as a number pattern, so the rules of the first test show up again in the second. The random
 * tests compare counts over many draws with a tolerance.
 */
#include <gtest/gtest.h>

#include "lib/core/cached_list.h"
#include "lib/core/random_control.h"
#include "lib/core/util/format.h"

using namespace M;

TEST(NumberText, FollowsPatterns) {
  struct Case {
    double number;
    const char *pattern, *text;
  };
  // Halves round away from zero, so -999.5 becomes -1,000 and 2.5 becomes 3. As a double, 1.005
  // lies slightly below its decimal text, so rounding has to go by the decimal digits to reach
  // 1.01. A 0 in a pattern forces a digit, while # shows one only where needed. A result rounded
  // to zero loses its minus sign.
  for (auto [number, pattern, text] : std::initializer_list<Case>{{1234567, "N0", "1,234,567"},
                                                                  {-999.5, "N0", "-1,000"},
                                                                  {0.5, "N", "0.50"},
                                                                  {7, "D2", "07"},
                                                                  {123, "D2", "123"},
                                                                  {1.005, "F2", "1.01"},
                                                                  {9.995, "F2", "10.00"},
                                                                  {0.125, "P1", "12.5 %"},
                                                                  {2.5, "0", "3"},
                                                                  {0, "0.#", "0"},
                                                                  {0.05, "0.#", "0.1"},
                                                                  {12.5, "0.##", "12.5"},
                                                                  {12, "0.00", "12.00"},
                                                                  {1234.567, "#,0.##", "1,234.57"},
                                                                  {-0.001, "0.##", "0"},
                                                                  {0.5, "#.0", ".5"},
                                                                  {0.25, "+0.#%", "+25%"},
                                                                  {3, "", "3"}})
    EXPECT_EQ(NumberText(number, pattern), text) << number << " as " << pattern;
  // This is 2^53 + 1, which a double can't hold, so whole numbers must not pass through one.
  EXPECT_EQ(NumberText(9007199254740993, "N0"), "9,007,199,254,740,993");
  EXPECT_EQ(NumberText(0.1f, "0.####"), "0.1");
}

TEST(Format, FillsPlacesAndNeverThrows) {
  EXPECT_EQ(Format("{0}{1} {2}", 3, "h", 4.5f), "3h 4.5");
  EXPECT_EQ(Format("{1:N0} of {0}", "Mia", 12000), "12,000 of Mia");
  EXPECT_EQ(Format("{0:0.##}% {{x}}", 12.345), "12.35% {x}");
  // A place that can't be filled stays in the text as it is, including {2}, as there is one
  // argument.
  for (const char* text : {"{0", "{", "{x}", "{}", "{2}", "{-1}", "}"}) EXPECT_EQ(Format(text, 1), text);
  // An unusable pattern is dropped and the number written plainly, here twice.
  EXPECT_EQ(Format("{0:?}{0:N999}", 12), "1212");
}

TEST(CachedList, KeepsItsStorage) {
  CachedList<std::string> list;
  // An empty list answers with an empty element instead of throwing.
  EXPECT_EQ(list.First() + list.RemoveEnd() + list.RemoveStart(), "");
  for (int i = 0; i < 65; ++i) list.Add(std::to_string(i));
  EXPECT_EQ(list.Capacity(), 128);
  EXPECT_EQ(list[63] + list[64], "6364");
  list.Clear();
  EXPECT_EQ(list.Last(), "");
  list.Add("b");
  list.AddStart("a");
  list.Insert("c", 2);
  list.Add("a");
  auto walk = list.GetEnumerator();
  // The walk fixed its end at four elements when it began, so this later one isn't seen.
  list.Add("late");
  std::string seen;
  while (walk.Step()) seen += walk.Current();
  EXPECT_EQ(seen, "abca");
  EXPECT_EQ(list.Remove("a") + list.RemoveAt(1), "ac");
  EXPECT_EQ(list.Remove("zebra"), "");
  EXPECT_EQ(list.Count, 3);
  // Three elements remain: b, a and late. Index 3 lies past Count but within the storage and reads
  // as empty, because removed places are blanked. Index 200 is beyond the 128 places and throws,
  // whereas RemoveAt already refuses index 3.
  EXPECT_EQ(list[0] + list[1] + list[2] + list[3], "balate");
  EXPECT_THROW(list[200], Error);
  EXPECT_THROW(list.RemoveAt(3), Error);
}

TEST(RandomControl, DrawsByWeight) {
  Random::Seed(1);
  RandomControl::Dispose();
  const Dict<std::string, int> weights{{"A", 1}, {"B", 0}, {"C", 3}};
  // The weights add up to 4, so A gets 1/4 or 25 percent and C gets 75.
  EXPECT_EQ(RandomControl::GetRandomPercentFromStringIntDic("loot", weights),
            (Dict<std::string, float>{{"A", 25}, {"B", 0}, {"C", 75}}));
  Dict<std::string, int> drawn;
  for (int i = 0; i < 4000; ++i) ++drawn[RandomControl::GetRandomElementFromStringIntDic("loot", weights)];
  // B has weight 0 and must never be drawn, which leaves two names.
  EXPECT_EQ(drawn.size(), 2u);
  // The spread of such a count is about 27, so 120 allows for more than four times that.
  EXPECT_NEAR(drawn["A"], 1000, 120);
  // The first table of a key stays.
  EXPECT_EQ(RandomControl::GetRandomPercentFromStringIntDic("loot", {{"A", 2}, {"C", 2}}),
            (Dict<std::string, float>{{"A", 50}, {"C", 50}}));
  // Weights that add up to 0 leave nothing to draw from.
  EXPECT_THROW(RandomControl::GetRandomElementFromStringIntDic("none", {{"A", 0}}), Error);
  EXPECT_THROW(RandomControl::GetRandomElement(List<int>()), Error);
}

TEST(RandomControl, ChecksPercents) {
  int half = 0;
  for (int i = 0; i < 1000; ++i) {
    EXPECT_FALSE(RandomControl::Percent(0) || RandomControl::Percent(0.f) || RandomControl::PercentNormalized(0));
    EXPECT_TRUE(RandomControl::Percent(100) && RandomControl::Percent(100.f) && RandomControl::PercentNormalized(1));
    // About 125 hits are due in 1000 draws, with a spread of about 10.
    half += RandomControl::Percent(12.5f);
  }
  EXPECT_NEAR(half, 125, 50);
}
