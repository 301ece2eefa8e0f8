// All screens of the game, tapped by a curious thumb: a newcomer's, and a veteran's. Contact sheets of them lie in
// build/pictures, whatever else was noticed in each evening's faults.txt.
//   SCREENS=all ./test screens                        to the last button; without it some of each room
//   SCREENS_SIZE=1080x2400 SCREENS_LANGUAGE=ko        the same on another phone, for somebody else
#include <gtest/gtest.h>

#include <fstream>

#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "server/village/neighbours.h"
#include "tests/play/contact_sheet.h"
#include "tests/play/curious_thumb.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

// One group of screens to explore. The doors come in three shapes: the name of a mode, a call such
// as SkillUI.SetUI(SKILL_EQUIP), or a map and colon, which a spot and its event may follow, as in
// ISLAND:g1/CAVE.
struct Room {
  const char* name;
  std::set<SCENE_MODE> modes;
  std::vector<std::string> doors;
  Membership membership = Membership::MEMBER;  // of the veteran, in a guild
};

using enum SCENE_MODE;
// The names become part of test names and of each evening's name, so they must be unique and keep
// to letters, digits and underscores. The guild appears twice with the same modes, because a
// master finds doors there, such as GUILD_REQUEST, that the member's entry does not list.
const Room rooms[] = {
    {"display", {ISLAND, SUB_MENU, SLEEP, SETTING}, {"ISLAND:", "SUB_MENU", "SettingUI.SetUI(GAME)"}},
    {"world",
     {OPEN, MAP, OTHER_ISLAND, EXPLORATION, SPOT_EVENT, EXPLORATION_END},
     {"VILLIGE:", "VILLIGE:m1/MERCHANT", "VILLIGE:m2/DEALER", "VILLIGE:m3/PEARLS", "VILLIGE:r1/RUINS",
      "VILLIGE:e1/ELDER", "MAP", "ISLAND:n1/BOARD", "ISLAND:g1/CAVE", "FOREST_1:m1/STAND", "FOREST:"}},
    {"hero",
     {CHARACTER, CHARACTER_CUSTOM, SKILL},
     {"CHARACTER", "CharacterStatUI.Open()", "SkillUI.SetUI(SKILL_EQUIP)", "CHARACTER_CUSTOM"}},
    {"bag",
     {INVENTORY},
     {"InventoryUI.SetUI(EQUIP)", "InventoryUI.SetUI(REINFORCE)", "InventoryUI.SetUI(ENCHANT)",
      "InventoryUI.SetUI(RESTORE)"}},
    {"craft", {CRAFT}, {"CraftUI.SetUI(ITEM)", "CraftUI.SetUI(EQUIP)"}},
    {"companions",
     {AVATAR, PET},
     {"AvatarUI.SetUI(AVATAR_INFO)", "AvatarUI.SetUI(AVATAR_LINK)", "AvatarUI.SetUI(AVATAR_WEAPON)",
      "PetUI.SetUI(PET_INFO)", "PetUI.SetUI(PET_ILLUST)"}},
    {"books",
     {ARTIFACT, MONSTER_CORE, COLLECTION, ILLUSTRATION},
     {"ArtifactUI.SetUI(INFO)", "MonsterCoreUI.SetUI(CORE)", "CollectionUI.SetUI(COLLECT_TAB_0)"}},
    {"shop",
     {SHOP, GACHA, EVENT, TIME_PACK},
     {"ShopUI.SetUI(GACHA)", "ShopUI.SetUI(PREMIUM)", "ShopUI.SetUI(PRODUCT)", "ShopUI.SetUI(RECHARGE)", "EVENT",
      "TIME_PACK"}},
    {"exchange", {TRADE}, {"ExchangeUI.SetUI(BUY)", "ExchangeUI.SetUI(SELL)", "ExchangeUI.SetUI(HISTORY)"}},
    {"quests", {MAIN_QUEST, QUEST, DUNGEON}, {"MAIN_QUEST", "QUEST", "DungeonUI.SetUI(LEVEL)"}},
    {"missions",
     {MISSION, ACHIEVE, PASS},
     {"MISSION", "AchieveUI.SetUI(ACHIEVE)", "PassUI.SetUI(ATTEN)", "PassUI.SetUI(LEVEL)", "PassUI.SetUI(EVENT)"}},
    {"people",
     {MAIL, FRIENDS, MESSAGE, RANK, PVP_UI},
     {"MailUI.SetUI(MAIL_COMMON)", "MailUI.SetUI(MAIL_SHOP)", "FRIENDS", "RankUI.SetUI(POWER)", "RankUI.SetUI(LEVEL)",
      "RankUI.SetUI(PVP)", "PvpUI.SetUI(PVP_LOG)"}},
    {"guild",
     {GUILD, GUILD_FIRST, GUILD_NAME, GUILD_WAR},
     {"GuildUI.SetUI(GUILD_MAIN)", "GuildUI.SetUI(GUILD_LIST)", "GuildUI.SetUI(GUILD_RANK)",
      "GuildUI.SetUI(GUILD_DUNGEON)", "GuildWarUI.SetUI(GUILD_WAR_MAIN)"}},
    {"own_guild",
     {GUILD, GUILD_FIRST, GUILD_NAME, GUILD_WAR},
     {"GuildUI.SetUI(GUILD_MAIN)", "GuildUI.SetUI(GUILD_LIST)", "GuildUI.SetUI(GUILD_REQUEST)", "GUILD_NAME",
      "GuildWarUI.SetUI(GUILD_WAR_MAIN)"},
     Membership::MASTER},
};
// GoogleTest finds this by argument lookup and prints the room's name in messages instead of the
// bytes of the struct.
void PrintTo(const Room& room, std::ostream* out) { *out << room.name; }

