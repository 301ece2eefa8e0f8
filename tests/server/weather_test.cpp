// What the server survives, whoever or whatever ails.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <boost/asio/post.hpp>

#include "lib/core/util/text.h"
#include "tests/server/servers.h"

namespace server {

namespace {

TEST(Weather, ALineThatStandsStillEndsAfterTheWorkUnderWay) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  World& world = servers.game->TheWorld();
  // Nine mebibytes that mia doesn't read are more than may wait on her line. The line is given up,
  // but she leaves her place only once the loop runs, so a `Tell` under way still finds her there.
  // The player stays known, hence two.
  servers.game->Of("u2")->SendBytes(std::string(9 << 20, ' '));
  EXPECT_TRUE(servers.Of("u2").place) << "whoever told them something may be in the middle of it";
  World::Tell(*servers.Of("u2").place, {json::object{{"type", "OUT"}}});
  servers.Run();
  EXPECT_FALSE(servers.Of("u2").place);
  EXPECT_EQ(world.players.size(), 2u);
  EXPECT_EQ(servers.Ask(*ben, "Rank.Refresh", {}), "OK");
}

TEST(Weather, AVisitorWhoCantReadEndsAlone) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  // NaN isn't JSON, so her side fails on reading it and her line closes.
  servers.game->Of("u2")->SendBytes(M::PackFrame(R"({"x":NaN})"));
  servers.Run();
  EXPECT_FALSE(mia->IsConnected());
  EXPECT_EQ(servers.Ask(*ben, "Rank.Refresh", {}), "OK");
}

