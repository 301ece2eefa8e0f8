/*
 * Runs groups of players who collect points until an end and win prizes by place. The row's trace
 * tells two kinds apart. With it, players join numbered groups, which gather, race for the row's
 * duration and then stay for its rest, while prizes can be fetched. Without it, a guild's group
 * starts with its first points of the day, ends with that day and is paid by letter.
 * CountInLeagues adds the points, GoOn takes a group from one stage to the next, and Publish shows
 * the result to clients.
 */
#include "server/social/leagues.h"

#include <fmt/format.h>

#include <boost/json/serialize.hpp>

#include "game/data/league_places.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/happened.h"
#include "server/requests/mail.h"
#include "server/world.h"

namespace server {

namespace {

using M::Calendar;

constexpr int64_t gathers = Calendar::MINUTE;
constexpr auto entries = &LoadData::league;

using Row = M::Ptr<LeagueAssetData>;
Row RowOf(const World& world, const League& league) { return world.sheets.Find<LeagueAssetData>(league.key); }

// Writes the group as a whole, so whoever has left it is gone from the cloud too. An end of 0
// shows that it still gathers.
void Publish(World& world, const std::string& path) {
  const League& league = world.leagues.At(path);
  json::object points;
  for (auto& [id, own] : league.points) points[id] = own;
  world.cloud.Put("league", path, {{"end", league.end}, {"user", points}});
  if (world.changed) world.changed();
}
void Forget(World& world, const std::string& path) {
  world.leagues.Remove(path);
  world.cloud.Put("league", path, nullptr);
}

// The end is kept twice, in the group and in the entry of each of its players, and both must
// agree.
void Begin(World& world, const std::string& path, int64_t duration) {
  League& league = world.leagues.At(path);
  league.end = world.clock.Now() + duration;
  Publish(world, path);
  for (auto& [id, points] : league.points) {
    auto* player = world.players.Find(id);
    if (!player) continue;
    Changes changes(world, **player);
    const auto entry = (*player)->Get(entries, league.key);
    entry->end = league.end;
    changes.Set(entries, league.key, *entry);
  }
}

// GetKeyRank counts from 0 and the rewards from 1, hence the + 1. Null means that this place wins
// nothing. The row must exist, which GoOn checks before it gets here.
const M::List<M::KeyValueData>* PrizeOf(const World& world, const League& league, const std::string& player) {
  return LeaguePlaces::RewardsOf(LeaguePlaces::GetKeyRank(player, league.points) + 1, *RowOf(world, league));
}

void TellPlaces(World& world, const std::string& path, int64_t lives) {
  League& league = world.leagues.At(path);
  league.isTold = true;                    // whatever fails: nobody is paid twice
  league.end = world.clock.Now();          // however late that is, it stays as long as its letters
  // "20260105/g1/QUEST_A" gives the letter the id 20260105 and the ol "g1". Everybody in the group
  // gets one; without a prize its gifts are empty.
  const auto parts = M::Split(path, '/');  // day, guild, league
  for (auto& [id, points] : league.points) {
    auto* player = world.players.Find(id);
    if (!player) continue;
    const auto* won = PrizeOf(world, league, id);
    const json::object place{{"id", M::ParseNumber<int>(parts[0])}, {"ol", parts[1]}};
    SendMail(world, **player,
             {.kind = "OL",
              .gifts = won ? *won : M::List<M::KeyValueData>(),
              .sender = league.key,
              .message = json::serialize(place),
              .lives = lives});
  }
  Publish(world, path);
}

// Works on a copy, as the group itself is forgotten by now. An "R" in the entry's reward marks a
// prize that was fetched.
void SendPrizes(World& world, const League& league) {  // to whoever hasn't fetched theirs in time
  for (auto& [id, points] : league.points) {
    auto* player = world.players.Find(id);
    const auto entry = player ? (*player)->Get(entries, league.key) : nullptr;
    const auto* won = PrizeOf(world, league, id);
    if (!entry || !won || std::ranges::count(entry->reward, "R") > 0) continue;
    SendMail(world, **player, {.kind = "LEAGUE", .gifts = *won});
  }
}

// Each step compares stored times with the clock, so a late call catches up. With a duration of
// 3,600,000, a group opened at 12:00:00 begins at 12:01:00, or sooner if it fills up, and is over
// an hour after that. A guild's task has its end from its first points on, so it isn't begun here.
void GoOn(World& world, const std::string& path) {  // what is due for a group
  const League* league = world.leagues.Find(path);
  const Row row = league ? RowOf(world, *league) : nullptr;
  if (!row) return;
  const int64_t now = world.clock.Now();
  const bool isFull = static_cast<int>(league->points.size()) >= row->max;
  if (!league->end && (isFull || now >= league->since + gathers)) Begin(world, path, row->duration);
  const int64_t shown =
      row->trace ? row->rest : world.sheets.Share<M::Dict<std::string, int64_t>>("LONG_MAP").At("RANK_MAIL_EXP");
  const bool isOver = league->end && now >= league->end;
  if (isOver && !row->trace && !league->isTold) TellPlaces(world, path, shown);
  if (!isOver || now < league->end + shown) return;
  // Copied, since Forget destroys the group that the pointer leads to.
  const League over = *league;
  Forget(world, path);  // first: nobody can fetch a prize that is on its way
  if (row->trace) SendPrizes(world, over);
}

// A task's path holds the present day, so when the day turns the guild counts into a new group,
// while yesterday's stays under its old path until GoOn has dealt with it.
std::string PathOf(const World& world, const Player& player, const LeagueAssetData& row) {  // empty: there is none
  if (!row.trace) {
    const std::string guild = player.Get(&MinoData::guild);
    return guild.empty() ? "" : fmt::format("{}/{}/{}", Calendar::DailyID(world.clock.Now()), guild, row.key);
  }
  const auto entry = player.Get(entries, row.key);
  return entry ? fmt::format("{}/{}", row.key, entry->id) : "";
}

}

// A group is saved in pieces: each player keeps their own points and a copy of what the group
// shares. LoadLeagues puts the pieces together again under the same path.
void SaveLeagues(const World& world, M::Dict<std::string, json::object>& players) {
  for (auto& [path, league] : world.leagues)
    for (auto& [id, own] : league.points) {
      json::value& kept = players[id]["leagues"];
      if (kept.is_null()) kept = json::object();
      kept.as_object()[path] = {{"key", league.key}, {"end", league.end}, {"points", own}, {"isTold", league.isTold}};
    }
}
// Each player's piece writes the shared fields again and adds one entry to the points. The time of
// opening isn't saved, so a group that still gathered waits a full minute again.
void LoadLeagues(World& world, const std::string& player, const json::object& saved) {
  for (auto& [path, kept] : saved) {
    League& league = world.leagues[std::string(path)];
    league.key = kept.at("key").as_string();
    league.end = kept.at("end").to_number<int64_t>();
    league.isTold = kept.at("isTold").as_bool();
    league.since = world.clock.Now();
    league.points[player] = kept.at("points").to_number<int>();
  }
}
void PublishLeagues(World& world) {
  for (auto& [path, league] : world.leagues) Publish(world, path);
}
void KeepLeagues(World& world) {
  world.clock.Each(Calendar::SECOND, [&world] {
    for (auto& [path, league] : world.leagues) M::Quietly("Leagues", [&] { GoOn(world, path); });
  });
}

void JoinLeague(World& world, Changes& changes, const LeagueAssetData& row) {
  Player& player = changes.player;
  if (LeagueOf(world, player, row)) throw Refusal{"NOT_READY"};
  const auto before = player.Get(entries, row.key);
  // Ids start at 1, so an open of 0 means that no group has room. A new id lies above those in use
  // and above the player's last one: with groups 5 and 6 and an old entry of 7 it is 8.
  int last = before ? before->id : 0, open = 0;
  for (auto& [path, league] : world.leagues) {
    if (league.key != row.key) continue;
    const int id = M::ParseNumber<int>(path.substr(path.find('/') + 1));
    last = std::max(last, id);
    if (!league.end && static_cast<int>(league.points.size()) < row.max) open = id;
  }
  const int id = open ? open : last + 1;
  const std::string path = fmt::format("{}/{}", row.key, id);
  const int64_t now = world.clock.Now();
  League& league = world.leagues[path];
  if (!open) {
    league.key = row.key;
    league.since = now;
  }
  league.points[player.id] = 0;
  Publish(world, path);
  // Left to the clock, because Begin writes the end into the entry of each player, and this
  // player's is only set below.
  if (static_cast<int>(league.points.size()) >= row.max) world.clock.After(0, [&world, path] { GoOn(world, path); });
  LeagueData entry;
  entry.id = id;
  entry.create = now;
  changes.Set(entries, row.key, entry);
}

void CountInLeagues(World& world, Player& player, std::string_view word, const Facts& facts, int count) {
  const int64_t now = world.clock.Now();
  for (auto& mission : world.sheets.All<LeagueMissionAssetData>()) {
    if (mission->mission != word || !AreMet(mission->condition, facts)) continue;
    const Row row = world.sheets.Find<LeagueAssetData>(mission->type);
    const std::string path = row ? PathOf(world, player, *row) : "";
    // A league that one joins needs a group that exists already; a guild's task is opened below by
    // whoever scores first.
    if (path.empty() || (row->trace && !world.leagues.Has(path))) continue;
    const bool isNew = !world.leagues.Has(path);  // the first of the guild today
    League& league = world.leagues[path];
    if (isNew) league = {.key = row->key, .since = now, .end = Calendar::NextDay(now)};
    // An end of 0 is caught here too, so what is done while a group still gathers brings no
    // points.
    if (league.end <= now) continue;
    // A mission of 5 points, done 3 times, adds 15.
    league.points[player.id] += mission->point * count;
    Publish(world, path);
  }
}

// A group stays even when this empties it; GoOn forgets it in its time.
void LeaveLeagues(World& world, const Player& player) {
  for (auto& [path, league] : world.leagues)
    if (league.points.Remove(player.id)) Publish(world, path);
}

// A path alone isn't enough: a guild's task may exist before this player has done anything for it,
// so they must be among its points.
const League* LeagueOf(const World& world, const Player& player, const LeagueAssetData& row) {
  const League* league = world.leagues.Find(PathOf(world, player, row));
  return league && league->points.Has(player.id) ? league : nullptr;
}

}
