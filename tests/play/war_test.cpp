// A week of the guilds' war, by the server's clock: bids and the battle on Friday, the next week.
#include <gtest/gtest.h>

#include "game/character/control/mino_control.h"
#include "game/data/sheets/place_type.h"
#include "game/social/guild/guild_control.h"
#include "game/social/war/bid_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/weekday_period_data.h"
#include "lib/core/time_control.h"
#include "lib/core/util/calendar.h"
#include "server/fights/monsters.h"
#include "server/social/guilds.h"
#include "server/social/war.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Utc() counts ten-thousandths of a millisecond, hence the division here and the multiplication in
// At. It is read once, before the fixture moves the clock, so all moments of the test hang on the
// same Monday.
const int64_t monday = WeekdayPeriodData::GetCurrentMonday(Time::Utc() / 10000);
// Seoul is nine hours ahead of UTC, so At(4, 17, 30) is Monday plus four days and 8.5 hours:
// Friday, 08:30 UTC. Days may run past 6: At(7, 12, 0) is noon of the next Monday.
int64_t At(int day, int hour, int minute) {  // Monday is 0; in Seoul
  return (monday + day * Calendar::DAY + (hour - 9) * Calendar::HOUR + minute * Calendar::MINUTE) * 10000;
}

struct War : testing::Test {
  War() { Time::SetUtc(At(4, 17, 30)); }
  // Sets the clock and starts the application anew, so that the pages are built from what holds at
  // that moment. It has to return void, since ASSERT_TRUE leaves the function with a bare return.
  void ComeBack(int64_t moment) {
    Time::SetUtc(moment);
    Driver::Frames(5);
    ApplicationManager::Restart();
    Driver::Frames(200);
    evening->Picture("back");
    TapOn("bt_start");
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
    Driver::Frames(60);
  }
  void Show(const std::string& name) {
    Driver::Frames(50);
    evening->Picture(name);
  }
  void OpenWar() {
    TapOn("GameMenuUI/bt_menu");
    TapOn("MenuPopup/guildWar");
    ASSERT_TRUE(UntilShown("GuildWarCell"));
    Driver::Frames(60);
  }
  server::World& World() { return evening->Server().TheWorld(); }
  // Optional because members are built before the constructor's body runs: the clock must stand on
  // Friday before an Evening begins. The test calls emplace() first; World() and the helpers rely
  // on it.
  std::optional<Evening> evening;
};

