/*
 * Checks what players do with avatars, pets, weapon looks, cards, collection books and artifacts:
 * what is refused, what it costs and what it does to their health. The tests write the starting
 * state straight into the player's models, send requests as the client would, and compare the
 * answer's code and the state afterwards. Prices show as differences from the starting stock, such
 * as 100 cash and 5 wood. Where luck decides, NextDraws sets the numbers beforehand.
 */
#include <gtest/gtest.h>

#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "tests/server/servers.h"

using namespace server;

namespace {

struct Companions : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  json::object& Owned(std::string_view model) { return player.Model(model).at("data").as_object(); }
  // Goes past the server's rules, so a test can begin with any count and level. Health isn't
  // worked out anew here; that is left to the requests that follow.
  void Own(std::string_view model, std::string_view key, int count, int level) {
    Owned(model)[key] = {{"id", key}, {"count", count}, {"lv", level}, {"soul", json::array()}};
  }
  std::string Ask(std::string_view address, json::array arguments) {
    return servers.Ask(*ben, address, std::move(arguments));
  }
};

// The keys are one argument, itself a list, so the arguments become a list in a list:
// Links({"AVA_5"}) gives [["AVA_5"]].
json::array Links(json::array keys) { return json::array{json::value(std::move(keys))}; }

}

TEST_F(Companions, RefuseWhatCantBe) {
  // The numbers lie just beyond what is allowed: no copy of AVA_2 is left to merge, PET_2 is at
  // its highest level, and there are nine of it where the exchange asks for ten.
  Own("AvatarSetData", "AVA_2", 0, 1);
  Own("PetSetData", "PET_2", 9, 4);
  player.Model("PropertyData")["cash"] = 79;
  struct Row {
    const char* address;
    json::array arguments;
    const char* code;
  };
  const Row rows[] = {{"Avatar.SetAvatar", {"AVA_5"}, "NOT_FOUND_DATA"},
                      {"Pet.SetFix", {"PET_9"}, "NOT_FOUND_DATA"},
                      {"Avatar.Merge", {"AVA_2"}, "NOT_ENOUGH_MATERIAL"},
                      {"Pet.Merge", {"PET_2"}, "ALREADY_MAX_LEVEL"},
                      {"Avatar.SoulOpen", {"AVA_2", "3", "CASH"}, "NOT_READY"},
                      {"Avatar.SoulOpen", {"AVA_2", "7", "CASH"}, "WRONG_ARGUMENT"},
                      {"Pet.SoulOpen", {"PET_2", "3", "WOOD"}, "WRONG_ARGUMENT"},
                      {"Pet.Exchange", {"PET_2", "CASH", 10}, "NOT_ENOUGH_MATERIAL"},
                      {"Pet.Exchange", {"PET_2", "CASH", 0}, "WRONG_ARGUMENT"},
                      {"Pet.Exchange", {"PET_2", "SWORD_1", 1}, "WRONG_ARGUMENT"},
                      {"Avatar.Links", Links({"AVA_1", "AVA_2"}), "NOT_ENOUGH_LINK_SLOT"},
                      {"Avatar.Links", Links({"AVA_5"}), "NOT_FOUND_DATA"},
                      {"Avatar.OpenWeapon", {"WP_9"}, "NOT_FOUND_DATA"},
                      {"Avatar.OpenWeapon", {"WP_2"}, "NOT_ENOUGH_PROPERTY"},
                      {"Avatar.SetWeapon", {"WP_1"}, "NOT_FOUND_DATA"},
                      {"Avatar.FixWeapon", {"WP_1"}, "NOT_FOUND_DATA"},
                      {"Mino.ActiveCore", {"C_SLIME", 1}, "NOT_ENOUGH_MATERIAL"},
                      {"Mino.ActiveCore", {"C_WOLF", 2}, "NOT_ENOUGH_ITEM"},
                      {"Mino.ActiveCore", {"C_SLIME", 3}, "WRONG_ARGUMENT"},
                      {"Mino.ActiveCore", {"PET_2", 1}, "NOT_FOUND_DATA"},
                      {"Pet.ActiveCore", {"PET_1", 1}, "NOT_FOUND_DATA"},
                      {"Item.CollectAdd", {"COL9", "WEAPON", "i1"}, "NOT_FOUND_DATA"},
                      {"Item.CollectAdd", {"COL1", "WEAPON", "i9"}, "NOT_FOUND_DATA"},
                      {"Item.CollectAdd", {"COL1", "WEAPON", "SWORD_1"}, "NOT_FOUND_DATA"},
                      {"Item.CollectAdd", {"COL1", "WEAPON", "i1"}, "LOCKED_ITEM"},
                      {"Item.CollectAdd", {"COL3", "WEAPON", "i1"}, "NOT_COLLECTION_GRADE"},
                      {"Item.CollectAdd", {"COL1", "WEAPON", "WOOD"}, "WRONG_ARGUMENT"},
                      {"Item.CollectRemove", {"COL1", "WEAPON", "i1"}, "NOT_FOUND_DATA"},
                      {"Artifact.Change", {"A9"}, "NOT_FOUND_DATA"},
                      {"Artifact.Change", {"A2"}, "NOT_ENOUGH_ITEM"},
                      {"Artifact.Lock", {"A1", json::array{true}}, "NOT_FOUND_DATA"}};
  for (auto& row : rows) EXPECT_EQ(servers.Refused(*ben, row.address, row.arguments), row.code) << row.address;
}

