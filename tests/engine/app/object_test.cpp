/*
 * Puts a tree of scene objects through creation, sleep, waking, frames and destruction, and
 * compares the hooks called with an exact text. Witness components append each hook to the shared
 * string calls, then run a reaction from the shared map within, so a case can disturb the tree in
 * the middle of a hook. Pattern builds a template, the first test copies it afresh for each case,
 * and TearDown empties both shared variables between cases. The later tests cover copied
 * references, lookup, the life of references, transforms and sibling order.
 */
#include "engine/app/object.h"

#include <gmock/gmock.h>

#include "engine/app/frame.h"

using namespace M;
using testing::ElementsAre;

namespace {

std::string calls;                                           // "b.Created b.Activated"
// Keyed by the same text that Tell appends, such as "a.Created". An entry runs each time its hook
// is told, until the map is replaced or cleared.
std::map<std::string, std::function<void(Object&)>> within;  // what a hook does besides

struct Greeter {
  virtual ~Greeter() = default;
  virtual int Greet() = 0;
};

struct Witness : Component {
  // The call is recorded before its reaction runs, so hooks set off by the reaction stand after
  // it, as in "a.Activated b.Destroyed".
  void Tell(const char* hook) {
    const std::string call = object->name + "." + hook;
    calls += (calls.empty() ? "" : " ") + call;
    // The function runs while it still sits in the map, so a reaction must not clear or replace
    // within.
    if (auto found = within.find(call); found != within.end()) found->second(*object);
  }
  void Created() override { Tell("Created"); }
  void Activated() override { Tell("Activated"); }
  void FirstFrame() override { Tell("FirstFrame"); }
  void EachFrame() override { Tell("EachFrame"); }
  void LateFrame() override { Tell("LateFrame"); }
  void Deactivated() override { Tell("Deactivated"); }
  void Destroyed() override { Tell("Destroyed"); }
};
// The lower order puts it ahead of plain Witness components, even of those added earlier.
struct Early : Witness {
  static constexpr int order = -1;
};

// Holds references inside a list inside a dictionary value, to show that copying redirects them at
// that depth too.
struct Row {
  int id = 0;
  List<Ref<Object>> seats;
  FIELDS(Row, id, seats)
};
struct Guests : Counted {
  Ref<Object> seat;
  FIELDS(Guests, seat)
};
// Greeter is a second base, so a Greeter pointer differs from the component's own address and
// lookups by interface have to adjust it.
struct Hall : Component, Greeter {
  // secret is left out of FIELDS, so a copy starts with 0 whatever the template holds.
  int guests = 0, secret = 0;
  Ptr<Guests> party;
  Ref<Greeter> host;
  Ref<Object> door, street;
  Dict<std::string, Row> rows;
  std::optional<Ref<Hall>> twin;
  int Greet() override { return guests; }
  FIELDS(Hall, Component, guests, party, host, door, street, rows, twin)
};
struct Ballroom : Hall {
  FIELDS(Ballroom, Hall)
};

// First frames are called twice: the second pass catches objects woken during CallEachFrames,
// which so get FirstFrame before their first LateFrame. Their EachFrame begins one frame later.
void Frame() {
  CallFirstFrames();
  CallEachFrames();
  CallFirstFrames();
  CallLateFrames();
  FreeDestroyed();
}

Ref<Object> Pattern() {  // a ( b ( c ) ), d below a is asleep
  auto a = Object::NewPattern("a");
  auto b = Object::New("b", a), c = Object::New("c", b), d = Object::New("d", a);
  for (auto& object : {a, b, c, d}) object->Add<Witness>();
  // Switched off by itself, d stays asleep when a wakes, so the expected texts for a plain copy
  // end with c.Activated.
  d->SetActive(false);
  return a;
}

struct Objects : testing::Test {
  // Also called by hand after each case of the table, so it has to leave the state as a fresh test
  // would find it.
  void TearDown() override {
    // Reactions go first, or they would fire during the destruction below.
    within.clear();
    // Walks a copy of the list, so the loop doesn't depend on Roots() staying the same while
    // objects are destroyed.
    for (auto root : List<Ref<Object>>(Object::Roots())) root->Destroy();
    FreeDestroyed();
    // Comes last because destroying the objects appends to it as well.
    calls.clear();
  }
};

}

