/*
 * Checks that the player's models lose nothing between the JSON they get and the JSON they write,
 * and that live models stay the same objects when new data comes. Lost sends a value through
 * FromJson, SetData and ToJson, and FindLost collects each path that went missing or changed, so
 * an empty result means that all was kept. The tests on Roots use the registered models instead
 * and mostly change them through ModelControl, so DataControl has to be set up before and disposed
 * after each. There, pointers and listeners taken before a push must still hold after it.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <fstream>

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/records/structure_set_data.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"

namespace json = boost::json;

namespace {

// The paths given are relative, so the tests have to run from the folder that holds server. A file
// that can't be opened leaves an empty text, on which parse throws.
json::value ReadFile(const char* path) {
  std::ifstream file(path);
  return json::parse(std::string(std::istreambuf_iterator<char>(file), {}));
}

// Tells what a writer may leave out: null, false, an empty text, 0, an empty list, and an object
// with only such members. So {"a":{"b":0}} is empty, but the list [0] isn't.
bool IsEmpty(const json::value& value) {
  if (value.is_null() || value == json::value(false) || value == json::value("")) return true;
  if (value.is_number()) return value.to_number<double>() == 0;
  if (value.is_array()) return value.get_array().empty();
  if (value.is_object())
    return std::all_of(value.get_object().begin(), value.get_object().end(),
                       [](auto& m) { return IsEmpty(m.value()); });
  return false;
}

// Every member of `sent` that `kept` doesn't have, or has otherwise.
void FindLost(const json::value& sent, const json::value* kept, const std::string& path, std::string& lost) {
  // A default that isn't written back is no loss. An empty value against a filled one goes on to
  // be compared, so 0 sent and 5 kept is reported.
  if (IsEmpty(sent) && (!kept || IsEmpty(*kept))) return;
  if (!kept) {
    lost += path + ' ';
  } else if (sent.is_object() && kept->is_object()) {
    // Only the members of sent are walked, so whatever kept has beyond them isn't reported.
    for (auto& member : sent.get_object())
      FindLost(member.value(), kept->get_object().if_contains(member.key()), path + '/' + std::string(member.key()),
               lost);
  } else if (sent.is_array() && kept->is_object()) {  // [6,2] is kept as {"x":6,"y":2}
    // Compares 6 with x and 2 with y. The path stays that of the list, without an index.
    for (size_t i = 0; i < sent.get_array().size(); ++i)
      FindLost(sent.get_array()[i], kept->get_object().if_contains(std::string_view(&"xyz"[i], 1)), path, lost);
  } else if (sent.is_array() && kept->is_array() && sent.get_array().size() == kept->get_array().size()) {
    for (size_t i = 0; i < sent.get_array().size(); ++i)
      FindLost(sent.get_array()[i], &kept->get_array()[i], path + '/' + std::to_string(i), lost);
  } else if (sent.is_number() && kept->is_number() ? sent.to_number<double>() != kept->to_number<double>()
                                                   : sent != *kept) {
    lost += path + ' ';
  }
}

template <class T> std::string Lost(const json::value& sent) {
  json::value kept;
  // Passing the data on to a second model also catches a member that FromJson reads but SetData
  // doesn't take over.
  auto model = Make<T>(), live = Make<T>();
  FromJson(*model, sent);
  live->SetData(model);  // what the registered model has taken over
  ToJson(*live, kept);
  std::string lost;
  FindLost(sent, &kept, "", lost);
  return lost;
}

struct Roots : testing::Test {
  void SetUp() override { DataControl::Init(); }
  void TearDown() override { DataControl::Dispose(); }
  static void Push(const char* model, std::string_view text) { ModelControl::UpdateModel(model, json::parse(text)); }
};

}

TEST(Models, KeepAllThatTheLogInBrings) {
  const json::value sent = ReadFile("server/data/new_player.json");
  EXPECT_EQ(Lost<LoadData>(sent.at("LoadData")), "");
  EXPECT_EQ(Lost<MinoData>(sent.at("MinoData")), "");
  EXPECT_EQ(Lost<ShopData>(sent.at("ShopData")), "");
  EXPECT_EQ(Lost<FriendsData>(sent.at("FriendsData")), "");
  // Shows that the check can fail: ShopData doesn't keep other, so its path comes back, with the
  // blank that ends each entry.
  EXPECT_EQ(Lost<ShopData>({{"timePack", {{"A", 1}}}, {"other", {{"B", 2}}}}), "/other ");
}

TEST(Models, KeepWhatAnOldPlayerHas) {
  // The values have to be filled, as FindLost lets an empty one pass. The gold is beyond 32 signed
  // bits, so a field too narrow for it would show up here.
  EXPECT_EQ(Lost<LoadData>(json::parse(R"({
    "propertyData":{"gold":3000000000,"staminaMaxTime":1767225600000,"staminaBonus":3},
    "inventoryData":{"changeableItemDic":{"i1":{"id":"i1","key":"SWORD_1","skin":"SWORD_9","lv":3,"l":true,
      "addition":{"ENCHANT":[{"type":"SET_EFFECT","sub":"ATTACK:ADD:5","value":1}]}}},"broken":{"i2":{"id":"i2"}}},
    "avatar":{"data":{"AVA_1":{"id":"AVA_1","count":2,"lv":1,"soul":["3"]}},"link":["AVA_1"]},
    "pet":{"data":{"PET_1":{"id":"PET_1","count":1,"lv":2,"soul":["4"]}}},
    "weapon":["W_1"],"effect":{"E":2},"story":{"R1":4},"clear":["M1"],"time":{"R1":1767225600000},
    "explorationSetData":{"regionMap":{"R1":{"reward":1,"item":{"a":1},"sights":{"b":2},"cave":{"c":3},"quest":{"d":4}}},
      "publicMap":{"id":"p","map":"M1","time":5},"traceDataMap":{"M1":{"t":1}}},
    "dead":{"1767225600000":{"from":"SLIME","exp":12}},"kill":{"SLIME":7},"core":{"C":1},
    "artifact":{"A":{"loc":[true,false],"effect":[{"sub":"MAX_HP:ADD:5","value":2}]}},
    "collect":{"a":{"b":{"c":{"type":"T","sub":"S","value":1}}}},"charm":["C1"],"gacha":{"G":9},
    "missionSetData":{"missionDataMap":{"0":{"dataMap":{"D_KILL":{"value":1,"reward":2,"id":"20260101","loop":3}}}}},
    "questSetData":{"step":210,"mainList":[{"index":1,"key":"Q","target":3,"value":2,"ext":{"cost":5},"reward":true}],
      "ruin":[{"index":2}],"sub":{"REGION":{"key":"S"}},"side":{"key":"D","target":4,"time":9}},
    "period":{"P":{"end":5,"mission":{"M":{"value":1,"reward":[0,1]}}}},
    "league":{"DL_B":{"id":20260101,"create":1,"end":2,"join":3,"s":4,"reward":["I0"]}},"ol":{"O":{"id":1}},
    "guild":{"request":"g","next":1,"lv":2,"farmMax":3,"farmBonus":4},"CA":true,
    "explorationData":{"type":8,"state":2,"region":"R1","step":1,"time":2,"map":"M1","bag":{"a":1},"battle":{"b":2},
      "spotMap":{"s1":{"spot":"s1"}}}})")),
            "");
  EXPECT_EQ(Lost<ShopData>(json::parse(R"({"history":{"H":{"type":"20260101","value":2}},"timePack":{"T":1767225600000},
    "product":{"P":{"timeID":"1","suffix":"A","items":[{"type":"ITEM","sub":"WOOD","value":1}]}}})")),
            "");
}

TEST(Models, KeepAPlaceAndItsSpots) {
  // The spot gives its pos as a list and the character as an object with x and y, and both have to
  // survive. The end in t mixes a number and a text, so its elements can't be forced into one
  // type.
  EXPECT_EQ(Lost<IslandData>(json::parse(R"({"mapKey":"ISLAND","lastEventTime":1,"endTime":2,"mapState":{"GATE":"OPEN"},
    "quest":[{"key":"MAP_1","target":2}],"spotMap":{
    "s1.1":{"spot":"s1.1","type":4,"key":"SLIME","time":3,"delay":4,"area":0.5,"pos":[6,2],"state":{"LOCK":"1"},
      "ev":{"SLIME":{"count":1,"limit":{"u1":2}}},"loot":"SLIME","character":{"type":6,"id":"s1.1","key":"SLIME",
      "layer":"MONSTER","state":1,"rad":0.5,"posTime":1767225600000,"pos":{"x":6,"y":2},"hp":40,"mHP":40,"move":1.5,
      "stateMap":{"STUN":{"end":5}},"auto":true}},
    "b":{"type":3,"ext":"board1","holderid":"u2","structure":{"id":"HOUSE","lv":2,"pos":[1,2],"workList":[{"recipe":["R"]}],
      "decoList":[{"id":"d1","x":1.5,"isDecorated":true}]}},
    "t":{"type":8,"obj":{"type":3,"id":"t","ext":{"end":[5,"x"]}}},
    "k":{"type":6,"skill":{"id":"k","skillData":{"key":"SLASH","level":2},"speed":[1,0.5]}}}})")),
            "");
}

TEST(Models, KeepTheRecordsOfWhatStillStands) {
  const auto sent = [](const char* text) {
    auto set = Make<StructureSetData>();
    FromText(*set, text);
    return set;
  };
  StructureSetData built;
  built.SetData(sent(R"({"structureList":[{"id":"HOUSE","lv":1},{"id":"WELL","lv":1}]})"));
  const auto house = built.structureList[0];
  // Records are matched by id: HOUSE keeps its object and gets level 2, while WELL goes. What
  // stays comes first and the new BARN is appended, although it was sent ahead.
  built.SetData(sent(R"({"structureList":[{"id":"BARN","lv":1},{"id":"HOUSE","lv":2}]})"));
  ASSERT_EQ(built.structureList.size(), 2u);
  EXPECT_EQ(built.structureList[0], house);
  EXPECT_EQ(house->lv, 2);
  EXPECT_EQ(built.structureList[1]->id, "BARN");
}

TEST_F(Roots, KeepTheirModelsThroughAWholePush) {
  auto& save = *DataControl::MyLoadData;
  auto inventory = save.inventoryData;
  int heard = 0;
  // Hears 5 and then 6, which makes 11 only if both pushes get here in spite of the listener that
  // throws.
  inventory->Subscribe([&](InventoryData& now, const Events&) { heard += now.data["WOOD"]; });
  inventory->Subscribe([](InventoryData&, const Events&) { throw Error("broken"); });  // costs only itself
  Push("LoadData", R"({"inventoryData":{"data":{"WOOD":5}},"weapon":["A"],"dailyLeague":"DL_X","CA":true})");
  // A push stands for the whole model, so what it leaves out falls back to its default:
  // dailyLeague and CA are cleared. The list is replaced and not extended, and the nested
  // inventory is filled in place, so its listeners stay.
  Push("LoadData", R"({"inventoryData":{"data":{"WOOD":6}},"weapon":["B"]})");
  EXPECT_EQ(heard, 11);
  EXPECT_EQ(save.inventoryData, inventory);
  EXPECT_EQ(save.weapon, List<std::string>{"B"});
  EXPECT_EQ(save.dailyLeague, "");
  EXPECT_FALSE(save.CA);
  EXPECT_TRUE(save.IsSet());
  ModelControl::UpdateField("LoadData", "dailyLeague", "DL_B");
  EXPECT_EQ(save.dailyLeague, "DL_B");
  EXPECT_EQ(ModelControl::GetModel<InventoryData>("InventoryData"), inventory);
}

TEST_F(Roots, TellWhichStatsToRebuild) {
  std::string told;
  Callback<const std::string&> note = [&](const std::string& field) { told += field + ' '; };
  LoadData::OnEffectChange.Add(note);
  DataControl::CurrentRegion = [] { return std::string("R1"); };
  Callback<> time = [&] { told += "now "; };
  DataControl::OnTimeChange.Add(time);
  DataControl::MyLoadData->DeadChangeEvent.Add([&] { told += "dead "; });
  auto patch = [](const char* field, const json::object& entries) {
    ModelControl::JsonDictionary all;
    for (auto& [key, value] : entries) all[key] = value;
    ModelControl::UpdateDictionary("LoadData", field, all);
  };
  // The event comes once for each entry and not once for each patch, hence three times core.
  patch("core", {{"A", 1}, {"B", 2}, {"C", 3}});
  patch("artifact", {{"A", json::object()}});
  // R1 is the current region, and the two entries bring one single now.
  patch("time", {{"R2", 5}, {"R1", 5}});
  patch("dead", {{"1", json::object()}});
  DataControl::placeData->SetText(R"({"endTime":5})");
  EXPECT_EQ(told, "core core core artifact now dead now ");
  // Both events are static and the listeners write to the local told, so they must be gone before
  // the test ends. That is why they are kept as named callbacks, which can be handed to Remove.
  LoadData::OnEffectChange.Remove(note);
  DataControl::OnTimeChange.Remove(time);
}

TEST_F(Roots, BelongToWhoeverIsSignedIn) {
  // The second sign-in comes without a sign-out in between, so it has to take the models over from
  // the first user by itself.
  for (auto* user : {"mia", "ben"}) UserControl::OnSetUserIDEvent(user);
  EXPECT_EQ(DataControl::GetLoadData("ben"), DataControl::MyLoadData);
  EXPECT_FALSE(DataControl::GetLoadData("mia")) << "else her save would be written over his";
}