TEST_F(Companions, AreWornMergedAndExchanged) {
  Own("AvatarSetData", "AVA_2", 8, 0);
  EXPECT_EQ(Ask("Avatar.SetAvatar", {"AVA_2"}), "OK");
  // Taken with the avatar already worn, so the rise below comes from the merges alone.
  const int before = player.Character().at("mHP").to_number<int>();
  EXPECT_EQ(Ask("Avatar.Merge", {"AVA_2"}), "OK");
  EXPECT_EQ(Ask("Avatar.Merge", {"AVA_2"}), "OK");
  // Key and level stand in one text. Two merges took AVA_2 from level 0 to 2 and used up one copy
  // each, 8 - 2 = 6.
  EXPECT_EQ(player.Model("Preset").at("ava"), "AVA_2,2") << "or its effects stay those of the old level";
  EXPECT_EQ(Owned("AvatarSetData").at("AVA_2").at("count"), 6);
  EXPECT_GT(player.Character().at("mHP").to_number<int>(), before);
  // At level 1 the same request is NOT_READY, so the merges have to come first. It costs 20 cash:
  // 100 - 20 = 80.
  EXPECT_EQ(Ask("Avatar.SoulOpen", {"AVA_2", "3", "CASH"}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 80);
  EXPECT_EQ(servers.Refused(*ben, "Avatar.SoulOpen", {"AVA_2", "3", "AVATAR"}), "ALREADY_OPEN");
  // Four copies at 5 cash each: 80 + 20 = 100.
  EXPECT_EQ(Ask("Avatar.Exchange", {"AVA_2", "CASH", 4}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 100);
  EXPECT_EQ(Ask("Avatar.SetFix", {"AVA_1"}), "OK");
  EXPECT_EQ(player.Model("Preset").at("fix"), "AVA_1");
  EXPECT_EQ(Ask("Avatar.SetFix", {nullptr}), "OK");
  EXPECT_TRUE(player.Model("Preset").at("fix").is_null());
}

TEST_F(Companions, ArtifactsKeepWhatIsLocked) {
  // Enough for both changes: 5 to open, then 10 with one option locked, which leaves 25 - 5 - 10 =
  // 10.
  player.Model("InventoryData").at("data").as_object()["WOOD"] = 25;
  const auto wood = [&] { return player.Model("InventoryData").at("data").at("WOOD").to_number<int>(); };
  EXPECT_EQ(Ask("Artifact.Change", {"A1"}), "OK");
  EXPECT_EQ(wood(), 20) << "opened";
  const auto artifact = [&]() -> json::object { return player.Model("LoadData").at("artifact").at("A1").as_object(); };
  const json::value first = artifact().at("effect").at(0);
  ASSERT_EQ(artifact().at("effect").as_array().size(), 2u);
  // The list needs one entry for each of the two effects; a single one doesn't say what becomes of
  // the second.
  EXPECT_EQ(servers.Refused(*ben, "Artifact.Lock", {"A1", json::array{true}}), "WRONG_ARGUMENT");
  EXPECT_EQ(Ask("Artifact.Lock", {"A1", json::array{true, false}}), "OK");
  // Sets the next draw, so that the option left unlocked comes out the same in each run.
  servers.game->TheWorld().luck.NextDraws({0.99});
  EXPECT_EQ(Ask("Artifact.Change", {"A1"}), "OK");
  EXPECT_EQ(wood(), 10) << "one locked option raises the price";
  EXPECT_EQ(artifact().at("effect").at(0), first);
  EXPECT_EQ(artifact().at("effect").at(1).at("sub"), "MAX_HP:MUL:1.05");
  EXPECT_EQ(Ask("Artifact.Lock", {"A1", json::array{true, true}}), "OK");
  // With both options locked there is nothing left to draw.
  EXPECT_EQ(servers.Refused(*ben, "Artifact.Change", {"A1"}), "NOT_READY");
}

TEST_F(Companions, LendTheirStrength) {
  Own("AvatarSetData", "AVA_2", 0, 2);
  Own("AvatarSetData", "AVA_3", 0, 0);
  // Level 2 has room for two links; a player who has just joined is refused the second.
  player.Mino()["level"] = 2;
  const auto health = [this] { return player.Character().at("mHP").to_number<int>(); };
  EXPECT_EQ(Ask("Avatar.Links", Links({"AVA_3"})), "OK");
  // What the new level itself may bring is already in this number, so the 11 below are what AVA_2
  // adds.
  const int one = health();
  EXPECT_EQ(Ask("Avatar.Links", Links({"AVA_2", "AVA_3"})), "OK");
  EXPECT_EQ(health(), one + 11) << "by its level";
  EXPECT_EQ(servers.Refused(*ben, "Avatar.Links", Links({"AVA_2", "AVA_2"})), "WRONG_ARGUMENT");
  // An empty list ends all links. That health falls below `one` shows that AVA_3 lent something
  // even at level 0.
  EXPECT_EQ(Ask("Avatar.Links", Links({})), "OK");
  EXPECT_LT(health(), one);
}

TEST_F(Companions, WeaponsHaveLooks) {
  EXPECT_EQ(Ask("Avatar.OpenWeapon", {"WP_1"}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 90);
  EXPECT_EQ(servers.Refused(*ben, "Avatar.OpenWeapon", {"WP_1"}), "ALREADY_OPEN");
  EXPECT_EQ(Ask("Avatar.SetWeapon", {"WP_1"}), "OK");
  EXPECT_EQ(Ask("Avatar.FixWeapon", {"WP_1"}), "OK");
  // A null clears wpFix alone; the weapon chosen with SetWeapon has to stay.
  EXPECT_EQ(Ask("Avatar.FixWeapon", {nullptr}), "OK");
  EXPECT_EQ(Ask("Avatar.HideWeapon", {true}), "OK");
  // Fetched only after the refusal above: that puts the state back, and an older reference might
  // no longer be valid.
  const json::object& preset = player.Model("Preset");
  EXPECT_EQ(preset.at("wp"), "WP_1");
  EXPECT_TRUE(preset.at("wpFix").is_null());
  EXPECT_EQ(preset.at("wpHide"), true);
}

TEST_F(Companions, CardsAreDrawnAndDrawnAgain) {
  Own("PetSetData", "PET_2", 2, 0);
  player.Model("LoadData").at("kill").as_object()["C_SLIME"] = 23;
  const json::object& save = player.Model("LoadData");
  // One number for each of the three cards: 0.5 gives 1, 0.0 nothing better than that, 0.999 gives
  // 4. The first is paid with ten kills, 23 - 10 = 13, the last with one copy of the pet.
  servers.game->TheWorld().luck.NextDraws({0.5, 0.0, 0.999});
  EXPECT_EQ(Ask("Mino.ActiveCore", {"C_SLIME", 1}), "OK");
  EXPECT_EQ(save.at("core").at("C_SLIME"), 1);
  EXPECT_EQ(Ask("Mino.ActiveCore", {"C_SLIME", 2}), "OK");
  EXPECT_EQ(save.at("core").at("C_SLIME"), 1) << "the better one stays";
  EXPECT_EQ(save.at("kill").at("C_SLIME"), 13) << "the second was paid with wood";
  EXPECT_EQ(Ask("Pet.ActiveCore", {"PET_2", 1}), "OK");
  EXPECT_EQ(save.at("core").at("PET_2"), 4);
  EXPECT_EQ(Owned("PetSetData").at("PET_2").at("count"), 1);
}

TEST_F(Companions, BooksGiveThingsBackAsTheyWere) {
  const auto bag = [this](const char* field) -> json::object& {  // a refusal puts the whole state back
    return player.Model("InventoryData").at(field).as_object();
  };
  // i1 itself is locked and no book takes it, so a copy goes in under another id. Level and
  // enchantment set it apart from a plain SWORD_1, so that a loss on the way would show.
  const auto sword = player.Get(&InventoryData::changeableItemDic, "i1");
  sword->id = "i7";
  sword->lv = 3;
  sword->addition["ENCHANT"] = {{"SET_EFFECT", "ATTACK:ADD:4", 0}};
  player.Set(&InventoryData::changeableItemDic, "i7", *sword);
  const auto health = [this] { return player.Character().at("mHP").to_number<int>(); };
  const int before = health();
  EXPECT_EQ(Ask("Item.CollectAdd", {"COL1", "WEAPON", "i7"}), "OK");
  EXPECT_FALSE(bag("changeableItemDic").contains("i7"));
  EXPECT_EQ(player.Get(&LoadData::collect, "COL1").At("WEAPON").At("i7"), (M::KeyValueData{"SWORD_1", "", 3}));
  EXPECT_EQ(health(), before + 4);
  EXPECT_EQ(Ask("Item.CollectAdd", {"COL1", "MATERIAL", "WOOD"}), "OK");
  // The first piece has filled the slot for wood, and a second finds none.
  EXPECT_EQ(servers.Refused(*ben, "Item.CollectAdd", {"COL1", "MATERIAL", "WOOD"}), "NOT_FOUND_COLLECTION_SLOT");
  EXPECT_EQ(Ask("Item.CollectRemove", {"COL1", "WEAPON", "i7"}), "OK");
  // `sword` still holds what was changed above, so the comparison covers id, level and
  // enchantment.
  EXPECT_EQ(M::ToText(player.Get(&InventoryData::changeableItemDic, "i7")), M::ToText(sword));
  EXPECT_EQ(Ask("Item.CollectRemove", {"COL1", "MATERIAL", "WOOD"}), "OK");
  EXPECT_EQ(bag("data").at("WOOD"), 5);
}
