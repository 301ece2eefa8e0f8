// Friends, boards and mail: who may do what, and what both players have afterwards.
#include <gmock/gmock.h>

#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/requests/mail.h"
#include "tests/local_cloud.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

using testing::ElementsAre;

// Members are built from top to bottom: the servers first, then u1 and u2 join in that order, and
// they are destroyed the other way round, so the visitors go before the servers they talk to. The
// world is a reference into the running game, not a copy, so moving its clock moves the server's
// time.
struct People : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1"), ann = servers.Join("u2");
  World& world = servers.game->TheWorld();

  // Reads the keys of one dictionary in the user's FriendsData, which is "friends" or "request"
  // here. The keys are the other players' ids; the values aren't looked at.
  M::List<std::string> Of(const std::string& user, const char* list) {
    M::List<std::string> ids;
    for (auto& entry : servers.Of(user).Model("FriendsData").at(list).as_object()) ids.emplace_back(entry.key());
    return ids;
  }
  auto& Box(const std::string& user, const char* box = letterBox) { return servers.Of(user).mail[box]; }
  // Takes the key of the first letter, so the box mustn't be empty, and where a test has sent
  // several it says nothing about the later ones.
  std::string Letter(const std::string& user, const char* box = letterBox) { return Box(user, box).begin()->first; }
  void Send(const std::string& user, server::Letter letter, const char* box = letterBox) {
    SendMail(world, servers.Of(user), letter, box);
  }
  // Moves the clock and then lets both players come in anew. Their visitors are new objects, so
  // what the old ones heard is gone with them. With 0 it is just a return, for what the server
  // does when somebody joins.
  void Together(int64_t ms) {
    world.clock.Advance(ms);
    ben = servers.Join("u1");
    ann = servers.Join("u2");
  }
  int64_t Gold(const std::string& user) { return CountOf(servers.Of(user), "GOLD"); }
};

}

TEST_F(People, BecomeFriendsWhenBothWantIt) {
  // Somebody unknown and the player himself get the same answer.
  EXPECT_EQ(servers.Refused(*ben, "Friends.Request", {"nobody"}), "NOT_FOUND_USER");
  EXPECT_EQ(servers.Refused(*ben, "Friends.Request", {"u1"}), "NOT_FOUND_USER");
  EXPECT_EQ(servers.Refused(*ben, "Friends.Accept", {"u2"}), "NOT_FOUND_DATA") << "she hasn't asked";
  EXPECT_EQ(servers.Refused(*ben, "Friends.Delete", {"u2"}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"u2"}), "OK");
  // A request is kept with the one who was asked, so it is in u2's list and names u1.
  EXPECT_THAT(Of("u2", "request"), ElementsAre("u1"));
  EXPECT_EQ(servers.Ask(*ann, "Friends.Refuse", {"u1"}), "OK");
  EXPECT_TRUE(Of("u2", "request").empty());

  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"u2"}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "Friends.Accept", {"u1"}), "OK");
  // Accepting writes into both saves, so the same is expected from either side. The first pair
  // names its type, and the braces after it take that type.
  for (auto [user, other] : {std::pair("u1", "u2"), {"u2", "u1"}}) {
    EXPECT_THAT(Of(user, "friends"), ElementsAre(other));
    EXPECT_TRUE(Of(user, "request").empty());
  }
  EXPECT_EQ(servers.Refused(*ben, "Friends.Request", {"u2"}), "ALREADY_FRIEND");
  // One of them is enough to end it: ben deletes, and ann's list is empty too.
  EXPECT_EQ(servers.Ask(*ben, "Friends.Delete", {"u2"}), "OK");
  EXPECT_TRUE(Of("u1", "friends").empty() && Of("u2", "friends").empty());
}