TEST_F(War, ABidABattleAndTheNextWeek) {
  evening.emplace();
  evening->ComeHome();
  server::Player& me = evening->Me();
  evening->Give({{BidControl::COIN, 3}});
  const std::string battle = "GUILD_WAR_1", week = BidControl::WeekOf(TimeControl::ServerUTCTime());
  {
    server::Changes mine(World(), me);
    server::Found(World(), mine, "Tidewardens", "F1", "", true);
    // Mia's guild bids as well, so that ours has somebody to meet on Friday evening.
    server::Player& mia = *World().players.At("mia");
    evening->Give({{BidControl::COIN, 3}}, mia);
    server::Changes hers(World(), mia);
    server::Bid(World(), hers, week, battle);
  }
  // The guild was founded on the server directly, without the client asking for it, so the client
  // is made to look again before the page opens.
  GuildControl::RefreshMyGuild();

  OpenWar();
  Show("bids");
  {
    // Bids behind the back of the open page, which still offers go_regist. The tap then comes too
    // late, and the page must still end at go_cancel.
    server::Changes another(World(), me);
    server::Bid(World(), another, week, battle);
  }
  TapOn("GuildWarCell/go_regist");
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(UntilShown("GuildWarCell/go_cancel")) << "another member was quicker";
  {
    // The same the other way round: the bid is already withdrawn when go_cancel is tapped.
    server::Changes another(World(), me);
    server::Withdraw(World(), another, week, battle);
  }
  TapOn("GuildWarCell/go_cancel");
  ASSERT_TRUE(UntilShown("GuildWarCell/go_regist")) << "and again";
  TapOn("GuildWarMainUI/notices");
  Show("about");
  Driver::Back();
  TapOn("GuildWarCell/about");
  Show("battle");
  Driver::Back();
  TapOn("GuildWarCell/go_regist");
  TapOn("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(UntilShown("GuildWarCell/go_cancel"));
  // Our bid is on GUILD_WAR_1, so the answer is yes for a battle of another name and no for that
  // one itself.
  EXPECT_TRUE(BidControl::HasUserBidOnOtherGuildWar("ANOTHER"));
  EXPECT_FALSE(BidControl::HasUserBidOnOtherGuildWar(battle));
  Show("bid");

  ComeBack(At(4, 19, 59));
  OpenWar();
  ASSERT_TRUE(UntilShown("GuildWarVSCell"));
  Show("pair");
  EXPECT_FALSE(Driver::Shown("GuildWarCell/go_war"));
  // The page is opened a minute early and the clock runs on by itself. The title is compared
  // because the same alert may carry other news.
  const std::string begins = MLocaleManager::Get("GUILD_WAR_STARTED_" + battle);
  ASSERT_TRUE(Driver::Until(
      [&] { return Driver::Shown("DisappearAlertUI") && Driver::Text("DisappearAlertUI/tf_title") == begins; }, 90));
  TapOn("GuildWarCell/go_war");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD_WAR; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  server::Player& fighter = evening->Me();
  // The statue to be felled is known by its side: it is a monster that isn't on the fighter's.
  server::Monster* statue = nullptr;
  for (auto& each : fighter.place->monsters)
    if (each->Side() != fighter.Side()) statue = each.get();
  ASSERT_TRUE(statue);
  MinoControl::Move(Vec3(statue->At(0).x - 4, 0, statue->At(0).y), false, false);
  Driver::Frames(400);
  Show("field");
  // Leaves it so little health that the tap on the weapon is enough to end the battle.
  statue->Character()["hp"] = 5;
  TapOn("GameMenuUI/bt_weapon");
  ASSERT_TRUE(UntilShown("GuildWarRewardUI")) << "their statue has fallen";
  Show("result");
  EXPECT_EQ(Driver::Text("GuildWarRewardUI/tf_winGuildName"), "Tidewardens");
  EXPECT_EQ(Driver::Text("GuildWarRewardUI/tf_loseGuildName"), "Lanterns");
  EXPECT_EQ(fighter.mail.At("mail").size(), 2u) << "for fighting, and for winning";
  Driver::Back();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));

  OpenWar();
  EXPECT_TRUE(UntilShown("GuildWarCell/winnerGO")) << "it is over before its hour is";
  Show("over");

  ComeBack(At(5, 20, 0));
  OpenWar();
  EXPECT_TRUE(UntilShown("GuildWarCell/winnerGO")) << "all Saturday one reads who has won";
  // Saturday 20:00 and 14 hours make Sunday 10:00 in Seoul. There is no ComeBack here: the open
  // page has to change by itself.
  evening->Pass(14 * Calendar::HOUR);
  EXPECT_TRUE(UntilShown("GuildWarCell/tf_last")) << "and from Sunday on, also on an open page, who won last week";
  EXPECT_FALSE(Driver::Shown("GuildWarCell/winnerGO"));

  ComeBack(At(6, 12, 0));
  OpenWar();
  EXPECT_EQ(Driver::Text("GuildWarCell/tf_nobody"), "The best bidder") << "before anybody may bid";
  Show("sunday");

  ComeBack(At(7, 12, 0));
  OpenWar();
  ASSERT_TRUE(UntilShown("GuildWarCell/go_regist")) << "a new week, without any bid";
  EXPECT_FALSE(BidControl::HasUserBidOnOtherGuildWar("ANOTHER"));
  EXPECT_TRUE(Driver::Until(
      [] { return Driver::Shown("GuildWarCell/tf_last") && Driver::Text("GuildWarCell/tf_last") == "Tidewardens"; }));
  Show("next_week");

  server::Visitor ben(evening->Server().Loop(), evening->Server().SocketPort(), "ben");
  World().cloud.SignInAs("ben", [&](const std::string& token) { ben.LogIn(token); });
  ASSERT_TRUE(Driver::Until([&] { return evening->Server().PlayerOf("ben"); }));
  {
    server::Changes his(World(), *World().players.At("ben"));
    server::Found(World(), his, "Bears", "F1", "", true);
  }
  // The week is worked out again for these bids, as the constant above still names the first one.
  for (const char* bidder : {"ben", "mia"}) {
    evening->Give({{BidControl::COIN, 1}}, *World().players.At(bidder));
    server::Changes theirs(World(), *World().players.At(bidder));
    server::Bid(World(), theirs, BidControl::WeekOf(TimeControl::ServerUTCTime()), battle);
  }
  // Day 11 is 7 + 4, the second Friday.
  ComeBack(At(11, 19, 0));
  OpenWar();
  const auto isThere = [](const char* side, const char* guild) {
    return Driver::Until([=] { return Driver::Shown(side) && Driver::Text(side) == guild; });
  };
  EXPECT_TRUE(isThere("GuildWarCell/mine/tf_name", "Lanterns")) << "who meet, though we have a guild, too";
  EXPECT_TRUE(isThere("GuildWarCell/rival/tf_name", "Bears"));
  Show("others");
}

}
