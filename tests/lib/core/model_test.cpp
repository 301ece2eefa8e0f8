/*
 * Feeds JSON patches to registered models through ModelControl and checks the data, the events
 * told to listeners and the identity of nested objects. A patch changes the model first, then its
 * listeners get the events of that refresh in one batch. The fixture's own listener is subscribed
 * before those of the tests and writes the events into one string. Later tests cover waiting
 * callbacks, refreshes started inside a refresh, listener counts and refreshes deferred to the
 * next update.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "lib/core/model_control.h"

using namespace M;

namespace {

// As a record it also keeps its data from before and after the last change, in prevData and
// currentData.
struct Purse : RefreshableRecordData<Purse> {
  int gold = 0;
  FIELDS(Purse, gold)
};
struct Tool {
  std::string key;
  int lv = 0;
  FIELDS(Tool, key, lv)
};
// Offers one field for each shape that a patch can meet: nested object, plain list, list of
// records or pointers, dictionaries with text or number keys, text and optional.
struct Save : RefreshableData<Save> {
  Ptr<Purse> purse = Make<Purse>();
  List<std::string> charm;
  List<Tool> tools;
  List<Ptr<Purse>> purses;
  Dict<std::string, int> core;
  Dict<int, Tool> byNumber;
  Dict<std::string, Ptr<Purse>> byName;
  std::string league;
  std::optional<int> maybe;
  FIELDS(Save, purse, charm, tools, purses, core, byNumber, byName, league, maybe)
};

// The key and index are written without a gap: Y0=5 is key Y, index 0, value 5, and 70=ROD0 is key
// 7, index 0, and a ROD of lv 0.
std::string Told(const RefreshEventData& event) {
  std::string text =
      std::string(NameOf(event.type)) + ' ' + event.field + ' ' + event.key + std::to_string(event.index);
  // As gives null when the event carries another type, so only a fitting line adds its value.
  if (auto* number = event.As<int>()) text += '=' + std::to_string(*number);
  if (auto* words = event.As<std::string>()) text += '=' + *words;
  if (auto* tool = event.As<Tool>()) text += '=' + tool->key + std::to_string(tool->lv);
  if (auto* purse = event.As<Purse>()) text += '=' + std::to_string(purse->gold);
  return text;
}

struct Models : testing::Test {
  Ptr<Save> save = Make<Save>();
  std::string told;  // events of each refresh, the refreshes divided by |
  void SetUp() override {
    ModelControl::Regist("Save", save);
    save->Subscribe([this](Save&, const Events& events) {
      for (auto& event : events) told += Told(event) + ", ";
      told += "| ";
    });
    // Some patches are meant to fail, and their messages would clutter the test output.
    LogTo([](Level, std::string_view) {});
  }
  void TearDown() override {
    // The model is registered under a global name and would otherwise outlive its test there.
    ModelControl::Unregist("Save");
    LogTo({});
  }
  static boost::json::value Json(std::string_view text) { return boost::json::parse(text); }
  static auto Dictionary(std::string_view text) {
    ModelControl::JsonDictionary all;
    const auto json = Json(text);
    for (auto& [key, value] : json.as_object()) all[key] = value;
    return all;
  }
};

}

TEST_F(Models, ArePatchedByTheServer) {
  const char* before = R"({"purse":{"gold":1},"charm":["A","B"],"tools":[{"key":"AXE","lv":1},{"key":"ROD","lv":2}],
    "purses":[{"gold":5}],"core":{"X":1,"Y":2},"byNumber":{"7":{"key":"AXE","lv":1}},"byName":{"M":{"gold":3}},
    "league":"L1","maybe":4})";
  // Chooses the ModelControl method that a case goes through. In LIST the key names the field that
  // identifies an element, or is @S when the element itself does. In AT it is the index.
  enum Call { FIELD, DIC, LIST, AT };
  struct Case {
    Call call;
    const char *field, *key, *patch, *after, *events;  // `after`: the field alone
  };
  // An object with @N stands for null, whatever its value: it empties a field and removes an
  // entry. Removing a missing key from a dictionary still tells an event, from a list it doesn't.
  // Indexes are those at the moment of the step: C is added at 2 before A leaves 0. Plain records
  // are replaced whole, so {"lv":3} clears the key of a Tool. An index past the end, a wrong field
  // name and a field of another shape change nothing.
  for (auto& [call, field, key, patch, after, events] : std::initializer_list<Case>{
           {FIELD, "league", "", R"("L2")", R"("L2")", "ALL league 0=L2, | "},
           {FIELD, "league", "", R"({"@N":1,"x":2})", R"("")", "ALL league 0, | "},
           {FIELD, "maybe", "", R"({"@N":""})", "none", "ALL maybe 0, | "},
           {FIELD, "purse", "", R"({"gold":9})", R"({"gold":9})", "ALL purse 0=9, | "},
           {FIELD, "League", "", R"("L2")", "none", ""},
           {FIELD, "core", "", R"({"Z":"3"})", R"({"Z":3})", "ALL core 0, | "},
           {DIC, "core", "", R"({"Y":5,"Z":6,"X":{"@N":""},"none":{"@N":""}})", R"({"Y":5,"Z":6})",
            "CHANGE core Y0=5, ADD core Z0=6, REMOVE core X0=1, REMOVE core none0, | "},
           {DIC, "byNumber", "", R"({"7":{"key":"ROD"},"12":{"lv":3}})",
            R"({"7":{"key":"ROD","lv":0},"12":{"key":"","lv":3}})", "CHANGE byNumber 70=ROD0, ADD byNumber 120=3, | "},
           {DIC, "byName", "", R"({"M":{"gold":8},"N":{"gold":1}})", R"({"M":{"gold":8},"N":{"gold":1}})",
            "CHANGE byName M0=8, ADD byName N0=1, | "},
           {DIC, "charm", "", R"({"A":"B"})", R"(["A","B"])", ""},
           {LIST, "charm", "@S", R"({"B":{"@N":""}})", R"(["A"])", "REMOVE charm 1=B, | "},
           {LIST, "charm", "@S", R"({"C":"C","A":{"@N":""},"Z":{"@N":""}})", R"(["B","C"])",
            "ADD charm 2=C, REMOVE charm 0=A, | "},
           {LIST, "tools", "key", R"({"ROD":{"key":"ROD","lv":7},"NET":{"key":"NET","lv":1}})",
            R"([{"key":"AXE","lv":1},{"key":"ROD","lv":7},{"key":"NET","lv":1}])",
            "CHANGE tools 1=ROD7, ADD tools 2=NET1, | "},
           {LIST, "tools", "none", R"({"ROD":{}})", R"([{"key":"AXE","lv":1},{"key":"ROD","lv":2}])", ""},
           {LIST, "purses", "gold", R"({"5":{"gold":6}})", R"([{"gold":6}])", "CHANGE purses 0=6, | "},
           {AT, "tools", "0", R"({"@N":""})", R"([{"key":"ROD","lv":2}])", "REMOVE tools 0=AXE1, | "},
           {AT, "tools", "1", R"({"lv":3})", R"([{"key":"AXE","lv":1},{"key":"","lv":3}])", "CHANGE tools 1=3, | "},
           {AT, "tools", "2", R"({"lv":3})", R"([{"key":"AXE","lv":1},{"key":"ROD","lv":2}])", ""},
           {DIC, "core", "", R"({"X":7,"Y":"many","Z":8})", R"({"X":7,"Y":2,"Z":8})",
            "CHANGE core X0=7, ADD core Z0=8, | "},  // the bad one costs only itself
       }) {
    // Each case starts from the same state. This update tells events of its own, so the string is
    // cleared after it.
    ModelControl::UpdateModel("Save", Json(before));
    // Taken after the reset, to prove below that the patch changes these objects in place.
    // Listeners of a nested object would be lost if it were replaced.
    const Ptr<Purse> purse = save->purse, inList = save->purses[0], inDictionary = save->byName["M"];
    told.clear();
    // An Error is accepted just for the patch with the unreadable number. It comes after the good
    // entries were applied and told.
    try {
      if (call == FIELD) ModelControl::UpdateField("Save", field, Json(patch));
      if (call == DIC) ModelControl::UpdateDictionary("Save", field, Dictionary(patch));
      if (call == LIST) ModelControl::UpdateList("Save", field, key, Dictionary(patch));
      if (call == AT) ModelControl::UpdateListAt("Save", field, std::stoi(key), Json(patch));
    } catch (const Error&) { EXPECT_NE(std::string_view(patch).find("many"), std::string_view::npos); }
    EXPECT_EQ(told, events) << field << patch;
    auto now = Json(ToText(*save)).as_object();
    // An optional without a value is left out of the text, and so is a name that is no field. Both
    // read as none.
    auto* member = now.if_contains(field);
    EXPECT_EQ(member ? boost::json::serialize(*member) : "none", after) << field << patch;
    EXPECT_TRUE(save->purse == purse && save->purses[0] == inList && save->byName["M"] == inDictionary);
  }
}

TEST_F(Models, KeepTheirPartsWhenSetAsAWhole) {
  int heard = 0;
  save->purse->Subscribe([&](Purse& purse, const Events&) { heard += purse.gold; });
  save->GetDataOrWait([&](Save&) { told += "first "; });
  ModelControl::UpdateModel("Save", Json(R"({"purse":{"gold":2},"charm":["A"],"league":7.5,"maybe":"?"})"));
  // The waiter runs before the subscribers, and once. A whole update is told as a single event
  // without field or key.
  EXPECT_EQ(told, "first ALL  0, | ");
  // The nested purse refreshes its own listeners too, with the new gold already in place.
  EXPECT_EQ(heard, 2);
  // A number is taken as text here, and the unreadable value for maybe doesn't stop the other
  // fields.
  EXPECT_EQ(save->league, "7.5");
  // Neither a value that is no object nor an unknown model name changes or tells anything.
  ModelControl::UpdateModel("Save", Json(R"("nothing")"));
  ModelControl::UpdateModel("Nobody", Json("{}"));
  EXPECT_EQ(told, "first ALL  0, | ");
  save->purse->Subscribe([](Purse&, const Events&) { throw Error("broken"); });
  ModelControl::UpdateModel("Save", Json(R"({"purse":{"gold":3},"charm":["B"]})"));
  // The purse's listener threw, yet the fields after the purse were still set.
  EXPECT_EQ(save->charm, List<std::string>{"B"});
  EXPECT_EQ(save->purse->prevData->gold, 2);
  EXPECT_EQ(save->purse->currentData->gold, 3);
  ModelControl::UpdateModel("Save", Json("null"));
  // Null takes the data away, but the model stays registered and can still be fetched.
  EXPECT_FALSE(save->IsSet());
  EXPECT_THROW(ModelControl::GetModel<Purse>("Save"), Error);
  EXPECT_EQ(ModelControl::GetModel<Save>("Save"), save);
}

TEST_F(Models, KeepANumberWhenTheNextCantBeRead) {
  const auto number = Make<RefreshableInt>();
  ModelControl::Regist("Number", number);
  size_t heard = 0;
  number->Subscribe([&](int, const Events& events) { heard += events.size(); });
  // The counts show that the unreadable text in the middle tells no event and leaves the 7 in
  // place.
  for (const auto& [said, value, events] : {std::tuple("7", 7, 1u), {R"("many")", 7, 1u}, {"8", 8, 2u}}) {
    ModelControl::UpdateModel("Number", Json(said));
    EXPECT_EQ(number->GetData(), value) << said;
    EXPECT_EQ(heard, events) << said;
  }
}

TEST_F(Models, TellTheFirstValueOfAnEmptyPlaceOnce) {
  save->SetText("");
  save->SetText("null");
  save->SetText(R"({"league":"L1"})");
  // Neither of the first two texts brings a value, so the third gives the one event.
  EXPECT_EQ(told, "ALL  0, | ");
}

TEST_F(Models, RefreshWithinARefresh) {
  std::string last;
  save->SubscribeFirst([&](RefreshableData<>&, const Events& events) {
    // The inner refresh is for league, so this condition also ends the recursion.
    if (events[0].field == "core") ModelControl::UpdateField("Save", "league", "L9");
  });
  save->Subscribe([&](Save& now, const Events& events) { last += events[0].field + now.league + ' '; });
  ModelControl::UpdateField("Save", "core", Json(R"({"X":1})"));
  // The listener put first runs before the fixture's. Its inner refresh reaches the others
  // completely before they hear of core, so league comes first and is already L9 when core is
  // told.
  EXPECT_EQ(told, "ALL league 0=L9, | ALL core 0, | ");  // each listener hears each event once
  EXPECT_EQ(last, "leagueL9 coreL9 ");
}

TEST_F(Models, AWaiterThatFailsIsNotAskedAgain) {
  save->GetDataOrWait([](Save&) { throw Error("broken"); });
  // The waiter is taken off before it runs. Its Error leaves Refresh before the subscribers are
  // told, and the next Refresh reaches them normally.
  EXPECT_THROW(save->Refresh(), Error);
  EXPECT_EQ(told, "");
  save->Refresh();
  EXPECT_EQ(told, "ALL  0, | ");
}

TEST_F(Models, CountTheirListeners) {
  std::string counts;
  Callback<Save&, const Events&> listener = [](Save&, const Events&) {};
  save->OnSubscribeEvent.Add([&](int count) { counts += std::to_string(count); });
  save->SubscribeOnlyOne(listener);
  // The same listener again adds nothing to the total, so the next subscription makes it 3. The
  // first count was 2 because the fixture already listens.
  save->SubscribeOnlyOne(listener);
  save->Subscribe(listener);
  save->SubscribeFirst([](RefreshableData<>&, const Events&) {});
  save->Unsubscribe(listener);
  save->Unsubscribe(listener);
  save->Unsubscribe(listener);
  save->UnsubscribeAll();
  // The fixture's listener is gone as well, so the total starts again at 1.
  save->Subscribe(listener);
  EXPECT_EQ(counts,
            "23432"
            "21");
  // Copying a model takes its data but not its listeners.
  EXPECT_EQ(Make<Save>(*save)->GetTotalSubscribeCount(), 0) << "nobody has asked for the copy";
}

TEST_F(Models, DeferredOnesRefreshOnceAFrame) {
  bool again = true;
  save->Subscribe([&](Save& now, const Events&) {
    // The exchange lets this happen once. Otherwise each update would defer another event.
    if (std::exchange(again, false)) now.DeferRefresh({REFRESH_TYPE::ADD, "core", "late"});
  });
  save->DeferRefresh({REFRESH_TYPE::ADD, "core", "a"});
  save->DeferRefresh({REFRESH_TYPE::ADD, "core", "b"});
  EXPECT_EQ(told, "");
  RefreshableDataControl::Update();
  // Both deferred events arrive in one refresh. The one deferred while it runs waits for the next
  // Update, and the third Update finds nothing left to tell.
  EXPECT_EQ(told, "ADD core a0, ADD core b0, | ");
  RefreshableDataControl::Update();
  RefreshableDataControl::Update();
  EXPECT_EQ(told, "ADD core a0, ADD core b0, | ADD core late0, | ");
}