TEST(Farewell, LeavesNothingBehind) {
  const LocalPeer database{"server/peers/database.js"};
  // The servers want the database's port as a number, so what follows the first colon of the
  // address is cut out: "host:4000" gives 4000.
  Servers servers("", std::stoi(database.address.substr(database.address.find(':') + 1)));
  World& world = servers.game->TheWorld();
  // The id "gone" is what the search below looks for, so it must appear in no other name or text
  // here. The player's shown name becomes "Ben", which doesn't contain it.
  auto ann = servers.Join("ann"), cat = servers.Join("cat"), ben = servers.Join("gone");
  EXPECT_EQ(servers.Ask(*ben, "User.ChangeName", {"Ben"}), "OK");
  // From here to the coupon, the requests spread the id over the saves and the database: a friend,
  // an open request, a guild's applicant, a trade, a league, a board and a coupon. One that failed
  // would leave less to clean up and make the test weaker, so their answers are checked too.
  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"ann"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"cat"}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "Friends.Accept", {"gone"}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "Guild.Create", {"Lions", "0", "Come in", false, "GOLD"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Guild.Request", {servers.Of("ann").guild->key, "Me, please"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Trade.Sell", {"WOOD", "", 3, 20}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "League.Join", {"DL_B"}), "OK");
  EXPECT_EQ(servers.Ask(*ann, "League.Join", {"DL_B"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Social.PostToBoard", {"ann", "Hello"}), "OK");
  EXPECT_EQ(servers.Ask(*ben, "Game.RedeemCoupon", {"HONEY"}), "OK");
  // Looks through the two saves first and then the database, as plain text, so an id counts
  // wherever it is nested. The answers of the cloud come later: the name is captured by value
  // because the loop has moved on by then, and the list by reference, which holds because the
  // function waits until the cloud is idle before it returns.
  const auto known = [&] {  // by whom the others, or the cloud's database, still name the player
    M::List<std::string> places;
    for (const char* user : {"ann", "cat"})
      if (servers.Of(user).Save().find("gone") != std::string::npos) places.push_back(user);
    for (const char* name : {"config", "data", "run", "mail", "league", "ranking", "log"})
      world.cloud.Read(name, "", [&, name](const json::value& all) {
        if (json::serialize(all).find("gone") != std::string::npos) places.push_back(name);
      });
    servers.RunUntil([&] { return world.cloud.Idle(); });
    return places;
  };
  // Checked before the farewell, so that the empty list afterwards means something. "ranking" and
  // "log" don't name the player even now.
  EXPECT_THAT(known(), ElementsAre("ann", "cat", "config", "data", "run", "mail", "league"));
  EXPECT_EQ(servers.Ask(*ben, "User.Delete", {}), "OK");
  // The answer to the request isn't the end of it: the test waits until the game no longer has the
  // player before it looks again.
  servers.RunUntil([&] { return !servers.game->PlayerOf("gone"); });
  EXPECT_THAT(known(), testing::IsEmpty());
  // Two had joined the league; the one entry left is ann's.
  EXPECT_EQ(world.leagues.begin()->second.points.size(), 1u);
}

TEST_F(People, HaveNoMoreFriendsThanTheListHolds) {
  // Fills ann's list with f0 to f29 directly in her save, as thirty real players would be needed
  // otherwise.
  json::object& friends = servers.Of("u2").Model("FriendsData").at("friends").as_object();
  for (int i = 0; i < 30; ++i) friends["f" + std::to_string(i)] = {{"s", "f"}, {"p", 0}};
  EXPECT_EQ(servers.Refused(*ann, "Friends.Request", {"u1"}), "FRIENDS_MAX");
  // A full list doesn't keep others from asking her; it is checked again when she accepts, and
  // that refusal must not leave her in ben's list either.
  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"u2"}), "OK");
  EXPECT_EQ(servers.Refused(*ann, "Friends.Accept", {"u1"}), "FRIENDS_MAX");
  EXPECT_TRUE(Of("u1", "friends").empty());
}

TEST_F(People, AreToldWhoAskedWhileTheyWereAway) {
  // The server has to notice that she left before ben asks, hence the run in between.
  ann->Leave();
  servers.Run();
  EXPECT_EQ(servers.Ask(*ben, "Friends.Request", {"u2"}), "OK");
  ann = servers.Join("u2");
  // The open requests are expected as the second thing she hears after joining. The text searched
  // for ends after the id, so the details of the request are left open.
  const std::string first = json::serialize(ann->heard[1]);
  EXPECT_NE(first.find(R"("ModelControl.UpdateDictionary","args":["FriendsData","request",{"u1":)"), first.npos);
  EXPECT_EQ(servers.Ask(*ben, "Social.PostToBoard", {"u2", "Nobody home?"}), "OK");
  // She is connected when ben posts, and still the first return brings the news again; the second
  // return must not. The clock goes on by a second while she is away and by five more before the
  // test listens.
  for (const bool isNew : {true, false}) {
    ann->Leave();
    servers.Run();
    world.clock.Advance(1000);
    ann = servers.Join("u2");
    world.clock.Advance(5000);
    servers.Run();
    EXPECT_EQ(Heard(*ann, "BOARD_NEWS"), isNew);
  }
}

