/*
 * Registers a few types with InvokeControl and calls their methods by key with JSON arguments, as
 * a remote caller would. The called methods leave a trace in one shared string, which the tests
 * reset and compare. Further tests check which senders may call what, and how InvokeData writes
 * its arguments.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "lib/core/invoke_control.h"
#include "lib/core/model_control.h"

using namespace M;

namespace {

std::string told;

struct Spot {
  std::string key;
  int hp = 0;
  FIELDS(Spot, key, hp)
};
struct Desk {
  static void Whole(int number) { told = std::to_string(number); }
  static void Time(int64_t time) { told = std::to_string(time); }
  static void Real(float number) { told = NumberText(number); }
  static void Flag(bool flag) { told = flag ? "yes" : "no"; }
  static void Words(const std::string& text) { told = text; }
  static void Json(const boost::json::value& value) { told = boost::json::serialize(value); }
  static void Record(const Spot& spot, List<int> list) { told = spot.key + std::to_string(spot.hp + list[0]); }
  static void Place(Vec3 place) { told = NumberText(place.z); }
  static void Fail() { throw Error("broken"); }
  // Not static, so a call by key alone has no object to run it on.
  void Ring() { told = "rings"; }
  static int Count() { return 0; }
  METHODS(Desk, Whole, Time, Real, Flag, Words, Json, Record, Place, Fail, Ring, Count)
};
struct Corner : Spot, Desk {
  FIELDS(Corner, Spot, Desk)
};
struct Mailbox {
  static void Knock() { told = InvokeControl::CurrentInvokeSender() + " knocks"; }
  METHODS(Mailbox, Knock)
};

struct Invokes : testing::Test {
  void SetUp() override {
    InvokeControl::Collections = {[] {
      InvokeControl::Regist<Desk>();
      // The list limits the registration to Ring, and the key takes the name of Corner although
      // Desk declares the method.
      InvokeControl::Regist<Corner>(InvokeControl::SERVER, {"Ring"});
      InvokeControl::Regist<Mailbox>(InvokeControl::ALL);
    }};
    InvokeControl::Init();
    LogTo([](Level, std::string_view) {});
  }
  void TearDown() override {
    // Init with no collections empties the table, so these keys don't reach other tests.
    InvokeControl::Collections.clear();
    InvokeControl::Init();
    LogTo({});
  }
};

}

TEST_F(Invokes, ConvertEachArgument) {
  struct Case {
    const char *method, *args, *says;
  };
  // A dash means that no method left its trace. 9999999999 doesn't fit an int, so that call is
  // dropped, whereas Time takes 64 bits. Records and lists may also arrive as JSON inside a
  // string: hp 2 plus the 4 of "[4]" gives TREE6. A parameter of type json::value gets such a
  // string unparsed.
  for (auto [method, args, says] : std::initializer_list<Case>{
           {"Whole", "[5]", "5"},
           {"Whole", R"(["12", 7])", "12"},  // the rest is ignored
           {"Whole", "[]", "-"},
           {"Whole", "[9999999999]", "-"},
           {"Time", "[1767225600000]", "1767225600000"},
           {"Real", R"(["0.5"])", "0.5"},
           {"Flag", "[1]", "yes"},
           {"Flag", R"(["False"])", "no"},
           {"Words", "[5.0]", "5"},
           {"Words", R"([{"a":1}])", R"({"a":1})"},
           {"Words", "[null]", ""},
           {"Json", R"(["{\"a\":1}"])", R"("{\"a\":1}")"},
           {"Record", R"([{"key":"TREE","hp":2},[3]])", "TREE5"},
           {"Record", R"(["{\"key\":\"TREE\",\"hp\":2}","[4]"])", "TREE6"},
           {"Place", "[[1,2,3]]", "3"},
           {"Fail", "[]", "-"},
           {"Ring", "[]", "-"},  // needs an object
           {"None", "[]", "-"},
       }) {
    told = "-";
    const std::string call = R"({"key":"Desk.)" + std::string(method) + R"(","args":)" + args + "}";
    // Bad arguments, an unknown key and a throwing method don't reach the caller as an Error. A
    // message that is no JSON object does, as the check after the loop shows.
    InvokeControl::Invoke(boost::json::parse(call));
    EXPECT_EQ(told, says) << call;
  }
  EXPECT_THROW(InvokeControl::Invoke(boost::json::value("Desk.Fail")), Error);
}

TEST_F(Invokes, KnowTheirKeysAndWhoMayCall) {
  // Desk brings 11 methods, Corner and Mailbox one each.
  EXPECT_EQ(InvokeControl::InvokableDataDic.size(), 13u);
  EXPECT_EQ(InvokeControl::InvokeKeyDic["Corner"], List<std::string>{"Corner.Ring"});
  EXPECT_THROW(InvokeControl::Regist<Mailbox>(), Error);

  told = "-";
  // This call carries the sender u2. Desk was registered without ALL, so it isn't run for another
  // user, but Mailbox is.
  InvokeControl::Invoke(InvokeDataWithFirebase{InvokeData("Desk.Whole").AddParam(5), "u2"});
  EXPECT_EQ(told, "-");
  InvokeControl::Invoke(InvokeDataWithFirebase{InvokeData("Mailbox.Knock"), "u2"});
  EXPECT_EQ(told, "u2 knocks");
  // Without a sender the current one is empty, and u2 from the call before must not linger.
  InvokeControl::Invoke(InvokeData("Mailbox.Knock"));
  EXPECT_EQ(told, " knocks");
}

TEST_F(Invokes, WriteWhatOthersRead) {
  const auto first = InvokeData("A.B").AddParam("x").AddParam(0.5f);
  // The copy has its own arguments, so first still holds two after the additions.
  auto longer = first;
  longer.AddParam(List<int>{1, 2}).AddParam(Spot{"TREE", 3}).AddParam(Dict<std::string, int>{{"a", 1}});
  // Lists are written as JSON arrays, but records and dictionaries as JSON text inside a string,
  // the form that the reading side accepts too.
  EXPECT_EQ(ToText(longer), R"({"key":"A.B","args":["x",5E-1,[1,2],"{\"key\":\"TREE\",\"hp\":3}","{\"a\":1}"]})");
  EXPECT_EQ(first.Args().size(), 2u);
  EXPECT_EQ(ToText(InvokeData()), R"({"args":[]})");
}
