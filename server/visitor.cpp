/*
 * Holds both a scripted client and the resident who uses it. Visitor turns calls into frames on a
 * local socket and hands what it hears to `onFrame` or `heard`; Mia sets `onFrame`, so her frames
 * go to Hear. Her first push starts Stroll, Trade and Race, loops that put themselves back on the
 * world's clock while she is connected; frames also lead to Befriend and Wave. She walks and asks
 * through the socket but looks up positions, people and leagues in the World directly.
 */
#include "server/visitor.h"

#include <boost/asio/write.hpp>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "engine/base/hold.h"
#include "game/data/sheets/asset_world.h"
#include "server/game_server.h"
#include "server/requests/trade.h"

namespace server {

using boost::asio::ip::tcp;

// Apart from Visitor because a pending read needs the socket and buffer until it ends; the
// handler's shared pointer keeps them, while `owner` is a plain pointer that the Visitor clears.
struct Visitor::Line : std::enable_shared_from_this<Line> {
  Line(boost::asio::io_context& io, Visitor* owner) : socket(io), owner(owner) {}

  void Read() {
    socket.async_read_some(boost::asio::buffer(incoming), [self = shared_from_this()](auto fault, size_t count) {
      if (fault || !self->owner) return self->End();
      try {
        self->frames.Add({self->incoming.data(), count});
        while (auto body = self->owner ? self->frames.Next() : std::nullopt) self->Hear(json::parse(*body).as_object());
        // The next read starts after the frames are handled, since it fills the same buffer.
        self->Read();
      } catch (const std::exception& error) {  // ends this visitor, never the server
        M::Log(M::Level::Error, std::string("a visitor can't read what it hears: ") + error.what());
        self->End();
      }
    });
  }
  void Hear(json::object frame) {
    if (owner->onFrame)
      owner->onFrame(frame);
    else
      owner->heard.push_back(std::move(frame));
  }
  void End() {
    // Closing a socket that is closed already does nothing, so Leave and the end of a read may
    // both come here.
    boost::system::error_code ignored;
    socket.close(ignored);
  }

