/*
 * Plays two visitors through rankings, timed leagues and guild tasks, and checks the places,
 * points, prizes and letters that come of them. The fixture's helpers write levels and events
 * straight into the world, while places are refreshed and prizes claimed through requests, as a
 * client would do it. Results depend on when they are asked for, so each test moves the server's
 * time on between its steps. The last test uses a server with a save file of its own, because it
 * has to stop and start it.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "tests/server/servers.h"

using namespace server;
using M::Calendar;

namespace {

// The servers come first because the visitors and the world are made from them; in reverse order
// of destruction the visitors also go before the servers they are joined to.
struct Race : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ann = servers.Join("ann"), ben = servers.Join("ben");
  World& world = servers.game->TheWorld();

  // The visitors are replaced, so what they had heard before is gone, and a reference to one of
  // them must not be kept across this call.
  void Wait(int64_t ms) {
    servers.game->Advance(ms);
    ann = servers.Join("ann");
    ben = servers.Join("ben");  // whoever is silent for so long is gone
  }
  void Rise(const std::string& who, int level) {
    servers.Of(who).Mino()["level"] = level;
    world.Settle(servers.Of(who));
  }
  // Reports the event directly instead of playing it out. The Changes end with this call, before
  // the test asks for anything.
  void Happen(const std::string& who, std::string_view word, const std::string& key, int count) {
    Changes changes(world, servers.Of(who));
    Happened(world, changes, word, {{"KEY", key}}, count);
  }
  // Throws when there is no such kind, and places are empty until the first ranking, so a Wait
  // must come first. A 0 means no place.
  int Place(const std::string& who, std::string_view kind) { return servers.Of(who).places.at(kind).to_number<int>(); }
  int Attack(const std::string& who) {
    return StatsOf(servers.Of(who), world.sheets, world.clock.Now()).Whole("ATTACK");
  }
  int Health(const std::string& who) {
    return StatsOf(servers.Of(who), world.sheets, world.clock.Now()).Whole("MAX_HP");
  }
  int64_t Own(const std::string& who, const std::string& key) { return CountOf(servers.Of(who), key); }
};

}

TEST_F(Race, RankingsAreMadeEveryTenMinutesAndEachPlaceHasItsState) {
  EXPECT_TRUE(servers.Of("ann").places.empty());
  Rise("ben", 5);
  servers.Of("ben").duelsWon = 1;
  // Taken before the ranking while ann's level stays as it is, so the one point more further down
  // can only come from her place.
  const int before = Attack("ann");
  Wait(10 * Calendar::MINUTE);
  EXPECT_EQ(Place("ben", "lv"), 1);
  EXPECT_EQ(Place("ann", "lv"), 2);
  EXPECT_EQ(Place("ben", "pvp"), 1);
  EXPECT_EQ(Place("ann", "pvp"), 0) << "who never fought has no place";
  EXPECT_EQ(Place("ann", "p"), 2) << "a level brings power";
  EXPECT_EQ(servers.Ask(*ann, "Rank.Refresh", {}), "OK");
  EXPECT_TRUE(Heard(*ann, "STATE ann"));
  EXPECT_EQ(Attack("ann"), before + 1);
  // Measured after the ranking but before ben refreshes, which shows that the 30 come with the
  // request and not with the ranking.
  const int health = Health("ben");
  EXPECT_EQ(servers.Ask(*ben, "Rank.Refresh", {}), "OK");
  EXPECT_EQ(Health("ben"), health + 30) << "nobody has won more duels";

  // Level 8 takes ann past ben's 5, from the second place to the first, so the state of the old
  // place has to go and RANK_1 has to come.
  Rise("ann", 8);
  Wait(10 * Calendar::MINUTE);
  EXPECT_EQ(Place("ann", "p"), 1);
  EXPECT_EQ(servers.Of("ann").placesBefore.at("p").to_number<int>(), 2);
  EXPECT_EQ(servers.Ask(*ann, "Rank.Refresh", {}), "OK");
  EXPECT_TRUE(Heard(*ann, "STATE_DEL ann"));
  EXPECT_TRUE(servers.Of("ann").Character().at("stateMap").as_object().contains("RANK_1"));
  ann->heard.clear();
  EXPECT_EQ(servers.Ask(*ann, "Rank.Refresh", {}), "OK");
  EXPECT_THAT(RecordsIn(*ann), testing::IsEmpty()) << "nothing has changed";
}

// The league gathers for a minute, runs for an hour, shows its results and is over within another
// hour. Requests that belong to a different stage are tried in between, so the waits must stay in
// step with those times.
TEST_F(Race, ALeagueGathersRunsAndPaysByStepAndPlace) {
  const auto ask = [&](Visitor& who, const char* address, json::array arguments) {
    return servers.Ask(who, address, std::move(arguments));
  };
  EXPECT_EQ(servers.Refused(*ann, "League.Join", {"NOBODY"}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Refused(*ann, "League.Join", {"QUEST_A"}), "NOT_FOUND_DATA") << "a guild's task";
  EXPECT_EQ(ask(*ann, "League.Join", {"DL_B"}), "OK");
  EXPECT_EQ(ask(*ben, "League.Join", {"DL_B"}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "League.Join", {"DL_B"}), "NOT_READY");
  // Twenty would be enough for the first step. That nine more after the beginning still leave ann
  // a point short shows that these don't count.
  Happen("ann", "F_KILL", "SLIME", 20);
  EXPECT_EQ(servers.Refused(*ann, "League.GetRewardIP", {"DL_B", 0}), "NOT_READY") << "it hasn't begun";
  servers.game->Advance(Calendar::MINUTE);
  servers.Run();
  // The slimes bring ann nine points and the wolves none, while ben's loot brings him ten: enough
  // for step 0, and the lead.
  Happen("ann", "F_KILL", "SLIME", 9);
  Happen("ann", "F_KILL", "WOLF", 5);
  Happen("ben", "LOOT", "TREE", 10);
  EXPECT_EQ(servers.Refused(*ann, "League.GetRewardIP", {"DL_B", 0}), "NOT_READY") << "nine of ten points";
  // The cash is compared only after the league's end, which also shows that the step pays gold and
  // no cash.
  const int64_t gold = Own("ben", "GOLD"), cash = Own("ben", "CASH");
  EXPECT_EQ(ask(*ben, "League.GetRewardIP", {"DL_B", 0}), "OK");
  EXPECT_EQ(Own("ben", "GOLD"), gold + 50);
  EXPECT_EQ(servers.Refused(*ben, "League.GetRewardIP", {"DL_B", 0}), "ALREADY_DONE");
  EXPECT_EQ(servers.Refused(*ben, "League.GetRewardIP", {"DL_B", 1}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Refused(*ben, "League.GetRewardCP", {"DL_B", 0}), "NOT_READY");
  EXPECT_EQ(servers.Refused(*ben, "League.GetRewardRank", {"DL_B"}), "NOT_READY");

  Wait(Calendar::HOUR + 1);
  // If these counted, ann would go from 9 to 29 points, past ben's 10, and the prizes below would
  // change hands.
  Happen("ann", "F_KILL", "SLIME", 20);  // too late
  EXPECT_EQ(ask(*ben, "League.GetRewardRank", {"DL_B"}), "OK");
  EXPECT_EQ(Own("ben", "CASH"), cash + 5);
  EXPECT_EQ(servers.Refused(*ben, "League.GetRewardRank", {"DL_B"}), "ALREADY_DONE");
  EXPECT_EQ(servers.Refused(*ben, "League.Join", {"DL_B"}), "NOT_READY") << "its results are shown";

  Wait(Calendar::HOUR);
  EXPECT_EQ(servers.Refused(*ann, "League.GetRewardRank", {"DL_B"}), "NOT_READY") << "it is over";
  EXPECT_TRUE(servers.Of("ben").mail["mail"].empty()) << "he has his prize";
  // The number stands both for the letters expected and for the cash they bring: one letter pays
  // 1, none pays 0. The hour's wait at the end of the first round leaves time for a wrong second
  // letter to arrive.
  for (const int letters : {1, 0}) {  // the second one would pay her twice
    ASSERT_EQ(servers.Of("ann").mail["mail"].size(), letters);
    const int64_t before = Own("ann", "CASH");
    EXPECT_EQ(ask(*ann, "Mail.ReceiveAll", ListOf(json::array())), "OK");
    EXPECT_EQ(Own("ann", "CASH"), before + letters);
    Wait(Calendar::HOUR);
  }
  EXPECT_EQ(ask(*ann, "League.Join", {"DL_B"}), "OK");
  EXPECT_EQ(servers.Of("ann").Model("LoadData").at("league").at("DL_B").at("id"), json::value(2));
}

TEST_F(Race, AFullGroupBeginsAtOnce) {
  world.sheets.Find<LeagueAssetData>("DL_B")->max = 2;
  EXPECT_EQ(servers.Ask(*ann, "League.Join", {"DL_B"}), "OK");
  // The end stays 0 while a group gathers. The second player fills it and sets the end without any
  // time passing, so the third has to open DL_B/2.
  EXPECT_EQ(world.leagues.At("DL_B/1").end, 0);
  EXPECT_EQ(servers.Ask(*ben, "League.Join", {"DL_B"}), "OK");
  EXPECT_GT(world.leagues.At("DL_B/1").end, 0);
  const auto cyd = servers.Join("cyd");
  EXPECT_EQ(servers.Ask(*cyd, "League.Join", {"DL_B"}), "OK");
  EXPECT_TRUE(world.leagues.Has("DL_B/2"));
}

TEST_F(Race, AGuildHasATaskEachDayAndLettersAtItsEnd) {
  Happen("ann", "F_KILL", "SLIME", 5);
  EXPECT_TRUE(world.leagues.empty()) << "without a guild";
  // The guild is written into both players' data directly, without founding one, which is enough
  // for their kills to count towards a shared task.
  for (const char* member : {"ann", "ben"}) servers.Of(member).Mino()["guild"] = "g1";
  Happen("ann", "F_KILL", "SLIME", 5);
  Happen("ben", "F_KILL", "WOLF", 7);
  EXPECT_EQ(world.leagues.At("20260101/g1/QUEST_A").points.At("ben"), 7);
  EXPECT_EQ(servers.Refused(*ann, "League.GetOpenRewardIP", {"QUEST_A", 1}), "NOT_READY");
  EXPECT_EQ(servers.Ask(*ann, "League.GetOpenRewardIP", {"QUEST_A", 0}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "League.GetOpenRewardIP", {"QUEST_A", 0}), "ALREADY_DONE");

  Wait(Calendar::DAY);
  // The record's key begins with the day, so the same request now meets a new task without points
  // and not yesterday's, which would answer ALREADY_DONE.
  EXPECT_EQ(servers.Refused(*ann, "League.GetOpenRewardIP", {"QUEST_A", 0}), "NOT_READY") << "a new day";
  const auto& letters = servers.Of("ben").mail.At("mail");
  ASSERT_EQ(letters.size(), 1);
  const auto& [id, letter] = *letters.begin();
  EXPECT_EQ(letter->k, "OL");
  EXPECT_EQ(letter->s, "QUEST_A");
  EXPECT_EQ(letter->m, R"({"id":20260101,"ol":"g1"})");
  // Copied now, because the letter is a reference into the mailbox and may be gone once it has
  // been received.
  const int64_t lettersEnd = letter->e;
  const int64_t cash = Own("ben", "CASH");
  EXPECT_EQ(servers.Ask(*ben, "Mail.Receive", {id}), "OK");
  EXPECT_EQ(Own("ben", "CASH"), cash + 5) << "the first place";
  Wait(lettersEnd - world.clock.Now() - 1);
  EXPECT_TRUE(world.leagues.Has("20260101/g1/QUEST_A")) << "whoever reads the letter sees their place";
}

TEST(Leagues, GoOnAfterARestart) {
  const std::string saves = testing::TempDir() + "honeytide-leagues-" + std::to_string(getpid()) + ".json";
  std::filesystem::remove(saves);
  Servers servers(saves);
  auto ann = servers.Join("ann");
  EXPECT_EQ(servers.Ask(*ann, "League.Join", {"DL_B"}), "OK");
  servers.game->Advance(Calendar::MINUTE);
  {
    Changes changes(servers.game->TheWorld(), servers.Of("ann"));
    Happened(servers.game->TheWorld(), changes, "LOOT", {}, 3);
  }
  // The visitor has to go before the server she is joined to stops. The league below is looked up
  // only afterwards, in the world that was loaded from the file.
  const auto restart = [&] {
    ann.reset();
    servers.game->Stop();
    servers.Start();
  };
  restart();
  const League& league = servers.game->TheWorld().leagues.At("DL_B/1");
  EXPECT_EQ(league.points.At("ann"), 3);
  EXPECT_EQ(league.end, newYear2026 + Calendar::MINUTE + Calendar::HOUR);
  const auto prize = [&] {
    servers.game->Advance(Calendar::HOUR + 2 * Calendar::MINUTE);
    ann = servers.Join("ann");
    return servers.Ask(*ann, "League.GetRewardRank", {"DL_B"});
  };
  EXPECT_EQ(prize(), "OK");
  restart();
  EXPECT_EQ(prize(), "ALREADY_DONE") << "also after the next one";
}
