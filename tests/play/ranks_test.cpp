/*
 * Runs the game against its server and checks that the rankings and the boss board on the screen
 * follow what the server holds. The fixture enters the world before a test body starts; the tests
 * then change power, places or blows and wait with Driver::Until for the screen to catch up.
 * evening.Pass lets the world's time go by, while Driver::Frames only gives a page the frames to
 * settle before a picture.
 */
#include <gtest/gtest.h>

#include "game/battle/combat/battle_control.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/sheets/place_type.h"
#include "game/social/guild/guild_control.h"
#include "game/social/rank/rank_ui.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "server/requests/request.h"
#include "tests/play/evening.h"
#include "tests/play/noon.h"

namespace {

using namespace M;

struct Ranking : testing::Test {
  Noon noon;  // at midnight power is weighed anew
  Evening evening;
  Ranking() { evening.EnterWorld(); }
  server::World& World() { return evening.Server().TheWorld(); }
  // Twelve moves with a frame after each make a drag that the list can follow: from y 350 to 950 a
  // step is 50. The frames after the release let it come to rest.
  static void Pull(Vec2 from, Vec2 to) {
    Driver::Press(1, from);
    for (int step = 1; step <= 12; ++step) {
      Driver::Move(1, from + (to - from) * (step / 12.f));
      Driver::Frames(1);
    }
    Driver::Release(1);
    Driver::Frames(30);
  }
};

// Twenty-four others are stronger; then a sword helps.
TEST_F(Ranking, AHigherPlaceShowsAndPays) {
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_rank"));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  EXPECT_EQ(Driver::Text("GameMenuUI/tf_rank"), "-");
  // Rival i gets power 10000 - i, so 9999 down to 9977, and level 29 down to 7; no two of them
  // tie.
  for (int i = 1; i <= 23; ++i) {  // and Mia
    const std::string id = "r" + std::to_string(i);
    auto& player = World().players[id];
    player =
        std::make_unique<server::Player>(server::Player::New(id, evening.Me().state, "Rival" + std::to_string(i), 0));
    player->power = 10000 - i;
    player->Mino()["level"] = 30 - i;
    World().WriteUser(*player, false);
  }
  evening.Pass(600'000);
  // 23 rivals and Mia make 24 others, and a tie with her may put the player before or behind her,
  // hence at least 24 and no exact number.
  const int place = evening.Me().places.at("p").to_number<int>();
  EXPECT_GE(place, 24) << "beside Mia, who is as strong";
  ASSERT_TRUE(Driver::Until([&] { return Driver::Text("GameMenuUI/tf_rank") == std::to_string(place); }));
  Driver::Frames(30);
  evening.Picture("display");
  Driver::Tap("GameMenuUI/bt_rank");
  ASSERT_TRUE(UntilShown("RankingBattlePointUI/myRankCell"));
  ASSERT_TRUE(Driver::Until([] { return RankUI::ContentUI()->object->Below<RankingCell>().size() == 21; }));
  Driver::Frames(90);
  evening.Picture("first");
  for (int i = 0; i < 8; ++i) Pull({318, 350}, {318, 950});
  // 23 rivals, Mia and the player are 25 rows, and the player's own cell makes 26. The page starts
  // with fewer and adds rows as the list is pulled.
  EXPECT_TRUE(Driver::Until([] { return RankUI::ContentUI()->object->Below<RankingCell>().size() == 26; }));
  Driver::Frames(30);
  evening.Picture("scrolled");

  // Counted before the power changes, as the base for the check below: less than asked + 4 means
  // three more requests at most, though time is passed six times.
  const int asked = evening.Server().Count("Rank.Refresh");
  evening.Me().power = 20000;
  for (int i = 0; i < 6; ++i) evening.Pass(600'000);
  ASSERT_TRUE(Driver::Until([] { return RTDBRankControl::MyRankingData->p == 1; }));
  ASSERT_TRUE(
      Driver::Until([this] { return evening.Me().Character().at("stateMap").as_object().contains("RANK_1"); }, 60));
  EXPECT_TRUE(Driver::Until([] {
    const auto best = RankUI::ContentUI()->object->Below<RankingUI>()[0]->rankContainer->Children()[0];
    return best->Get<RankingCell>()->mineGO->Active();
  })) << "the open page follows";
  // This condition can't come true, so the line waits out its whole limit, and a request that
  // comes late is still counted by the next one.
  Driver::Until([] { return false; }, 30);
  EXPECT_LT(evening.Server().Count("Rank.Refresh"), asked + 4) << "once for all rankings that came meanwhile";
  OpenByName("RankUI.SetUI(LEVEL)");
  ASSERT_TRUE(UntilShown("RankingLevelUI"));
  OpenByName("RankUI.SetUI(POWER)");
  ASSERT_TRUE(UntilShown("RankingBattlePointUI"));
  Driver::Frames(90);
  evening.Picture("better");
  MLocaleManager::SetISOCode("ko");
  Driver::Frames(60);
  evening.Picture("better_ko");
  MLocaleManager::SetISOCode("en");
  Driver::Back();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_rank"));
  Driver::Frames(30);
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup/ranks"));
  Driver::Frames(40);
  evening.Picture("menu");
  Driver::Tap("MenuPopup/ranks");
  EXPECT_TRUE(UntilShown("RankingBattlePointUI"));
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST_F(Ranking, WhoStrikesABossStandsOnItsBoard) {
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  Driver::Frames(60);
  GuildControl::Request(World().guilds.begin()->first);  // Mia's takes everybody
  ASSERT_TRUE(Driver::Until([] { return !GuildControl::MyGuildID().empty(); }));
  PlaceControl::Move("GUILD_BOSS_1");
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::GUILD_BOSS; }));
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  const auto boss = [] { return SpotControl::GetSpotObjectInCurrentPlace("s1.1"); };
  ASSERT_TRUE(Driver::Until([&] { return bool(boss()); }));
  const Vec3 there = boss()->object->Pos();
  // The server's hero and the one on the screen are put on the same point, 3 beside the boss in x,
  // so that both sides agree on where the fight begins.
  evening.Me().Stand({there.x - 3, there.z});
  MinoControl::MyMino()->Warp({there.x - 3, 0, there.z});
  Driver::Frames(60);
  evening.Server().Hits(UserControl::userID(), {"-12", "-7"});
  MinoControl::SetTarget("s1.1");
  ASSERT_TRUE(UntilShown("RankBoardItemUI"));
  Driver::Frames(60);
  evening.Picture("boss");
  TargetControl::SetCurrentSpotAndEvent("", "");
  EXPECT_TRUE(Driver::Until([] { return bool(TargetControl::SelectedCharacter); })) << "with the next blow";
  OpenByName("CraftUI.SetUI(ITEM)");
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("RankBoardUI"); })) << "it belongs to the fight";
  // No frame runs between this call and the check, so it is the new ranking itself that must not
  // bring the board up while the page is open.
  BattleControl::SetBossRank({{UserControl::userID(), 99}});
  EXPECT_FALSE(Driver::Shown("RankBoardUI")) << "which goes on behind the page";
  Driver::Back();
  EXPECT_TRUE(UntilShown("RankBoardUI"));
  PlaceControl::GoToHome();
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::Type.Current() == PLACE_TYPE::OPEN; }));
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("RankBoardUI"); }));
}

}
