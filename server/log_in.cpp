// How the game server lets players in: whose account it is, the queue before a full world, what they see first.
#include <fmt/format.h>

#include <boost/json.hpp>

#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "lib/core/time_control.h"
#include "lib/net/event_bus.h"
#include "server/fights/assist.h"
#include "server/fights/death.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/game_server.h"
#include "server/happened.h"
#include "server/net/token.h"
#include "server/players/looks.h"
#include "server/requests/mail.h"
#include "server/requests/people.h"
#include "server/requests/wishes.h"

namespace server {

namespace {

constexpr int64_t arrivesWithin = 5000;  // whoever has logged in, on their screen

// The events that run now, with what the player has done in them: others come and go while they are away.
json::object RunningEvents(const World& world, const json::object& known) {
  constexpr std::string_view event = "event/";
  json::object running;
  for (auto& row : world.sheets.All<MissionAssetData>()) {
    if (!row->alarmPath.starts_with(event) || !row->end || !row->IsOpen(world.clock.Now())) continue;
    // What follows the prefix is the event's id, so "event/x" is kept under "x". FirstPush
    // replaces the saved events with this result, which is how those that have ended drop out.
    const std::string id = row->alarmPath.substr(event.size());
    const json::value* before = known.if_contains(id);
    running[id] = {{"end", M::TimeControl::ToTimestamp(*row->end)},
                   {"mission", before ? before->at("mission") : json::object()}};
  }
  return running;
}

// Acceptance, refusal and a place in the queue all travel in this same wrapping.
json::object AuthResult(json::object body) {
  return {{"t", static_cast<int>(M::BridgeEventType::COM)}, {"a", "authResult"}, {"b", std::move(body)}};
}
void TellGuildNews(Player& player) {
  if (player.guildNews.empty()) return;
  Answer push;
  // The exchange empties the news as it is sent, so it is told once.
  push.Record({{"type", std::exchange(player.guildNews, "")}});
  player.Push(push);
}

// Foes that set out while a client still loaded: nobody stood there yet who could hear it.
void TellWhereFoesAre(const World& world, Player& player) {
  Answer push;
  for (auto& monster : player.place->monsters) {
    if (monster->isGone || monster->IsDead()) continue;
    // The position in the foe's character record is compared with where it is now. One that still
    // stands there needs no word; of the others, an empty path means it has stopped, and any other
    // path that it is walking.
    const json::value& told = monster->Character().at("pos");
    const M::Vec2 before(told.at("x").to_number<float>(), told.at("y").to_number<float>());
    if (monster->At(world.clock.Now()) == before) continue;
    push.Record(monster->path.empty() ? monster->StopRecord() : monster->WalkRecord());
  }
  if (!push.IsEmpty()) player.Push(push);
}

void EndGame(Connection& connection, std::string_view notice, std::string_view why) {
  Answer last;
  last.Call("MUIManager.AddUIWithoutPool", {notice});
  // The notice has to be sent before the connection is closed, or the player wouldn't learn why.
  connection.Send(last.Push());
  connection.Close(why);
}

}

void GameServer::LogIn(Connection& connection, const json::object& body) {
  if (!connection.user.empty()) throw M::Error("a second log-in");
  const std::string id = TextIn(body, "id");
  if (!IsKey(id) || TextIn(body, "fcm").size() > Player::longestToken)  // nothing else of theirs stands in the log
    throw M::Error("a log-in that no client sends");
  // Set before the account is known, so that a second log-in on this connection throws even while
  // the first is being looked up. CheckAccount clears it on a refusal, which lets the client try
  // again.
  connection.user = id;
  const std::string token = TextIn(body, "token");
  // A token that fails this check never reaches the sign-in service: the missing account makes
  // WhyNotIn answer AUTH_FAILED.
  if (!TokenHolds(token, options.peers.project, world.serverName)) return CheckAccount(connection, body, nullptr);
  // The connection may be gone by the time the answer comes, so the callback holds it weakly and
  // keeps its own copy of the body.
  std::weak_ptr<Connection> weak = connection.weak_from_this();
  connection.lookUp = world.cloud.WhoseToken(token, [this, weak, body](const json::object* account) {
    auto asking = weak.lock();
    if (!asking || !asking->IsOpen()) return;
    asking->lookUp.reset();
    CheckAccount(*asking, body, account);
    auto* player = world.players.Find(asking->user);
    const std::string pushToken = TextIn(body, "fcm");
    // Kept only once CheckAccount has let them in. Who is refused or sent to the queue isn't
    // logged in at this point, so their push token isn't taken.
    if (asking->loggedIn && player && !pushToken.empty()) (*player)->pushToken = pushToken;
  });
}

bool GameServer::KnowsTheWorld(const json::object& body) const {  // as it is now: it may have changed since the title
  constexpr int withoutSheets = 1;
  const json::value* version = body.if_contains("ver");
  // A client without sheets has nothing that could be out of date, so it passes whatever the
  // version. One that sends no version at all doesn't.
  return version && (*version == withoutSheets || *version == world.sheets.Version());
}

std::optional<Refusal> GameServer::WhyNotIn(const json::object& body, const json::object* account) const {
  const std::string id = TextIn(body, "id");
  // This comes first, so the other reasons are told only to somebody whose account matches the id
  // they ask for.
  if (!account || TextIn(*account, "localId") != id) return Refusal{"AUTH_FAILED", "ERROR"};
  if (!KnowsTheWorld(body)) return Refusal{"DATA_RENEWED", "ERROR"};
  if (unreadable.Has(id)) return Refusal{"SAVE_DAMAGED", "ERROR"};
  return {};
}

// Ends in one of three ways: a refusal, a place in the queue, or Admit. A fault of the silent kind
// ends it with no answer at all. WhyNotIn is asked before the fault is applied, so a real refusal
// goes before one that the fault brings.
void GameServer::CheckAccount(Connection& connection, const json::object& body, const json::object* account) {
  const std::string id = TextIn(body, "id");
  const Fault fault = TakeFault("auth");
  std::optional<Refusal> refusal = WhyNotIn(body, account);
  if (!refusal && fault.kind == Fault::refuses) refusal = Refusal{fault.code, fault.level};
  if (refusal) {
    TellOfStranger(id + " auth  " + refusal->code);
    SendAnswer(connection, "auth", AuthResult(RefusalBody(*refusal)), {});
    connection.user.clear();
    return;
  }
  if (fault.kind == Fault::silent) return;
  if (fault.kind == Fault::queues || IsFull() || !MayBegin(id)) {
    ForgetWhoLeftTheQueue();
    // Counted after those who left are dropped, so three who still wait give the next one place 4.
    const int place = static_cast<int>(waiting.size()) + 1;
    waiting.push_back({connection.weak_from_this(), *account, place});
    return Queue(connection, place);
  }
  Admit(connection, *account, true);
}

void GameServer::ShutOutIfBanned(const std::string& id) {  // the title says why, but a changed client may not ask it
  world.cloud.Read("data", "account/" + id + "/ban", [this, id](const json::value& until) {
    // Looked up anew when the answer arrives, since the player may have left or come back on
    // another connection. The ban is the time at which it ends; the 0 that Admit writes for a new
    // account is long past.
    Connection* connection = Of(id);
    if (connection && until.is_number() && until.to_number<int64_t>() > world.clock.Now())
      EndGame(*connection, "LockedOut", "they are banned");
  });
}
void GameServer::ShutOutTheBanned() {  // one question, however many play: whatever is written waits behind it
  const auto shutOut = [this](const json::value& banned) {
    if (!banned.is_object()) return;
    for (auto& account : banned.get_object())
      if (const std::string id(account.key()); Of(id)) ShutOutIfBanned(id);
  };
  // Ordered by "ban" and starting at the present, this brings just the accounts whose ban hasn't
  // run out. Each of them that is playing is then asked about singly by ShutOutIfBanned.
  world.cloud.Read("data", "account", shutOut, "&orderBy=%22ban%22&startAt=" + std::to_string(world.clock.Now()));
}

void GameServer::Queue(Connection& connection, int people) {
  json::object body = RefusalBody({"PLAYER_QUEUE", "INFO"});
  body["ext"] = {{"queue", people}};
  connection.Send(AuthResult(std::move(body)));
}

bool GameServer::IsFull() const {
  int online = 0;
  // Players stay in the world without a connection, so the size of the map wouldn't tell how many
  // are online.
  for (auto& [name, player] : world.players) online += player->connection != nullptr;
  return online >= options.capacity;
}

void GameServer::ForgetWhoLeftTheQueue() {
  // LetNextIn uses the locked connections without a check of its own, so this has to run before it
  // looks through the queue.
  std::erase_if(waiting, [](auto& entry) {
    const auto connection = entry.connection.lock();
    return !connection || !connection->IsOpen();
  });
}

void GameServer::LetNextIn() {
  if (stopped) return;
  ForgetWhoLeftTheQueue();
  // The first who may begin is let in, not simply the first: those before them keep their places
  // in the queue.
  const auto next = std::ranges::find_if(waiting, [&](auto& entry) { return MayBegin(entry.connection.lock()->user); });
  if (next == waiting.end()) return;
  // Copied, because erasing the entry ends the life of what the iterator points to.
  const Waiting let = *next;
  waiting.erase(next);
  Admit(*let.connection.lock(), let.account, false);
}

void GameServer::LetNewcomersIn() {  // one more a minute
  // Admit adds one for each new player, and this takes one away per call without going below 0:
  // after three newcomers it needs three calls to be back at 0.
  newcomers = std::max(newcomers - 1, 0);
  if (!IsFull()) LetNextIn();
}

Player& GameServer::FindOrMake(const std::string& id) {
  if (auto* known = world.players.Find(id)) return **known;
  std::string name(guestName);
  do {
    // Cuts off the letters of the try before, so that a name already taken gets four new ones and
    // doesn't grow by four.
    name.resize(guestName.size());
    for (int i = 0; i < 4; ++i) name += static_cast<char>('A' + world.luck.Whole(26));
  } while (world.Named(name));
  auto made = std::make_unique<Player>(Player::New(id, newPlayer, name, world.clock.Now()));
  made->Set(&MinoData::customData, DrawLook(world.luck, world.sheets));
  if (options.tutorial) {
    OpenStep(world.sheets, *made, 0);
    made->Set(&MinoData::map, World::home);
  }
  Compose(*made, world.sheets, world.clock.Now());
  auto& player = world.players[id] = std::move(made);
  WelcomeHome(world, *player);
  return *player;
}

// The one way in, both straight from the log-in and out of the queue. The player is made or found,
// cut loose from an older connection and bound to this one; then the client gets the log-in
// record, followed by the whole first state. What needs a loaded screen waits for the timer.
void GameServer::Admit(Connection& connection, const json::object& account, bool asked) {
  const std::string id = connection.user;
  // Must be asked before FindOrMake, which adds the id to the world.
  const bool isNew = !world.players.Has(id);
  newcomers += isNew;
  Player& player = FindOrMake(id);
  EndAssist(world, player);
  player.assist.isWanted = false;
  Rise(player, world.sheets, world.clock.Now());  // levels may be cheaper than they were
  if (isNew) world.cloud.SetServer(id, world.serverName);
  // The older connection is known only through the player, and the next line overwrites it, so it
  // is ended first.
  if (auto old = player.connection) EndGame(*old, "PlaysElsewhere", "the player came back elsewhere");
  player.connection = connection.shared_from_this();
  player.TakeAccount(account);
  // Keeps the time they were last seen for TellOfWords, while the player's own record moves on to
  // now.
  const int64_t left = std::exchange(player.seen, world.clock.Now());
  connection.loggedIn = true;
  connection.session = RandomKey();
  // Only the named fields are changed. For a known player that is "auth" alone, so a ban already
  // written stays in place.
  world.cloud.Change("data", "account/" + id,
                     isNew ? json::object{{"server", world.host},
                                          {"ban", 0},
                                          {"state", ""},
                                          {"create", player.created},
                                          {"auth", player.seen}}
                           : json::object{{"auth", player.seen}});
  world.WriteUser(player, true);

  Answer login;
  login.Record({{"type", "LOGIN"}, {"data", {{"session", connection.session}}}});
  // Whoever has just asked is waiting for an authResult. Those from the queue had theirs with
  // their place in it, so they get the record as a push.
  connection.Send(asked ? AuthResult(login.Body()) : login.Push());
  connection.Send(FirstPush(player));
  TellAssist(player);
  world.clock.After(arrivesWithin, [this, id, left, session = connection.session] {
    auto* there = world.players.Find(id);
    // Each log-in draws its own session key. If they left and came back within the delay, the keys
    // differ and this timer does nothing; the newer log-in has set one of its own.
    if (!there || !(*there)->connection || (*there)->connection->session != session) return;  // they came back since
    TellWhereFoesAre(world, **there);
    TellGuildNews(**there);
    TellOfWords(**there, left);
  });
  ShutOutIfBanned(id);
  world.WriteLoad();
  M::Log(M::Level::Info, fmt::format("{} logged in as {}, in {}", id, player.name, player.place->id));
}

namespace {

void ComeBack(World& world, Player& player) {  // to where they were, if that is still there
  const std::string map = player.Get(&MinoData::map), place = player.Get(&MinoData::placeID);
  const M::Vec2 at = player.At(world.clock.Now());
  const auto room = [&](const Place& there) { return there.FreeStart(player, player.Side(), world.clock.Now()); };
  try {
    auto row = world.sheets.Find<MapAssetData>(map);
    bool island = row && row->type == PLACE_TYPE::ISLAND;
    const bool isGuilds = row && row->type == PLACE_TYPE::GUILD;
    Place& there = island ? world.Island(place) : isGuilds ? world.GuildPlace(map, player) : world.Find(map, player);
    // Someone exactly on the starting point is given a free spot near it by room; anyone else
    // returns to where they stood.
    world.Enter(player, there, at == there.Start() ? room(there) : at);  // many begin together
  } catch (const Refusal&) {                                             // the place is gone or full
    Place& village = world.Home(player);
    world.Enter(player, village, room(village));
  }
}

}

// Brings the player's state up to date and only then sends it. Each step that alters LoadData,
// ShopData or MinoData has to stand before the push is filled, or the client starts with old
// values. ComeBack comes early because the place it enters is what the push describes.
json::object GameServer::FirstPush(Player& player) {
  if (player.IsDead()) {  // who came home dead stands in the village
    player.Set(&MinoData::map, "");
    Wake(player, world);
  }
  ComeBack(world, player);
  player.Model("ExplorationData").clear();  // a run doesn't wait for who has gone
  Compose(player, world.sheets, world.clock.Now());
  // A new chapter opens before CountWhatIsDone runs, so what the player did earlier counts for its
  // quests straight away.
  OpenNextStep(world.sheets, player);  // the story has grown since
  CountWhatIsDone(world.sheets, player);
  json::value& events = player.Model("LoadData").at("period");
  events = RunningEvents(world, events.as_object());
  // Attend needs somewhere to write its calls for the client. This answer is never sent, because
  // the models pushed below already hold the result.
  Answer unheard;  // the whole state follows
  Changes today(world, player, unheard);
  Attend(world, today);
  FillWishes(world, player);
  ThrowAwayExpired(world, player);
  Answer push;
  for (const char* model : {"LoadData", "ShopData"})
    push.Call("ModelControl.UpdateModel", {model, player.state.at(model)});
  TellFriends(player, push);
  push.Call("ModelControl.UpdateModel", {"PlaceData", player.place->Data()});
  // Goes after the PlaceData, so that the client has the place's contents when it is told to go
  // there.
  push.Call("PlaceControl.GoToPlace", {player.place->map->key, player.place->id, player.place->id});
  push.Call("ModelControl.UpdateModel", {"MinoData", player.Mino()});
  return push.Push();
}

}