  tcp::socket socket;
  Visitor* owner;
  M::FrameReader frames{16 << 20};
  std::array<char, 16384> incoming;
};

Visitor::Visitor(boost::asio::io_context& io, int socketPort, std::string id)
    : id(std::move(id)), line(std::make_shared<Line>(io, this)) {
  // Connects while the caller waits and throws if nobody listens, so a Visitor that exists has
  // been connected.
  line->socket.connect({boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(socketPort)});
  // Small frames go out at once instead of being gathered.
  line->socket.set_option(tcp::no_delay(true));
  line->Read();
}
Visitor::~Visitor() {
  line->owner = nullptr;
  Leave();
}

bool Visitor::IsConnected() const { return line->socket.is_open(); }
void Visitor::Leave() { line->End(); }

void Visitor::SendBytes(std::string bytes) {
  boost::system::error_code ignored;  // a lost connection shows when reading
  // Waits until the whole frame is handed over or the write fails, so frames stay in the order of
  // the calls.
  boost::asio::write(line->socket, boost::asio::buffer(bytes), ignored);
}
void Visitor::Send(const json::object& frame) { SendBytes(M::PackFrame(json::serialize(frame))); }

void Visitor::LogIn(const std::string& token, int dataVersion) {
  Send({{"t", 2}, {"a", "auth"}, {"r", "authResult"}, {"b", {{"id", id}, {"ver", dataVersion}, {"token", token}}}});
}
void Visitor::Ask(std::string_view address, json::array arguments) {
  Send({{"r", ""}, {"b", {{"t", address}, {"a", std::move(arguments)}}}});
}
void Visitor::Travel(std::string_view map) { Ask("Place.Move", {map}); }
void Visitor::Say(std::string_view text) { Send({{"t", 7}, {"a", "CHAT"}, {"b", {{"d", text}}}}); }
void Visitor::Play(std::string_view animation) { Send({{"t", 7}, {"a", "ANIM"}, {"b", {{"d", animation}}}}); }

void Visitor::Walk(M::Vec2 from, const M::List<M::Vec2>& path) {
  // One flat list, the start first: from (1, 2) to (3, 4) gives 1, 2, 3, 4.
  json::array numbers{from.x, from.y};
  for (M::Vec2 point : path) numbers.insert(numbers.end(), {point.x, point.y});
  Send({{"t", 3}, {"b", {{"t", "Mino.M"}, {"a", ListOf(numbers)}}}});
}
void Visitor::Stop(M::Vec2 at) { Send({{"t", 3}, {"b", {{"t", "Mino.S"}, {"a", ListOf(json::array{at.x, at.y})}}}}); }

const json::object* Visitor::Answer(std::string_view address) const {
  // Tests i before lowering it, so the unsigned index ends at 0 and an empty list is never
  // entered.
  for (size_t i = heard.size(); i-- > 0;) {
    auto* from = heard[i].if_contains("a");
    if (from && from->is_string() && from->get_string() == address) return &heard[i].at("b").as_object();
  }
  return nullptr;
}

// ---------------------------------------------------------------- Mia

namespace {

constexpr float garden = 8, near = 4;  // how far she strolls from the village's middle; who she waves at
constexpr int64_t betweenWaves = 12'000, wave = 2'500;  // ms

bool TeachesNear(const Place& place, M::Vec2 goal, int64_t now) {  // whoever learns to walk has room
  constexpr float room = 6;
  constexpr int lessons = 100;  // steps of quests before the first that is played alone
  return std::ranges::any_of(place.people, [&](auto& person) {
    const Player& other = *person.second;
    const json::value& step = other.state.at("LoadData").at("questSetData").at("step");
    // A circle, and just around learners: at step 40 and 5 units away somebody is in the way, at
    // step 100 not.
    return other.id != "mia" && step.to_number<int>() < lessons && glm::distance(other.At(now), goal) < room;
  });
}

}

Mia::Mia(GameServer& server) : server(server), visitor(server.Loop(), server.SocketPort(), "mia") {
  visitor.onFrame = [this](const json::object& frame) { M::Quietly("Mia", [&] { Hear(frame); }); };
  server.TheWorld().cloud.SignInAs("mia", [this, here = std::weak_ptr(stays)](const std::string& token) {
    if (here.lock()) visitor.LogIn(token);  // the server may end before the answer comes
  });
}

void Mia::Hear(const json::object& frame) {
  const json::object& body = frame.at("b").as_object();
  if (auto* calls = body.if_contains("invoke"); calls && !inVillage) {  // the first push
    inVillage = true;
    const Player& self = *server.PlayerOf("mia");
    if (self.name != "Mia") {
      visitor.Ask("User.ChangeName", {"Mia"});
      visitor.Ask("Mino.SetCustomData", ListOf({{"GENDER", 1}, {"HAIR", 2}, {"HAIR_COLOR", 3}}));
    }
    server.TheWorld().cloud.Put("run", "mia/msg", "Welcome! 어서 오세요!");
    if (self.place->map->key != World::home) visitor.Travel(World::home);
    // Stroll, Trade and Race each plan their own next round, so they are started here once and not
    // again.
    Stroll(), Trade(), Race(), LeadLikeANeighbour(server.TheWorld(), *server.TheWorld().players.At("mia"));
  }
  if (auto* calls = body.if_contains("invoke")) Befriend(calls->as_array());
  auto* lists = body.if_contains("r");
  if (!lists || !lists->is_array()) return;
  for (auto& list : lists->get_array())
    for (auto& record : list.at("items").as_array()) {
      if (record.at("type").as_string() != "MP") continue;
      // The end of the walk, so she can wave at whoever is heading towards her before they arrive.
      auto& goal = record.at("data").at("value").as_array().back();
      M::Vec2 at(goal.at(0).to_number<float>(), goal.at(1).to_number<float>());
      const int64_t now = server.TheWorld().clock.Now();
      if (now - waved > betweenWaves && glm::distance(at, server.PlayerOf("mia")->At(now)) < near) Wave(now);
    }
}

void Mia::Befriend(const json::array& calls) {  // whoever asks
  for (auto& call : calls) {
    const json::array& arguments = call.at("args").as_array();
    // Key, record and field must all match; after that an entry without "s" is still passed over.
    if (call.at("key") != "ModelControl.UpdateDictionary" || arguments.at(0) != "FriendsData") continue;
    if (arguments.at(1) != "request") continue;
    for (auto& request : arguments.at(2).as_object())
      if (request.value().as_object().contains("s")) visitor.Ask("Friends.Accept", {request.key()});
  }
}

void Mia::Wave(int64_t now) {
  waved = now;
  // Stops her where the server has her now, not at the goal of her walk.
  visitor.Stop(server.PlayerOf("mia")->At(now));
  visitor.Play("M1");
  SayNearby(server.TheWorld(), *server.PlayerOf("mia"), "MIA_HELLO");
  server.TheWorld().clock.After(wave, [this] { visitor.Play("M_END"); });
}

void Mia::Trade() {
  constexpr int64_t minute = 60'000;
  World& world = server.TheWorld();
  auto* self = world.players.Find("mia");
  if (!self || !(*self)->connection) return;
  world.clock.After(minute, [this] { Trade(); });
  TradeLikeANeighbour(world, **self);
}

void Mia::Race() {  // nobody is alone in a league
  constexpr int64_t soon = 10'000, betweenPoints = 120'000;
  World& world = server.TheWorld();
  auto* self = world.players.Find("mia");
  if (!self || !(*self)->connection) return;
  // Planned before the work, as in Trade, so an exception below doesn't stop the loop.
  world.clock.After(soon, [this] { Race(); });
  const int64_t now = world.clock.Now();
  // Asked again in each round until the league lists her, so a late answer or a refusal needs no
  // handling here.
  for (auto& [path, league] : world.leagues)
    if (!league.end && !league.points.Has("mia")) visitor.Ask("League.Join", {league.key});
  // The quotients differ when the last ten seconds crossed a two-minute mark: 240'003 gives 2 and
  // 1, 250'003 gives 2 twice.
  if (now / betweenPoints != (now - soon) / betweenPoints) CountInLeagues(world, **self, "LOOT", {}, 1);
}

void Mia::Stroll() {
  World& world = server.TheWorld();
  const Player* self = server.PlayerOf("mia");
  if (!self || !self->connection) return;
  const M::Vec2 here = self->At(world.clock.Now());
  M::Vec2 goal(0);
  // Draws once untested, then again while a learner is near, eight times at most; the eighth goal
  // stands either way.
  for (int tries = 0; tries < 8 && (!tries || TeachesNear(*self->place, goal, world.clock.Now())); ++tries)
    goal = {(luck.Share() * 2 - 1) * garden, (luck.Share() * 2 - 1) * garden};
  visitor.Walk(here, {goal});
  // 5 units at speed 2 take 2500 ms; the next walk waits for that, two seconds more and a drawn
  // rest.
  const int64_t way = static_cast<int64_t>(glm::distance(here, goal) / self->Speed() * 1000);
  world.clock.After(way + 2000 + luck.Whole(4000), [this] { Stroll(); });
}

}
