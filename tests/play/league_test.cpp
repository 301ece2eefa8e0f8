/*
 * Plays a daily league from joining to its prizes and into a second run, and a guild's task until
 * the day ends. Screens are driven by taps and read back as texts, while kills and loot are
 * reported straight to the server. Passing time on the evening's clock carries a league from one
 * state to the next, so the order of passes and waits matters. Both tests end by expecting no
 * complaints.
 */
#include <gtest/gtest.h>

#include "game/data/data_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/social/rank/league_ui.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/calendar.h"
#include "lib/presentation/camera/camera_control.h"
#include "server/happened.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// A fresh evening for each test, already at home when the test's body starts.
struct LeagueEvening : testing::Test {
  Evening evening;
  LeagueEvening() { evening.ComeHome(); }
  server::World& World() { return evening.Server().TheWorld(); }
  void Happen(std::string_view word, const std::string& key, int count) {  // as if the player had done it
    server::Changes changes(World(), evening.Me());
    server::Happened(World(), changes, word, {{"KEY", key}}, count);
  }
};

}

TEST_F(LeagueEvening, OneRunAndTheNext) {
  server::Changes(World(), evening.Me()).Field("QuestSetData", "step", 1700);
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/events");
  ASSERT_TRUE(UntilShown("MainEventUI/league"));
  EXPECT_EQ(Driver::Text("MainEventUI/league/tf_timeLimit"), "Waiting");
  TapOn("MainEventUI/league");
  ASSERT_TRUE(UntilShown("DailyLeagueUI/applyGO"));
  Driver::Frames(40);
  EXPECT_FALSE(Driver::Shown("DailyLeagueUI/rankGO")) << "nobody has joined";
  evening.Picture("open");
  Driver::Tap("DailyLeagueUI/applyGO");
  ASSERT_TRUE(UntilShown("DailyLeagueUI/joinGO"));
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("LeagueJoinItemUI"); }));
  // First 11'000, for a picture while the group is still being matched, then 60'000 more, after
  // which the run must have begun and show the time left.
  evening.Pass(11'000);
  Driver::Frames(60);
  evening.Picture("matching");
  evening.Pass(60'000);
  ASSERT_TRUE(UntilShown("DailyLeagueUI/leftTimeGO"));
  Happen("F_KILL", "SLIME", 4);
  Happen("LOOT", "TREE", 8);
  // Four slimes and eight trees at one point each: 4 + 8 = 12.
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("DailyLeagueUI/stepRewardIP/tf_rewardValue") == "12"; }));
  Driver::Frames(30);
  evening.Picture("running");
  TapOn("StepRewardItemUI/rewardEnableGO");
  // Read from the server's record of the player and not from the screen: the reward's popup alone
  // wouldn't prove that it was booked.
  ASSERT_TRUE(Driver::Until(
      [this] { return evening.Me().Model("LoadData").at("league").at("DL_B").at("reward").as_array().size() == 1; }));
  TapOn("RewardUI/bt_ok");
  evening.Pass(Calendar::HOUR);
  ASSERT_TRUE(UntilShown("DailyLeagueUI/bt_rankReward"));
  Driver::Frames(60);
  evening.Picture("over");
  MLocaleManager::SetISOCode("ko");
  Driver::Frames(60);
  evening.Picture("over_ko");
  MLocaleManager::SetISOCode("en");
  TapOn("DailyLeagueUI/bt_rankReward");
  TapOn("RewardUI/bt_ok");
  ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("DailyLeagueUI/bt_rankReward"); }));
  // A further hour passes before joining again; the new run is told from the old one by its id, 2.
  evening.Pass(Calendar::HOUR);
  TapOn("DailyLeagueUI/applyGO");
  ASSERT_TRUE(Driver::Until([] { return LeagueControl::GetDailyLeagueData()->id == 2; }));
  evening.Pass(Calendar::MINUTE);
  ASSERT_TRUE(UntilShown("DailyLeagueUI/leftTimeGO")) << "the second run of an evening has its own group";
  Driver::Back();
  ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("DailyLeagueUI"); }));
  EXPECT_TRUE(Driver::Shown("MainEventUI")) << "where it was opened";
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(LeagueEvening, TheGuildsTaskEndsAtMidnight) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/guild");
  TapOn("GuildListCell/bt_join");
  TapOn("GuildMainUI/toHall");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::CurrentMapAssetData->key == "GUILD_HALL"; }));
  ASSERT_TRUE(UntilShown("GuildMainUI")) << "the guild's screen comes with its place";
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Happen("F_KILL", "SLIME", 6);
  Driver::Frames(120);
  evening.Picture("hall");
  const auto board = SpotControl::GetSpotObjectInCurrentPlace("q1");
  ASSERT_TRUE(board);
  // The board stands in the world and not on a screen, so the tap needs a pixel: that of a point
  // 1.5 above its foot, seen through the main camera.
  const Vec3 pixel = CameraControl::MainCamera()->ToPixel(board->object->Pos() + Vec3(0, 1.5f, 0));
  Driver::Tap(Vec2(pixel));
  ASSERT_TRUE(UntilShown("GuildQuestUI"));
  ASSERT_TRUE(Driver::Until([] { return Driver::Text("GuildQuestUI/tf_point") == "6"; }));
  Driver::Frames(60);
  evening.Picture("task");
  TapOn("GuildQuestUI/rewardEnableGO");
  ASSERT_TRUE(Driver::Until([] { return LeagueControl::GetOpenLeagueData("QUEST_A")->reward.size() == 1; }));
  Driver::Frames(90);
  evening.Picture("paid");
  TapOn("RewardUI/bt_ok");
  const int64_t now = World().clock.Now();
  // The rest of the day plus 1000, so that the clock stands just past midnight and not on it.
  evening.Pass(Calendar::NextDay(now) - now + 1000);
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("GuildQuestUI"); })) << "a new day";
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu")) << "back in the hall";
  EXPECT_EQ(evening.Me().mail.At("mail").size(), 1) << "where one stood";
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}
