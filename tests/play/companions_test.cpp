/*
 * Drives the avatar, pet, weapon look, monster card, collection and artifact pages of a running
 * client by taps, and checks the outcome in the client's data and in the server's record of the
 * same player. The fixture enters the world, waits for the island and keeps a pointer to that
 * player. A test then usually writes belongings into both sides, opens a page by name, taps, and
 * polls until the change has arrived, because an answer takes some frames. Back on the island the
 * worn things can be checked once more, and two tests restart the client to see what the server
 * has kept. When a test ends, the evening must have no complaints.
 */
#include <gtest/gtest.h>

#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/companions/artifacts/artifact_ui.h"
#include "game/companions/collections/collection_ui.h"
#include "game/companions/companion_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/weapon_looks.h"
#include "game/data/data_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/model_control.h"
#include "lib/net/answer.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/stats.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

// Polls instead of looking once, since a change of scene takes frames. The result is false if the
// mode has not come by the time Driver::Until gives up.
bool IsIn(SCENE_MODE mode) {
  return Driver::Until([=] { return SubSceneControl::state.Current() == mode; });
}

// What a summon would bring is written into the server's record and told.
void Own(server::Player& player, const char* model, const std::string& key, int count) {
  // The same record goes to both sides; with one of them left out, page and server would disagree
  // about what is owned. An entry with count 0 exists nevertheless, and LendStrengthFromSlots
  // links such entries. An older entry under the key is replaced, with its level and souls.
  json::object record{{"id", key}, {"count", count}, {"lv", 0}, {"soul", json::array()}};
  player.Model(model).at("data").as_object()[key] = record;
  ModelControl::UpdateDictionary(model, "data", {{key, record}});
}

struct Companions : testing::Test {
  Evening evening;
  // Not owned: it points into the server's world, which belongs to `evening`. A restart of the
  // client leaves it usable, and two tests rely on that.
  server::Player* player = nullptr;
  void SetUp() override {
    evening.EnterWorld();
    // A fatal failure here keeps the test body from running, so no test starts without the island
    // or with a null player.
    ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
    Driver::Frames(60);
    player = evening.Server().TheWorld().players.At(UserControl::userID()).get();
  }
  // The ASSERT ends this helper alone, not the test that called it; the steps after a page that
  // did not open still run and fail on their own.
  void Open(const char* call, const char* page) {
    OpenByName(call);
    ASSERT_TRUE(UntilShown(page));
    Driver::Frames(60);
  }
  // Presses back once, so popups must have been closed before, or the island is not reached.
  void Leave() {
    Driver::Back();
    ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
    Driver::Frames(60);
  }
  void TearDown() override { EXPECT_EQ(evening.Complaints(), List<std::string>()); }
};
// Reads through DataControl at each call, so a lambda that polls it sees a preset that was
// replaced meanwhile. It needs a player in the world, as nothing here checks for null.
const PresetData& Preset() { return *DataControl::MyMinoData->preset; }
// The client's own sum after effects, not the server's; GiveTheSameStrengthOnBothSides compares
// the two.
float Health() { return DataControl::MyMinoData->effectValueSetData->appliedDic.At("MAX_HP").value; }

