// Hours by themselves: somebody plays on. Then the king of the cave, and the guild's. All test the numbers; when one
// fails, `bench curve` tells more.
#include <gtest/gtest.h>

#include "game/data/sheets/asset_characters.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/social/guilds.h"
#include "tests/server/career.h"

using namespace server;

namespace {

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
  for (auto& [slot, key] : worn) {
    things[slot] = {{"id", slot}, {"key", key}, {"addition", json::object()}, {"lv", 4}};
    equip[slot] = slot;
  }
  json::object& mino = player.Mino();
  mino["level"] = hero.level, mino["STR"] = mino["CON"] = 8;
  preset["ava"] = "AVA_5,2", preset["pet"] = "PET_4,2";
  player.Model("AvatarSetData").at("data").as_object()["AVA_5"] = {{"lv", 2}, {"soul", json::array()}};
  player.Model("PetSetData").at("data").as_object()["PET_4"] = {{"lv", 2}, {"soul", json::array()}};
  preset["skill"] = {{"A0", {{"id", "SLASH_2"}, {"on", true}}}};
  mino.at("skill").at("ACTIVE").at("skillMap") = json::object{{"SLASH_2", 1}};
  player.Character()["state"] = Fighter::idle;
  Refill(player, world.sheets, world.clock.Now());
}

bool Beats(Servers& servers, Player& player, const Hero& hero, int potions) {  // the king, alone with him
  World& world = servers.game->TheWorld();
  world.places.Remove("CAVE_1_0");
  player.place = nullptr;
  if (!player.connection) throw M::Error("the player was thrown out");
  player.connection->lastHeard = world.clock.Now();
  Place& cave = world.Find("CAVE_1", player);
  world.Enter(player, cave, {0, 7});
  Monster* king = nullptr;
  for (auto& monster : cave.monsters)
    monster->row->key == "MOSSBACK_KING" ? void(king = monster.get()) : void(monster->isGone = true);
  if (!king) throw M::Error("the cave has no king");
  Become(player, hero, world);
  player.Stand(M::Vec2(king->info.pos) + M::Vec2(3, 0));
  player.autoRange = 20;
  for (int step = 0; step < 3000 && !king->IsDead() && !player.IsDead(); ++step) {
    servers.game->Advance(200);
    servers.game->Poll();
    if (potions > 0 && player.Health() * 2 < player.MostHealth() && !player.IsDead())
      player.Character()["hp"] = std::min(player.Health() + 50, player.MostHealth()), --potions;
  }
  return king->IsDead();
}

}

TEST(Hour, ByHourLeadsToTheLastLevel) {
  Career career;
  career.PlayUntil(8 * 60);
  const auto minute = [&](int level) { return career.levels.Has(level) ? career.levels.At(level) : INT_MAX; };
  EXPECT_NEAR(minute(10), 70, 15);
  EXPECT_NEAR(minute(15), 180, 30);
  EXPECT_NEAR(minute(20), 420, 50);
}

TEST(Hour, OfTheKingComesAtTheTenthLevel) {
  Servers servers;
  auto ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  const auto won = [&](int level, int gear, int potions) {
    int count = 0;
    for (int i = 0; i < 20; ++i) count += Beats(servers, player, {level, gear}, potions), ben->heard.clear();
    return count;
  };
  EXPECT_GE(won(10, 5, 12), 15) << "with all that one can have by then, and potions";
  EXPECT_LE(won(10, 5, 5), 4) << "hardly ever with a few";
  EXPECT_LE(won(8, 4, 12), 4);
}

TEST(Hour, EndsWithTheGuildsFirstBossForTwoFriends) {  // at the seventh level; alone nobody wins
  for (const size_t friends : {2, 1}) {
    Servers servers;
    World& world = servers.game->TheWorld();
    auto ann = servers.Join("ann"), ben = servers.Join("ben");
    Changes founds(world, servers.Of("ann")), joins(world, servers.Of("ben"));
    Join(world, joins, Found(world, founds, "Lions", "F1", "", false));
    EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"GUILD_BOSS_1"}), "OK");
    if (friends == 2) EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"ann"}), "OK");
    const Place& place = *servers.Of("ann").place;
    const Monster& king = *place.monsters.front();
    ASSERT_EQ(place.people.size(), friends);
    for (auto& [id, player] : place.people) Become(*player, {7, 4}, world);
    int seconds = 0;
    for (size_t potions = 10 * friends; seconds < 480 && !king.IsDead(); ++seconds) {
      for (auto& [id, player] : place.people) {
        if (player->IsDead()) continue;
        if (player->autoRange == 0) player->Stand(M::Vec2(king.info.pos) + M::Vec2(3, 0)), player->autoRange = 20;
        if (potions > 0 && player->Health() * 2 < player->MostHealth())
          player->Character()["hp"] = player->Health() + 50, --potions;
      }
      servers.game->Advance(1000), servers.game->Poll();
    }
    std::printf("%zu against the red king: %d s\n", friends, seconds);
    EXPECT_EQ(king.IsDead(), friends == 2);
  }
}
