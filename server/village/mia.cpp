/*
 * Plays one resident as an ordinary client: she walks, waves and asks through a Visitor's socket
 * but reads positions and people straight from the World. Frames come to Hear; the first with
 * "invoke" sets her up and starts Stroll, Trade and Race, which from then on put themselves on the
 * world's clock again until she has no connection. Frames also bring friend requests, which
 * Befriend answers, and the walks of others, at whom she may Wave.
 */
#include "server/village/mia.h"

#include "engine/base/hold.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_world.h"
#include "server/game_server.h"
#include "server/requests/trade.h"

namespace server {

namespace {

constexpr float garden = 8, near = 4;  // how far she strolls from the village's middle; who she waves at
constexpr int64_t betweenWaves = 12'000, wave = 2'500;  // ms

// Just the sideways distance counts, however far in front or behind somebody stands. With the goal
// at x 3 and somebody at x 6, the 3 between them is too close for a learner (5) but enough for
// others (2.2).
bool HidesSomebody(const Place& place, M::Vec2 goal, int64_t now) {
  constexpr float heads = 2.2f, view = 5;  // whoever learns to walk is seen from far
  constexpr int lessons = 100;             // steps of quests before the first that is played alone
  return std::ranges::any_of(place.people, [&](auto& person) {
    const Player& other = *person.second;
    const float room = other.Get(&QuestSetData::step) < lessons ? view : heads;  // to either side
    return other.id != "mia" && std::abs(other.At(now).x - goal.x) < room;
  });
}
// A tap there would be hers. Nor does she stand in the well, between Old Bram and the pearls.
bool CoversSomething(const Place& place, M::Vec2 goal) {
  constexpr float room = 3.2f;
  return std::ranges::any_of(place.map->mapData.spotDataMap,
                             [&](auto& spot) { return glm::distance(M::Vec2(spot.second.pos), goal) < room; });
}

}

Mia::Mia(GameServer& server) : server(server), visitor(server.Loop(), server.SocketPort(), "mia") {
  visitor.onFrame = [this](const json::object& frame) { M::Quietly("Mia", [&] { Hear(frame); }); };
  // `stays` owns nothing: its weak pointer tells whether she still exists when the token comes.
  server.TheWorld().cloud.SignInAs("mia", [this, here = std::weak_ptr(stays)](const std::string& token) {
    if (here.lock()) visitor.LogIn(token);  // the server may end before the answer comes
  });
}

void Mia::Hear(const json::object& frame) {
  const json::object& body = frame.at("b").as_object();
  if (auto* calls = body.if_contains("invoke"); calls && !inVillage) {  // the first push
    // Set once, or a later push would start a second run of each loop.
    inVillage = true;
    const Player& self = *server.PlayerOf("mia");
    if (self.name != "Mia") {
      visitor.Ask("User.ChangeName", {"Mia"});
      visitor.Ask("Mino.SetCustomData", ListOf({{"GENDER", 1}, {"HAIR", 2}, {"HAIR_COLOR", 3}}));
    }
    server.TheWorld().cloud.Put("run", "mia/msg", "Welcome! 어서 오세요!");
    if (self.place->map->key != World::home) visitor.Travel(World::home);
    Stroll();
    Trade();
    Race();
    LeadLikeANeighbour(server.TheWorld(), *server.TheWorld().players.At("mia"));
  }
  if (auto* calls = body.if_contains("invoke")) Befriend(calls->as_array());
  auto* lists = body.if_contains("r");
  if (!lists || !lists->is_array()) return;
  for (auto& list : lists->get_array())
    for (auto& record : list.at("items").as_array()) {
      if (record.at("type").as_string() != "MP") continue;
      // The last point of a walk is where it ends, so she greets by where somebody is going, not
      // where they are.
      auto& goal = record.at("data").at("value").as_array().back();
      M::Vec2 at(goal.at(0).to_number<float>(), goal.at(1).to_number<float>());
      const int64_t now = server.TheWorld().clock.Now();
      if (now - waved > betweenWaves && glm::distance(at, server.PlayerOf("mia")->At(now)) < near) Wave(now);
    }
}

void Mia::Befriend(const json::array& calls) {  // whoever asks
  for (auto& call : calls) {
    const json::array& arguments = call.at("args").as_array();
    if (call.at("key") != "ModelControl.UpdateDictionary" || arguments.at(0) != "FriendsData") continue;
    if (arguments.at(1) != "request") continue;
    for (auto& request : arguments.at(2).as_object())
      if (request.value().as_object().contains("s")) visitor.Ask("Friends.Accept", {request.key()});
  }
}

void Mia::Wave(int64_t now) {
  waved = now;
  visitor.Stop(server.PlayerOf("mia")->At(now));
  visitor.Play("M1");
  SayNearby(server.TheWorld(), *server.PlayerOf("mia"), "MIA_HELLO");
  // Her Stroll timer runs on meanwhile, so the next walk comes when it would have come anyway.
  server.TheWorld().clock.After(wave, [this] { visitor.Play("M_END"); });
}

void Mia::Trade() {
  constexpr int64_t minute = 60'000;
  World& world = server.TheWorld();
  auto* self = world.players.Find("mia");
  if (!self || !(*self)->connection) return;
  // Put on the clock before trading, so that an exception there doesn't end the loop.
  world.clock.After(minute, [this] { Trade(); });
  TradeLikeANeighbour(world, **self);
}

void Mia::Race() {  // nobody is alone in a league
  constexpr int64_t soon = 10'000, betweenPoints = 120'000;
  World& world = server.TheWorld();
  auto* self = world.players.Find("mia");
  if (!self || !(*self)->connection) return;
  world.clock.After(soon, [this] { Race(); });
  const int64_t now = world.clock.Now();
  for (auto& [path, league] : world.leagues)
    if (!league.end && !league.points.Has("mia")) visitor.Ask("League.Join", {league.key});
  // True when the last ten seconds crossed a two-minute mark: at 240'003 the quotients are 2 and
  // 1, ten seconds later 2 and 2. No time of the last point needs keeping.
  if (now / betweenPoints != (now - soon) / betweenPoints) CountInLeagues(world, **self, "LOOT", {}, 1);
}

void Mia::Stroll() {
  World& world = server.TheWorld();
  const Player* self = server.PlayerOf("mia");
  if (!self || !self->connection) return;
  const M::Vec2 here = self->At(world.clock.Now());
  M::Vec2 goal(0);
  const auto isInTheWay = [&] {
    return HidesSomebody(*self->place, goal, world.clock.Now()) || CoversSomething(*self->place, goal);
  };
  // The first draw is made without a test, as no goal is chosen yet. The twelfth is taken even if
  // it is in the way, so she keeps walking in a crowd.
  for (int tries = 0; tries < 12 && (!tries || isInTheWay()); ++tries)
    goal = {(luck.Share() * 2 - 1) * garden, (luck.Share() * 2 - 1) * garden};
  visitor.Walk(here, {goal});
  // In milliseconds: 6 units at speed 3 take 2000. The next walk waits for that, two seconds more
  // and a drawn rest.
  const int64_t way = static_cast<int64_t>(glm::distance(here, goal) / self->Speed() * 1000);
  world.clock.After(way + 2000 + luck.Whole(4000), [this] { Stroll(); });
}

}
