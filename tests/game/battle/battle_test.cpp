/*
 * Checks power, life, mana and skills through the static battle and skill controls. The fixture
 * starts a windowless app, fixes the clock and registers a few skill rows; a test then sets
 * formulas, stats or presets, triggers a rebuild or a hit, and reads the results back. Formulas
 * have to be set before BattleControl::Init, which works out the first powers from them. Because
 * controls, configuration and clock are shared statics, the fixture disposes of the controls, and
 * tests clear the hooks they set.
 */
#include "game/battle/combat/battle_control.h"

#include <gmock/gmock.h>

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/actors/character.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/items/inventory/preset_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/widgets/tree_view.h"

using testing::ElementsAre;
using testing::FloatEq;

namespace {

// In milliseconds, like the cooldowns that are added to it.
constexpr int64_t noon = 1'767'268'800'000;

struct BattleTest : testing::Test {
  BattleTest() {
    App::Begin({.window = false, .frame = .02f});
    EffectValueControl::Init();
    DataControl::Init();
    TimeControl::SetTimestamp(noon);
    // The frequency list has one entry per level, starting at level 0. IDLE has none, and ODD has
    // a type that isn't known.
    SkillAssetData::SetData(boost::json::parse(R"([
      {"key":"SLASH","type":"ACTIVE","cool":3000,"frequency":[30,50]},
      {"key":"FIRE","type":"ACTIVE","cool":8000,"frequency":[10]},
      {"key":"BITE","type":"HIT","frequency":[25]},
      {"key":"IDLE","type":"ACTIVE","frequency":[]},
      {"key":"ODD","type":"SOMETIMES","frequency":[10]}])")
                                .as_array(),
                            1);
  }
  // Runs also after tests that didn't call BattleControl::Init, so Dispose has to cope with that.
  ~BattleTest() override {
    BattleControl::Dispose();
    DataControl::Dispose();
    App::End();
  }
  // Sets the final value of one of the player's own stats directly, without composing it from
  // effects.
  void Stat(const char* stat, float value) {
    EffectValueControl::SetAppliedEffectValue(*EffectValueControl::MyEffectValueSetData(), stat, value);
  }
  MinoData& Mine() { return *DataControl::MyMinoData; }
  Dict<std::string, SkillData>& Skills() { return Mine().characterData->skillMap; }
  // Makes a monster with limits of 100 life and 50 mana, set before the actor receives its data.
  Lease<Character> Fighter(const std::string& id, int hp) {
    auto data = Make<CharacterData>(SIMULATE_TYPE::MONSTER);
    data->id = id;
    data->hp = hp;
    EffectValueControl::SetAppliedEffectValue(*data->effectValueSetData, "MAX_HP", 100);
    EffectValueControl::SetAppliedEffectValue(*data->effectValueSetData, "MAX_MP", 50);
    auto actor = Object::New(id)->Add<Character>();
    actor->SetData(data);
    return actor;
  }
};

// ---------------------------------------------------------------- power

TEST_F(BattleTest, TellsOnlyABetterPower) {
  ConfigManager::EFFECT_CONST = {"ATTACK", "ARMOR_P"};
  ConfigManager::ATTACK_P_FORMULA = "ATTACK*2";
  ConfigManager::ATTACK_M_FORMULA = "0";
  ConfigManager::ARMOR_FORMULA = "ARMOR_P+0.9";
  Stat("ATTACK", 250);
  BattleControl::Init();
  EXPECT_EQ(BattleControl::TotalPower, 500);
  EXPECT_EQ(BattleControl::TopPower, 500);
  // The total follows the stat down as well as up; the top only rises. So 255 gives a total of 510
  // while the top stays at the 520 reached with 260.
  for (auto [attack, total, top] : {std::tuple{260, 520, 520}, {255, 510, 520}, {270, 540, 540}}) {
    Stat("ATTACK", static_cast<float>(attack));
    BattleControl::CheckBattlePower();
    EXPECT_EQ(BattleControl::TotalPower, total);
    EXPECT_EQ(BattleControl::TopPower, top);
  }
  BattleControl::IsCheckPower = false;
  Stat("ATTACK", 1);
  BattleControl::CheckBattlePower();
  EXPECT_EQ(BattleControl::TotalPower, 540) << "a harm that passes doesn't count";
}

TEST_F(BattleTest, KeepsPowersWithinTheirLimits) {
  ConfigManager::EFFECT_CONST = {};
  // Results are clamped to the int range. An infinite 1/0 goes to the smallest int, and 0/0, which
  // is not a number, counts as 0.
  for (auto [formula, power] : {std::pair{"10^12", 2147483647}, {"-10^12", INT_MIN}, {"1/0", INT_MIN}, {"0/0", 0}}) {
    ConfigManager::ATTACK_P_FORMULA = formula;
    ConfigManager::ATTACK_M_FORMULA = ConfigManager::ARMOR_FORMULA = "0";
    BattleControl::Init();
    EXPECT_EQ(BattleControl::AttackPPower, power) << formula;
  }
  ConfigManager::ATTACK_P_FORMULA = "5";
  BattleControl::Init();
  BattleControl::Dispose();
  ConfigManager::ATTACK_P_FORMULA = "ATTACK*";
  EXPECT_NO_THROW(BattleControl::Init()) << "a typing error must not keep players out";
  BattleControl::CheckBattlePower();
  EXPECT_FALSE(BattleControl::IsCheckPower);
}

