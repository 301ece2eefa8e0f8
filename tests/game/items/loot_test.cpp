/*
 * Checks the loot picked up in a round: counted by the piece, told to its listeners, and summed up
 * in a message. The loot is shared state, so the fixture clears it after each test.
 */
#include "game/data/sheets/place_type.h"
#include "game/items/inventory/loot_control.h"
#include "game/world/places/place_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Loot : ScreensOfGame {
  ~Loot() override { LootControl::ClearLootData(); }
  static std::string Held() { return ToText(LootControl::LootData().lootDic); }
};

}

TEST_F(Loot, IsCountedPieceByPiece) {
  int told = 0;
  LootControl::LootData().Subscribe([&](LootData&, const Events&) { ++told; });
  for (auto key : {"HERB", "WOOD", "HERB"}) LootControl::AddLootItem(key);
  for (auto key : {"HERB", "STONE"}) LootControl::RemoveLootItem(key);
  EXPECT_EQ(Held(), R"({"HERB":1,"WOOD":1})");
  // Three pieces added and one herb removed make four. STONE was never held, so removing it tells
  // nobody.
  EXPECT_EQ(told, 4);
  LootControl::RemoveLootItem("HERB");
  EXPECT_EQ(Held(), R"({"WOOD":1})");
  PlaceControl::Type.SetState(PLACE_TYPE::OPEN);
  LootControl::Loot();
  EXPECT_EQ(Held(), R"({"WOOD":1})") << "nobody takes it here";
  LootControl::LootData().UnsubscribeAll();
  EXPECT_TRUE(LootControl::ShowGetStateUI());
}

TEST_F(Loot, IsSummedUpInAWord) {
  EXPECT_EQ(LootControl::LootSystemMessage({}), "");
  // One kind is named, and the number is the sum: 3 + 2 = 5.
  EXPECT_EQ(LootControl::LootSystemMessage({{"HERB", 3}, {"WOOD", 2}}), "You have picked Herbs: 5 in all.");
}