TEST_F(Companions, AreWornMergedAndFollow) {
  // The copies matter for the merge further down, which uses them up to raise the level; the
  // entries start at level 0.
  for (auto key : {"AVA_2", "AVA_3", "AVA_4", "AVA_5", "AVA_6", "AVA_7"}) Own(*player, "AvatarSetData", key, 5);
  for (auto key : {"PET_1", "PET_2", "PET_3", "PET_4"}) Own(*player, "PetSetData", key, 2);

  Open("AvatarUI.SetUI(AVATAR_INFO)", "AvatarInfoUI");
  // Many cells bear this name and the tap meets the last of them, which the check below expects to
  // be AVA_3.
  Driver::Tap("AvatarFrameMiniCell");
  Driver::Frames(30);
  Driver::Tap("AvatarInfoUI/bt_equip");
  EXPECT_TRUE(Driver::Until([] { return Preset().AvatarKey() == "AVA_3"; }));
  Driver::Frames(30);
  evening.Picture("avatars");

  Driver::Tap("AvatarInfoUI/bt_merge");
  ASSERT_TRUE(UntilShown("AvatarUpgradePopup"));
  Driver::Frames(40);
  evening.Picture("merge");
  Driver::Tap("AvatarUpgradePopup/bt_upgrade");
  // One merge takes AVA_3 from level 0 to 1. The entry is looked up anew in each poll.
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->avatar->data.At("AVA_3")->lv == 1; }));
  Driver::Frames(6);
  evening.Picture("merged");
  Driver::Frames(30);
  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("AvatarUpgradePopup"); }));
  Driver::Frames(20);
  EXPECT_TRUE(Driver::Shown("AvatarInfoUI")) << "the back key closes the popup alone";
  // The cell's label counts one more than the stars lit beside the figure: with one star in the
  // colour starOn, the cell has to say 2.
  const auto& stars = AvatarUI::ContentUI().As<AvatarInfoUI>()->stars;
  const auto lit = std::ranges::count_if(stars->star, [&](auto& star) { return star->color == stars->starOn; });
  EXPECT_EQ(std::to_string(1 + lit), Driver::Text("AvatarFrameMiniCell/tf_star")) << "beside the figure as in the list";
  Leave();

  Open("PetUI.SetUI(PET_INFO)", "PetInfoUI");
  EXPECT_EQ(PetUI::ContentUI().As<PetInfoUI>()->tf_name->text, "Chick") << "the first that came";
  Driver::Tap("PetInfoUI/PetFrameMiniCell");  // the last one
  Driver::Tap("PetInfoUI/bt_fix");
  EXPECT_TRUE(Driver::Until([] { return Preset().PetLookKey() == "PET_1"; })) << "a look is kept";
  Driver::Frames(30);
  // The same button takes the look off again. This check asks petFix itself, so it does not depend
  // on what PetLookKey gives when nothing is fixed.
  Driver::Tap("PetInfoUI/bt_fix");
  EXPECT_TRUE(Driver::Until([] { return Preset().petFix.empty(); }));
  Driver::Frames(30);
  // A place on the screen instead of a name, because the name would meet the last cell. The pet
  // found here is the PET_2 that is expected after the restart.
  Driver::Tap("110,583");  // the first
  Driver::Tap("PetInfoUI/bt_equip");
  EXPECT_TRUE(Driver::Until([] { return !Preset().PetKey().empty(); }));
  Driver::Frames(30);
  evening.Picture("pets");
  Leave();
  evening.Picture("together");
  // AVA_3 is the avatar equipped above, and the 1 matches the level that the merge reached. It is
  // read from what the server keeps to show, not from the client's preset.
  EXPECT_EQ(player->shown.at("preset").at("ava"), "AVA_3,1") << "the others see it, too";

  // The client begins anew while the server in `evening` runs on, so the checks below compare a
  // freshly loaded preset with what was chosen before.
  ApplicationManager::Restart();
  ASSERT_TRUE(UntilShown("bt_start"));
  Driver::Frames(30);
  Driver::Tap("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_map"));
  EXPECT_EQ(Preset().ava, "AVA_3,1") << "a new start, and all is as it was";
  EXPECT_EQ(Preset().PetKey(), "PET_2");
}

