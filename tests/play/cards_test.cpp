/*
 * Plays the game through its windows to check the cards that describe oneself, another player and
 * a monster, and what they lead to. The steps tap a widget by its path, wait until the next window
 * is shown and take a picture. A step relies on the windows that the steps before it left open, so
 * their order matters. ASSERT stops a test where the next taps would find nothing to hit, while
 * EXPECT notes a difference and goes on.
 */
#include <gtest/gtest.h>

#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/hero/character_popups.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/source_item_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/social/people/friends_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "game/world/places/player_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// GoogleTest builds a new fixture for each test, so each has an Evening of its own, already at
// home when the body starts.
struct CardsOf : testing::Test {
  Evening evening;
  void SetUp() override { evening.ComeHome(); }
  // Runs even when an ASSERT has ended the body early, so complaints gathered until then are
  // reported too.
  void TearDown() override { EXPECT_EQ(evening.Complaints(), List<std::string>()); }
  void Look(const char* name) {  // when everything has arrived
    Driver::Frames(60);
    evening.Picture(name);
  }
  // The 40 frames give a window time to go, so a check for its absence can follow directly.
  static void Back() {
    Driver::Back();
    Driver::Frames(40);
  }
};

}

TEST_F(CardsOf, MyselfLeadToWhatICanDo) {
  Driver::Tap("GameMenuUI/bt_me");
  ASSERT_TRUE(UntilShown("MyCharacterPopupUI"));
  Look("me");
  Driver::Tap("MyCharacterPopupUI/smallItemUI");
  ASSERT_TRUE(UntilShown("bt_unequip"));
  Driver::Frames(30);
  // The sword has to come off first: further down, the tap on typeIcon leads to the bag because
  // that place is empty.
  Driver::Tap("bt_unequip");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("MyCharacterPopupUI/smallItemUI"); })) << "the sword is off";
  Back();
  Look("unarmed");
  Driver::Tap("MyCharacterPopupUI/typeIcon");
  ASSERT_TRUE(UntilShown("InventoryEquipUI")) << "an empty place leads to the bag";
  Driver::Frames(40);
  Back();
  Driver::Tap("MyCharacterPopupUI/bt_more");
  ASSERT_TRUE(UntilShown("CharacterAbillityUI"));
  Look("strength");
  Back();
  Driver::Tap("MyCharacterPopupUI/bt_chances");
  ASSERT_TRUE(UntilShown("CharacterSkillPopupUI/CharacterSkillInfoUI"));
  Look("skills_by_occasion");
  Back();
  EXPECT_FALSE(Driver::Shown("CharacterSkillPopupUI"));
  Driver::Tap("MyCharacterPopupUI/bt_skill");
  ASSERT_TRUE(UntilShown("SkillEquipUI"));
  Driver::Frames(40);
  Back();
  EXPECT_TRUE(Driver::Shown("MyCharacterPopupUI"));
  Back();
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_me"));
}

TEST_F(CardsOf, AnotherPlayerOpenFromAfarAndInTheirPlace) {
  // An ASSERT in a lambda leaves only the lambda: if the name never arrives, the test is marked as
  // failed but goes on after the call.
  const auto read = [&](const char* picture) {
    CharacterPopupUI::Create("mia");
    Driver::Frames(20);
    ASSERT_TRUE(Driver::Until([] { return Driver::Text("CharacterPopupUI/tf_userName") == "Mia"; }));
    EXPECT_NE(Driver::Text("CharacterPopupUI/tf_level"), "");
    Look(picture);
  };
  SubSceneControl::ShowScene(SCENE_MODE::SKILL);
  ASSERT_TRUE(UntilShown("SkillEquipUI"));
  Driver::Frames(40);
  read("mia_from_afar");
  Driver::Tap("CharacterPopupUI/bt_close");
  Driver::Frames(40);
  EXPECT_FALSE(Driver::Shown("CharacterPopupUI"));
  EXPECT_TRUE(Driver::Shown("SkillEquipUI")) << "the card alone has closed";
  Back();

  PlaceControl::GoToHome();
  // The current place can be null during the journey, hence the check before minoDic is read.
  ASSERT_TRUE(Driver::Until([] {
    const auto& here = PlaceControl::CurrentPlaceInfoData;
    return here && here->minoDic.Has("mia");
  }));
  Driver::Frames(120);
  read("mia_here");
  Driver::Tap("CharacterPopupUI/bt_addFriends");
  EXPECT_TRUE(UntilShown("CharacterPopupUI/bt_follow")) << "she likes everybody";
  Look("mia_my_friend");
  Driver::Tap("CharacterPopupUI/bt_chat");
  ASSERT_TRUE(UntilShown("chatSceneUI/bt_send"));
  Driver::Frames(40);
  EXPECT_FALSE(Driver::Shown("CharacterPopupUI"));
  Back();
  EXPECT_TRUE(Driver::Shown("GameMenuUI/bt_me"));
}

