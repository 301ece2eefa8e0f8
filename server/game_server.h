// The game server: it owns the world, clients ask. Runs as a program of its own, or inside a test that holds its
// clock, its luck and its faults.
#pragma once
#include <boost/asio/io_context.hpp>
#include <future>

#include "server/net/connection.h"
#include "server/net/http_server.h"
#include "server/social/chat.h"
#include "server/world.h"

namespace server {

struct ServerOptions {
  int64_t now = 0;                         // ms since 1970; 0: follows the device
  uint64_t seed = 0;                       // 0: another one each time
  int socketPort = 7001, httpPort = 7002;  // 0: a free one
  int capacity = 1000;
  int newcomers = 50;  // at once, then one more a minute: whoever makes up guests without end fills no disk
  std::string data = "server/data", saves;  // saves: the file of players; none: nothing is kept
  std::string assetKey = "dev-asset-key";
  Cloud::Peers peers;
  int64_t late = 0;  // ms that each answer is on the way, for tests
  bool recordFrames = false;
  bool tutorial = false;  // new players begin with it, in the village
};

struct Fault {     // what happens to the next answers of one address, instead of the usual
  Fault& Hold() {  // until Release
    kind = holds;
    return *this;
  }
  Fault& Delay(int64_t ms) {
    kind = delays;
    wait = ms;
    return *this;
  }
  Fault& Silent() {
    kind = silent;
    return *this;
  }
  Fault& Refuse(std::string with, std::string how = "WARNING") {
    kind = refuses;
    code = with;
    level = how;
    return *this;
  }
  Fault& Queue() {  // of a log-in
    kind = queues;
    return *this;
  }
  Fault& Status(int status) {  // of HTTP
    kind = fails;
    number = status;
    return *this;
  }
  Fault& Half() {  // of HTTP
    kind = breaks;
    return *this;
  }
  Fault& Times(int count) {
    times = count;
    return *this;
  }

  enum Kind : uint8_t { none, holds, delays, silent, refuses, queues, fails, breaks } kind = none;
  int times = 1, number = 0;
  int64_t wait = 0;
  std::string code, level;
};

class GameServer : Connection::Listener {
 public:
  explicit GameServer(ServerOptions);
  ~GameServer();
  bool Poll();  // accepts, reads, answers, moves the world on; true when it did something
  void Wait();  // until somebody speaks or the world moves on
  void Stop();  // tells the clients and saves
  int SocketPort() const { return acceptor.local_endpoint().port(); }
  int HttpPort() const { return http.Port(); }

  // The controls of tests.
  struct Frame {
    int64_t time;
    bool fromClient;
    json::object json;
  };
  void Advance(int64_t ms);                                                 // every client is told the new time
  Fault& Next(const std::string& address) { return faults[address] = {}; }  // "auth", "Place.Move", "GET /static/…"
  void Release(const std::string& address);
  void Hits(const std::string& striker, const List<std::string>& next) { world.luck.NextHits(striker, next); }
  Connection* Of(const std::string& user);
  const List<Frame>& Frames(const std::string& user) { return frames[user]; }
  void ForgetFrames() { frames.clear(); }
  int Count(const std::string& address) { return counts[address]; }
  const Player* PlayerOf(const std::string& user) const;
  World& TheWorld() { return world; }
  const json::object& NewPlayer() const { return newPlayer; }  // what each begins with
  const std::string& Data() const { return options.data; }
  boost::asio::io_context& Loop() { return io; }

 private:
  void Take(tcp::socket), EachMinute();
  void OnFrame(Connection&, const json::object&) override;
  void OnClosed(Connection&, std::string_view why) override;
  void TellOfStranger(const std::string& what);
  void Watch(const std::shared_ptr<Connection>&, bool wasSilent = false);

  void LogIn(Connection&, const json::object& body);
  void CheckAccount(Connection&, const json::object& body, const json::object* account);
  bool KnowsTheWorld(const json::object& body) const;
  std::optional<Refusal> WhyNotIn(const json::object& body, const json::object* account) const;  // none: they may
  void LetNewcomersIn();
  bool IsFull() const;
  bool MayBegin(const std::string& id) const { return newcomers < options.newcomers || world.players.Has(id); }
  void Queue(Connection&, int people), LetNextIn(), Admit(Connection&, const json::object& account, bool asked);
  void ShutOutIfBanned(const std::string& id), ShutOutTheBanned();
  Player& FindOrMake(const std::string& id);
  json::object FirstPush(Player&);

  void Ask(Connection&, int type, const json::object& frame);
  json::object Answered(Player&, std::string_view address, const json::array& arguments, const Fault&, Answer&);
  void SendAnswer(Connection&, const std::string& address, json::object frame, const Fault& fault);
  void OnHttp(const HttpRequest&, HttpServer::Answer);
  HttpReply Develop(std::string_view operation, const HttpRequest&);
  HttpReply LogInByHttp(const std::string& body), AnswerByHttp(const HttpRequest&, Fault&);

  Fault TakeFault(const std::string& address);
  void Record(const Connection&, bool fromClient, const json::object&);
  void Publish(), PublishWhatIsForgotten();

  void Load(), LoadPlayer(const std::string& id, json::object& saved), NamePlayers();
  List<std::string> AllPlayers();
  void SaveWhatChanged(), SaveInTime();

  ServerOptions options;
  boost::asio::io_context io;
  World world;
  Chat chat{world};
  tcp::acceptor acceptor;
  HttpServer http;
  List<std::shared_ptr<Connection>> connections;
  struct Waiting {
    std::weak_ptr<Connection> connection;
    json::object account;
    int place;  // when they came
  };
  List<Waiting> waiting;
  void ForgetWhoLeftTheQueue();
  int newcomers = 0;                            // lately
  int toldOfStrangers = 0;                      // lines of the log, this minute
  Dict<std::string, std::string> httpSessions;  // of simulated players
  Dict<std::string, Fault> faults;
  Dict<std::string, List<std::function<void()>>> held;
  Dict<std::string, List<Frame>> frames;
  Dict<std::string, int> counts;
  json::object newPlayer;
  Dict<std::string, json::value> unreadable;  // players as the save has them: somebody may mend them
  std::future<void> saving;                   // the disk's part of it
  bool unsaved = false, stopped = false;
};

}
