/*
 * Answers the requests that take a player from one place to another. Each journey finds its
 * destination from the arguments and the player's state, then ends either in Go, which leaves the
 * current run and moves the player, or in StartRun for places that are entered as runs. Travel
 * wraps these journeys and first clears what the player was aiming at. GetMinoData moves nobody:
 * it tells how another player in the same place looks and walks.
 */
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "server/fights/duel.h"
#include "server/happened.h"
#include "server/run.h"
#include "server/social/war.h"

namespace server {

namespace {

// The last step of a journey that isn't a run. The check comes first, so asking for the place one
// already stands in doesn't end the run there.
void Go(Request& request, Place& place) {
  if (request.player.place == &place) throw Refusal{"ALREADY_IN_MAP"};
  LeaveRun(request.player, request.answer);
  request.world.Move(request.player, place, request.answer);
  // An island's id is its owner's id, so a guest is someone whose own id differs. Only such a
  // visit is counted.
  const bool isGuest = place.map->type == PLACE_TYPE::ISLAND && place.id != request.player.id;
  if (isGuest) Happened(request.world, request.changes, "VISIT", {{"KEY", place.id}}, 1);
}

// Opens the player's own copy of a map. The id is made of the map, the player and a zero, so map
// cave and player u7 give cave_u7_0, and the same id leads back to the same place. The type must
// match, or a map could be entered by a way that skips its conditions.
Place& Alone(Request& request, PLACE_TYPE type, const std::string& key) {  // the player's own, as it was left
  const auto map = request.world.sheets.Find<MapAssetData>(key);
  if (!map || map->type != type) throw Refusal{"NOT_FOUND_MAP"};
  return request.world.Open(key + "_" + request.player.id + "_0", map, 0);
}

void StartTime(Request& request, const MapAssetData& map) {  // as long as the region's time lasts
  if (request.player.Get(&LoadData::time, map.region) <= 0) throw Refusal{"NOT_ENOUGH_TIME"};
  Place& place = Alone(request, PLACE_TYPE::TIME, map.key);
  Go(request, place);
  // Set only after Go, so a player who is refused because they are already there can't start the
  // time afresh.
  place.opened = request.world.clock.Now();  // from here on it takes time
  request.world.LimitStay(request.player);
}

// The key must be that of the player's own guild. The map is the first one of the guild type in
// the sheet.
void GoToGuild(Request& request) {  // its members' own
  if (!request.player.guild || request.player.guild->key != request.Text(1)) throw Refusal{"PERMISSION_DENIED"};
  for (auto& map : request.world.sheets.All<MapAssetData>())
    if (map->type == PLACE_TYPE::GUILD) return Go(request, request.world.GuildPlace(map->key, request.player));
  throw Refusal{"NOT_FOUND_MAP"};
}

// The form with one argument: the map's row decides the way. A key without a row falls through to
// the world's own search, as do the types not named here.
void MoveToMap(Request& request) {
  const std::string map = request.Text(0);
  const auto row = request.world.sheets.Find<MapAssetData>(map);
  if (row && row->type == PLACE_TYPE::TIME) return StartTime(request, *row);
  if (row && (row->type == PLACE_TYPE::GUILD_PVP || row->type == PLACE_TYPE::GUILD_BOSS))
    return Go(request, request.world.GuildPlace(map, request.player));
  if (row && (row->type == PLACE_TYPE::LOCK || row->type == PLACE_TYPE::PUBLIC))
    return StartRun(request, row->type, map, 0);
  Go(request, request.world.Find(map, request.player));
}
// Each type with a way of its own is taken out first. Of the rest, only OPEN is searched for in
// the world; the others start a run at the step given as third argument.
void Move(Request& request) {  // kind of place, target, step
  auto type = M::ValueNamed<PLACE_TYPE>(request.Text(0));
  if (!type) throw Refusal{"WRONG_ARGUMENT"};
  if (*type == PLACE_TYPE::GUILD) return GoToGuild(request);
  if (*type == PLACE_TYPE::GUILD_WAR) return Go(request, WarPlace(request.world, request.player, request.Text(1)));
  if (*type == PLACE_TYPE::ISLAND) return Go(request, request.world.Island(request.Text(1)));
  if (*type == PLACE_TYPE::PVP) return Go(request, OpenArena(request.world, request.player, request.Text(1)));
  if (*type == PLACE_TYPE::SINGLE) return Go(request, Alone(request, PLACE_TYPE::SINGLE, request.Text(1)));
  if (*type != PLACE_TYPE::OPEN) return StartRun(request, *type, request.Text(1), request.Whole(2));
  Go(request, request.world.Find(request.Text(1), request.player));
}

void MoveWithChannel(Request& request) {  // the world map's way: a locked map leads to the run that opens it
  const std::string map = request.Text(0);
  const auto row = request.world.sheets.Find<MapAssetData>(map);
  if (row && row->type == PLACE_TYPE::LOCK) return StartRun(request, PLACE_TYPE::LOCK, map, 0);
  Go(request, request.world.Find(map, request.player, request.Whole(1)));
}

bool IsOpenToMembers(const Place& place) {
  return place.map->type == PLACE_TYPE::GUILD || place.map->type == PLACE_TYPE::GUILD_PVP ||
         place.map->type == PLACE_TYPE::GUILD_BOSS;
}
// Where a player may simply be put back after a duel. For the guild's places they must still be in
// a guild, which may have changed since the duel began.
bool MayGoOnIn(const Place& place, const Player& player) {
  const PLACE_TYPE type = place.map->type;
  return IsOpenLand(type) || type == PLACE_TYPE::ISLAND || (IsOpenToMembers(place) && player.guild);
}
bool IsShared(const Place& place) { return place.map->type == PLACE_TYPE::PUBLIC; }
// Hands over the very place that was found, not just its map's key, so that the player can join
// the people in it.
void Join(Request& request, Place& shared) { StartRun(request, PLACE_TYPE::PUBLIC, shared.map->key, 0, &shared); }
void Exit(Request& request) {  // home; from a duel back to where it began
  const Player& player = request.player;
  const Place* here = player.place;
  // Null if the player is nowhere, isn't in a duel, or the place the duel began in no longer
  // exists. All three lead home.
  auto* before = here && here->duel ? request.world.places.Find(here->duel->from) : nullptr;
  if (before && IsShared(**before) && (*before)->HasRoomFor(player)) return Join(request, **before);
  Go(request, before && MayGoOnIn(**before, player) ? **before : request.world.Home(player));
}
// Goes where another player is. Islands are found by the place's id, not the player's, since the
// one followed may be visiting somebody else's. Elsewhere the map's key and the channel lead to
// the same crowd.
void Follow(Request& request) {
  auto* friendly = request.world.players.Find(request.Text(0));
  if (!friendly) throw Refusal{"NOT_FOUND_DATA"};
  if (!(*friendly)->place) return Go(request, request.world.Island((*friendly)->id));  // who is away has a home
  Place& there = *(*friendly)->place;
  if (there.map->type == PLACE_TYPE::ISLAND) return Go(request, request.world.Island(there.id));
  if (IsOpenToMembers(there) && request.player.guild == (*friendly)->guild)
    return Go(request, request.world.GuildPlace(there.map->key, request.player));
  // A full shared place refuses outright, since another copy of the map wouldn't bring the two
  // together.
  if (IsShared(there)) return there.HasRoomFor(request.player) ? Join(request, there) : throw Refusal{"OVERCROWDING"};
  Go(request, request.world.Find(there.map->key, request.player, there.channel));
}

// As a template it yields a plain function for each journey, which is what the table of addresses
// can hold.
template <void (*go)(Request&)> void Travel(Request& request) {  // even a refused journey ends a fight
  request.player.aim = request.player.next = {};
  request.player.autoRange = 0;
  go(request);
}

void GetMinoData(Request& request) {
  const Place* here = request.player.place;
  // Only people in the same place are found; someone elsewhere is refused like someone unknown.
  auto* other = here ? here->people.Find(request.Text(0)) : nullptr;
  if (!other) throw Refusal{"NOT_FOUND_DATA", "INFO"};
  const int64_t now = request.world.clock.Now();
  Player& asked = **other;
  // The position is brought up to now before it is read. For someone walking, the record of the
  // walk follows behind the answer.
  asked.KeepPosition(now);
  request.answer.data = asked.Mino();
  if (asked.Walks(now)) request.answer.behind.push_back(asked.WalkRecord());
}

}

std::span<const Address> PlaceRequests() {
  // Place.Move stands here twice, with one argument and with three. The number sent decides which
  // row fits.
  static constexpr Address all[] = {{"Place.Move", Travel<MoveToMap>, {aKey}},
                                    {"Place.Move", Travel<Move>, {aKey, aKey, aWhole}},
                                    {"Place.MoveWithChannel", Travel<MoveWithChannel>, {aKey, aWhole}},
                                    {"Place.Exit", Travel<Exit>},
                                    {"Place.Follow", Travel<Follow>, {aKey}},
                                    {"Place.GetMinoData", GetMinoData, {aKey}}};
  return all;
}

}
