#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <fstream>
#include <future>

#include "engine/net/net.h"
#include "tests/local_cloud.h"

namespace {

using namespace M;

std::string Ask(const std::string& url, std::string method = "GET", std::string body = {}) {
  Request request{.url = "http://" + url, .method = std::move(method), .body = std::move(body)};
  request.headers["Content-Type"] = "application/json";
  return SendAndWait(request).body;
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
  const auto writes = [&](const std::string& path, const std::string& name, const std::string& value) {
    return Ask(at(path, name) + token, "PUT", value) != refused;
  };
  Request master{.url = "http://" + at("/guild/g1/member/" + id + "/rank", "dev-run"), .method = "PUT", .body = "0"};
  master.headers = {{"Authorization", "Bearer owner"}};
  SendAndWait(master);
  const struct {
    std::string path, name, value;
    bool may;
  } rights[] = {{"/guild/g1/member/" + id + "/msg", "dev-run", "\"Hi\"", true},
                {"/guild/g2/member/" + id + "/msg", "dev-run", "\"Hi\"", false},  // nobody has let them in
                {"/guild/g1/member/" + id + "/msg", "dev-run", R"({"a":1})", false},
                {"/guild/g1/member/" + id + "/msg", "dev-run", "\"" + letters + "\"", false},
                {"/guild/g1/member/" + id + "/rank", "dev-run", "5", false},
                {"/" + id + "/msg", "dev-run", "7", false},
                {"/" + id + "/msg", "dev-run", "\"Welcome\"", true},
                {"/user_info/" + id + "/last", "dev-data", R"({"a":1})", false},
                {"/user_info/" + id + "/last", "dev-data", "7", true},
                {"/setting/" + id + "/ban/x", "dev-log", "true", true},
                {"/setting/" + id + "/ban/x", "dev-log", "\"x\"", false},
                {"/setting/" + id + "/chatLimit", "dev-log", "0", false},
                {"/setting/x/ban/" + id, "dev-log", "true", false},
                {"/" + id + "/mail/m1", "dev-mail", "true", false}};
  for (auto& [path, name, value, may] : rights) EXPECT_EQ(writes(path, name, value), may) << path << " " << value;

  // A web page that is open on this machine could otherwise do what the game server may.
  for (const std::string& url : {at("/info", "dev-config"), signUp})
    EXPECT_EQ(SendAndWait({.url = "http://" + url, .headers = {{"Origin", "https://example.com"}}}).status, 403);
  // A picture in one sends no Origin: steering takes what no page can add.
  const std::string drop = "http://" + database.address + "/.peer/drop";
  EXPECT_EQ(SendAndWait({.url = drop}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST"}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST", .headers = {{"peer", "steer"}}}).status, 200);
}

TEST(Peers, KeepWhatPlayersAndOperatorsWrote) {
  const std::string file = testing::TempDir() + "written" + std::to_string(getpid());
  std::ofstream(file) << "{half";  // a damaged one is put aside
  const std::string signUp = LocalSignIn() + "/identitytoolkit.googleapis.com/v1/accounts:signUp?key=dev";
  const auto guest = boost::json::parse(Ask(signUp, "POST", R"({"returnSecureToken":true})")).as_object();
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
    Ask(at("/u1/msg") + token, "PUT", "\"Welcome\"");
    serverPuts(at("/u1/point"), "5");
    Ask(config("/info/ASIA1/state"), "PUT", "1");
    Ask(config("/info/EU1"), "DELETE");
    Ask(at("/u2"), "PUT", R"({"ban":9,"state":"CHEAT"})");
    Ask(at("/u2/ban"), "DELETE");
  });
  run([&](auto at, auto config) {
    EXPECT_EQ(Ask(at("/u1")), R"({"msg":"Welcome"})") << "the server writes its own anew";
    EXPECT_EQ(Ask(at("/u2")), R"({"state":"CHEAT"})");
    EXPECT_EQ(Ask(config("/info/ASIA1/state")), "1");
    EXPECT_EQ(Ask(config("/info/ASIA1/max")), "1000");
    EXPECT_EQ(Ask(config("/info/EU1")), "null");
    serverPuts(at("/u1"), "null");
  });
  run([&](auto at, auto) { EXPECT_EQ(Ask(at("/u1")), "null"); });
  std::remove(file.c_str()), std::remove((file + ".bad").c_str());
}

// A device whose guest is unknown forgets them: after a restart nobody may hear that too early.
TEST(Peers, WaitForThePlayersOfTheGameServer) {
  const std::string accounts = "/identitytoolkit.googleapis.com/v1/accounts:", body = R"({"returnSecureToken":true})";
  const auto guest = boost::json::parse(Ask(LocalSignIn() + accounts + "signUp?key=dev", "POST", body)).as_object();
  const std::string save = testing::TempDir() + "players" + std::to_string(getpid());
  std::ofstream(save) << "{}";
  const LocalPeer anew{"server/peers/sign_in.js", "--players", save.c_str()};
  auto returned = std::async(std::launch::async, [&] {
    const std::string refresh = guest.at("refreshToken").as_string().c_str();
    return SendAndWait({.url = "http://" + anew.address + "/securetoken.googleapis.com/v1/token?key=dev",
                        .method = "POST",
                        .body = Form({{"grant_type", "refresh_token"}, {"refresh_token", refresh}}),
                        .headers = {{"Content-Type", "application/x-www-form-urlencoded"}}});
  });
  EXPECT_EQ(returned.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
  const std::string known = boost::json::serialize(boost::json::object{{"localId", guest.at("localId")}});
  SendAndWait(
      {.url = "http://" + anew.address + "/identitytoolkit.googleapis.com/v1/projects/demo-mino/accounts:batchCreate",
       .method = "POST",
       .body = "{\"users\":[" + known + "]}",
       .headers = {{"Content-Type", "application/json"}, {"Authorization", "Bearer owner"}}});
  EXPECT_EQ(returned.get().status, 200);
  std::remove(save.c_str());
}

}
