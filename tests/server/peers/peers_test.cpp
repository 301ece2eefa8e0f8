#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <openssl/hmac.h>
#include <sys/socket.h>

#include <boost/json.hpp>
#include <deque>
#include <filesystem>
#include <fstream>
#include <future>
#include <optional>

#include "engine/net/net.h"
#include "lib/core/util/base64.h"
#include "tests/local_cloud.h"

namespace {

using namespace M;

std::string Ask(const std::string& url, std::string method = "GET", std::string body = {}) {
  Request request{.url = "http://" + url, .method = std::move(method), .body = std::move(body)};
  request.headers["Content-Type"] = "application/json";
  return SendAndWait(request).body;
}

constexpr const char* accountCalls = "/identitytoolkit.googleapis.com/v1/accounts:";

boost::json::object AskFor(const std::string& url, const boost::json::object& body, bool asOwner = false) {
  Request request{.url = "http://" + url, .method = "POST", .body = boost::json::serialize(body)};
  request.headers["Content-Type"] = "application/json";
  if (asOwner) request.headers["Authorization"] = AsOwner();
  return boost::json::parse(SendAndWait(request).body).as_object();
}
std::string TextOf(const boost::json::object& answer, const char* name) {  // the refusal's word when it isn't there
  auto* text = answer.if_contains(name);
  return std::string((text ? *text : answer.at("error").at("message")).as_string());
}

boost::json::object Refresh(const std::string& address, const std::string& token) {
  Request request{.url = "http://" + address + "/securetoken.googleapis.com/v1/token?key=dev", .method = "POST"};
  request.body = Form({{"grant_type", "refresh_token"}, {"refresh_token", token}});
  request.headers["Content-Type"] = "application/x-www-form-urlencoded";
  return boost::json::parse(SendAndWait(request).body).as_object();
}

void PutAsOwner(const std::string& url, const std::string& value) {
  SendAndWait({.url = "http://" + url, .method = "PUT", .body = value, .headers = {{"Authorization", AsOwner()}}});
}

TEST(Peers, KeepNoPasswordAsItWasTyped) {
  const std::string accounts = LocalSignIn() + "/identitytoolkit.googleapis.com/v1/accounts:";
  const std::string typed = R"({"email":"ann@example.com","password":"secret1","returnSecureToken":true})";
  const auto made = boost::json::parse(Ask(accounts + "signUp?key=dev", "POST", typed)).as_object();
  const std::string token(made.at("idToken").as_string());
  const std::string kept = Ask(accounts + "lookup?key=dev", "POST", R"({"idToken":")" + token + "\"}");
  EXPECT_NE(kept.find("passwordHash"), kept.npos);
  EXPECT_EQ(kept.find("secret1"), kept.npos);
  EXPECT_EQ(boost::json::parse(Ask(accounts + "signInWithPassword?key=dev", "POST", typed)).at("localId"),
            made.at("localId"));
}

