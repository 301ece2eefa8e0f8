/*
 * Takes a player through the story's quests, a daily mission and the tutorial, partly by requests
 * as the game sends them and partly by reporting events or setting steps directly in the save. The
 * fixture's helpers report what happened and read back the step and the counts. The story's steps
 * are read from the sheets, so many expectations are worked out from their order instead of fixed
 * numbers. Several tests edit the save and then join again or take a reward, because these are the
 * moments when the server brings the open quest up to date.
 */
#include <gtest/gtest.h>

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_world.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Quests : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  World& world = servers.game->TheWorld();

  // Reports an event as the server's own code would, without a request. The changes end with the
  // function, so they are finished before a test looks at the save.
  void Happen(std::string_view word, const M::Dict<std::string, std::string>& facts, int count = 1) {
    Changes changes(world, servers.Of("u1"));
    Happened(world, changes, word, facts, count);
  }
  const json::object& Set() { return servers.Of("u1").Model("QuestSetData"); }
  // The tiers are text and are sorted here as numbers; as text, "1000" would come before "200".
  // The set also drops doubles. It is worked out anew at each call, so a list that a test keeps
  // doesn't follow later changes to the sheets.
  M::List<int> Steps() const {  // of the story, in their order
    std::set<int> steps;
    for (auto& row : world.sheets.All<QuestAssetData>())
      if (row->type == "MAIN") steps.insert(std::stoi(row->tier));
    return {steps.begin(), steps.end()};
  }
  int Counted() { return Set().at("mainList").at(0).at("value").to_number<int>(); }
  // The key must be in the sheets, as the row found is used without a check.
  int Mission(const std::string& key) {
    return MissionOf(world, servers.Of("u1"), *world.sheets.Find<MissionAssetData>(key)).value;
  }
};

}

TEST_F(Quests, CountWhatMeetsTheirWordAndConditions) {
  struct Row {
    const char* word;
    M::Dict<std::string, std::string> facts;
    int count, quest, mission;
  };
  // The rows build on each other, as nothing is reset between them. The quest wants slimes: a
  // wolf, another word, a missing KEY and a count of 0 leave it at 0, then two slimes make 2. The
  // mission goes 1, 1, 2, 2, 4. The last row would overflow both: the quest stops at its target of
  // 3 and the mission at INT_MAX.
  const Row rows[] = {{"F_KILL", {{"KEY", "WOLF"}, {"MAP", "ISLAND"}}, 1, 0, 1},  // D_KILL takes every foe
                      {"LOOT", {{"KEY", "SLIME"}}, 1, 0, 1},
                      {"F_KILL", {{"MAP", "ISLAND"}}, 1, 0, 2},
                      {"F_KILL", {{"KEY", "SLIME"}}, 0, 0, 2},
                      {"F_KILL", {{"KEY", "SLIME"}}, 2, 2, 4},
                      {"F_KILL", {{"KEY", "SLIME"}}, INT_MAX, 3, INT_MAX}};
  for (auto& row : rows) {
    Happen(row.word, row.facts, row.count);
    EXPECT_EQ(Counted(), row.quest) << row.word;
    EXPECT_EQ(Mission("D_KILL"), row.mission) << row.word;
  }
  servers.game->Advance(M::Calendar::DAY);
  EXPECT_EQ(Mission("D_KILL"), 0) << "a new day";
  Happen("F_KILL", {{"KEY", "SLIME"}});
  EXPECT_EQ(Mission("D_KILL"), 1);
}

TEST_F(Quests, PayOnceAndLeadOn) {
  // Quest 0 is there but not done, while there is no quest 7, hence the two different answers.
  EXPECT_EQ(servers.Refused(*ben, "Quest.GetMainReward", {0}), "NOT_READY");
  EXPECT_EQ(servers.Refused(*ben, "Quest.GetMainReward", {7}), "NOT_FOUND_DATA");
  Happen("F_KILL", {{"KEY", "SLIME"}}, 3);
  // Read after the kills, so that the 100 below can come from nothing but the reward.
  const int64_t gold = CountOf(servers.Of("u1"), "GOLD");
  EXPECT_EQ(servers.Ask(*ben, "Quest.GetMainReward", {0}), "OK");
  EXPECT_EQ(CountOf(servers.Of("u1"), "GOLD"), gold + 100);
  EXPECT_EQ(servers.Of("u1").Model("Preset").at("pet"), "PET_3,0") << "who was rescued comes along";
  const M::List<int> steps = Steps();
  // The story starts at step 200 here, and the next one is whatever follows it in the sheets, so a
  // step added in between doesn't break this.
  EXPECT_EQ(Set().at("step"), steps[static_cast<size_t>(std::ranges::find(steps, 200) - steps.begin()) + 1]);
  EXPECT_EQ(Set().at("mainList").at(0).at("key").as_string(), "MQ_" + std::to_string(Set().at("step").as_int64()));
  // Gathers, in the order sent, which fields of QuestSetData the answer tells the game to change:
  // the first argument is the model and the second the field.
  std::string told;
  for (auto& call : ben->Answer("Quest.GetMainReward")->at("invoke").as_array())
    if (const json::array& args = call.at("args").as_array(); args[0] == "QuestSetData")
      told += std::string(args[1].as_string()) + " ";
  EXPECT_EQ(told, "mainList mainList step ") << "the quests go before the step that shows them";

  json::object& done = servers.Of("u1").Model("QuestSetData");
  // Puts the player at the last step with its reward taken, where there is nothing left to open.
  done["step"] = Steps().back();
  done.at("mainList").at(0).at("reward") = true;
  EXPECT_FALSE(OpenNextStep(world.sheets, servers.Of("u1"))) << "the story ends there";
}

