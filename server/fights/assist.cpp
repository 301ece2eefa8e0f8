#include "server/fights/assist.h"

#include "engine/base/hold.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/product_rules.h"
#include "server/happened.h"

namespace server {

namespace {

constexpr const char *used = "D_ASSIST", *extension = "assist";  // a mission that counts ms; a product
constexpr float everywhere = 1000;

int64_t TimeLeftToday(const World& world, const Player& player) {
  const auto mission = world.sheets.Find<MissionAssetData>(used);
  const auto product = world.sheets.Find<ShopAssetData>(extension);
  if (!mission || !product) return 0;
  const json::object& bought = player.Model("ShopData").at("history").as_object();
  const bool isExtended = bought.contains(ProductRules::HistoryKey(*product));
  const auto budgets = world.sheets.Share<M::Dict<std::string, int64_t>>("LONG_MAP");
  return budgets.At(isExtended ? "ASSIST_EXT_TIME" : "ASSIST_FREE_TIME") -
         MissionOf(world, player, *mission).at("value").to_number<int64_t>();
}

json::object Belongings(const Player& player, int64_t now) {
  const json::object& inventory = player.Model("InventoryData");
  json::array things;
  for (auto& thing : inventory.at("changeableItemDic").as_object()) things.emplace_back(thing.key());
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
  if (player.place->map->key == "VILLIGE") throw Refusal{"CAN_NOT_IN_VILLAGE"};
  if (TimeLeftToday(request.world, player) < 1000) throw Refusal{"NOT_ENOUGH_TIME"};
  player.assist = {.isWanted = true, .leastHealth = leastHealth};
}

bool BeginAssist(World& world, Player& player) {
  Player::Assist& assist = player.assist;
  if (!std::exchange(assist.isWanted, false) || !player.place || player.place->duel || player.IsDead()) return false;
  const int64_t now = world.clock.Now();
  assist.until = now + TimeLeftToday(world, player);
  assist.before = Belongings(player, now);
  player.connection.reset();
  player.seen = now;
  player.autoRange = everywhere;
  world.WriteUser(player, false);
  world.WriteLoad();
  world.changed();
  return true;
}

void WatchAssist(World& world, Player& player) {
  const Player::Assist& assist = player.assist;
  if (!assist.until) return;
  const auto least = assist.leastHealth * static_cast<float>(player.MostHealth());
  const bool isOver =
      player.IsDead() || world.clock.Now() >= assist.until || static_cast<float>(player.Health()) < least;
  if (isOver) EndAssist(world, player);
}

void EndAssist(World& world, Player& player) {
  if (!std::exchange(player.assist.until, 0)) return;
  const int64_t now = world.clock.Now();
  player.assist.before["end"] = now;
  {
    Changes changes(world, player);
    CountMission(world, changes, used, static_cast<int>(now - player.assist.before.at("start").to_number<int64_t>()));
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