// ---------------------------------------------------------------- life and mana

TEST_F(BattleTest, KeepsLifeAndManaWithinTheirLimits) {
  const auto foe = Fighter("s1", 90);
  const auto& data = *foe->characterData;
  // 90 plus INT_MAX must stop at the limit of 100 instead of overflowing.
  BattleControl::AddHP({}, foe, INT_MAX);
  EXPECT_EQ(data.hp, 100);
  BattleControl::RemoveHP({}, foe, -5, false, false);
  EXPECT_EQ(data.hp, 100) << "less than no harm";
  BattleControl::RemoveHP({}, foe, INT_MAX, true, true);
  BattleControl::RemoveHP({}, foe, INT_MAX, false, false);
  EXPECT_EQ(data.hp, 0);
  // 60 is cut to the limit of 50, so taking 20 leaves 30.
  BattleControl::SetMP(foe, 60);
  BattleControl::RemoveMP({}, foe, 20);
  EXPECT_EQ(data.mp, 30);
  BattleControl::SetHP({}, {}, 5);
}

TEST_F(BattleTest, LetsHitsFallOneAfterTheOther) {
  // Static, so that the lambda below can reach it without a capture.
  static Lease<Character> foe;
  foe = Fighter("s1", 50);
  CommandRecordPlayer::world = {
      .getCharacter = [](const std::string& id) { return id == "s1" ? Lease<Component>(foe) : Lease<Component>(); }};
  BattleControl::RegisterRecords();
  auto factory = Make<RecordPlayer>();
  // The first value takes 12 from 50 at once, 0 changes nothing, and a positive 7 heals 38 to 45.
  // FMP has no target and sets the mana of its sender.
  factory->PlayCommand(std::make_shared<const boost::json::value>(boost::json::parse(R"([{"items":[
    {"type":"HP","sender":"u1","target":"s1","data":{"value":["-12:C","0","7"]}},
    {"type":"FMP","sender":"s1","data":{"value":4}},
    {"type":"HP","target":"gone","data":{"value":["-5"]}}]}])")));
  EXPECT_EQ(foe->characterData->mp, 4) << "the list goes on";
  List<int> lives;
  for (int i = 0; i < 3; ++i) {
    lives.push_back(foe->characterData->hp);
    // Ten frames of 0.02 s make 0.2 s; the third value arrives between the tenth and the twentieth
    // frame.
    Driver::Frames(10);
  }
  EXPECT_THAT(lives, ElementsAre(38, 38, 45));
  CommandRecordPlayer::world = {};
}

// ---------------------------------------------------------------- skills

TEST_F(BattleTest, KeepsCooldownsOfSkillsThatStay) {
  Mine().skill["ACTIVE"].skillMap = {{"SLASH", 0}, {"FIRE", 0}, {"ODD", 0}};
  // One of three slots gets in: ODD has an unknown type, and NOT_LEARNED is not among the learned
  // skills.
  Mine().preset->skill = {{"A0", {"SLASH", true}}, {"A1", {"ODD", false}}, {"A2", {"NOT_LEARNED", false}}};
  SkillControl::BuildUserSkill(Mine());
  EXPECT_THAT(Skills().Keys(), ElementsAre("SLASH"));
  EXPECT_EQ(Skills().At("SLASH").activeTime, noon + 3000);

  TimeControl::SetTimestamp(noon + 1000);
  // Takes a quarter off cooldowns that start from now on: 8000 becomes 6000 for FIRE, and 3000
  // becomes 2250 when SLASH is reset. The one already running for SLASH keeps its end.
  Stat("COOL_SPEED", 0.25f);
  Mine().skill["ACTIVE"].skillMap["SLASH"] = 1;
  Mine().preset->skill["A1"] = {"FIRE", false};
  SkillControl::BuildUserSkill(Mine());
  EXPECT_EQ(Skills().At("SLASH").level, 1);
  EXPECT_EQ(Skills().At("SLASH").activeTime, noon + 3000) << "it was there";
  EXPECT_EQ(Skills().At("FIRE").activeTime, noon + 1000 + 6000) << "who comes in cools first";
  EXPECT_EQ(Skills().At("FIRE").presetSlot, "A1");
  // The keys are running sums of the frequencies: 50 for SLASH at level 1, then 10 more for FIRE
  // at level 0.
  EXPECT_THAT(Mine().characterData->skillRateMap.At(ACTIVE_TYPE::ACTIVE).Keys(), ElementsAre(50, 60));

  SkillControl::ResetActiveTime("SLASH");
  EXPECT_EQ(Skills().At("SLASH").activeTime, noon + 1000 + 2250);
  SkillControl::ResetActiveTime("UNKNOWN");
}

