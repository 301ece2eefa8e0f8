// The game server for tests: its clock stands, its luck is known, its players are scripts.
#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <boost/json.hpp>

#include "server/game_server.h"
#include "server/village/visitor.h"
#include "tests/local_cloud.h"

namespace server {

inline constexpr int64_t newYear2026 = 1767225600000;

inline std::string Encode(std::string_view text) {  // base64url
  static constexpr char letters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
  std::string out;
  uint32_t bits = 0;
  int count = 0;
  for (unsigned char c : text)
    for (bits = bits << 8 | c, count += 8; count >= 6;) out += letters[bits >> (count -= 6) & 63];
  if (count) out += letters[bits << (6 - count) & 63];
  return out;
}

inline std::string Token(std::string_view user, std::string_view claims = R"("exp":4102444800)") {
  return "e30." + Encode(R"({"aud":"demo-mino","user_id":")" + std::string(user) + "\"," + std::string(claims) + "}") +
         ".";
}

// A busy machine keeps what was sent within it for a while: once a letter to oneself has come, so has all before it.
class Letterbox {
 public:
  Letterbox() {
    sockaddr_in here{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof here;
    auto* address = reinterpret_cast<sockaddr*>(&here);
    if (bind(handle, address, size) || getsockname(handle, address, &size) || connect(handle, address, size))
      throw std::runtime_error("no letterbox");
    const timeval most{.tv_sec = 1};  // letters may be lost
    setsockopt(handle, SOL_SOCKET, SO_RCVTIMEO, &most, sizeof most);
  }
  Letterbox(const Letterbox&) = delete;
  ~Letterbox() { close(handle); }
  void AwaitLetter() const {
    char letter = 0;
    if (send(handle, &letter, 1, 0) == 1) recv(handle, &letter, 1, 0);
  }

 private:
  const int handle = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
};

// The game server with a sign-in service that believes whom a token names.
struct Servers {
  boost::asio::io_context io;
  const Letterbox letterbox;
  json::array named;  // the accounts that the game server has told it
  int lookups = 0;
  std::string ignored;  // of whom it never says anything
  M::List<HttpServer::Answer> unsaid;
  HttpServer signIn{io, 0, [this](const HttpRequest& request, HttpServer::Answer answer) {
                      json::object asked = json::parse(request.body).as_object();
                      if (request.path.ends_with("accounts:batchCreate")) named = asked.at("users").as_array();
                      if (request.path.find("accounts:lookup") == std::string::npos) return answer({200, "{}"});
                      ++lookups;
                      std::string token(asked.at("idToken").as_string());
                      std::string user = token.substr(0, token.find('|'));
                      if (user == ignored) return unsaid.push_back(std::move(answer));
                      answer({200, json::serialize(json::object{{"users", {json::object{{"localId", user}}}}})});
                    }};
  std::string saves, data = "server/data";
  int database = 0;  // the port of one
  bool tutorial = false;
  std::unique_ptr<GameServer> game;

  explicit Servers(std::string saves = "", int database = 0) : saves(std::move(saves)), database(database) { Start(); }
  ~Servers() {
    if (game) Run();  // or it waits for answers that nobody gives
  }
  void Start() {
    ServerOptions options{.now = newYear2026, .seed = 1, .socketPort = 0, .httpPort = 0};
    options.saves = saves;
    options.data = data;
    options.tutorial = tutorial;
    options.peers.signIn = signIn.Port();
    options.peers.database = database;
    options.peers.owner = OwnersWord();
    game.reset();
    game = std::make_unique<GameServer>(options);
  }
  void Run(int rounds = 400) {
    for (int still = 0; rounds-- > 0 && still < 12;) {
      io.restart();
      bool did = io.poll() > 0;
      still = game->Poll() || did ? 0 : still + 1;
      letterbox.AwaitLetter();
      usleep(200);
    }
  }
  void RunUntil(const std::function<bool()>& holds) {  // a busy machine may keep what was sent for a while
    for (int tries = 0; tries < 400; ++tries) {
      Run();
      if (holds()) return;
    }
  }
  std::unique_ptr<Visitor> Join(const std::string& user) {  // whoever is new has 1,000 gold
    const bool isNew = !game->TheWorld().players.Has(user);
    auto visitor = std::make_unique<Visitor>(game->Loop(), game->SocketPort(), user);
    visitor->LogIn(user + "|" + Token(user));
    RunUntil([&] { return !visitor->heard.empty() || !visitor->IsConnected(); });
    if (isNew && game->TheWorld().players.Has(user)) Of(user).Model("PropertyData")["gold"] = 1000;
    return visitor;
  }
  std::string Ask(Visitor& visitor, std::string_view address, json::array arguments) {  // the code of the answer
    const size_t before = visitor.heard.size();
    visitor.Ask(address, std::move(arguments));
    const auto isAnswer = [&](const json::object& frame) {
      auto* from = frame.if_contains("a");
      return from && from->is_string() && from->get_string() == address;
    };
    RunUntil([&] {
      return std::any_of(visitor.heard.begin() + before, visitor.heard.end(), isAnswer) || !visitor.IsConnected();
    });
    const json::object* answer = visitor.Answer(address);
    return answer ? std::string(answer->at("code").as_string()) : "none";
  }
  // The code of a request that must change nothing. What it changed after all is added.
  std::string Refused(Visitor& visitor, std::string_view address, json::array arguments) {
    const json::object before = Of(visitor.id).state;
    const std::string code = Ask(visitor, address, std::move(arguments));
    return Of(visitor.id).state == before ? code : code + ", but it changed something";
  }
  Player& Of(const std::string& user) { return *game->TheWorld().players.At(user); }
};

inline M::List<std::string> RecordsIn(const Visitor& visitor) {  // type and sender of all records heard
  M::List<std::string> records;
  for (auto& frame : visitor.heard) {
    auto* body = frame.if_contains("b");
    auto* lists = body && body->is_object() ? body->get_object().if_contains("r") : nullptr;
    if (!lists || !lists->is_array()) continue;
    for (auto& list : lists->get_array())
      for (auto& record : list.at("items").as_array()) {
        auto* sender = record.as_object().if_contains("sender");
        records.push_back(std::string(record.at("type").as_string()) +
                          (sender ? " " + std::string(sender->as_string()) : ""));
      }
  }
  return records;
}
inline bool Heard(const Visitor& visitor, const std::string& record) {
  auto records = RecordsIn(visitor);
  return std::find(records.begin(), records.end(), record) != records.end();
}

}
