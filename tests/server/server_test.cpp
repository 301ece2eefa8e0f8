#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <filesystem>

#include "server/game_server.h"
#include "server/visitor.h"

namespace {

using namespace server;
using namespace std::literals;

constexpr int64_t newYear2026 = 1767225600000;

std::string Encode(std::string_view text) {  // base64url
  static constexpr char letters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
  std::string out;
  uint32_t bits = 0;
  int count = 0;
  for (unsigned char c : text)
    for (bits = bits << 8 | c, count += 8; count >= 6;) out += letters[bits >> (count -= 6) & 63];
  if (count) out += letters[bits << (6 - count) & 63];
  return out;
}

std::string Token(std::string_view user, std::string_view claims = R"("exp":4102444800)") {
  return "e30." + Encode(R"({"aud":"demo-mino","user_id":")" + std::string(user) + "\"," + std::string(claims) + "}") +
         ".";
}

// The game server with a sign-in service that believes whom a token names.
struct Servers {
  boost::asio::io_context io;
  HttpServer signIn{io, 0, [](const HttpRequest& request, HttpServer::Answer answer) {
                      json::object asked = json::parse(request.body).as_object();
                      if (request.path.find("accounts:lookup") == std::string::npos) return answer({200, "{}"});
                      std::string token(asked.at("idToken").as_string());
                      std::string user = token.substr(0, token.find('|'));
                      answer({200, json::serialize(json::object{{"users", {json::object{{"localId", user}}}}})});
                    }};
  std::string saves;
  std::unique_ptr<GameServer> game;

  explicit Servers(std::string saves = "") : saves(std::move(saves)) { Start(); }
  void Start() {
    ServerOptions options{.now = newYear2026, .seed = 1, .socketPort = 0, .httpPort = 0};
    options.saves = saves;
    options.peers.signIn = signIn.Port(), options.peers.database = 0;
    game.reset();
    game = std::make_unique<GameServer>(options);
  }
  void Run(int rounds = 400) {
    for (int still = 0; rounds-- > 0 && still < 12;) {
      io.restart();
      bool did = io.poll() > 0;
      still = game->Poll() || did ? 0 : still + 1;
      usleep(200);
    }
  }
  std::unique_ptr<Visitor> Join(const std::string& user) {
    auto visitor = std::make_unique<Visitor>(game->Loop(), game->SocketPort(), user);
    visitor->LogIn(user + "|" + Token(user));
    Run();
    return visitor;
  }
  std::string Ask(Visitor& visitor, std::string_view address, json::array arguments) {  // the code of the answer
    visitor.Ask(address, std::move(arguments));
    Run();
    const json::object* answer = visitor.Answer(address);
    return answer ? std::string(answer->at("code").as_string()) : "none";
  }
};

M::List<std::string> RecordsIn(const Visitor& visitor) {  // type and sender of all records heard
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
bool Heard(const Visitor& visitor, const std::string& record) {
  auto records = RecordsIn(visitor);
  return std::find(records.begin(), records.end(), record) != records.end();
}

}

TEST(GameServer, LetsInWhoTheirTokenNames) {
  Servers servers;
  auto ben = servers.Join("u1");
  ASSERT_EQ(ben->heard.size(), 2u);
  EXPECT_TRUE(Heard(*ben, "LOGIN"));
  const json::array& calls = ben->heard[1].at("b").at("invoke").as_array();
  std::string order;
  for (auto& call : calls) order += std::string(call.at("args").at(0).as_string()) + " ";
  EXPECT_EQ(order, "LoadData ShopData FriendsData PlaceData ISLAND MinoData ");
  const json::value& character = calls[5].at("args").at(1).at("characterData");
  EXPECT_EQ(character.at("mHP").as_int64(), 105) << "level 1 and the avatar's five";
  EXPECT_EQ(character.at("id").as_string(), "u1");
  EXPECT_EQ(servers.game->PlayerOf("u1")->place->id, "u1");

  struct Case {
    std::string id, token;
  };
  for (auto& [id, token] : {Case{"u1", "u2|" + Token("u2")},
                            {"u3", "u3|" + Token("u3", R"("exp":1000)")},
                            {"u4", "u4|" + Token("u4", R"("exp":4102444800,"SERVER":"EU1")")},
                            {"u5", "nonsense"}}) {
    Visitor stranger(servers.game->Loop(), servers.game->SocketPort(), id);
    stranger.LogIn(token);
    servers.Run();
    ASSERT_EQ(stranger.heard.size(), 1u) << id;
    EXPECT_EQ(stranger.heard[0].at("b").at("code").as_string(), "AUTH_FAILED");
  }
}

