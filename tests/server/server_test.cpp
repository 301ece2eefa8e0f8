/*
 * Scripted visitors play against a real game server in the same process, over real sockets but on
 * a clock that moves only when a test moves it. Most tests join visitors through Servers, which
 * gives them a token and pumps the loops, then send requests and compare answer codes, heard
 * records and the server's own state. After Advance a test has to Run before it looks at what
 * visitors heard, since nothing is delivered while nobody polls. Sheet entries are changed in
 * place to bring about rare cases, and each test has a server of its own, so such changes end with
 * it. Two tests do without Servers: one times the bare server's idle loop, the other drives a lone
 * Connection.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/data/sheets/place_type.h"
#include "server/fights/monsters.h"
#include "server/net/connection.h"
#include "tests/server/servers.h"

using namespace server;
using namespace std::literals;

TEST(GameServer, LetsInWhoTheirTokenNames) {
  Servers servers;
  auto ben = servers.Join("u1");
  ASSERT_EQ(ben->heard.size(), 2u);
  EXPECT_TRUE(Heard(*ben, "LOGIN"));
  // The first frame carries the code of the sign-in, the second the calls that fill the client's
  // models.
  const json::array& calls = ben->heard[1].at("b").at("invoke").as_array();
  std::string order;
  for (auto& call : calls) order += std::string(call.at("args").at(0).as_string()) + " ";
  // This has to stop the test when it fails, because the next step takes the sixth call to be
  // MinoData.
  ASSERT_EQ(order, "LoadData ShopData FriendsData PlaceData ISLAND MinoData ");
  const json::value& character = calls[5].at("args").at(1).at("characterData");
  EXPECT_EQ(character.at("mHP").as_int64(), 105) << "level 1 and the avatar's five";
  EXPECT_EQ(character.at("id").as_string(), "u1");
  EXPECT_EQ(servers.game->PlayerOf("u1")->place->id, "u1");

  struct Case {
    std::string id, token;
  };
  // The stub service believes whatever stands before the bar, so u3 and u4 can only fail by the
  // claims in their tokens: one expired in 1970, the other names a server. With u1 the token is
  // sound but belongs to u2.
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
  Visitor cut(servers.game->Loop(), servers.game->SocketPort(), "u7");
  // The raw string leaves the escape as it is, so the server's JSON parser meets the first half of
  // a surrogate pair without its second. A name cut off like that must not cost the player the
  // sign-in.
  cut.LogIn("u7|" + Token("u7", R"("exp":4102444800,"name":"Mia \ud83d")"));
  servers.RunUntil([&] { return !cut.heard.empty(); });
  EXPECT_EQ(cut.heard[0].at("b").at("code").as_string(), "OK") << "whose name ends in half a letter";
  // The version is read from the loaded sheets, so the test holds when the data changes. A client
  // that differs by one is told so instead of being let in.
  const int now = servers.game->TheWorld().sheets.Version();
  for (int version : {now, now + 1}) {
    Visitor visitor(servers.game->Loop(), servers.game->SocketPort(), "u6");
    visitor.LogIn("u6|" + Token("u6"), version);
    servers.RunUntil([&] { return !visitor.heard.empty(); });
    EXPECT_EQ(visitor.heard[0].at("b").at("code").as_string(), version == now ? "OK" : "DATA_RENEWED");
  }
}

TEST(GameServer, SleepsUntilTheWorldMovesOn) {
  using std::chrono::steady_clock;
  // Port 0 lets the system choose free ports, so that tests can run beside each other.
  GameServer game({.socketPort = 0, .httpPort = 0});
  int turns = 0;
  // This one measures real time: for a second the server may wait whenever Poll finds nothing to
  // do. Fewer than 50 turns means an average sleep of over 20 ms, whereas a loop that never slept
  // would turn many thousands of times.
  for (const auto end = steady_clock::now() + 1s; steady_clock::now() < end; ++turns)
    if (!game.Poll()) game.Wait();
  EXPECT_LT(turns, 50) << "or it costs its owner a share of a core, day and night";
}

TEST(GameServer, LetsOneNewcomerInAMinuteOnceManyHaveCome) {
  Servers servers;
  // Each visitor is dropped as soon as it has joined, so the fifty count as newcomers though none
  // of them is still connected.
  for (int i = 0; i < 50; ++i) servers.Join("u" + std::to_string(i));
  const auto last = servers.Join("last");
  auto impatient = servers.Join("impatient");
  const auto later = servers.Join("later");
  EXPECT_EQ(last->heard.at(0).at("b").at("code").as_string(), "PLAYER_QUEUE");
  // The place counts oneself: last, impatient and later make 3.
  EXPECT_EQ(later->heard.at(0).at("b").at("ext").at("queue").as_int64(), 3);
  // Asks how many have left the queue ahead of later since it joined. The client can subtract this
  // from the place it was first told, here 3, so the number only grows as others give up or are
  // let in.
  const auto gone = [&] {
    later->Send({{"t", 10}, {"r", ""}, {"b", {{"t", "Queue.Pos"}, {"a", json::array()}}}});
    servers.Run();
    return later->Answer("Queue.Pos")->at("data").as_int64();
  };
  EXPECT_EQ(gone(), 0);
  impatient.reset();
  // The server learns that the line is closed only when it polls.
  servers.Run();
  EXPECT_EQ(gone(), 1) << "who doesn't wait any more";
  // Whoever gave up holds no place: last, later and next make 3 again.
  EXPECT_EQ(servers.Join("next")->heard.at(0).at("b").at("ext").at("queue").as_int64(), 3);
  EXPECT_TRUE(Heard(*servers.Join("u7"), "LOGIN")) << "whoever has been here before";
  // One minute frees one place, and it goes to whoever has waited longest. For later the count
  // rises to 2: impatient, who left, and last, who got in.
  servers.game->Advance(60'000);
  servers.Run();
  EXPECT_TRUE(Heard(*last, "LOGIN"));
  EXPECT_FALSE(Heard(*later, "LOGIN"));
  EXPECT_EQ(gone(), 2);
  servers.game->Advance(60'000);
  servers.Run();
  EXPECT_TRUE(Heard(*later, "LOGIN"));
}

// The database is wiped twice under a running server. What the server wrote before is gone then,
// so it must notice the loss and send everything again, also for players like u2 who have changed
// nothing since.
TEST(GameServer, TellsADatabaseThatBeganAnewEverything) {
  const LocalDatabase database;
  Servers servers("", std::stoi(database.address.substr(database.address.find(':') + 1)));
  World& world = servers.game->TheWorld();
  auto ben = servers.Join("u1"), ann = servers.Join("u2");
  // The second time shows that noticing the loss is not something that works only once.
  for (int times = 0; times < 2; ++times) {
    // A write still under way could land after the wipe and bring u2 back by itself.
    servers.RunUntil([&] { return world.cloud.Idle(); });
    world.cloud.Put("data", "", nullptr);
    // With this entry the database is not empty, so emptiness alone can't tell the server that it
    // began anew.
    world.cloud.Put("data", "user_info/u1/name", "Ben");  // he has played on
    world.clock.Advance(60'000);
    // The callback holds its own share of the flag, because a late answer may run when this turn
    // of the loop is long over.
    const auto isKnown = std::make_shared<bool>();  // an answer may come later still
    servers.RunUntil([&] {
      world.cloud.Read("data", "user_info/u2/name", [=](const json::value& name) { *isKnown = name.is_string(); });
      return *isKnown;
    });
    EXPECT_TRUE(*isKnown);
  }
}

TEST(GameServer, ShutsOutWhoIsBanned) {
  const LocalDatabase database;
  Servers servers("", std::stoi(database.address.substr(database.address.find(':') + 1)));
  World& world = servers.game->TheWorld();
  auto ben = servers.Join("u1"), ann = servers.Join("u2");
  // The visitor is captured by reference, so after each new Join this looks at the new connection.
  // It waits for the database first, since a ban is known only once it has been read.
  const auto isOut = [&] {
    servers.RunUntil([&] { return world.cloud.Idle(); });
    return !ben->IsConnected();
  };
  EXPECT_FALSE(isOut());
  // The ban lasts 90 seconds. After the first minute 30 seconds are left, so both the old line and
  // a new one are closed; after the second it has been over for 30 seconds and u1 may stay.
  world.cloud.Put("data", "account/u1/ban", world.clock.Now() + 90'000);
  world.clock.Advance(60'000);
  servers.Run();
  EXPECT_TRUE(isOut()) << "though he has played since before";
  EXPECT_TRUE(ann->IsConnected());
  ben = servers.Join("u1");
  EXPECT_TRUE(isOut());
  world.clock.Advance(60'000);
  ben = servers.Join("u1");
  EXPECT_FALSE(isOut()) << "it is over";
}

// Walks are worked out from start, path and time, not sent step by step, so the test compares the
// server's own reckoning with what the other player is told.
TEST(GameServer, TwoPlayersSeeEachOtherWalk) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"VILLIGE"}), "OK");
  // The order matters to the client: it leaves the old place, gets the model of the new one, and
  // only then is put into it.
  EXPECT_EQ(RecordsIn(*ben), (M::List<std::string>{"LOGIN", "OUT", "IMODEL", "IN", "MF u1"}));
  EXPECT_EQ(servers.Ask(*mia, "Place.Move", {"OPEN", "VILLIGE", 0}), "OK");
  ben->Walk({0, 0}, {{4, 0}});
  servers.Run();
  EXPECT_TRUE(Heard(*mia, "MP u1"));
  servers.game->Advance(500);
  // Half a second brings 2 of the 4 units, so a new player walks 4 units a second. The tests below
  // rest their distances on that.
  EXPECT_NEAR(servers.game->PlayerOf("u1")->At(newYear2026 + 500).x, 2, 0.01);
  // This request names a player in "r", and its answer is looked up under that name instead of the
  // address. It must tell where u1 is in mid-walk, not where the walk began.
  mia->Send({{"t", 8}, {"r", "u1"}, {"b", {{"t", "Place.GetMinoData"}, {"a", json::array{"u1"}}}}});
  servers.Run();
  ASSERT_TRUE(mia->Answer("u1"));
  EXPECT_NEAR(mia->Answer("u1")->at("data").at("characterData").at("pos").at("x").to_number<double>(), 2, 0.01);
  ben->Stop({2, 0});
  servers.Run();
  EXPECT_TRUE(Heard(*mia, "DASH u1"));
  // Mia has heard one DASH already; without this the next check would pass on the old one.
  mia->heard.clear();
  ben->Stop({20, 20});  // nobody walks that far at once
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "DASH u1") && Heard(*mia, "DASH u1"));
  // The refused stop leaves the last accepted position in force, and both players are sent back to
  // it.
  EXPECT_EQ(servers.game->PlayerOf("u1")->from, M::Vec2(2, 0));
}

TEST(GameServer, TellsWhereFoesAreOnceTheClientHasLoaded) {
  Servers servers;
  auto ben = servers.Join("u1");
  Monster& slime = *servers.Of("u1").place->monsters[0];
  // A foe away from its home walks back, which gives the server a walk to tell of. The second foe
  // stays where it is, so nothing may be told of it.
  slime.Stand(slime.from + M::Vec2(12, 0));  // it goes home
  servers.game->Advance(1000);
  servers.Run();
  ben->heard.clear();  // nothing stood there yet
  servers.game->Advance(5000);
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "MP " + slime.id));
  EXPECT_FALSE(Heard(*ben, "MP " + servers.Of("u1").place->monsters[1]->id));
}

TEST(GameServer, LetsNobodyComeFurtherThanTheirPaceAllows) {
  Servers servers;
  auto ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  // Tells whether the server took the walk: it answers one it refuses with a DASH that puts the
  // player back.
  const auto walk = [&](float from, float to) {
    ben->heard.clear();
    ben->Walk({from, 0}, {{to, 0}});
    servers.Run();
    return !Heard(*ben, "DASH u1");
  };
  const float step = player.Speed() / 5;  // what a held stick tells five times a second
  float x = -10;
  player.Stand({x, 0});
  // At 4 units a second, step is 0.8, the way of 200 ms. The pauses are 390 and 10 ms in turn, 400
  // for every two steps, so the average pace is right although every second message comes far too
  // early. After 20 steps, 4 seconds and 16 units have passed, and server and client must agree to
  // within a step.
  for (int i = 0; i < 20; ++i, x += step) {
    EXPECT_TRUE(walk(x, x + player.Speed())) << "the line is now quick, now slow: " << i;
    servers.game->Advance(i % 2 ? 10 : 390);
  }
  EXPECT_NEAR(player.At(servers.game->TheWorld().clock.Now()).x, x, step);

  player.Stand({0, 0});
  servers.game->Advance(60'000);
  // The server still has the player at 0, so starting from 4 uses up the whole second of lead. The
  // clock stands, so starting from 8 right after it would be two seconds ahead.
  EXPECT_TRUE(walk(4, 8));
  EXPECT_FALSE(walk(8, 12)) << "one second ahead is all";
  servers.game->Advance(1'000);
  EXPECT_FALSE(walk(12, 12));
  EXPECT_TRUE(walk(8, 8)) << "who has rested may be ahead again";
  // These walks are started on the server, as when it leads a player to a foe, and not by a
  // message. They fill a second, yet they must not win back the lead.
  for (int i = 0; i < 2; ++i) {  // towards a foe
    const int64_t now = servers.game->TheWorld().clock.Now();
    player.Walk(player.At(now), {player.At(now) + M::Vec2(8, 0)}, now);
    servers.game->Advance(500);
  }
  // The second walk began at from and has covered 2 units in its 500 ms, so this claims to be 1.5
  // ahead. A player with a full lead would be allowed 4.
  EXPECT_FALSE(walk(player.from.x + 3.5f, 12)) << "a walk that the server leads is no rest";
  player.Character()["stateMap"] = {{"STUN", {{"end", 0}, {"value", 0}, {"tick", 0}}}};
  servers.game->Advance(60'000);
  const M::Vec2 here = player.At(servers.game->TheWorld().clock.Now());
  ben->heard.clear();
  // After a minute's rest a single unit would be well within reach, so only the stun can be the
  // reason for the refusal.
  ben->Stop({here.x + 1, 0});
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "DASH u1")) << "who is stunned stands";
  EXPECT_EQ(player.from, here);
}

TEST(GameServer, AnswersEveryRequest) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  struct Case {
    const char* address;
    json::array arguments;
    const char* code;
  };
  // The cases run in this order on one player and build on each other: HONEY is good once and used
  // up the second time, Place.Exit leaves the land entered just before it, and the name taken here
  // is the one Mia is refused below.
  for (auto& [address, arguments, code] :
       std::initializer_list<Case>{{"Game.SetFCM", {nullptr}, "OK"},
                                   {"Game.RedeemCoupon", {"SUGAR"}, "WRONG_COUPON"},
                                   {"Game.RedeemCoupon", {"HONEY"}, "OK"},
                                   {"Game.RedeemCoupon", {"HONEY"}, "USED_COUPON"},
                                   {"Game.GetOtherLoadData", {"u2"}, "OK"},
                                   {"Game.GetOtherLoadData", {"nobody"}, "NOT_FOUND_DATA"},
                                   {"Rank.Power", {5}, "OK"},
                                   {"Rank.Refresh", {}, "OK"},
                                   {"User.ChangeName", {"Ben"}, "OK"},
                                   {"User.ChangeName", {"Big Fool"}, "CAN_NOT_USE_BAN_WORD"},
                                   {"User.ChangeName", {5}, "WRONG_ARGUMENT"},
                                   {"Item.Collect", {"i1"}, "NOT_SUPPORTED"},
                                   {"Place.Move", {"NOWHERE"}, "NOT_FOUND_MAP"},
                                   {"Place.Move", {}, "WRONG_ARGUMENT"},
                                   {"Place.Move", {"ISLAND", "u2", 0}, "OK"},
                                   {"Place.MoveWithChannel", {"VILLIGE", 9}, "NOT_FOUND_MAP"},
                                   {"Place.MoveWithChannel", {"VILLIGE", 1}, "OK"},
                                   {"Place.Exit", {}, "OK"},
                                   {"Place.Follow", {"u2"}, "OK"},
                                   {"Mino.MN", ListOf(json::array{1, 1}), "OK"}})
    EXPECT_EQ(servers.Ask(*ben, address, arguments), code) << address;
  servers.Ask(*mia, "Place.Move", {"REEF"});
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"u2"}), "OK") << "also where players fight each other";
  servers.Ask(*mia, "Place.Move", {"FOREST"});
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"u2"}), "OK") << "also into the forest that friends explore";
  EXPECT_EQ(servers.Of("u1").place, servers.Of("u2").place);
  servers.Ask(*mia, "Place.Exit", {});
  // A reference into the loaded sheet, so a new value counts from the next request on. With room
  // for 1, Mia alone fills her forest and Ben can't follow; with 2 he can.
  int& room = servers.game->TheWorld().sheets.Find<MapAssetData>("FOREST")->maxUser;
  room = 1;
  servers.Ask(*mia, "Place.Move", {"FOREST"});
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"u2"}), "OVERCROWDING") << "she explores another one";
  room = 2;
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"u2"}), "OK");
  EXPECT_EQ(servers.Of("u1").place, servers.Of("u2").place);
  // All but the last two are "Ben" once case, spaces at the end and characters that nobody sees
  // are left out of account. Nobody in this test has asked for the last two, yet they are taken as
  // well.
  for (const char* name : {"Ben", "Ben ", "B\u200Ben\u2060", "B\uFFF9en", "Ben\U0001D159", "bEN", "Old Bram", "bram"})
    EXPECT_EQ(servers.Ask(*mia, "User.ChangeName", {name}), "USED_NAME") << "it looks like somebody else's";
  // The refusal is used up by one request, so the second gets the usual answer.
  servers.game->Next("Rank.Refresh").Refuse("NOT_READY");
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "NOT_READY");
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "OK");
  mia->Leave();
  servers.Run();
  EXPECT_EQ(servers.Ask(*ben, "Place.Follow", {"u2"}), "OK");
  EXPECT_EQ(servers.Of("u1").place->id, "u2") << "who is away is visited at home";
}

TEST(GameServer, ClosesWhoBreaksTheRulesAndLetsTheOthersPlay) {
  Servers servers;
  auto mia = servers.Join("u2");
  // The suffix s keeps the zero bytes, at the first of which a plain literal would end as a
  // string. The last four are framed properly, so it is what they hold that is wrong: a list, no
  // JSON, an unknown "t" and a body without a frame type.
  for (std::string bad : {"\0\0\0\1{"s, "\x7f\0\0\0"s, "\0\2\0\0{"s, M::PackFrame("[1]"), M::PackFrame("nothing"),
                          M::PackFrame(R"({"t":99})"), M::PackFrame(R"({"b":{"t":"Rank.Refresh"}})")}) {
    Visitor stranger(servers.game->Loop(), servers.game->SocketPort(), "x");
    stranger.SendBytes(bad);
    servers.Run();
    EXPECT_FALSE(stranger.IsConnected()) << bad;
  }
  Visitor silent(servers.game->Loop(), servers.game->SocketPort(), "x");
  // The server must have taken in the connection before the clock moves, or its 20 seconds would
  // not have begun.
  servers.Run();
  servers.game->Advance(20'000);
  servers.Run();
  EXPECT_FALSE(silent.IsConnected());
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "OK");
  // A single long jump looks like a machine that was suspended, and then the silence is not the
  // player's fault. Only the 120 seconds after it, with the server awake, count against her.
  servers.game->Advance(640'000);
  servers.Run();
  EXPECT_TRUE(mia->IsConnected()) << "perhaps this machine has slept";
  servers.game->TheWorld().clock.Sleep(600'000);
  servers.Run();
  EXPECT_TRUE(mia->IsConnected()) << "it sleeps again before she could say anything";
  servers.game->Advance(120'000);
  servers.Run();
  EXPECT_FALSE(mia->IsConnected());
}

TEST(GameServer, WaitsNotForeverForWhoeverNeverReads) {
  struct : Connection::Listener {
    void OnFrame(Connection&, const json::object&) override {}
    void OnClosed(Connection&, std::string_view) override {}
  } listener;
  Clock clock(newYear2026);
  boost::asio::io_context io;
  tcp::acceptor door(io, {boost::asio::ip::address_v4::loopback(), 0});
  tcp::socket sleeper(io);
  // The system completes the connection while it waits in the acceptor's queue, so one thread can
  // connect first and accept afterwards.
  sleeper.connect(door.local_endpoint());
  std::shared_ptr<Connection> connection(new Connection(door.accept(), clock, listener));
  const std::weak_ptr<Connection> line = connection;
  // 7 MiB is meant to be more than the system's buffers take in, so a part stays unsent as long as
  // the other end reads nothing.
  connection->SendBytes(std::string(7 << 20, 'x'));
  connection->Close("enough");
  // From here on only the connection's own unfinished work keeps it alive, and the weak pointer
  // shows when that ends.
  connection.reset();
  io.poll();
  EXPECT_FALSE(line.expired()) << "they may still read it";
  clock.Advance(20'000);
  io.poll();
  EXPECT_TRUE(line.expired());
}

TEST(GameServer, FindsEverybodyAgainAfterARestart) {
  // The process id keeps test runs at the same time out of each other's saves.
  auto folder = std::filesystem::temp_directory_path() / ("honeytide-server-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  {
    Servers servers((folder / "players.json").string());
    auto ben = servers.Join("u1");
    servers.Ask(*ben, "User.ChangeName", {"Ben"});
    servers.Ask(*ben, "Place.Move", {"VILLIGE"});
    ben->Stop({1, 0});
    servers.Run();
    // The visitor was made with the loop of the game that Start replaces, so it has to go first.
    ben.reset();
    servers.Start();
    auto again = servers.Join("u1");
    EXPECT_EQ(servers.game->PlayerOf("u1")->name, "Ben");
    EXPECT_EQ(servers.game->TheWorld().Named("Bеn"), servers.game->PlayerOf("u1")) << "with a Russian e";
    EXPECT_EQ(servers.game->PlayerOf("u1")->place->id, "VILLIGE_0");
    EXPECT_EQ(servers.game->PlayerOf("u1")->from, M::Vec2(1, 0));
  }
  // The server has ended with the block above and no longer needs its saves.
  std::filesystem::remove_all(folder);
}

TEST(GameServer, TellsOfTheEventsThatRunNow) {
  Servers servers;
  auto ben = servers.Join("u1");
  json::value& events = servers.Of("u1").Model("LoadData").at("period");
  ASSERT_TRUE(events.as_object().contains("SUN"));
  const json::object done{{"S1", {{"value", 3}}}};
  // Both events ended long ago by this account. The sheets still run SUN, so the next sign-in must
  // give it a new end and keep its missions, while OLD, which they don't run, is dropped.
  events = {{"OLD", {{"end", 1}, {"mission", done}}}, {"SUN", {{"end", 1}, {"mission", done}}}};
  ben.reset();
  // Without this the server might take the new sign-in while the old line still counts as open.
  servers.Run();
  ben = servers.Join("u1");
  const json::object& told = servers.Of("u1").Model("LoadData").at("period").as_object();
  EXPECT_FALSE(told.contains("OLD"));
  EXPECT_EQ(told.at("SUN").at("mission"), json::value(done)) << "what they have done stays";
  EXPECT_GT(told.at("SUN").at("end").to_number<int64_t>(), newYear2026);
}

TEST(GameServer, FillsOneChannelAfterTheOther) {
  Servers servers;
  auto reef = servers.game->TheWorld().sheets.Find<MapAssetData>("REEF");
  reef->maxUser = 1;
  // Two channels, 0 and 1, with room for one each. Ann and Ben fill them, so Cat gets channel 2,
  // beyond the configured number, though she asked for 0.
  reef->channel["ASIA1"] = 2;
  const auto ann = servers.Join("ann"), ben = servers.Join("ben"), cat = servers.Join("cat");
  EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"REEF"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"REEF"}), "OK");
  EXPECT_EQ(servers.Ask(*cat, "Place.MoveWithChannel", {"REEF", 0}), "OK") << "no crowd closes a land";
  const auto channel = [&](const char* user) { return servers.Of(user).place->channel; };
  EXPECT_EQ(channel("ann"), 0);
  EXPECT_EQ(channel("ben"), 1);
  EXPECT_EQ(channel("cat"), 2);
  EXPECT_EQ(servers.Ask(*ann, "Place.Exit", {}), "OK");
  // Ann's exit has emptied channel 0. A full channel asked for by number is refused while another
  // has room; a new one is opened only when none has.
  EXPECT_EQ(servers.Refused(*ann, "Place.MoveWithChannel", {"REEF", 1}), "OVERCROWDING") << "there is room beside it";
  reef->maxUser = 2;
  EXPECT_EQ(servers.Ask(*ann, "Place.Follow", {"cat"}), "OK");
  EXPECT_EQ(channel("ann"), 2);
  EXPECT_EQ(servers.Ask(*ann, "Place.Exit", {}), "OK");
  // Even a limit of 0 lets the first one in, or the land could never be entered.
  reef->maxUser = 0;
  EXPECT_EQ(servers.Ask(*ann, "Place.Move", {"REEF"}), "OK") << "an empty one has room";
  EXPECT_EQ(channel("ann"), 0);
  reef->channel["ASIA1"] = 0;
  // Cat is still in channel 2, but with no channels configured even one that exists can't be asked
  // for.
  EXPECT_EQ(servers.Refused(*ann, "Place.MoveWithChannel", {"REEF", 2}), "NOT_FOUND_MAP") << "closed to everybody";
}

TEST(GameServer, GivesEachOfACrowdRoom) {
  Servers servers;
  servers.tutorial = true;
  // The constructor has already started a game without the tutorial, and the setting is read only
  // on Start. With it newcomers begin in the village, all in the same place.
  servers.Start();
  // The visitors are kept, since whoever is dropped would leave the village and make room.
  M::List<std::unique_ptr<Visitor>> crowd;
  for (int i = 0; i < 34; ++i) crowd.push_back(servers.Join("u" + std::to_string(i)));
  const Place& village = *servers.Of("u0").place;
  EXPECT_EQ(village.people.size(), crowd.size());
  for (auto& [name, one] : village.people) {
    for (auto& [otherName, other] : village.people)
      if (one != other) EXPECT_GE(glm::distance(one->from, other->from), 1) << name << " " << otherName;
    for (auto& [spot, thing] : village.map->mapData.spotDataMap)
      EXPECT_GE(glm::distance(one->from, M::Vec2(thing.pos)), 1) << name << " " << thing.fix;
  }
}

TEST(GameServer, KeepsNoRunForWhoHasGone) {
  Servers servers;
  M::List<std::unique_ptr<Visitor>> back;
  for (const char* user : {"u1", "u2"}) {
    auto visitor = servers.Join(user);
    ASSERT_EQ(servers.Ask(*visitor, "Place.Move", {"STORY", "ISLAND", 1}), "OK");
    visitor.reset();
    servers.Run();
    back.push_back(servers.Join(user));
    // The run is over once its player has gone: they come back in the village, with nothing left
    // of the exploration.
    EXPECT_EQ(servers.Of(user).place->map->key, "VILLIGE");
    EXPECT_TRUE(servers.Of(user).Model("ExplorationData").empty());
  }
  const auto areApart = [&] { return glm::distance(servers.Of("u1").from, servers.Of("u2").from) > 1; };
  EXPECT_TRUE(areApart()) << "nobody stands in the other";
  // Each leaves and returns while the other stands still, in both orders, so the place given on
  // arrival must take account of whoever is there already.
  for (auto& visitor : {back[1].get(), back[0].get()}) {
    servers.Ask(*visitor, "Place.Move", {"ISLAND"});
    servers.Ask(*visitor, "Place.Move", {"VILLIGE"});
    EXPECT_TRUE(areApart()) << visitor->id;
  }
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
  // The clock stands, so Ben is still at the start, 6.1 units from the tree. What counts is where
  // his walk leads.
  ben->Walk({0, 0}, {{-3.5, 5}});  // on the way is near enough
  servers.Run();
  EXPECT_EQ(use("t9", "TREE", 0), "NOT_FOUND_DATA");
  EXPECT_EQ(use("t1", "BONFIRE", 0), "NOT_FOUND_DATA");
  EXPECT_EQ(use("t1", "TREE", 7), "WRONG_ARGUMENT");
  EXPECT_EQ(use("t1", "TREE", 0), "OK");
  EXPECT_TRUE(Heard(*mia, "COLLECT_RESULT u1")) << "the wood flies for everybody";
  EXPECT_EQ(wood(), 6);
  EXPECT_TRUE(Heard(*mia, "IFIELD")) << "the tree rests for everybody";
  EXPECT_EQ(use("t1", "TREE", 0), "NOT_READY");
  // This ends the tree's rest and also brings Ben there, about 1.5 seconds away, so that his next
  // walk starts where the server has him.
  servers.game->Advance(5'000);
  EXPECT_EQ(use("t1", "TREE", 0), "OK");
  ben->Walk({-3.5, 5}, {{2, -3}});
  servers.Run();
  // In 2 seconds he covers 8 of the 9.7 units to the fire.
  servers.game->Advance(2'000);
  EXPECT_EQ(use("b1", "BONFIRE", 1), "OK");
  // There were 6 before the second felling too, so the fire has used up what that brought.
  EXPECT_EQ(wood(), 6) << "the fire has taken one";
  const auto& missions = servers.Of("u1").Model("MissionSetData").at("missionDataMap").at("0").at("dataMap");
  EXPECT_EQ(missions.at("D_LOOT").at("value"), 2) << "who rests gathers nothing";
}

TEST(GameServer, LeavesNothingOfWhatItRefuses) {
  Servers servers;
  auto ben = servers.Join("u1");
  // The event's first choice gets a price that Ben can pay and a result that he can't have.
  // Refused compares his whole state, so it would show if the wood were taken before the result is
  // checked.
  auto& cave = servers.game->TheWorld().sheets.Find<EventAssetData>("CAVE")->resultList[0];
  cave.use = {{"REMOVE_ITEM", "WOOD", "1"}};
  cave.results[0].value = "7";  // it costs, and leads where nobody may go yet
  ben->Walk({0, 0}, {{13, 6}});
  servers.Run();
  servers.game->Advance(3'000);
  EXPECT_EQ(servers.Refused(*ben, "Event.Process", {"g1", "CAVE", 0, ""}), "NOT_ENOUGH_STEP");
}

TEST(GameServer, PushesWhatARequestBringsThatWaitsForNoAnswer) {
  Servers servers;
  auto ben = servers.Join("u1");
  // This frame type carries no "r" to answer to, so the outcome arrives as a record, and a refusal
  // adds no frame at all.
  ben->Send({{"t", 3}, {"b", {{"t", "Mino.MN"}, {"a", ListOf(json::array{1, 1})}}}});
  servers.Run();
  EXPECT_TRUE(Heard(*ben, "MN u1"));
  const size_t heard = ben->heard.size();
  ben->Send({{"t", 3}, {"b", {{"t", "Mino.MN"}, {"a", json::array{}}}}});
  servers.Run();
  EXPECT_EQ(ben->heard.size(), heard) << "a refusal stays silent";
}

TEST(GameServer, KeepsWhatIsLimitedOrSomebodyElses) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  servers.Ask(*mia, "Place.Move", {"ISLAND", "u1", 0});
  auto tree = servers.game->TheWorld().sheets.Find<EventAssetData>("TREE");
  tree->limit = 1;
  // Without a rest between uses, the second refusal can come only from the limit.
  tree->delay = 0;
  tree->permission[PLACE_TYPE::ISLAND] = PERMISSION::OWN;
  // Both stand at the tree, so distance can't be why either is refused.
  for (const char* user : {"u1", "u2"}) servers.Of(user).Stand({-3.5f, 5});
  const json::array fell{"t1", "TREE", 0, ""};
  EXPECT_EQ(servers.Refused(*mia, "Event.Process", fell), "PERMISSION_DENIED");
  EXPECT_EQ(servers.Ask(*ben, "Event.Process", fell), "OK");
  EXPECT_EQ(RecordsIn(*ben).back(), "LIMIT");
  EXPECT_EQ(servers.Refused(*ben, "Event.Process", fell), "ALREADY_DONE");
  EXPECT_EQ(servers.Refused(*ben, "Event.Hold", {"t1"}), "NOT_FOUND_DATA") << "trees have roots";
  // Only what the sheet marks with this action can be carried. The permission set above doesn't
  // cover carrying: Mia may hold the tree although it isn't hers to fell.
  tree->action = "HOLD";
  EXPECT_EQ(servers.Ask(*ben, "Event.Hold", {"t1"}), "OK");
  EXPECT_EQ(servers.Ask(*mia, "Event.Hold", {"t1"}), "NOT_READY") << "one has it already";
  EXPECT_EQ(servers.Ask(*mia, "Event.Put", {"t1"}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Ask(*ben, "Event.Put", {"t1"}), "OK");
  const json::object& thing = servers.Of("u1").place->spots.at("t1").as_object();
  // A thing is put down 1.4 to the right of its holder and 0.2 lower, here at (-2.1, 4.8). The
  // sums are made in float, as exact equality with the stored numbers needs.
  EXPECT_EQ(thing.at("pos"), (json::array{-3.5f + 1.4f, 5.0f - 0.2f}));
  EXPECT_EQ(servers.Ask(*mia, "Event.Hold", {"t1"}), "OK");
  servers.Of("u2").Stand({1, 1});
  EXPECT_EQ(servers.Ask(*mia, "Place.Exit", {}), "OK");
  // Leaving counts as putting down: from where she stood at (1, 1) it lands at (2.4, 0.8), and
  // nobody holds it any more.
  EXPECT_EQ(thing.at("pos"), (json::array{1.0f + 1.4f, 1.0f - 0.2f})) << "who leaves puts it down, too";
  EXPECT_EQ(thing.at("holderid"), "");
}

TEST(GameServer, RefusesWhatALittleWaitingWouldCost) {
  Servers servers;
  auto ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  const json::array grove{"SINGLE", "SINGLE_GROVE", 0}, fell{"t1", "TREE", 0, ""};
  // Each entry puts the player beside the tree again, so the second attempt can't fail for
  // distance.
  const auto enter = [&] {
    EXPECT_EQ(servers.Ask(*ben, "Place.Move", grove), "OK");
    player.Stand({-12, 5});
  };
  enter();
  EXPECT_EQ(servers.Ask(*ben, "Event.Process", fell), "OK");
  servers.Ask(*ben, "Place.Exit", {});
  enter();
  // The clock hasn't moved since the felling, so leaving and coming back must not wake the tree
  // early.
  EXPECT_EQ(servers.Refused(*ben, "Event.Process", fell), "NOT_READY") << "the grove is as it was left";

  EXPECT_EQ(servers.Ask(*ben, "Place.Move", {"STORY", "ISLAND", 1}), "OK");
  player.harmed = servers.game->TheWorld().clock.Now();
  EXPECT_EQ(servers.Refused(*ben, "Exploration.RestWithAD", {}), "NOT_READY") << "nobody rests in a fight";
  // Dating the blow back by 10 seconds stands for waiting that long, without letting the foes move
  // on meanwhile.
  player.harmed -= 10'000;
  EXPECT_EQ(servers.Ask(*ben, "Exploration.RestWithAD", {}), "OK");

  // The spot is there but has no events, so asking it for TREE must be refused like an unknown
  // spot.
  player.place->spots["k1"] = {{"spot", "k1"}, {"area", 0}, {"ev", json::object()}};
  EXPECT_EQ(servers.Refused(*ben, "Event.Process", {"k1", "TREE", 0, ""}), "NOT_FOUND_DATA") << "a skill lies there";
}
