/*
 * Runs a weekly war between guilds, from bids to prizes. A bid takes coins and is kept on the
 * guild as "week/battle"; the two strongest bidders under the same text may enter WarPlace, which
 * opens one shared place for both and sets a timer for its end. EndWar is reached through a fallen
 * guild or that timer, and marks the winner's `won` with the same text. Bids and wins live in the
 * guilds and are also written to the cloud; PublishBids writes them there anew.
 */
#include "server/social/war.h"

#include "engine/base/hold.h"
#include "game/data/config/people.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/alone.h"
#include "server/fights/monsters.h"
#include "server/requests/mail.h"

namespace server {

namespace {

constexpr const char* coin = "GUILDWAR_COIN";

GuildBattleInfoData BattleNamed(const World& world, const std::string& battle) {
  const auto battles = world.sheets.Share<M::Dict<std::string, GuildBattleInfoData>>("GUILD_BATTLE");
  const auto* found = battles.Find(battle);
  if (!found) throw Refusal{"NOT_FOUND_DATA"};
  return *found;
}
std::string ThisWeek(const World& world) { return M::Calendar::WeekID(world.clock.Now()); }
bool MayBid(const World& world) {
  const auto period = M::WeekdayPeriodData::Parse(world.sheets.Share<std::string>("GUILD_BATTLE_BID_PERIOD"));
  return period.IsWithinPeriod(world.clock.Now());
}

void Write(World& world, const std::string& battle, const std::string& below, json::value value) {
  world.cloud.Put("run", "bid/" + battle + "/" + below, value);
  world.changed();
}

// The two who meet, the stronger one first.
M::List<Guild*> Opponents(const World& world, const std::string& battle) {
  // A multimap keeps guilds of equal power, in the order they are met. Powers 900, 1200 and 900
  // give the 1200 first, then the 900 that came first in world.guilds.
  std::multimap<int, Guild*, std::greater<>> bidders;
  for (auto& [key, guild] : world.guilds)
    if (guild->bid.battle == battle) bidders.emplace(guild->bid.power, guild.get());
  M::List<Guild*> opponents;
  for (auto& [power, guild] : bidders)
    if (opponents.size() < 2) opponents.push_back(guild);
  return opponents;
}

M::List<M::KeyValueData> Gifts(const M::Dict<std::string, int>& rewards) {
  M::List<M::KeyValueData> gifts;
  for (auto& [item, count] : rewards) gifts.push_back({"ADD_ITEM", item, count});
  return gifts;
}

}

// ---------------------------------------------------------------- bids

void Bid(World& world, Changes& changes, const std::string& week, const std::string& battle) {
  Guild* guild = changes.player.guild;
  if (!guild) throw Refusal{"NEED_GUILD_JOIN"};
  const GuildBattleInfoData info = BattleNamed(world, battle);
  if (week != ThisWeek(world) || !MayBid(world)) throw Refusal{"NOT_READY"};
  // One bid a week, whatever the battle. A bid left from an earlier week has another prefix and is
  // simply overwritten below.
  if (guild->bid.battle.starts_with(week + "/")) throw Refusal{"ALREADY_BID_REGISTED"};
  // Paying comes after the checks above, so a refusal there costs nothing.
  Pay(world, changes, {{coin, info.cost}});
  // The power is fixed here: what the guild gains later doesn't change whom Opponents picks.
  guild->bid = {week + "/" + battle, changes.player.id, guild->record.at("power").to_number<int>()};
  Write(world, guild->bid.battle, "list/" + guild->key, guild->bid.power);
}

void Withdraw(World& world, Changes& changes, const std::string& week, const std::string& battle) {
  Guild* guild = changes.player.guild;
  if (!guild || guild->bid.battle != week + "/" + battle) throw Refusal{"NOT_FOUND_DATA"};
  if (!MayBid(world)) throw Refusal{"NOT_READY"};
  const Goods price{{coin, BattleNamed(world, battle).cost}};
  // The price goes back to whoever paid, who need not be the one withdrawing; in that case the
  // payer needs Changes of their own.
  if (guild->bid.payer == changes.player.id) {
    Give(world, changes, price);
  } else if (auto* payer = world.players.Find(guild->bid.payer)) {
    Changes theirs(world, **payer);
    Give(world, theirs, price);
  }
  ForgetBid(world, *guild);
}
void ForgetBid(World& world, Guild& guild) {
  if (!guild.bid.battle.empty()) Write(world, guild.bid.battle, "list/" + guild.key, nullptr);
  guild.bid = {};
}

void PublishBids(World& world) {
  for (auto& [key, guild] : world.guilds) {
    if (!guild->bid.battle.empty()) Write(world, guild->bid.battle, "list/" + key, guild->bid.power);
    if (!guild->won.empty()) Write(world, guild->won, "win", json::value(key));
  }
}

// ---------------------------------------------------------------- the battle

Place& WarPlace(World& world, const Player& player, const std::string& battle) {
  if (!player.guild) throw Refusal{"NEED_GUILD_JOIN"};
  const auto time = BattleNamed(world, battle).time;
  const std::string thisOne = ThisWeek(world) + "/" + battle;
  const auto opponents = Opponents(world, thisOne);
  if (std::ranges::count(opponents, player.guild) == 0) throw Refusal{"PERMISSION_DENIED"};
  const bool isOver = std::ranges::any_of(opponents, [&](auto* guild) { return guild->won == thisOne; });
  if (isOver || !time.IsWithinPeriod(world.clock.Now())) throw Refusal{"NOT_READY"};
  const std::string id = battle + "_0";  // without the channel its own number would count as one
  // Asked before Open, which makes the place; the setup below is for the first to come in.
  const bool isNew = !world.places.Has(id);
  Place& place = world.Open(id, world.sheets.Find<MapAssetData>(battle), 0);
  if (!isNew) return place;
  const int64_t end = time.Window(world.clock.Now()).second;
  place.keptUntil = end;
  // Monster 0 goes to the stronger guild, monster 1 to the other. With a single bidder the second
  // keeps its layer.
  for (size_t i = 0; i < place.monsters.size() && i < opponents.size(); ++i)
    place.monsters[i]->Character()["layer"] = opponents[i]->key;
  // The place may be gone or opened again by then, so the timer looks it up by id and compares
  // when it was opened instead of holding a reference.
  world.clock.After(end - world.clock.Now(), [&world, id, opened = place.opened] {
    auto* there = world.places.Find(id);
    if (there && (*there)->opened == opened) EndWar(world, **there, "");
  });
  return place;
}

void EndWar(World& world, Place& place, const std::string& fallen) {
  const std::string thisOne = ThisWeek(world) + "/" + place.map->key;
  const auto opponents = Opponents(world, thisOne);
  // A statue that falls early settles the battle; the timer comes later, finds the winner marked
  // and stops here.
  if (std::ranges::any_of(opponents, [&](auto* guild) { return guild->won == thisOne; })) return;
  const auto harmOf = [&](const Guild* guild) {
    const int* harm = place.harm.Find(guild->key);
    return harm ? *harm : 0;
  };
  Guild *winner = nullptr, *loser = nullptr;
  // After a fall the other guild wins, whatever the harm. When time is over the greater harm wins
  // and must be above zero: 0 and 40 pick the second, 500 and 500 the first, which is the stronger
  // bidder, and 0 and 0 nobody.
  for (Guild* guild : opponents)
    if (fallen.empty() ? harmOf(guild) > (winner ? harmOf(winner) : 0) : guild->key != fallen) winner = guild;
  json::object points;
  for (Guild* guild : opponents) {
    points[guild->key] = harmOf(guild);
    if (winner && guild != winner) loser = guild;
  }
  EndFights(world, place);
  const auto keyOf = [](const Guild* guild) { return json::value(guild ? guild->key : ""); };
  world.Tell(place, {json::object{{"type", "GUILD_WAR_END"},
                                  {"data", {{"win", keyOf(winner)}, {"lose", keyOf(loser)}, {"rank", points}}}}});
  const GuildBattleInfoData battle = BattleNamed(world, place.map->key);
  // Sent before the winner is looked at, so those present get this even from a battle nobody won.
  for (auto& [id, player] : place.people) SendMail(world, *player, {"GUILD_WAR_JOIN", Gifts(battle.join)});
  if (!winner) return;
  winner->won = thisOne;
  Write(world, thisOne, "win", keyOf(winner));
  for (auto& [id, member] : winner->Members())
    if (auto* player = world.players.Find(std::string(id)))
      SendMail(world, **player, {"GUILD_WAR_WIN", Gifts(battle.win)});
}

}
