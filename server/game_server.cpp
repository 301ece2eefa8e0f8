/*
 * Takes connections and HTTP requests, carries out what players ask, sends the answers and moves
 * the world on by its clock. A frame goes through OnFrame to LogIn, to the chat or to Ask; Ask and
 * AnswerByHttp both end in Answered, so a request is handled alike on either way. Poll runs the
 * sockets' callbacks and the clock's timers, which share the players, the connections and the
 * answers held back. A fault set for an address is taken when a request comes in, and changes
 * either what is done or how the answer travels.
 */
#include "server/game_server.h"

#include <fmt/format.h>

#include <boost/json.hpp>

#include "engine/base/hold.h"
#include "game/data/sheets/asset_world.h"
#include "lib/core/util/text.h"
#include "server/economy/stalls.h"
#include "server/fights/assist.h"
#include "server/fights/step.h"
#include "server/happened.h"
#include "server/net/token.h"
#include "server/players/farewell.h"
#include "server/players/undo.h"
#include "server/requests/mail.h"
#include "server/requests/people.h"
#include "server/requests/request.h"
#include "server/requests/trade.h"
#include "server/social/rankings.h"

namespace server {

namespace {

enum FrameType { PING = 1, AUTH, REC, COM, PUB_A = 6, PUB_C, DIRECT, TO, QUEUE };

constexpr int64_t logInWithin = 20'000, silenceWithin = 600'000, minute = 60'000;

constexpr int mostStrangers = 1000;  // who haven't logged in: each holds a hundred kilobytes

constexpr size_t longestAddress = 64, longestLine = 200;  // in the log

// A frame that names no type counts as COM. A type that is no number makes to_number throw.
int TypeOf(const json::object& frame) {
  auto* type = frame.if_contains("t");
  return type ? type->to_number<int>() : COM;
}
json::object BodyOf(const json::object& frame) {
  auto* body = frame.if_contains("b");
  return body && body->is_object() ? body->get_object() : json::object();
}

// A map with 3 channels on this server becomes {"0": 0, "1": 0, "2": 0} under its key. A map
// without a count for this server is left out.
json::object EmptyChannels(const World& world) {  // clients recommend none of which they know nothing
  json::object channels;
  for (auto& map : world.sheets.All<MapAssetData>()) {
    const int* count = map->channel.Find(world.serverName);
    for (int i = 0; count && i < *count; ++i) {
      // The first channel of a map finds null here and makes the object; the later ones add to it.
      json::value& people = channels[map->key];
      (people.is_object() ? people.get_object() : people.emplace_object())[std::to_string(i)] = 0;
    }
  }
  return channels;
}

}

// Members are built in the order of the header: options and io must stay before world, acceptor
// and http, which are made from them. Many callbacks keep this, so the server has to stay where it
// was built.
GameServer::GameServer(ServerOptions given)
    : options(std::move(given)),
      world{Clock(options.now),
            Luck(options.seed),
            Sheets(options.data, options.assetKey, Clock(options.now).Now()),
            Cloud(io, options.peers),
            "ASIA1",
            "127-0-0-1",
            {},
            {},
            {}},
      acceptor(ListenHere(io, options.socketPort)),
      http(io, options.httpPort,
           [this](const HttpRequest& request, HttpServer::Answer answer) { OnHttp(request, std::move(answer)); }) {
  world.changed = [this] { unsaved = true; };
  // Publish writes out everybody in world.players, so the saved ones have to be loaded before it.
  // Clients are accepted only after both.
  Load();
  Publish();
  SaveInTime();
  KeepGuilds(world);
  KeepRankings(world);
  KeepLeagues(world);
  AttendAtMidnight(world);
  StockAtMidnight(world);
  AcceptEach(acceptor, [this](tcp::socket socket) { Take(std::move(socket)); });
  EachMinute();
  world.clock.Each(minute, [this] { EachMinute(); });
  world.clock.Each(stepTime, [this] { world.EachStep(); });
}

GameServer::~GameServer() { Stop(); }

void GameServer::EachMinute() {
  toldOfStrangers = 0;
  PublishWhatIsForgotten();
  world.WriteLoad();
  world.ForgetEmptyPlaces();
  ExpireTrades(world);
  ShutOutTheBanned();
  LetNewcomersIn();
}

// A second call does nothing, so the destructor may follow an explicit Stop. The loop goes over a
// copy because OnClosed takes connections out of the list. At the end the cloud gets up to 200
// turns of at most 10 ms, two seconds in all, to finish what is under way.
void GameServer::Stop() {
  if (std::exchange(stopped, true)) return;
  for (auto& connection : List(connections)) connection->Close("the server ends");
  SaveWhatChanged();
  for (int i = 0; i < 200 && !world.cloud.Idle(); ++i) io.run_one_for(std::chrono::milliseconds(10));
}

bool GameServer::Poll() {
  using std::chrono::steady_clock;
  const auto end = steady_clock::now() + std::chrono::milliseconds(10);  // somebody may speak without a pause
  // An io_context that has run out of work counts as stopped and would run nothing more without
  // this.
  io.restart();
  bool did = false;
  while (steady_clock::now() < end && io.poll_one()) did = true;
  // RunDue stands first: the other way round, a busy socket would keep the clock's timers from
  // running.
  return world.clock.RunDue() || did;
}

// Returns after one callback, or when the next timer is due. The timer itself is left to the next
// Poll.
void GameServer::Wait() {
  io.restart();
  io.run_one_for(std::chrono::milliseconds(world.clock.UntilDue()));
}

void GameServer::Advance(int64_t ms) {
  // The clock goes first, so that the PING carries the new time.
  world.clock.Advance(ms);
  for (auto& connection : connections)
    if (connection->loggedIn) connection->Send({{"t", static_cast<int>(PING)}, {"b", {{"t", world.clock.Now()}}}});
}

// ---------------------------------------------------------------- what everybody reads in the cloud

void GameServer::Publish() {
  world.cloud.Put("data", "told/" + world.serverName, true);  // first: whoever is told half of it forgets this, too
  world.cloud.Put("config", world.serverName + "/placeInfo", nullptr);
  world.cloud.Put("config", world.serverName + "/placeChannel", EmptyChannels(world));
  // Everybody known is written, also those who are away; only who is in a place gets a presence.
  for (auto& [id, player] : world.players) {
    player->card.clear();
    player->shown.clear();
    world.WriteUser(*player, player->connection != nullptr);
    world.WriteMino(*player);
    if (player->place) world.ShowPresence(*player, player->place, nullptr);
    world.cloud.Change("data", "account/" + id,
                       {{"server", world.host}, {"create", player->created}, {"auth", player->seen}});
  }
  PublishTrades(world);
  PublishMail(world);
  PublishBoards(world);
  PublishGuilds(world);
  PublishRankings(world);
  PublishLeagues(world);
}

// Publish leaves a mark under "told". If the mark reads as null, the database has lost it and all
// the rest, and Publish writes everything and the mark again.
void GameServer::PublishWhatIsForgotten() {  // the database forgets all with its process
  world.cloud.Read("data", "told/" + world.serverName, [this](const json::value& told) {
    if (!told.is_null()) return;
    M::Log(M::Level::Warning, "The database has started anew: it is told everything again");
    Publish();
  });
}

// ---------------------------------------------------------------- connections

void GameServer::Take(tcp::socket socket) {
  // Not by make_shared: timers still look at its counter for a while, and would keep all that it holds, too.
  std::shared_ptr<Connection> connection(new Connection(std::move(socket), world.clock, *this));
  connection->late = options.late;
  connections.push_back(connection);
  connection->Start();
  // The timer holds only a weak pointer, or it would keep a closed connection alive for twenty
  // seconds. It asks for the user and not for loggedIn: whoever has given a name but isn't in yet
  // may stay.
  std::weak_ptr<Connection> weak = connection;
  world.clock.After(logInWithin, [weak] {
    auto late = weak.lock();
    if (late && late->user.empty()) late->Close("no log-in");
  });
  Watch(connection);
  const auto isStranger = [](auto& other) { return !other->loggedIn; };
  // Exactly 1000 strangers are let be; the 1001st costs the one who has waited longest their
  // connection, since new ones are added at the end. The pointer is copied, so the connection
  // outlives its removal from the list in OnClosed.
  if (std::ranges::count_if(connections, isStranger) <= mostStrangers) return;
  const auto first = *std::ranges::find_if(connections, isStranger);
  first->Close("too many are at the door");
}

// Looks at a connection once a minute and sets itself up anew until it is closed. Two silent looks
// in a row are needed: last heard at 0 and looked at on the full minute, it is marked at 600'000
// and closed at 660'000. A word in between clears the mark.
void GameServer::Watch(const std::shared_ptr<Connection>& connection, bool wasSilent) {
  std::weak_ptr<Connection> weak = connection;
  const int64_t due = world.clock.Now() + minute;
  world.clock.After(minute, [this, weak, wasSilent, due] {
    auto watched = weak.lock();
    if (!watched || !watched->IsOpen()) return;
    const int64_t now = world.clock.Now();
    // A timer that comes a whole minute late means that nothing ran meanwhile, so the client may
    // have spoken unheard. Such a look never counts as silent.
    const bool hasSlept = now - due >= minute;  // this machine, perhaps not for the last time
    const bool isSilent = now - watched->lastHeard >= silenceWithin && !hasSlept;
    if (isSilent && wasSilent) return watched->Close("silent for ten minutes");
    Watch(watched, isSilent);
  });
}

void GameServer::TellOfStranger(const std::string& what) {  // or they fill the disk
  constexpr int most = 100;
  // The hundredth line is still written, with the warning right behind it. The later ones are only
  // counted, until EachMinute starts again at 0.
  if (++toldOfStrangers <= most) M::Log(M::Level::Info, what);
  if (toldOfStrangers == most) M::Log(M::Level::Warning, "Of more strangers in this minute nothing is told");
}

void GameServer::OnClosed(Connection& connection, std::string_view why) {
  if (connection.loggedIn)
    M::Log(M::Level::Info, fmt::format("{} is gone: {}", connection.user, why));
  else
    TellOfStranger(fmt::format("a client is gone: {}", why));
  auto* player = world.players.Find(connection.user);
  // Whoever has logged in again has a newer connection by now; the end of the old one mustn't take
  // them out of the world.
  if (player && (*player)->connection.get() == &connection) {
    if ((*player)->deleted) {
      // Three ways to go: a deleted player leaves for good, one for whom BeginAssist says yes
      // stays in the world without a connection, and the others leave.
      LeaveForGood(world, **player);
    } else if (!BeginAssist(world, **player)) {
      world.Leave(**player);
    }
    LetNextIn();
  }
  // Comes last: the list may hold the last pointer to the connection, and the reference can't be
  // used after that.
  std::erase_if(connections, [&](auto& other) { return other.get() == &connection; });
}

void GameServer::OnFrame(Connection& connection, const json::object& frame) {
  Record(connection, true, frame);
  const int type = TypeOf(frame);
  if (type == PING) return connection.Send({{"t", static_cast<int>(PING)}, {"b", {{"t", world.clock.Now()}}}});
  if (type == AUTH) return LogIn(connection, BodyOf(frame));
  // Of the numbers from 1 to 10 only 5 has no meaning and is refused here, like everything outside
  // them.
  if (type != REC && type != COM && (type < PUB_A || type > QUEUE))
    throw M::Error("a frame of type " + std::to_string(type));
  // Those who wait to be let in have not logged in, yet may ask for their place in the queue.
  if (!connection.loggedIn && type != QUEUE) throw M::Error("a frame before the log-in");
  if (type == PUB_A || type == PUB_C || type == TO) return chat.Hear(*world.players.At(connection.user), type, frame);
  Ask(connection, type, frame);
}

// ---------------------------------------------------------------- requests and messages

void GameServer::Ask(Connection& connection, int type, const json::object& frame) {
  const json::object body = BodyOf(frame);
  const std::string address = TextIn(body, "t");
  // "r" names the address that the answer goes to. If it is there but empty or no string, the
  // answer goes to the address of the request; if it is missing, nobody waits for an answer.
  auto* asked = frame.if_contains("r");
  const std::string reply =
      asked && asked->is_string() && !asked->get_string().empty() ? std::string(asked->get_string()) : address;
  if (IsAddress(address)) ++counts[address];
  Fault fault = TakeFault(address);
  json::object result;
  Answer answer;
  if (type == QUEUE) {
    if (address != "Queue.Pos") throw M::Error("an unknown queue request");
    ForgetWhoLeftTheQueue();
    // Who came as number 8 and now stands third, at i = 2, has seen 8 - 3 = 5 go. Those who left
    // are taken out first, or they would still count as standing before them.
    int gone = 0;  // of those before them
    for (size_t i = 0; i < waiting.size(); ++i)
      if (waiting[i].connection.lock().get() == &connection) gone = waiting[i].place - static_cast<int>(i + 1);
    result = {{"code", "OK"}, {"data", gone}};
  } else {
    auto* list = body.if_contains("a");
    result = Answered(*world.players.At(connection.user), address,
                      list && list->is_array() ? list->get_array() : json::array(), fault, answer);
  }
  if (asked)
    SendAnswer(connection, address, {{"t", static_cast<int>(COM)}, {"a", reply}, {"b", std::move(result)}}, fault);
  else if (!answer.IsEmpty())
    SendAnswer(connection, address, answer.Push(), fault);  // nobody waits for it: it comes like any news
  // What is meant to come behind the answer gets a frame of its own, sent after it and under the
  // same fault.
  if (!answer.behind.empty()) {
    Answer next;
    next.records = std::move(answer.behind);
    SendAnswer(connection, address, next.Push(), fault);
  }
  // Looked up only now, because the request may have deleted the player. The answer is on its way
  // before the connection closes, and OnClosed then sees to the leaving.
  auto* player = world.players.Find(connection.user);
  if (player && (*player)->deleted) connection.Close("the player's account is deleted");
}

// Carries out one request entirely or not at all. A refusal or any other exception ends in a code
// other than OK; then the undo takes back what was done to the player, and the collected answer is
// emptied, so that no news of it gets out.
json::object GameServer::Answered(Player& player, std::string_view address, const json::array& arguments,
                                  const Fault& fault, Answer& answer) {
  Undo undo(player);
  std::string code = "OK";
  json::object body;
  try {
    if (fault.kind == Fault::refuses) throw Refusal{fault.code, fault.level};
    if (!player.place) throw Refusal{"NOT_FOUND_DATA"};
    Request request{world, player, arguments, answer, {world, player, answer}};
    Handle(request, address);
    // Inside the try, so that a failure while settling is taken back like one of the request
    // itself.
    if (undo.HasChanged()) world.Settle(player);
    body = answer.Body();
  } catch (const Refusal& refusal) {
    code = refusal.code;
    body = RefusalBody(refusal);
  } catch (const std::exception& error) {
    M::Log(M::Level::Error, fmt::format("{} {}: {}", player.id, address, error.what()));
    code = "SERVER_ERROR";
    body = RefusalBody({code});
  }
  if (code != "OK") {
    undo.TakeBack();
    answer = {};
  }
  // Requests to Mino that succeed are left out of the log; those that fail are written like the
  // others.
  if (!address.starts_with("Mino.") || code != "OK") {
    // An address that isn't a proper one is cut to 64 letters and written as a JSON string, so odd
    // letters in it can't break up the line.
    std::string said = IsAddress(address) ? std::string(address) : json::serialize(address.substr(0, longestAddress));
    for (size_t i = 0; i < arguments.size() && said.size() < longestLine; ++i)
      said += " " + json::serialize(arguments[i]);
    // The arguments of this one are kept out of the log.
    if (address == "Game.SetFCM") said = "Game.SetFCM …";
    M::Log(M::Level::Info, fmt::format("{} {}  {}, {} calls, {} records", player.id,
                                       M::MUtilString::OneLine(said.substr(0, longestLine)), code, answer.calls.size(),
                                       answer.records.size()));
  }
  LogGone(player, answer);
  return body;
}

// The request has been carried out by now, so a fault here changes only the way of the answer:
// silent drops it, holds keeps it until Release, delays sends it later. The frame is recorded when
// it is really sent, and not at all if the connection has gone by then.
void GameServer::SendAnswer(Connection& connection, const std::string& address, json::object frame,
                            const Fault& fault) {
  std::weak_ptr<Connection> weak = connection.weak_from_this();
  auto send = [this, weak, frame = std::move(frame)] {
    if (auto asking = weak.lock()) {
      Record(*asking, false, frame);
      asking->Send(frame);
    }
  };
  if (fault.kind == Fault::silent) return;
  if (fault.kind == Fault::holds) return held[address].push_back(send);
  if (fault.kind == Fault::delays) return world.clock.After(fault.wait, send);
  send();
}

// ---------------------------------------------------------------- HTTP

void GameServer::OnHttp(const HttpRequest& request, HttpServer::Answer answer) {
  // Without a question mark find gives npos, and the whole path is taken. Faults and counts
  // therefore don't depend on what follows the question mark.
  const std::string path = request.path.substr(0, request.path.find('?'));
  const std::string address = request.method + " " + path;
  Fault fault = TakeFault(address);
  auto reply = [&]() -> HttpReply {
    // Comes before everything else, so that a request that is made to fail has no effect.
    if (fault.kind == Fault::fails) return {fault.number, {}};
    if (path == "/Game/GetTimestamp" && request.method == "POST")
      return {200, json::serialize(json::object{{"code", "OK"}, {"data", {{"timestamp", world.clock.Now()}}}})};
    if (path.starts_with("/static/") && request.method == "GET") {
      auto* file = world.sheets.File(path.substr(8));
      return file ? HttpReply{200, *file, "application/octet-stream"} : HttpReply{404, {}};
    }
    const bool isLogIn = path == "/User/LogInWithFirebase" || path == "/User/RegistFirebaseUser";
    // Any path is taken as a player's request once it brings a session, so /dev/ is reached only
    // without that header. What goes wrong in here is answered with 400 and doesn't leave the
    // server's loop.
    if (isLogIn || request.headers.Has("session")) try {
        return isLogIn ? LogInByHttp(request.body) : AnswerByHttp(request, fault);
      } catch (const std::exception& error) { return {400, error.what(), "text/plain"}; }
    if (path.starts_with("/dev/") && request.method == "POST") return Develop(path.substr(5), request);
    return {404, {}};
  }();
  if (reply.status == 200) ++counts[address];  // else whoever asks for nonsense fills the memory
  reply.half = fault.kind == Fault::breaks;
  if (fault.kind == Fault::silent) return;
  auto send = [answer = std::move(answer), reply = std::move(reply)]() mutable { answer(std::move(reply)); };
  if (fault.kind == Fault::holds) return held[address].push_back(send);
  if (fault.kind == Fault::delays) return world.clock.After(fault.wait, send);
  if (options.late)
    world.clock.After(options.late, send);
  else
    send();
}

// Players of a load test have no device and no account: the owner's word lets them in.
HttpReply GameServer::LogInByHttp(const std::string& body) {
  const json::array arguments = json::parse(body).at("args").as_array();
  const std::string id(arguments.at(0).as_string());
  // A player known from elsewhere can't be entered this way; one who already has a session of this
  // kind may log in again and gets a new one, which replaces the old.
  const bool isKnown = world.players.Has(id) && !httpSessions.Has(id);
  if (!Opens(arguments.at(1).as_string(), options.peers.owner) || !IsKey(id) || isKnown)
    return {200, json::serialize(RefusalBody({"AUTH_FAILED", "INFO"}))};
  Player& player = FindOrMake(id);
  if (!player.place) world.Enter(player, world.Island(id), {});
  const std::string session = httpSessions[id] = RandomKey();
  const json::object ext{{"session", session}, {"sessionExpire", world.clock.Now() + 3'600'000}, {"token", ""}};
  return {200, json::serialize(json::object{{"code", "OK"}, {"ext", ext}})};
}

HttpReply GameServer::AnswerByHttp(const HttpRequest& request, Fault& fault) {
  // "/Place/Move" becomes "Place.Move", the form in which socket requests come, so both share the
  // handlers.
  std::string address = request.path.substr(1);
  std::replace(address.begin(), address.end(), '/', '.');
  if (!IsAddress(address)) return {404, {}};
  auto* id = request.headers.Find("id");
  Connection* connection = id ? Of(*id) : nullptr;
  // Whoever is connected by socket must show that connection's session; only without one does the
  // session of LogInByHttp count. The header itself is there, as OnHttp has looked for it.
  auto* session = connection ? &connection->session : id ? httpSessions.Find(*id) : nullptr;
  if (!session || session->empty() || *session != request.headers.At("session"))
    return {200, json::serialize(RefusalBody({"AUTH_FAILED", "INFO"}))};
  if (connection) connection->Count();
  const json::array arguments = M::ReadJson(request.body, 32).at("args").as_array();
  Answer answer;
  Player& player = *world.players.At(*id);
  const HttpReply reply{200, json::serialize(Answered(player, address, arguments, fault, answer))};
  // The reply is finished text by now and needs the player no longer. With a connection, closing
  // it leads to LeaveForGood through OnClosed; without one nobody else would do it, so it happens
  // here.
  if (player.deleted && player.connection)
    player.connection->Close("the player's account is deleted");
  else if (player.deleted) {
    LeaveForGood(world, player);
    httpSessions.Remove(*id);
  }
  return reply;
}

// The controls of tests, for the owner with a terminal: curl -H @.run/owner -d '{"user":"u1"}' 127.0.0.1:7002/dev/close
HttpReply GameServer::Develop(std::string_view operation, const HttpRequest& request) {
  constexpr std::string_view as = "Bearer ";
  const std::string* said = request.headers.Find("authorization");
  if (!said || !said->starts_with(as) || !Opens(said->substr(as.size()), options.peers.owner))
    return {403, "This takes the owner's word\n", "text/plain"};
  try {
    const std::string& body = request.body;
    json::object values = body.empty() ? json::object() : json::parse(body).as_object();
    // Null if the user is unknown or not connected. close and send then fall through to the list
    // of operations at the end.
    Connection* connection = Of(TextIn(values, "user"));
    if (operation == "advance") {
      Advance(values.at("ms").to_number<int64_t>());
      return HttpReply{};
    }
    if (operation == "close" && connection) {
      connection->Close("a developer closed it");
      return HttpReply{};
    }
    if (operation == "send" && connection) {
      connection->Send(values.at("frame").as_object());
      return HttpReply{};
    }
    if (operation == "refuse") {
      Next(TextIn(values, "address")).Refuse(TextIn(values, "code"));
      return HttpReply{};
    }
    return {404, "advance {ms}, close {user}, send {user, frame}, refuse {address, code}\n", "text/plain"};
  } catch (const std::exception& error) { return {400, std::string(error.what()) + "\n", "text/plain"}; }
}

// ---------------------------------------------------------------- controls

Fault GameServer::TakeFault(const std::string& address) {
  // Each call uses up one of the fault's times: with Times(2) the first leaves 1 and the second
  // removes it. It is copied before that, as next points into the dictionary.
  Fault* next = faults.Find(address);
  if (!next) return {};
  Fault fault = *next;
  if (--next->times <= 0) faults.Remove(address);
  return fault;
}

void GameServer::Release(const std::string& address) {
  auto* waitingAnswers = held.Find(address);
  if (!waitingAnswers) return;
  // The list is taken out before anything is sent, so that answers held from then on begin a new
  // one.
  auto answers = std::move(*waitingAnswers);
  held.Remove(address);
  for (auto& send : answers) send();
}

Connection* GameServer::Of(const std::string& user) {
  auto* player = world.players.Find(user);
  return player ? (*player)->connection.get() : nullptr;
}
const Player* GameServer::PlayerOf(const std::string& user) const {
  auto* player = world.players.Find(user);
  return player ? player->get() : nullptr;
}
// Kept only on demand, since the frames pile up until ForgetFrames.
void GameServer::Record(const Connection& connection, bool fromClient, const json::object& frame) {
  if (options.recordFrames) frames[connection.user].push_back({world.clock.Now(), fromClient, frame});
}

}
