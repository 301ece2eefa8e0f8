/*
 * Reads JSON into a struct that has a member of each supported kind, writes it back and compares
 * the text. The FIELDS, METHODS and ENUM macros describe the types, and FromText, ToText and
 * TypeOf work from that description, bases included. Read makes the round trip for a whole table
 * of inputs. The other tests cover partial errors, broken Unicode, names in different case, calls
 * by name and the names of types.
 */
#include "engine/base/type.h"

#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "engine/base/call.h"

using namespace M;

namespace {

// TREE follows NONE as 1, NULL_ follows ROCK as 6, and WIDE is 8 | 1 = 9. The trailing underscore
// of NULL_ is not part of its name in JSON.
ENUM(SPOT, NONE = 0, TREE, ROCK = 5, NULL_, WIDE = (1 << 3) | 1)

struct Grand {
  int first = 1;
  FIELDS(Grand, first)
};
struct Parent : Grand {
  std::string name = "none";
  void Rename(const std::string& to, int times) { name = to + std::to_string(times); }
  FIELDS(Parent, Grand, name)
  METHODS(Parent, Rename)
};
struct Leaf : Counted {
  float weight = 0;
  FIELDS(Leaf, weight)
};
// Counted comes first, so the Parent inside doesn't begin where the object begins, and members and
// methods of the bases need a shifted address.
struct Everything : Counted, Parent {
  bool flag = false;
  uint8_t small = 0;
  int64_t time = 0;
  double real = 0;
  SPOT spot = SPOT::NONE;
  std::optional<int> maybe;
  List<bool> flags;
  List<List<int>> table;
  Dict<std::string, int> counts;
  Dict<SPOT, Leaf> bySpot;
  SortedDict<int, std::string> sorted;
  Ptr<Leaf> leaf;
  Vec2 pos{0};
  Color color;
  std::optional<DateTime> end;
  // Written and read as "auto", without the underscore that keeps it clear of the keyword.
  bool auto_ = false;
  // The type is only declared, to show that a reference to it can be listed in FIELDS. Neither
  // link nor event appears in the written text.
  Ref<struct OnlyDeclared> link;
  Event<int> event;
  FIELDS(Everything, Parent, flag, small, time, real, spot, maybe, flags, table, counts, bySpot, sorted, leaf, pos,
         color, end, auto_, link, event)
};

std::string Read(std::string_view json) {  // what is written after reading; the error when it can't be read
  Everything value;
  try {
    FromText(value, json);
  } catch (const std::exception&) { return "error"; }
  std::string all = ToText(value), fresh = ToText(Everything());
  // Tells a text that was accepted without effect from one that changed something.
  return all == fresh ? "as new" : all;
}

}

TEST(Type, ReadsEveryKindOfMember) {
  struct Case {
    const char *json, *contains;
  };
  // Names match in any case, numbers may come as text, and 5.0 counts as whole. An enum takes its
  // name or its number. Times are turned to UTC, so 09:30 at +09:00 becomes 00:30Z. In the last
  // row unknown members are passed over and null empties name, whose initial value is "none".
  for (auto [json, contains] :
       std::initializer_list<Case>{{R"({"first":7,"name":"Mia"})", R"({"first":7,"name":"Mia",)"},
                                   {R"({"FLAG":true,"auto":true})", R"("flag":true)"},
                                   {R"({"auto":true})", R"("auto":true)"},
                                   {R"({"small":"12","time":1767225600000})", R"("small":12,"time":1767225600000)"},
                                   {R"({"time":5.0})", R"("time":5,)"},
                                   {R"({"spot":"rock"})", R"("spot":5)"},
                                   {R"({"spot":9})", R"("spot":9)"},
                                   {R"({"spot":"NULL"})", R"("spot":6)"},
                                   {R"({"maybe":0})", R"("maybe":0)"},
                                   {R"({"flags":[true,false]})", R"("flags":[true,false])"},
                                   {R"({"table":[[1,2],[]]})", R"("table":[[1,2],[]])"},
                                   {R"({"counts":{"b":1,"a":2}})", R"("counts":{"b":1,"a":2})"},
                                   {R"({"bySpot":{"TREE":{"weight":0.1}}})", R"("bySpot":{"TREE":{"weight":1E-1}})"},
                                   {R"({"sorted":{"10":"x","9":"y"}})", R"("sorted":{"9":"y","10":"x"})"},
                                   {R"({"leaf":{"weight":2}})", R"("leaf":{"weight":2E0})"},
                                   {R"({"pos":[1,2]})", R"("pos":{"x":1E0,"y":2E0})"},
                                   {R"({"pos":{"y":2}})", R"("pos":{"x":0E0,"y":2E0})"},
                                   {R"({"end":"2024-02-29T09:30:00+09:00"})", R"("end":"2024-02-29T00:30:00Z")"},
                                   {R"({"end":"1969-12-31 23:59:59.25"})", R"("end":"1969-12-31T23:59:59.2500000Z")"},
                                   {R"({"name":12})", R"("name":"12")"},
                                   {R"({"unknown":[1],"flag":null,"name":null,"maybe":null})", R"("name":"")"}})
    EXPECT_NE(Read(json).find(contains), std::string::npos) << json << " gives " << Read(json);
  // 256 and -1 don't fit into uint8_t and 1.5 isn't whole. 2023 has no 29 February, while the
  // table above accepts that day in 2024. The last two are an array where an object is needed and
  // a text that breaks off.
  for (const char* wrong : {R"({"small":256})", R"({"small":-1})", R"({"first":1.5})", R"({"first":"x"})",
                            R"({"flags":{"x":true}})", R"({"flags":{"1000":true}})", R"({"leaf":[]})",
                            R"({"end":"soon"})", R"({"end":"2023-02-29"})", R"({"spot":"HILL"})", "[1]", "{"})
    EXPECT_EQ(Read(wrong), "error") << wrong;
}

