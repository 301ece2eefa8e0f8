/*
 * Loads the maps and looks whether one can be in them. The first test needs no walking: it copies
 * each map's stage and checks that the four corners of its walkable area lie on dry ground. The
 * second travels through the open maps with the real client and server, waits for each arrival,
 * checks the camera and leaves pictures for a person to judge. Both have to enter the world before
 * they use the map sheet.
 */
#include <gtest/gtest.h>

#include "engine/app/files.h"
#include "engine/picture/models/figure.h"
#include "engine/picture/models/island.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "lib/presentation/camera/camera_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The right map alone isn't enough: the place must have been entered and the base scene be back,
// or the pictures would show a journey still under way.
bool IsIn(const std::string& map) {
  const auto& here = PlaceControl::CurrentMapAssetData;
  return here && here->key == map && PlaceControl::State == PLACE_STATE::IN &&
         SubSceneControl::state.Current() == SubSceneControl::BaseMode();
}

// Looks from above, by x and z, for a triangle around the point whose three corners are all above
// the water. A point is inside if it lies on the same side of all three edges: for (0,0), (4,0),
// (0,4) the point (1,1) is left of each, while (5,1) is left of the first and right of the second.
bool IsLand(const Shape& ground, Vec2 point) {
  constexpr float water = -0.9f;
  for (size_t i = 0; i + 2 < ground.triangles.size(); i += 3) {
    Vec2 corners[3];
    bool isDry = true;
    for (size_t k = 0; k < 3; ++k) {
      const Vec3 corner = ground.corners[ground.triangles[i + k]].pos;
      corners[k] = {corner.x, corner.z};
      isDry &= corner.y > water;
    }
    int left = 0, right = 0;
    for (size_t k = 0; k < 3; ++k) {
      const Vec2 along = corners[(k + 1) % 3] - corners[k], there = point - corners[k];
      (along.x * there.y > along.y * there.x ? left : right) += 1;
    }
    if (isDry && (left == 3 || right == 3)) return true;
  }
  return false;
}

TEST(Worlds, HaveLandWhereverOneCanWalk) {
  Evening evening;
  evening.EnterWorld();
  for (auto [key, map] : MapAssetData::dataDic) {
    SCOPED_TRACE(key);
    const auto stage = Object::Copy(Resources::Template("Prefab/Stage/" + map->mapData.stage))->Get<Stage>();
    ASSERT_TRUE(stage);
    const auto island = Island::Get(stage->stage);
    ASSERT_TRUE(island);
    // The area is centred on the origin: a size of 40 by 30 has its corners at 20 and 15 to either
    // side.
    const Vec2 half = Vec2(map->mapData.size) * 0.5f;
    for (const Vec2 corner : {Vec2(1, 1), Vec2(1, -1), Vec2(-1, 1), Vec2(-1, -1)})
      EXPECT_TRUE(IsLand(*island->ground, half * corner)) << corner.x << " " << corner.y;
    // Each copy goes before the next map's stage is made.
    stage->object->Destroy();
  }
}

// To be looked at: nobody stands in a house, a tree or the water.
TEST(Worlds, AreAllThereToWalkIn) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(Driver::Until([] { return IsIn("ISLAND"); }));
  Driver::Frames(60);
  evening.Picture("world_ISLAND");
  for (auto& [id, player] : evening.Server().TheWorld().players)
    player->Model("LoadData").at("clear").as_array().emplace_back("LOCK_GLADE");  // it would be closed
  for (auto [name, map] : MapAssetData::dataDic) {
    const std::string key = name;
    if (map->type != PLACE_TYPE::OPEN) continue;
    PlaceControl::Move(key, {});
    ASSERT_TRUE(Driver::Until([&] { return IsIn(key); })) << key;
    // The camera must have come along: its pivot may be at most 2 from the hero.
    const Vec3 seen = CameraControl::MainCameraSet->CameraPivotTrans->Pos();
    EXPECT_LT(glm::distance(seen, MinoControl::MyMino()->object->Pos()), 2) << "one sees where one lands, in " << key;
    Driver::Frames(60);
    EXPECT_FALSE(Driver::Shown("SideTalkItemUI")) << "a word of a place that one has left, in " << key;
    evening.Picture("world_" + key);
  }
  PlaceControl::Move("VILLIGE", {});
  ASSERT_TRUE(Driver::Until([&] { return IsIn("VILLIGE"); }));
  SubSceneControl::ShowScene(SCENE_MODE::MAP);
  // A std::string, as a quote character added to a plain literal would move a pointer instead of
  // joining text.
  for (const std::string page : {"Near", "Far"}) {
    TapOn('"' + page + '"');
    Driver::Frames(60);
    evening.Picture("map_" + page);
  }
}

}
