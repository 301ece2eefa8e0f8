// What the servers keep: nobody's island is lost by a start, whatever has become of the file.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "server/happened.h"
#include "tests/held_port.h"
#include "tests/local_cloud.h"
#include "tests/server/servers.h"

using namespace server;
namespace files = std::filesystem;

namespace {

// Reads in binary, so that comparisons are byte for byte. A file that can't be opened gives an
// empty text and no error.
std::string TextOf(const files::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Without what says nothing: an older server wrote none where a newer one writes an empty text.
json::value Said(const json::value& value) {
  // Rounded to float, so that one number written with more or fewer digits compares as equal: 0.1
  // and 0.10000000149 become the same.
  if (value.is_double()) return static_cast<float>(value.get_double());
  if (auto* list = value.if_array()) {
    json::array said;
    // Elements are tidied but never left out, because their position in the list counts.
    for (auto& item : *list) said.push_back(Said(item));
    return said;
  }
  const json::object* object = value.if_object();
  if (!object) return value;
  json::object said;
  // The member is judged before it is tidied itself, so an object that loses its whole content
  // stays as an empty one: {"a":{"b":0}} becomes {"a":{}}.
  for (auto& member : *object)
    if (member.value() != json::value() && member.value() != "" && member.value() != 0)
      said[member.key()] = Said(member.value());
  return said;
}

// The folder is made and removed around each test, and the process id in its name keeps test runs
// at the same time apart.
struct Saves : testing::Test {
  const files::path folder = files::temp_directory_path() / ("honeytide-saves-" + std::to_string(getpid()));
  const files::path file = folder / "players.json";
  std::string before = TextOf("tests/server/save.json");  // Ann and Ben, as an older server has written them

  Saves() { files::create_directories(folder); }
  ~Saves() override { files::remove_all(folder); }
  // Changes the first match in a copy and leaves before as it is. If the part isn't found, replace
  // throws, so a changed sample can't turn a test into one that spoils nothing.
  std::string Spoil(std::string_view part, std::string_view by) {
    std::string text = before;
    return text.replace(text.find(part), part.size(), by);
  }
  // The stream is a temporary and closes at the end of the statement, so the file is complete when
  // a server reads it.
  void Write(const std::string& text) { std::ofstream(file, std::ios::binary) << text; }
  json::object Read() { return json::parse(TextOf(file)).as_object(); }
  // Gives what the start has thrown, or an empty text if the server did start.
  std::string WhyNoStart() {
    try {
      Servers servers(file.string());
      return "";
    } catch (const std::exception& error) { return error.what(); }
  }
};

}

TEST_F(Saves, OpenWithAllThatTheirPlayersOwnHoweverOften) {
  json::object whole = (Write(before), Read());
  whole.at("ann").at("guild").as_object()["week"] = "202553";  // weeks were counted otherwise then
  // The second start reads what the first has written, while whole still holds the original, so a
  // loss in either round shows.
  for (int starts = 0; starts < 2; ++starts) {
    Servers servers(file.string());
    // Both must share one guild object and not have a copy each. The next line rules out that they
    // are equal for being null.
    EXPECT_EQ(servers.Of("ben").guild, servers.Of("ann").guild);
    EXPECT_TRUE(servers.Of("ann").guild);
    servers.game->TheWorld().changed();
    servers.Run();
    servers.game->Stop();
    const json::object now = Read();
    ASSERT_EQ(now.size(), whole.size());
    // Goes through the members of the original only, so a record may have gained new ones but must
    // not have lost any.
    for (auto& [id, player] : whole)
      for (auto& [member, value] : player.as_object())
        EXPECT_EQ(Said(now.at(id).as_object().at(member)), Said(value))
            << std::string_view(id) << " " << std::string_view(member);
  }
}

TEST_F(Saves, OfOldGainWhatHasComeSince) {
  json::object old = (Write(before), Read());
  old.at("ben").at("state").at("LoadData").as_object().erase("charm");
  // The level is left as it was, so it no longer matches the experience.
  old.at("ben").at("state").at("MinoData").as_object()["exp"] = 100'000;
  Write(json::serialize(old));
  Servers servers(file.string());
  EXPECT_TRUE(servers.Of("ben").Model("LoadData").contains("charm"));
  EXPECT_EQ(servers.Of("ben").Model("PropertyData").at("gold"), 980) << "and lose nothing to it";
  // Read after loading but before ben joins, because the rise in level that is tested comes with
  // joining.
  const int before = servers.Of("ben").Level(), health = servers.Of("ben").MostHealth();
  auto ben = servers.Join("ben");
  EXPECT_GT(servers.Of("ben").Level(), before) << "a level that has become cheaper";
  EXPECT_GT(servers.Of("ben").MostHealth(), health);
}

TEST_F(Saves, LeadPastTheWelcomeStraightIntoTheWorld) {
  Write(before);
  Servers servers(file.string());
  servers.tutorial = true;
  // The constructor has already started a server without the tutorial, so it has to start once
  // more for the setting to count.
  servers.Start();
  auto ben = servers.Join("ben");
  EXPECT_EQ(servers.Of("ben").Model("QuestSetData").at("step"), 200);
  EXPECT_EQ(servers.Of("ben").Mino().at("map"), "ISLAND");
}

TEST_F(Saves, GoOnFromTheirChapterWhenOthersHaveComeSince) {
  const struct {
    int step, next;
    const char* word;
    M::Dict<std::string, std::string> facts;
  } chapters[] = {{200, 201, "F_KILL", {{"KEY", "SLIME"}}},
                  {210, 215, "CRAFT", {{"KEY", "POTION"}}},
                  {220, 230, "STAT", {{"KEY", "STR"}}}};
  for (auto& [step, next, word, facts] : chapters) {
    json::object old = (Write(before), Read());
    json::object& quests = old.at("ben").at("state").at("LoadData").at("questSetData").as_object();
    quests["step"] = step;
    json::object& open = quests.at("mainList").at(0).as_object();
    open["key"] = "MQ_" + std::to_string(step);
    // At 1 of 2 the quest lacks a single event, so the one reported below completes it and the
    // reward can be claimed.
    open["target"] = 2;
    open["value"] = 1;
    Write(json::serialize(old));
    Servers servers(file.string());
    auto ben = servers.Join("ben");
    World& world = servers.game->TheWorld();
    {
      Changes changes(world, servers.Of("ben"));
      Happened(world, changes, word, facts, 1);
    }
    EXPECT_EQ(servers.Ask(*ben, "Quest.GetMainReward", {0}), "OK") << step;
    EXPECT_EQ(servers.Of("ben").Model("QuestSetData").at("step"), next);
  }
}

TEST_F(Saves, ThatCannotBeReadAreLeftAloneAndKeepTheServerFromStarting) {
  const struct {
    std::string text;
    const char* why;
  } cases[] = {{"", "players.json can't be read: incomplete JSON"},
               {Spoil(",\n\"ben\"", "\n\"ben\""), "in line 2 at letter 1"},
               {before + "}", "players.json can't be read: extra data"},
               {"[]", "players.json can't be read"}};
  for (auto& [text, why] : cases) {
    Write(text);
    EXPECT_THAT(WhyNoStart(), testing::HasSubstr(why));
    // The file must still be the same byte for byte, even though a server has tried to start with
    // it.
    EXPECT_EQ(TextOf(file), text);
  }
}

TEST_F(Saves, LoseNobodyToSomebodyWhoseRecordIsSpoilt) {
  // The text is still valid JSON, so the file as a whole can be read and only ann's record is at
  // fault.
  Write(Spoil("\"created\":1767225600000", "\"created\":\"New Year\""));
  const json::value ann = Read().at("ann");
  Servers servers(file.string());
  EXPECT_EQ(servers.Of("ben").name, "Ben");
  servers.RunUntil([&] { return servers.named.size() == 2; });
  EXPECT_EQ(servers.named.size(), 2u) << "else her device forgets her";
  // The second round runs on a server that was started again, so ann's record has to survive being
  // written back as well as being read.
  for (int tries = 0; tries < 2; ++tries) {
    auto visitor = servers.Join("ann");
    ASSERT_EQ(visitor->heard.size(), 1u);
    EXPECT_EQ(visitor->heard[0].at("b").at("code"), "SAVE_DAMAGED");
    auto ben = servers.Join("ben");
    EXPECT_TRUE(servers.Of("ben").guild) << "hers";
    visitor.reset();
    ben.reset();
    servers.Start();
    EXPECT_EQ(Read().at("ann").at("state"), ann.at("state")) << "somebody may mend it";
    EXPECT_TRUE(Read().at("ann").as_object().contains("guild"));
  }
}

TEST_F(Saves, ForgetTheCrowdOfALoadTest) {
  // Ben's record stays whole except for the missing id, and that alone must keep him from being
  // loaded as a player.
  Write(Spoil("\"account\":{\"localId\":\"ben\"}", "\"account\":{}"));
  Servers servers(file.string());
  EXPECT_FALSE(servers.game->PlayerOf("ben"));
  servers.RunUntil([&] { return !servers.named.empty(); });
  EXPECT_EQ(servers.named, json::array{json::object({{"localId", "ann"}})}) << "one without an id spoils the list";
}

TEST_F(Saves, AreTriedAgainOnceThereIsRoomAndEachDaysLastOneStays) {
  Write(before);
  // The first of January 2026 is a Thursday, so six days later it is Wednesday. Noon keeps it a
  // Wednesday in nearly all time zones.
  const auto someWednesday = std::chrono::system_clock::from_time_t(newYear2026 / 1000 + 6 * 86400 + 43200);
  // The file's own date decides under which weekday it is kept, and not the day on which the test
  // runs.
  files::last_write_time(file, std::chrono::file_clock::from_sys(someWednesday));
  std::ofstream(folder / "players.Wednesday.json") << "last week's";
  // A folder under the name of the file that is written first makes the writing fail, until it is
  // removed between the two advances.
  const files::path inTheWay = file.string() + ".new";
  files::create_directories(inTheWay);  // as good as a full disk
  Servers servers(file.string());
  servers.Of("ben").TakeName("Benjamin");
  servers.game->TheWorld().changed();
  servers.game->Advance(1000);
  files::remove(inTheWay);
  servers.game->Advance(10'000);
  servers.Run();
  servers.game->Stop();
  EXPECT_EQ(Read().at("ben").at("name"), "Benjamin");
  EXPECT_EQ(TextOf(folder / "players.Wednesday.json"), before) << "in place of last week's";
}

TEST_F(Saves, AreToldAnewToADatabaseThatHasForgottenThem) {
  Write(before);
  const int held = HoldPort();
  const std::string port = std::to_string(held);
  const std::initializer_list<const char*> command = {"server/peers/database.js", "--port", port.c_str()};
  auto database = std::make_unique<LocalPeer>(command);
  Servers servers(file.string(), held);
  // Asks the database itself and runs until the answer is in. If nothing is found there, found
  // stays null and the result is false.
  const auto knows = [&](const std::string& path) {
    json::value found;
    servers.game->TheWorld().cloud.Read("run", path, [&](const json::value& there) { found = there; });
    servers.RunUntil([&] { return servers.game->TheWorld().cloud.Idle(); });
    return !found.is_null();
  };
  const std::string guild = "guild/" + servers.Of("ann").guild->key;
  EXPECT_TRUE(knows(guild));
  // Ended before the next one is made, since assigning directly would start the second while the
  // first still holds the port. The server knows only this one port, so both must use it.
  database.reset();
  database = std::make_unique<LocalPeer>(command);
  EXPECT_FALSE(knows(guild));
  servers.game->Advance(60'000);
  // Each check sends a read of its own and waits for it, so this goes on asking until the guild
  // has been written again.
  servers.RunUntil([&] { return knows(guild); });
  EXPECT_TRUE(knows(guild) && knows("ann/board"));
}
