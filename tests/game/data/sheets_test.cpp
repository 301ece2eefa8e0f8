/*
 * Checks the game's tables on both sides: that the client loads its sheets and derives config,
 * indexes and links from them, and that the server refuses broken data and moves yearly feasts to
 * the right year. On the client a bad row is logged and dropped while the others stay; on the
 * server the constructor throws and names the place. The AllSheets fixture loads the sheets again
 * for each test, so one test may replace a sheet without spoiling the next, and it collects the
 * log lines in logged.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "game/data/config/config_manager.h"
#include "game/data/config/general.h"
#include "game/data/config/hero.h"
#include "game/data/config/people.h"
#include "game/data/effects/effect_value.h"
#include "game/data/experience_table.h"
#include "game/data/item_index.h"
#include "game/data/names.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/sheets.h"
#include "lib/core/util/calendar.h"
#include "tests/game/all_sheets.h"

using testing::ElementsAre;

namespace {

struct AllSheets : testing::Test {
  List<std::string> logged;

  void SetUp() override {
    // The sink has to stand before the loading, whose lines count too. It captures this, so
    // TearDown takes it away before the fixture is gone.
    LogTo([this](Level, std::string_view line) { logged.emplace_back(line); });
    EXPECT_EQ(LoadAllSheets(), 38u);
  }
  void TearDown() override { LogTo({}); }
};

}

TEST_F(AllSheets, LoadWithoutALogLineAndConfigureTheGame) {
  // If Init only added to the list, this text would still be there at the check further down.
  ConfigManager::HP_HIDE = {"left from before"};
  ConfigManager::Init();
  EXPECT_THAT(logged, ElementsAre());
  EXPECT_EQ(ConfigManager::SKILL_BUTTON, 4);
  EXPECT_EQ(ConfigManager::INT_MAP.At("GUILD_NAME_MAX"), 12);
  EXPECT_EQ(ConfigManager::STAT_CON[0].type, "MAX_HP");
  EXPECT_EQ(ConfigManager::STAT_CON[0].method, EFFECT_METHOD::ADD);
  EXPECT_EQ(ConfigManager::GUILD_BATTLE_BID_PERIOD.ToString(), "Sunday 15:00-Friday 09:00") << "in UTC";
  EXPECT_TRUE(ConfigManager::HP_HIDE.empty()) << "the last value of all";
  EXPECT_THAT(ItemIndex::ItemTagDic.At("WOOD"), ElementsAre("MATERIAL", "WOOD"));
  EXPECT_THAT(ItemIndex::ItemEffectStringDic.At("SWORD_1"), ElementsAre("ATTACK:ADD"));
  ASSERT_GT(ExperienceTable::EXP_ARRAY.size(), 2u);
  // The index is one below the key of the row.
  EXPECT_EQ(ExperienceTable::EXP_ARRAY[1], MinoAssetData::GetData("2")->exp);
  std::string invalid;
  EXPECT_TRUE(ConfigManager::NAME_VALIDATOR.Validate("Mia 민아", invalid));
  // The validator hands back the whole character that doesn't fit, three bytes here and four for
  // the bee, and not just its first byte.
  EXPECT_FALSE(ConfigManager::NAME_VALIDATOR.Validate("Mia 蜜", invalid));
  EXPECT_EQ(invalid, "蜜");
  EXPECT_FALSE(ConfigManager::NAME_VALIDATOR.Validate("Mia 🐝", invalid));
  EXPECT_EQ(invalid, "🐝");
  // Blanks don't count in the search, so spelling a word apart doesn't hide it.
  EXPECT_TRUE(BanControl::IsBanWord("a big f o o l"));
  EXPECT_TRUE(BanControl::IsBanWord("f\u2003ool\u2009")) << "other blanks";
  EXPECT_FALSE(BanControl::IsBanWord("a big flo"));
}

TEST_F(AllSheets, MapsPromiseOnlyWhatIsFoundThere) {
  for (auto [key, map] : MapAssetData::dataDic)
    for (auto& item : map->root)
      EXPECT_TRUE(std::ranges::any_of(map->mapData.spotDataMap,
                                      [&](auto& spot) {
                                        // A spot's fix may have no loot to its name. Such a spot
                                        // just doesn't match, and the lookup mustn't log it as an
                                        // error.
                                        const auto loot = LootAssetData::GetDataWithoutError(spot.second.fix);
                                        return loot && loot->resultMap.Has(item);
                                      }))
          << key << " has no " << item;
}

TEST_F(AllSheets, ABadRowCostsOnlyItself) {
  const Sheet sheet = ItemAssetData::TheSheet();
  // Of the ten rows A, C and G stay. The tier takes the text "2" but neither 1.5 nor null, the
  // second A is dropped, and null is fine for end and cost but not for the numbers inside ability
  // or reinforce.
  sheet.SetDataFromText(
      R"([{"key":"A","tier":"2"},{"key":"B","tier":1.5},{"key":"A"},{"tier":1},{"Key":"C","new":1},5,{"key":"D","tier":null},
          {"key":"E","ability":[{"value":null}]},{"key":"F","reinforce":[[1],[null]]},{"key":"G","end":null,"cost":null}])",
      3);
  EXPECT_THAT(ItemAssetData::GetKeyList(), ElementsAre("A", "C", "G"));
  EXPECT_EQ(ItemAssetData::GetData("A")->tier, 2);
  // Seven dropped rows and the two members make nine. The lookup of X has to come after this
  // count, as it logs a line of its own.
  EXPECT_EQ(logged.size(), 9u) << "two of them members that nobody reads";
  EXPECT_TRUE(logged[0].starts_with("[ItemAssetData] error : "));
  EXPECT_FALSE(ItemAssetData::GetData("X"));
  EXPECT_EQ(logged.back(), "[ItemAssetData] not found key : X");
}

TEST_F(AllSheets, SkillsKnowWhatFollowsThem) {
  // A skill's after is worked out from the prev of the others: B names A, so A gets B. D names an
  // X that isn't there, which leaves the rest as it is.
  MinoSkillAssetData::TheSheet().SetDataFromText(
      R"([{"key":"A"},{"key":"B","prev":"A"},{"key":"C","prev":"B"},{"key":"D","prev":"X"}])", 1);
  EXPECT_EQ(MinoSkillAssetData::GetData("A")->after, "B");
  EXPECT_EQ(MinoSkillAssetData::GetData("B")->after, "C");
  EXPECT_EQ(MinoSkillAssetData::GetData("C")->after, "");
}

TEST(SheetsOfTheServer, NameTheRowThatDoesntFit) {
  const auto folder = std::filesystem::temp_directory_path() / ("honeytide-sheets-" + std::to_string(getpid()));
  // In each case the first occurrence of right becomes wrong, and an empty wrong cuts the member
  // out. The error must begin with row. The files are looked up from the folder sheets, so ../
  // leads to those beside it.
  const struct {
    const char *file, *right, *wrong, *row;
  } cases[] = {
      {"items.json", R"("count":[[3],[2],[20]])", R"("count":[[3],[2]])", "RecipeAssetData, SWORD_2: "},
      {"skills.json", R"("count":[[],[[5]]])", R"("count":[[],[[]]])", "MinoSkillAssetData, SLASH: "},
      {"companions.json", R"("abilityValue":[[1,2,3,4,5]])", R"("abilityValue":[[1]])", "PetAssetData, PET_1: "},
      {"quests.json", R"("start":"12-20",)", "", "MissionAssetData, PASS_SNOW: start"},
      {"story.json", R"("tier":"100",)", "", "QuestAssetData, MQ_100: tier"},
      {"story.json", R"("value":"3",)", "", "QuestAssetData, MQ_200: value"},
      {"items.json", R"("key":"SWORD_1",)", "", "ItemAssetData, items.json: a row without key: {"},
      {"../client.txt", R"(forum",)", "forum,", "client.txt, STRING_DIC: syntax error"},
      {"../share.txt", R"([{"GOLD":)", R"([{GOLD":)", "share.txt, SIDE_QUEST_REWARD: syntax error"}};
  for (auto& [file, right, wrong, row] : cases) {
    // Each case starts from a fresh copy, so it has its own error only. The copy fails on files
    // that already exist, hence the removal at the end of the loop.
    std::filesystem::copy("server/data", folder, std::filesystem::copy_options::recursive);
    std::ifstream whole("server/data/sheets" / std::filesystem::path(file));
    std::string text{std::istreambuf_iterator<char>(whole), {}};
    // Stops when the data doesn't hold the text, as replace would throw at npos.
    ASSERT_NE(text.find(right), text.npos) << file;
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before Sheets reads it.
    std::ofstream(folder / "sheets" / file) << text.replace(text.find(right), std::strlen(right), wrong);
    try {
      const server::Sheets broken{folder.string(), "key", 0};
      ADD_FAILURE() << row;
    } catch (const std::exception& error) { EXPECT_THAT(error.what(), testing::StartsWith(row)); }
    std::filesystem::remove_all(folder);
  }
}

// The snow falls over New Year, the tide comes in March.
TEST(SheetsOfTheServer, LetFeastsReturnEachYear) {
  // A feast keeps its dates through its last day and moves on by a year the day after: on the
  // third of January the snow still has the running dates, on the fourth those of the next winter.
  const struct {
    const char *today, *snow, *tide;
  } cases[] = {{"2026-06-01", "2026-12-20 2027-01-03", "2027-03-01 2027-03-15"},
               {"2026-12-31", "2026-12-20 2027-01-03", "2027-03-01 2027-03-15"},
               {"2027-01-02", "2026-12-20 2027-01-03", "2027-03-01 2027-03-15"},
               {"2027-01-03", "2026-12-20 2027-01-03", "2027-03-01 2027-03-15"},  // the whole day long
               {"2027-01-04", "2027-12-20 2028-01-03", "2027-03-01 2027-03-15"},
               {"2027-03-15", "2027-12-20 2028-01-03", "2027-03-01 2027-03-15"},
               {"2027-03-16", "2027-12-20 2028-01-03", "2028-03-01 2028-03-15"}};
  for (auto& [today, snow, tide] : cases) {
    SCOPED_TRACE(today);
    // A DateTime counts 10000 units to the millisecond.
    const auto msOf = [](const std::string& day) {
      DateTime date;
      FromText(date, '"' + day + "T00:00:00Z\"");
      return date.utc / 10000;
    };
    const server::Sheets sheets{"server/data", "key", msOf(today)};
    for (auto& [key, days] : {std::pair("PASS_SNOW", snow), std::pair("PASS_TIDE", tide)}) {
      const auto feast = sheets.Find<MissionAssetData>(key);
      const int64_t start = feast->start->utc / 10000, end = feast->end->utc / 10000;
      // The text in days is two dates of ten characters with a blank between them, so substr(11)
      // is the last day, and the feast must still be open at 20:00 on it.
      EXPECT_TRUE(feast->IsOpen(msOf(std::string(days).substr(11)) + 20 * M::Calendar::HOUR)) << "on its last evening";
      EXPECT_EQ(M::Calendar::Format(start, "yyyy-MM-dd ") + M::Calendar::Format(end, "yyyy-MM-dd"), days);
      // The snow ends in the year after its start, yet the last moment still has the first year as
      // its ID, so New Year doesn't split the period.
      EXPECT_EQ(feast->PeriodID(end - 1), std::string(days).substr(0, 4)) << "one count from its first day to its last";
    }
  }
}
