/*
 * Adds up the harm players do to ranked bosses, or in a guild war each side does, and pays for it
 * when a boss is beaten. The sums lie in the place: CountHarm fills them and has them told with a
 * delay, and RewardForBoss ranks them, clears them and pays.
 */
#include "server/fights/bosses.h"

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "lib/assets/key_value_data.h"
#include "server/economy/goods.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t betweenRanks = 1000;
constexpr int goldOfFirst = 500, crystalsForLastBlow = 1;

void TellRanks(World& world, const std::string& placeID) {
  auto* found = world.places.Find(placeID);
  // A second has passed since this was planned, so the place may be gone; that is why it is looked
  // up by its id.
  if (!found) return;
  Place& place = **found;
  json::object harm;
  for (auto& [who, sum] : place.harm) harm[who] = sum;
  place.tellsHarm = false;
  const bool isWar = place.map->type == PLACE_TYPE::GUILD_WAR;
  world.Tell(place, {json::object{{"type", isWar ? "STATUE_RANK" : "BOSS_RANK"}, {"data", {{"value", harm}}}}});
}

}

void CountHarm(World& world, Place& place, const Fighter& striker, int harm) {
  const bool isWar = place.map->type == PLACE_TYPE::GUILD_WAR;
  if (!striker.IsPlayer() || (!isWar && !HasRankedBoss(place.map->type))) return;
  place.harm[isWar ? striker.Side() : striker.id] += harm;
  // The first harm plans a message and sets the flag. What follows within the second is just
  // added, until TellRanks clears the flag.
  if (!std::exchange(place.tellsHarm, true))
    world.clock.After(betweenRanks, [&world, id = place.id] { TellRanks(world, id); });
}

void RewardForBoss(World& world, Place& place, const std::string& last, int64_t backAt) {
  std::multimap<int, std::string, std::greater<>> byHarm;
  for (auto& [player, sum] : place.harm) byHarm.emplace(sum, player);
  place.harm.clear();
  const std::string back = "boss/" + place.id;
  world.cloud.Put("run", back, backAt);
  world.clock.After(backAt - world.clock.Now(), [&world, back] { world.cloud.Put("run", back, nullptr); });
  for (int rank = 1; auto& [sum, id] : byHarm) {
    // The ranks get 500, 250, 166 and so on. Equal sums still get different ranks, and a player
    // who isn't found gets nothing but keeps the rank, so nobody moves up.
    const int gold = goldOfFirst / rank;
    if (auto* player = world.players.Find(id)) {
      Changes changes(world, **player);
      json::object reward{{"rank", {{"GOLD", gold}}}, {"info", {{"index", rank}}}};
      Goods goods{{"GOLD", gold}};
      if (id == last) {
        reward["last"] = {{"CASH", crystalsForLastBlow}};
        goods.push_back({"CASH", crystalsForLastBlow});
      }
      Give(world, changes, goods);
      changes.answer.Record({{"type", "BOSS_REWARD"}, {"data", {{"reward", reward}}}});
    }
    ++rank;
  }
}

}
