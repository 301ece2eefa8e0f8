/*
 * Gives players the places they ask for, opening them on demand, moves players between them and
 * publishes who is where. A request gets a Place from Find, Run, GuildPlace or Island and hands it
 * to Move, which goes through Enter to Put. Player::place and Place::people mirror each other and
 * have to change together. ForgetEmptyPlaces drops what has stood empty for long, while WriteMino
 * and WriteUser send only what differs from the last time.
 */
#include "server/world.h"

#include "engine/base/hold.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/place_type.h"
#include "server/changes.h"
#include "server/economy/stalls.h"
#include "server/fights/death.h"
#include "server/fights/duel.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/fights/step.h"
#include "server/happened.h"
#include "server/net/connection.h"
#include "server/players/garden.h"

namespace server {

namespace {

// In the clock's unit, counted from emptySince; keptUntil can lengthen it but not shorten it.
constexpr int64_t emptyPlaceLives = 60'000;

}

// For an id that is already open, map and channel are ignored. A new place counts as empty from
// now on, so it has its full time before ForgetEmptyPlaces may take it, even if nobody has entered
// yet.
Place& World::Open(const std::string& id, const M::Ptr<MapAssetData>& map, int channel) {
  auto& place = places[id];
  if (!place) {
    place = std::make_unique<Place>(id, map, channel, sheets);
    place->opened = place->emptySince = clock.Now();
    StockStalls(*this, *place);
    if (map->type == PLACE_TYPE::ISLAND) ShowGarden(*this, *place);
  }
  return *place;
}

// The owner's id is the place's id, so owner and guests meet in the same one. The owner may be
// offline, as Leave keeps the player in players.
Place& World::Island(const std::string& owner) {
  if (!players.Has(owner)) throw Refusal{"NOT_FOUND_MAP"};
  return Open(owner, sheets.Find<MapAssetData>("ISLAND"), 0);
}

Place& World::GuildPlace(const std::string& mapKey, const Player& player) {
  const auto map = sheets.Find<MapAssetData>(mapKey);
  if (!player.guild) throw Refusal{"NOT_EXIST_GUILD"};
  if (!map) throw Refusal{"NOT_FOUND_MAP"};
  if (player.guild->Level(sheets) < map->openLevel) throw Refusal{"GUILD_LEVEL_LOCK"};
  const std::string& guild = player.guild->key;
  // The guild's main place has the bare guild key as its id, the others add the map: guild "g1"
  // and map "HALL" give "g1HALL_0".
  return Open(map->type == PLACE_TYPE::GUILD ? guild : guild + mapKey + "_0", map, 0);
}

Place& World::Run(const std::string& mapKey, const Player& player) {
  auto map = sheets.Find<MapAssetData>(mapKey);
  if (!map) throw Refusal{"NOT_FOUND_MAP"};
  if (map->type == PLACE_TYPE::PUBLIC) return Together(map, player);
  const std::string id = mapKey + "_" + player.id + "_0";
  // This comes before the removal, which would otherwise destroy the place the player is standing
  // in. From anywhere else, an earlier run with this id is thrown away and begins anew.
  if (player.place && player.place->id == id) return *player.place;
  places.Remove(id);
  return Open(id, map, 0);
}

// Tries channels 0, 1, 2 and so on, opening those that don't exist yet, and stops at the first
// with room. The map's channel count is not looked at here; Find does that.
Place& World::Together(const M::Ptr<MapAssetData>& map, const Player& player) {
  for (int i = 0;; ++i) {
    Place& place = Open(map->key + "_" + std::to_string(i), map, i);
    if (place.HasRoomFor(player)) return place;
  }
}

Place& World::Find(const std::string& mapKey, const Player& guest, int channel) {
  auto map = sheets.Find<MapAssetData>(mapKey);
  if (map && map->type == PLACE_TYPE::ISLAND) return Island(guest.id);
  if (!map || !IsOpenLand(map->type)) throw Refusal{"NOT_FOUND_MAP"};
  // A map with a limit is hidden from those who haven't cleared it, with the same refusal as a map
  // that doesn't exist.
  if (!map->limit.empty() && std::ranges::count(guest.Get(&LoadData::clear), map->limit) == 0)
    throw Refusal{"NOT_FOUND_MAP"};
  auto* count = map->channel.Find(serverName);
  const int channels = count ? *count : 1;
  const std::string wanted = mapKey + "_" + std::to_string(channel);
  // A channel past the list is accepted only while it is open: with 2 channels, number 2 is
  // refused unless a crowd has already opened it.
  if (channels < 1 || (channel >= channels && !places.Has(wanted))) throw Refusal{"NOT_FOUND_MAP"};
  if (channel >= 0 && Open(wanted, map, channel).HasRoomFor(guest)) return *places.At(wanted);
  Place& free = Together(map, guest);
  // With 2 channels and number 0 full, room in number 1 means a refusal, so the guest can choose
  // it. If both are full, Together returns number 2 and the guest goes there.
  if (channel >= 0 && free.channel < channels) throw Refusal{"OVERCROWDING"};
  return free;
}
Place& World::Home(const Player& player) { return Find(home, player); }

// The old place is written first: when both are the same one, the keys are equal and the new layer
// replaces the null. Call it once people is up to date, since the head count is read from there.
void World::ShowPresence(const Player& player, const Place* now, const Place* before) {
  json::object change;
  auto count = [&](const Place& place) {
    if (!IsOpenLand(place.map->type)) return;
    change["placeChannel/" + place.map->key + "/" + std::to_string(place.channel)] = place.people.size();
  };
  if (before) {
    change["placeInfo/" + before->id + "/user/" + player.id] = nullptr;
    count(*before);
  }
  if (now) {
    change["placeInfo/" + now->id + "/user/" + player.id] = {{"layer", player.Layer(GuildsFightIn(now->map->type))}};
    count(*now);
  }
  cloud.Change("config", serverName, change);
}

// Doesn't take the player out of an earlier place. Enter must do that around this call, because
// player.place is overwritten here.
void World::Put(Player& player, Place& place, M::Vec2 at) const {
  player.place = &place;
  place.people[player.id] = &player;
  player.aim = player.next = {};
  player.autoRange = 0;
  player.arrived = clock.Now();
  player.Stand(place.Clamp(at));
  player.KeepPosition(clock.Now());
  player.Character()["layer"] = player.Layer(GuildsFightIn(place.map->type));
  player.Set(&MinoData::map, place.map->key);
  player.Set(&MinoData::placeID, place.id);
  player.Set(&MinoData::loadID, place.id);
}

void World::Enter(Player& player, Place& place, M::Vec2 at) {
  for (auto& monster : place.monsters) {
    // Has to run before Put, while an empty list still means that the newcomer is the first one
    // in.
    if (place.people.empty()) monster->Rest(*this);
    if (!monster->isGone) monster->KeepPosition(clock.Now());  // as the newcomer is told
  }
  Place* before = player.place;
  // What they carry is laid down while player.place and their position still belong to the old
  // place.
  if (before) PutDown(player);
  if (before) {
    before->people.Remove(player.id);
    // Set at each departure, though it only matters once people is empty.
    before->emptySince = clock.Now();
    SpendTime(player, *before);
  }
  Put(player, place, at);
  ShowPresence(player, &place, before);
  WriteMino(player);
  changed();
}

void World::Leave(Player& player) {
  player.KeepPosition(clock.Now());
  // Fixes them where their walk has brought them by now, before its aim is cleared.
  player.Stand(player.At(clock.Now()));
  player.aim = player.next = {};
  player.autoRange = 0;
  if (player.place) PutDown(player);
  // player.place is already null from here on, so the rest works with the local pointer.
  if (Place* place = std::exchange(player.place, nullptr)) {
    place->people.Remove(player.id);
    place->emptySince = clock.Now();
    SpendTime(player, *place);
    ShowPresence(player, nullptr, place);
    CloseArena(*this, player, *place);
  }
  // Before WriteLoad, which counts connections and would otherwise still include this one.
  // Likewise seen is set before WriteUser sends it.
  player.connection.reset();
  player.seen = clock.Now();
  WriteUser(player, false);
  WriteLoad();
  changed();
}

namespace {

void Greet(World& world, Player& player, const std::string& map, Answer& answer) {  // at the first arrival
  const std::string word = "ARRIVE_" + map;
  const auto visit = world.sheets.Find<MissionAssetData>(word);
  // A mission with a value above 0 has been counted on an earlier visit, so the greeting is not
  // repeated.
  if (!visit || MissionOf(world, player, *visit).value > 0) return;
  Changes changes(world, player, answer);
  CountMission(world, changes, word, 1);
  answer.Call("TutorialControl.SideTalk", {word});
}

}

void World::Move(Player& player, Place& place, Answer& answer) {
  const size_t others = place.duel ? 0 : place.people.size();  // in a duel the other one stands opposite
  // Chosen before Enter, so that the player isn't yet counted among those in a new place.
  const M::Vec2 start = place.FreeStart(player, player.Layer(GuildsFightIn(place.map->type)), clock.Now(), others);
  Place* before = player.place;
  Enter(player, place, start);
  answer.Record({{"type", "OUT"}});
  answer.Record(Update("IMODEL", {"PlaceData", place.Data()}));
  answer.Record({{"type", "IN"}, {"data", {{"map", place.map->key}, {"place", place.id}, {"load", place.id}}}});
  answer.Record({{"type", "MF"}, {"sender", player.id}, {"data", {{"value", ListOf(json::array{start.x, start.y})}}}});
  for (auto& monster : place.monsters)
    if (!monster->isGone && monster->Walks(clock.Now())) answer.behind.push_back(monster->WalkRecord());
  Wake(player, *this, &answer);
  // The old arena is closed only after the player has left it; before was kept because Enter
  // replaces player.place.
  if (before) CloseArena(*this, player, *before, &answer);
  Greet(*this, player, place.map->key, answer);
}

void World::Tell(const Place& place, const json::array& records, const Fighter* but) {
  Answer push;
  push.records = records;
  for (auto& [id, other] : place.people)
    if (other != but) other->Push(push);
}

// Needs player.place to be set. The carrier gets no record of it, only the others there do.
void World::PutDown(const Player& player) {
  const M::Vec2 there = player.place->Beside(player.At(clock.Now()));
  for (auto& entry : player.place->spots) {
    json::object& spot = entry.value().as_object();
    if (TextIn(spot, "holderid") != player.id) continue;
    spot["pos"] = Pair(there);
    spot["holderid"] = "";
    json::array records;
    for (const char* field : {"pos", "holderid"})
      records.push_back(Update("IFIELD", {entry.key(), field, spot.at(field)}));
    Tell(*player.place, records, &player);
  }
}

void World::SpendTime(Player& player, Place& place) {
  if (place.map->type != PLACE_TYPE::TIME) return;
  Changes changes(*this, player);
  // Restarting opened keeps the same time from being charged twice: opened at 1000 and left at
  // 4000 costs 3000, and the next count starts at 4000. The remainder never falls below 0.
  const int64_t spent = clock.Now() - std::exchange(place.opened, clock.Now());
  const std::string& region = place.map->region;
  changes.Set(&LoadData::time, region, std::max<int64_t>(player.Get(&LoadData::time, region) - spent, 0));
}
void World::LimitStay(Player& player) {
  const Place& place = *player.place;
  clock.After(player.Get(&LoadData::time, place.map->region),
              [this, user = player.id, id = place.id, opened = place.opened] {
                auto* guest = players.Find(user);
                const Place* here = guest ? (*guest)->place : nullptr;
                if (!here || here->id != id || here->opened != opened) return;
                Answer push;
                Move(**guest, Home(**guest), push);
                (*guest)->Push(push);
              });
}

void World::Settle(Player& player) {
  // First, so that both writers compare the recomputed player with what was last sent.
  Compose(player, sheets, clock.Now());
  WriteMino(player);
  WriteUser(player, player.connection != nullptr);
  changed();
}

void World::WriteMino(Player& player) {
  json::object shown = player.Mino();
  // A change in characterData alone sends nothing; it goes along with the next change in the rest,
  // as the whole record is put.
  shown.erase("characterData");
  if (player.shown == shown) return;
  player.shown = std::move(shown);
  cloud.Put("data", "mino/" + player.id, player.Mino());
}

void World::EachStep() {
  for (auto& [id, place] : places)
    if (!place->people.empty()) Step(*this, *place);
}

void World::ForgetEmptyPlaces() {
  const int64_t now = clock.Now();
  M::List<std::string> forgotten;
  for (auto& [id, place] : places) {
    // With emptySince at 100000 and no later keptUntil, a place stays through 160000 and may go
    // from 160001 on.
    const bool isOld = place->people.empty() && now > std::max(place->emptySince + emptyPlaceLives, place->keptUntil);
    if (isOld && std::ranges::none_of(place->monsters, [&](auto& monster) { return monster->KeepsPlace(now); }))
      forgotten.push_back(id);
  }
  // Removed after the loop, so that places doesn't change while it is being walked through.
  for (auto& id : forgotten) places.Remove(id);
}

Player* World::Named(std::string_view name, const Player* asking) {
  const Likeness wanted(name);
  for (auto& [id, player] : players) {
    // Somebody who already looks like the asker is no obstacle to another similar name, but the
    // exact same name still is.
    const bool isAlike = asking && player->likeness.IsOf(asking->likeness) && player->name != name;
    if (player.get() != asking && !isAlike && player->likeness.IsOf(wanted)) return player.get();
  }
  return nullptr;
}

void World::WriteUser(Player& player, bool online) {
  json::object card{{"name", player.name},
                    {"state", online ? "ON" : "OFF"},
                    {"last", player.seen},
                    {"level", player.Level()},
                    {"guild", player.guild ? player.guild->Name() : ""},
                    {"flag", player.guild ? player.guild->Flag() : ""},
                    {"power", player.power},
                    {"won", player.duelsWon}};
  if (player.card == card) return;
  player.card = std::move(card);
  cloud.Change("data", "user_info/" + player.id, player.card);
}

void World::WriteLoad() {
  int online = 0;
  for (auto& [id, player] : players) online += player->connection != nullptr;
  cloud.Change("config", serverName + "/server/" + host, {{"ccu", online}, {"update", clock.Now()}});
}

}