TEST_F(Companions, OpenTheirSoulsAndPartWithCopies) {
  Own(*player, "AvatarSetData", "AVA_5", 9);
  // Gives a reference into the server's record, so one lambda serves for writing the level and for
  // reading the count later. It searches at each call, so a replaced entry does no harm.
  const auto baker = [this]() -> json::object& {
    return player->Model("AvatarSetData").at("data").at("AVA_5").as_object();
  };
  // Own starts at level 0, which is why the level is raised afterwards, first on the server and
  // then, with the whole entry, on the client.
  baker()["lv"] = 2;
  ModelControl::UpdateDictionary("AvatarSetData", "data", {{"AVA_5", baker()}});
  Open("AvatarUI.SetUI(AVATAR_INFO)", "AvatarInfoUI");
  Driver::Tap("110,583");
  Driver::Frames(10);  // the highest grade
  // At level 2 soul 4 is still shut: its popup shows the lock and not the part for opening. Soul
  // 3, tapped next, can be opened.
  TapOn("AvatarInfoUI/soulGO[4]");
  ASSERT_TRUE(UntilShown("AvatarSoulOpenPopup/lockGO"));
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("AvatarSoulOpenPopup/openGO"));
  Driver::Back();
  Driver::Frames(30);
  TapOn("AvatarInfoUI/soulGO[3]");
  // Switches the popup to its other price, so that the opening is paid in crystals and the copies
  // stay untouched for the exchange below.
  TapOn("AvatarSoulOpenPopup/bt_swap");
  EXPECT_EQ(Driver::Text("AvatarSoulOpenPopup/tf_cost"), "20") << "crystals";
  evening.Picture("soul");
  TapOn("AvatarSoulOpenPopup/tf_cost");
  EXPECT_TRUE(UntilShown("AvatarSoulOpenPopup/doneGO"));
  // The price was 20, so the 80 left mean that the player came with 100.
  EXPECT_EQ(player->Model("PropertyData").at("cash"), 80);
  Driver::Frames(30);
  Driver::Back();
  Driver::Frames(30);
  EXPECT_FALSE(Driver::Shown("AvatarInfoUI/soulLockGO[3]"));

  const int64_t gold = DataControl::MyLoadData->propertyData->gold;
  TapOn("AvatarInfoUI/bt_exchange");
  ASSERT_TRUE(UntilShown("AvatarChangePopup"));
  Driver::Frames(30);
  // More than the 9 copies owned, so the exchange has to be refused with an alert and the popup
  // has to stay, since the next number is written into it.
  Driver::Write("AvatarChangePopup/if_count", "99");
  // Ends the writing in the field; the popup itself stays open for the tap on its button.
  Driver::Back();
  Driver::Frames(10);
  TapOn("AvatarChangePopup/bt_exchange");
  EXPECT_TRUE(UntilShown("DisappearAlertUI"));
  Driver::Frames(60);
  evening.Picture("too many");
  Driver::Write("AvatarChangePopup/if_count", "4");
  Driver::Back();
  Driver::Frames(10);
  TapOn("AvatarChangePopup/bt_exchange");
  // Four copies bring 1000 gold, 250 for each. The sum is compared with the gold read before the
  // refused attempt, so a payment for the 99 would show here as well.
  EXPECT_TRUE(Driver::Until([&] { return DataControl::MyLoadData->propertyData->gold == gold + 1000; }));
  EXPECT_TRUE(UntilGone("AvatarChangePopup"));
  // 9 copies less the 4 exchanged. The refused 99 and the opened soul have taken none.
  EXPECT_EQ(baker().at("count"), 5);
  Driver::Frames(30);
  Leave();
}

TEST_F(Companions, ComeFromTheShop) {
  Open("PetUI.SetUI(PET_INFO)", "PetInfoUI");
  Driver::Tap("PetInfoUI/bt_shop");
  ASSERT_TRUE(UntilShown("ShopProductGachaCell"));
  Driver::Frames(60);
  // The pet arrives while the shop covers the page, so its cell can be seen below just if the page
  // fills its list again on coming back.
  Own(*player, "PetSetData", "PET_1", 0);
  Driver::Back();
  EXPECT_TRUE(UntilShown("PetInfoUI/PetFrameMiniCell"));
  Driver::Frames(60);
  Leave();
}

