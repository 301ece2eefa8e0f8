/*
 * Runs the client's connection code against a game server in the same process, with a local
 * sign-in and database behind it. The fixture starts the server, signs a guest in, ties the
 * client's callbacks to its own fields and starts the controls. The between hook polls the server,
 * so that it can answer while a test waits. What the client shows or is told ends up in calls,
 * alerts and isIn. Because the hook reads game, it must be cleared before game is.
 */
#include <gmock/gmock.h>

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/cloud/cloud.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"
#include "lib/core/invoke_control.h"
#include "lib/core/time_control.h"
#include "lib/net/http_request.h"
#include "lib/net/records/record_player.h"
#include "lib/net/request.h"
#include "lib/net/server_control.h"
#include "lib/net/socket_control.h"
#include "lib/net/surroundings.h"
#include "server/game_server.h"
#include "tests/frames.h"
#include "tests/held_port.h"
#include "tests/local_cloud.h"

namespace M {

namespace {

int PortOf(const std::string& peer) { return std::stoi(peer.substr(peer.rfind(':') + 1)); }

// The client's side of the connection against the server that developers play on.
struct LocalServer : testing::Test {
  LocalServer() {
    // Socket port 0 leaves the choice to the system, so TCP_PORT can be set only once the server
    // exists. The HTTP port is fixed beforehand and written into the client's settings as well.
    server::ServerOptions options{.seed = 1, .socketPort = 0, .httpPort = httpPort};
    options.peers = {.signIn = PortOf(LocalSignIn()), .database = PortOf(database.address), .owner = OwnersWord()};
    game = std::make_unique<server::GameServer>(options);
    between = [this] { return game->Poll() || !game->TheWorld().cloud.Idle(); };  // a slow sign-in costs no game time

    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-local-server" + std::to_string(getpid())).c_str(), 1);
    auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
    settings.SetProperty("configDB", "https://dev-config.localhost");
    settings.SetProperty("httpPort", httpPort);
    Cloud::Configure("dev", LocalSignIn(), database.address);
    user = Await(SignIn::AsGuest());
    token = Await(user->IdToken());
    // Assigned as a whole, which also replaces the isLeaving that an earlier test's destructor
    // left answering true.
    TheSurroundings() = {
        .invoke = [this](const boost::json::value& call,
                         std::string_view) { calls.push_back(std::string(call.at("key").as_string())); },
        .showAlert = [this](std::string title, std::string, Callback<>) { alerts.push_back(title); },
        .userID = [this] { return user->id; },
        .token = [this] { return token; },
        .loggedIn = [this](bool in) { isIn = in; },
        .dataVersion = [] { return 1; },
    };
    GameControl::SetServerID("ASIA1");
    RecordControl::recordFactory = Make<RecordPlayer>();
    ServerControl::Init();
    SocketControl::Init();
    ServerControl::TCP_PORT = game->SocketPort();
  }
  ~LocalServer() override {
    // Says that the client is leaving before its connection is taken down. The hook is dropped
    // before the members end, since it reads game.
    TheSurroundings().isLeaving = [] { return true; };
    SocketControl::Dispose();
    ServerControl::Dispose();
    between = nullptr;
  }

