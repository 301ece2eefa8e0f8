/*
 * Plays one visitor who owns, wears, uses, forges, crafts and gives away things, and checks both
 * the server's answers and the player's stored data. Each test gets a fresh server, is given goods
 * directly and then sends requests by address, as a client would. Results are read from the last
 * answer or straight from the inventory and preset. New equipment gets the next free id, with i1
 * being the weapon worn from the start, so the order of the gifts decides the ids used later.
 * Where chance matters, the draws are queued before the request that takes them.
 */
#include <gmock/gmock.h>

#include "game/data/sheets/asset_progress.h"
#include "server/changes.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

// The order of the members matters, as they are set up from top to bottom: ben has to join before
// `player` can refer to u1.
struct OwnedItems : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  World& world = servers.game->TheWorld();
  Player& player = servers.Of("u1");

  // Gives goods without a request; what the changes would tell goes into a local answer that ends
  // with this call.
  void Own(const Goods& goods) {
    Answer unheard;
    Changes changes(world, player, unheard);
    Give(world, changes, goods);
  }
  std::string Ask(const char* address, json::array arguments) {
    return servers.Ask(*ben, address, std::move(arguments));
  }
  // Needs an earlier request to the same address, as the answer is used without a check. It comes
  // back as JSON text, so a string keeps its quotes: "\"UP\"".
  std::string Data(const char* address) { return json::serialize(ben->Answer(address)->at("data")); }
  // Refers to the player's live data, so tests also write through it to set a level or to damage
  // an entry.
  json::object& Things(const char* where = "changeableItemDic") {
    return player.Model("InventoryData").at(where).as_object();
  }
  std::string Worn() { return json::serialize(player.Model("Preset").at("equip")); }
  int64_t Has(const char* key) { return CountOf(player, key); }
};

}

TEST_F(OwnedItems, AreWornInTheirSlots) {
  Own({{"RING_1", 3}, {"COAT_2", 1}});  // i2 to i5
  // The first two rings fill RING1 and RING2. With both taken, i4 replaces i2 in RING1, and
  // wearing i4 again doesn't put it into the other slot as well.
  for (const char* ring : {"i2", "i3", "i4", "i4"}) EXPECT_EQ(Ask("Item.Equip", {ring}), "OK");
  EXPECT_EQ(Worn(), R"({"WEAPON":"i1","RING1":"i4","RING2":"i3"})");
  // i3 moves over from RING2, which is left empty. BOOTS is passed over because there is no i9,
  // without failing the rest, and WEAPON stays since it isn't mentioned.
  EXPECT_EQ(Ask("Item.Equips", {json::object{{"RING1", "i3"}, {"BOOTS", "i9"}, {"ARMOR", "i5"}}}), "OK");
  EXPECT_EQ(Worn(), R"({"WEAPON":"i1","RING1":"i3","ARMOR":"i5"})") << "nothing is worn twice";
  EXPECT_EQ(player.Character().at("mHP"), 105 + 10 + 15);
  // Full health with the ring on. Taking it off lowers the most he can have by 10, to 120, so his
  // health has to come down too and be told.
  player.Character()["hp"] = 130;
  EXPECT_EQ(Ask("Item.UnEquip", {"RING1"}), "OK");
  EXPECT_TRUE(Heard(*ben, "FHP u1")) << "or his bar would tell of 130 out of 120";
  EXPECT_EQ(Worn(), R"({"WEAPON":"i1","ARMOR":"i5"})");
}

