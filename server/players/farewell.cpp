/*
 * Removes a player from the groups and the exchange first, then from the world, and last from the
 * stored records and the list of players.
 */
#include "server/players/farewell.h"

#include "server/requests/people.h"
#include "server/requests/trade.h"

namespace server {

void LeaveForGood(World& world, Player& player) {
  // A copy, because the id is needed until the last call, which takes the player out of the list.
  const std::string id = player.id;
  LeaveFriends(world, player);
  LeaveExchange(world, player);
  LeaveLeagues(world, player);
  LeaveGuild(world, player);
  world.Leave(player);
  for (const char* record : {"account/", "user_info/", "mino/"}) world.cloud.Put("data", record + id, nullptr);
  for (const char* record : {"setting/", "log/"}) world.cloud.Put("log", record + id, nullptr);
  for (const char* record : {"rank/", "prev/"}) world.cloud.Put("ranking", record + id, nullptr);
  for (const char* database : {"mail", "run"}) world.cloud.Put(database, id, nullptr);
  world.cloud.Delete(id);
  world.players.Remove(id);
}

}
