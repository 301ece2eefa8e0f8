// What the pages show doesn't depend on what happened meanwhile: a second look, a restart, a journey, another language,
// an hour asleep. And who comes next on the same device sees nothing of whoever played before.
#include <gtest/gtest.h>

#include <regex>

#include "engine/app/frame.h"
#include "engine/net/net.h"
#include "engine/ui/draw.h"
#include "engine/ui/hit.h"
#include "engine/ui/input.h"
#include "engine/ui/shown.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/auth_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;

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

constexpr std::string_view choices[] = {
    "Inventory", "Craft",    "AvatarUI.SetUI(AVATAR_INFO)",   "Pet",
    "Monster",   "Artifact", "AvatarUI.SetUI(AVATAR_WEAPON)", "Collection"};  // where a touch only chooses

using Look = std::vector<std::string>;  // texts and pictures from the back to the front

std::string OwnerOf(Ref<Object> object) {
  for (; object; object = object->Parent())
    if (auto item = object->Get<MUIItem>(); item && item->IsRegistered()) return object->name;
  return {};
}

// Times run on, and each player has a name.
std::string Lasting(std::string text) {
  static const std::regex times("[0-9]+[dhms]( [0-9]+[dhms])*|[0-9]+:[0-9]+(:[0-9]+)?|Guest[A-Z]{4}");
  const std::string& id = UserControl::userID();
  if (const size_t at = text.find(id); !id.empty() && at != text.npos) text.replace(at, id.size(), "ID");
  return std::regex_replace(text, times, "…");
}

struct Noon {  // before the servers start, for their time never goes back: no midnight and no evening's gift comes
               // between
  Noon() {
    const int64_t day = Time::Utc() / 10000 / Calendar::DAY;
    Time::SetUtc((day * Calendar::DAY + 12 * Calendar::HOUR + Calendar::MINUTE) * 10000);
  }
};

struct Pages : testing::Test {
  Noon noon;
  Evening evening;

  static Look LookAround() {
    static const std::set<std::string> display{"GameMenuUI",       "GameActionUI", "LogMessageUI",
                                               "IndicatorUI",      "TopAlarmUI",   "JoystickUI",
                                               "DisappearAlertUI", "ExpGaugeUI",   "ActiveSkillUI"};
    Look look;
    for (auto& canvas : ShownCanvases())
      for (auto& node : canvas.nodes) {
        if (!node.object || !canvas.canvas || canvas.canvas->world || node.alpha < 0.5f) continue;
        const std::string owner = OwnerOf(node.object);
        if (display.contains(owner)) continue;
        const auto text = node.object->Get<Text>();
        const auto image = node.object->Get<Image>();
        const std::string shown = text ? Lasting(text->text) : image ? image->sprite : "";
        if (!shown.empty()) look.push_back(owner + "/" + node.object->name + ": " + shown);
      }
    return look;
  }
  static void TouchACell() {  // the last one in sight: what was chosen is forgotten when the page closes
    std::optional<Vec2> place;
    for (auto& canvas : ShownCanvases())
      for (auto& node : canvas.nodes) {
        if (!node.object || !canvas.canvas || canvas.canvas->world || !Takes(*node.object, Act::Click)) continue;
        const auto item = node.object->Above<MUIItem>();
        if (!item || !item->object->name.ends_with("Cell")) continue;
        const Vec2 middle(node.matrix * Vec4((Vec2(.5f) - node.pivot) * node.size, 0, 1));
        const Vec2 pixel = Ui::ToPixel(Vec3(middle, 0));
        const Struck struck = StrikeScreens(pixel);
        if (struck && struck.takes && Taker(struck.node.Get(), Act::Click) == node.object) place = pixel;
      }
    if (!place) return;
    Driver::Press(0, *place), Driver::Frames(1), Driver::Release(0);
    Driver::Frames(20);
  }
  std::map<std::string, Look> Read() {
    std::map<std::string, Look> all;
    for (const std::string page : pages) {
      page.find('.') == page.npos ? SubSceneControl::ShowSceneInvoke(page) : OpenByName(page);
      Driver::Frames(30);
      Driver::Until([] { return Awaited() == 0; }, 10), Driver::Frames(5);  // lists that the cloud has
      all[page] = LookAround();
      const bool isKept = page.find("LINK") != page.npos;  // a friend once linked stays so
      if (!isKept && std::ranges::any_of(choices, [&](auto& room) { return page.starts_with(room); })) TouchACell();
      for (auto& list : Object::All<Scroll>()) list->SetShare({list->Share().x, 0});  // the next look begins at its top
      Driver::Frames(2);
      for (int tries = 0; tries < 5 && (SubSceneControl::CurrentSceneData || MUIManager::TakesBack()); ++tries)
        Driver::Back(), Driver::Frames(15);
    }
    return all;
  }
  void ExpectToShow(const std::map<std::string, Look>& before, const char* after) {
    const auto now = Read();
    for (auto& [page, was] : before) {
      const Look& look = now.at(page);
      if (look == was) continue;
      std::string told;
      int lines = 0;
      const auto tell = [&](const char* mark, const Look& some, const Look& others) {
        for (auto& line : some)
          if (std::ranges::count(some, line) > std::ranges::count(others, line) && ++lines < 8)
            told += std::string(mark) + line + "\n";
      };
      tell("  - ", was, look), tell("  + ", look, was);
      if (told.empty()) {
        const auto [one, other] = std::ranges::mismatch(was, look);
        told = "  in another order: " + *one + " where " + *other + " is now\n";
      }
      ADD_FAILURE() << page << " after " << after << ":\n" << told;
    }
  }
  void Restart() {
    ApplicationManager::Restart();
    TapOn("bt_start");
    Arrive();
  }
  static void Arrive() {
    ASSERT_TRUE(Driver::Until(HasArrived));
    ASSERT_TRUE(UntilShown("GameMenuUI"));
    Driver::Frames(90);
  }
  void Travel(const char* map) {
    PlaceControl::Move(map);
    Driver::Frames(10);
    Arrive();
  }
};

TEST_F(Pages, ShowTheSameWhateverHappened) {
  evening.EnterWorld(), Arrive();
  MLocaleManager::SetISOCode("en");  // whatever this machine speaks
  auto newcomer = Read();
  ExpectToShow(newcomer, "a second look");

  MakeVeteran(evening, Standing::MASTER);
  evening.Pass(Calendar::HOUR);  // a ranking; a letter runs out
  Restart();
  const auto veteran = Read();
  Restart();
  ExpectToShow(veteran, "a restart");
  Travel("VILLIGE"), Travel("ISLAND");
  ExpectToShow(veteran, "a journey");
  MLocaleManager::SetISOCode("ko");
  Read();
  MLocaleManager::SetISOCode("en");
  ExpectToShow(veteran, "another language");
  TheDeviceInput().away = true;
  Driver::Frames(2);
  evening.Pass(Calendar::HOUR);
  TheDeviceInput().away = false;
  Driver::Frames(1), Arrive();
  ExpectToShow(veteran, "an hour asleep");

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