TEST_F(OwnedItems, AreUsedUp) {
  Own({{"POTION", 4}, {"BOX", 2}});
  player.Character()["hp"] = 10;
  EXPECT_EQ(Ask("Item.Use", {"POTION", 1}), "OK");
  EXPECT_EQ(player.Character().at("hp"), 60);
  EXPECT_EQ(Has("POTION"), 3);
  EXPECT_TRUE(Heard(*ben, "ADD_HP u1"));
  // With P_HP at 2 the same potion gives 70 instead of 50, so 10 becomes 80.
  player.Model("LoadData").at("effect") = {{"P_HP", 2}};
  player.Character()["hp"] = 10;
  EXPECT_EQ(Ask("Item.Use", {"POTION", 1}), "OK");
  EXPECT_EQ(player.Character().at("hp"), 80) << "raised ones give more";
  // The first potion already fills the missing 7, so the second of the two asked for stays in the
  // bag and the count goes from 2 to 1.
  player.Character()["hp"] = player.MostHealth() - 7;
  EXPECT_EQ(Ask("Item.Use", {"POTION", 2}), "OK");
  EXPECT_EQ(Has("POTION"), 1) << "none in vain";
  const int64_t wood = Has("WOOD");
  world.luck.NextDraws({0, 0, 0, 0, 0.9, 0.9, 0.9, 0.9});  // wood from the first, a stone from the second
  EXPECT_EQ(Ask("Item.Use", {"BOX", 2}), "OK");
  EXPECT_EQ(Has("WOOD"), wood + 5);
  EXPECT_EQ(Has("STONE_E"), 1);
  EXPECT_TRUE(Heard(*ben, "REWARD_START") && Heard(*ben, "ADD_ITEM") && Heard(*ben, "REWARD_END"));
}

TEST_F(OwnedItems, AreForgedUntilTheyBreakAndMended) {
  Own({{"STONE_R", 9}, {"STONE_B", 2}, {"RING_1", 1}});
  // A forging that goes wrong is still an "OK" request; how it turned out is in the data, as UP,
  // KEEP or BREAK.
  const auto forge = [&](double draw) {
    world.luck.NextDraws({draw});
    EXPECT_EQ(Ask("Item.Reinforce", {"i1", "STONE_R"}), "OK");
    return Data("Item.Reinforce");
  };
  Things().at("i1").as_object()["id"] = "";  // damaged
  EXPECT_EQ(forge(0.89), "\"UP\"");
  // The two are i1 and the ring i2: the forged sword has to go back under the key it was asked for
  // by.
  EXPECT_EQ(Things().size(), 2u) << "it isn't kept as another one";
  EXPECT_EQ(forge(0.95), "\"KEEP\"");
  // The level decides what bad luck does: here 0.6 breaks the sword, where 0.95 merely kept it as
  // it was before.
  Things().at("i1").as_object()["lv"] = 7;
  EXPECT_EQ(forge(0.6), "\"BREAK\"");
  EXPECT_EQ(Worn(), "{}");
  EXPECT_FALSE(Things().contains("i1"));
  EXPECT_EQ(Has("STONE_R"), 6);
  EXPECT_EQ(Has("GOLD"), 970);
  // A broken thing waits in "broken" under its old id. The draw of 0.7 fails and leaves it there,
  // 0.3 brings it back with its level of 7.
  world.luck.NextDraws({0.7, 0.3});
  EXPECT_EQ(Ask("Item.Restore", {"i1", "STONE_B"}), "OK");
  EXPECT_EQ(Data("Item.Restore"), "\"FAIL\"");
  EXPECT_EQ(Ask("Item.Restore", {"i1", "STONE_B"}), "OK");
  EXPECT_EQ(Things().at("i1").at("lv"), 7);
  EXPECT_TRUE(Things("broken").empty());
  EXPECT_EQ(Has("STONE_B"), 0) << "each try costs one";

  // The draws go to the things in the order of the list: 0.1 raises i1 and 0.99 leaves i2 as it
  // is.
  world.luck.NextDraws({0.1, 0.99});
  EXPECT_EQ(Ask("Item.ReinforceMulti", {json::array{"i1", "i2"}, "STONE_R"}), "OK");
  EXPECT_EQ(Data("Item.ReinforceMulti"), R"({"i1":"UP","i2":"KEEP"})");
}