TEST_F(Quests, TakeWhatWasDoneBeforeAsDone) {
  Player& player = servers.Of("u1");
  player.Mino()["level"] = 9;  // the next is far: this guild has nothing to give to a new level
  player.Mino()["exp"] = world.sheets.Find<MinoAssetData>("9")->exp;
  // Lives on the test's stack and is merely lent to the player, so the pointer has to be cleared
  // before the test ends.
  Guild guild{.record = {{"name", "Bees"}, {"flag", "0"}}};
  const std::pair<int, std::function<void()>> chapters[] = {
      {1730, [&] { player.Model("LoadData")["story"] = {{"FOREST", 1}}; }},
      {1700, [&] { player.guild = &guild; }},
      {330,
       [&] { player.Model("LoadData")["artifact"] = {{"A1", {{"loc", json::array()}, {"effect", json::array()}}}}; }},
  };
  const M::List<int> steps = Steps();
  // Not done comes first, because what a chapter's function does isn't undone. What earlier
  // chapters did stays as well, and must not count for a later one.
  for (auto& [chapter, doIt] : chapters)
    for (const bool isDone : {false, true}) {
      json::object& quests = player.Model("QuestSetData");
      // Opens the step before the chapter and marks its quests as done, so that taking the reward
      // leads into the chapter itself. The chapter must be in the list and not the first, or there
      // is no step before it.
      OpenStep(world.sheets, player, *std::prev(std::ranges::find(steps, chapter)));
      for (auto& quest : quests.at("mainList").as_array()) quest.at("value") = quest.at("target");
      if (isDone) doIt();
      ASSERT_EQ(servers.Ask(*ben, "Quest.GetMainReward", {0}), "OK");
      EXPECT_EQ(Set().at("step"), chapter);
      // True compares as 1: what was done before counts as soon as the quest opens.
      EXPECT_EQ(Counted(), isDone) << chapter;
    }
  player.guild = nullptr;
  // Makes it look as if the quest had opened without counting the artifact; joining again has to
  // find it.
  player.Model("QuestSetData").at("mainList").at(0).at("value") = 0;
  ben = servers.Join("u1");
  EXPECT_EQ(Counted(), 1) << "also for whoever was stuck in it";
}

TEST_F(Quests, AskNobodyForMoreThanTheyDoToday) {
  // The sheets now ask for 3. A count of 1 stays, and 40 is cut to 3, so the second case ends with
  // a quest that can be paid.
  const struct {
    int value, counted;
  } cases[] = {{1, 1}, {40, 3}};
  for (auto& [value, counted] : cases) {
    json::object& quest = servers.Of("u1").Model("QuestSetData").at("mainList").at(0).as_object();
    quest["target"] = 50;  // slimes, in an older save
    quest["value"] = value;
    ben = servers.Join("u1");
    EXPECT_EQ(Set().at("mainList").at(0).at("target"), 3);
    EXPECT_EQ(Counted(), counted);
  }
  EXPECT_EQ(servers.Ask(*ben, "Quest.GetMainReward", {0}), "OK");
}

TEST_F(Quests, EndWithAWordThatIsHeardOnce) {
  const M::List<int> steps = Steps();
  const int last = steps.back();
  // Searches from the step before the last one back to the start for a quest that is passed by a
  // word. It goes backwards, so word[-1] is the step that comes after it in the story: with 10,
  // 20, 30 and the word at 20, that is 30. There has to be one, as the result isn't checked.
  const auto word = std::find_if(steps.rbegin() + 1, steps.rend(), [&](int step) {
    return world.sheets.Find<QuestAssetData>("MQ_" + std::to_string(step))->mission == "STEP";
  });
  OpenStep(world.sheets, servers.Of("u1"), *word);
  // Such a quest isn't finished by asking for its reward, but by a request for the step number
  // plus one.
  EXPECT_EQ(servers.Refused(*ben, "Quest.GetMainReward", {0}), "NOT_READY");
  EXPECT_EQ(servers.Ask(*ben, "Game.NextTutorial", {*word + 1, json::array()}), "OK");
  EXPECT_EQ(Set().at("step"), word[-1]);
  OpenStep(world.sheets, servers.Of("u1"), last);
  EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {last + 1, json::array()}), "NOT_ENOUGH_STEP")
      << "nothing follows";
}

