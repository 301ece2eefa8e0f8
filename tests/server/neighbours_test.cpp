// Whoever plays alone at home has neighbours: what one can do with them, and that they stay the same people.
#include "server/village/neighbours.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/base/hold.h"
#include "lib/core/util/calendar.h"
#include "server/file.h"
#include "tests/server/servers.h"

using namespace server;
using M::Calendar;

namespace {

using testing::HasSubstr;

json::array Rows() { return ReadObject("server/data/neighbours.json").at("people").as_array(); }

struct Village : testing::Test {
  const std::string saves = testing::TempDir() + "honeytide-village-" + std::to_string(getpid()) + ".json";
  const bool isNew = std::filesystem::remove(saves);
  Servers servers{saves};
  std::unique_ptr<Visitor> ann = servers.Join("ann");
  World& TheWorld() { return servers.game->TheWorld(); }

  void MoveIn() {
    std::string complaints;
    M::LogTo([&](M::Level level, std::string_view line) {
      if (level != M::Level::Info) complaints += line;
    });
    server::MoveIn(*servers.game);
    servers.game->Advance(Calendar::MINUTE);
    servers.Run();
    M::LogTo({});
    EXPECT_EQ(complaints, "");
  }
  void Restart() {
    ann.reset();
    servers.game->Stop();
    servers.Start();
    ann = servers.Join("ann");
  }
  bool IsFriend(const std::string& id) {
    return servers.Of("ann").Model("FriendsData").at("friends").as_object().contains(id);
  }
};

}

TEST_F(Village, IsInhabitedByPeopleWhoAreAway) {
  MoveIn();
  ASSERT_EQ(TheWorld().players.size(), Rows().size() + 1);
  const std::string texts = ReadFile("server/data/texts/people.txt");
  for (auto& row : Rows()) {
    const Player& neighbour = servers.Of(TextIn(row.as_object(), "id"));
    EXPECT_EQ(neighbour.Level(), NumberIn(row.as_object(), "level"));
    EXPECT_GT(neighbour.power, servers.Of("ann").power) << neighbour.name;
    EXPECT_EQ(neighbour.guild ? neighbour.guild->Name() : "", TextIn(row.as_object(), "guild"));
    EXPECT_EQ(neighbour.trades.size(), row.as_object().contains("sells") ? row.at("sells").as_object().size() : 0);
    EXPECT_FALSE(neighbour.connection);
    for (const char* word : {"_0 ", "_1 "}) EXPECT_THAT(texts, HasSubstr("SAYS_" + neighbour.id + word));
  }
  std::set<std::string> words;
  for (size_t i = 1; i <= 2; ++i) {
    ann = servers.Join("ann");
    servers.game->Advance(25'000);
    servers.Run();
    for (auto& frame : ann->heard) {
      const std::string heard = json::serialize(frame);
      const size_t at = heard.find("SAYS_");
      if (at != std::string::npos) words.insert(heard.substr(at, heard.find('"', at) - at));
    }
    EXPECT_EQ(words.size(), i) << "whoever comes hears the next word";
  }
  servers.Of("ann").Mino()["level"] = 20;
  servers.game->Advance(10 * Calendar::MINUTE);
  EXPECT_EQ(servers.Of("ann").places.at("lv"), json::value(1)) << "whoever plays passes them";
  EXPECT_EQ(servers.Of("mira").places.at("lv"), json::value(2));
}

TEST_F(Village, AnswersWhoeverAsks) {
  MoveIn();
  EXPECT_EQ(servers.Ask(*ann, "Friends.Request", {"mira"}), "OK");
  EXPECT_FALSE(IsFriend("mira"));
  servers.game->Advance(Calendar::MINUTE);
  EXPECT_TRUE(IsFriend("mira"));
  servers.game->Advance(5 * Calendar::MINUTE);
  EXPECT_EQ(servers.Of("ann").board.size(), 2) << "the village's notice, and one word of hers";
  EXPECT_EQ(servers.Of("mira").board.size(), 2) << "of those next door";
  ann = servers.Join("ann");

  EXPECT_EQ(servers.Ask(*ann, "League.Join", {"DL_B"}), "OK");
  servers.game->Advance(30'000);
  EXPECT_EQ(TheWorld().leagues.At("DL_B/1").points.size(), 5) << "nobody races alone";

  const Guild& byRequest = *servers.Of("suki").guild;
  EXPECT_EQ(servers.Ask(*ann, "Guild.Request", {byRequest.key, "I hum, too."}), "OK");
  EXPECT_FALSE(byRequest.Has("ann"));
  servers.game->Advance(Calendar::MINUTE);
  EXPECT_TRUE(byRequest.Has("ann"));

  const std::string ware(servers.Of("juniper").trades.begin()->first);
  servers.Of("ann").Model("PropertyData")["gold"] = 1000;
  EXPECT_EQ(servers.Ask(*ann, "Trade.Buy", {json::value(ware)}), "OK");
  servers.game->Advance(Calendar::DAY);
  EXPECT_EQ(servers.Refused(*(ann = servers.Join("ann")), "Trade.Buy", {json::value(ware)}), "NOT_FOUND_TRADE");
  EXPECT_EQ(servers.Of("juniper").trades.size(), 2) << "it comes again when the time of the last one is over";
  servers.game->Advance(3 * Calendar::DAY);
  EXPECT_FALSE(servers.Of("juniper").trades.Has(ware));
  EXPECT_EQ(servers.Of("juniper").trades.size(), 2);
}

TEST_F(Village, StaysTheSameOverARestart) {
  servers.Of("ann").TakeName("Tomo");  // was here first
  MoveIn();
  EXPECT_FALSE(TheWorld().players.Has("tomo"));
  const std::string guild = servers.Of("mira").guild->key;
  EXPECT_EQ(servers.Ask(*ann, "Friends.Request", {"mira"}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Request", {json::value(guild), ""}), "OK");
  servers.game->Advance(Calendar::MINUTE);
  const size_t people = TheWorld().players.size(), guilds = TheWorld().guilds.size();
  Restart();
  MoveIn();
  EXPECT_EQ(TheWorld().players.size(), people);
  EXPECT_EQ(TheWorld().guilds.size(), guilds);
  EXPECT_TRUE(IsFriend("mira"));
  EXPECT_TRUE(servers.Of("mira").guild->Has("ann"));
}

TEST_F(Village, MayBeEmptyOrHaveNoGuild) {
  namespace files = std::filesystem;
  servers.data = testing::TempDir() + "honeytide-data-" + std::to_string(getpid());
  files::copy("server/data", servers.data, files::copy_options::recursive);
  for (const json::array& people : {json::array(), json::array{Rows().at(9)}}) {
    std::ofstream(servers.data + "/neighbours.json") << json::object{{"guilds", json::array()}, {"people", people}};
    Restart();
    MoveIn();
    servers.game->Advance(5 * Calendar::MINUTE);
    EXPECT_EQ(TheWorld().players.size(), 1 + people.size());
  }
  files::remove_all(servers.data);
}
