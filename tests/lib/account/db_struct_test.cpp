/*
 * Tries DBStruct against a local database peer: reading, writing and following a path. A value
 * either goes to callbacks or a task, or fills a model tied to the place by SetRefreshableData.
 * The sync type then decides when that happens: NEVER waits for a read, SUBSCRIBE_ONLY follows
 * while the model has listeners, and RTDB_FIELD fills the fields one by one from the RTDB_FIELDS
 * table. Answers come later, so tests wait with WaitFor or Await before they look.
 */
#include "lib/account/db_struct.h"

#include <gmock/gmock.h>

#include "engine/net/net.h"
#include "tests/frames.h"
#include "tests/local_cloud.h"

namespace M {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const std::string& Peer() {
  // Started at the first call and shared by all tests, which are kept apart by the names of their
  // databases.
  static LocalPeer peer{"server/peers/database.js"};
  return peer.address;
}

struct Hut : RefreshableData<Hut> {
  int level = 0;
  FIELDS(Hut, RefreshableData, level)
};
struct Letter {
  std::string from;
  int gold = 0;
  FIELDS(Letter, from, gold)
};
struct Village : RefreshableData<Village> {
  Dict<std::string, Ptr<Hut>> huts;
  Dict<std::string, Letter> letters;
  Letter notice;
  std::string name;
  Dict<std::string, int> stock;
  int secret = 0;
  // In the table below a row gives a field, its path, how it is read and its tags. A place fills
  // the rows that carry its own tag: "other" gets huts, name and stock, "post" gets letters and
  // notice, "my" gets huts and secret.
  FIELDS(Village, RefreshableData, huts, letters, notice, name, stock, secret)
  RTDB_FIELDS({"huts", "huts", RTDBField::AUTO, {"my", "other"}},
              {"name", "info/name", RTDBField::AUTO, {"other"}, RTDBField::END},
              {"stock", "stock", RTDBField::OBJECT_WITH_CLEAR, {"other"}},
              {"letters", "letters", RTDBField::AUTO, {"post"}}, {"notice", "notice", RTDBField::AUTO, {"post"}},
              {"secret", "secret", RTDBField::AUTO, {"my"}})
};

struct Places : testing::Test {  // each test has a database of its own
  Places() {
    Cloud::Configure("dev", "", Peer());
    // Counts on through the whole run, so no two tests get the same host name.
    static int last = 0;
    root = Branch::At("https://places-" + std::to_string(++last) + ".localhost");
  }
  // Talks to the peer itself, not to a database: it orders a failure or asks for the open streams.
  static std::string Ask(const std::string& what, const std::string& body = "") {
    return Await(Send({.url = "http://" + Peer() + "/.peer/" + what,
                       .method = "POST",
                       .body = body,
                       .headers = {{"Authorization", AsOwner()}}}))
        .body;
  }
  // Waits for the answer, so the change has been made when the next line runs.
  void Write(const std::string& path, const std::string& json) { Await(root.Child(path).Set(json)); }
  template <class T> Ptr<DBStruct<T>> At(const std::string& path, const std::string& tag = {}) {
    return Make<DBStruct<T>>(path, root, tag);
  }
  Branch root = Branch::At("https://places.localhost");
};

// The callbacks hold a bare pointer to this, so it must outlive the read it was given to.
template <class T> struct Heard {  // what a loader handed over
  std::optional<T> value;
  std::string failed;
  Callback<const T&> Value() {
    return [this](const T& read) { value = read; };
  }
  DBPlace::Failed Failed() {
    return [this](const std::string& why) { failed = why; };
  }
  // Ends on a value or a failure, and gives a default T if there is no value.
  T Wait() {
    EXPECT_TRUE(WaitFor([&] { return value || !failed.empty(); }));
    return value.value_or(T{});
  }
};

}

