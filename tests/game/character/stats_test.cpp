/*
 * Checks how effect strings become stats, first on bare effect sets and then on a whole player. An
 * effect is parsed, filed under its stat and source, and composed into an applied value that is
 * composed again when its time limit passes. The player tests load the sheets, read a new player's
 * saved state, edit that JSON and push it into the client's models, from which the stats are
 * summed. The last one feeds the same state to the server's own calculation and compares the two.
 * The clock is shared, so tests that depend on time set it first.
 */
#include <gmock/gmock.h>

#include <boost/json.hpp>
#include <fstream>

#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/config_manager.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "server/fights/stats.h"
#include "server/players/player.h"
#include "server/sheets.h"
#include "tests/game/all_sheets.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr int64_t noon = 1'767'268'800'000;

// Composes one stat from effects of a single source; the final true asks for composing at once.
float Composed(List<std::string> effects, const char* stat = "S") {
  auto set = Make<EffectValueSetData>();
  EffectValueControl::AddEffectValue(*set, "A", effects, true);
  return EffectValueControl::GetAppliedValue(set, stat);
}

}

TEST(Effects, AreReadAsTheyAreWritten) {
  struct Case {
    const char* text;
    EFFECT_METHOD method;
    float value;
    int64_t start, end;
  };
  // The parts are stat, method, value and times. A single time is the end; with two, the start
  // comes first. With a sixth part the times are dropped and both stay 0.
  for (auto& [text, method, value, start, end] :
       std::initializer_list<Case>{{"S:ADD", EFFECT_METHOD::ADD, 0, 0, 0},
                                   {"S:MUL:1.5", EFFECT_METHOD::MUL, 1.5f, 0, 0},
                                   {"S:ADD:2:9", EFFECT_METHOD::ADD, 2, 0, 9},
                                   {"S:ADD:-2:5:9", EFFECT_METHOD::ADD, -2, 5, 9},
                                   {"S:ADD:2:5:9:1", EFFECT_METHOD::ADD, 2, 0, 0}}) {
    const auto effect = EffectValueControl::Parse(text, "A");
    EXPECT_EQ(std::tie(effect.type, effect.src), std::make_tuple("S", "A")) << text;
    EXPECT_EQ(std::tie(effect.method, effect.value, effect.start, effect.end), std::tie(method, value, start, end))
        << text;
  }
  // In turn: no method, a method in lower case, a number in the method's place, a value that is no
  // number, and a time that is none.
  for (const char* broken : {"S", "S:add:1", "S:2:1", "S:ADD:much", "S:ADD:1:soon"})
    EXPECT_THROW(EffectValueControl::Parse(broken, "A"), Error) << broken;
  EXPECT_EQ(EffectValueControl::GetAbilityValue("S:ADD"), 0);
  EXPECT_EQ(EffectValueControl::GetAbilityValue({"LV", "", 7}), 7);
}

TEST(Effects, ComposeAStat) {
  TimeControl::SetTimestamp(noon);
  EXPECT_EQ(Composed({}), 0);
  EXPECT_EQ(Composed({"S:ORI:100", "S:ORI:50"}), 150);
  EXPECT_EQ(Composed({"S:ORI:100", "S:ADD:20", "S:MUL:1.5"}), 170) << "what is added is not multiplied";
  // OPMUL raises and OMMUL lowers, each as a factor of its own: 100 * (1 + 0.2) * (1 - 0.5) = 60.
  EXPECT_FLOAT_EQ(Composed({"S:ORI:100", "S:OPMUL:0.2", "S:OMMUL:0.5"}), 60);
  // 1 - 1.5 would turn the original negative; the factor stops at 0, so just the added 7 is left.
  EXPECT_EQ(Composed({"S:ORI:100", "S:ADD:7", "S:OMMUL:1.5"}), 7);
  EXPECT_EQ(Composed({"S:ADD:-7"}), -7);
}

