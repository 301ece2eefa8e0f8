/*
 * Reads rankings from a database on a local peer and checks the arithmetic of leagues. Tests write
 * a ranking and a version number; the rank control loads it in pages of twenty, keeps them, and
 * starts over when a new version comes. Its answers arrive by callback, so Wait holds on until one
 * is there. League states need no waiting: they follow from the clock and the times in the
 * player's record.
 */
#include <gmock/gmock.h>

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/net/net.h"
#include "game/data/data_control.h"
#include "game/social/rank/league_control.h"
#include "game/social/rank/rank_control.h"
#include "game/social/rank/rank_rows.h"
#include "game/start/prepare.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "tests/frames.h"
#include "tests/local_cloud.h"

namespace {

using testing::ElementsAre;
using Rank = RTDBRankControl;

struct Ranks : testing::Test {
  LocalPeer peer{"server/peers/database.js"};
  Branch root = Branch::At("https://ranks.localhost");

  void SetUp() override {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
    Cloud::Configure("dev", "", peer.address);
    FirebaseControl::database = FirebaseControl::rank = root;
    DataControl::Init();
    UserControl::SetUserID("u7");
  }
  void TearDown() override {
    Rank::Dispose();
    DataControl::Dispose();
    UserControl::Dispose();
    TimeControl::Dispose();
    FirebaseControl::database = FirebaseControl::rank = {};
    App::End();
  }
  void Write(const std::string& path, const std::string& json) { Await(root.Child(path).Set(json)); }
  // Player u7 gets place 7, and so on. The version is written last, so whoever hears of it finds
  // the new ranking already in place.
  void Publish(int players, int version) {
    std::string all;
    for (int place = 1; place <= players; ++place)
      all += (place > 1 ? ",\"u" : "\"u") + std::to_string(place) + R"(":{"p":)" + std::to_string(place) + "}";
    Write("rank", "{" + all + "}");
    Write("ver", std::to_string(version));
  }
  using Read = void (*)(Rank::RANK_TYPE, Callback<const Rank::Ranking&>);
  // Turns a callback into a result. If none comes in time the check fails and an empty ranking is
  // returned.
  static Rank::Ranking Wait(Read read, Rank::RANK_TYPE type = Rank::POWER) {
    std::optional<Rank::Ranking> got;
    read(type, [&](const Rank::Ranking& ranking) { got = ranking; });
    EXPECT_TRUE(WaitFor([&] { return got.has_value(); }));
    return got.value_or(Rank::Ranking());
  }
  static List<std::string> Names(const Rank::Ranking& ranking) {
    List<std::string> names;
    for (auto& player : ranking) names.push_back(player.userID + ":" + std::to_string(player.rank));
    return names;
  }
};

}

TEST_F(Ranks, ComePageByPage) {
  Publish(25, 3);
  Rank::Init();
  EXPECT_TRUE(WaitFor([] { return Rank::MyRankingData->p == 7; }));
  EXPECT_EQ(Wait(&Rank::GetTopRank).size(), 20);
  // Asking for the top again gives the first page, not the next one; GetNextTopRank adds to it, up
  // to all 25.
  EXPECT_EQ(Wait(&Rank::GetTopRank).size(), 20) << "opened again";
  EXPECT_EQ(Wait(&Rank::GetNextTopRank).back().userID, "u25");
  EXPECT_EQ(Wait(&Rank::GetNextTopRank).size(), 25) << "these were all";

  size_t awaited = 0;  // a new ranking comes while a page is under way
  // One more than the size, so that even an empty ranking counts as an answer.
  Rank::GetNextTopRank(Rank::LEVEL, [&](const Rank::Ranking& ranking) { awaited = ranking.size() + 1; });
  Publish(3, 4);
  EXPECT_TRUE(WaitFor([&] { return awaited > 0; }));
  EXPECT_TRUE(WaitFor([&] { return Wait(&Rank::GetTopRank).size() == 3; }));
}

TEST_F(Ranks, LeaveOutWhoHasNoPlace) {
  // For PVP, a has no place, b has 0 and d has a word, so just e and c are left, in order of
  // place.
  Write("rank", R"({"a":{"p":1},"b":{"pvp":0},"c":{"pvp":2},"d":{"pvp":"x"},"e":{"pvp":1}})");
  Rank::Init();
  EXPECT_THAT(Names(Wait(&Rank::GetTopRank, Rank::PVP)), ElementsAre("e:1", "c:2"));
  Write("prev/a", R"({"p":4})");
  EXPECT_EQ(Await(Rank::GetPrevRanking("a", Rank::POWER)), 4);
  // Without a stored place of that type, or without an id, the answer is -1.
  EXPECT_EQ(Await(Rank::GetPrevRanking("a", Rank::PVP)), -1);
  EXPECT_EQ(Await(Rank::GetPrevRanking("", Rank::POWER)), -1);
}