TEST_F(OwnedItems, GainNewVirtues) {
  Own({{"STONE_E", 2}, {"WAND_1", 2}});
  // Two enchantments leave one entry under ENCHANT, so they don't pile up.
  for (double draw : {0.7, 0.95}) {
    world.luck.NextDraws({draw});
    EXPECT_EQ(Ask("Item.Enchant", {"i1", "STONE_E"}), "OK");
  }
  EXPECT_EQ(json::serialize(Things().at("i1").at("addition")),
            R"({"ENCHANT":[{"type":"SET_EFFECT","sub":"CRIT:ADD:2","value":0}]})");
  const std::string merged = Ask("Item.Merge", {"", "i2", "i3"});
  EXPECT_EQ(merged, "OK");
  EXPECT_EQ(Data("Item.Merge"), "\"WAND_1\"");
  EXPECT_FALSE(Things().contains("i3"));
  // Works because he has been given a WAND_1; without one the same request is refused, as the list
  // of refusals further down shows. A null takes the skin off again.
  EXPECT_EQ(Ask("Item.SetSkin", {"i1", "WAND_1"}), "OK");
  EXPECT_EQ(Things().at("i1").at("skin"), "WAND_1");
  EXPECT_EQ(Ask("Item.SetSkin", {"i1", nullptr}), "OK");
  EXPECT_EQ(Things().at("i1").at("skin"), "");
}

TEST_F(OwnedItems, AreMadeAndBrokenUp) {
  Own({{"HERB", 4}, {"STONE", 60}, {"STONE_E", 4}, {"SWORD_1", 1}});
  // The last argument picks the way to pay by its index: 0 takes herbs, 1 takes gold. An index of
  // 2 or an empty list is refused further down.
  EXPECT_EQ(Ask("Item.Craft", {"POTION", 2, json::array{0}}), "OK");
  EXPECT_EQ(Data("Item.Craft"), R"({"result":[0,0],"isGreat":false,"craft":"POTION","exp":0,"resultItem":null})");
  EXPECT_EQ(Ask("Item.Craft", {"POTION", 1, json::array{1}}), "OK") << "for gold";
  EXPECT_EQ(Has("POTION"), 3);
  EXPECT_EQ(Has("GOLD"), 980);
  // Each of the three stones has its own draw: 0.7 and 0.74 succeed and 0.8 fails, which leaves
  // two.
  world.luck.NextDraws({0.7, 0.8, 0.74});
  EXPECT_EQ(Ask("Item.Craft", {"STONE_B", 3, json::array{0}}), "OK");
  EXPECT_EQ(Has("STONE_B"), 2);
  // For the ring the count adds to the chance instead of making more of them: 4 times 25 % is 100
  // %, so even a draw of 0.9 yields i3.
  world.luck.NextDraws({0.9});
  EXPECT_EQ(Ask("Item.Craft", {"RING_1", 4, json::array{0}}), "OK") << "four times 25 % is sure";
  EXPECT_TRUE(Things().contains("i3"));
  // Tries count, not what came of them: 3 were made before, so 8 more would be 11, while 7 make
  // exactly 10. Counting the 2 stones gained would have let the 8 through.
  EXPECT_EQ(servers.Refused(*ben, "Item.Craft", {"STONE_B", 8, json::array{0}}), "OUT_OF_LIMIT") << "ten a day";
  EXPECT_EQ(Ask("Item.Craft", {"STONE_B", 7, json::array{0}}), "OK");

  const int64_t wood = Has("WOOD");
  Things().at("i2").as_object()["lv"] = 3;
  std::string log;
  M::LogTo([&](M::Level, std::string_view line) { log.append(line) += "\n"; });
  EXPECT_EQ(Ask("Item.Dismantle", ListOf(json::array{"i2", "i3"})), "OK");
  // Has to happen before `log` goes out of scope, since the function set above writes into it by
  // reference.
  M::LogTo({});
  EXPECT_EQ(Has("WOOD"), wood + 5);
  for (const char* thing : {R"({"id":"i2","key":"SWORD_1")", R"({"id":"i3","key":"RING_1")"})
    EXPECT_THAT(log, testing::HasSubstr(std::string("u1 no longer has ") + thing));
}