TEST_F(CardsOf, OneAfterTheOtherShowTheLast) {
  const auto card = CharacterPopupUI::Create(UserControl::userID());
  Look("me_as_others_see_me");
  EXPECT_FALSE(Driver::Shown("CharacterPopupUI/bt_chat"));
  // No frame passes between the two ids, so the card has to drop the first and keep to the second.
  // A card holds the player data it shows: what was replaced must be gone, and Mia's goes when the
  // card closes.
  card->SetData("nobody");
  card->SetData("mia");  // whose records come late
  Driver::Frames(60);
  EXPECT_EQ(Driver::Text("CharacterPopupUI/tf_userName"), "Mia");
  EXPECT_FALSE(PlayerControl::GetPlayerData("nobody"));
  Back();
  EXPECT_FALSE(PlayerControl::GetPlayerData("mia")) << "nobody looks at her any more";
}

TEST_F(CardsOf, MonstersAreFoundByWhatTheyLeaveAndCloseOneAfterTheOther) {
  Ptr<MonsterAssetData> mossy;  // the first that has a state
  for (auto [key, monster] : MonsterAssetData::dataDic)
    if (!mossy && !monster->stateList.empty()) mossy = monster;
  // Works backwards from the monster: an item from its loot must name that monster among its
  // sources.
  const std::string leaves = LootAssetData::GetData(mossy->key)->resultMap.begin()->first;
  ItemInfoControl::OnClickItem(Make<InvenItemData>(leaves, 1));
  Driver::Frames(40);
  Driver::Tap("bt_source");
  ASSERT_TRUE(UntilShown("ItemSourcePopup/ItemSourceCell"));
  ShowFrom(Object::All<SourceItemUI>()[0]->object->Parent(), {0, 0});  // they come after the places
  ASSERT_TRUE(UntilShown("ItemSourcePopup/SourceItemUI"));
  Look("sources");
  // Gives the monster's row a name of its own, so that a path can single it out among rows that
  // look alike.
  for (auto& row : Object::All<SourceItemUI>())
    if (row->tf_name->text.ends_with(MLocaleManager::Get(mossy->key))) row->object->name = "mossy";
  Driver::Tap("mossy/bt_move");
  ASSERT_TRUE(UntilShown("MonsterInfoPopupUI/StateListItemUI"));
  Look("mossback");
  Driver::Tap("MonsterInfoPopupUI/CharacterSkillInfoUI");
  ASSERT_TRUE(UntilShown("SkillInfoPopup"));
  Look("skill");
  Back();
  EXPECT_FALSE(Driver::Shown("SkillInfoPopup"));
  const Area icon = Driver::Where("MonsterInfoPopupUI/StateListItemUI");
  // Holds the centre of the icon: with min (100, 40) and size (20, 10) that is (110, 45). Finger 1
  // stays down while the popups open and close, and is lifted only at the end.
  Driver::Press(1, icon.min + icon.size / 2.f);
  ASSERT_TRUE(UntilShown("CharacterStatePopupUI"));
  Look("state");
  Back();
  EXPECT_FALSE(Driver::Shown("CharacterStatePopupUI")) << "goes with the popup that its icon is on";
  EXPECT_FALSE(Driver::Shown("MonsterInfoPopupUI"));
  Driver::Release(1);
  Driver::Frames(2);
}
