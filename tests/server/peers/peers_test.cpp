#include <gtest/gtest.h>

#include <boost/json.hpp>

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

  // A web page that is open on this machine could otherwise do what the game server may.
  for (const std::string& url : {at("/info", "dev-config"), signUp})
    EXPECT_EQ(SendAndWait({.url = "http://" + url, .headers = {{"Origin", "https://example.com"}}}).status, 403);
  // A picture in one sends no Origin: steering takes what no page can add.
  const std::string drop = "http://" + database.address + "/.peer/drop";
  EXPECT_EQ(SendAndWait({.url = drop}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST"}).status, 403);
  EXPECT_EQ(SendAndWait({.url = drop, .method = "POST", .headers = {{"peer", "steer"}}}).status, 200);
}

}