TEST_F(OwnedItems, AreHandedInForWhoeverAsks) {
  const auto offer = [](const char* thing, int count) {
    return json::array{json::object{{thing, count}}, json::array()};
  };
  const auto refused = [&](const json::array& with) { return servers.Refused(*ben, "Item.Offer", with); };
  EXPECT_EQ(refused(offer("WOOD", 1)), "ITEM_SELECT_OVER") << "nobody asks for it";
  json::object& quest = player.Model("QuestSetData").at("mainList").at(0).as_object();
  // Rewrites the sheet's row for his first main quest, so that it asks for wood; with the target
  // below, for 4 pieces.
  const auto row = world.sheets.Find<QuestAssetData>(std::string(quest.at("key").as_string()));
  row->mission = "QUEST_OFFER";
  row->condition.resize(1);
  row->condition[0] = {.key = "ITEM_KEY", .condition = {"=", "WOOD"}};
  quest["target"] = 4;
  quest["value"] = 0;
  EXPECT_EQ(refused(offer("WOOD", 5)), "ITEM_SELECT_OVER");
  EXPECT_EQ(refused(offer("STONE", 1)), "ITEM_SELECT_OVER");
  // He starts with 5 pieces of wood, so the 1 left over also shows that the refused offers took
  // nothing.
  EXPECT_EQ(Ask("Item.Offer", offer("WOOD", 4)), "OK");
  EXPECT_EQ(Has("WOOD"), 1);
  EXPECT_EQ(player.Model("QuestSetData").at("mainList").at(0).at("value"), 4);
}

