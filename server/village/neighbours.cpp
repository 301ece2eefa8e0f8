/*
 * Fills the world with players read from neighbours.json and lets them act while nobody is
 * connected as them. MoveIn settles the rows first: Settle makes or finds the player, Dress gives
 * what the row says, JoinGuild brings newcomers into a guild. Then rounds on the clock take over:
 * Live answers requests, races, leaves words and sells, Chatter lets one speak, BidLikeANeighbour
 * minds the war. The order in the JSON has meaning: a guild's first member founds it, the first
 * four people race, and the last guild is the one that bids.
 */
#include "server/village/neighbours.h"

#include <fmt/format.h>

#include <set>

#include "engine/base/hold.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/stats.h"
#include "server/file.h"
#include "server/game_server.h"
#include "server/requests/request.h"
#include "server/requests/trade.h"
#include "server/social/chat.h"
#include "server/social/rankings.h"
#include "server/social/war.h"

namespace server {

namespace {

constexpr int64_t answersWithin = 10'000, betweenWords = 2 * M::Calendar::MINUTE;

int64_t ExperienceAt(const World& world, int level) {
  const auto row = world.sheets.Find<MinoAssetData>(std::to_string(level));
  return row ? row->exp : 0;
}

void WearGear(Player& player, const World& world, const json::array& gear) {
  M::Dict<std::string, M::Ptr<ChangeableItemData>> things;
  M::Dict<std::string, std::string> worn;  // by slot
  for (auto& entry : gear) {
    const std::string key(entry.as_string());
    const auto row = world.sheets.Find<ItemAssetData>(key);
    // Nothing of the player is touched until the whole list is read, so an unknown piece leaves
    // the old gear in place.
    if (!row) throw M::Error("no gear " + key);
    const auto thing = M::Make<ChangeableItemData>(NewThing(key, 2));
    thing->id = "i" + std::to_string(things.size() + 1);
    thing->l = true;
    things[thing->id] = thing;
    // A second piece for the same slot replaces the first in `worn`, though both stay among the
    // things.
    worn[row->type == "RING" ? "RING1" : row->type] = thing->id;
  }
  // Raised but never lowered: three pieces take i1 to i3, so the counter is at least 3 afterwards.
  player.lastThing = std::max<int64_t>(player.lastThing, things.size());
  player.Set(&InventoryData::changeableItemDic, things);
  player.Set(&PresetData::equip, worn);
}

template <class Set, class One>  // an avatar, a pet
void Accompany(Player& player, M::Dict<std::string, M::Ptr<One>> Set::* all, std::string PresetData::* worn,
               const std::string& key) {
  if (key.empty()) return;
  One one;
  one.id = key;
  player.Set(all, key, one);
  player.Set(worn, key + ",0");
}

void Teach(Player& player, int level) {  // what one has learned by then
  struct Skill {
    const char *key, *button;
    int from;
  };
  static constexpr Skill skills[] = {{"SLASH", "A0", 1}, {"FIRE", "A1", 5}, {"WAVE", "A2", 9}, {"HASTE", "A3", 12}};
  MinoSkillData learned;
  learned.id = "ACTIVE";
  M::Dict<std::string, PresetSkillData> buttons;
  for (const Skill& skill : skills) {
    // Level 9 knows SLASH, FIRE and WAVE on A0 to A2; HASTE waits for 12.
    if (level < skill.from) continue;
    learned.skillMap[skill.key] = 0;
    buttons[skill.button] = {skill.key, true};
  }
  player.Set(&MinoData::skill, {{learned.id, learned}});
  player.Set(&PresetData::skill, buttons);
}

// Runs whenever MoveIn does, for old neighbours too, so a changed row reaches them. Level 10 gives
// 20 points each in STR and CON.
void Dress(World& world, Player& player, const json::object& row) {  // as the row has them now
  const int level = NumberIn(row, "level"), points = 2 * level;
  player.Set(&MinoData::level, level);
  player.Set(&MinoData::exp, ExperienceAt(world, level));
  player.Set(&MinoData::STR, points);
  player.Set(&MinoData::CON, points);
  player.Set(&MinoData::map, World::home);
  player.Mino()["customData"] = row.at("look");
  WearGear(player, world, row.at("gear").as_array());
  Teach(player, level);
  Accompany(player, &AvatarSetData::data, &PresetData::ava, TextIn(row, "hero"));
  Accompany(player, &PetSetData::data, &PresetData::pet, TextIn(row, "pet"));
  // Duels won in play are kept: the row may raise the number but not lower it.
  player.duelsWon = std::max(player.duelsWon, NumberIn(row, "duels"));
  player.seen = world.clock.Now() - NumberIn(row, "away") * M::Calendar::HOUR;
  player.mail.clear();  // they have read it
  Refill(player, world.sheets, world.clock.Now());
}

// Goes by the list, not by who leads the guild today, so BidLikeANeighbour checks the rank itself.
// Null when that player isn't in the world.
Player* FounderOf(const World& world, const json::object& village, const std::string& guild) {  // its first member
  for (auto& row : village.at("people").as_array())
    if (TextIn(row.as_object(), "guild") == guild) {
      auto* player = world.players.Find(TextIn(row.as_object(), "id"));
      return player ? player->get() : nullptr;
    }
  return nullptr;
}

void JoinGuild(World& world, Player& player, const json::object& row, const json::object& village) {
  const std::string name = TextIn(row, "guild");
  const Player* founder = FounderOf(world, village, name);
  if (!founder) return;
  Changes changes(world, player);
  // Works because rows are settled in order: the founder is the first with this guild, so it can
  // exist by the time the others come.
  if (founder != &player && founder->guild) Join(world, changes, *founder->guild);
  for (auto& entry : village.at("guilds").as_array()) {
    const json::object& guild = entry.as_object();
    // Lets through the founder alone, at the entry of this name, while no such guild exists.
    if (founder != &player || TextIn(guild, "name") != name || GuildNamed(world, name)) continue;
    Found(world, changes, name, TextIn(guild, "flag"), TextIn(guild, "words"), guild.at("open").as_bool());
    player.guild->Set(world, "exp", guild.at("exp"));
    player.guild->Set(world, "noti", guild.at("news"));
  }
  if (player.guild) player.guild->Set(world, "member/" + player.id + "/tp", row.at("gave"));
}

// ---------------------------------------------------------------- what they say to others

void Do(World& world, Player& player, const char* address, json::array arguments) {
  try {
    AskFor(world, player, address, std::move(arguments));
  } catch (const Refusal&) {  // there is no room any more, or it is too early: another time
  }
}

void AnswerWhoAsks(World& world, Player& player) {
  for (auto& [id, asked] : player.Get(&FriendsData::request)) Do(world, player, "Friends.Accept", {id});
  if (!player.guild || player.guild->RankOf(player.id) != Guild::master) return;
  // A copy, so that the loop doesn't depend on the record, which accepting may change.
  for (auto& [id, asked] : json::object(player.guild->record.at("request").as_object()))
    Do(world, player, "Guild.Accept", {json::value(id)});
}

// The smallest of their guilds bids for the war as long as one other guild at most does: it takes nobody's place.
void BidLikeANeighbour(World& world, const json::object& village) {
  const std::string battle = "GUILD_WAR_1", week = M::Calendar::WeekID(world.clock.Now()), bid = week + "/" + battle;
  const json::array& guilds = village.at("guilds").as_array();
  Player* leader = guilds.empty() ? nullptr : FounderOf(world, village, TextIn(guilds.back().as_object(), "name"));
  Guild* ours = leader ? leader->guild : nullptr;
  if (!ours || ours->RankOf(leader->id) != Guild::master) return;  // somebody else leads it by now
  const auto others = std::ranges::count_if(
      world.guilds, [&](auto& entry) { return entry.second.get() != ours && entry.second->bid.battle == bid; });
  const bool isBidding = ours->bid.battle == bid;
  // All is right already when bidding with fewer than two others, or not bidding with two or more.
  // One other and no bid of ours leads to Bid; two others and a bid of ours leads to Withdraw.
  if (isBidding == (others < 2)) return;
  Changes changes(world, *leader);
  // Set, not added, so the coins don't pile up from minute to minute.
  changes.Set(&InventoryData::data, "GUILDWAR_COIN", 1);
  try {
    if (isBidding)
      Withdraw(world, changes, week, battle);
    else
      Bid(world, changes, week, battle);
  } catch (const Refusal&) {  // nobody bids at this time
  }
}

// One after the other says something, each time a word of their own: those who play alone hear somebody.
void Chatter(World& world, const json::array& people, int64_t turn) {
  constexpr int64_t wordsOfEach = 2;
  // With five people, turn 7 is the third one's (7 % 5 = 2) with word 1, and turn 12 the same
  // one's with word 0. An empty list would divide by zero; MoveIn returns before that.
  const std::string id = TextIn(people.at(turn % people.size()).as_object(), "id");
  auto* speaker = world.players.Find(id);
  if (!speaker) return;
  const int64_t word = turn / static_cast<int64_t>(people.size()) % wordsOfEach;
  Announce(world, **speaker, {{"TYPE", "TEXT"}, {"KEY", fmt::format("SAYS_{}_{}", id, word)}});
  CountInLeagues(world, **speaker, "F_KILL", {{"KEY", "SLIME"}}, 3);
  (*speaker)->seen = world.clock.Now();
  world.WriteUser(**speaker, false);
}

bool HasJustCome(const World& world) {  // somebody: the village shall not be silent then
  constexpr int64_t looksAround = 20'000;
  return std::ranges::any_of(world.players, [&](auto& entry) {
    // Hits from 20 up to 30 seconds after `seen`: 25 seconds counts, 15 and 35 don't. The window
    // is as long as the pause between the rounds that ask, so one arrival is met about once.
    const int64_t since = world.clock.Now() - entry.second->seen - looksAround;
    return entry.second->connection && since >= 0 && since < answersWithin;
  });
}

void LeaveAWord(World& world, Player& player, const std::string& at, const json::value& word) {  // once
  const auto* owner = world.players.Find(at);
  const auto isTheirs = [&](auto& post) { return TextIn(post.value().as_object(), "s") == player.id; };
  // The board itself is the memory: while a post of theirs is there, no second is left.
  if (owner && !std::ranges::any_of((*owner)->board, isTheirs))
    Do(world, player, "Social.PostToBoard", {json::value(at), word});
}

void JoinRaces(World& world, Player& player) {
  // Collected before joining, which may change the leagues under the loop; the set also asks once
  // for a key that stands under several paths.
  std::set<std::string> open;
  for (auto& [path, league] : world.leagues)
    if (!league.end && !league.points.Has(player.id)) open.insert(league.key);
  for (auto& key : open) Do(world, player, "League.Join", {json::value(key)});
}

void Live(World& world, const json::array& people, size_t place) {
  constexpr size_t doors = 2, runners = 4;  // where they look in, beside their friends'; who races, and leaves room
  const json::object& row = people[place].as_object();
  auto* player = world.players.Find(TextIn(row, "id"));
  if (!player || (*player)->connection) return;
  AnswerWhoAsks(world, **player);
  if (place < runners) JoinRaces(world, **player);
  // The next two in the list, round its end: of five people the last looks in on the first and the
  // second.
  for (size_t i = 1; i <= doors; ++i)
    LeaveAWord(world, **player, TextIn(people[(place + i) % people.size()].as_object(), "id"), row.at("leaves"));
  for (auto& [id, friendship] : (*player)->Get(&FriendsData::friends))
    LeaveAWord(world, **player, id, row.at("leaves"));
  if (auto* wares = row.if_contains("sells"))
    for (auto& [key, ware] : wares->as_object())
      Offer(world, **player, std::string(key), ware.at(0).to_number<int>(), ware.at(1).to_number<float>());
}

void Settle(GameServer& server, const json::object& row, const json::object& village) {
  World& world = server.TheWorld();
  const std::string id = TextIn(row, "id"), name = TextIn(row, "name");
  const bool isNew = !world.players.Has(id);
  if (isNew) {
    // The row is passed over; Live and Chatter then find nobody under its id and do nothing.
    if (world.Named(name)) return;  // a player was here first
    world.players[id] = std::make_unique<Player>(Player::New(id, server.NewPlayer(), name, world.clock.Now()));
    world.players.At(id)->account = {{"localId", id}};
  }
  Player& player = *world.players.At(id);
  Dress(world, player, row);
  // Newcomers only, so whoever has left the guild since isn't put back.
  if (isNew) JoinGuild(world, player, row, village);
  world.WriteMino(player);
  world.WriteUser(player, false);
  world.cloud.Put("run", id + "/msg", row.at("words"));
  if (player.guild) world.cloud.Put("run", "guild/" + player.guild->key + "/member/" + id + "/msg", row.at("words"));
}

}

void MoveIn(GameServer& server) {
  World& world = server.TheWorld();
  const json::object village = ReadObject(server.Data() + "/neighbours.json");
  const json::array people = village.at("people").as_array();
  if (people.empty()) return;
  for (auto& row : people) M::Quietly("MoveIn", [&] { Settle(server, row.as_object(), village); });
  // After the rows are settled, so the neighbours are ranked now and not just at the next
  // ten-minute round.
  MakeRankings(world);
  // Taken from the clock, so the order goes on after a restart with nothing saved.
  const auto turn = [&world] { return world.clock.Now() / betweenWords; };
  world.clock.Each(betweenWords, [&world, people, turn] { Chatter(world, people, turn()); });
  const auto said = std::make_shared<int64_t>();  // one for all rounds: the clock copies what it runs
  world.clock.Each(answersWithin, [&world, people, turn, said] {
    // Half a list ahead of the regular turn, so another neighbour speaks: six people at turn 100
    // give 103, and a second arrival in that turn 104.
    if (HasJustCome(world)) {  // whoever comes next hears the next word, not the same again
      *said = std::max(*said + 1, turn() + static_cast<int64_t>(people.size()) / 2);
      Chatter(world, people, *said);
    }
    for (size_t i = 0; i < people.size(); ++i) M::Quietly("Neighbours", [&] { Live(world, people, i); });
  });
  world.clock.Each(M::Calendar::MINUTE, [&world, village] { BidLikeANeighbour(world, village); });
}

}