TEST_F(Ranks, AreStillThereWhenThePageCantBeRead) {
  Publish(25, 3);
  Rank::Init();
  EXPECT_TRUE(WaitFor([] { return Rank::MyRankingData->p == 7; }));
  EXPECT_EQ(Wait(&Rank::GetTopRank).size(), 20);
  // Twenty requests are made to fail, so a quick second try does not help, and the page already
  // loaded must be handed out.
  Await(Send({.url = "http://" + peer.address + "/.peer/fail",
              .method = "POST",
              .body = R"({"path":"/rank","status":500,"count":20})",
              .headers = {{"Authorization", AsOwner()}}}));
  EXPECT_EQ(Wait(&Rank::GetNextTopRank).size(), 20);
}

TEST_F(Ranks, LeaguesKnowTheirPhase) {
  LeagueAssetData::SetData(boost::json::array{{{"key", "DL_B"}, {"rest", 100}}}, 1);
  const auto mine = LeagueControl::GetDailyLeagueData();
  using enum LeagueControl::STATE;
  // Without a creation time the state is READY, without an end JOIN. The league runs up to and
  // including its end at 6000, shows END through 6000 + 100, the rest time, and is READY from
  // 6101. A record created after that end, at 6050, counts as joined anew.
  const struct {
    int64_t create, end, now;
    LeagueControl::STATE state;
  } cases[] = {{0, 0, 5000, READY},     {4000, 0, 5000, JOIN},     {4000, 6000, 6000, START}, {4000, 6000, 6001, END},
               {4000, 6000, 6100, END}, {4000, 6000, 6101, READY}, {6050, 6000, 6101, JOIN}};
  for (auto& [create, end, now, state] : cases) {
    mine->create = create;
    mine->end = end;
    TimeControl::SetTimestamp(now);
    EXPECT_EQ(LeagueControl::GetLeagueState("DL_B"), state) << create << " " << end << " " << now;
  }
  EXPECT_EQ(LeagueControl::GetLeagueState("NOBODY"), NONE);

  const Dict<std::string, int> points{{"a", 5}, {"b", 7}, {"c", 5}};
  // Places count from 0. Here a and c have equal points and follow the order of their keys, and
  // someone unknown comes after all, at 3.
  for (auto& [who, place] : Dict<std::string, int>{{"b", 0}, {"a", 1}, {"c", 2}, {"d", 3}})
    EXPECT_EQ(LeagueControl::GetKeyRank(who, points), place) << who;
  EXPECT_THAT(MostFirst({{"c", 5}, {"b", 7}, {"a", 5}}),
              ElementsAre(std::pair("b", 7), std::pair("a", 5), std::pair("c", 5)));
  for (auto& [rank, isIn] : Dict<int, bool>{{3, false}, {4, true}, {10, true}, {11, false}})
    EXPECT_EQ(LeagueControl::IsInRank(rank, "4~10"), isIn) << rank;
  EXPECT_TRUE(LeagueControl::IsInRank(3, "3"));
  EXPECT_FALSE(LeagueControl::IsInRank(0, "all"));
  // Takes the entries that begin with the given letter and reads the number behind it; C1 and R
  // begin with others.
  EXPECT_THAT(LeagueControl::ConvertRewardStringToIntList({"I0", "C1", "I2", "R"}, 'I'), ElementsAre(0, 2));
}

TEST_F(Ranks, AnOpenLeagueBeginsAnewEachDay) {
  TimeControl::SetTimestamp(1767225600000);
  const auto mine = LeagueControl::GetOpenLeagueData("QUEST_A");
  mine->reward = {"I0"};
  EXPECT_EQ(LeagueControl::GetOpenLeagueData("QUEST_A")->reward.size(), 1);
  TimeControl::SetTimestamp(1767225600000 + 86'400'000);
  // The same object is emptied and given the new day as its id, so a pointer taken the day before
  // still leads to the current record.
  EXPECT_EQ(LeagueControl::GetOpenLeagueData("QUEST_A"), mine);
  EXPECT_TRUE(mine->reward.empty());
  EXPECT_EQ(mine->id, 20260102);
}