TEST(Weather, WithoutOpenFilesTheWorldGoesOn) {
#if __has_feature(address_sanitizer)
  GTEST_SKIP() << "the sanitizers look at memory through files of their own";
#endif
  Servers servers;
  auto ben = servers.Join("u1");
  boost::asio::io_context io;
  tcp::socket late(io);
  // Opened before the limit falls, as it needs a number itself. A new file gets the lowest free
  // number, so those below are taken, and a limit one above it leaves none. Only the soft limit is
  // lowered, so it can be raised again.
  late.open(tcp::v4());
  rlimit before{};
  getrlimit(RLIMIT_NOFILE, &before);
  const rlimit none{.rlim_cur = static_cast<rlim_t>(late.native_handle()) + 1, .rlim_max = before.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  // The system completes the connection by itself, while the server has no number left to accept
  // it with.
  late.connect({boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(servers.game->SocketPort())});
  servers.Run();
  EXPECT_EQ(servers.Ask(*ben, "Rank.Refresh", {}), "OK");
  setrlimit(RLIMIT_NOFILE, &before);
  late.send(boost::asio::buffer(M::PackFrame(R"({"t":1})")));
  servers.RunUntil([&] { return late.available() > 0; });
  EXPECT_GT(late.available(), 0u) << "who waited is let in";
}

TEST(Weather, ARichPlayerSlowsNobody) {
  Servers servers;
  auto ben = servers.Join("u1");
  json::object& things = servers.Of("u1").Model("InventoryData").at("changeableItemDic").as_object();
  for (int i = 100; i < 6100; ++i) {
    const std::string id = "i" + std::to_string(i);
    json::object thing = things.at("i1").as_object();  // a copy first: what `things` holds moves as it grows
    thing["id"] = id;
    things[id] = thing;
  }
  constexpr int requests = 50;
  ben->heard.clear();
  for (int i = 0; i < requests; ++i) ben->Ask("Item.Lock", {"i1", i % 2 == 0});
  const std::clock_t start = std::clock();  // of this program, however busy the machine is
  servers.RunUntil([&] { return ben->heard.size() == requests; });
  EXPECT_EQ(ben->heard.size(), requests);
  // Allows 5 ms of processor time for each request, 250 ms for the fifty.
  EXPECT_LT(std::clock() - start, requests * 5 * CLOCKS_PER_SEC / 1000);  // 0.1 ms each is usual
}

TEST(Weather, MadeUpLogInsKeepNobodyOut) {
  Servers servers;
  servers.ignored = "u1";
  Visitor slow(servers.game->Loop(), servers.game->SocketPort(), "u1");
  slow.LogIn("u1|" + Token("u1"));
  for (int i = 0; i < 100; ++i) Visitor(servers.game->Loop(), servers.game->SocketPort(), "u3").LogIn("nonsense");
  EXPECT_TRUE(Heard(*servers.Join("u2"), "LOGIN"));
  // There were 102 log-ins, but only two look-ups, for u1 and u2: the nonsense was turned away
  // before that.
  EXPECT_EQ(servers.lookups, 2);
}

TEST(Weather, WhoAsksWithoutEndWaits) {
  Servers servers;
  auto ben = servers.Join("u1"), mia = servers.Join("u2");
  const auto heard = [&] { return servers.game->Count("Mino.S"); };
  // Returns how many of his requests were handled in this one run, which may be fewer than were
  // sent.
  const auto ask = [&](int times) {
    const int before = heard();
    for (int i = 0; i < times; ++i) ben->Stop({0, 0});
    servers.Run();
    return heard() - before;
  };
  for (int second = 0; second < 20; ++second) {
    EXPECT_EQ(ask(25), 25);
    servers.game->Advance(1000);
  }
  EXPECT_EQ(ask(50), 50) << "the line stood still for a moment";
  const int before = heard();
  for (int i = 0; i < 50; ++i) ben->Stop({0, 0});
  for (int i = 0; i < 5; ++i) mia->Ask("Rank.Refresh", {});
  servers.letterbox.AwaitLetter();
  // Goes on step by step until her first request is counted, at most 1000 steps. By then fewer
  // than ten of his fifty may have had their turn.
  for (int i = 0; i < 1000 && !servers.game->Count("Rank.Refresh"); ++i) servers.game->Loop().poll_one();
  EXPECT_LT(heard() - before, 10) << "she has her turns between his";
  mia->Leave();
  servers.Run();
  EXPECT_EQ(servers.game->Count("Rank.Refresh"), 5) << "though she reads no answer";
  mia = servers.Join("u2");
  // Worked out before the flood, so it includes all 900. Fewer than 300 are handled at once; the
  // rest wait, and the forty seconds below must bring every one of them.
  const int all = heard() + 900;
  EXPECT_LT(ask(900), 300);
  EXPECT_EQ(servers.Ask(*mia, "Rank.Refresh", {}), "OK");
  for (int second = 0; second < 40; ++second) {
    servers.game->Advance(1000);
    servers.Run();
  }
  EXPECT_EQ(heard(), all);
}

TEST(Weather, WhatWaitsGoesTogether) {
  Servers servers;
  auto ben = servers.Join("u1");
  // A thousand messages in fewer than 100 steps means that more than ten go out in a step on
  // average.
  for (int i = 0; i < 1000; ++i) servers.game->Of("u1")->Send({{"t", 1}});
  int steps = 0;
  while (servers.game->Loop().poll_one()) ++steps;
  EXPECT_LT(steps, 100);
}

TEST(Weather, TheWorldMovesOnWhoeverSpeaksWithoutAPause) {
  std::function<void()> speak;  // outlives the servers, who still hear its last word
  Servers servers;
  // Each call posts the next, so the loop has work without end. `Poll` must still return and let
  // the clock have its turn.
  speak = [&] { boost::asio::post(servers.game->Loop(), speak); };
  speak();
  bool isDue = false;
  servers.game->TheWorld().clock.After(0, [&] { isDue = true; });
  servers.game->Poll();
  EXPECT_TRUE(isDue);
  // Ends the chain: the call still waiting posts this empty one, which posts nothing more.
  speak = [] {};
}

TEST(Weather, WhatStrangersSayStaysInItsLineOfTheLog) {
  Servers servers;
  auto ben = servers.Join("u1");
  M::List<std::string> lines;
  M::LogTo([&](M::Level, std::string_view line) { lines.emplace_back(line); });
  const std::string odd = "x\n\x1b[2J\u009b2J";
  servers.Ask(*ben, odd, {odd});
  Visitor(servers.game->Loop(), servers.game->SocketPort(), odd).LogIn("nonsense");
  servers.RunUntil([&] { return lines.size() >= 2; });
  // Comes before the checks, as the function holds `lines` by reference and a failed ASSERT leaves
  // the test at once.
  M::LogTo(nullptr);
  ASSERT_EQ(lines.size(), 2u);
  for (auto& line : lines) EXPECT_EQ(M::MUtilString::OneLine(line), line);
}

TEST(Weather, NothingIsKeptOfMadeUpAddresses) {
  Servers servers;
  tcp::socket line(servers.io);
  line.connect({boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(servers.game->HttpPort())});
  const auto countOf = [&](const std::string& address) {
    const std::string request = address + " HTTP/1.1\r\nsession: x\r\nid: x\r\nContent-Length: 0\r\n\r\n";
    line.send(boost::asio::buffer(request));
    servers.RunUntil([&] { return line.available() > 0; });
    // Takes all that has arrived, so that the next wait isn't ended by what is left of this
    // answer.
    std::string answer(line.available(), ' ');
    line.receive(boost::asio::buffer(answer));
    return servers.game->Count(address);
  };
  EXPECT_EQ(countOf("POST /Game/GetTimestamp"), 1);
  for (const char* made : {"POST /x", "POST /dev/x", "GET /static/x", "GET /x/y"}) EXPECT_EQ(countOf(made), 0) << made;
}

TEST(Weather, TimeNeverGoesBack) {
  const Clock clock;
  EXPECT_EQ(clock.Follow(5000, 10), 5000);
  // The greater of what the device says and the last time plus what has passed since: 5000 + 100
  // beats 1000, and later 9000 beats 5200.
  EXPECT_EQ(clock.Follow(1000, 110), 5100) << "the device was set back";
  EXPECT_EQ(clock.Follow(9000, 210), 9000);
}

TEST(Weather, WhatIsRepeatedGoesOnAfterAnError) {
  Clock clock(newYear2026);
  int times = 0;
  clock.Each(1000, [&] {
    // Thrown the first time only. It must neither get out of `Advance` nor end the repetition, so
    // the second and third calls still come.
    if (++times == 1) throw std::runtime_error("an unreadable number");
  });
  clock.Advance(3000);
  EXPECT_EQ(times, 3);
}

}

}
