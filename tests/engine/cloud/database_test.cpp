/*
 * Checks the database client against a local peer that one static keeps for the whole program. The
 * fixture gives each test a host of its own, so data written by one test does not show in another.
 * Writes go through Branch, and what comes back is compared in two ways: as the JSON of a fresh
 * read, and as the events a Diary collects from its watches. Watches are not told within the call
 * that sets them up, so the tests let time pass with WaitFor before they look. Posts to paths
 * under /.peer/ make the peer misbehave or count its streams.
 */
#include <gmock/gmock.h>

#include "engine/cloud/cloud.h"
#include "engine/net/net.h"
#include "tests/frames.h"
#include "tests/local_cloud.h"

namespace M {

namespace {

// The static is made at the first call and shared from then on, which is why tests are kept apart
// by host and not by peer.
const std::string& Peer() {
  static LocalPeer peer{"server/peers/database.js"};
  return peer.address;
}

struct Database : testing::Test {  // each test has one of its own
  Database() {
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "nobody").c_str(), 1);  // other tests leave somebody signed in
    Cloud::Configure("dev", "", Peer());
    // Counts on across fixtures, since gtest builds a new one for each test: the first gets
    // test-1, the next test-2.
    static int last = 0;
    root = Branch::At("https://test-" + std::to_string(++last) + ".localhost");
  }
  // Waits for the reply, so the peer has answered the order before the test goes on.
  void Fault(std::string name, std::string body = "") {
    Await(Send({.url = "http://" + Peer() + "/.peer/" + name,
                .method = "POST",
                .body = body,
                .headers = {{"Authorization", AsOwner()}}}));
  }
  // Initialized before the constructor's body runs, thus before Configure; the body then puts the
  // numbered host in its place.
  Branch root = Branch::At("https://test.localhost");
};

// Joins the keys in the snapshot's own order, so a comparison checks the sorting as well as the
// choice of children.
std::string Keys(const Snapshot& snapshot) {
  std::string keys;
  for (auto& child : snapshot.children) keys += (keys.empty() ? "" : " ") + child.key;
  return keys;
}

struct Diary : Counted {  // what a watch on children tells, as a line and as the state it leads to
  // One mark for each event: + added, ~ changed, ^ moved, - removed, = whole value. Child marks
  // end with a space and = does not, so two rounds can read "-b =+a =".
  std::string text;
  // The last JSON told for each key, built from the child events alone, so it can be held against
  // a fresh read.
  std::map<std::string, std::string> children;
  List<Ptr<Watch>> watches;
  Snapshot value;

  // Value is asked for first, yet its mark is expected after those of the children: the order of
  // telling does not follow the order of asking.
  void Follow(Branch branch) {
    watches = {branch.On(Change::Value, {this, &Diary::OnValue}), branch.On(Change::Added, {this, &Diary::OnAdded}),
               branch.On(Change::Changed, {this, &Diary::OnChanged}), branch.On(Change::Moved, {this, &Diary::OnMoved}),
               branch.On(Change::Removed, {this, &Diary::OnRemoved})};
  }
  void End() {
    for (auto& watch : watches) watch->End();
  }
  // Empties the text as it hands it out, so the next check sees only what came in between.
  std::string Read() { return std::exchange(text, ""); }

  void OnAdded(const Snapshot& child) {
    // second is false when the key is already there, so adding a child twice without a removal
    // fails.
    EXPECT_TRUE(children.emplace(child.key, child.json).second);
    text += "+" + child.key + " ";
  }
  void OnChanged(const Snapshot& child) {
    // contains is asked first because the index operator would insert a missing key. A change that
    // brings the same JSON fails too.
    EXPECT_TRUE(children.contains(child.key) && children[child.key] != child.json);
    children[child.key] = child.json;
    text += "~" + child.key + " ";
  }
  // Leaves the map alone, since a move alters only the place in the query's order and the map
  // sorts by key.
  void OnMoved(const Snapshot& child) { text += "^" + child.key + " "; }
  void OnRemoved(const Snapshot& child) {
    EXPECT_EQ(children.erase(child.key), 1u);
    text += "-" + child.key + " ";
  }
  void OnValue(const Snapshot& snapshot) {
    value = snapshot;
    text += "=";
  }
};

}

