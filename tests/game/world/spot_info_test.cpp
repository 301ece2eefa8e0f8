/*
 * Checks how SpotInfo turns a row of map data into a placed object, its eventType and a preview
 * child.
 */
#include "game/world/maps/spot_info.h"
#include "game/data/sheets/asset_world.h"

#include "tests/game/ui/screens.h"

namespace {

struct SpotInfos : ScreensOfGame {};

TEST_F(SpotInfos, PreviewWhatWillStandThere) {
  const auto spot = Object::New("spot")->Add<SpotInfo>();
  // The flat position (3, -4) becomes x and z, with height 0.
  spot->SetData({.group = "G", .pos = {3, -4}, .respawn = 10});
  EXPECT_EQ(spot->object->Pos(), Vec3(3, 0, -4));
  EXPECT_EQ(spot->eventType, "EVENT");
  EXPECT_TRUE(spot->object->Children().empty());

  spot->eventType.clear();
  spot->SetData({.fix = "TREE"});
  EXPECT_TRUE(spot->isFixEvent());
  EXPECT_EQ(spot->eventType, "LOOT");
  ASSERT_EQ(spot->object->Children().size(), 1u);
  spot->SetDumy();
  EXPECT_EQ(spot->object->Children().size(), 1u) << "in the place of the one before";

  // Prefab and group are given different names, so the child's name tells which of the two was
  // used.
  EventAssetData::GetData("SLIME")->prefab = "NOBODY";
  EventAssetData::GetData("SLIME")->group = "SLIME";
  spot->SetData({.fix = "SLIME"});
  ASSERT_EQ(spot->object->Children().size(), 1u);
  EXPECT_EQ(spot->object->Children()[0]->name, "SLIME") << "monsters by their group";
}

}
