/*
 * Checks what holders, callbacks, events and maps do when something ends or changes under them.
 * Tree carries a Life whose two counters end references and leases, while Model is counted and
 * lives as long as somebody holds it. Callbacks treat the two differently: they lose a Tree and
 * keep a Model. The map tests remove, add and clear entries in the middle of a loop.
 */
#include <gtest/gtest.h>

#include "engine/base/call.h"

using namespace M;

namespace {

struct Tree {  // a scene object as far as holders know it
  Life life;
  int calls = 0;
  const Life* GetLife() const { return &life; }
  void Shake(int times) { calls += times; }
};
struct Model : Counted {
  // Shared by all tests here, so a model that outlives its test would upset the counts of the
  // next.
  static inline int alive = 0;
  int sum = 0;
  Event<> ended;
  Model() { ++alive; }
  ~Model() override { --alive; }
  void Add(int number) { sum += number; }
  void AddTwice(int number) { sum += 2 * number; }
};
void Nobody(int) {}

}

TEST(Hold, RefEndsWithTheObjectAndLeaseWithItsUse) {
  Tree tree;
  Ref<Tree> mine = &tree;
  Lease<Tree> borrowed = &tree;
  // Only the lease compares this counter, so the reference survives the reuse.
  ++tree.life.used;  // back to the pool and out again
  EXPECT_TRUE(mine);
  EXPECT_FALSE(borrowed);
  EXPECT_THROW(borrowed->calls = 1, Error);
  // Taken after the change, it starts from the new count and is valid until born moves too.
  Lease<Tree> again = &tree;
  ++tree.life.born;
  EXPECT_FALSE(mine || again);
  EXPECT_THROW(mine->calls = 1, Error);
  // An empty pointer throws the same Error as an ended reference, so neither leads to a wild
  // access.
  EXPECT_THROW(Ptr<Model>()->sum = 1, Error);
}

TEST(Hold, CallbacksAreEqualWhenMethodAndTargetAre) {
  auto one = Make<Model>(), other = Make<Model>();
  using Take = Callback<int>;
  EXPECT_EQ(Take(one.Get(), &Model::Add), Take(one.Get(), &Model::Add));
  EXPECT_FALSE(Take(one.Get(), &Model::Add) == Take(other.Get(), &Model::Add));
  EXPECT_FALSE(Take(one.Get(), &Model::Add) == Take(one.Get(), &Model::AddTwice));
  EXPECT_EQ(Take(&Nobody), Take(&Nobody));
  // A closure can't be compared by content: a copy equals its source, but two lambdas written
  // apart differ even with the same body.
  Take closure = [](int) {}, copy = closure;
  EXPECT_EQ(closure, copy);
  EXPECT_FALSE(closure == Take([](int) {}));
}

TEST(Hold, CallbacksKeepModelsAndLoseObjects) {
  Tree tree;
  Callback<int> shake{&tree, &Tree::Shake};
  shake(2);
  ++tree.life.born;
  // The target has ended, so the call does nothing and doesn't throw; calls stays at 2.
  shake(2);
  EXPECT_EQ(tree.calls, 2);
  auto model = Make<Model>();
  // Both add to the same model, hence the sum of 2, but only the strong one keeps it alive once
  // model lets go.
  Callback<int> strong{model.Get(), &Model::Add}, weak = Weak(model.Get(), &Model::Add);
  strong(1);
  weak(1);
  EXPECT_EQ(model->sum, 2);
  weak = nullptr;
  model = nullptr;
  EXPECT_EQ(Model::alive, 1);
  strong = nullptr;
  EXPECT_EQ(Model::alive, 0);
}

TEST(Listeners, CallThoseWhoArePresentAndStillWanted) {
  Event<> event;
  std::string told;
  // b removes c before its turn and adds itself again. So c is skipped, and the new b has to wait
  // for the next call, since a listener added during a call is not part of it.
  Callback<> c = [&] { told += 'c'; }, b = [&] {
    told += 'b';
    event.Remove(c);
    event.Add(b);
  };
  event.Add([&] { told += 'a'; });
  event.Add(b);
  event.Add(c);
  event.Add([&] { told += 'd'; });
  event();
  EXPECT_EQ(told, "abd");
  // The listeners are now a, b, d, b. Taking away the last leaves a, b, d, so the next call tells
  // "abd" again; removing the first b would give "adb".
  event.Remove(b);  // the one added last
  told.clear();
  event();
  EXPECT_EQ(told, "abd");
}