TEST_F(Places, AreReadInTheShapeThatIsAskedFor) {
  const struct {
    const char* json;
    int value;
    List<std::string> keys;
    List<int> children;
  } cases[] = {{"null", 0, {}, {}},
               {"7", 7, {}, {}},
               {R"({"b":2,"a":1})", 0, {"a", "b"}, {1, 2}},
               {"[5,null,6]", 0, {"0", "2"}, {5, 6}}};
  for (auto& [json, value, keys, children] : cases) {
    SCOPED_TRACE(json);
    Write("node", json);
    Heard<Dict<std::string, int>> dictionary;
    Heard<List<int>> list;
    // A plain number is asked for only where the node is empty or holds one; an empty node reads
    // as 0.
    if (keys.empty()) {
      Heard<int> plain;
      At<int>("node")->GetValueAsync(plain.Value(), plain.Failed());
      EXPECT_EQ(plain.Wait(), value);
    }
    // As a dictionary, a null or a bare 7 has no entries, and [5,null,6] has the keys "0" and "2",
    // without the gap.
    At<int>("node")->GetValueAsyncAsDictionary(dictionary.Value());
    // Made as a second DBStruct because one place runs a single read at a time.
    At<int>("node")->GetValueAsyncAsChildren(list.Value());
    EXPECT_EQ(dictionary.Wait().Keys(), keys);
    EXPECT_EQ(list.Wait(), children);
  }
  Heard<List<int>> array, odd;
  // Here keys are positions: the highest is 5, so the list has six entries, with 0 in the gaps.
  // Read as plain children, the gaps would be left out.
  Write("node", R"({"0":5,"2":6,"5":7})");
  At<int>("node")->GetValueArrayAsyncAsChildren(array.Value());
  EXPECT_THAT(array.Wait(), ElementsAre(5, 0, 6, 0, 0, 7));
  // "a" is no position, so the whole read fails and not even the 5 is handed over.
  Write("node", R"({"0":5,"a":6})");
  At<int>("node")->GetValueArrayAsyncAsChildren(odd.Value(), odd.Failed());
  EXPECT_THAT(odd.Wait(), IsEmpty());
  EXPECT_NE(odd.failed, "");
}

TEST_F(Places, AnswerAgainAfterAFailure) {
  Write("gold", "5");
  auto gold = At<int>("gold");
  Heard<int> first, ignored, second;
  // Makes the peer answer a read of /gold with status 500, once: the later read gets through.
  Ask("fail", R"({"path":"/gold","method":"GET","status":500})");
  gold->GetValueAsync(first.Value(), first.Failed());
  // Dropped without a word, as the first read is still running: neither of its callbacks is
  // called, which is checked once the last read is done.
  gold->GetValueAsync(ignored.Value(), ignored.Failed());  // one read at a time
  first.Wait();
  EXPECT_NE(first.failed, "");
  EXPECT_FALSE(first.value);

  // The failure must have freed the place for another read.
  gold->GetValueAsync(second.Value(), second.Failed());
  EXPECT_EQ(second.Wait(), 5);
  EXPECT_FALSE(ignored.value || !ignored.failed.empty());
}

TEST_F(Places, SetTheirModelWhenRead) {
  auto hut = Make<Hut>();
  auto place = At<Hut>("hut");
  place->SetRefreshableData(hut, RTDB_SYNC_TYPE::NEVER);
  // Nothing is stored yet, so the result is null and the model stays unset.
  EXPECT_FALSE(Await(place->GetValueAsync()));
  EXPECT_FALSE(hut->IsSet());

  Write("hut", R"({"level":4})");
  // Started but not awaited, so the next read finds it under way and gets null.
  const auto read = place->GetValueAsync();
  EXPECT_FALSE(Await(place->GetValueAsync()));  // one read at a time
  EXPECT_EQ(Await(read)->level, 4);
  EXPECT_EQ(hut->level, 4);

  hut->level = 6;
  // Goes the other way and writes the model to the database.
  Await(place->SetDataWithRefreshableData());
  EXPECT_EQ(Await(root.Child("hut/level").Get()).Whole(), 6);
}

TEST_F(Places, MayBeLeftByWhoeverHears) {
  struct Leaving : Counted {
    Ptr<DBStruct<Village>> place;
    // Lets go of the place, and with it the village, from inside an event of one of that village's
    // own huts. This must not break whoever is still handing out the event.
    void OnHut(Hut&, const Events&) { place = nullptr; }
  };
  Write("huts/a/level", "1");
  auto leaving = Make<Leaving>();
  leaving->place = At<Village>("");
  {
    auto village = Make<Village>();
    leaving->place->SetRefreshableData(village, RTDB_SYNC_TYPE::RTDB_FIELD);
    EXPECT_TRUE(WaitFor([&] { return village->huts.Has("a"); }));
    village->huts.At("a")->Subscribe({leaving.Get(), &Leaving::OnHut});
    RefreshableDataControl::Update();  // from now on only its place holds the village
  }
  Write("huts/a/level", "2");
  EXPECT_TRUE(WaitFor([&] { return !leaving->place; }));
}