TEST(Type, ABadMemberOrItemCostsOnlyItself) {
  Everything value;
  // The error is thrown only after the whole text has been read: name stands behind all the bad
  // members and still arrives.
  EXPECT_THROW(FromText(value, R"({"flag":"?","small":3,"real":"1e999","table":[[1,"x",2],7,[3]],
    "counts":{"a":1,"b":[],"c":3},"bySpot":{"TREE":{"weight":"?"},"HILL":{},"ROCK":7},"leaf":5,"maybe":"?","name":"Mia"})"),
               Error);
  // From [[1,"x",2],7,[3]] the bad number and the bad row drop out. TREE stays with its initial
  // weight, since only the weight was wrong, while HILL is no known key and ROCK has no object as
  // its value. maybe, leaf and end are unset and so left out.
  EXPECT_EQ(ToText(value), R"({"first":1,"name":"Mia","flag":false,"small":3,"time":0,"real":0E0,"spot":0,"flags":[],)"
                           R"("table":[[1,2],[3]],"counts":{"a":1,"c":3},"bySpot":{"TREE":{"weight":0E0}},"sorted":{},)"
                           R"("pos":{"x":0E0,"y":0E0},"color":{"r":1E0,"g":1E0,"b":1E0,"a":1E0},"auto":false})");
}

TEST(Type, HalfALetterShutsNothingOut) {
  // One half of a surrogate pair, or a letter cut off within its bytes, becomes a single
  // replacement character and the rest stays. In the third row only the first half is replaced, as
  // the next two form a pair. In the fourth the doubled backslash makes the first part plain text.
  for (auto [json, text] :
       std::initializer_list<std::pair<std::string_view, std::string_view>>{{R"(["\ud83d"])", "�"},
                                                                            {R"(["\ude00!"])", "�!"},
                                                                            {R"(["\ud83d\ud83d\ude00"])", "�😀"},
                                                                            {R"(["\\ud83d\ud83d"])", R"(\ud83d�)"},
                                                                            {"[\"Mia\xF0\x9F\"]", "Mia�"}})
    EXPECT_EQ(ReadJson(json).as_array()[0].as_string(), text) << json;
  // Mending letters must not hide a text that is really unfinished; these still throw.
  for (const char* none : {R"(["\ud83d")", R"(["\ud8)", R"({"\ud83d)", ""}) EXPECT_THROW(ReadJson(none), Error) << none;
}

TEST(Type, AnExactNameWinsOverAnotherCase) {
  Everything value;
  // The exact name stands once before and once after its rival, so the order in the text can't
  // decide.
  FromText(value, R"({"first":1,"FIRST":2,"Name":"other","name":"exact"})");
  EXPECT_EQ(value.first, 1);
  EXPECT_EQ(value.name, "exact");
}

TEST(Type, CallsMethodsOfABaseByName) {
  Everything value;
  const Type& type = TypeOf<Everything>();
  // Begins as the address of the whole object; FindMethod moves it to the base that owns the
  // method.
  void* self = &value;
  const Method* rename = type.FindMethod("Rename", &self);
  ASSERT_TRUE(rename);
  std::string name = "Ben";
  int times = 3;
  // Arguments go in as pointers in the order of the parameters. Nothing in void* tells the types,
  // so the caller must match them exactly.
  void* values[] = {&name, &times};
  // Needs the shifted self: with &value the method would take another part of the object for its
  // Parent.
  rename->call(self, values);
  EXPECT_EQ(value.name, "Ben3");
  // Grand is two levels up, and the address must be the one the compiler itself works out.
  EXPECT_EQ(type.As(&value, &identity<Grand>), static_cast<Grand*>(&value));
  EXPECT_EQ(type.FindMethod("Nothing"), nullptr);
}

TEST(Type, NamesItself) {
  EXPECT_EQ(TypeName<Everything>(), "Everything");
  // The full name carries the namespace, which TypeName leaves out.
  EXPECT_EQ(FullName<Color>(), "M::Color");
  EXPECT_EQ(NameOf(SPOT::ROCK), "ROCK");
  EXPECT_EQ(ValueNamed<SPOT>("tree"), SPOT::TREE);
}