TEST(Peers, LetAGuestInAndKeepTheRest) {
  const std::string signUp = LocalSignIn() + "/identitytoolkit.googleapis.com/v1/accounts:signUp?key=dev";
  const auto guest = boost::json::parse(Ask(signUp, "POST", R"({"returnSecureToken":true})")).as_object();
  const std::string id = guest.at("localId").as_string().c_str();
  const std::string token = std::string("&auth=") + guest.at("idToken").as_string().c_str();

  const LocalDatabase database;
  const auto at = [&](std::string path, std::string name) { return database.address + path + ".json?ns=" + name; };
  EXPECT_EQ(Ask(at("/info/ASIA1/state", "dev-config")), "2");

  const std::string refused = R"({"error":"Permission denied"})";
  const std::string own = at("/user_info/" + id + "/state", "dev-data"), other = at("/user_info/x/state", "dev-data");
  EXPECT_EQ(Ask(own, "PUT", "\"ON\""), refused);
  EXPECT_EQ(Ask(own + token, "PUT", "\"ON\""), "\"ON\"");
  EXPECT_EQ(Ask(other + token, "PUT", "\"ON\""), refused);
  EXPECT_EQ(Ask(own), refused);
  EXPECT_EQ(Ask(own + token), "\"ON\"");

  // What players write themselves: where they may, and nothing but what belongs there.
  const std::string letters(201, 'a');
  std::string accents;
  for (int i = 0; i < 24; ++i) accents += "\u0301";
  const auto writes = [&](const std::string& path, const std::string& name, const std::string& value) {
    return !Ask(at(path, name) + token, "PUT", value).starts_with(R"({"error")");
  };
  PutAsOwner(at("/guild/g1/member/" + id + "/rank", "dev-run"), "0");
  EXPECT_FALSE(writes("/setting/" + id + "/ban/x", "dev-log", "true")) << "a guest who doesn't play";
  PutAsOwner(at("/account/" + id + "/create", "dev-data"), "1");
  const struct {
    std::string path, name, value;
    bool may;
  } rights[] = {{"/guild/g1/member/" + id + "/msg", "dev-run", "\"Hi\"", true},
                {"/guild/g2/member/" + id + "/msg", "dev-run", "\"Hi\"", false},  // nobody has let them in
                {"/guild/g1/member/" + id + "/msg", "dev-run", R"({"a":1})", false},
                {"/guild/g1/member/" + id + "/msg", "dev-run", "\"" + letters + "\"", false},
                {"/guild/g1/member/" + id + "/rank", "dev-run", "5", false},
                {"/" + id + "/msg", "dev-run", "7", false},
                {"/" + id + "/msg", "dev-run", "\"e" + accents + "\"", false},
                {"/" + id + "/msg", "dev-run", "\"Welcome\"", true},
                {"/user_info/" + id + "/last", "dev-data", R"({"a":1})", false},
                {"/user_info/" + id + "/last", "dev-data", "7", true},
                {"/user_info/" + id + "/last/a", "dev-data", "7", false},
                {"/setting/" + id + "/ban/x", "dev-log", "true", true},
                {"/setting/" + id + "/ban/x", "dev-log", "\"x\"", false},
                {"/setting/" + id + "/ban", "dev-log", "\"all\"", false},
                {"/setting/" + id + "/ban/x/y", "dev-log", "true", false},
                {"/setting/" + id + "/ban/constructor", "dev-log", "\"x\"", false},
                {"/setting/" + id + "/ban/constructor", "dev-log", "true", true},
                {"/setting/" + id + "/ban/" + std::string(129, 'a'), "dev-log", "true", false},
                {"/setting/" + id + "/chatLimit", "dev-log", "0", false},
                {"/setting/x/ban/" + id, "dev-log", "true", false},
                {"/" + id + "/mail/m1", "dev-mail", "true", false},
                {"/x", "dev-else", "true", false}};
  for (auto& [path, name, value, may] : rights) EXPECT_EQ(writes(path, name, value), may) << path << " " << value;

  std::string most, more;  // names that one may block
  for (int i = 0; i < 1000; ++i) most += (i ? ",\"n" : "{\"n") + std::to_string(i) + "\":true";
  more = most + ",\"n1000\":true}";
  most += "}";
  const std::string blocked = at("/setting/" + id + "/ban", "dev-log") + token;
  EXPECT_FALSE(writes("/setting/" + id + "/ban", "dev-log", more));
  EXPECT_EQ(Ask(blocked, "PATCH", more), refused);
  EXPECT_TRUE(writes("/setting/" + id + "/ban", "dev-log", most));
  EXPECT_EQ(Ask(blocked, "PATCH", R"({"m1":true,"m2":true})"), refused);
  EXPECT_EQ(Ask(blocked, "PATCH", R"({"n1":null,"m1":true})"), R"({"n1":null,"m1":true})");
  EXPECT_TRUE(writes("/setting/" + id + "/ban/n2", "dev-log", "true"));
  EXPECT_FALSE(writes("/setting/" + id + "/ban/n1000", "dev-log", "true"));

  // A web page that is open on this machine could otherwise do what the game server may.
  for (const std::string& url : {at("/info", "dev-config"), signUp})
    EXPECT_EQ(SendAndWait({.url = "http://" + url, .headers = {{"Origin", "https://example.com"}}}).status, 403);
  // A picture in one sends no Origin: steering takes what no page can add.
  const std::string drop = "http://" + database.address + "/.peer/drop";
  EXPECT_EQ(SendAndWait({.url = drop}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST"}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST", .headers = {{"Authorization", AsOwner()}}}).status, 200);
}