TEST_F(People, LeaveWordsAndPresentsOnABoard) {
  EXPECT_EQ(servers.Refused(*ben, "Social.PostToBoard", {"u1", "Me"}), "NOT_FOUND_USER");
  EXPECT_EQ(servers.Refused(*ben, "Social.PostToBoard", {"u2", " "}), "WRONG_ARGUMENT");
  EXPECT_EQ(servers.Refused(*ben, "Social.PostToBoard", {"u2", "two\nlines"}), "WRONG_ARGUMENT");
  // Spaces between its letters don't hide a banned word.
  EXPECT_EQ(servers.Refused(*ben, "Social.PostToBoard", {"u2", "f o o l"}), "CAN_NOT_USE_BAN_WORD");
  EXPECT_EQ(servers.Ask(*ben, "Social.PostToBoard", {"u2", "Nice garden"}), "OK");
  EXPECT_TRUE(Heard(*ann, "BOARD_NEWS"));
  // Words and presents share one wait: after the post, neither more words nor a present are let
  // through.
  EXPECT_EQ(servers.Refused(*ben, "Social.PostToBoard", {"u2", "Again"}), "BOARD_WAIT");
  EXPECT_EQ(servers.Refused(*ben, "Social.Present", {"u2", "POTION"}), "BOARD_WAIT");

  // A minute ends the wait. Ann's visitor is also a new one, so the news of the first post can't
  // be mistaken for news of the present below.
  Together(60'000);
  EXPECT_EQ(servers.Refused(*ben, "Social.Present", {"u2", "WOOD"}), "WRONG_ARGUMENT") << "no present";
  {
    // The braces end the life of the changes before the next request is made.
    Changes changes(world, servers.Of("u1"));
    Give(world, changes, {{"POTION", 2}});
  }
  EXPECT_EQ(servers.Ask(*ben, "Social.Present", {"u2", "POTION"}), "OK");
  // Two were given and one was sent. It leaves his bag at once, but reaches hers when she takes
  // the letter.
  EXPECT_EQ(CountOf(servers.Of("u1"), "POTION"), 1);
  EXPECT_EQ(servers.Of("u2").points, 2);
  EXPECT_EQ(servers.Of("u2").board.size(), 3u) << "with the welcome";
  world.clock.Advance(5000);
  servers.Run();
  EXPECT_FALSE(Heard(*ann, "BOARD_NEWS")) << "a present comes by mail";
  EXPECT_EQ(servers.Ask(*ann, "Mail.Receive", {Letter("u2")}), "OK");
  EXPECT_EQ(CountOf(servers.Of("u2"), "POTION"), 1);
}

TEST_F(People, FindFriendsWordsOnABoardThatStrangersFill) {
  auto cat = servers.Join("u3");
  json::object& board = servers.Of("u2").board;
  ASSERT_EQ(servers.Ask(*ben, "Friends.Request", {"u2"}), "OK");
  ASSERT_EQ(servers.Ask(*ann, "Friends.Accept", {"u1"}), "OK");
  const std::string welcome = board.begin()->key();
  // Fills the board up to 100 posts, even numbers from a stranger and odd ones from u1. If just
  // the welcome is there before, these are p100 to p198: 50 of the stranger's and 49 of u1's. The
  // time grows with the number, so p100 is the oldest.
  for (int i = 100; board.size() < 100; ++i)
    board["p" + std::to_string(i)] = {{"s", i % 2 ? "u1" : "stranger"}, {"k", 1}, {"t", i}, {"p", 0}, {"m", "Hello"}};
  const auto words = [&](std::string_view sender) {
    return std::ranges::count_if(board, [&](auto& post) { return post.value().at("s") == json::value(sender); });
  };
  const auto friends = words("u1"), strangers = words("stranger");
  // Cat is no friend of ann's. Her post pushes out one stranger's post and none of u1's, although
  // p101 is older than most of the strangers'.
  EXPECT_EQ(servers.Ask(*cat, "Social.PostToBoard", {"u2", "Hi"}), "OK");
  EXPECT_FALSE(board.contains("p100")) << "the oldest of the strangers'";
  EXPECT_EQ(board.size(), 100u);
  EXPECT_EQ(words("u1"), friends);
  EXPECT_EQ(words("stranger"), strangers - 1);
  // Now cat's "Hi" is the one post left by a stranger, apart from the welcome, so it has to go
  // when ben writes, though it is newer than the others.
  for (auto& post : board)
    if (post.value().at("s") == "stranger") post.value().at("s") = "u1";
  Together(60'000);
  EXPECT_EQ(servers.Ask(*ben, "Social.PostToBoard", {"u2", "Hi"}), "OK");
  EXPECT_EQ(words("u3"), 0);
  cat = servers.Join("u3");
  // With friends' posts everywhere else, the new post would be the next stranger's to go. It
  // stays, and the oldest of the friends', p101, makes room instead.
  EXPECT_EQ(servers.Ask(*cat, "Social.PostToBoard", {"u2", "Hi again"}), "OK");
  EXPECT_EQ(words("u3"), 1) << "it is read once, at least";
  EXPECT_TRUE(board.contains(welcome) && !board.contains("p101"));
}

TEST_F(People, AreCalledAsNobodyElseIsToTheEye) {
  // Gives u1 the second name directly, without the checks of a request, and asks whether a search
  // for the first one finds him.
  const auto isTaken = [&](const char* name, const char* by) {
    servers.Of("u1").TakeName(by);
    return world.Named(name) == &servers.Of("u1");
  };
  for (auto [name, other] : {std::pair("Zoë", "Zoe\u0308"),
                             {"Pell", "PeIl"},
                             {"Pell", "pELL"},
                             {"Pell", "Реll"},
                             {"Odo", "0do"},
                             {"Rose", "R0SE"},
                             {"Mama", "Marna"},
                             {"Anna", "Aηηa"},
                             {"Anna", "аппа"},
                             {"Max", "Maχ"},
                             {"Tom", "Тот"},
                             {"Anna", "Anna."},
                             {"Anna", "An na"},
                             {"ニコ", "二コ"},
                             {"가람", "가람"}})
    EXPECT_TRUE(isTaken(name, other) && isTaken(other, name)) << name << " " << other;
  for (auto [name, other] : {std::pair("Pell", "Peil"),
                             {"아까", "악가"},
                             {"각", "가"},
                             {"はな", "ばな"},
                             {"シン", "ツソ"},
                             {"富士", "富土"},
                             {"ดาว", "ตาว"},
                             {"ชา", "ซา"},
                             {"Маня", "таня"},
                             {"Νίνα", "Χίνα"},
                             {"...", "??"},
                             {"Lan", "Lân"},
                             {"Hoà", "Hoá"},
                             {"Tú", "Tứ"},
                             {"Dung", "Đung"}})
    EXPECT_FALSE(isTaken(name, other) || isTaken(other, name)) << name << " " << other;

  servers.Of("u1").TakeName("pell");
  servers.Of("u1").Model("InventoryData").at("data").as_object()["NAME_TAG"] = 9;
  // The name found is his own, so it doesn't stand in his way.
  EXPECT_EQ(servers.Ask(*ben, "User.ChangeName", {"Pell"}), "OK") << "in other letters";
  EXPECT_EQ(servers.Ask(*ann, "User.ChangeName", {"peil"}), "OK");
  servers.Of("u2").Model("InventoryData").at("data").as_object()["NAME_TAG"] = 9;
  EXPECT_EQ(servers.Refused(*ann, "User.ChangeName", {"PeIl"}), "USED_NAME") << "now it is his";
  // U+2800 is a blank Braille pattern: it shows nothing, so the name looks like ben's.
  EXPECT_EQ(servers.Refused(*ann, "User.ChangeName", {"Pell\u2800"}), "USED_NAME");
  EXPECT_EQ(servers.Refused(*ann, "User.ChangeName", {"Brаm"}), "USED_NAME") << "with a Russian a";
  // Taken without the check, her name now looks like ben's. She may change how it is written, as
  // "PEIl" still looks like her own, but not into what ben is called.
  servers.Of("u2").TakeName("PeIl");  // before anybody looked
  EXPECT_EQ(servers.Ask(*ann, "User.ChangeName", {"PEIl"}), "OK") << "who has such a name keeps it";
  EXPECT_EQ(servers.Refused(*ann, "User.ChangeName", {"Pell"}), "USED_NAME") << "but doesn't take the other's";
}

TEST_F(People, TakeEachLetterOnce) {
  const int64_t before = Gold("u1");
  Send("u1", {.kind = "GIFT", .gifts = {{"ADD_ITEM", "GOLD", 50}}, .lives = M::Calendar::DAY});
  const std::string letter = Letter("u1");
  // A letter is looked up in the asker's own box of the kind the request names, so another player
  // and the wrong box both find nothing.
  EXPECT_EQ(servers.Refused(*ann, "Mail.Receive", {letter}), "NOT_FOUND_DATA") << "not hers";
  EXPECT_EQ(servers.Refused(*ben, "Mail.ReceiveShop", {letter}), "NOT_FOUND_DATA");
  EXPECT_EQ(servers.Ask(*ben, "Mail.Receive", {letter}), "OK");
  EXPECT_EQ(json::serialize(ben->Answer("Mail.Receive")->at("data")),
            R"([{"type":"ADD_ITEM","sub":"GOLD","value":50}])");
  EXPECT_EQ(Gold("u1"), before + 50);
  EXPECT_EQ(servers.Refused(*ben, "Mail.Receive", {letter}), "NOT_FOUND_DATA");

  Send("u1", {.kind = "GIFT", .gifts = {{"ADD_ITEM", "GOLD", 50}}, .lives = 1000});
  // The letter lives 1000 ms and exactly 1000 pass: it has expired at that moment, not just after
  // it. It is still in the box, though, until he joins again.
  world.clock.Advance(1000);
  EXPECT_EQ(servers.Refused(*ben, "Mail.Receive", {Letter("u1")}), "EXPIRED_MAIL");
  Together(0);
  EXPECT_TRUE(Box("u1").empty()) << "who comes back sees what can be taken";
  // This kind has to wait: with its 8 days still ahead it is refused. The next test takes such a
  // letter after a day and a second.
  Send("u2", {.kind = "OL", .gifts = {{"ADD_ITEM", "GOLD", 50}}, .lives = 8 * M::Calendar::DAY});
  EXPECT_EQ(servers.Refused(*ann, "Mail.Receive", {Letter("u2")}), "NOT_READY") << "the league still runs";
}

TEST_F(People, TakeAllThatCanBeTaken) {
  const int64_t before = Gold("u1");
  const M::List<M::KeyValueData> gold{{"ADD_ITEM", "GOLD", 10}};
  // A life of 0 means no end: this letter is still taken after the second that ends the next one.
  Send("u1", {.kind = "GIFT", .gifts = gold, .lives = 0});
  Send("u1", {.kind = "GIFT", .gifts = gold, .lives = 1000});
  Send("u1", {.kind = "OL", .gifts = gold, .lives = 8 * M::Calendar::DAY});  // still running for a day
  world.clock.Advance(1000);
  // One unknown name refuses the whole request, so the welcome isn't paid and the three letters
  // stay.
  EXPECT_EQ(servers.Refused(*ben, "Mail.ReceiveAll", ListOf(json::array{"WELCOME", "FOO"})), "NOT_FOUND_DATA");
  EXPECT_EQ(Box("u1").size(), 3u);
  EXPECT_EQ(servers.Ask(*ben, "Mail.ReceiveAll", ListOf(json::array{"WELCOME", "WELCOME"})), "OK");
  // The welcome is 100, paid once though it is named twice, and the letter without an end adds 10.
  // The answer sums both up as 110.
  EXPECT_EQ(Gold("u1"), before + 100 + 10);
  EXPECT_EQ(json::serialize(ben->Answer("Mail.ReceiveAll")->at("data")),
            R"([{"type":"ADD_ITEM","sub":"GOLD","value":110}])")
      << "each thing once";
  EXPECT_EQ(Box("u1").size(), 2u) << "the expired one, and the league's";
  Send("u1", {.kind = "NEWS"});
  // Two were left and one came, but sending clears out the expired one, so it is two again.
  EXPECT_EQ(Box("u1").size(), 2u) << "what has expired makes room";
  EXPECT_EQ(servers.Refused(*ben, "Mail.ReceiveAsset", {"WELCOME"}), "NOT_FOUND_DATA");
  Together(M::Calendar::DAY);
  EXPECT_EQ(servers.Ask(*ben, "Mail.ReceiveAll", ListOf(json::array{"WELCOME"})), "OK") << "taken before";
  // The league's letter adds its 10 to the 110 from before; the welcome adds nothing more.
  EXPECT_EQ(Gold("u1"), before + 120);
}

TEST_F(People, GetWhatTheShopSends) {
  const int64_t wood = CountOf(servers.Of("u1"), "WOOD");
  EXPECT_EQ(servers.Ask(*ben, "Shop.Buy", {"LETTER"}), "OK");
  // Buying changes the box, not the bag; the five pieces of wood come when the box is emptied.
  EXPECT_EQ(CountOf(servers.Of("u1"), "WOOD"), wood) << "it is on its way";
  EXPECT_EQ(Box("u1", shopBox).size(), 1u);
  EXPECT_EQ(servers.Ask(*ben, "Mail.ReceiveShopAll", {}), "OK");
  EXPECT_EQ(CountOf(servers.Of("u1"), "WOOD"), wood + 5);
}
