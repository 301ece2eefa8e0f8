/*
 * Checks the chances that the game reports for boxes and for rows of odds. SetUp loads five items
 * with simple frequencies, and Draw wraps a piece of JSON into a box called BOX, prepares it and
 * returns the shares of its first entry. ExpectShares compares these with fractions worked out by
 * hand. The sheets are shared, so Draw replaces the previous box each time, and GetGachaStatistics
 * afterwards speaks of the latest one.
 */
#include <gmock/gmock.h>

#include "game/data/sheets/asset_items.h"
#include "game/economy/summon/gacha_control.h"
#include "game/economy/summon/odds_control.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

template <class K> void ExpectShares(const Dict<K, float>& found, const Dict<K, float>& wanted) {
  // Comparing keys catches a surplus item even when its share is 0. A missing one counts as -1
  // below, so it fails with its name instead of stopping the test.
  EXPECT_EQ(found.Keys(), wanted.Keys());
  for (auto& [key, share] : wanted) EXPECT_NEAR(found.Has(key) ? found.At(key) : -1, share, 1e-4) << key;
}

struct Odds : testing::Test {
  void SetUp() override {
    ItemAssetData::TheSheet().SetDataFromText(R"([
      {"key":"A","type":"X","tier":1,"grade":"RARE","frequency":10},
      {"key":"B","type":"X","tier":1,"grade":"COMMON","frequency":30,"tag":"old,gold"},
      {"key":"C","type":"X","tier":2,"grade":"COMMON","frequency":40},
      {"key":"D","type":"Y","tier":1,"grade":"COMMON","frequency":5,"tag":"gold"},
      {"key":"E","type":"Y","tier":1,"grade":"COMMON"}])",
                                              1);
  }
  // The text may hold several entries separated by commas; index 0 is the first of them.
  static Dict<std::string, float> Draw(const std::string& entry) {
    GachaAssetData::TheSheet().SetDataFromText(R"([{"key":"BOX","gachaList":[)" + entry + "]}]", 1);
    GachaControl::Prepare();
    return GachaControl::GetGachaStatistics("BOX")[0];
  }
};

}

TEST_F(Odds, EachItemOfABoxHasItsShare) {
  // First row: rates 100 and 300 give 1/4 and 3/4, and a and b halve the quarter. Second: X takes
  // .75 and Y .25; inside X the frequencies 10, 30 and 40 of 80 divide the .75, and E, without a
  // frequency, gets nothing. Third: with no rate above 0 both parts get half; naming E twice gives
  // it two thirds of the first half, while A adds .5 x 10 / 40 = .125 from the second.
  const struct {
    const char* data;
    Dict<std::string, float> chances;
  } cases[] = {
      {R"({"key":"a,b","rate":100},{"type":"X","grade":"RARE","rate":300})", {{"a", .125f}, {"b", .125f}, {"A", .75f}}},
      {R"({"type":"X,Y"})", {{"A", .75f / 8}, {"B", .75f * 3 / 8}, {"C", .75f / 2}, {"D", .25f}}},
      {R"({"key":"A,E,E"},{"type":"X","tier":1,"rate":0})", {{"A", .5f / 3 + .125f}, {"E", 1 / 3.f}, {"B", .375f}}},
      {R"({"tier":1,"tag":"gold"})", {{"B", 30 / 35.f}, {"D", 5 / 35.f}}},
      {R"({"type":"X","tag":"gold"},{"key":"A"})", {{"A", .5f}}},           // no tag without a tier: an empty half
      {R"({"key":"A"},{"key":"B","type":"X"},{"key":"C"})", {{"A", 1.f}}},  // the second ends the entry
  };
  for (auto& [data, chances] : cases) {
    SCOPED_TRACE(data);
    ExpectShares(Draw(R"({"count":"1","data":[)" + std::string(data) + "]}"), chances);
  }
}

TEST_F(Odds, ABrokenBoxCostsOnlyItself) {
  List<std::string> logged;
  LogTo([&](Level, std::string_view line) { logged.emplace_back(line); });
  // A count of 0 is a valid way to draw nothing and logs no line, unlike the unreadable count
  // below.
  EXPECT_TRUE(Draw(R"({"count":"0","data":[{"key":"A"}]})").empty());
  EXPECT_THAT(logged, IsEmpty());
  EXPECT_TRUE(Draw(R"({"count":"some","data":[{"key":"A"}]},{"count":"1~3","data":[{"key":"A"}]})").empty());
  EXPECT_EQ(logged.size(), 1u);
  // The second entry of the same box still works, although the first could not be read.
  ExpectShares<std::string>(GachaControl::GetGachaStatistics("BOX")[1], {{"A", 1}});
  EXPECT_THAT(GachaControl::GetGachaStatistics("NONE"), IsEmpty());
  EXPECT_EQ(logged.back(), "[GachaAssetData] not found key : NONE");
  // The sink refers to a local list, so it has to be taken away before that list is gone.
  LogTo({});
}

TEST_F(Odds, ResultsOfAKindInPerCent) {
  OddsAssetData::TheSheet().SetDataFromText(R"([
      {"key":"1","type":"T","result":"a","count":1,"frequency":1},{"key":"2","type":"T","result":"b","count":1,"frequency":1},
      {"key":"3","type":"T","result":"c","count":2,"frequency":2},{"key":"4","type":"U","result":"a","frequency":5},
      {"key":"5","type":"TWICE","result":"a","frequency":1},{"key":"6","type":"TWICE","result":"b","frequency":2},
      {"key":"7","type":"TWICE","result":"a","frequency":1},{"key":"8","type":"ZERO","result":"a"}])",
                                            1);
  using Shares = Dict<std::string, float>;
  ExpectShares(OddsControl::GetPercent("T"), Shares{{"a", 25}, {"b", 25}, {"c", 50}});
  // The factor applies to the percentage, not the frequency: a goes from 25 to 50, and b and c
  // share the other 50 as 1 to 2. Doubling the frequency would give a only 40.
  ExpectShares(OddsControl::GetPercent("T", {{"a", 2}}), Shares{{"a", 50}, {"b", 100 / 6.f}, {"c", 100 / 3.f}});
  // Grouped by count: a and b have 1 + 1, c alone has 2, so both counts come to half.
  ExpectShares(OddsControl::GetPercentWithCountKey("T"), Dict<int, float>{{1, 50}, {2, 50}});
  // Rows with the same result are added up: a has 1 + 1 against 2 for b.
  ExpectShares(OddsControl::GetPercent("TWICE"), Shares{{"a", 50}, {"b", 50}});
  // A total of 0 must not be divided by; the result stays listed with 0 per cent.
  ExpectShares(OddsControl::GetPercent("ZERO"), Shares{{"a", 0}});
  EXPECT_TRUE(OddsControl::GetPercent("NONE").empty());
  // Results are listed once each, keys once per row.
  EXPECT_THAT(OddsControl::GetOddsResultList("TWICE"), ElementsAre("a", "b"));
  EXPECT_THAT(OddsControl::GetOddsKeyList("TWICE"), ElementsAre("5", "6", "7"));
}