// One odd question may cost its own answer, never everybody's game.
TEST(Peers, OutliveOddQuestions) {
  const LocalDatabase database;
  const std::string info = "http://" + database.address + "/info.json?ns=dev-config";
  const auto status = [](const std::string& url, const std::string& accept) {
    return SendAndWait({.url = url, .headers = {{"Accept", accept}}}).status;
  };
  const std::string incomparable = R"("ASIA1",{"toString":1,"valueOf":1})";
  const struct {
    const char *by, *bound;
    std::string value;
  } questions[] = {{"\"$key\"", "startAt", incomparable},
                   {"\"$key\"", "startAfter", incomparable},
                   {"\"$key\"", "endAt", incomparable},
                   {"\"$key\"", "endBefore", incomparable},
                   {"\"$key\"", "equalTo", incomparable},
                   {"\"$key\"", "startAt", R"({"toString":1})"},
                   {"\"$key\"", "startAt", R"("a",["b"])"},
                   {"\"$key\"", "startAt", R"("a","b","c")"},
                   {"\"$key\"", "startAt", "7"},
                   {"\"$key\"", "startAt", ""},
                   {"\"$key\"", "startAt", "{"},
                   {"\"$key\"", "limitToFirst", "1e999"},
                   {"\"$key\"", "limitToFirst", "1e300"},
                   {"\"$key\"", "limitToLast", "[1]"},
                   {"\"$key\"", "limitToLast", "-1"},
                   {"\"$key\"", "limitToLast", R"(1,{"toString":1})"},
                   {R"({"toString":1})", "limitToFirst", "1"},
                   {R"(["$key"])", "limitToFirst", "1"},
                   {"{", "limitToFirst", "1"}};
  for (const char* accept : {"text/event-stream", "application/json"}) {
    for (auto& [by, bound, value] : questions)
      EXPECT_EQ(status(info + "&" + Form({{"orderBy", by}, {bound, value}}), accept), 400)
          << accept << " " << by << " " << bound << " " << value;
    EXPECT_EQ(status("http://" + database.address + "/%.json", accept), 400);
  }
  EXPECT_EQ(status(info + "&" + Form({{"orderBy", "\"$key\""}, {"startAt", "\"EU1\",\"EU1\""}}), "application/json"),
            200);

  std::string names = "a", trees = "1";  // a path of a hundred thousand names would take all memory
  for (int i = 0; i < 1000; ++i) names += "/a";
  for (int i = 0; i < 1000; ++i) trees = "{\"a\":" + trees + "}";
  const std::string odd = database.address + "/odd.json?ns=dev-run";
  EXPECT_EQ(SendAndWait({.url = "http://" + odd, .method = "PATCH", .body = "{\"" + names + "\":1}"}).status, 400);
  EXPECT_EQ(SendAndWait({.url = "http://" + odd, .method = "PUT", .body = trees}).status, 400);

  // What nobody foresaw: here an answer that can't be written.
  Request fault{.url = "http://" + database.address + "/.peer/fail", .method = "POST"};
  fault.body = R"({"path":"/odd","status":1,"count":9})";
  fault.headers = {{"Authorization", AsOwner()}};
  SendAndWait(fault);
  EXPECT_EQ(status("http://" + database.address + "/odd.json", "application/json"), 0);
  EXPECT_EQ(status(info, "application/json"), 200);

  const std::string signUp = "http://" + LocalSignIn() + accountCalls + "signUp?key=dev";
  for (const char* body :
       {"{", "null", "", R"({"idToken":{"split":1}})", R"({"email":{"a":1},"password":{"length":9}})"})
    for (const char* type : {"application/json", "text/plain", ";"}) {
      const Request odd{.url = signUp, .method = "POST", .body = body, .headers = {{"Content-Type", type}}};
      EXPECT_GE(SendAndWait(odd).status, 200) << type << " " << body;
    }
  for (const char* record : {"null", "1", R"({"_AuthEmulatorRefreshToken":1,"localId":{"toString":1}})"})
    EXPECT_TRUE(Refresh(LocalSignIn(), ToBase64(record)).contains("error")) << record;
  EXPECT_TRUE(
      AskFor(LocalSignIn() + accountCalls + "signUp?key=dev", {{"returnSecureToken", true}}).contains("idToken"));
}