TEST(GameServer, TwoPlayersSeeEachOtherWalk) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"VILLIGE"}), "OK");
  EXPECT_EQ(RecordsIn(*ben), (M::List<std::string>{"LOGIN", "OUT", "IMODEL", "IN", "MF u1"}));
  EXPECT_EQ(servers.Ask(*mia, "Place.Move", {"OPEN", "VILLIGE", 0}), "OK");
  ben->Walk({0, 0}, {{4, 0}});
  servers.Run();
  EXPECT_TRUE(Heard(*mia, "MP u1"));
  servers.game->Advance(500);
  EXPECT_NEAR(servers.game->PlayerOf("u1")->At(newYear2026 + 500).x, 2, 0.01);
  mia->Send({{"t", 8}, {"r", "u1"}, {"b", {{"t", "Place.GetMinoData"}, {"a", json::array{"u1"}}}}});
  servers.Run();
  ASSERT_TRUE(mia->Answer("u1"));
  EXPECT_NEAR(mia->Answer("u1")->at("data").at("characterData").at("pos").at("x").to_number<double>(), 2, 0.01);
  ben->Stop({2, 0});
  servers.Run();
  EXPECT_TRUE(Heard(*mia, "DASH u1"));
  ben->Stop({20, 20});  // nobody walks that far at once
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "DASH u1"));
  EXPECT_EQ(servers.game->PlayerOf("u1")->from, M::Vec2(2, 0));
}

TEST(GameServer, AnswersEveryRequest) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  struct Case {
    const char* address;
    json::array arguments;
    const char* code;
  };
  for (auto& [address, arguments, code] :
       std::initializer_list<Case>{{"Game.SetFCM", {nullptr}, "OK"},
                                   {"Game.RedeemCoupon", {"SUGAR"}, "WRONG_COUPON"},
                                   {"Game.RedeemCoupon", {"HONEY"}, "OK"},
                                   {"Game.RedeemCoupon", {"HONEY"}, "USED_COUPON"},
                                   {"Rank.Power", {5}, "OK"},
                                   {"Rank.Refresh", {}, "OK"},
                                   {"User.ChangeName", {"Ben"}, "OK"},
                                   {"User.ChangeName", {"big fool"}, "CAN_NOT_USE_BAN_WORD"},
                                   {"User.ChangeName", {5}, "WRONG_ARGUMENT"},
                                   {"Item.Equip", {"i1"}, "NOT_SUPPORTED"},
                                   {"Place.Move", {"NOWHERE"}, "NOT_FOUND_MAP"},
                                   {"Place.Move", {}, "WRONG_ARGUMENT"},
                                   {"Place.Move", {"ISLAND", "u2", 0}, "OK"},
                                   {"Place.MoveWithChannel", {"VILLIGE", 9}, "NOT_FOUND_MAP"},
                                   {"Place.MoveWithChannel", {"VILLIGE", 1}, "OK"},
                                   {"Place.Exit", {}, "OK"},
                                   {"Place.Follow", {"u2"}, "OK"},
                                   {"Mino.MN", ListOf(json::array{1, 1}), "OK"}})
    EXPECT_EQ(servers.Ask(*ben, address, arguments), code) << address;
  EXPECT_EQ(servers.Ask(*mia, "User.ChangeName", {"Ben"}), "USED_NAME");
  servers.game->Next("Rank.Refresh").Refuse("NOT_READY");
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "NOT_READY");
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "OK");
}