TEST_F(Database, ReadsWhatWasWritten) {
  // Doubled and trailing slashes do not count: this is the same place as user_info/u1.
  Branch user = root.Child("user_info//u1/");
  EXPECT_EQ(user.Key(), "u1");
  Await(user.Set(R"({"name":"Mía 100%/#?","level":5,"last":1767225600123,"rate":0.5,"list":["a",null,"c"]})"));
  const Snapshot read = Await(user.Get());
  // Keys come back sorted, and the list becomes an object by index without its null:
  // ["a",null,"c"] turns into {"0":"a","2":"c"}.
  EXPECT_EQ(read.json, R"({"last":1767225600123,"level":5,"list":{"0":"a","2":"c"},"name":"Mía 100%/#?","rate":0.5})");
  EXPECT_EQ(Await(user.Child("last").Get()).Whole(), 1767225600123);
  EXPECT_EQ(Await(user.Child("rate").Get()).Real(), 0.5);
  EXPECT_EQ(Await(user.Child("name").Get()).Text(), "Mía 100%/#?");
  EXPECT_EQ(Await(user.Child("nothing").Get()).json, "");

  // Each path is written by itself, so u1 keeps its other children; an empty value removes, as
  // with the list.
  Await(root.Update({{"user_info/u1/level", "6"}, {"user_info/u1/list", ""}, {"user_info/u2/level", "1"}}));
  Await(user.Child("name").Remove());
  EXPECT_EQ(Await(root.Get()).json,
            R"({"user_info":{"u1":{"last":1767225600123,"level":6,"rate":0.5},"u2":{"level":1}}})");
  // Nothing is awaited here: bad paths and a plain http address throw in the call itself.
  EXPECT_THROW(root.Child("user_info/a.b"), Error);
  EXPECT_THROW(root.Update({{"a#b", "1"}}), Error);
  EXPECT_THROW(Branch::At("http://test.localhost"), Error);

  Branch log = root.Child("log");
  List<std::string> keys;
  for (int i = 0; i < 50; ++i) keys.push_back(log.Push().Key());
  EXPECT_TRUE(std::is_sorted(keys.begin(), keys.end()));
  for (int i = 0; i < 50; ++i) log.Set(std::to_string(i));  // in the order of asking, though nobody waits
  EXPECT_TRUE(Sending());
  // The read waits until all fifty writes are through, so it must find the last one, 49.
  EXPECT_TRUE(WaitFor([] { return !Sending(); }));
  EXPECT_EQ(Await(log.Get()).json, "49");
}

TEST_F(Database, OrdersAndCutsLikeTheService) {
  // Keys and values of mixed kinds. Keys that are whole numbers sort by number before the others,
  // and 7 comes before 007. By "n" the order is: missing, false, true, numbers, text, objects.
  Await(root.Set(R"({"10":{"n":2,"t":"b"},"9":{"n":10},"007":{"n":"2"},"7":{"n":true},"a":{"n":2.5,"t":"a"},
                     "B":{"t":"b\uD83D\uDE00"},"-x":{"n":{"deep":1},"t":"b\uF8FF"},"-5":{"n":false,"t":"c"}})"));
  struct Case {
    Branch branch;
    std::string keys;
  };
  const Case cases[] = {
      {root, "-5 7 007 9 10 -x B a"},
      {root.ByKey().From("10").To("B"), "10 -x B"},
      {root.ByKey().Last(2), "B a"},
      {root.First(3), "-5 7 007"},
      {root.ByChild("n"), "B -5 7 10 a 9 007 -x"},
      {root.ByChild("n").From(2.0), "10 a 9 007 -x"},
      {root.ByChild("n").From(2.0).To(2.5), "10 a"},
      {root.ByChild("n").From(true).First(2), "7 10"},
      {root.ByChild("t").From("b").To("b\uF8FF"), "10 B -x"},
      {root.ByChild("t").Only("b"), "10"},
      {root.ByChild("n/deep").From(0.0), "-x"},
      {root.ByChild("t").From("b", "B").First(1), "B"},
      {root.Child("a").ByValue(), "n t"},
      {root.Child("10").ByValue().Last(1), "t"},
  };
  for (auto& [branch, keys] : cases) EXPECT_EQ(Keys(Await(branch.Get())), keys);
}

TEST_F(Database, TellsEachChangeInOrder) {
  Branch list = root.Child("list");
  Await(list.Set(R"({"a":{"n":1},"b":{"n":2},"c":{"n":3}})"));
  auto all = Make<Diary>(), top = Make<Diary>(), absent = Make<Diary>();
  all->Follow(list);
  top->Follow(list.ByChild("n").Last(2));
  absent->Follow(root.Child("nothing"));
  EXPECT_EQ(all->text, "");
  EXPECT_TRUE(WaitFor([&] { return !all->text.empty() && !top->text.empty() && !absent->text.empty(); }));
  EXPECT_EQ(all->Read(), "+a +b +c =");
  EXPECT_EQ(top->Read(), "+b +c =");
  EXPECT_EQ(absent->Read(), "=");

  // A watch that joins later gets the full first round by itself; the first check below shows that
  // the others heard nothing of it.
  auto late = Make<Diary>();
  late->Follow(list);
  EXPECT_EQ(late->text, "");
  EXPECT_TRUE(WaitFor([&] { return !late->text.empty(); }));
  EXPECT_EQ(late->Read(), "+a +b +c =");
  late->End();

  // A query's change comes child by child.
  auto expect = [&](Task<> write, std::string inAll, std::string inTop) {
    Await(write);
    // The result goes unchecked because the comparisons below show the text when something is
    // amiss. Where nothing is expected the wait ends at once.
    WaitFor([&] { return all->text.size() >= inAll.size() && top->text.size() >= inTop.size(); }, 2);
    EXPECT_EQ(all->Read(), inAll);
    EXPECT_EQ(top->Read(), inTop);
  };
  // The top two by n were b (2) and c (3). With a at 9 they are c and a, so b leaves before a
  // comes in.
  expect(list.Child("a/n").Set("9"), "~a =", "-b =+a =");
  expect(list.Child("c/x").Set("1"), "~c =", "~c =");
  expect(list.Update({{"a", ""}, {"d", "{\"n\":0}"}}), "-a +d =", "-a =+b =");
  // With n at 5, b passes c at 3, so the ordered watch hears a move before the change; the one
  // sorted by key hears no move.
  expect(list.Child("b/n").Set("5"), "~b =", "^b ~b =");
  expect(list.Child("b/n").Set("5"), "", "");
  expect(list.Remove(), "-b -c -d =", "-c =-b =");
  EXPECT_EQ(late->text, "");
  EXPECT_EQ(absent->text, "");
  for (auto& diary : {all, top, absent}) diary->End();
}

// The writes are random and not awaited, so no line of events can be foretold; only the state at
// the end is compared.
TEST_F(Database, StaysInStepThroughLostLines) {
  auto all = Make<Diary>(), top = Make<Diary>(), below = Make<Diary>();
  const Branch branches[] = {root, root.ByChild("n").From(3.0).Last(4), root.Child("k3")};
  all->Follow(branches[0]);
  top->Follow(branches[1]);
  below->Follow(branches[2]);
  for (int i = 0; i < 300; ++i) {
    const std::string key = "k" + std::to_string(Random::Whole(0, 9)), number = std::to_string(Random::Whole(0, 9));
    switch (Random::Whole(0, 6)) {
      case 0:
        root.Child(key).Remove();
        break;
      case 1:
        root.Child(key + "/deep/er").Set(number);
        break;
      case 2:
        root.Update({{key + "/n", number}, {"k3/x", number}, {"k1", ""}});
        break;
      default:
        root.Child(key).Set("{\"n\":" + number + ",\"deep\":{\"a\":" + number + "}}");
    }
    // Cuts the lines six times, at i = 25, 75 and so on to 275, with writes still going on.
    if (i % 50 == 25) Fault("drop");
  }
  EXPECT_TRUE(WaitFor([] { return !Sending(); }));
  int i = 0;
  for (auto& diary : {all, top, below}) {
    const Snapshot fresh = Await(branches[i++].Get());
    // The watch may lag behind the fresh read, so it gets time to catch up.
    EXPECT_TRUE(WaitFor([&] { return diary->value.json == fresh.json; })) << diary->value.json << "\n" << fresh.json;
    std::map<std::string, std::string> children;
    for (auto& child : fresh.children) children.emplace(child.key, child.json);
    EXPECT_EQ(diary->children, children);
    diary->End();
  }
}

// Gather lets the watches below trade share one stream: ten watches in two diaries, and the peer
// counts 1.
TEST_F(Database, GathersManyWatchesInOneStream) {
  Branch trade = root.Child("trade");
  trade.Gather();
  Await(trade.Set(R"({"a":{"c":1},"b":{"c":2}})"));
  Fault("drop");
  auto a = Make<Diary>(), b = Make<Diary>();
  a->Follow(trade.Child("a"));
  b->Follow(trade.Child("b").ByKey());
  EXPECT_EQ(Await(trade.Child("b/c").Get()).json, "2");
  EXPECT_TRUE(WaitFor([&] { return !a->text.empty() && !b->text.empty(); }));
  EXPECT_EQ(
      Await(Send({.url = "http://" + Peer() + "/.peer/", .method = "POST", .headers = {{"Authorization", AsOwner()}}}))
          .body,
      R"({"streams":1})");
  a->Read();
  b->Read();
  Await(trade.Child("b/c").Set("3"));
  EXPECT_TRUE(WaitFor([&] { return !b->text.empty(); }));
  // One comparison covers both diaries: nothing before the comma means that a was not told of b's
  // change.
  EXPECT_EQ(a->Read() + "," + b->Read(), ",~c =");
  a->End();
  b->End();
}

TEST_F(Database, ReadsPartByPartWhatMayNotBeReadWhole) {
  Branch prices = root.Child("prices");
  prices.Gather();
  Await(prices.Set(R"({"a":{"c":1},"b":{"c":2}})"));
  // The peer refuses to give /prices as a whole, yet both children must still arrive and later
  // changes must still be told.
  Fault("fail", R"({"path":"/prices","method":"GET","status":403})");
  auto a = Make<Diary>(), b = Make<Diary>();
  a->Follow(prices.Child("a"));
  b->Follow(prices.Child("b"));
  EXPECT_TRUE(WaitFor([&] { return !a->text.empty() && !b->text.empty(); }));
  EXPECT_EQ(a->Read() + "," + b->Read(), "+c =,+c =");
  EXPECT_EQ(Await(prices.Child("b/c").Get()).json, "2");
  Await(prices.Child("b/c").Set("3"));
  EXPECT_TRUE(WaitFor([&] { return !b->text.empty(); }));
  EXPECT_EQ(a->Read() + "," + b->Read(), ",~c =");
  a->End();
  b->End();
}

}