// A line on which a changed client says what it likes, and reads when it likes.
struct RawLine {
  const int handle = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  explicit RawLine(const std::string& peer) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    address.sin_port = htons(std::stoi(peer.substr(peer.find(':') + 1)));
    EXPECT_EQ(connect(handle, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    const timeval patience{.tv_sec = 10};
    setsockopt(handle, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }
  ~RawLine() { close(handle); }
  void Say(const std::string& text) {
    EXPECT_EQ(send(handle, text.data(), text.size(), MSG_NOSIGNAL), static_cast<ssize_t>(text.size()));
  }
  bool HasAnswer() const {
    char letter;
    return recv(handle, &letter, 1, MSG_PEEK | MSG_DONTWAIT) == 1;
  }
  std::string Hear(size_t size) {  // less: it is cut
    std::string heard(size, ' ');
    const ssize_t got = recv(handle, heard.data(), size, MSG_WAITALL);
    if (got < 0 && errno == EAGAIN) return "nothing in ten seconds";
    heard.resize(std::max<ssize_t>(got, 0));
    return heard;
  }
};

TEST(Peers, CutWhoAsksOnBeforeTheyHaveHeard) {  // the answers would fill the memory
  const LocalDatabase database;
  const std::string question = "GET /info.json?ns=dev-config HTTP/1.1\r\nHost: x\r\n\r\n", answer = "HTTP/1.1 200";
  RawLine impatient(database.address), line(database.address);
  impatient.Say(question + question);
  EXPECT_EQ(impatient.Hear(answer.size()), "");
  line.Say(question);
  EXPECT_EQ(line.Hear(answer.size()), answer);
}

struct Guest {
  const boost::json::object account =
      AskFor(LocalSignIn() + accountCalls + "signUp?key=dev", {{"returnSecureToken", true}});
  const std::string id = TextOf(account, "localId"), token = "&auth=" + TextOf(account, "idToken");
  void BeginToPlay(const LocalPeer& database) const {
    PutAsOwner(database.address + "/account/" + id + "/create.json?ns=dev-data", "1");
  }
};

TEST(Peers, CutWhoNeverSaysTheirLastByte) {  // all that is half said would fill the memory
  const LocalDatabase database;
  const Guest guest;
  guest.BeginToPlay(database);
  const std::string place = "/setting/" + guest.id + "/ban.json?ns=dev-log" + guest.token;
  const std::string half =
      "PUT " + place + " HTTP/1.1\r\nHost: x\r\nContent-Length: 250000\r\n\r\n" + std::string(249999, ' ');
  std::deque<RawLine> lines;
  for (int i = 0; i < 550; ++i) lines.emplace_back(database.address).Say(half);
  EXPECT_EQ(lines.front().Hear(1), "");
  EXPECT_EQ(Ask(database.address + place), "null");
}

TEST(Peers, AnswerAPlayerBetweenTheManyWritesOfAnother) {
  const std::string file = testing::TempDir() + "turns" + std::to_string(getpid());
  const LocalPeer database{"server/peers/database.js", "--keep", file.c_str()};
  const Guest loud, calm;
  for (auto* guest : {&loud, &calm}) guest->BeginToPlay(database);
  std::deque<RawLine> lines;
  for (int i = 0; i < 100; ++i)
    lines.emplace_back(database.address)
        .Say("PUT /a" + std::to_string(i) + ".json?ns=dev-run" + loud.token +
             " HTTP/1.1\r\nHost: x\r\nContent-Length: 1\r\n\r\n1");
  RawLine line(database.address);
  line.Say("GET /a.json?ns=dev-run" + calm.token + " HTTP/1.1\r\nHost: x\r\n\r\n");
  EXPECT_EQ(line.Hear(12), "HTTP/1.1 200");
  EXPECT_LT(std::ranges::count_if(lines, &RawLine::HasAnswer), 20);
  std::remove(file.c_str());
}

TEST(Peers, LetAPlayerInBetweenManyMadeUpGuests) {
  const Guest player;
  AskFor(LocalSignIn() + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:update",
         {{"localId", player.id}, {"customAttributes", R"({"SERVER":"ASIA1"})"}}, true);
  const auto post = [](const std::string& call, const std::string& type, const std::string& body) {
    return "POST " + call + "?key=dev HTTP/1.1\r\nHost: x\r\nContent-Type: application/" + type +
           "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  };
  std::deque<RawLine> lines;
  for (int i = 0; i < 100; ++i)
    lines.emplace_back(LocalSignIn()).Say(post(std::string(accountCalls) + "signUp", "json", "{}"));
  RawLine forger(LocalSignIn()), line(LocalSignIn());
  forger.Say(post(std::string(accountCalls) + "lookup", "json", R"({"idToken":"x.y.z"})"));
  EXPECT_EQ(forger.Hear(12), "HTTP/1.1 400");
  const std::string words = TextOf(player.account, "refreshToken");
  line.Say(post("/securetoken.googleapis.com/v1/token", "x-www-form-urlencoded",
                Form({{"grant_type", "refresh_token"}, {"refresh_token", words}})));
  EXPECT_EQ(line.Hear(12), "HTTP/1.1 200");
  EXPECT_LT(std::ranges::count_if(lines, &RawLine::HasAnswer), 20);
}

int64_t Listeners(const LocalPeer& database) {
  return AskFor(database.address + "/.peer/count", {}, true).at("streams").as_int64();
}

TEST(Peers, LetNobodyListenInMoreThanFourHundredPlaces) {  // each write looks at all of them
  const struct {
    const char* query;
    int most;
  } cases[] = {{"", 400}, {"&orderBy=%22$key%22", 20}};
  for (auto& [query, most] : cases) {
    const LocalDatabase database;
    const Guest guest;
    guest.BeginToPlay(database);
    std::deque<RawLine> lines;
    for (int i = 0; i < most + 5; ++i) {
      lines.emplace_back(database.address)
          .Say("GET /info.json?ns=dev-config" + guest.token + query +
               " HTTP/1.1\r\nHost: x\r\nAccept: text/event-stream\r\n\r\n");
      EXPECT_EQ(lines.back().Hear(12), "HTTP/1.1 200");
    }
    EXPECT_EQ(Listeners(database), most);
  }
}

TEST(Peers, LoseWhoListensAndNeverReads) {  // what is new would fill the memory
  const auto guest = AskFor(LocalSignIn() + accountCalls + "signUp?key=dev", {{"returnSecureToken", true}});
  const std::string id = TextOf(guest, "localId"), token = "&auth=" + TextOf(guest, "idToken");
  const LocalDatabase database;
  PutAsOwner(database.address + "/account/" + id + "/create.json?ns=dev-data", "1");

  RawLine deaf(database.address);
  deaf.Say("GET /setting/" + id + ".json?ns=dev-log" + token +
           " HTTP/1.1\r\nHost: x\r\nAccept: text/event-stream\r\n\r\n");
  ASSERT_EQ(deaf.Hear(12), "HTTP/1.1 200");

  std::string names = "{\"0\":true";  // as many as one may block
  for (int i = 1; i < 1000; ++i) names += ",\"" + std::to_string(i) + std::string(120, 'x') + "\":true";
  names += "}";
  const std::string blocked = database.address + "/setting/" + id + "/ban.json?ns=dev-log&print=silent" + token;
  ASSERT_EQ(Listeners(database), 1);
  int lists = 0;
  for (; Listeners(database) && lists < 300; ++lists) {
    EXPECT_EQ(Ask(blocked, "PUT", names), "");
    EXPECT_EQ(Ask(blocked, "PUT", "null"), "");
  }
  EXPECT_GT(lists, 1) << "who is a little late still hears it all";
  EXPECT_LT(lists, 300);
}

TEST(Peers, TellNoMoreThanAHundredFaultsAMinute) {  // they would fill the disk
  testing::internal::CaptureStderr();
  {
    const LocalDatabase database;
    Request fault{.url = "http://" + database.address + "/.peer/fail", .method = "POST"};
    fault.body = R"({"path":"/odd","status":1,"count":150})";
    fault.headers = {{"Authorization", AsOwner()}};
    SendAndWait(fault);
    for (int i = 0; i < 150; ++i) Ask(database.address + "/odd.json");
  }
  const std::string log = testing::internal::GetCapturedStderr(), fault = "\nRangeError";
  size_t told = 0;
  for (size_t at = 0; (at = log.find(fault, at)) != log.npos; ++at) ++told;
  EXPECT_GT(told, 10);
  EXPECT_LE(told, 100);
}

TEST(Peers, LeaveNoFileOpenOnAFullDisk) {
  const std::string file = testing::TempDir() + "full" + std::to_string(getpid());
  std::filesystem::create_symlink("/dev/full", file + ".new");
  const LocalPeer peer{"server/peers/database.js", "--keep", file.c_str()};
  for (int i = 0; i < 3; ++i) PutAsOwner(peer.address + "/a.json?ns=x", std::to_string(i));
  std::ifstream children("/proc/self/task/" + std::to_string(getpid()) + "/children");
  for (std::string child; children >> child;)
    for (auto& open : std::filesystem::directory_iterator("/proc/" + child + "/fd")) {
      std::error_code gone;
      EXPECT_NE(std::filesystem::read_symlink(open, gone), "/dev/full");
    }
  std::filesystem::remove(file + ".new");
}

TEST(Peers, KeepWhatPlayersAndOperatorsWrote) {
  const std::string file = testing::TempDir() + "written" + std::to_string(getpid());
  std::ofstream(file) << "{half";  // a damaged one is put aside
  const std::string signUp = LocalSignIn() + "/identitytoolkit.googleapis.com/v1/accounts:signUp?key=dev";
  const auto guest = boost::json::parse(Ask(signUp, "POST", R"({"returnSecureToken":true})")).as_object();
  const std::string id = guest.at("localId").as_string().c_str();
  const std::string token = std::string("&auth=") + guest.at("idToken").as_string().c_str();
  const auto run = [&](auto&& during) {
    const LocalPeer peer{"server/peers/database.js", "--seed", "server/peers/seed.json", "--keep", file.c_str()};
    during([&](const std::string& path) { return peer.address + path + ".json?ns=dev-run"; },
           [&](const std::string& path) { return peer.address + path + ".json?ns=dev-config"; });
  };
  const auto serverPuts = [](const std::string& url, const std::string& value) {
    SendAndWait({.url = "http://" + url, .method = "PUT", .body = value, .headers = {{"User-Agent", "game-server"}}});
  };
  run([&](auto at, auto config) {
    Ask(at("/u9/msg") + token, "PUT", "\"I made myself up\"");
    std::string account = config("/account/" + id + "/create");
    account.replace(account.rfind("config"), 6, "data");
    serverPuts(account, "1");
    Ask(at("/u1/msg") + token, "PUT", "\"Welcome\"");
    serverPuts(at("/u1/point"), "5");
    Ask(config("/info/ASIA1/state"), "PUT", "1");
    Ask(config("/info/EU1"), "DELETE");
    Ask(at("/u2"), "PUT", R"({"ban":9,"state":"CHEAT"})");
    Ask(at("/u2/ban"), "DELETE");
    Ask(at("/u3"), "PATCH", R"({"a/b":1,"constructor":2})");
  });
  run([&](auto at, auto config) {
    EXPECT_EQ(Ask(at("/u1")), R"({"msg":"Welcome"})") << "the server writes its own anew";
    EXPECT_EQ(Ask(at("/u9")), "null") << "of a guest who doesn't play";
    EXPECT_EQ(Ask(at("/u2")), R"({"state":"CHEAT"})");
    EXPECT_EQ(Ask(at("/u3")), R"({"a":{"b":1},"constructor":2})");
    EXPECT_EQ(Ask(at("/u3/a/constructor")), "null");
    EXPECT_EQ(Ask(config("/info/ASIA1/state")), "1");
    EXPECT_EQ(Ask(config("/info/ASIA1/max")), "1000");
    EXPECT_EQ(Ask(config("/info/EU1")), "null");
    serverPuts(at("/u1"), "null");
  });
  run([&](auto at, auto) { EXPECT_EQ(Ask(at("/u1")), "null"); });
  std::remove(file.c_str());
  std::remove((file + ".bad").c_str());
}

struct Restarts : testing::Test {  // of the sign-in service, with the players of a save
  const std::string save = testing::TempDir() + "players" + std::to_string(getpid());
  std::optional<LocalPeer> peer;

  Restarts() { std::ofstream(save) << R"({"ann":{},"mira":{"account":{"localId":"mira"}}})"; }
  ~Restarts() override {
    std::remove(save.c_str());
    std::remove((save + ".bare").c_str());
    std::remove((save + ".gone").c_str());
  }
  void Start() {
    peer.reset();
    peer.emplace(std::initializer_list<const char*>{"server/peers/sign_in.js", "--players", save.c_str()});
  }
  void NamePlayers(std::initializer_list<std::string> ids) {  // as the game server does
    boost::json::array users;
    for (auto& id : ids) users.push_back({{"localId", id}});
    AskFor(peer->address + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:batchCreate",
           {{"users", users}}, true);
  }
  boost::json::object Refresh(const std::string& token) { return ::Refresh(peer->address, token); }
  std::string WhoseToken(const std::string& token) {
    const auto found = AskFor(peer->address + accountCalls + "lookup?key=dev", {{"idToken", token}});
    return found.contains("users") ? TextOf(found.at("users").at(0).as_object(), "localId") : TextOf(found, "users");
  }
};

// As the service gave them out before there were seals.
std::string Bare(const std::string& id) {
  return ToBase64(R"({"_AuthEmulatorRefreshToken":"DO NOT MODIFY","localId":")" + id +
                  R"(","provider":"anonymous","extraClaims":{},"projectId":"demo-mino"})");
}

// A device whose guest is unknown forgets them: after a restart nobody may hear that too early.
TEST_F(Restarts, LetNobodyInBeforeTheGameServerHasNamedItsPlayers) {
  Start();
  auto returned = std::async(std::launch::async, [&] { return Refresh(Bare("ann")); });
  EXPECT_EQ(returned.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
  NamePlayers({"ann"});
  EXPECT_EQ(TextOf(returned.get(), "user_id"), "ann");
}

TEST_F(Restarts, LeaveADeviceFromBeforeTheSealsItsIsland) {
  std::string token = Bare("ann");
  for (int starts = 0; starts < 2; ++starts) {
    Start();
    NamePlayers({"ann", "mira", "new"});
    Refresh(token);  // and is switched off before it has the answer
    const auto fresh = Refresh(token);
    ASSERT_EQ(TextOf(fresh, "user_id"), "ann");
    EXPECT_EQ(WhoseToken(TextOf(fresh, "id_token")), "ann");
    token = TextOf(fresh, "refresh_token");
    EXPECT_EQ(TextOf(Refresh(Bare("ann")), "user_id"), "NOT_SEALED") << "it has come back";
    EXPECT_EQ(TextOf(Refresh(Bare("mira")), "user_id"), "NOT_SEALED") << "she lives there and has no device";
    EXPECT_EQ(TextOf(Refresh(Bare("new")), "user_id"), "NOT_SEALED");
    EXPECT_EQ(TextOf(Refresh(Bare("gone")), "user_id"), "INVALID_REFRESH_TOKEN");
  }
}

// The owner looks in on Wednesday's save, and then on today's again.
TEST_F(Restarts, LeaveAGuestWhomTheSaveDoesntKnowTheirIsland) {
  Start();
  NamePlayers({"ann"});
  const auto guest = AskFor(peer->address + accountCalls + "signUp?key=dev", {{"returnSecureToken", true}});
  const std::string id = TextOf(guest, "localId");
  std::string token = TextOf(guest, "refreshToken");
  for (const bool isToday : {false, false, true}) {
    Start();
    if (isToday)
      NamePlayers({"ann", id});
    else
      NamePlayers({"ann"});
    const auto back = Refresh(token);
    ASSERT_EQ(TextOf(back, "user_id"), id);
    EXPECT_EQ(WhoseToken(TextOf(back, "id_token")), id);
    token = TextOf(back, "refresh_token");
  }
  EXPECT_EQ(WhoseToken(TextOf(guest, "idToken")), id)
      << "from before the service named them, or before it by the clock";
  AskFor(peer->address + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:delete", {{"localId", id}},
         true);
  EXPECT_EQ(TextOf(Refresh(token), "user_id"), "INVALID_REFRESH_TOKEN");
  Start();
  NamePlayers({"ann"});
  EXPECT_EQ(TextOf(Refresh(token), "user_id"), "INVALID_REFRESH_TOKEN") << "who is gone stays gone";
}

TEST_F(Restarts, WaitThirtyDaysForADeviceFromBeforeTheSeals) {
  const auto cameBack = [&](const char* kept) {
    std::ofstream(save + ".bare") << kept;
    Start();
    NamePlayers({"ann"});
    return TextOf(Refresh(Bare("ann")), "user_id");
  };
  EXPECT_EQ(cameBack(R"(["ann"])"), "ann") << "from now on, where nobody has written since when";
  EXPECT_EQ(cameBack(R"({"until":"2026-01-01","ids":["ann"]})"), "NOT_SEALED");
}

TEST_F(Restarts, OutliveADamagedListOfBareTokens) {
  std::ofstream(save + ".bare") << R"({"until":"2099-01-01","ids":["an)";
  for (int starts = 0; starts < 2; ++starts) {
    Start();
    NamePlayers({"ann"});
    EXPECT_EQ(TextOf(Refresh(Bare("ann")), "user_id"), "NOT_SEALED") << "everybody knows the ids";
  }
  EXPECT_TRUE(std::filesystem::remove(save + ".bare.bad"));
}

// Anybody can make up guests without end.
TEST(Peers, ForgetTheOldestWhoNeverCameIntoTheGameUntilTheyComeBack) {
  const LocalPeer service{"server/peers/sign_in.js", "--strangers", "2"};
  const std::string accounts = service.address + accountCalls;
  const auto signUp = [&](const std::string& mail) {
    return AskFor(accounts + "signUp?key=dev", {{"email", mail}, {"password", "secret1"}, {"returnSecureToken", true}});
  };
  const auto player = signUp("player@example.com"), first = signUp("first@example.com");
  AskFor(service.address + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:update",
         {{"localId", player.at("localId")}, {"customAttributes", R"({"SERVER":"ASIA1"})"}}, true);
  for (auto* mail : {"second@example.com", "third@example.com"}) signUp(mail);
  const auto known = [&](const char* mail) {
    const auto in = AskFor(accounts + "signInWithPassword?key=dev", {{"email", mail}, {"password", "secret1"}});
    return TextOf(in, "email");
  };
  EXPECT_EQ(known("player@example.com"), "player@example.com");
  EXPECT_EQ(known("first@example.com"), "EMAIL_NOT_FOUND");
  EXPECT_EQ(known("third@example.com"), "third@example.com");
  const auto found = AskFor(accounts + "lookup?key=dev", {{"idToken", first.at("idToken")}});
  ASSERT_TRUE(found.contains("users"));
  EXPECT_EQ(found.at("users").at(0).at("localId"), first.at("localId"));
  EXPECT_EQ(TextOf(Refresh(service.address, TextOf(first, "refreshToken")), "user_id"), TextOf(first, "localId"));

  const boost::json::object endless{{"displayName", std::string(16 * 1024, 'x')}};
  EXPECT_EQ(
      SendAndWait(
          {.url = "http://" + accounts + "signUp?key=dev", .method = "POST", .body = boost::json::serialize(endless)})
          .status,
      413);
}

std::string SealOf(const std::string& text) {  // as the service makes it
  unsigned char bytes[32];
  HMAC(EVP_sha256(), OwnersWord().data(), OwnersWord().size(), reinterpret_cast<const unsigned char*>(text.data()),
       text.size(), bytes, nullptr);
  std::string seal = ToBase64({reinterpret_cast<char*>(bytes), sizeof bytes});
  std::replace(seal.begin(), seal.end(), '+', '-');
  std::replace(seal.begin(), seal.end(), '/', '_');
  return seal.substr(0, seal.find('='));
}
// Words that renew a made-up guest's token, as if they were one themselves: the sign-in provider's name holds the
// claims.
std::string RenewingWordsAsToken(const std::string& id) {
  const std::string claims = R"({"exp":9e9,"sub":")" + id + R"(","user_id":")" + id + R"(","firebase":{}})";
  const std::string words = R"({"localId":"me","provider":"x.)" + ToBase64(claims) + "=\"}";
  return words + "." + SealOf(words);
}

