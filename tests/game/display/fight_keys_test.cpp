/*
 * Puts a row of skill buttons on screen and checks what a player reads from it and from the skill
 * popups: cooldown, icon size, the reason for a refusal, and abilities level by level. The fixture
 * fills MyMinoData, lets BuildUserSkill turn it into the skills in use, and only then creates the
 * row. Tests then change those records, the clock or the number of buttons and read the widgets.
 * Running frames does not move the clock set by SetTimestamp, so a cooldown advances only when a
 * test sets a new time.
 */
#include "engine/sound/sound.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_popups.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/display/active_skill_ui.h"
#include "game/items/inventory/preset_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

constexpr int64_t noon = 1'767'268'800'000;

struct SkillButtons : ScreensOfGame {
  SkillButtons() {
    EffectValueControl::Init();
    DataControl::Init();
    TimeControl::SetTimestamp(noon);
    MinoData& mine = *DataControl::MyMinoData;
    mine.skill["ACTIVE"].skillMap = {{"SLASH", 0}};
    // A2 names a skill that is missing from skillMap, so its button has to stay as empty as A1 and
    // A3, which have no entry.
    mine.preset->skill = {{"A0", {"SLASH", true}}, {"A2", {"NOT_LEARNED", false}}};
    SkillControl::BuildUserSkill(mine);
    row = ActiveSkillUI::Create(false);
  }
  ~SkillButtons() override {
    // The row goes first, while the records its buttons show still exist.
    row->Close();
    DataControl::Dispose();
  }
  SkillButtonUI& Button(int i) { return *row->skillButtonUIList[i]; }
  Lease<ActiveSkillUI> row;
};

TEST_F(SkillButtons, EmptyAsTheSkillCools) {
  ASSERT_EQ(row->skillButtonUIList.size(), 4u);
  Pass(0.1f);
  // A skill that was just built starts with its whole cooldown ahead: 3.0 of 3 seconds, a cover of
  // 1. At noon + 1500 half is left, 1.5 / 3 = .5, and at noon + 3000 the text is empty rather than
  // "0.0".
  EXPECT_EQ(Button(0).tf_time->text, "3.0");
  EXPECT_FLOAT_EQ(Button(0).iconCover->amount, 1);
  EXPECT_TRUE(Button(0).onEffect->ActiveInTree());
  for (int empty : {1, 2, 3}) EXPECT_FALSE(Button(empty).iconGO->Active()) << empty;
  Picture("skill_buttons");

  TimeControl::SetTimestamp(noon + 1500);
  Pass(0.1f);
  EXPECT_EQ(Button(0).tf_time->text, "1.5");
  EXPECT_FLOAT_EQ(Button(0).iconCover->amount, .5f);
  TimeControl::SetTimestamp(noon + 3000);
  Pass(0.1f);
  EXPECT_EQ(Button(0).tf_time->text, "");
  EXPECT_EQ(Button(0).iconCover->amount, 0);

  DataControl::MyMinoData->preset->skill.Remove("A0");
  // No frame runs between this call and the check, so the icon must be gone as soon as the call
  // returns.
  PresetControl::OnSkillChange();
  EXPECT_FALSE(Button(0).iconGO->Active());
}

TEST_F(SkillButtons, FitHoweverMany) {
  // Rebuilds the row with the given number of buttons and measures an icon after layout has had a
  // frame or more to settle.
  const auto width = [&](int buttons) {
    ConfigManager::SKILL_BUTTON = buttons;
    row->SetData(false);
    Pass(0.1f);
    return Driver::Where("SkillButtonUI/iconGO").size.x;
  };
  DataControl::MyMinoData->preset->skill = {{"A0", {"SLASH", true}}};
  const float usual = width(4);
  EXPECT_FLOAT_EQ(width(5), usual);
  // Five buttons still fit at the usual size; ten must shrink to about half, give or take one
  // unit.
  EXPECT_NEAR(width(10), usual / 2, 1);
  Picture("ten_skill_buttons");
  // SKILL_BUTTON is static and outlives the test, and the first test counts on four.
  ConfigManager::SKILL_BUTTON = 4;
}

TEST_F(SkillButtons, TellWhyTheyRefuse) {
  LogMessageUI::IsEnable = true;
  const auto feed = LogMessageUI::Create();
  Pass(20);  // what others have left there
  // Lets the newest line reach the feed before its text is read.
  const auto last = [&] {
    Pass(0.5f);
    return Driver::Text("LogMessageItemUI/tf_message");
  };
  // Twenty seconds of frames have passed, yet the clock still says noon, so the skill is cooling
  // down.
  Button(0).OnClickButton();
  EXPECT_EQ(last(), MLocaleManager::Get("NOT_READY"));
  Pass(4);
  // 5000 ms is past the 3 second cooldown, which leaves mana as the next reason to refuse.
  TimeControl::SetTimestamp(noon + 5000);
  Pass(0.1f);
  Button(0).OnClickButton();
  EXPECT_EQ(last(), MLocaleManager::Get("NOT_ENOUGH_MANA"));
  // Mana is as short as before, so this also shows that a stun is reported ahead of missing mana.
  DataControl::MyMinoData->characterData->stateMap["STUN"] = {};
  Button(0).OnClickButton();
  EXPECT_TRUE(Toasts("STUN_ALERT"));
  feed->Close();
}

// ---------------------------------------------------------------- what skills do, in words