// getenv gives null for a variable that is not set, and a std::string must not be built from null.
// Unset and empty therefore count as the same.
std::string Wish(const char* name) {
  const char* wish = std::getenv(name);
  return wish ? wish : "";
}

// Runs one room for one kind of player: it sets up the evening, lets the thumb loose on the doors,
// then writes the pictures and the report before it fails for any fault.
struct Screens : testing::TestWithParam<Room> {
  void Explore(const std::string& who, bool isVeteran) {
    const Room& room = GetParam();
    const std::string size = Wish("SCREENS_SIZE"), language = Wish("SCREENS_LANGUAGE");
    // Settings that differ from the default go into the name, which keeps their results apart: a
    // newcomer's bag at 1080x2400 in ko becomes screens_newcomer_bag_1080x2400_ko.
    const std::string name = "screens_" + who + "_" + room.name + (size.empty() ? "" : "_" + size) +
                             (language.empty() ? "" : "_" + language);
    Evening evening(name);
    // An empty size matches nothing and leaves the evening's own width and height. It has to come
    // before ComeHome, so that the game starts at the wanted size.
    std::sscanf(size.c_str(), "%dx%d", &evening.width, &evening.height);
    MoveIn(evening.Server());
    evening.ComeHome();
    CuriousThumb thumb(evening, room.modes);
    if (Wish("SCREENS") != "all") {
      thumb.mostTaps = 16;
      thumb.mostTapsOnScreen = 6;
    }
    // The lambda holds references to locals of this method, so it may run only while Explore is
    // still under way. A failed ASSERT inside it leaves the lambda alone, not the test.
    thumb.prepare = [&] {
      if (isVeteran) {
        MakeVeteran(evening, room.membership);
        evening.Pass(10 * Calendar::MINUTE);  // a ranking
        // The veteran is made on the server while the client is already running, so the client
        // restarts and enters again through bt_start.
        ApplicationManager::Restart();
        ASSERT_TRUE(UntilShown("bt_start"));
        TapOn("bt_start");
        ASSERT_TRUE(UntilShown("GameMenuUI"));
      }
      if (!language.empty()) MLocaleManager::SetISOCode(language);
      Driver::Frames(150);
    };
    thumb.Explore(room.doors);
    WriteContactSheets(thumb.pictures, name);
    std::ofstream report(evening.folder / "faults.txt");
    for (auto& fault : thumb.faults) report << fault << "\n";
    for (auto& tap : thumb.silent) report << "changes nothing: " << tap << "\n";
    for (auto& button : thumb.covered) report << "covered: " << button << "\n";
    for (auto& line : thumb.words) report << "words: " << line << "\n";
    for (auto& line : evening.Complaints()) report << "log: " << line << "\n";
    for (auto mode : thumb.passed) report << "leads to: " << NameOf(mode) << "\n";
    // Only faults fail the test, each with its own message, since ADD_FAILURE does not stop the
    // loop. Silent taps, covered buttons, words and log lines are merely reported.
    for (auto& fault : thumb.faults) ADD_FAILURE() << fault;
  }
};

TEST_P(Screens, AnswerANewcomer) { Explore("newcomer", false); }
TEST_P(Screens, AnswerAVeteran) { Explore("veteran", true); }

// The empty prefix and the name function give readable names such as Screens.AnswerAVeteran/bag,
// by which a single room can be filtered.
INSTANTIATE_TEST_SUITE_P(, Screens, testing::ValuesIn(rooms), [](auto& room) { return std::string(room.param.name); });

}