TEST_F(Companions, LendStrengthFromSlots) {
  for (auto key : {"AVA_2", "AVA_3", "AVA_4"}) Own(*player, "AvatarSetData", key, 0);
  // Level and experience are set on both sides, like the belongings. At level 2 two slots take
  // avatars, while the last one stays shut until level 4, as the alert below says.
  player->Mino()["level"] = 2;
  player->Mino()["exp"] = 100;
  ModelControl::UpdateField("MinoData", "level", 2);
  ModelControl::UpdateField("MinoData", "exp", 100);
  Open("AvatarUI.SetUI(AVATAR_INFO)", "AvatarInfoUI");
  Driver::Tap("240,50");  // the second entry of the side menu
  ASSERT_TRUE(UntilShown("AvatarLinkUI"));
  Driver::Frames(40);
  evening.Picture("slots");
  const float before = Health();
  Driver::Tap("AvatarLinkCell");  // the last one
  ASSERT_TRUE(UntilShown("DisappearAlertUI"));
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), "Opens at level 4.");
  Driver::Frames(120);
  // Chooses one avatar by hand; bt_auto then fills what is free. The result is compared as a list,
  // so the order AVA_2, AVA_4 counts, too.
  Driver::Tap("AvatarLinkUI/AvatarFrameMiniCell");
  Driver::Frames(30);
  Driver::Tap("AvatarLinkUI/bt_auto");
  Driver::Frames(30);
  evening.Picture("linked");
  // Thirty frames after the last tap the choice still lives on the page alone. The poll that
  // follows waits for it to be saved without anyone leaving the page.
  EXPECT_TRUE(DataControl::MyLoadData->avatar->link.empty()) << "one may go on choosing";
  EXPECT_TRUE(Driver::Until([] {
    return DataControl::MyLoadData->avatar->link == List<std::string>{"AVA_2", "AVA_4"};
  })) << "also if the game is closed on this page";
  Leave();
  EXPECT_GT(Health(), before);

  Open("AvatarUI.SetUI(AVATAR_LINK)", "AvatarLinkUI");
  // The restart follows at once, before the delay seen above has passed, so the empty list on the
  // server shows that leaving by restart saves the choice as well.
  Driver::Tap("AvatarLinkUI/bt_remove");
  ApplicationManager::Restart();  // leaves the page, too
  ASSERT_TRUE(UntilShown("bt_start"));
  Driver::Frames(60);
  EXPECT_TRUE(player->Model("AvatarSetData").at("link").as_array().empty());
}

TEST_F(Companions, CarryTheWeaponThatOneLikes) {
  Open("AvatarUI.SetUI(AVATAR_WEAPON)", "AvatarWeaponUI");
  EXPECT_TRUE(Object::Any<AvatarWeaponCell>()->boarder->sprite.starts_with("FRAME_AVA_"));
  evening.Picture("looks");
  Driver::Tap("AvatarWeaponUI/bt_open");
  ASSERT_TRUE(UntilShown("ConfirmUsePopup"));
  Driver::Frames(30);
  evening.Picture("price");
  Driver::Tap("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(UntilShown("AvatarWeaponUI/bt_equip"));
  Driver::Frames(30);
  Driver::Tap("AvatarWeaponUI/bt_equip");
  EXPECT_TRUE(Driver::Until([] { return Preset().WeaponLookKey() == "WP_1"; }));
  Driver::Frames(30);
  Driver::Tap("AvatarWeaponUI/bt_hide");
  EXPECT_TRUE(Driver::Until([] { return Preset().WeaponLookKey().empty(); }));
  // An empty look key could also mean that no look was chosen, so the object in the hand is
  // checked, too.
  EXPECT_FALSE(MinoControl::MyMino()->minoBody->weaponGO->Active()) << "nor is the plain sword in the hand";
  Driver::Frames(30);
  evening.Picture("hidden");
  Leave();
}

TEST_F(Companions, CardsCountWhoFell) {
  // Written into the server's record alone; unlike in Own, no update is passed to the client here.
  player->Model("LoadData").at("kill").as_object()["C_SLIME"] = 10;
  Own(*player, "PetSetData", "PET_1", 1);
  Open("MonsterCoreUI.SetUI(CORE)", "MonsterCardUI");
  evening.Picture("cards");
  Driver::Tap("MonsterCardUI/bt_complete");
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->core.Has("C_SLIME"); }));
  Driver::Frames(30);
  evening.Picture("completed");
  const auto wood = [] { return DataControl::MyLoadData->inventoryData->GetValue("WOOD"); };
  // Turns to the other price, which is wood. The next draw takes what a new player has down to 0,
  // and the one after it must therefore end in an alert.
  TapOn("MonsterCardUI/bt_other");
  TapOn("MonsterCardUI/bt_complete");
  EXPECT_TRUE(Driver::Until([&] { return wood() == 0; })) << "drawn again, for the other price";
  Driver::Frames(60);
  TapOn("MonsterCardUI/bt_complete");
  EXPECT_TRUE(UntilShown("DisappearAlertUI"));
  Driver::Tap("MonsterCardUI/bt_source");
  ASSERT_TRUE(UntilShown("MonsterSourcePopup/ItemSourceCell"));
  Driver::Frames(30);
  evening.Picture("source");
  Driver::Back();
  Driver::Frames(30);
  Driver::Tap("MonsterCardUI/bt_chapter3");
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("MonsterCardUI/detailGO")) << "of those who wear a crown";
  evening.Picture("crowned");
  Driver::Tap("MonsterCardUI/bt_chapter2");
  Driver::Frames(30);
  evening.Picture("far lands");
  Driver::Tap("MonsterCardUI/bt_source");
  ASSERT_TRUE(UntilShown("MonsterSourcePopup/ItemSourceCell"));
  Driver::Frames(30);
  Driver::Tap("MonsterSourcePopup/ItemSourceCell/bt_move");
  Driver::Frames(90);
  evening.Picture("map");
  EXPECT_FALSE(Driver::Shown("MonsterSourcePopup"));
  // The move to the map leaves more than one page to close, so back is pressed until the island is
  // current; Leave would press it once.
  while (SubSceneControl::state.Current() != SCENE_MODE::ISLAND) {
    Driver::Back();
    Driver::Frames(60);
  }

  Open("PetUI.SetUI(PET_ILLUST)", "PetCardUI");
  Driver::Tap("PetCardUI/bt_complete");
  // Cards of pets and of monsters are kept in the same `core`, told apart by their keys.
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->core.Has("PET_1"); }));
  Driver::Frames(30);
  evening.Picture("pet cards");
  Leave();
}

