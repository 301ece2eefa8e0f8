#include <gtest/gtest.h>

#include "tests/server/servers.h"

using namespace server;

namespace {

struct Companions : testing::Test {
  Servers servers;
  std::unique_ptr<Visitor> ben = servers.Join("u1");
  Player& player = servers.Of("u1");
  json::object& Owned(std::string_view model) { return player.Model(model).at("data").as_object(); }
  void Own(std::string_view model, std::string_view key, int count, int level) {
    Owned(model)[key] = {{"id", key}, {"count", count}, {"lv", level}, {"soul", json::array()}};
  }
  std::string Ask(std::string_view address, json::array arguments) {
    return servers.Ask(*ben, address, std::move(arguments));
  }
};

}

TEST_F(Companions, RefuseWhatCantBe) {
  Own("AvatarSetData", "AVA_2", 0, 1), Own("PetSetData", "PET_2", 9, 4);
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
                      {"Artifact.Change", {"A9"}, "NOT_FOUND_DATA"},
                      {"Artifact.Change", {"A2"}, "NOT_ENOUGH_ITEM"},
                      {"Artifact.Lock", {"A1", json::array{true}}, "NOT_FOUND_DATA"}};
  for (auto& row : rows) EXPECT_EQ(servers.Refused(*ben, row.address, row.arguments), row.code) << row.address;
}

TEST_F(Companions, AreWornMergedAndExchanged) {
  Own("AvatarSetData", "AVA_2", 8, 0);
  EXPECT_EQ(Ask("Avatar.SetAvatar", {"AVA_2"}), "OK");
  const int before = player.Character().at("mHP").to_number<int>();
  EXPECT_EQ(Ask("Avatar.Merge", {"AVA_2"}), "OK");
  EXPECT_EQ(Ask("Avatar.Merge", {"AVA_2"}), "OK");
  EXPECT_EQ(player.Model("Preset").at("ava"), "AVA_2,2") << "or its effects stay those of the old level";
  EXPECT_EQ(Owned("AvatarSetData").at("AVA_2").at("count"), 6);
  EXPECT_GT(player.Character().at("mHP").to_number<int>(), before);
  EXPECT_EQ(Ask("Avatar.SoulOpen", {"AVA_2", "3", "CASH"}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 80);
  EXPECT_EQ(servers.Refused(*ben, "Avatar.SoulOpen", {"AVA_2", "3", "AVATAR"}), "ALREADY_OPEN");
  EXPECT_EQ(Ask("Avatar.Exchange", {"AVA_2", "CASH", 4}), "OK");
  EXPECT_EQ(player.Model("PropertyData").at("cash"), 100);
  EXPECT_EQ(Ask("Avatar.SetFix", {"AVA_1"}), "OK");
  EXPECT_EQ(player.Model("Preset").at("fix"), "AVA_1");
  EXPECT_EQ(Ask("Avatar.SetFix", {nullptr}), "OK");
  EXPECT_TRUE(player.Model("Preset").at("fix").is_null());
}

TEST_F(Companions, ArtifactsKeepWhatIsLocked) {
  player.Model("InventoryData").at("data").as_object()["WOOD"] = 25;
  const auto wood = [&] { return player.Model("InventoryData").at("data").at("WOOD").to_number<int>(); };
  EXPECT_EQ(Ask("Artifact.Change", {"A1"}), "OK");
  EXPECT_EQ(wood(), 20) << "opened";
  const auto artifact = [&]() -> json::object { return player.Model("LoadData").at("artifact").at("A1").as_object(); };
  const json::value first = artifact().at("effect").at(0);
  ASSERT_EQ(artifact().at("effect").as_array().size(), 2u);
  EXPECT_EQ(servers.Refused(*ben, "Artifact.Lock", {"A1", json::array{true}}), "WRONG_ARGUMENT");
  EXPECT_EQ(Ask("Artifact.Lock", {"A1", json::array{true, false}}), "OK");
  servers.game->TheWorld().luck.NextDraws({0.99});
  EXPECT_EQ(Ask("Artifact.Change", {"A1"}), "OK");
  EXPECT_EQ(wood(), 10) << "one locked option raises the price";
  EXPECT_EQ(artifact().at("effect").at(0), first);
  EXPECT_EQ(artifact().at("effect").at(1).at("sub"), "MAX_HP:MUL:1.05");
  EXPECT_EQ(Ask("Artifact.Lock", {"A1", json::array{true, true}}), "OK");
  EXPECT_EQ(servers.Refused(*ben, "Artifact.Change", {"A1"}), "NOT_READY");
}
