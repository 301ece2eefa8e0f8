/*
 * Plays a character's growth through the game's own screens, with the server's world at hand in
 * the same test: raising abilities, drinking a potion, learning and using skills, resetting and
 * rising in level. A step taps or calls the client and then waits until the answer shows in its
 * data or on the display. ASSERT stands where later steps can't do without that answer, EXPECT
 * where they can. Server state is set directly where play would take too long or hang on chance.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_popups.h"
#include "game/character/actors/bodies.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/display/main_menu_control.h"
#include "game/hero/character_potion_ui.h"
#include "game/items/inventory/preset_control.h"
#include "game/progress/reward/reward_ui.h"
#include "lib/app/application_manager.h"
#include "lib/core/model_control.h"
#include "server/changes.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Comparing with an empty list, rather than asking for its size, prints the complaints themselves
// when the check fails. TearDown also runs after an ASSERT has left the test early.
struct Growth : testing::Test {
  Evening evening;
  void SetUp() override { evening.ComeHome(); }
  void TearDown() override { EXPECT_EQ(evening.Complaints(), List<std::string>()); }
};

}

TEST_F(Growth, ByPointsPotionsAndSkillsOutlastsTheEvening) {
  // The draws are fixed before the tap, so this raise doesn't hang on chance. Further down a
  // single 0.99 makes a raise fail in the same way.
  evening.Server().TheWorld().luck.NextDraws({0.1, 0.9});
  // Both values are read before the first raise. The test then wants more power than this and
  // exactly one further Rank.Power call.
  const int told = evening.Server().Count("Rank.Power"), power = BattleControl::TotalPower;
  Driver::Tap("GameMenuUI/bt_stat");
  ASSERT_TRUE(UntilShown("CharacterStatUI"));
  Driver::Frames(20);
  Driver::Tap("CharacterStatUI/blocks[STR]/bt_up");
  ASSERT_TRUE(Driver::Until([] { return MinoControl::MyMinoData()->STR == 1; }));
  EXPECT_TRUE(Driver::Until([&] { return BattleControl::TotalPower > power; }));
  EXPECT_TRUE(Driver::Until([&] { return evening.Server().Count("Rank.Power") == told + 1; }));
  Driver::Frames(20);
  evening.Picture("stats");
  evening.Give({{"GOLD", 5000}});
  Driver::Tap("CharacterStatUI/\"x10\"");
  Driver::Tap("CharacterStatUI/blocks[CON]/bt_up");
  ASSERT_TRUE(UntilShown("StatResultBox"));
  EXPECT_EQ(Driver::Text("StatResultBox/tf_count"), "x" + std::to_string(MinoControl::MyMinoData()->CON));
  evening.Picture("ten");
  EXPECT_TRUE(UntilGone("StatResultBox"));
  Driver::Tap("CharacterStatUI/\"x1\"");
  // Back at x1 first, so that the one draw settles the one raise that follows.
  evening.Server().TheWorld().luck.NextDraws({0.99});
  Driver::Tap("CharacterStatUI/blocks[CON]/bt_up");
  EXPECT_TRUE(UntilShown("TrainFail/\"Failed\""));
  Driver::Back();
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("CharacterStatUI"));

  // Enough herbs for one raise of the potion but not for a second, which is what the cost button
  // has to show afterwards.
  evening.Give({{"HERB", 9}, {"WOOD", 9}});
  Driver::Frames(20);
  Driver::Tap("bt_potion");
  ASSERT_TRUE(UntilShown("CharacterPotionUI"));
  Driver::Frames(30);
  evening.Picture("potions");
  Driver::Tap("CharacterPotionUI/bt_up");
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->effect.Has("P_HP"); }));
  EXPECT_TRUE(Driver::Until([] { return Driver::Text("PotionAbilityCell/tf_effect").ends_with(" 60"); }));
  EXPECT_EQ(Object::All<PotionSlotCell>()[0]->cost->button->sprite, "soft") << "four herbs are left, it takes ten";
  evening.Picture("herbs_short");
  Driver::Back();

  // The level index counts from 0, so a skill just learned reads 0. Registering waits for that,
  // because the skill has to be known first.
  MinoControl::LearnSkill("ACTIVE", "HASTE", 0, {0});
  ASSERT_TRUE(Driver::Until([] { return SkillControl::GetMinoSkillLevelIndex("HASTE") == 0; }));
  MinoControl::RegistSkill("HASTE");
  ASSERT_TRUE(Driver::Until([] { return PresetControl::IsSkillSet("HASTE"); }));
  // Used only up to the restart below. After it the test asks MinoControl and DataControl afresh,
  // since the data is loaded again.
  const Ptr<CharacterData> me = MinoControl::MyMinoData()->characterData;
  me->skillMap.At("HASTE").activeTime = 0;  // nobody waits for the first time
  Driver::Frames(60);
  // Taken before the skill is used, as SWIFT changes what GetMove() gives.
  const float speed = me->GetMove();
  MainMenuControl::gameMenuUI->activeSkillUI->skillButtonUIList[1]->OnClickButton();
  ASSERT_TRUE(Driver::Until([&] { return me->stateMap.Has("SWIFT"); }));
  EXPECT_GT(me->GetMove(), speed);
  Driver::Frames(30);
  evening.Picture("haste");
  const Area icon = Driver::Where("GameMenuUI/StateListItemUI");
  // Press 1 stays down until Release(1). Holding shows CharacterStatePopupUI and letting go hides
  // it, while the short tap further down opens BuffPopup instead. The point is the icon's middle:
  // with min (40, 10) and size (20, 20) it is (50, 20).
  Driver::Press(1, icon.min + icon.size / 2.f);
  ASSERT_TRUE(UntilShown("CharacterStatePopupUI"));
  Driver::Frames(30);
  evening.Picture("held");
  Driver::Release(1);
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("CharacterStatePopupUI"));
  EXPECT_FALSE(Driver::Shown("BuffPopup")) << "who reads doesn't tap";
  Driver::Tap("GameMenuUI/StateListItemUI");
  ASSERT_TRUE(UntilShown("BuffPopup/BuffCell"));
  Driver::Frames(30);
  evening.Picture("states");
  Driver::Back();

  MinoControl::LearnSkill("ACTIVE", "FIRST_AID", 0, {0});
  ASSERT_TRUE(Driver::Until([] { return SkillControl::GetMinoSkillLevelIndex("FIRST_AID") == 0; }));
  MinoControl::RegistSkill("FIRST_AID");
  ASSERT_TRUE(Driver::Until([&] { return me->skillMap.Has("FIRST_AID"); }));
  // Health is lowered on the server itself, so there is room to heal. From 20 to at least 50 the
  // skill has to give 30 or more.
  evening.Me().Character()["hp"] = 20;
  SkillControl::ShowUserSkillPopup();
  ASSERT_TRUE(UntilShown("UserSkillItemUI"));
  Object::All<UserSkillItemUI>()[0]->OnClick();
  EXPECT_TRUE(Driver::Until([&] { return evening.Me().Health() >= 50; })) << "also where no spot is chosen";
  ASSERT_TRUE(UntilGone("UserSkillPopupUI"));

  // What is checked after the new start can't be left over on the screens: the points, the
  // potion's effect and the chosen skill have to come back with the log-in.
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  Driver::Frames(30);
  Driver::Tap("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_map"));
  EXPECT_EQ(MinoControl::MyMinoData()->STR, 1);
  EXPECT_TRUE(DataControl::MyLoadData->effect.Has("P_HP"));
  EXPECT_TRUE(PresetControl::IsSkillSet("HASTE"));
}

TEST_F(Growth, CanBeginAgain) {
  // The value is changed on the server's side, and the wait makes sure the client has it before
  // the page that resets it is opened.
  server::Changes(evening.Server().TheWorld(), evening.Me()).Field("MinoData", "STR", 700);
  ASSERT_TRUE(Driver::Until([] { return MinoControl::MyMinoData()->STR == 700; }));
  Driver::Tap("GameMenuUI/bt_stat");
  ASSERT_TRUE(UntilShown("CharacterStatUI"));
  Driver::Frames(20);
  Driver::Tap("CharacterStatUI/bt_reset");
  ASSERT_TRUE(UntilShown("statResetUI/bt_reset"));
  Driver::Frames(20);
  evening.Picture("reset");
  // Going right and back left ends on the page it started from, so the second round also proves
  // that the first left nothing behind.
  for (int time = 0; time < 2; ++time) {
    Driver::Tap("statResetUI/bt_right");
    Driver::Frames(30);
    EXPECT_FALSE(Driver::Shown("statResetUI/bt_reset")) << "the gifts of another grade are only to be seen";
    evening.Picture("reset_next");
    Driver::Tap("statResetUI/bt_left");
    Driver::Frames(30);
    EXPECT_TRUE(Driver::Shown("statResetUI/bt_reset"));
  }
  // The first visit ends with Back, which closes the reset page alone. Only the second visit taps
  // the page's own bt_reset and brings STR to 0.
  Driver::Back();
  Driver::Frames(20);
  EXPECT_FALSE(Driver::Shown("statResetUI/bt_reset"));
  EXPECT_TRUE(Driver::Shown("CharacterStatUI"));
  Driver::Tap("CharacterStatUI/bt_reset");
  ASSERT_TRUE(UntilShown("statResetUI/bt_reset"));
  Driver::Tap("statResetUI/bt_reset");
  ASSERT_TRUE(Driver::Until([] { return MinoControl::MyMinoData()->STR == 0; }));
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(60);
  evening.Picture("gifts");
}

TEST_F(Growth, IsCelebratedOnceForAllLevelsThatWaited) {
  LockControl::SetValue("LEVEL", 1);
  RewardUI::Create(KeyValueData{RewardUI::ADD_ITEM, "GOLD", 50});  // it comes with a reward, behind its popup
  // Two separate gifts lead to level 3 while RewardUI is still open. The popup may come only once
  // that is closed, and a single Back must then be enough to be rid of it.
  for (const int exp : {100, 400}) evening.Give({{"ADD_EXP", exp}});
  ASSERT_TRUE(Driver::Until([] { return MinoControl::GetLevel() == 3; }));
  EXPECT_FALSE(Driver::Shown("CharacterLvupPopup"));
  TapOn("RewardUI/bt_ok");
  ASSERT_TRUE(UntilShown("CharacterLvupPopup/CharacterLvupPopupCell"));
  Driver::Frames(60);
  evening.Picture("level");
  EXPECT_EQ(Driver::Text("CharacterLvupPopup/tf_level"), "3");
  EXPECT_EQ(Driver::Text("CharacterLvupPopupCell/tf_value"), "+4") << "the least blow is the last line";
  Driver::Back();
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("CharacterLvupPopup"));
  ModelControl::UpdateField("Preset", "pet", "PET_1");
  // Counted straight after the change, without a wait, so the pet's body has to exist at once and
  // only once.
  EXPECT_EQ(Object::All<PetBody>().size(), 1u) << "it follows me, not my picture on the popup";
}