TEST(GameServer, ClosesWhoBreaksTheRulesAndLetsTheOthersPlay) {
  Servers servers;
  auto mia = servers.Join("u2");
  for (std::string bad : {"\0\0\0\1{"s, "\x7f\0\0\0"s, M::PackFrame("[1]"), M::PackFrame("nothing"),
                          M::PackFrame(R"({"t":99})"), M::PackFrame(R"({"b":{"t":"Rank.Refresh"}})")}) {
    Visitor stranger(servers.game->Loop(), servers.game->SocketPort(), "x");
    stranger.SendBytes(bad);
    servers.Run();
    EXPECT_FALSE(stranger.IsConnected()) << bad;
  }
  Visitor silent(servers.game->Loop(), servers.game->SocketPort(), "x");
  servers.Run();
  servers.game->Advance(20'000);
  servers.Run();
  EXPECT_FALSE(silent.IsConnected());
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "OK");
}

TEST(GameServer, FindsEverybodyAgainAfterARestart) {
  auto folder = std::filesystem::temp_directory_path() / ("honeytide-server-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  {
    Servers servers((folder / "players.json").string());
    auto ben = servers.Join("u1");
    servers.Ask(*ben, "User.ChangeName", {"Ben"});
    servers.Ask(*ben, "Place.Move", {"VILLIGE"});
    ben->Stop({1, 0});
    servers.Run();
    ben.reset();
    servers.Start();
    auto again = servers.Join("u1");
    EXPECT_EQ(servers.game->PlayerOf("u1")->name, "Ben");
    EXPECT_EQ(servers.game->PlayerOf("u1")->place->id, "VILLIGE_0");
    EXPECT_EQ(servers.game->PlayerOf("u1")->from, M::Vec2(1, 0));
  }
  std::filesystem::remove_all(folder);
}

TEST(GameServer, LetsWhoStandsThereUseWhatTheMapHolds) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  servers.Ask(*mia, "Place.Move", {"ISLAND", "u1", 0});
  const auto use = [&](const char* spot, const char* event, int choice) {
    return servers.Ask(*ben, "Event.Process", {spot, event, choice, ""});
  };
  const auto wood = [&] {
    return servers.game->PlayerOf("u1")->state.at("LoadData").at("inventoryData").at("data").at("WOOD").as_int64();
  };
  EXPECT_EQ(use("t1", "TREE", 0), "TOO_FAR");
  ben->Walk({0, 0}, {{2, -3}});  // on the way is near enough
  servers.Run();
  EXPECT_EQ(use("t9", "TREE", 0), "NOT_FOUND_DATA");
  EXPECT_EQ(use("t1", "BONFIRE", 0), "NOT_FOUND_DATA");
  EXPECT_EQ(use("t1", "TREE", 7), "WRONG_ARGUMENT");
  EXPECT_EQ(use("t1", "TREE", 0), "OK");
  EXPECT_EQ(ben->Answer("Event.Process")->at("ext"),
            json::parse(R"({"REWARD":[{"type":"ADD_ITEM","sub":"WOOD","value":1}]})"));
  EXPECT_EQ(wood(), 6);
  EXPECT_TRUE(Heard(*mia, "IFIELD")) << "the tree rests for everybody";
  EXPECT_EQ(use("t1", "TREE", 0), "NOT_READY");
  servers.game->Advance(5'000);
  EXPECT_EQ(use("t1", "TREE", 0), "OK");
  ben->Walk({2, -3}, {{-3, 3}});
  servers.Run();
  EXPECT_EQ(use("b1", "BONFIRE", 1), "OK");
  EXPECT_EQ(wood(), 6) << "the fire has taken one";
}