TEST(Effects, BeginAndEndByTheServersClock) {
  TimeControl::SetTimestamp(noon);
  auto set = Make<EffectValueSetData>();
  auto at = [](int64_t seconds) { return std::to_string(noon + seconds * 1000); };
  // Moves the shared clock and leaves it there, so the calls below have to go forward in time.
  auto value = [&](int64_t seconds) {
    TimeControl::SetTimestamp(noon + seconds * 1000);
    return EffectValueControl::GetAppliedValue(set, "S");
  };
  // The original 10 holds throughout. 1 is added until second 30, 4 from second 20 to 40, and 2
  // from second 10 on, since an end of 0 means none. At second 21 that makes 10 + 1 + 4 + 2 = 17.
  EffectValueControl::AddEffectValue(
      *set, "A",
      {"S:ORI:10", "S:ADD:1:" + at(-5) + ":" + at(30), "S:ADD:4:" + at(20) + ":" + at(40), "S:ADD:2:" + at(10) + ":0"},
      true);
  EXPECT_EQ(set->appliedDic.At("S").limit, noon + 10'000) << "the next change";
  EXPECT_EQ(value(0), 11);
  EXPECT_EQ(value(11), 13);
  EXPECT_EQ(value(21), 17);
  EXPECT_EQ(value(31), 16);
  EXPECT_EQ(value(41), 12);
  EXPECT_EQ(set->effectDataDic.At("S").size(), 2u) << "what is over is gone";
  // The clock now stands at second 41, so the end given here has already passed.
  EffectValueControl::AddEffectValue(*set, "B", {"T:ORI:3:" + at(0)}, true);
  EXPECT_EQ(EffectValueControl::GetAppliedValue(set, "T"), 3) << "an expired original counts once more";
  EffectValueControl::Refresh(*set, "T");
  EXPECT_EQ(EffectValueControl::GetAppliedValue(set, "T"), 0);
}

TEST(Effects, AreReplacedBySource) {
  auto set = Make<EffectValueSetData>();
  int told = 0;
  set->Subscribe([&](EffectValueSetData&, const Events&) { ++told; });
  EffectValueControl::SetEffectValue(*set, "A", {"S:ORI:1", "T:ORI:1"}, true);
  // With false the effect is filed, but nothing is composed and no subscriber is told.
  EffectValueControl::SetEffectValue(*set, "B", {"S:ORI:10"}, false);
  EXPECT_EQ(EffectValueControl::GetAppliedValue(set, "S"), 1) << "not composed yet";
  // Replaces both effects of A: S becomes 2 plus the 10 of B that was still waiting, and T loses
  // its one source.
  EffectValueControl::SetEffectValue(*set, "A", {"S:ORI:2"}, true);
  EXPECT_EQ(EffectValueControl::GetAppliedValue(set, "S"), 12);
  EXPECT_EQ(EffectValueControl::GetAppliedValue(set, "T"), 0);
  EXPECT_EQ(told, 2);
  EffectValueControl::SetAppliedEffectValue(*set, "S", 2.5f);
  EffectValueControl::SetAppliedEffectValue(*set, "NEW", 3.5f);
  // Halves round to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
  EXPECT_EQ(EffectValueControl::GetAppliedValueToInt(set, "S"), 2);
  EXPECT_EQ(EffectValueControl::GetAppliedValueToInt(set, "NEW"), 4);
  // Setting the applied value leaves the parts it was composed from as they were.
  EXPECT_EQ(set->appliedDic.At("S").ori, 12);
  // Beyond the range of int the conversion throws instead of wrapping.
  EffectValueControl::SetAppliedEffectValue(*set, "S", 3e9f);
  EXPECT_THROW(EffectValueControl::GetAppliedValueToInt(set, "S"), Error);
}

// ---------------------------------------------------------------- a player as the server keeps them

namespace {

// Holds a player's saved state as JSON that a test can edit before pushing it, and gathers what is
// logged meanwhile.
struct Player : testing::Test {
  boost::json::value state;
  List<std::string> logged;

  void SetUp() override {
    TimeControl::SetTimestamp(noon);
    LoadAllSheets();
    ConfigManager::Init();
    EffectValueControl::Init();
    DataControl::Init();
    std::ifstream file("server/data/new_player.json");
    state = boost::json::parse(std::string(std::istreambuf_iterator<char>(file), {}));
    // Set last, so that logged holds nothing from the loading above.
    LogTo([this](Level, std::string_view line) { logged.emplace_back(line); });
  }
  void TearDown() override {
    // The log function captures this fixture, so it has to be removed before the fixture is gone.
    LogTo({});
    DataControl::Dispose();
  }
  // Returns a reference into state; edits reach the models with the next Push.
  boost::json::object& Of(const char* model) { return state.at(model).as_object(); }
  void Push() {
    for (const char* model : {"LoadData", "MinoData"}) ModelControl::UpdateModel(model, state.at(model));
  }
  static int Stat(const char* stat) { return EffectValueControl::GetAppliedValueToInt(stat); }
};

}

TEST_F(Player, HasTheStatsThatTheServerComposed) {
  Push();
  const MinoData& me = *DataControl::MyMinoData;
  EXPECT_EQ(me.effectValueSetData, EffectValueControl::MyEffectValueSetData());
  EXPECT_EQ(me.characterData->effectValueSetData, me.effectValueSetData) << "one set, three owners";
  EXPECT_EQ(me.characterData->MaxHP(), 105);
  // Until here the stats are those the server sent. Refresh composes them anew from what the
  // player owns, and the result has to equal the fields that came with the record.
  EffectValueControl::Refresh();
  EXPECT_EQ(Stat("MAX_HP"), me.characterData->mHP) << "our own sum: level 100, avatar 5";
  EXPECT_EQ(Stat("MOVE"), me.characterData->move);
  EXPECT_EQ(Stat("ATTACK"), 10 + 5 + 2) << "level, sword, worn avatar";
  EXPECT_THAT(logged, ElementsAre());
}

TEST_F(Player, IsTheSumOfWhatTheyOwn) {
  auto& save = Of("LoadData");
  auto& mino = Of("MinoData");
  save["pet"] = {{"data", {{"PET_1", {{"id", "PET_1"}, {"lv", 0}}}}}};
  save["core"] = {{"C_SLIME", 1}};
  save["effect"] = {{"P_HP", 2}};
  mino["preset"].as_object()["pet"] = "PET_1,1";
  // A unit is 4 points. The two left over go to MAX_HP and ARMOR_P, which count three units, while
  // ARMOR_M counts two.
  mino["CON"] = 10;  // two whole units, two points over
  Push();
  EffectValueControl::Refresh();
  EXPECT_EQ(Stat("CON"), 2);
  EXPECT_EQ(Stat("MAX_HP"), 100 + 5 + 3 + 3 * 5) << "the first rows of a stat get the points that are over";
  EXPECT_EQ(Stat("ARMOR_P"), 3);
  EXPECT_EQ(Stat("ARMOR_M"), 2);
  EXPECT_EQ(Stat("ATTACK"), 17 + 2 + 2) << "pet and card";
  EXPECT_EQ(Stat("P_HP"), 50 + 20);

  // A single field is enough to compose its source again without a Refresh: MAX_HP loses the 15
  // from CON, and ATTACK stays as it was.
  ModelControl::UpdateField("MinoData", "CON", 0);
  EXPECT_EQ(Stat("MAX_HP"), 108) << "one input, one source";
  EXPECT_EQ(Stat("ATTACK"), 21);
  ModelControl::UpdateField("LoadData", "core", boost::json::object());
  EXPECT_EQ(Stat("ATTACK"), 19);
  ModelControl::UpdateField("LoadData", "charm", boost::json::array{"CHARM_1"});
  EXPECT_EQ(Stat("MAX_HP"), 128) << "what changes works at once";
}

TEST_F(Player, LosesOnlyWhatABrokenRowGives) {
  Of("LoadData")["avatar"].as_object()["data"].as_object()["GONE"] = {{"id", "GONE"}, {"lv", 0}};
  // The worn avatar's 2 ATTACK are lost, leaving 10 + 5, but the 5 MAX_HP for owning it remain.
  Of("MinoData")["preset"].as_object()["ava"] = "AVA_1,9";  // past its values
  Push();
  // The second push meets the same broken rows again and must not log them again.
  Push();
  EffectValueControl::Refresh();
  EXPECT_EQ(Stat("MOVE"), 4);
  EXPECT_EQ(Stat("MAX_HP"), 105);
  EXPECT_EQ(Stat("ATTACK"), 15);
  EXPECT_THAT(logged, ElementsAre(HasSubstr("GONE"), HasSubstr("AVA_1"))) << "each once";
}

TEST_F(Player, IsToldOfInSpiteOfABrokenStateOrSkill) {
  // MOVE without a method can't be parsed as an effect. Neither this nor the level below may keep
  // subscribers from being told.
  StateAssetData::GetData("STUN")->abilityList = {{"SET_EFFECT", "MOVE"}};
  Of("MinoData")["characterData"].as_object()["stateMap"] = {{"STUN", {{"end", 0}}}};
  Of("MinoData")["skill"].as_object()["ACTIVE"].as_object()["skillMap"] = {{"SLASH", 9}};  // past its frequencies
  int told = 0;
  DataControl::MyMinoData->Subscribe([&](MinoData&, const Events&) { ++told; });
  Push();
  EXPECT_EQ(told, 1);
  EXPECT_EQ(Stat("MOVE"), 4);
}

TEST_F(Player, HasADragonWhoseSkillsBeginAtOne) {
  DragonAssetData::GetData("DR_1")->skill = {"A", "B", "C"};
  DragonData dragon;
  EXPECT_TRUE(dragon.GetSkillMap().empty());
  dragon.id = "DR_1";
  dragon.skill = {2};
  // The stored levels count from 0 and the map from 1, so 2 becomes 3. Skills without a stored
  // level start at 1, and the call also fills the dragon's own list up with zeros.
  EXPECT_EQ(dragon.GetSkillMap(), (Dict<std::string, int>{{"A", 3}, {"B", 1}, {"C", 1}}));
  EXPECT_THAT(dragon.skill, ElementsAre(2, 0, 0));
}

TEST_F(Player, RisesByExperience) {
  Push();
  struct Case {
    int64_t exp;
    int level;
    int64_t start, next;
  };
  // Reaching a threshold already counts as the next level: 99 is level 1, 100 is level 2.
  // Experience past the end of the table gives 0 for all three values.
  for (auto& [exp, level, start, next] : std::initializer_list<Case>{
           {0, 1, 0, 100}, {99, 1, 0, 100}, {100, 2, 100, 500}, {150, 2, 100, 500}, {1'000'000'000, 0, 0, 0}}) {
    EXPECT_EQ(MinoControl::GetLevel(exp), level) << exp;
    EXPECT_EQ(MinoControl::GetStartLevelExp(exp), start) << exp;
    EXPECT_EQ(MinoControl::GetNextLevelExp(exp), next) << exp;
  }
  ModelControl::UpdateField("MinoData", "exp", 200);
  // Level 2 runs from 100 to 500, so 200 is (200 - 100) / 400 of the way. The call below takes an
  // amount within the level instead: 100 / 400.
  EXPECT_FLOAT_EQ(MinoControl::GetExpValue(), 0.25f);
  EXPECT_FLOAT_EQ(MinoControl::GetExpPercentFromCurrentLevel(100), 0.25f);
  MinoControl::LevelUp();
  EXPECT_EQ(Stat("MAX_HP"), 125);
}

TEST_F(Player, HasTheSameStatsHereAndOnTheServer) {
  auto& save = Of("LoadData");
  auto& mino = Of("MinoData");
  const auto read = [](const char* text) { return boost::json::parse(text); };  // something of every source
  save["avatar"] = read(R"({"data":{"AVA_1":{"id":"AVA_1","count":0,"lv":2,"soul":[]}},"link":["AVA_1"]})");
  save["pet"] = read(R"({"data":{"PET_1":{"id":"PET_1","lv":0}}})");
  save["weapon"] = read(R"(["WP_1"])");
  save["core"] = read(R"({"C_SLIME":1})");
  save["effect"] = read(R"({"P_HP":3})");
  save["artifact"] =
      read(R"({"A1":{"loc":[false],"effect":[{"type":"SET_EFFECT","sub":"MAX_HP:MUL:1.05","value":3}]}})");
  save["collect"] = read(R"({"COL1":{"WEAPON":{"i9":{"type":"SWORD_1","value":3}}}})");
  save["inventoryData"].as_object()["changeableItemDic"] = read(
      R"({"i1":{"id":"i1","key":"SWORD_1","lv":4,"addition":{"ENCHANT":[{"type":"SET_EFFECT","sub":"CRIT:ADD:2","value":0}]}}})");
  mino["preset"].as_object()["pet"] = "PET_1,1";
  mino["preset"].as_object()["wp"] = "WP_1";
  mino["STR"] = 7;
  mino["CON"] = 10;
  mino["INT"] = 5;
  mino["characterData"].as_object()["stateMap"] = read(R"({"STUN":{"end":0}})");
  StateAssetData::GetData("STUN")->abilityList = {{"SET_EFFECT", "MOVE:ADD:1"}};
  Push();
  EffectValueControl::Refresh();

  const server::Sheets sheets("server/data", "key", 0);
  // The server side has sheets of its own, so the change made to the client's STUN row has to be
  // repeated here, or MOVE would differ.
  sheets.Find<StateAssetData>("STUN")->abilityList = {{"SET_EFFECT", "MOVE:ADD:1"}};
  server::Player player;
  player.state = state.as_object();
  const server::Stats stats = server::StatsOf(player, sheets, noon);
  const auto& mine = EffectValueControl::MyEffectValueSetData()->appliedDic;
  // Keeps the comparison below from passing just because hardly any stats were composed.
  EXPECT_GT(mine.size(), 12u);
  for (auto& [stat, applied] : mine) EXPECT_FLOAT_EQ(stats[stat], applied.value) << stat;
  // A source that failed would have been skipped with a log line, so silence shows that none was
  // left out.
  EXPECT_THAT(logged, ElementsAre());
}