List<std::string> Lines(const Ref<Object>& parent) {
  // One string per cell, "ability|current|next", so that a whole panel can be compared in a single
  // expectation.
  List<std::string> lines;
  for (auto& cell : parent->Below<SkillAbilityCell>())
    lines.push_back(cell->tf_abillity->text + "|" + cell->tf_current->text + "|" + cell->tf_next->text);
  return lines;
}

TEST_F(SkillButtons, AreToldBesideTheirNextLevel) {
  const auto parent = Object::New("lines", MUIManager::Instance()->UICanvasTrans->object);
  parent->Add<Rect>();
  const auto tell = [&](const std::string& key) {
    const auto row = MinoSkillAssetData::GetData(key);
    // Only SLASH at level 1 is shown as evolving. The same parent is filled on each call, and the
    // exact line counts below prove that no cells of the previous skill remain.
    const bool evolves = key == "SLASH" && DataControl::MyMinoData->skill["ACTIVE"].skillMap["SLASH"] == 1;
    SkillControl::SetActiveSkillUI(evolves ? SkillAbilityCell::EVOLVE : SkillAbilityCell::NORMAL, *row, parent);
    return Lines(parent);
  };
  // FIRE is not learned: the current column holds a dash and the next one its first level.
  EXPECT_THAT(tell("FIRE"), testing::ElementsAre("Mana|-|12", "Cooldown|-|8.0s", "Magic damage|-|160% x [2 times]"));
  EXPECT_THAT(tell("SLASH"), testing::ElementsAre("Mana|5|6", "Cooldown|3.0s|3.0s", "Damage|150%|200%"));
  const auto cells = parent->Below<SkillAbilityCell>();
  EXPECT_EQ(cells[0]->tf_next->color, cells[0]->worseColor) << "it costs more";
  EXPECT_EQ(cells[2]->tf_next->color, cells[2]->betterColor);
  DataControl::MyMinoData->skill["ACTIVE"].skillMap["SLASH"] = 1;
  // Evolving may add an ability that the current level lacks, which reads "New" in place of a
  // current value.
  EXPECT_THAT(tell("SLASH"),
              testing::ElementsAre("Mana|6|8", "Cooldown|3.0s|3.0s", "Damage|200%|250%", "Causes Stun|New|1s(10%)"));
  DataControl::MyMinoData->skill["ACTIVE"].skillMap["WAVE"] = 0;
  // Level 0 is already the last one of WAVE, so MAX stands where the next value would be.
  EXPECT_EQ(tell("WAVE")[2], "Damage|300%|MAX");
}

TEST_F(SkillButtons, AreExplainedLevelByLevel) {
  SkillInfoPopup::Open({.key = "FIRE"});  // a first level of those that count from 0
  Pass(0.5f);
  const auto popup = MUIManager::GetPopup<SkillInfoPopup>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(popup->tf_level->text, "Lv 1");
  EXPECT_EQ(popup->levelContainer->Children().size(), 2u);
  popup->levelContainer->Children()[1]->Get<SkillInfoPageItemUI>()->OnClickPage();
  EXPECT_EQ(popup->tf_level->text, "Lv 2");
  EXPECT_EQ(popup->abilityContainer->Children().size(), 1u);
  Pass(0.1f);
  Picture("skill_info");
  popup->Close();
  Pass(0.5f);

  const auto list = Object::New("list", MUIManager::Instance()->UICanvasTrans->object);
  list->Add<Rect>();
  // The map counts levels from 0 while the popup counts from 1, so a stored 1 has to read "Lv 2".
  CharacterSkillInfoUI::List(SkillControl::CreateSkillMap({{"SLASH", 1}}), list);
  list->Children()[0]->Get<CharacterSkillInfoUI>()->OnClickItem();
  const auto next = MUIManager::GetPopup<SkillInfoPopup>();
  EXPECT_EQ(next->tf_level->text, "Lv 2") << "the one that was learned";
  next->Close();
  Pass(0.5f);
  CharacterSkillInfoUI::List(SkillControl::CreateSkillMap({{"FIRE", 1}, {"SLASH", 1}}), list);
  // Finds a row by its skill key. The result is dereferenced unchecked, so the key must be in the
  // list.
  const auto rowOf = [&](const std::string& key) {
    const auto rows = list->Below<CharacterSkillInfoUI>();
    return *std::ranges::find(rows, key, [](auto& row) { return row->skillInfoData->skillData.key; });
  };
  const auto touched = rowOf("FIRE");
  // Only SLASH changes its level. The FIRE row must remain the same object, not an equal new one,
  // or a press begun on it would be lost.
  CharacterSkillInfoUI::List(SkillControl::CreateSkillMap({{"FIRE", 1}, {"SLASH", 2}}), list);
  EXPECT_EQ(rowOf("FIRE"), touched) << "a finger on it has lost nothing";

  DataControl::MyMinoData->skill["ACTIVE"].skillMap["FIRST_AID"] = 0;
  DataControl::MyMinoData->preset->skill["A1"] = {"FIRST_AID", true};
  SkillControl::BuildUserSkill(*DataControl::MyMinoData);
  // Asked for twice in a row, the popup must still be there only once.
  SkillControl::ShowUserSkillPopup();
  SkillControl::ShowUserSkillPopup();
  Pass(0.5f);
  EXPECT_EQ(MUIManager::PopupCount(), 1);
  Picture("user_skills");
  MUIManager::GetPopup<UserSkillPopupUI>()->OnBack();
  Pass(0.5f);
  SkillControl::ShowUserSkillPopup();
  EXPECT_EQ(MUIManager::PopupCount(), 1) << "it opens again";
}

}
