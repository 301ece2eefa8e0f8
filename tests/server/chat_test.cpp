/*
 * Checks who hears what a player publishes, what the server drops, and how it slows down those who
 * publish too much. Visitors send frames with a type, an address and a body; after servers.Run()
 * the tests look through the frames received, where a field h marks what somebody published. The
 * limits run on the game's clock, so the tests move it on with Advance instead of waiting.
 */
#include <gmock/gmock.h>

#include "game/data/sheets/asset_items.h"
#include "server/economy/goods.h"
#include "tests/server/servers.h"

namespace server {

namespace {

constexpr int toAll = 6, toChannel = 7, toOne = 9;

// Who of all hears what `sender` publishes.
std::string Heard(Servers& servers, Visitor& sender, const M::List<Visitor*>& all, json::object frame) {
  // What was heard on joining or in the case before must not count. A name is added for each
  // frame, so one that arrives twice shows as well.
  for (auto* visitor : all) visitor->heard.clear();
  sender.Send(frame);
  servers.Run();
  std::string who;
  for (auto* visitor : all)
    for (auto& heard : visitor->heard)
      if (heard.contains("h") && heard.at("h").at("id").as_string() == sender.id) who += visitor->id + " ";
  return who;
}

}

TEST(Chat, ReachesWhomItIsMeantFor) {
  Servers servers;
  const auto ann = servers.Join("ann"), ben = servers.Join("ben"), far = servers.Join("far");
  for (auto* visitor : {ann.get(), ben.get()}) visitor->Travel("VILLIGE");
  servers.Run();
  // ann now shares a place with ben and a guild with far, so a message to either has one who hears
  // it and one who doesn't.
  for (const char* member : {"ann", "far"}) servers.Of(member).Mino()["guild"] = "g1";
  const M::List<Visitor*> all{ann.get(), ben.get(), far.get()};
  const json::object hi{{"d", "hi"}}, won{{"e", {{"TYPE", "PVP_W"}, {"T", "Bo"}}}};
  // One letter under 24 accents: 25 code points that show as a single character. It is refused,
  // while the family below, 11 code points in one character, goes through.
  std::string tower = "e";
  for (int i = 0; i < 24; ++i) tower += "\u0301";
  const struct {
    json::object frame;
    std::string who;
  } cases[] = {{{{"t", toChannel}, {"a", "CHAT"}, {"b", hi}}, "ann ben "},
               {{{"t", toChannel}, {"a", "CHAT"}, {"c", "VILLIGE_0"}, {"b", hi}}, ""},
               {{{"t", toAll}, {"a", "CHAT"}, {"b", hi}}, ""},
               {{{"t", toAll}, {"a", "CHAT_S"}, {"b", hi}}, "ann ben far "},
               {{{"t", toAll}, {"a", "CHAT_S"}, {"b", won}}, "ann ben far "},
               {{{"t", toAll}, {"a", "CHAT_S"}, {"b", {{"e", {{"TYPE", "PVP_W"}, {"T", "a\nb"}}}}}}, ""},
               {{{"t", toAll}, {"a", "CHAT_S"}, {"b", {{"e", {{"TYPE", "ITEM"}, {"KEY", "SWORD_9"}}}}}}, ""},
               {{{"t", toChannel}, {"a", "CHAT_G"}, {"c", "G_g1"}, {"b", hi}}, "ann far "},
               {{{"t", toChannel}, {"a", "CHAT_G"}, {"c", "G_g2"}, {"b", hi}}, ""},
               {{{"t", toOne}, {"a", "CHAT_P"}, {"r", "far"}, {"b", hi}}, "far "},
               {{{"t", toChannel}, {"a", "ANIM"}, {"b", {{"d", "M1"}}}}, "ann ben "},
               {{{"t", toChannel}, {"a", "OTHER"}, {"b", hi}}, ""},
               {{{"t", toChannel},
                 {"a", "CHAT"},
                 {"b", {{"d", "👨🏿‍👩🏿‍👧🏿‍👦🏿 ที่นี้ \u1112\u1161\u11ab"}}}},
                "ann ben "},
               {{{"t", toChannel}, {"a", "CHAT"}, {"b", {{"d", tower}}}}, ""},
               {{{"t", toChannel}, {"a", "CHAT"}, {"b", {{"d", "two\nlines"}}}}, ""},
               {{{"t", toChannel}, {"a", "CHAT"}, {"b", {{"d", "you f o o l"}}}}, ""},
               {{{"t", toChannel}, {"a", "CHAT"}, {"b", {{"d", 7}}}}, ""},
               {{{"t", toChannel}, {"a", "CHAT"}}, ""}};
  for (auto& [frame, who] : cases) {
    // Enough time between the cases that the limit on frequent talk doesn't swallow a frame and
    // look like a refusal of its content.
    servers.game->Advance(10'000);
    EXPECT_EQ(Heard(servers, *ann, all, frame), who) << json::serialize(frame);
  }
  const std::string flood(60'000, 'x');
  Heard(servers, *ann, all, {{"t", toOne}, {"a", "CHAT_P"}, {"r", "far"}, {"c", flood}, {"b", hi}});
  EXPECT_FALSE(far->heard.at(0).contains("c")) << "a whisper is to no channel";
}

TEST(Chat, TellsEverybodyOfALegend) {
  Servers servers;
  const auto ann = servers.Join("ann"), ben = servers.Join("ben");
  ben->heard.clear();
  World& world = servers.game->TheWorld();
  // Raised in the sheet itself, so that the Give below holds one thing that is news, the sword,
  // and one that is not, the wood.
  world.sheets.Find<ItemAssetData>("SWORD_1")->grade = "LEGEND";
  {
    Changes changes(world, servers.Of("ann"));
    Give(world, changes, M::Dict<std::string, int>{{"SWORD_1", 1}, {"WOOD", 5}});
  }
  servers.Run();
  M::List<std::string> news;
  for (auto& frame : ben->heard)
    if (frame.contains("h")) news.push_back(json::serialize(frame.at("b")));
  EXPECT_THAT(news, testing::ElementsAre(R"({"e":{"TYPE":"ITEM","KEY":"SWORD_1","S":"ann"}})"));
}

TEST(Chat, TellsTheNewsOfOnePlayerBitByBit) {
  Servers servers;
  const auto ann = servers.Join("ann"), ben = servers.Join("ben");
  const auto heardBy = [&](Visitor& visitor) {  // since the last time
    servers.Run();
    // Takes the frames away, so that the next count starts from nothing.
    const auto heard = std::exchange(visitor.heard, {});
    return std::ranges::count_if(heard, [](auto& frame) { return frame.contains("h"); });
  };
  heardBy(*ann);
  heardBy(*ben);
  for (int i = 0; i < 100; ++i)
    Announce(servers.game->TheWorld(), servers.Of("ann"), {{"TYPE", "ITEM"}, {"KEY", std::to_string(i)}});
  EXPECT_EQ(heardBy(*ann), 100) << "her own at once";
  // One goes out at once, then up to eight with each minute: 1 + 8 + 8 + 8 + 8 + 7 = 40 of the
  // 100. The other 60 have grown too old by then and are dropped.
  for (const int more : {1, 8, 8, 8, 8, 7, 0}) {
    EXPECT_EQ(heardBy(*ben), more) << "after five minutes it is no news";
    servers.game->Advance(60'000);
  }
  // With nothing left waiting, a single piece of news goes out at once again.
  Announce(servers.game->TheWorld(), servers.Of("ann"), {{"TYPE", "ITEM"}, {"KEY", "1"}});
  EXPECT_EQ(heardBy(*ben), 1);
}

TEST(Chat, SilencesWhoFloodsIt) {
  Servers servers;
  const auto ann = servers.Join("ann"), ben = servers.Join("ben");
  const auto heard = [&](int type, const char* address, int times) {
    ben->heard.clear();
    for (int i = 0; i < times; ++i) ann->Send({{"t", type}, {"a", address}, {"r", "ben"}, {"b", {{"d", "hi"}}}});
    servers.Run();
    return std::count_if(ben->heard.begin(), ben->heard.end(), [](auto& frame) { return frame.contains("h"); });
  };
  EXPECT_EQ(heard(toOne, "CHAT_P", 30), 20);
  servers.game->Advance(10'000);
  EXPECT_EQ(heard(toAll, "CHAT_S", 10), 8);
  // 70 and 50 seconds make up the two minutes, and the vain try in between doesn't lengthen them.
  // The silence is for talk to all; a whisper still gets through.
  servers.game->Advance(70'000);
  EXPECT_EQ(heard(toAll, "CHAT_S", 1), 0) << "for two minutes";
  EXPECT_EQ(heard(toOne, "CHAT_P", 1), 1);
  servers.game->Advance(50'000);
  EXPECT_EQ(heard(toAll, "CHAT_S", 1), 1);
}

}
