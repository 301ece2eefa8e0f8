// Guilds without a server: levels, and flags written in five letters.
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_info_ui.h"
#include "tests/game/ui/screens.h"

namespace {

// Each test gets a fresh guild in the static slot. Mine() needs it to be there, so it may not be
// called once the slot is null.
struct Guild : ScreensOfGame {
  Guild() { GuildControl::MyGuildData = Make<GuildData>(); }
  ~Guild() override { GuildControl::MyGuildData = nullptr; }
  GuildData& Mine() { return *GuildControl::MyGuildData; }
};

}

TEST_F(Guild, LevelsFollowItsExperience) {
  using Case = std::tuple<int, int, float>;
  // Level 1 spans 0 to 999 and level 2 begins at 1000; as 2000 is half of it, it is 2000 long.
  // Below 0 there is no level, and at the last one the share stays at 1.
  for (auto [exp, level, share] : {Case{-1, 0, 0},
                                   {0, 1, 0},
                                   {500, 1, .5f},
                                   {999, 1, .999f},
                                   {1000, 2, 0},
                                   {2000, 2, .5f},
                                   {2'000'000'000, 11, 1}}) {
    Mine().exp = exp;
    EXPECT_EQ(GuildControl::GetLevel(), level) << exp;
    if (exp >= 0) EXPECT_FLOAT_EQ(GuildControl::GetExpValue(), share) << exp;
  }
  EXPECT_EQ(GuildControl::GetMaxMemberCount(Mine()), 0) << "the last level is out of reach";
  GuildControl::MyGuildData = nullptr;
  EXPECT_EQ(GuildControl::GetLevel(), 0);
  EXPECT_EQ(GuildControl::GetMyRank(), 0);
  EXPECT_FALSE(GuildControl::IsEnemyGuild(""));
}

TEST_F(Guild, FlagsAreWrittenInFiveLetters) {
  auto flag = MUIManager::ShowPopup<GuildFlagUI>();
  ASSERT_TRUE(flag);
  flag->SetData("12ABC");
  EXPECT_EQ(flag->GetFlagString(), "12ABC");
  // Letters three and four, AB, choose the symbol.
  EXPECT_EQ(flag->symbol->sprite, "FLAG_ICON_AB");
  Mine().flag = "0";
  flag->SetData(GuildControl::MyGuildData);
  EXPECT_EQ(flag->GetFlagString(), "000") << "a key without parts has no symbol";
}