TEST_F(Companions, BooksTakeThingsAndGiveThemBack) {
  // The id i7 is also the key in the dictionary, while "key" names the kind of sword. Level 3
  // serves as a mark by which the sword is known again when the book gives it back.
  const json::object sword{{"id", "i7"}, {"key", "SWORD_1"}, {"skin", nullptr}, {"addition", json::object()},
                           {"lv", 3},    {"l", false},       {"s", true}};
  player->Model("InventoryData").at("changeableItemDic").as_object()["i7"] = sword;
  ModelControl::UpdateDictionary("InventoryData", "changeableItemDic", {{"i7", sword}});
  Open("CollectionUI.SetUI(COLLECT_TAB_0)", "CollectionSetUI");
  evening.Picture("books");
  const auto& collected = DataControl::MyLoadData->collect;
  // The first round is to meet the sword. Once that lies in the book it has left the inventory,
  // and the same tap then meets a material.
  for (const char* kind : {"WEAPON", "MATERIAL"}) {  // a tap on one of many meets the last
    Driver::Tap("CollectionSetUI/inventoryGO/InventoryItemCell");
    ASSERT_TRUE(UntilShown("ItemPopup/tf_collect"));
    Driver::Frames(30);
    evening.Picture("offered");
    Driver::Tap("ItemPopup/tf_collect");
    ASSERT_TRUE(UntilShown("MConfirm"));
    Driver::Frames(30);
    Driver::Tap("MConfirm/tf_ok");
    // Has comes before At, so the book is not asked for before its first entry exists.
    EXPECT_TRUE(Driver::Until([&] { return collected.Has("COL1") && collected.At("COL1").Has(kind); })) << kind;
    Driver::Frames(40);
  }
  evening.Picture("filled");
  EXPECT_TRUE(Driver::Shown("CollectionSetItem/gains/AbilityCell")) << "what the first book gives";
  CollectionUI::SetUI("COLLECT_TAB_1");
  Driver::Frames(30);
  Driver::Tap("CollectionSetUI/inventoryGO/InventoryItemCell");
  ASSERT_TRUE(UntilShown("ItemPopup/tf_collect"));
  Driver::Frames(30);
  // No confirmation may follow here: the thing does not suit the books of this tab, and the
  // refusal has to come at once.
  Driver::Tap("ItemPopup/tf_collect");
  ASSERT_TRUE(UntilShown("DisappearAlertUI"));
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), "These collections take another grade.");
  Driver::Back();
  Driver::Frames(30);
  CollectionUI::SetUI("COLLECT_TAB_0");
  Driver::Frames(30);
  Driver::Tap("CollectionSetUI/tabItemList[1]");
  Driver::Frames(30);
  evening.Picture("sums");
  Driver::Tap("369,976");  // the first slot
  ASSERT_TRUE(UntilShown("ItemPopup/tf_collect"));
  Driver::Frames(30);
  // The same label that gave the sword to the book now takes it back, as the popup was opened from
  // a filled slot.
  Driver::Tap("ItemPopup/tf_collect");
  ASSERT_TRUE(UntilShown("MConfirm"));
  Driver::Frames(30);
  Driver::Tap("MConfirm/tf_ok");
  // It has to return under its old id and with its old level, not as a new sword of the same kind.
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->inventoryData->changeableItemDic.Has("i7"); }));
  EXPECT_EQ(DataControl::MyLoadData->inventoryData->changeableItemDic.At("i7")->lv, 3);
  Driver::Frames(30);
  Leave();
}

