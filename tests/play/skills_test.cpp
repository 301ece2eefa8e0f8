/*
 * Plays the skill pages and fights of a running client against a server in the same process. Input
 * goes in through Driver taps or direct calls to controls, and the outcome is read from the
 * client's controls, from the server's player and monsters, or from both. The two sides agree only
 * after some frames, so nearly every step polls before the next one relies on it. Positions are
 * held twice, which is why a test that moves the hero places him on the server and on the client.
 * Scripted hits take chance out of the fights that count health.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_equip_ui.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/display/main_menu_control.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/items/inventory/preset_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/account/user_control.h"
#include "server/fights/monsters.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

struct Skills : testing::Test {
  Evening evening;
  void SetUp() override {
    evening.EnterWorld();
    // A fatal failure here keeps gtest from running the test body, so the tests may take the game
    // menu for granted.
    ASSERT_TRUE(Driver::Until([] { return Driver::Shown("GameMenuUI/bt_menu"); }));
    Driver::Frames(120);
  }
};

}

TEST_F(Skills, AreOpenedPutOnAButtonAndTakenOff) {
  Driver::Tap("bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup/skills"));
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("MenuPopup/skills/alarmGO")) << "one can be learned, though nobody has looked yet";
  Driver::Tap("MenuPopup/skills");
  ASSERT_TRUE(UntilShown("SkillEquipUI"));
  Driver::Frames(30);
  evening.Picture("skills");

  // Looks the cell up afresh at each call instead of keeping a pointer across changes of the page.
  // Cells whose alarmUI object is off are passed over even if their key fits. Null means no match,
  // hence the ASSERT before the first use of a key.
  const auto cell = [](const std::string& key) -> SkillCell* {  // in the list
    auto page = SkillUI::ContentUI().As<SkillEquipUI>();
    for (auto& one : page->object->Below<SkillCell>())
      if (one->row && one->row->key == key && one->alarmUI->object->Active()) return one.Get();
    return nullptr;
  };
  ASSERT_TRUE(cell("FIRE"));
  cell("FIRE")->OnClickCell();
  Driver::Frames(10);
  evening.Picture("fire");
  EXPECT_EQ(Driver::Text("SkillEquipUI/tf_learn"), "Learn");
  Driver::Tap("SkillEquipUI/tf_learn");
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("SkillEquipUI/tf_learn") == "Raise"; }));
  // The same click works as a switch: it puts the skill on a button now and takes it off when
  // repeated below.
  cell("FIRE")->OnClickEquip();
  ASSERT_TRUE(Driver::Until([] { return PresetControl::IsSkillSet("FIRE"); }));
  Driver::Frames(90);
  evening.Picture("fire_learned");
  // Left to itself the skill lands on A1, the second button, and the server has stored it there
  // too.
  EXPECT_EQ(evening.Me().Model("Preset").at("skill").at("A1").at("id"), "FIRE");
  cell("FIRE")->OnClickEquip();
  ASSERT_TRUE(Driver::Until([] { return !PresetControl::IsSkillSet("FIRE"); }));
  Driver::Frames(90);
  // The button gets a name so that TapOn can find it. Index 3 counts from zero, so this is the
  // fourth one and the slot expected below is A3.
  SkillUI::ContentUI().As<SkillEquipUI>()->selectSkillContainer->Children()[3]->name = "fourth";
  TapOn("fourth");
  EXPECT_TRUE(Driver::Until([] { return PresetControl::GetSlotID("FIRE") == "A3"; })) << "an empty button takes it";
  TapOn("SkillEquipUI/bt_passive");
  Driver::Frames(10);
  ASSERT_TRUE(cell("TOUGH"));
  // A skill not yet learned shows a dash in place of its level.
  EXPECT_EQ(cell("TOUGH")->tf_title->text + ", " + cell("TOUGH")->tf_name->text, "Tough, Lv.-");
  evening.Picture("passive");
  Driver::Back();
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/activeSkillUI"));
  Driver::Frames(60);
  evening.Picture("buttons");
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Skills, EvolveAndLieInThreeSets) {
  evening.Give({{"WOOD", 1}, {"STONE", 5}});
  // The gift has to reach the client's own inventory before the page is opened.
  ASSERT_TRUE(Driver::Until([] { return DataControl::MyLoadData->inventoryData->GetValue("STONE") == 5; }));
  TapOn("bt_menu");
  TapOn("MenuPopup/skills");
  TapOn("SkillEquipUI/tf_learn");
  // The same button first raises and then evolves. Without waiting for the new label, the next tap
  // could still count as a raise.
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("SkillEquipUI/tf_learn") == "Evolve"; }));
  TapOn("SkillEquipUI/tf_learn");
  EXPECT_TRUE(UntilShown("DisappearAlertUI")) << "ten pieces of wood are missing";
  // Trades the wood, of which there is one piece, for the stones, of which there are five, so the
  // next tap can succeed.
  TapOn("SkillMaterialCell/bt_swap");
  Driver::Frames(10);
  evening.Picture("five_stones");
  TapOn("SkillEquipUI/tf_learn");
  EXPECT_TRUE(Driver::Until([] { return PresetControl::GetSkillKey(0) == "SLASH_2"; })) << "it takes the button over";
  EXPECT_EQ(Driver::Text("SkillEquipUI/tf_name"), "Deep slash");
  Driver::Frames(60);
  evening.Picture("evolved");

  SkillUI::ContentUI().As<SkillEquipUI>()->OnClickNextPreset();
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("SkillEquipUI/tf_set") == "Set 2"; }));
  // The sets are separate: what was evolved stays on the first button of set 1, and set 2 starts
  // without it.
  EXPECT_FALSE(PresetControl::IsSkillSet("SLASH_2"));
  Driver::Back();
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/activeSkillUI"));
  Driver::Frames(40);
  // The set picked on the page is also the one the display uses outside it.
  EXPECT_EQ(Driver::Text("gameActionUI/tf_skillIndex"), "2");
  const auto& buttons = MainMenuControl::gameMenuUI->activeSkillUI->skillButtonUIList;
  EXPECT_EQ(buttons[0]->Skill(), "");
  TapOn("gameActionUI/bt_skillIndex");
  TapOn("gameActionUI/bt_skillIndex");
  EXPECT_TRUE(Driver::Until([&] { return buttons[0]->Skill() == "SLASH_2"; })) << "after the third comes the first";
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Skills, CanBeLeftToTheHeroAndSoCanBlows) {
  const auto button = MainMenuControl::gameMenuUI->activeSkillUI->skillButtonUIList[0];
  // An empty time label means the skill has cooled down; the test starts from there.
  ASSERT_TRUE(Driver::Until([&] { return button->tf_time->text.empty(); }));
  const Area where = Driver::Where("GameMenuUI/SkillButtonUI/icon");
  // The skill starts out left to the hero, so the first long press turns that off and the second
  // turns it on again.
  for (const bool isOn : {false, true}) {
    // The finger stays down for 60 frames, which makes it a hold and not a tap. The tests below
    // use a plain tap to strike.
    Driver::Press(1, where.min + where.size / 2.f);
    Driver::Frames(60);
    Driver::Release(1);
    Driver::Frames(10);
    EXPECT_EQ(button->onEffect->Active(), isOn);
    // The server's copy of the switch follows later than the effect on the button, so it is
    // polled.
    EXPECT_TRUE(Driver::Until(
        [&] { return evening.Me().Model("Preset").at("skill").at("A0").at("on") == boost::json::value(isOn); }));
  }
  EXPECT_EQ(evening.Server().Count("Mino.UseSkillWithTarget"), 0) << "who holds it doesn't use it";

  server::Monster& slime = *evening.Me().place->monsters[0];
  for (const bool isOn : {false, true}) {  // at first it is
    TapOn("gameActionUI/bt_CA");
    // Only the chosen branch runs: the effect has to vanish after the first tap and return after
    // the second.
    ASSERT_TRUE(isOn ? UntilShown("gameActionUI/CAEffect") : UntilGone("gameActionUI/CAEffect"));
  }
  // Both sides put the hero two units beside the slime. The server's y is the client's z, and the
  // client's y is height, here 0.
  evening.Me().Stand(Vec2(slime.info.pos) - Vec2(2, 0));
  MinoControl::MyMino()->Warp({slime.info.pos.x - 2, 0, slime.info.pos.y});
  // The slime is made to bite the hero. Nothing is tapped after this, so any loss of its health
  // comes from the hero striking by himself.
  slime.aim = {.target = evening.Me().id, .skill = "BITE", .again = true};
  EXPECT_TRUE(Driver::Until([&] { return slime.Health() < slime.MostHealth(); })) << "whoever is hit strikes back";
}

TEST_F(Skills, FellASlimeByTheButtonsOfTheDisplay) {
  server::Monster& slime = *evening.Me().place->monsters[0];
  const std::string me = UserControl::userID();
  // Has to be set before the first blow. The losses add up to 10 + 12 + 0 + 9 + 9 = 40, the number
  // the first wait below compares with, and the zero is a blow that takes nothing.
  evening.Server().Hits(me, {"-10", "-12:C", "0", "-9", "-9"});
  const auto& mine = *MinoControl::MyMinoData()->characterData;
  const auto slash = MainMenuControl::gameMenuUI->activeSkillUI->skillButtonUIList[0];
  ASSERT_TRUE(Driver::Until([&] { return slash->tf_time->text.empty(); })) << "who comes in cools first";
  Driver::Tap("bt_weapon");
  ASSERT_TRUE(Driver::Until([&] { return slime.Health() < 40; }));
  evening.Picture("blow");
  // Taken before the tap, because falling mana is the client's sign that the skill went off.
  const int mana = mine.mp;
  Driver::Tap("SkillButtonUI/icon");  // the others are empty
  ASSERT_TRUE(Driver::Until([&] { return mine.mp < mana; }));
  Driver::Frames(5);
  evening.Picture("slash");
  EXPECT_NE(slash->tf_time->text, "") << "it cools";
  ASSERT_TRUE(Driver::Until([&] { return slime.IsDead(); }));
  // The client learns of the death later than the server and has to let go of its target by
  // itself.
  ASSERT_TRUE(Driver::Until([] { return !TargetControl::SelectedCharacter; }));
  evening.Picture("felled");
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Skills, BurnTheGround) {
  server::Monster& slime = *evening.Me().place->monsters[0];
  // A copy, so both calls that place the hero use the same point even if the slime's own position
  // changes.
  const Vec2 there = slime.info.pos;
  evening.Server().Hits(UserControl::userID(), {"-9", "-9", "-9"});  // luck may spare it
  MinoControl::LearnSkill("ACTIVE", "FIRE", 0, {0});
  // Learning has to be settled before the skill is put on a button; level index 0 is the first
  // level.
  ASSERT_TRUE(Driver::Until([] { return SkillControl::GetMinoSkillLevelIndex("FIRE") == 0; }));
  MinoControl::RegistSkill("FIRE");
  ASSERT_TRUE(Driver::Until([] { return PresetControl::IsSkillSet("FIRE"); }));
  evening.Me().Stand(there - Vec2(3, 0));
  MinoControl::MyMino()->Warp({there.x - 3, 0, there.y});
  // The second button, as FIRE was put on without naming a slot.
  const auto fire = MainMenuControl::gameMenuUI->activeSkillUI->skillButtonUIList[1];
  ASSERT_TRUE(Driver::Until([&] { return fire->tf_time->text.empty(); }));
  TargetControl::SetCurrentSpotAndEvent("s1.1", "");
  const int before = slime.Health();
  // One cast goes through stages that are awaited in turn: the gauge over the hero, the area on
  // the ground, the loss of health, and the area's removal.
  fire->OnClickButton();
  Driver::Frames(1);
  ASSERT_TRUE(Driver::Until([] { return bool(MinoControl::MyMino()->castGauge); }));
  Driver::Frames(15);
  evening.Picture("cast");
  ASSERT_TRUE(Driver::Until([] { return !SpotControl::SkillObjectDic.empty(); }));
  Driver::Frames(40);
  evening.Picture("area");
  ASSERT_TRUE(Driver::Until([&] { return slime.Health() < before; }));
  Driver::Frames(4);
  evening.Picture("burst");
  ASSERT_TRUE(Driver::Until([] { return SpotControl::SkillObjectDic.empty(); })) << "the ground is clean again";

  ASSERT_TRUE(Driver::Until([&] { return fire->tf_time->text.empty(); }));
  const int mana = evening.Me().Mana();
  fire->OnClickButton();
  ASSERT_TRUE(Driver::Until([] { return bool(MinoControl::MyMino()->castGauge); }));
  Driver::Press(1, {160, 400});
  Driver::Frames(2);
  // Drags the finger 90 pixels to the left and holds it there, so the hero walks in the middle of
  // his second cast.
  Driver::Move(1, {70, 400});
  Driver::Frames(70);
  Driver::Release(1);
  Driver::Frames(2);
  EXPECT_FALSE(MinoControl::MyMino()->castGauge) << "a step breaks the cast";
  Driver::Frames(120);
  EXPECT_TRUE(SpotControl::SkillObjectDic.empty());
  // At least as much as before, not exactly as much: a broken cast costs nothing, and mana may
  // have grown meanwhile.
  EXPECT_GE(evening.Me().Mana(), mana);
  EXPECT_EQ(MinoControl::MyMinoData()->characterData->State().Current(), SIMULATE_STATE::NONE);
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Skills, PowerFollowsGear) {
  const int armed = BattleControl::TotalPower;
  // The id is copied while the sword is still worn; once it is off, the slot can no longer be
  // asked for it.
  const std::string sword = EquipControl::GetEquipedItemData("WEAPON")->changeableItemData->id;
  EquipControl::UnEquip("WEAPON");
  ASSERT_TRUE(Driver::Until([&] { return BattleControl::TotalPower < armed; }));
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_power"), std::to_string(BattleControl::TotalPower));

  CharacterData& me = *MinoControl::MyMinoData()->characterData;
  // The sword goes back on while both harms are in force, so the power is worked out from gear and
  // harm together.
  for (const char* harm : {"SCORCHED", "DAZED"}) ExplorationStateControl::SetState(me, harm, 0);
  EquipControl::Equip(sword);
  ASSERT_TRUE(Driver::Until([&] { return !EquipControl::GetEquipedType(sword).empty(); }));
  Driver::Frames(10);
  EXPECT_LT(BattleControl::TotalPower, armed) << "as long as it hurts";
  for (const char* harm : {"SCORCHED", "DAZED"}) ExplorationStateControl::DeleteState(me, harm);
  // Read without a wait, so lifting the harms has to update the power at once, and to exactly the
  // old number with nothing of the harm left in it.
  EXPECT_EQ(BattleControl::TotalPower, armed);
}
