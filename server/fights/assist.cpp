/*
 * Lets a hero fight on after the connection has ended, within a budget of time for each day.
 * WantAssist only notes the wish; BeginAssist takes it up, keeps a picture of the belongings and
 * sets the end. WatchAssist then looks for a reason to stop, and EndAssist books the time and
 * takes the hero out of the place. TellAssist hands over the picture and forgets it, so it must
 * come after EndAssist, which still reads the start from it.
 */
#include "server/fights/assist.h"

#include "engine/base/hold.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/product_rules.h"
#include "lib/core/util/calendar.h"
#include "server/fights/monsters.h"
#include "server/happened.h"
#include "server/run.h"

namespace server {

namespace {

constexpr const char *used = "D_ASSIST", *extension = "assist";  // a mission that counts ms; a product

int64_t TimeLeftToday(const World& world, const Player& player) {
  const auto mission = world.sheets.Find<MissionAssetData>(used);
  const auto product = world.sheets.Find<ShopAssetData>(extension);
  // Without either row there is no time at all, so WantAssist refuses.
  if (!mission || !product) return 0;
  const bool isExtended = player.Holds(&ShopData::history, ProductRules::HistoryKey(*product));
  const auto budgets = world.sheets.Share<M::Dict<std::string, int64_t>>("LONG_MAP");
  // The mission's value is the milliseconds already used today.
  return budgets.At(isExtended ? "ASSIST_EXT_TIME" : "ASSIST_FREE_TIME") - MissionOf(world, player, *mission).value;
}

// A fraction, not a percentage: 0.3 of 200 means below 60.
bool IsTooWeak(const Player& player, float leastHealth) {
  return static_cast<float>(player.Health()) < leastHealth * static_cast<float>(player.MostHealth());
}
bool HasFoesAhead(const Place& place) {  // or some that come back
  return HasFoes(place) || std::ranges::any_of(place.monsters, [](auto& monster) { return monster->info.respawn > 0; });
}

json::object Belongings(const Player& player, int64_t now) {
  const json::object& inventory = player.Model("InventoryData");
  json::array things;
  for (auto& thing : player.Things()) things.emplace_back(thing.key());
  return {{"start", now},
          {"end", 0},
          {"inven", inventory.at("data")},
          {"equip", std::move(things)},
          {"exp", player.Mino().at("exp")},
          {"gold", player.Model("PropertyData").at("gold")}};
}

}

void WantAssist(Request& request, float leastHealth) {
  Player& player = request.player;
  if (player.place->map->key == World::home) throw Refusal{"CAN_NOT_IN_VILLAGE"};
  if (TimeLeftToday(request.world, player) < 1000) throw Refusal{"NOT_ENOUGH_TIME"};
  if (player.IsDead() || IsTooWeak(player, leastHealth)) throw Refusal{"ASSIST_WEAK"};
  player.assist = {.isWanted = true, .leastHealth = leastHealth};
}

bool BeginAssist(World& world, Player& player) {
  Player::Assist& assist = player.assist;
  // The wish is cleared even when the answer is no, so it can't take effect at some later
  // disconnection.
  if (!std::exchange(assist.isWanted, false) || !player.place || player.place->duel || player.IsDead()) return false;
  const int64_t now = world.clock.Now();
  assist.until = now + TimeLeftToday(world, player);
  // "end" stays 0 in it until EndAssist fills it in.
  assist.before = Belongings(player, now);
  player.connection.reset();
  player.seen = now;
  player.autoRange = Player::everywhere;
  world.WriteUser(player, false);
  world.WriteLoad();
  world.changed();
  return true;
}

void WatchAssist(World& world, Player& player) {
  const Player::Assist& assist = player.assist;
  if (!assist.until) return;
  // Death, time, weakness, or a place where nobody is left and nobody comes back.
  const bool isOver = player.IsDead() || world.clock.Now() >= assist.until || IsTooWeak(player, assist.leastHealth) ||
                      !HasFoesAhead(*player.place);
  if (isOver) EndAssist(world, player);
}

void EndAssist(World& world, Player& player) {
  // Clearing `until` first makes a second call do nothing.
  if (!std::exchange(player.assist.until, 0)) return;
  const int64_t now = world.clock.Now();
  player.assist.before["end"] = now;
  // Only today's part is booked: from 23:00 to 01:00 counts one hour. It is never more than a day,
  // so the milliseconds fit an int.
  const int64_t start =
      std::max(player.assist.before.at("start").to_number<int64_t>(), M::Calendar::NextDay(now) - M::Calendar::DAY);
  {
    // The braces end these changes before the player leaves the place.
    Changes changes(world, player);
    CountMission(world, changes, used, static_cast<int>(now - start));  // today's
  }
  world.Leave(player);
}

void TellAssist(Player& player) {
  const json::object before = std::exchange(player.assist.before, {});
  if (before.empty()) return;
  Answer push;
  push.Call("AssistControl.Result", ListOf(before));
  player.Push(push);
}

}
