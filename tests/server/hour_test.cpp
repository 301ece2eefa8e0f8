// What the world's numbers make of hours. When one of these fails, `bench curve` tells more.
#include <gtest/gtest.h>

#include "game/data/sheets/asset_characters.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/social/guilds.h"
#include "tests/server/career.h"

using namespace server;

namespace {

// `gear` is the number behind SWORD_, COAT_ and HAT_, so {7, 4} is someone at level 7 with
// SWORD_4, COAT_4 and HAT_4; the rings are the same for everyone.
struct Hero {
  int level, gear;
};

// With gear at + 4, companions, an evolved skill and a few points.
void Become(Player& player, const Hero& hero, const World& world) {
  const std::string gear = std::to_string(hero.gear);
  json::object& things = player.Model("InventoryData").at("changeableItemDic").as_object();
  const std::pair<const char*, std::string> worn[] = {{"WEAPON", "SWORD_" + gear},
                                                      {"ARMOR", "COAT_" + gear},
                                                      {"HELMET", "HAT_" + gear},
                                                      {"RING1", "RING_3"},
                                                      {"RING2", "RING_4"}};
  json::object& preset = player.Model("Preset");
  json::object& equip = preset["equip"].emplace_object();
  // Each thing takes its slot's name as its id, so the preset can point to it by that name. Both
  // entries are needed: the inventory tells what the thing is, the preset that it is worn.
  for (auto& [slot, key] : worn) {
    things[slot] = {{"id", slot}, {"key", key}, {"addition", json::object()}, {"lv", 4}};
    equip[slot] = slot;
  }
  json::object& mino = player.Mino();
  mino["level"] = hero.level;
  mino["STR"] = mino["CON"] = 8;
  preset["ava"] = "AVA_5,2";
  preset["pet"] = "PET_4,2";
  player.Model("AvatarSetData").at("data").as_object()["AVA_5"] = {{"lv", 2}, {"soul", json::array()}};
  player.Model("PetSetData").at("data").as_object()["PET_4"] = {{"lv", 2}, {"soul", json::array()}};
  preset["skill"] = {{"A0", {{"id", "SLASH_2"}, {"on", true}}}};
  mino.at("skill").at("ACTIVE").at("skillMap") = json::object{{"SLASH_2", 1}};
  player.Character()["state"] = Fighter::idle;
  // Comes last so that it works on the finished hero, with level, gear, companions and skill
  // written, and not on the one who joined.
  Refill(player, world.sheets, world.clock.Now());
}

}

// Other luck or a small change moves each of these by a few minutes. Who misses one has changed the game.
struct Hours : testing::TestWithParam<uint64_t> {};
// The end of the range is left out, so there are three careers, with 1, 2 and 3 for their luck.
INSTANTIATE_TEST_SUITE_P(WithLuck, Hours, testing::Range<uint64_t>(1, 4));
TEST_P(Hours, TheStoryLeadsToLevelTwenty) {
  Career career(GetParam());
  // A level that was never reached counts as INT_MAX, so the comparisons below fail with a number
  // instead of looking up a missing entry.
  const auto minute = [&](int level) { return career.levels.Has(level) ? career.levels.At(level) : INT_MAX; };
  for (const int hours : {1, 3}) {
    career.PlayUntil(hours * 60);
    EXPECT_LT(career.Have("GOLD"), 15000) << "after " << hours << " hours gold is short";
  }
  career.PlayUntil(8 * 60);
  EXPECT_NEAR(minute(10), 60, 15);
  EXPECT_NEAR(minute(15), 140, 30);
  EXPECT_NEAR(minute(20), 330, 40);
  EXPECT_NEAR(career.chapters.back().minute, 210, 30) << "the story ends when it has been told";
  int before = 0, bosses = 0, tries = 0;
  for (auto& chapter : career.chapters) {
    // std::exchange hands back the end of the chapter before and keeps this one's, so the
    // difference is how long this chapter took: ends at 30 and 65 give 30 and 35 minutes.
    EXPECT_LE(chapter.minute - std::exchange(before, chapter.minute), 40) << chapter.key << " lets one wait";
    EXPECT_LE(chapter.tries, 4) << chapter.boss;
    bosses += !chapter.boss.empty();
    tries += chapter.tries;
  }
  EXPECT_GT(tries, bosses) << "some take a second try";
}

TEST(Hour, EndsWithTheGuildsFirstBossForTwoFriends) {  // at the seventh level; alone nobody wins
  for (const size_t friends : {2, 1}) {
    Servers servers;
    World& world = servers.game->TheWorld();
    auto ann = servers.Join("ann"), ben = servers.Join("ben");
    Changes founds(world, servers.Of("ann")), joins(world, servers.Of("ben"));
    Join(world, joins, Found(world, founds, "Lions", "F1", "", false));
    EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"GUILD_BOSS_1"}), "OK");
    // Both are in the guild in either round, so the rounds differ in who stands before the boss
    // and in the potions they share.
    if (friends == 2) EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"ann"}), "OK");
    const Place& place = *servers.Of("ann").place;
    const Monster& king = *place.monsters.front();
    ASSERT_EQ(place.people.size(), friends);
    for (auto& [id, player] : place.people) Become(*player, {7, 4}, world);
    int seconds = 0;
    // Each step is one second of the game, so the fight ends after 480 of them even if the king
    // still lives. Two friends share 20 potions, one alone has 10.
    for (size_t potions = 10 * friends; seconds < 480 && !king.IsDead(); ++seconds) {
      for (auto& [id, player] : place.people) {
        if (player->IsDead()) continue;
        if (player->autoRange == 0) {
          player->Stand(M::Vec2(king.info.pos) + M::Vec2(3, 0));
          player->autoRange = 20;
        }
        // Drinks below half, at most once a second: of 200, 99 is low enough and 100 isn't.
        if (potions > 0 && player->Health() * 2 < player->MostHealth()) {
          player->Character()["hp"] = player->Health() + 50;
          --potions;
        }
      }
      servers.game->Advance(1000);
      servers.game->Poll();
    }
    std::printf("%zu against the red king: %d s\n", friends, seconds);
    EXPECT_EQ(king.IsDead(), friends == 2);
  }
}