TEST_F(BattleTest, KnowsALearnedLevelAtOnce) {
  ConfigManager::ATTACK_P_FORMULA = ConfigManager::ATTACK_M_FORMULA = ConfigManager::ARMOR_FORMULA = "1";
  BattleControl::Init();
  static int heard;
  heard = 0;
  PresetControl::OnSkillChange.Add([] { ++heard; });
  Mine().preset->skill = {{"A0", {"SLASH", true}}};
  // The incoming record alone has to rebuild the skill map and raise OnSkillChange, without a call
  // to BuildUserSkill.
  Mine().SetDictionaryData("skill", {{"ACTIVE", boost::json::parse(R"({"id":"ACTIVE","skillMap":{"SLASH":1}})")}});
  EXPECT_EQ(Skills().At("SLASH").level, 1);
  EXPECT_EQ(heard, 1);
  PresetControl::OnSkillChange.Clear();
}

TEST_F(BattleTest, ListsSkillsByHowOftenTheyAreDrawn) {
  const auto rates = SkillControl::CreateSkillMap({{"SLASH", 0}, {"BITE", 3}, {"FIRE", 9}, {"GONE", 0}, {"ODD", 0}});
  const auto tree = SkillControl::CreateSkillTreeViewDataContainer(rates);
  ASSERT_EQ(tree.TreeViewItemCount(), 2);
  EXPECT_EQ(tree.GetItemDataByIndex(0)->mName, "ACTIVE");
  // ACTIVE skills show their share of the group's sum, 30 / (30 + 10). BITE is alone in its group
  // and still shows .25, its frequency of 25 out of 100.
  EXPECT_FLOAT_EQ(tree.GetItemChildDataByIndex<SkillInfoData>(0, 0)->percent, .75f);
  EXPECT_FLOAT_EQ(tree.GetItemChildDataByIndex<SkillInfoData>(0, 1)->percent, .25f) << "beyond its last level";
  EXPECT_FLOAT_EQ(tree.GetItemChildDataByIndex<SkillInfoData>(1, 0)->percent, .25f);
  // The frequencies add up to 0 here, and the share must come out as 0 rather than as a division
  // by zero.
  const auto idle = SkillControl::CreateSkillTreeViewDataContainer(SkillControl::CreateSkillMap({{"IDLE", 0}}));
  EXPECT_EQ(idle.GetItemChildDataByIndex<SkillInfoData>(0, 0)->percent, 0);
}

TEST_F(BattleTest, AddsLevelsUpToAsManyAsThereAre) {
  Dict<std::string, int> levels{{"SLASH", 1}};
  // 1 + 5 stops at 2, the number of frequencies SLASH has. FIRE was not held before, so its 4 is
  // taken over as it is.
  SkillControl::MergeSkillMap(levels, {{"SLASH", 5}, {"FIRE", 4}});
  EXPECT_EQ(levels, (Dict<std::string, int>{{"SLASH", 2}, {"FIRE", 4}}));
}

TEST_F(BattleTest, CanBeLearnedWithOneOfEachGroup) {
  DataControl::MyLoadData->inventoryData->data = {{"WOOD", 5}, {"STONE", 1}};
  MinoSkillAssetData row;
  row.goods = {{}, {{"HIDE", "WOOD"}, {"STONE"}}, {{"WOOD"}}, {{}}};
  row.count = {{}, {{1, 5}, {1}}, {{6}}, {{}}};
  // The level is the index into goods and count, so -1 and 4 lie outside. Level 0 asks for
  // nothing; level 1 is met by 5 WOOD in place of HIDE, plus 1 STONE. Level 2 wants 6 WOOD where
  // there are 5, and the empty group of level 3 can't be met.
  for (auto [level, isLearnable] : {std::pair{-1, false}, {0, true}, {1, true}, {2, false}, {3, false}, {4, false}})
    EXPECT_EQ(SkillControl::IsLearnable(row, level), isLearnable) << level;
}

TEST(Skills, AreReadAndAimedAsTheServerWantsThem) {
  // A key without a level is refused whole. A third part is the custom value, but with a fourth
  // part it stays 0.
  EXPECT_EQ(SkillControl::Parse("SLASH").key, "");
  EXPECT_EQ(SkillControl::Parse("SLASH:2").level, 2);
  EXPECT_EQ(SkillControl::Parse("SLASH:2:0.5").customValue, .5f);
  EXPECT_EQ(SkillControl::Parse("SLASH:2:0.5:1").customValue, 0);
  // ToAngle gives 90 minus the degrees, in radians: 0 becomes a quarter turn, 180 a quarter turn
  // the other way.
  constexpr float right = std::numbers::pi_v<float> / 2;
  EXPECT_THAT((List<float>{SkillControl::ToAngle(0), SkillControl::ToAngle(90), SkillControl::ToAngle(180)}),
              ElementsAre(FloatEq(right), FloatEq(0), FloatEq(-right)));
}

}