TEST_F(OwnedItems, AreNotTouchedByWhatIsRefused) {
  Own({{"SWORD_1", 1}, {"STONE_R", 1}, {"STONE_E", 1}, {"BOX", 1}, {"CHAIR_1", 1}});  // i2, i3
  EXPECT_EQ(Ask("Item.Lock", {"i2", true}), "OK");
  const auto list = [](auto... ids) { return json::array{json::value(ids)...}; };
  struct Case {
    const char* address;
    json::array arguments;
    const char* code;
  };
  // All cases run on the same player, so each relies on the ones before having changed nothing.
  // What is worn counts as locked, just like i2. One locked thing refuses a whole list, and so
  // does one stone for two things. The potion is refused for his full health although he has none.
  for (auto& [address, arguments, code] :
       std::initializer_list<Case>{{"Item.Equip", {"i9"}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Equip", {"i3"}, "WRONG_ARGUMENT"},
                                   {"Item.Equips", {json::object{{"ARMOR", "i2"}}}, "WRONG_ARGUMENT"},
                                   {"Item.UnEquip", {"ARMOR"}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Use", {"BOX", 2}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Use", {"POTION", 1}, "NOT_HURT"},
                                   {"Item.Use", {"BOX", 0}, "WRONG_ARGUMENT"},
                                   {"Item.Use", {"BOX", 100}, "WRONG_ARGUMENT"},
                                   {"Item.Use", {"STONE_R", 1}, "WRONG_ARGUMENT"},
                                   {"Item.Reinforce", {"i1", "STONE_E"}, "REQUIRE_MATERIAL_ITEM"},
                                   {"Item.Reinforce", {"i3", "STONE_R"}, "REQUIRE_EQUIP_ITEM"},
                                   {"Item.ReinforceMulti", {list("i1", "i2"), "STONE_R"}, "NOT_ENOUGH_ITEM"},
                                   {"Item.ReinforceMulti", {list("i1", "i1"), "STONE_R"}, "WRONG_ARGUMENT"},
                                   {"Item.Restore", {"i1", "STONE_B"}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Enchant", {"i3", "STONE_E"}, "REQUIRE_EQUIP_ITEM"},
                                   {"Item.Merge", {"", "i1", "i2"}, "LOCKED_ITEM"},
                                   {"Item.Merge", {"", "i2", "i1"}, "LOCKED_ITEM"},
                                   {"Item.Merge", {"", "i1", "i1"}, "WRONG_ARGUMENT"},
                                   {"Item.SetSkin", {"i1", "WAND_1"}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Dismantle", ListOf(list("i3", "i2")), "LOCKED_ITEM"},
                                   {"Item.Dismantle", ListOf(list("i1")), "LOCKED_ITEM"},
                                   {"Item.Dismantle", ListOf(json::array()), "WRONG_ARGUMENT"},
                                   {"Item.Craft", {"POTION", 1, json::array{2}}, "WRONG_ARGUMENT"},
                                   {"Item.Craft", {"POTION", 1, json::array()}, "WRONG_ARGUMENT"},
                                   {"Item.Craft", {"POTION", 1, json::array{0}}, "NOT_ENOUGH_ITEM"},
                                   {"Item.Craft", {"WOOD", 1, json::array{0}}, "NOT_FOUND_DATA"}})
    EXPECT_EQ(servers.Refused(*ben, address, arguments), code) << address << json::serialize(arguments);
  // His one STONE_R is still there, so it is the level that stops him and not a missing stone.
  Things().at("i1").as_object()["lv"] = 10;
  EXPECT_EQ(servers.Refused(*ben, "Item.Reinforce", {"i1", "STONE_R"}), "REINFORCE_MAX");
}

TEST_F(OwnedItems, CountForTheStory) {
  // Herbs, stone and cash are for the first three lessons; the wood sold in the last is among what
  // he starts with.
  Own({{"HERB", 2}, {"STONE_R", 1}, {"CASH", 10}});
  const struct {
    int step;
    const char* address;
    json::array arguments;
  } lessons[] = {{210, "Item.Craft", {"POTION", 1, json::array{0}}},
                 {240, "Item.Reinforce", {"i1", "STONE_R"}},
                 {310, "Shop.Buy", {"SUM_AVA_1"}},
                 {410, "Trade.Sell", {"WOOD", "", 1, 10}}};
  for (auto& [step, address, arguments] : lessons) {
    OpenStep(world.sheets, player, step);
    // Zeroes make sure that luck doesn't spoil a lesson. Not every request takes both, so the loop
    // at the end draws until something other than 0 comes, or the rest would reach the next
    // lesson.
    world.luck.NextDraws({0.0, 0.0});
    EXPECT_EQ(Ask(address, arguments), "OK") << address;
    const json::array& quests = player.Model("QuestSetData").at("mainList").as_array();
    // Any main quest that has reached its target will do, as the opened step isn't looked up by
    // its key.
    EXPECT_TRUE(std::ranges::any_of(quests, [](auto& quest) { return quest.at("value") == quest.at("target"); }))
        << step;
    while (world.luck.Share() == 0.0) continue;
  }
}

TEST_F(OwnedItems, AreNotUsedUpOnTheWayWhileTheyAreWorn) {
  Own({{"SWORD_1", 1}});  // i2
  // The requests below are about something on this island, so the test stops here if he doesn't
  // get there.
  ASSERT_EQ(Ask("Place.Move", {"STORY", "ISLAND", 1}), "OK");
  const auto refused = [&](json::array arguments) { return servers.Refused(*ben, "Exploration.UseItem", arguments); };
  // i1 is worn and therefore refused, even though the spare i2 would do; the server doesn't take
  // that one in its place.
  EXPECT_EQ(refused({"c1", "SWORD_1", "i1"}), "LOCKED_ITEM");
  EXPECT_EQ(refused({"c1", "COAT_2", "i2"}), "WRONG_ARGUMENT") << "it is a sword";
  EXPECT_EQ(Ask("Exploration.UseItem", {"c1", "SWORD_1", "i2"}), "OK");
  EXPECT_FALSE(Things().contains("i2"));
}
