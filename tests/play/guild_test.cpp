#include <gtest/gtest.h>

#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "server/guilds.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

struct Guilds : testing::Test {
  Guilds() {
    evening.EnterWorld();
    EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
    Driver::Frames(60);
  }
  void Tap(const std::string& name) {
    ASSERT_TRUE(UntilShown(name)) << name;
    Driver::Frames(30);
    Driver::Tap(name);
  }
  void Show(const std::string& name) {
    Driver::Frames(40);
    evening.Picture(name);
  }
  void OpenGuild() { Tap("GameMenuUI/bt_menu"), Tap("MenuPopup/guild"); }
  void BackToHud() {
    Driver::Back();
    EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
    Driver::Frames(30);
  }
  static int Attack() { return EffectValueControl::GetAppliedValueToInt("ATTACK"); }
  static const std::string& Guild() { return GuildControl::MyGuildID(); }
  Evening evening;
};

// A guild that takes everybody; then all of it is given up again.
TEST_F(Guilds, OneIsFoundJoinedAndLeft) {
  const int attack = Attack();
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildListUI/GuildListCell"));
  Show("join");
  Tap("GuildListCell/join");
  ASSERT_TRUE(UntilShown("GuildMainUI")) << "the lists make room for the guild itself";
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GuildMainUI/tf_name") == "Lanterns"; }));
  Show("home");

  Tap("GuildMainUI/give");
  Tap("GuildDonationPopup/giveD3");
  ASSERT_TRUE(Driver::Until([] { return GuildControl::GetLevel() == 2; }));
  EXPECT_TRUE(Driver::Until([&] { return Attack() == attack + 1; }, 5)) << "a higher level gives more";
  Show("gift");
  Driver::Back();
  Driver::Frames(30);

  GuildUI::SetUI("GUILD_LIST");
  Tap("GuildUserListUI/intro");
  Driver::Write("ConfirmTextPopup/tf_text", "Looking for honey");
  Tap("ConfirmTextPopup/tf_ok");
  EXPECT_TRUE(Driver::Until([] { return GuildControl::GetMyIntro() == "Looking for honey"; }, 5));
  Driver::Frames(30);
  Driver::Tap("318,130");  // Mia, who leads it
  Show("members");
  for (auto page : {"GUILD_RANK", "GUILD_DUNGEON", "GUILD_REQUEST"}) GuildUI::SetUI(page), Show(page);

  GuildUI::SetUI("GUILD_MAIN");
  Tap("GuildMainUI/toHall");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD; }));
  ASSERT_TRUE(UntilShown("GuildMainUI")) << "the guild's screen comes with its place";
  Driver::Frames(60);
  BackToHud();
  Show("hall");
  OpenGuild();
  ASSERT_TRUE(UntilShown("GuildMainUI"));
  Driver::Frames(30);
  BackToHud();
  PlaceControl::Exit();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Show("flag");

  ApplicationManager::Restart();
  Tap("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_TRUE(Driver::Until([&] { return Attack() == attack + 1; }, 10)) << "the next log-in";

  OpenGuild(), GuildUI::SetUI("GUILD_LIST");
  Tap("GuildUserListUI/quit"), Tap("MConfirm/tf_ok");
  ASSERT_TRUE(Driver::Until([] { return Guild().empty(); }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_EQ(Attack(), attack);
  EXPECT_FALSE(GuildControl::MyGuildData);
  ApplicationManager::Restart();
  Tap("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_TRUE(Guild().empty());
  EXPECT_EQ(Attack(), attack);
}

}
