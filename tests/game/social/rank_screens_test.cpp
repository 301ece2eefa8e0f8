/*
 * Puts ranking boards, reward bands, a wheel and small rows on the screen and reads their labels.
 * Points are given directly, while names and levels come from a database on a local peer, so a row
 * can stand without its name at first and tests wait for it with Driver::Until. The database and
 * the current map are static and are emptied again at the end.
 */
#include "game/data/data_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/progress/quest/map_quest_rows.h"
#include "game/progress/reward/reward_popups.h"
#include "game/social/guild/guild_spin_ui.h"
#include "game/social/rank/rank_board_ui.h"
#include "game/social/rank/rank_event_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "tests/game/ui/screens.h"
#include "tests/local_cloud.h"

namespace {

using testing::ElementsAre;

struct RankScreens : ScreensOfGame {
  // A member, so it is running before the constructor's body needs its address.
  LocalPeer peer{"server/peers/database.js"};
  RankScreens() {
    Cloud::Configure("dev", "", peer.address);
    FirebaseControl::database = Branch::At("https://ranks.localhost");
    Driver::between = [] {
      usleep(1000);
      return false;
    };  // the database answers in its own time
    List<Task<>> known;  // a player without a record is asked for once
    for (const char* name : {"Ann", "Ben", "Cyd"})
      known.push_back(FirebaseControl::database->Child("user_info/" + std::string(name))
                          .Set(R"({"name":"<b>)" + std::string(name) + R"(","level":7})"));
    EXPECT_TRUE(Driver::Until([&] { return std::ranges::all_of(known, [](auto& task) { return task.Done(); }); }));
    DataControl::Init();
  }
  ~RankScreens() override {
    Driver::between = {};
    UserControl::Dispose();
    DataControl::Dispose();
    FirebaseControl::database = {};
  }
  // The member pointer picks which label of the row is read, so one function serves names and
  // scores alike.
  template <class T> static List<std::string> Texts(const Ref<Object>& container, Ref<Text> T::* text) {
    List<std::string> texts;
    for (auto& row : container->Below<T>()) texts.push_back(((*row).*text)->text);
    return texts;
  }
};

}

TEST_F(RankScreens, ABoardShowsTheDamageOfItsKindOnly) {
  auto board = MUIManager::AddAbsoluteUI<RankBoardUI>();
  board->SetData(RankBoardUI::RankType::BOSS);
  EXPECT_FALSE(board->object->Active()) << "nobody has struck yet";
  // Ann and Cyd are level at 50 and stand in the order of their keys.
  BattleControl::SetBossRank({{"Ann", 50}, {"Ben", 80}, {"Cyd", 50}});
  // Another kind of damage, which must not mix into a board set to BOSS.
  BattleControl::SetStatueRank({{"g1", 7}});
  EXPECT_TRUE(Driver::Until([&] {
    return Texts(board->itemContainer, &RankBoardItemUI::tf_name) == List<std::string>{"<b>Ben", "<b>Ann", "<b>Cyd"};
  }));
  EXPECT_THAT(Texts(board->itemContainer, &RankBoardItemUI::tf_score), ElementsAre("80", "50", "50"));
  Pass(0.5f);
  Picture("rank_board");
  BattleControl::SetBossRank({});
  EXPECT_FALSE(board->object->Active());
}

TEST_F(RankScreens, RewardsStandAboveTheFirstPlaceOfTheirBand) {
  auto board = MUIManager::AddAbsoluteUI<RankBoardUI>();
  const auto row = Make<LeagueAssetData>();
  // Each band of places has the reward of the same index. With three players, 1 gives R p, 2~3
  // gives R p p, and 4~10 gives an R with nobody below it.
  row->rankIndex = {"1", "2~3", "4~10"};
  row->rewardRank = {{{"ADD_ITEM", "CASH", 5}}, {{"ADD_ITEM", "GOLD", 10}}, {{"ADD_ITEM", "WOOD", 3}}};
  const auto kinds = [&] {
    std::string all;
    for (auto& child : board->itemContainer->Children()) all += child->Get<RankRewardItemUI>() ? 'R' : 'p';
    return all;
  };
  ShowRanking<RankItemUI, RankRewardItemUI>(board->itemContainer, {{"Ann", 5}, {"Ben", 9}, {"Cyd", 5}}, row);
  EXPECT_EQ(kinds(), "RpRppR");
  EXPECT_THAT(Texts(board->itemContainer, &RankItemUI::tf_score), ElementsAre("9", "5", "5"));
  EXPECT_TRUE(Driver::Until([&] { return !Texts(board->itemContainer, &RankItemUI::tf_name)[0].empty(); }));
  // Only the name is made plain, since the colour tag around the level has to work as a tag.
  EXPECT_EQ(Texts(board->itemContainer, &RankItemUI::tf_name)[0],
            "<color=#74506A>Lv.7</color> " + Text::Plain("<b>Ben"));
  Driver::Press(0, {1, 1});
  Driver::Frames(1);
  // While a finger is down the new rows are held back. After the release the list is rebuilt, and
  // without players just the three bands remain.
  ShowRanking<LeagueRankItemUI, LeagueRankRewardItemUI>(board->itemContainer, {}, row);
  Driver::Frames(2);
  EXPECT_EQ(kinds(), "RpRppR") << "no row moves beneath a finger";
  Driver::Release(0);
  EXPECT_TRUE(Driver::Until([&] { return kinds() == "RRR"; })) << "there is nobody yet";
  RankRewardItemUI& band = *board->itemContainer->Below<RankRewardItemUI>()[0];
  // Qualified, so the base's SetData runs although the row was made as a LeagueRankRewardItemUI.
  // The band that follows is a percentage and names no place, so the start stays at 4.
  band.RankRewardItemUI::SetData("4~10", {"ADD_ITEM", "GOLD", 1});
  band.RankRewardItemUI::SetData("10%", {"ADD_ITEM", "GOLD", 1});
  EXPECT_EQ(band.RewardStartRank(), 4);
}