TEST_F(Objects, CallHooksInOrder) {
  auto pattern = Pattern();
  EXPECT_EQ(calls, "") << "a template is dormant";
  struct {
    const char* what;
    // In "asleep while waking", b.Activated puts a to sleep: a and b are already awake and get
    // Deactivated, while c, whose turn had not come, gets neither hook.
    std::map<std::string, std::function<void(Object&)>> within;
    // Receives the finished copy. Where it doesn't reset calls, the expected text includes the
    // hooks of the copying itself.
    std::function<void(Ref<Object>)> act;
    const char* calls;
  } cases[] = {
      {"copy", {}, [](auto) {}, "a.Created b.Created c.Created d.Created a.Activated b.Activated c.Activated"},
      {"sleep and wake",
       {},
       [](auto a) {
         calls = "";
         a->SetActive(false);
         // Already asleep, so this adds nothing to the expected text.
         a->SetActive(false);
         a->SetActive(true);
       },
       "a.Deactivated b.Deactivated c.Deactivated a.Activated b.Activated c.Activated"},
      {"one component alone",
       {},
       [](auto a) {
         calls = "";
         // Only the component is switched off. The object b stays active, so c below it hears
         // nothing.
         a->Child("b")->template Get<Witness>()->Enable(false);
       },
       "b.Deactivated"},
      {"first frame after waking",
       {},
       [](auto a) {
         // Uses up the FirstFrame of a, b and c, so that d is the only one still owed one after
         // waking.
         Frame();
         calls = "";
         a->Child("b")->SetActive(false);
         a->Child("d")->SetActive(true);
         Frame();
       },
       "b.Deactivated c.Deactivated d.Activated d.FirstFrame a.EachFrame d.EachFrame a.LateFrame d.LateFrame"},
      {"move below a sleeper",
       {},
       [](auto a) {
         calls = "";
         // b is still switched on itself but now has a sleeping parent, so b and c go to sleep,
         // and they wake after d, parents first.
         a->Child("b")->SetParent(a->Child("d"));
         a->Child("d")->SetActive(true);
       },
       "b.Deactivated c.Deactivated d.Activated b.Activated c.Activated"},
      {"destroy",
       {},
       [](auto a) {
         calls = "";
         a->Child("b")->Destroy();
         // Between Destroy and FreeDestroyed, activating the parent must not wake b again.
         a->SetActive(true);
         FreeDestroyed();
       },
       "b.Deactivated c.Deactivated b.Destroyed c.Destroyed"},
      {"destroy a sleeper",
       {},
       [](auto a) {
         calls = "";
         // d was not awake, so it gets Destroyed without a Deactivated before it.
         a->Child("d")->DestroyNow();
       },
       "d.Destroyed"},
      {"asleep before it woke",
       {{"a.Created", [](Object& a) { a.SetActive(false); }}},
       [](auto) {},
       "a.Created b.Created c.Created d.Created"},
      {"asleep while waking",
       {{"b.Activated", [](Object& b) { b.Parent()->SetActive(false); }}},
       [](auto) {},
       "a.Created b.Created c.Created d.Created a.Activated b.Activated a.Deactivated b.Deactivated"},
      {"destroyed while waking",
       {{"a.Activated", [](Object& a) { a.Child("b")->DestroyNow(); }}},
       [](auto) {},
       "a.Created b.Created c.Created d.Created a.Activated b.Destroyed c.Destroyed"},
      {"destroys itself in a frame",
       {{"a.EachFrame", [](Object& a) { a.DestroyNow(); }}},
       [](auto) {
         calls = "";
         Frame();
         // The second frame adds nothing: once a has destroyed itself in EachFrame, neither b nor
         // c gets another frame hook.
         Frame();
       },
       "a.FirstFrame b.FirstFrame c.FirstFrame a.EachFrame a.Deactivated b.Deactivated c.Deactivated a.Destroyed "
       "b.Destroyed c.Destroyed d.Destroyed"},
      {"saved from a dying tree",
       {{"a.Deactivated", [](Object& a) { a.Child("b")->SetParent({}); }}},
       [](auto a) {
         calls = "";
         // The reaction moves b to the top as soon as a is deactivated, before b's own turn, so b
         // and c get neither Deactivated nor Destroyed.
         a->DestroyNow();
       },
       "a.Deactivated a.Destroyed d.Destroyed"},
      {"woken in a frame",
       {{"a.EachFrame", [](Object& a) { a.Child("d")->SetActive(true); }}},
       [](auto a) {
         // Removing b and c first leaves a and d alone in the expected text.
         a->Child("b")->DestroyNow();
         calls = "";
         Frame();
         within.clear();
         Frame();
       },
       "a.FirstFrame a.EachFrame d.Activated d.FirstFrame a.LateFrame d.LateFrame a.EachFrame d.EachFrame a.LateFrame "
       "d.LateFrame"},
      {"an error costs only itself",
       {{"a.Created", [](Object&) { throw Error("oh"); }}},
       [](auto) {},
       "a.Created b.Created c.Created d.Created a.Activated b.Activated c.Activated"},
  };
  // The expectation sits in the logger, so any other message logged during the cases fails the
  // test.
  LogTo([](Level, std::string_view text) { EXPECT_EQ(text, "[Witness] error : oh"); });
  for (auto& each : cases) {
    // Must be set before the copy is made, because Created and Activated already run inside
    // Object::Copy.
    within = each.within;
    each.act(Object::Copy(pattern));
    EXPECT_EQ(calls, each.calls) << each.what;
    TearDown();
  }
  // The template has outlived the TearDown after each case, so it is ended by hand.
  pattern->DestroyNow();
  // Takes the logger away, so messages of later tests don't meet the expectation above.
  LogTo({});
}