// Its last word gets a new number whenever the story goes on.
TEST_F(Quests, GoOnForWhoeverHeardALastWordOfOld) {
  json::object& old = servers.Of("u1").Model("QuestSetData");
  OpenStep(world.sheets, servers.Of("u1"), Steps().back());
  // Gives the last quest a number from before, with its key to match. On joining, the player goes
  // to the first step above 2000, and not straight to the end, which would skip the new part.
  old["step"] = 2000;
  old.at("mainList").at(0).at("key") = "MQ_2000";
  ben = servers.Join("u1");
  const M::List<int> steps = Steps();
  EXPECT_EQ(Set().at("step"), *std::ranges::upper_bound(steps, 2000));
  EXPECT_NE(Set().at("step"), steps.back());

  const int word = steps.back(), chapter = word + 10;  // somebody adds one and leaves the word where it was
  // Moves an existing row behind the last word, so the story now ends with the chapter. The list
  // of steps was made before and still ends with the word.
  world.sheets.Find<QuestAssetData>("MQ_100")->tier = std::to_string(chapter);
  // From the step before, the word is passed over, as it is no longer the end. From the word
  // itself the story goes on even though its reward wasn't taken.
  for (const int step : {steps[steps.size() - 2], word}) {
    Player& player = servers.Of("u1");
    OpenStep(world.sheets, player, step);
    player.Model("QuestSetData").at("mainList").at(0).at("reward") = step != word;
    EXPECT_TRUE(OpenNextStep(world.sheets, player));
    EXPECT_EQ(player.Get(&QuestSetData::step), chapter);
  }
}

TEST(Tutorial, LeadsThroughItsStepsToTheFirstQuest) {
  Servers servers;
  // Has to be set before the servers start.
  servers.tutorial = true;
  servers.Start();
  auto ben = servers.Join("u1");
  EXPECT_EQ(servers.Of("u1").place->map->key, "VILLIGE");
  auto ann = servers.Join("u2");
  const int64_t now = servers.game->TheWorld().clock.Now();
  EXPECT_EQ(servers.Of("u2").place, servers.Of("u1").place);
  EXPECT_GT(glm::distance(servers.Of("u1").At(now), servers.Of("u2").At(now)), 1) << "each has room";
  EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {2}), "NOT_ENOUGH_STEP");
  EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {1, json::array{"no JSON"}}), "WRONG_ARGUMENT");
  // A look must be a number that fits: 4294967296 is 2 to the 32nd, one more than 32 bits hold,
  // and would become 0 if it were cut.
  for (const char* look : {R"({"HAIR":"x"})", R"({"HAIR":4294967296})"})
    EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {1, json::array{look}}), "WRONG_ARGUMENT") << look;
  const std::string before = servers.Of("u1").name;
  // The name is fine and the look isn't. Nothing may be kept of such a request, so the name stays
  // as it was.
  EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {1, json::array{R"("Juniper")", "no JSON"}}), "WRONG_ARGUMENT");
  EXPECT_EQ(servers.Of("u1").name, before);
  EXPECT_EQ(servers.Ask(*ben, "Game.NextTutorial", {1, json::array{R"("Juniper")", R"({"HAIR":2})"}}), "OK");
  EXPECT_EQ(servers.Of("u1").name, "Juniper");
  EXPECT_EQ(servers.Of("u1").Mino().at("customData").at("HAIR"), 2);
  for (int step : {2, 3, 4}) EXPECT_EQ(servers.Ask(*ben, "Game.NextTutorial", {step}), "OK") << step;
  const json::object& set = servers.Of("u1").Model("QuestSetData");
  EXPECT_EQ(set.at("step"), 100);
  EXPECT_EQ(set.at("mainList").at(0).at("key"), "MQ_100");
  // Step 100 is a quest, so the tutorial's request doesn't lead past it.
  EXPECT_EQ(servers.Refused(*ben, "Game.NextTutorial", {101}), "NOT_ENOUGH_STEP");

  EXPECT_EQ(servers.Ask(*ben, "Game.SetMapState", {"GATE", "OPEN"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Game.SetMapState", {"LAMP", "ON"}), "OK");
  EXPECT_EQ(servers.Of("u1").place->Data().at("mapState"), (json::object{{"GATE", "OPEN"}, {"LAMP", "ON"}}));
  const json::value change{{"LAMP", "ON"}};  // and nothing that they know
  // Ann is in the same place and is told of the lamp alone, though the place keeps both states.
  EXPECT_EQ(ann->heard.back().at("b").at("r").at(0).at("items").at(0).at("data").at("args").at(2), change);
}