TEST(Peers, LetEachPlayerInAsThemselvesAlone) {
  const std::string accounts = LocalSignIn() + accountCalls;
  const auto signUp = [&](const std::string& mail) {
    return AskFor(accounts + "signUp?key=dev", {{"email", mail}, {"password", "secret1"}, {"returnSecureToken", true}});
  };
  const auto ben = signUp("ben@example.com"), mia = signUp("mia2@example.com");
  const std::string id = TextOf(mia, "localId"), his = TextOf(ben, "idToken"), hers = TextOf(mia, "idToken");
  const std::string herClaims = hers.substr(0, hers.rfind('.') + 1);
  const LocalDatabase database;
  for (const std::string& forged :
       {herClaims, herClaims + his.substr(his.rfind('.') + 1), std::string("x"), RenewingWordsAsToken(id)}) {
    EXPECT_EQ(TextOf(AskFor(accounts + "delete?key=dev", {{"idToken", forged}}), "kind"), "INVALID_ID_TOKEN") << forged;
    EXPECT_EQ(Ask(database.address + "/user_info.json?ns=dev-data&" + Form({{"auth", forged}})),
              R"({"error":"Could not parse auth token."})");
  }
  std::string record = FromBase64(TextOf(ben, "refreshToken"));
  record.replace(record.find(TextOf(ben, "localId")), id.size(), id);
  for (const std::string& forged : {ToBase64(record), Bare(id)})
    EXPECT_EQ(TextOf(Refresh(LocalSignIn(), forged), "id_token"), "NOT_SEALED");
  const auto asHer = AskFor(accounts + "signInWithCustomToken?key=dev", {{"token", R"({"uid":")" + id + "\"}"}});
  EXPECT_EQ(TextOf(asHer, "idToken"), "INVALID_CUSTOM_TOKEN");
  const auto by = [&](const char* provider, const char* claims, boost::json::object body = {}) {
    body["requestUri"] = "http://localhost";
    body["postBody"] = Form({{"id_token", claims}, {"providerId", provider}});
    return TextOf(AskFor(accounts + "signInWithIdp?key=dev", body), "localId");
  };
  EXPECT_NE(by("google.com", R"({"sub":"g9","email":"mia2@example.com"})"), id);
  for (auto* provider : {"Password", "made.up"})
    EXPECT_EQ(by(provider, R"({"sub":"mia2@example.com"})"), "INVALID_PROVIDER_ID");
  for (auto* account : {R"({"sub":"g1"})", R"({"sub":"g2"})"})
    EXPECT_EQ(by("google.com", account, {{"idToken", hers}}), id);
  EXPECT_EQ(by("google.com", R"({"sub":"g2"})"), id);
  EXPECT_NE(by("google.com", R"({"sub":"g1"})"), id) << "another has taken its place";
}

TEST(Peers, TellNobodysAddress) {  // the sign-in service's own pages would
  for (auto* page :
       {"/emulator/auth/handler", "/Emulator/auth/HANDLER/", "/%65mulator/auth/handler", "//emulator/auth/handler",
        "/www.googleapis.com/identitytoolkit/v3/relyingparty/getAccountInfo", "/"})
    EXPECT_EQ(SendAndWait({.url = "http://" + LocalSignIn() + page + "?apiKey=dev&providerId=password"}).status, 404)
        << page;
}

}
