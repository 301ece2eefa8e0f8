// A look into every room in Korean: no English word is left.
#include <gtest/gtest.h>

#include <regex>

#include "engine/ui/draw.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Names that players gave, and words that Korean games write this way, too.
std::string EnglishIn(const std::string& shown) {
  // Markup goes first, then the names, and what is left counts as English from three letters in a
  // row on. "<b>NEW</b> Lv.3" becomes " Lv.3" and passes, since "Lv" is too short; "Sell 3" is
  // handed back as it stands.
  static const std::regex marks("<[^>]*>"), names("Guest[A-Z]{4}|Mia|Lanterns|We light the way|OK|MAX|VS|NEW|BEST"),
      word("[A-Za-z]{3,}");
  // A text with the player's id in it is passed over whole, since an id can hold three letters in
  // a row, too.
  if (shown.find(UserControl::userID()) != shown.npos) return "";
  const std::string words = std::regex_replace(std::regex_replace(shown, marks, ""), names, "");
  return std::regex_search(words, word) ? words : "";
}

TEST(Korean, IsSpokenInEveryRoom) {
  Evening evening;
  evening.ComeHome();
  const auto tree = SpotControl::GetSpotObjectInCurrentPlace("t1");
  const Vec3 beside = tree->object->Pos() - Vec3(0, 0, 1);
  // The server's player and the hero on the screen are moved to the same place beside the tree,
  // and the nearest monster is made the target, so that the signboard and the profile awaited
  // below are up and get read, too.
  evening.Me().Stand({beside.x, beside.z});
  MinoControl::MyMino()->Warp(beside);
  TargetControl::SetTarget(SpotControl::GetNearestMonster(beside)->character);
  ASSERT_TRUE(UntilShown("SpotSignboard/tf_name") && UntilShown("SpotProfileUI"));
  // One set for the whole test: words that come up in several rooms are reported once, under the
  // first room that showed them.
  std::set<std::string> found;
  const auto look = [&](const std::string& room) {
    Driver::Frames(60);
    // The English round stops here. It is run for what it leaves behind: rooms that were first
    // filled in English and must change when the language does.
    if (MLocaleManager::ISOCode() == "en") return;
    for (auto& text : Object::All<Text>())
      if (text->Running())
        if (const std::string words = EnglishIn(text->text); found.insert(words).second && !words.empty())
          ADD_FAILURE() << room << ": " << words;
  };
  for (const char* language : {"en", "ko"}) {  // whatever was open before comes from the pool again
    MLocaleManager::SetISOCode(language);
    look("the island");
    for (const char* room : {"ArtifactUI.SetUI(INFO)",
                             "CraftUI.SetUI(ITEM)",
                             "CraftUI.SetUI(EQUIP)",
                             "SkillUI.SetUI(SKILL_EQUIP)",
                             "GuildUI.SetUI(GUILD_LIST)",
                             "GuildUI.SetUI(GUILD_MAKE)",
                             "AvatarUI.SetUI(AVATAR_INFO)",
                             "PetUI.SetUI(PET_INFO)",
                             "MonsterCoreUI.SetUI(CORE)",
                             "CollectionUI.SetUI(COLLECT_TAB_0)",
                             "GuildWarUI.SetUI(GUILD_WAR_MAIN)",
                             "SettingUI.SetUI(GAME)",
                             "AchieveUI.SetUI(ACHIEVE)",
                             "MailUI.SetUI(MAIL_COMMON)",
                             "MailUI.SetUI(MAIL_SHOP)",
                             "DungeonUI.SetUI(LEVEL)",
                             "ShopUI.SetUI(GACHA)",
                             "ShopUI.SetUI(PREMIUM)",
                             "ShopUI.SetUI(PRODUCT)",
                             "ShopUI.SetUI(RECHARGE)",
                             "ExchangeUI.SetUI(BUY)",
                             "ExchangeUI.SetUI(SELL)",
                             "ExchangeUI.SetUI(HISTORY)",
                             "PassUI.SetUI(ATTEN)",
                             "PassUI.SetUI(LEVEL)",
                             "PassUI.SetUI(EVENT)",
                             "InventoryUI.SetUI(EQUIP)",
                             "InventoryUI.SetUI(REINFORCE)",
                             "InventoryUI.SetUI(ENCHANT)",
                             "InventoryUI.SetUI(RESTORE)",
                             "RankUI.SetUI(POWER)",
                             "PvpUI.SetUI(PVP_LOG)"}) {
      OpenByName(room);
      look(room);
      // The room is left before the next one opens, with 30 frames to close, so that its texts
      // aren't counted under the next name.
      SubSceneControl::Back();
      Driver::Frames(30);
    }
    for (const char* mode :
         {"SUB_MENU", "MAP", "MISSION", "QUEST", "MAIN_QUEST", "FRIENDS", "EVENT", "TIME_PACK", "CHARACTER_CUSTOM"}) {
      SubSceneControl::ShowSceneInvoke(mode);
      look(mode);
      SubSceneControl::Back();
      Driver::Frames(30);
    }
  }
  // The language is set through a static call and isn't part of the evening, so it is put back for
  // whatever test runs next in this process.
  MLocaleManager::SetISOCode("en");
}

}