TEST_F(Companions, ArtifactsKeepWhatIsLocked) {
  Open("ArtifactUI.SetUI(INFO)", "ArtifactInfoUI");
  Driver::Tap("ArtifactInfoUI/bt_change");  // five pieces of wood are what a new player has
  ASSERT_TRUE(UntilShown("ArtifactOptionCell/effect")) << "new options light up";
  EXPECT_EQ(Object::All<ArtifactInfoUI>()[0]->bt_change->sprite, "soft") << "and there is no wood for others";
  Driver::Frames(30);
  // A tap on an option locks it. The name meets the last option, so the test asks for any lock,
  // not for a certain place.
  Driver::Tap("ArtifactOptionCell");
  EXPECT_TRUE(Driver::Until([] {
    const auto& locks = DataControl::MyLoadData->artifact.At("A1").loc;
    return std::find(locks.begin(), locks.end(), true) != locks.end();
  }));
  Driver::Frames(30);
  evening.Picture("artifacts");
  TapOn("ArtifactInfoUI/bt_odds");
  EXPECT_TRUE(UntilShown("OptionInfoPopup"));
  Driver::Frames(40);
  evening.Picture("odds");
  Driver::Back();
  Driver::Frames(40);
  Driver::Tap("270,737");  // the first option; a tap on one of many met the last
  // Exactly two: the second lock is added and the first is kept, also after the popup with the
  // odds was open.
  EXPECT_TRUE(Driver::Until([] {
    const auto& locks = DataControl::MyLoadData->artifact.At("A1").loc;
    return std::count(locks.begin(), locks.end(), true) == 2;
  }));
  Driver::Frames(30);
  // The wood is gone as well, yet the alert must speak of the locks, so these have to be looked at
  // before the price.
  Driver::Tap("ArtifactInfoUI/bt_change");
  ASSERT_TRUE(UntilShown("DisappearAlertUI"));
  EXPECT_EQ(Driver::Text("DisappearAlertUI/tf_title"), "Unlock a power first.");
}

