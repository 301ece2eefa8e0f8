// An hour by itself: somebody who fights alone, with the first sword, and comes home to rest. It tests the numbers.
#include <gtest/gtest.h>

#include "tests/server/servers.h"

using namespace server;

TEST(Hour, LeadsANewcomerToTheFifthLevelOrSo) {
  Servers servers;
  auto ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  player.Model("LoadData").at("clear").as_array().emplace_back("LOCK_GLADE");
  const auto& deaths = player.Model("LoadData").at("dead").as_object();
  bool rests = false;
  for (int second = 0; second < 3600; ++second) {
    const float health = static_cast<float>(player.Health()) / static_cast<float>(player.MostHealth());
    rests = health < (rests ? 0.95f : 0.35f);
    const std::string hunts = player.Level() < 2 ? "ISLAND" : player.Level() < 6 ? "FOREST_1" : "FOREST_2";
    const std::string& wanted = rests ? "VILLIGE" : hunts;
    if (player.place->map->key != wanted) servers.Ask(*ben, "Place.Move", {wanted});
    if (!rests && player.autoRange == 0 && !player.IsDead()) servers.Ask(*ben, "Mino.Auto", {true, 20});
    if (second % 300 == 0) servers.Ask(*ben, "Rank.Refresh", {});  // still there
    servers.game->Advance(1000);
    servers.game->Poll();
    ben->heard.clear();
  }
  std::printf("level %d, %d deaths\n", player.Level(), static_cast<int>(deaths.size()));
  EXPECT_GE(player.Level(), 4);
  EXPECT_LE(player.Level(), 7);
  EXPECT_LE(deaths.size(), 4u);
}