TEST(Listeners, GuardEachOtherUnlessAskedNotTo) {
  Event<> event;
  int calls = 0;
  std::string logged;
  LogTo([&](Level, std::string_view text) { logged = text; });
  event.Add([] { throw Error("broken"); });
  event.Add([&] { ++calls; });
  // Called this way, the event logs the error of one listener and goes on to the next.
  event();
  EXPECT_EQ(calls, 1);
  EXPECT_NE(logged.find("broken"), std::string::npos);
  // Call passes the error on and stops at the first, so the second listener isn't reached and
  // calls stays at 1.
  EXPECT_THROW(event.Call(), Error);
  EXPECT_EQ(calls, 1);
  // The logger refers to the local logged, so it must go before the test ends.
  LogTo({});
}

TEST(Listeners, MayEndTheirOwner) {
  auto model = Make<Model>();
  int calls = 0;
  // Drops the last pointer, which deletes the model together with the event now being called. The
  // event has to notice this and not go on to the second listener.
  model->ended.Add([&] { model = nullptr; });
  model->ended.Add([&] { ++calls; });
  model->ended();
  EXPECT_EQ(Model::alive, 0);
  EXPECT_EQ(calls, 0);
}

template <class Map> struct Maps : testing::Test {};
using BothMaps = testing::Types<Dict<int, std::string>, SortedDict<int, std::string>>;
TYPED_TEST_SUITE(Maps, BothMaps);

TYPED_TEST(Maps, AreWalkedWhileTheyChange) {
  for (int count : {5, 40}) {  // searched one by one, and by an index
    TypeParam map;
    for (int i = 0; i < count; ++i) map[i] = std::to_string(i);
    int visited = 0;
    // Each round removes its own key and the next, so the loop stands on 0, 2, 4 and so on: 3
    // visits for 5 entries, 20 for 40. The keys added from 1000 on are not visited, and they are
    // all that remains.
    for (auto& [key, value] : map) {
      ++visited;
      map.Remove(key);
      map.Remove(key + 1);
      map[key + 1000] = "new";
      EXPECT_EQ(value, std::to_string(key));  // stays while the loop stands on it
    }
    EXPECT_EQ(visited, (count + 1) / 2);
    EXPECT_EQ(map.size(), visited);
    EXPECT_EQ(map.At(1000), "new");
    EXPECT_THROW(map.At(0), Error);
    for (auto& entry : map) {
      // Clearing leaves the current entry readable, then the loop ends, so exactly one visit is
      // added.
      map.clear();
      visited += entry.second == "new";
    }
    EXPECT_EQ(visited, (count + 1) / 2 + 1);
    EXPECT_TRUE(map.empty());
  }
}

TEST(Dict, KeepsTheOrderOfInsertion) {
  // With 50 extra entries the same steps run on a large map, and removing them again leaves gaps
  // that must not disturb the order.
  for (int more : {0, 50}) {
    Dict<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    for (int i = 0; i < more; ++i) map[std::to_string(i)] = i;
    // Assigning to a key that exists keeps its place, whereas a, removed and added again, moves to
    // the end.
    map["b"] = 4;
    map.Remove("a");
    map["a"] = 5;
    for (int i = 0; i < more; ++i) EXPECT_TRUE(map.Remove(std::to_string(i)));
    EXPECT_EQ(map.Keys(), (List<std::string>{"b", "c", "a"}));
    auto copy = map;
    copy["b"] = 1;
    EXPECT_EQ(map["b"], 4);
    EXPECT_FALSE(copy == map);
  }
  // Ordered by number: as text, 10 and 11 would come before 9.
  SortedDict<int, int> sorted{{10, 1}, {9, 2}, {11, 3}};
  EXPECT_EQ(sorted.Keys(), (List<int>{9, 10, 11}));
}