TEST_F(RankScreens, AWheelIsReadyAgainASecondAfterItStops) {
  auto wheel = MUIManager::ShowPopup<GuildSpinUI>();
  wheel->SetData();
  const auto& slices = wheel->wheel->wheel->slices;
  ASSERT_EQ(slices.size(), 4);
  EXPECT_EQ(slices[0].icon, "ICON_GOLD");
  EXPECT_EQ(slices[0].color, slices[2].color);
  // A prize that is not on the wheel starts no spin.
  wheel->Spin("NOTHING");
  EXPECT_TRUE(wheel->isReady);
  wheel->Spin("WOOD");
  Pass(1);
  Picture("guild_spin");
  EXPECT_FALSE(wheel->isReady);
  EXPECT_TRUE(Driver::Until([&] { return wheel->isReady; }, 10));
}

TEST_F(RankScreens, PiecesOfEventsShowWhatTheyAreGiven) {
  auto popup = MUIManager::ShowPopup<RankRewardPopup>();
  auto player = MUIManager::Spawn<TopRankItemUI>(popup->itemContainer);
  player->SetData("Ann", "1,200");
  player->SetRewardData({"ADD_ITEM", "GOLD", 50});
  EXPECT_TRUE(Driver::Until([&] { return player->tf_name->text == "<b>Ann"; }));
  EXPECT_EQ(player->tf_lv->text, "Lv.7");
  int clicked = 0;
  auto tab = MUIManager::Spawn<RankTapItemUI>(popup->itemContainer);
  // DISABLE changes the look, not the tap: the callback still gets the tab with its index.
  tab->SetData("WOOD", 4, RankTapItemUI::STATE::DISABLE, [&](Lease<RankTapItemUI> which) { clicked = which->index; });
  tab->OnClickTab();
  EXPECT_EQ(clicked, 4);
  EXPECT_FALSE(tab->enableGO->Active());
  Pass(0.5f);
  Picture("rank_event");
  player->Clear();
  EXPECT_EQ(player->tf_lv->text, "");
  // An empty list also clears away the tab spawned by hand above.
  popup->SetData("20260101", {});
  EXPECT_EQ(popup->itemContainer->Below<RankTapItemUI>().size(), 0);
}

TEST_F(RankScreens, APlaceTellsItsTaskAndItsTime) {
  PlaceControl::CurrentMapAssetData = MapAssetData::GetData("ISLAND");
  auto board = MUIManager::AddAbsoluteUI<RankBoardUI>();
  auto row = MUIManager::Spawn<MapQuestItemUI>(board->itemContainer);
  row->SetData(QuestAssetData::GetData("SQ_WOLF"), 1);
  // Built from the locale's own texts, so a new wording does not break the check.
  EXPECT_EQ(row->tf_quest->text, Format(MLocaleManager::Get("Q_F_KILL_ALARM"), MLocaleManager::Get("WOLF")));
  EXPECT_FALSE(row->oddBG->Active());
  auto left = MUIManager::Spawn<PlaceLimitTimeUI>(board->itemContainer);
  left->SetData(TimeControl::ServerUTCTime() + 90'000);
  EXPECT_EQ(left->tf_time->text, "1m 30s " + MLocaleManager::Get("LEFT"));
  left->Dispose();
  DisappearRewardUI::Create(ITEM_INFO_TYPE::ITEM, "WOOD", "Five logs");
  Pass(0.5f);
  Picture("small_rows");
  EXPECT_TRUE(Driver::Shown("DisappearReward"));
  // Nothing here closes it: it goes by itself within five seconds.
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("DisappearReward"); }, 5));
  PlaceControl::CurrentMapAssetData = nullptr;
}