TEST_F(Objects, AreCalledByOrderThenByAge) {
  auto one = Object::New("one"), two = Object::New("two"), three = Object::New("three");
  for (auto& object : {one, two}) object->Add<Witness>();
  three->Add<Early>();
  // one sleeps through the first Frame and so still owes its FirstFrame. Once awake it is called
  // before two again, since its place depends on when it was added, not on when it woke.
  one->SetActive(false);
  Frame();
  one->SetActive(true);
  calls = "";
  Frame();
  EXPECT_EQ(calls,
            "one.FirstFrame three.EachFrame one.EachFrame two.EachFrame three.LateFrame one.LateFrame "
            "two.LateFrame");
}

TEST_F(Objects, CopyWhatFieldsListAndPointIntoTheCopy) {
  // street lies outside the house and door inside it: references to the first must survive the
  // copy unchanged, those to the second must move to the copy.
  auto street = Object::New("street"), house = Object::NewPattern("house"), door = Object::New("door", house);
  auto hall = house->Add<Ballroom>();
  hall->guests = 3;
  hall->secret = 4;
  hall->host = hall;
  hall->door = door;
  hall->street = street;
  hall->rows["first"] = {7, {door, street, house}};
  hall->twin = hall;
  hall->party = Make<Guests>();
  hall->party->seat = door;
  house->SetLocalPos({1, 2, 3});
  door->SetActive(false);
  door->layer = 5;

  auto copy = Object::Copy(house, street);
  auto made = copy->Get<Hall>();
  EXPECT_EQ(made->guests, 3);
  EXPECT_EQ(made->secret, 0);
  // The reference goes through an interface, yet it has to end at the copied component and not at
  // the template's.
  EXPECT_TRUE(made->host == copy->Get<Greeter>() && made->host != house->Get<Greeter>());
  EXPECT_EQ(made->host->Greet(), 3);
  EXPECT_EQ(made->door, copy->Child("door"));
  EXPECT_EQ(made->street, street);
  EXPECT_EQ(made->rows.At("first").id, 7);
  // door and house turn into their counterparts in the copy, while street stays the same object.
  EXPECT_THAT(made->rows.At("first").seats, ElementsAre(copy->Child("door"), street, copy));
  EXPECT_EQ(*made->twin, made);
  EXPECT_EQ(copy->LocalPos(), Vec3(1, 2, 3));
  EXPECT_FALSE(copy->Child("door")->Active());
  EXPECT_EQ(copy->Child("door")->layer, 5);
  EXPECT_EQ(hall->door, door) << "the template stays as it was";
  // Both halls hold the same Guests, so its seat still points at the template's door.
  EXPECT_TRUE(made->party == hall->party && hall->party->seat == door) << "what is counted is shared, not copied";
  house->DestroyNow();
}

TEST_F(Objects, AreFoundByClassBaseAndInterface) {
  auto root = Object::New("root"), child = Object::New("child", root);
  auto ballroom = child->Add<Ballroom>();
  auto hall = child->Add<Hall>();
  auto top = root->Add<Hall>();
  EXPECT_EQ(child->Get<Hall>(), ballroom) << "the first added";
  // Raw pointers are compared: the Ballroom pointer is converted to its Greeter base, so an
  // unadjusted address would fail.
  EXPECT_EQ(child->Get<Greeter>().Get(), ballroom.Get());
  EXPECT_FALSE(child->Get<Witness>());
  EXPECT_EQ(root->Get<Hall>(), top);
  EXPECT_EQ(Object::New("leaf", child)->Above<Greeter>().Get(), ballroom.Get());
  // Counts root itself and goes down the tree, parent before child, so top comes first though it
  // was added last.
  EXPECT_THAT(root->Below<Hall>(), ElementsAre(top, ballroom, hall));
  EXPECT_EQ(Object::Any<Hall>(), ballroom);
  child->SetActive(false);
  // With child asleep, both of its halls are passed over.
  EXPECT_EQ(Object::Any<Hall>(), top);
  EXPECT_THAT(root->Below<Hall>(false), ElementsAre(top));
  EXPECT_FALSE(Object::Named("child"));
  child->SetActive(true);
  EXPECT_EQ(Object::Named("child"), child);
  // This follows the order of adding, unlike Below, and having slept in between costs ballroom and
  // hall no place.
  EXPECT_THAT(Object::All<Hall>(), ElementsAre(ballroom, hall, top));
}

