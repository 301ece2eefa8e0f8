// What the pages show doesn't depend on what happened meanwhile: a second look, a restart, a journey, another language,
// an hour asleep. And who comes next on the same device sees nothing of whoever played before.
#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "engine/ui/input.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/auth_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/look.h"
#include "tests/play/noon.h"
#include "tests/play/tour.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

// A name without a dot is a scene for ShowSceneInvoke, one with a dot goes to OpenByName. The
// string is also the key under which Read keeps the look.
constexpr const char* pages[] = {"CHARACTER",
                                 "CharacterStatUI.Open()",
                                 "SkillUI.SetUI(SKILL_EQUIP)",
                                 "CHARACTER_CUSTOM",
                                 "InventoryUI.SetUI(EQUIP)",
                                 "InventoryUI.SetUI(REINFORCE)",
                                 "InventoryUI.SetUI(ENCHANT)",
                                 "InventoryUI.SetUI(RESTORE)",
                                 "CraftUI.SetUI(ITEM)",
                                 "CraftUI.SetUI(EQUIP)",
                                 "AvatarUI.SetUI(AVATAR_INFO)",
                                 "AvatarUI.SetUI(AVATAR_LINK)",
                                 "AvatarUI.SetUI(AVATAR_WEAPON)",
                                 "PetUI.SetUI(PET_INFO)",
                                 "PetUI.SetUI(PET_ILLUST)",
                                 "ArtifactUI.SetUI(INFO)",
                                 "MonsterCoreUI.SetUI(CORE)",
                                 "CollectionUI.SetUI(COLLECT_TAB_0)",
                                 "ShopUI.SetUI(GACHA)",
                                 "ShopUI.SetUI(PREMIUM)",
                                 "ShopUI.SetUI(PRODUCT)",
                                 "ShopUI.SetUI(RECHARGE)",
                                 "EVENT",
                                 "TIME_PACK",
                                 "ExchangeUI.SetUI(BUY)",
                                 "ExchangeUI.SetUI(SELL)",
                                 "ExchangeUI.SetUI(HISTORY)",
                                 "MAIN_QUEST",
                                 "QUEST",
                                 "DungeonUI.SetUI(LEVEL)",
                                 "MISSION",
                                 "AchieveUI.SetUI(ACHIEVE)",
                                 "PassUI.SetUI(ATTEN)",
                                 "PassUI.SetUI(LEVEL)",
                                 "PassUI.SetUI(EVENT)",
                                 "MailUI.SetUI(MAIL_COMMON)",
                                 "MailUI.SetUI(MAIL_SHOP)",
                                 "FRIENDS",
                                 "RankUI.SetUI(POWER)",
                                 "RankUI.SetUI(LEVEL)",
                                 "RankUI.SetUI(PVP)",
                                 "PvpUI.SetUI(PVP_LOG)",
                                 "GuildUI.SetUI(GUILD_MAIN)",
                                 "GuildUI.SetUI(GUILD_LIST)",
                                 "GuildUI.SetUI(GUILD_RANK)",
                                 "GuildUI.SetUI(GUILD_DUNGEON)",
                                 "GuildWarUI.SetUI(GUILD_WAR_MAIN)",
                                 "MAP",
                                 "SUB_MENU",
                                 "SettingUI.SetUI(GAME)"};

// These are compared with the beginning of a page's name: "Inventory" stands for all four
// InventoryUI pages, while the AvatarUI pages are spelled out, which leaves AVATAR_LINK untouched.
constexpr std::string_view choices[] = {
    "Inventory", "Craft",    "AvatarUI.SetUI(AVATAR_INFO)",   "Pet",
    "Monster",   "Artifact", "AvatarUI.SetUI(AVATAR_WEAPON)", "Collection"};  // where a touch only chooses

// Read goes through all pages and keeps what each shows, and ExpectToShow reads them again and
// compares. Members are made in the order they are declared, so noon has to stay above evening:
// the hour must be set before the evening begins.
struct Pages : testing::Test {
  Noon noon;
  Evening evening;