// Whoever adds a row is tested by it: no page, no cell may complain.
TEST_F(Companions, EachHasItsPage) {
  for (auto& key : AvatarAssetData::GetKeyList()) Own(*player, "AvatarSetData", key, 99);
  for (auto& key : PetAssetData::GetKeyList()) Own(*player, "PetSetData", key, 99);
  // Clicks through a list and returns how many cells it had, to be compared with the rows of the
  // sheet. The page is fetched anew for each cell, as a click may rebuild it; the number is taken
  // once, so the list must not shrink meanwhile.
  const auto touchAll = [](auto onePage, auto touch) {
    size_t count = 0;
    const size_t all = onePage()->itemContainer->Children().size();
    for (; count < all; ++count) {
      touch(*onePage()->itemContainer->Children()[count]);
      Driver::Frames(5);
    }
    return count;
  };
  Open("AvatarUI.SetUI(AVATAR_INFO)", "AvatarInfoUI");
  // OnClick is called directly instead of tapping, so that cells scrolled out of sight are
  // reached, too.
  EXPECT_EQ(touchAll([] { return AvatarUI::ContentUI().As<AvatarInfoUI>(); },
                     [](Object& cell) { cell.Get<AvatarFrameMiniCell>()->OnClick(); }),
            AvatarAssetData::dataDic.size());
  evening.Picture("avatar");
  Driver::Tap("AvatarInfoUI/bt_exchange");
  ASSERT_TRUE(UntilShown("AvatarChangePopup"));
  Driver::Frames(30);
  Driver::Write("AvatarChangePopup/if_count", "7");
  Driver::Frames(30);
  evening.Picture("exchange");
  Driver::Back();  // ends the writing
  Driver::Frames(10);
  Driver::Back();
  Driver::Frames(30);
  Driver::Tap("194,583");  // the second one has souls
  Driver::Frames(10);
  Driver::Tap("AvatarInfoUI/soulGO[3]");
  Driver::Frames(40);
  evening.Picture("soul");
  Driver::Back();
  Driver::Frames(30);
  AvatarUI::SetUI("AVATAR_WEAPON");
  Driver::Frames(30);
  EXPECT_EQ(touchAll([] { return AvatarUI::ContentUI().As<AvatarWeaponUI>(); },
                     [](Object& cell) { cell.Get<AvatarWeaponCell>()->OnClickItem(); }),
            WeaponAssetData::dataDic.size());
  Leave();
  Open("PetUI.SetUI(PET_INFO)", "PetInfoUI");
  EXPECT_EQ(touchAll([] { return PetUI::ContentUI().As<PetInfoUI>(); },
                     [](Object& cell) { cell.Get<PetFrameMiniCell>()->OnClick(); }),
            PetAssetData::dataDic.size());
  if (auto popup = MUIManager::ShowPopup<PetInfoPopup>()) popup->SetData(Pets::Set()->data.At("PET_2"));
  Driver::Frames(40);
  evening.Picture("pet");
  Driver::Back();
  Driver::Frames(30);
  Leave();
}

// One of every kind: the client adds up the same strength as the server.
TEST_F(Companions, GiveTheSameStrengthOnBothSides) {
  for (auto key : {"AVA_2", "AVA_5"}) Own(*player, "AvatarSetData", key, 20);
  Own(*player, "PetSetData", "PET_2", 20);
  evening.Give({{"WOOD", 500}, {"CASH", 900}});
  // Sends one request by name and waits for its answer. The empty optional means that none has
  // come yet, which is kept apart from a refusal; both fail the test without ending it.
  const auto ask = [](auto... arguments) {
    std::optional<bool> isDone;
    Ask(arguments...)->Send([&isDone](JSONResponse& answer) { isDone = answer.IsSuccess(); });
    EXPECT_TRUE(Driver::Until([&] { return isDone.has_value(); }) && *isDone);
  };
  using Keys = List<std::string>;
  // Two merges lift both from level 0 to 2, the level at which AVA_5 could open soul 3 in the test
  // above; the requests for soul 3 below come after them for that reason.
  for (int i = 0; i < 2; ++i) {
    ask("Avatar.Merge", "AVA_2");
    ask("Pet.Merge", "PET_2");
  }
  ask("Avatar.SetAvatar", "AVA_2");
  ask("Pet.SetPet", "PET_2");
  ask("Avatar.Links", Keys{"AVA_5"});
  ask("Avatar.SoulOpen", "AVA_2", "3", "CASH");
  ask("Pet.SoulOpen", "PET_2", "3", "PET");
  ask("Avatar.OpenWeapon", "WP_2");
  ask("Avatar.SetWeapon", "WP_2");
  ask("Mino.ActiveCore", "C_WOLF", 2);
  ask("Pet.ActiveCore", "PET_2", 1);
  ask("Artifact.Change", "A1");
  ask("Artifact.Change", "A2");
  ask("Item.CollectAdd", "COL1", "MATERIAL", "WOOD");
  Driver::Frames(30);
  const auto& world = evening.Server().TheWorld();
  // Computed by the server from its own sheets and clock, after the frames above have let the last
  // updates reach the client.
  const auto stats = player->StatsAt(world.sheets, world.clock.Now());
  for (const char* stat : {"MAX_HP", "ATTACK", "ARMOR_P", "CRIT", "ACCURACY", "EVASION"})
    EXPECT_EQ(EffectValueControl::GetAppliedValueToInt(stat), stats.Whole(stat)) << stat;
  // Two sides that both left out the gains would agree as well, so the health must also exceed a
  // fixed bound.
  EXPECT_GT(stats.Whole("MAX_HP"), 150);
}

}