TEST_F(Objects, EndReferencesWithTheTreeAndLeasesWithTheUse) {
  auto root = Object::New("root"), child = Object::New("child", root);
  Ref<Hall> hall = child->Add<Hall>();
  Lease<Hall> lease = hall;
  // Marks the end of one use without ending the object: the lease goes, the reference stays.
  root->Recycled();
  EXPECT_TRUE(hall);
  EXPECT_FALSE(lease);
  root->DestroyNow();
  // References end at once with DestroyNow, not only when FreeDestroyed runs.
  EXPECT_FALSE(hall || child || root);
  FreeDestroyed();
  // Made after the old objects are freed, so the reference to root must stay ended even if its
  // memory is taken again.
  auto next = Object::New("next");
  EXPECT_FALSE(root);
  EXPECT_THROW(hall->Greet(), Error);
  EXPECT_THROW(Object::New("orphan", root), Error);
  // The new parent is itself below next, which would close a circle.
  EXPECT_THROW(next->SetParent(Object::New("below", next)), Error);
}

TEST_F(Objects, StandWhereTheirParentsCarryThem) {
  auto near = [](Vec3 a, Vec3 b) { return glm::distance(a, b) < 1e-4f; };
  auto root = Object::New("root"), arm = Object::New("arm", root), hand = Object::New("hand", arm);
  root->SetLocalPos({10, 0, 0});
  root->SetScale({2, 2, 2});
  root->SetLocalTurn(FromAngles({0, 90, 0}));
  arm->SetLocalPos({0, 0, 1});
  hand->SetLocalPos({1, 0, 0});
  // The arm's {0, 0, 1} is doubled to {0, 0, 2}, turned by 90 degrees about y to {2, 0, 0} and
  // added to {10, 0, 0}. The hand's further {1, 0, 0} becomes {0, 0, -2} in the same way.
  EXPECT_TRUE(near(arm->Pos(), {12, 0, 0}));
  EXPECT_TRUE(near(hand->Pos(), {12, 0, -2}));
  root->SetPos({0, 0, 0});
  EXPECT_TRUE(near(hand->Pos(), {2, 0, -2})) << "moves with its parents";
  EXPECT_TRUE(near(hand->ToLocal(hand->ToWorld({1, 2, 3})), {1, 2, 3}));
  EXPECT_TRUE(near(hand->Forward(), {1, 0, 0}));

  // With true the object stays put in the world, so its own scale takes over the 2 of the parents
  // it leaves. Going back below arm restores {1, 0, 0} and scale 1.
  hand->SetParent({}, true);
  EXPECT_TRUE(near(hand->Pos(), {2, 0, -2}) && near(hand->Scale(), {2, 2, 2}) && near(hand->Forward(), {1, 0, 0}));
  hand->SetParent(arm, true);
  EXPECT_TRUE(near(hand->LocalPos(), {1, 0, 0}) && near(hand->Scale(), {1, 1, 1}));

  root->SetScale({-1, 1, 1});
  EXPECT_TRUE(near(hand->WorldScale(), {-1, 1, 1})) << "a negative scale mirrors";
  // A scale of zero can't be inverted, so ToLocal has to answer with zero instead of infinities.
  root->SetScale({0, 0, 0});
  EXPECT_EQ(hand->ToLocal({5, 5, 5}), Vec3(0));
}

TEST_F(Objects, KeepTheirOrderAmongSiblings) {
  auto root = Object::New("root");
  for (auto name : {"a", "b", "c", "d"}) Object::New(name, root);
  auto order = [&] {
    std::string names;
    for (auto& child : root->Children()) names += child->name;
    return names;
  };
  // The index counts after a has been taken out: "bcd" with a at 2 gives "bcad".
  root->Child("a")->SetIndex(2);
  EXPECT_EQ(order(), "bcad");
  // Indices outside the range are held to the ends: -5 puts d first, giving "dbca", and 99 puts b
  // last, giving "dcab".
  root->Child("d")->SetIndex(-5);
  root->Child("b")->SetIndex(99);
  EXPECT_EQ(order(), "dcab");
  EXPECT_EQ(root->Child("a")->Index(), 2);
}