  static void TouchACell() {  // the last one in sight: what was chosen is forgotten when the page closes
    std::optional<Vec2> place;
    // Each match overwrites the one before, so the last remains. The tap waits until the loop is
    // over, and with no cell in reach nothing is touched.
    for (auto& [button, pixel, name] : ButtonsInReach())
      if (const auto item = button->Above<MUIItem>(); item && item->object->name.ends_with("Cell")) place = pixel;
    if (!place) return;
    Driver::Tap(*place);
    Driver::Frames(20);
  }
  // Leaves each page again before it opens the next, so it can be called wherever the game stands
  // in the world with nothing open.
  std::map<std::string, Look> Read() {
    std::map<std::string, Look> all;
    for (const std::string page : pages) {
      if (page.find('.') == page.npos)
        SubSceneControl::ShowSceneInvoke(page);
      else
        OpenByName(page);
      Driver::Frames(30);
      AwaitAnswers();
      Driver::Frames(5);  // lists that the cloud has
      for (auto& line : LookAround()) all[page].push_back(Lasting(line));
      const bool isKept = page.find("LINK") != page.npos;  // a friend once linked stays so
      // The touch comes after the look was taken. If the choice outlived the page, the next Read
      // would show it as a change.
      if (!isKept && std::ranges::any_of(choices, [&](auto& room) { return page.starts_with(room); })) TouchACell();
      for (auto& list : Object::All<Scroll>()) list->SetShare({list->Share().x, 0});  // the next look begins at its top
      Driver::Frames(2);
      // One page may take several steps back, such as a popup first and then its scene. It stops
      // as soon as nothing is open, since one step more would be meant for the world itself.
      for (int tries = 0; tries < 5 && (SubSceneControl::CurrentSceneData || MUIManager::TakesBack()); ++tries) {
        Driver::Back();
        Driver::Frames(15);
      }
    }
    return all;
  }
  // Pages missing from before are opened again but not compared. A page that differs is noted and
  // the others are still looked at, so one run tells of all changes.
  void ExpectToShow(const std::map<std::string, Look>& before, const char* after) {
    const auto now = Read();
    for (auto& [page, was] : before) {
      const std::string told = Changes(was, now.at(page));
      if (!told.empty()) ADD_FAILURE() << page << " after " << after << ":\n" << told;
    }
  }
  // Nobody signs in here: bt_start alone must lead back into the world with the account the device
  // remembers.
  void Restart() {
    ApplicationManager::Restart();
    TapOn("bt_start");
    Arrive();
  }
  // An ASSERT that fails in here leaves this method alone, and the test that called it goes on.
  static void Arrive() {
    ASSERT_TRUE(Driver::Until(HasArrived));
    ASSERT_TRUE(UntilShown("GameMenuUI"));
    Driver::Frames(90);
  }
  void Travel(const char* map) {
    PlaceControl::Move(map);
    // The move gets ten frames to begin, so that Arrive isn't asked while the old place still
    // stands.
    Driver::Frames(10);
    Arrive();
  }
};

// Two looks serve as yardsticks. The newcomer's is taken before anything has happened and comes
// back at the very end, for the next guest on this device; the veteran's is compared after each
// event in between.
TEST_F(Pages, ShowTheSameWhateverHappened) {
  evening.EnterWorld();
  Arrive();
  MLocaleManager::SetISOCode("en");  // whatever this machine speaks
  auto newcomer = Read();
  ExpectToShow(newcomer, "a second look");

  MakeVeteran(evening, Membership::MASTER);
  // The hour has to pass before the veteran is read, or what it changes would later count as a
  // difference made by the restart.
  evening.Pass(Calendar::HOUR);  // a ranking; a letter runs out
  Restart();
  const auto veteran = Read();
  Restart();
  ExpectToShow(veteran, "a restart");
  Travel("VILLIGE");
  Travel("ISLAND");
  ExpectToShow(veteran, "a journey");
  MLocaleManager::SetISOCode("ko");
  // What Korean pages show isn't compared. They are opened so that anything kept from them would
  // be seen once English is back.
  Read();
  MLocaleManager::SetISOCode("en");
  ExpectToShow(veteran, "another language");
  // Two frames let the game notice that it is away before the hour passes, and one more after it
  // lets it wake before Arrive asks.
  TheDeviceInput().away = true;
  Driver::Frames(2);
  evening.Pass(Calendar::HOUR);
  TheDeviceInput().away = false;
  Driver::Frames(1);
  Arrive();
  ExpectToShow(veteran, "an hour asleep");

  // Without the sign-out the restart would bring the veteran back, and bt_login and bt_guest would
  // not be there to tap.
  AuthControl::Signout();
  ApplicationManager::Restart();
  for (const char* button : {"bt_login", "bt_guest", "bt_start"}) TapOn(button);
  Arrive();
  for (const char* page : {"GuildUI.SetUI(GUILD_MAIN)", "GuildUI.SetUI(GUILD_LIST)", "GuildUI.SetUI(GUILD_RANK)",
                           "RankUI.SetUI(POWER)", "RankUI.SetUI(LEVEL)", "RankUI.SetUI(PVP)", "CHARACTER_CUSTOM"})
    newcomer.erase(page);  // where everybody stands; and each has a face of their own
  ExpectToShow(newcomer, "somebody else has played");
}

}