TEST_F(Places, AreFollowedWhileSomebodyLooks) {
  struct Looking : Counted {
    void OnHut(Hut&, const Events&) {}
  };
  auto one = Make<Looking>(), other = Make<Looking>();
  Write("hut", R"({"level":1})");
  auto hut = Make<Hut>();
  auto place = At<Hut>("hut");
  place->SetRefreshableData(hut, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
  // Compared as text before and after, so the test need not know what the peer's answer looks
  // like.
  const std::string before = Ask("streams");

  hut->Subscribe({one.Get(), &Looking::OnHut});
  hut->Subscribe({other.Get(), &Looking::OnHut});
  EXPECT_TRUE(WaitFor([&] { return hut->level == 1; }));
  EXPECT_NE(Ask("streams"), before);
  // One listener is left, so the hut is still followed.
  hut->Unsubscribe({one.Get(), &Looking::OnHut});
  Write("hut/level", "2");
  EXPECT_TRUE(WaitFor([&] { return hut->level == 2; }));

  hut->Unsubscribe({other.Get(), &Looking::OnHut});
  // With the last listener gone the stream is closed, and the later 3 no longer reaches the model.
  EXPECT_TRUE(WaitFor([&] { return Ask("streams") == before; }));
  Write("hut/level", "3");
  EXPECT_EQ(hut->level, 2);
}

TEST_F(Places, FillFieldsOfAModelByThemselves) {
  struct Told : Counted {
    List<std::string> events;
    void OnVillage(Village&, const Events& all) {
      for (auto& event : all) events.push_back(std::string(NameOf(event.type)) + " " + event.field + " " + event.key);
    }
  };
  Write("", R"({"huts":{"a":{"level":1},"b":{"level":2}},"info":{"name":"Cove"},"stock":{"wood":3},"secret":9})");
  auto village = Make<Village>();
  auto told = Make<Told>();
  village->Subscribe({told.Get(), &Told::OnVillage});
  auto place = At<Village>("", "other");
  place->SetRefreshableData(village, RTDB_SYNC_TYPE::RTDB_FIELD);
  // Calls Update on each try to have pending events handed out, then returns what was heard and
  // leaves the list empty for the next step.
  const auto next = [&](size_t count) {  // events, sorted: fields don't wait for each other
    EXPECT_TRUE(WaitFor([&] {
      RefreshableDataControl::Update();
      return told->events.size() >= count;
    }));
    std::sort(told->events.begin(), told->events.end());
    return std::exchange(told->events, {});
  };
  // Huts are told of by their keys; name and stock come as a whole, with no key, hence the space
  // at the end.
  EXPECT_THAT(next(4), ElementsAre("ADD huts a", "ADD huts b", "ALL name ", "ALL stock "));
  EXPECT_TRUE(village->IsSet());
  EXPECT_EQ(village->name + " " + std::to_string(village->secret), "Cove 0");  // the secret has another tag

  // Held on to from before the changes, to show that a new level is written into this Hut and not
  // into a new one.
  const Ptr<Hut> hut = village->huts.At("a");
  const struct {
    const char *path, *json, *event;
  } changes[] = {{"huts/a/level", "5", "CHANGE huts a"},
                 {"huts/b", "null", "REMOVE huts b"},
                 {"info/name", "\"Reef\"", "ALL name "},
                 {"stock", "null", "REMOVE stock "}};
  for (auto& [path, json, event] : changes) {
    Write(path, json);
    EXPECT_THAT(next(1), ElementsAre(event));
  }
  EXPECT_EQ(hut->level, 5);  // the same object all along
  EXPECT_EQ(village->name, "Reef");
  EXPECT_TRUE(village->stock.empty() && village->huts.Keys() == List<std::string>{"a"});
}

TEST_F(Places, ForgetWhatWasDeletedInsideThem) {
  for (const char* path : {"letters/a", "notice"}) Write(path, R"({"from":"Mia","gold":100})");
  auto village = Make<Village>();
  auto place = At<Village>("", "post");
  place->SetRefreshableData(village, RTDB_SYNC_TYPE::RTDB_FIELD);
  EXPECT_TRUE(WaitFor([&] { return village->letters["a"].gold == 100 && village->notice.gold == 100; }));
  // The rest of the letter stays, so gold has to fall back to 0 while from keeps its value, both
  // in a dictionary's entry and in a single field.
  for (const char* path : {"letters/a/gold", "notice/gold"}) Write(path, "null");
  EXPECT_TRUE(WaitFor([&] { return village->letters["a"].gold + village->notice.gold == 0; }));
  EXPECT_EQ(village->letters["a"].from + village->notice.from, "MiaMia");
}

}