  const LocalDatabase database;
  const int httpPort = HoldPort();
  std::unique_ptr<server::GameServer> game;
  Ptr<User> user;
  std::string token;
  List<std::string> calls, alerts;
  bool isIn = false;
};

// Keeps only the latest answer, "OK" or the error code. An empty text means that none has come
// yet, which is what the socket test waits on.
struct Answers : Counted {
  std::string text;
  void OnAnswer(JSONResponse& answer) { text = answer.IsSuccess() ? "OK" : answer.Code(); }
};

}

TEST_F(LocalServer, LetsAGuestInAndAnswers) {
  Await(ServerControl::SelectHost());
  EXPECT_EQ(ServerControl::API_SERVER_ADDRESS, "127.0.0.1");
  EXPECT_NE(ServerControl::state.Current(), MStateCommon::ERROR);
  EXPECT_TRUE(TimeControl::IsSync());
  EXPECT_LT(std::abs(TimeControl::ServerUTCTime() - Time::Utc() / 10000), 2000);
  Await(ServerControl::Connect());
  EXPECT_TRUE(isIn);
  EXPECT_EQ(SocketControl::State.Current(), SOCKET_STATE::CERTIFIED);
  EXPECT_FALSE(HeaderData::headers.At("session").empty());
  EXPECT_TRUE(WaitFor([&] { return calls.size() >= 6; }));
  EXPECT_EQ(calls.front(), "ModelControl.UpdateModel");

  auto answers = Make<Answers>();
  Make<JSOCRequest>("Place", "Move")->AddParam("NOWHERE")->Send({answers.Get(), &Answers::OnAnswer});
  EXPECT_TRUE(WaitFor([&] { return !answers->text.empty(); }));
  EXPECT_EQ(answers->text, "NOT_FOUND_MAP");

  const auto overHttp = [&](const std::string& session) {
    return Await(Send({.url = "http://127.0.0.1:" + std::to_string(game->HttpPort()) + "/Guild/Quit",
                       .method = "POST",
                       .body = R"({"args":[]})",
                       .headers = {{"id", user->id}, {"session", session}}}))
        .body;
  };
  // With the right session the call gets as far as the guild and fails there, which shows that the
  // player was accepted; the wrong sessions below are turned away as such.
  EXPECT_THAT(overHttp(HeaderData::headers.At("session")), testing::HasSubstr("NOT_EXIST_GUILD"));
  for (const char* session : {"", "somebody's"})
    EXPECT_THAT(overHttp(session), testing::HasSubstr("AUTH_FAILED")) << "else anybody could play for them";

  // The server ends the connection: the client must alert once, fall back to NONE and be able to
  // connect again without a new choice of host.
  game->Of(user->id)->Close("by a test");
  EXPECT_TRUE(WaitFor([&] { return !alerts.empty(); }));
  EXPECT_EQ(SocketControl::State.Current(), SOCKET_STATE::NONE);
  Await(ServerControl::Connect());
  EXPECT_EQ(SocketControl::State.Current(), SOCKET_STATE::CERTIFIED);
  EXPECT_EQ(alerts.size(), 1u);
}

TEST_F(LocalServer, LetsNobodyButItsOwnerTurnTheClock) {
  const auto advance = [&](const std::string& authorization) {
    return Await(Send({.url = "http://127.0.0.1:" + std::to_string(game->HttpPort()) + "/dev/advance",
                       .method = "POST",
                       .body = R"({"ms":7200000})",
                       .headers = {{"Authorization", authorization}}}))
        .status;
  };
  // The step asked for is 7,200,000 ms, two hours, and the line is drawn at one hour, so a clock
  // that runs on a little during the refused calls still stays below it.
  const int64_t before = game->TheWorld().clock.Now();
  for (const char* said : {"", "Bearer", "Bearer owner"}) EXPECT_EQ(advance(said), 403) << said;
  EXPECT_LT(game->TheWorld().clock.Now(), before + Calendar::HOUR);
  EXPECT_EQ(advance(AsOwner()), 200);
  EXPECT_GT(game->TheWorld().clock.Now(), before + Calendar::HOUR);
}

TEST_F(LocalServer, ChoosesTheLeastLoadedHost) {
  const Branch hosts = Branch::At("https://dev-config.localhost").Child("EU1");
  // The ns parameter names the database that the configDB setting points to. Three hosts carry a
  // load and "bad" is no object, so the sum expected below is 120 + 80 + 80 = 280.
  Await(Send({.url = "http://" + database.address + "/EU1/server.json?ns=dev-config",
              .method = "PUT",
              .body = R"({"alpha-one":{"ccu":120},"127-0-0-1":{"ccu":80},"x-y":{"ccu":80},"bad":"host"})",
              .headers = {{"Authorization", AsOwner()}}}));
  GameControl::SetServerID("EU1");
  EXPECT_EQ(Await(ServerControl::GetCCU("EU1")), 280);
  EXPECT_EQ(Await(ServerControl::GetCCU("NOWHERE")), 0);
  EXPECT_EQ(Await(ServerControl::GetClientVersion("EU1")), 2);
  // Two hosts share the lowest load of 80. The one expected is 127-0-0-1, with its dashes turned
  // into dots for the address.
  Await(ServerControl::SelectHost());
  EXPECT_EQ(ServerControl::API_SERVER_ADDRESS, "127.0.0.1");
  GameControl::SetServerID("NOWHERE");
  EXPECT_THROW(Await(ServerControl::SelectHost()), Error);
  EXPECT_EQ(alerts.size(), 1u);
}

TEST_F(LocalServer, LeavesNoIndicatorBehindWhenARestartInterrupts) {
  ServerControl::SetServerAddress("127.0.0.1");
  int shown = 0;
  TheSurroundings().showLoading = [&] { ++shown; };
  TheSurroundings().hideLoading = [&] { --shown; };
  // Has to come before the request: with the answer held back, the indicator is still up when
  // Dispose must take it away.
  game->Next("POST /Game/GetTimestamp").Hold();
  TimeControl::GetTimestampStart();
  EXPECT_EQ(shown, 1);
  TimeControl::Dispose();
  EXPECT_EQ(shown, 0);
}

TEST_F(LocalServer, MayBeOutOfReachForAMoment) {  // a phone that wakes has no network yet
  ServerControl::SetServerAddress("127.0.0.1");
  server::ServerOptions options{.seed = 1, .socketPort = 0, .httpPort = httpPort};
  options.peers = {.signIn = PortOf(LocalSignIn()), .database = PortOf(database.address), .owner = OwnersWord()};
  game->Stop();
  // The hook goes before the server it polls; any wait while game is null would otherwise reach
  // through a null pointer.
  between = nullptr;
  game = nullptr;
  auto request = Make<JSONRequest>("Game", "GetTimestamp", false);
  const Task<> asking = request->Send();
  EXPECT_FALSE(WaitFor([&] { return asking.Done(); }, 0.05f));
  // Takes the same HTTP port again, so the request that found nobody there for 0.05 seconds can
  // now finish, and without an alert.
  game = std::make_unique<server::GameServer>(options);
  between = [this] { return game->Poll(); };
  Await(asking);
  EXPECT_TRUE(request->response()->IsSuccess());
  EXPECT_TRUE(alerts.empty());
}

TEST_F(LocalServer, AnswersOverHttpOnceForAllWhoAsk) {
  ServerControl::SetServerAddress("127.0.0.1");
  auto answers = Make<Answers>(), others = Make<Answers>();
  auto request = Make<JSONRequest>("Game", "GetTimestamp", false);
  // Both sends share one exchange with the server, which counts a single call. OnAnswer overwrites
  // its text, so "OKOK" can only come about when both objects were answered.
  request->Send({answers.Get(), &Answers::OnAnswer});
  Await(request->Send({others.Get(), &Answers::OnAnswer}));
  EXPECT_EQ(answers->text + others->text, "OKOK");
  EXPECT_EQ(game->Count("POST /Game/GetTimestamp"), 1);
  EXPECT_EQ(request->Current(), MStateCommon::NONE);

  auto called = Make<JSONRequest>(InvokeData("Game/GetTimestamp"), false);
  Await(called->Send());
  EXPECT_TRUE(called->response()->IsSuccess()) << "from a call, too";

  Await(Make<JSONRequest>("Game", "Nothing", false)->Send({answers.Get(), &Answers::OnAnswer}));
  EXPECT_EQ(alerts.size(), 1u);
  game->Next("POST /Game/GetTimestamp").Hold();
  // The answer is held back beyond the time limit, which brings the second alert; the first came
  // from the call to an unknown method above.
  Await(Make<JSONRequest>("Game", "GetTimestamp", false)->SetTimeout(2)->Send());
  EXPECT_EQ(alerts.size(), 2u);
  EXPECT_TRUE(WaitFor([] { return Awaited() == 0; }, 2)) << "who came too late is awaited no more";

  game->Next("POST /Game/GetTimestamp").Hold();
  request->Send();
  EXPECT_EQ(Awaited(), 1);
  request->Clear();
  EXPECT_TRUE(WaitFor([] { return Awaited() == 0; }, 2)) << "the request is taken back";
  EXPECT_EQ(request->Current(), MStateCommon::NONE);
}

}
