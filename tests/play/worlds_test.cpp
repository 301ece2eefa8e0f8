#include <gtest/gtest.h>

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

bool IsIn(const std::string& map) {
  const auto& here = PlaceControl::CurrentMapAssetData;
  return here && here->key == map && PlaceControl::State == PLACE_STATE::IN &&
         SubSceneControl::state.Current() == SubSceneControl::BaseMode();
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
    Driver::Frames(60);
    evening.Picture("world_" + key);
  }
  PlaceControl::Move("VILLIGE", {});
  ASSERT_TRUE(Driver::Until([&] { return IsIn("VILLIGE"); }));
  SubSceneControl::ShowScene(SCENE_MODE::MAP);
  for (const std::string page : {"Near", "Far"}) {
    TapOn('"' + page + '"');
    Driver::Frames(60);
    evening.Picture("map_" + page);
  }
}

}
