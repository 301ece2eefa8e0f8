/*
 * Drives a running client through journeys and compares what it shows and holds with what the
 * journey should lead to. One test adds lands and takes a stage's drawing away, the other goes
 * from the home island to the village and back, with detours through the map, a closed land and a
 * stun. Joined() waits for an arrival, and ExpectToStandIn() then checks camera, character and
 * spots. The steps of a test build on each other, since place, map target and data sheets are
 * shared static state.
 */
#include <gtest/gtest.h>

#include "engine/picture/models/figure.h"
#include "engine/sound/sound.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/quest/quest_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/map.h"
#include "game/world/maps/map_container.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/account/user_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/presentation_control.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The place, the scene mode and my own entry among its characters have to agree in the same check,
// as each may change at a different moment of a journey.
bool Joined(const std::string& placeID, SCENE_MODE mode) {
  return Driver::Until([&] {
    const auto& here = PlaceControl::CurrentPlaceInfoData;
    return here && here->placeID == placeID && SubSceneControl::state.Current() == mode &&
           here->minoDic.Has(UserControl::userID());
  });
}
// What a joined place must have, whichever way led there.
void ExpectToStandIn(const std::string& map) {
  EXPECT_EQ(PlaceControl::CurrentMapAssetData->key, map);
  EXPECT_EQ(PlaceControl::State, PLACE_STATE::IN);
  // A failed ASSERT leaves this helper, not the test that called it; it keeps the lines below from
  // following an empty pointer.
  ASSERT_TRUE(MapControl::CurrentMapContainer());
  ASSERT_TRUE(CameraControl::MainCameraSet->camera);
  auto me = MinoControl::MyMino();
  EXPECT_TRUE(me->object->ActiveInTree());
  EXPECT_EQ(CameraControl::MainCameraSet->target, me->CameraTarget);
  EXPECT_TRUE(CameraControl::MainCameraSet->Tracking);
  EXPECT_FALSE(SpotControl::SpotObjectDic.empty());
}

// An effect that has finished may be waiting in the pool again, so both counts are added: above
// zero means it was played at some time, not that it is visible now.
int Played(const char* presentation) {
  const std::string path = std::string(PresentationControl::PATH) + presentation;
  return MObjectPool::CountPooled(path) + MObjectPool::CountSpawned(path);
}

// Another server has more lands than the sea has room for, and nobody has drawn them.
TEST(Travel, LeadsOnToEachLand) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_map"));
  for (const char* key : {"FAR_1", "FAR_2", "FAR_3"}) {
    // Key and group are the same, so each land is a group of its own with a single channel. No
    // name is set, which is why the card is expected to show the key.
    const auto land = Make<MapAssetData>();
    land->key = land->group = key;
    land->type = PLACE_TYPE::OPEN;
    land->channel["ASIA1"] = 1;
    land->mapData.stage = "NEVER_DRAWN";
    MapAssetData::rows.rows[key] = land;
  }
  // Comes after the new rows are in and before one of them is made the target.
  MapControl::SetMapGroupDic();
  for (const char* key : {"FAR_1", "FAR_2", "FAR_3"}) {
    QuestControl::CheckAndSetTargetMap(key);
    ASSERT_TRUE(UntilShown("WorldMapUI/infoGO"));
    EXPECT_TRUE(Driver::Until([&] { return Driver::Text("WorldMapUI/tf_name") == key; }));
    Driver::Frames(60);
    evening.Picture(key);
    SubSceneControl::Back();
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_map"));
  }

  // The village's own row is changed in place, so the journey below runs into a stage without a
  // drawing. Asked for without a channel, it is expected to lead to channel 0, VILLIGE_0.
  MapAssetData::GetData("VILLIGE")->mapData.stage = "NEVER_DRAWN";
  PlaceControl::Move("VILLIGE");
  ASSERT_TRUE(Joined("VILLIGE_0", SCENE_MODE::OPEN));
  Driver::Frames(60);
  evening.Picture("never_drawn");
  const auto ground = MapControl::CurrentMap->object->Get<M::Stage>();
  ASSERT_TRUE(ground);
  // The map is centred on the origin, so half its size is its edge: a width of 60 asks for ground
  // that reaches beyond x = 30.
  EXPECT_GT(ground->Bounds().max.x, MapControl::CurrentMap->mapSize.x / 2) << "nobody walks on the sea";
}

TEST(Travel, ByTheWorldMapAndBack) {
  Evening evening;
  Sound::WriteTo((evening.folder / "heard.wav").string());
  evening.EnterWorld();
  // A home island has its owner's ID as place ID, so the same string serves for both journeys that
  // end there.
  const std::string home = UserControl::userID();
  ASSERT_TRUE(Joined(home, SCENE_MODE::ISLAND));
  Driver::Frames(120);
  ExpectToStandIn("ISLAND");
  EXPECT_EQ(PlaceControl::permission, PERMISSION::OWN);
  EXPECT_EQ(Sound::Playing(), "ISLAND");
  evening.Picture("island");

  const Vec3 post = SpotControl::GetSpotObjectInCurrentPlace("x1")->object->Pos();
  evening.Me().Stand({post.x + 5, post.z});
  MinoControl::MyMino()->Warp(post + Vec3(5, 0, 0));
  Driver::Frames(60);
  for (int again = 0; again < 3; ++again) {
    // In the third round a bonfire is already the chosen target, and the tap on the board has to
    // win over it.
    if (again == 2) TargetControl::SetCurrentSpotAndEvent("b1", "BONFIRE");
    Driver::Tap(Vec2(CameraControl::MainCamera()->ToPixel(post + Vec3(0.5f, 2.8f, 0))));  // its upper board
    ASSERT_TRUE(UntilShown("WorldMapUI")) << "who taps the way out gets there, whatever else is open";
    Driver::Frames(60);
    Driver::Back();
    ASSERT_TRUE(UntilGone("WorldMapUI"));
    Driver::Frames(60);
    if (again == 1) evening.Picture("way_out");
  }
  const auto board = SpotControl::GetSpotObjectInCurrentPlace("n1");
  for (const float area : {99.0f, 2.0f}) {  // as another server may have it
    board->data->area = area;
    board->OnClickSpot();
    EXPECT_TRUE(UntilShown("MyBoardPopup")) << "at the first tap, from inside and outside";
    Driver::Back();
    ASSERT_TRUE(UntilGone("MyBoardPopup"));
  }
  board->data->area = 0;

  SubSceneControl::ShowScene(SCENE_MODE::MAP);
  ASSERT_TRUE(UntilShown("WorldMapUI"));
  Driver::Frames(60);
  evening.Picture("map");
  Driver::Tap("worldMap1GO/FOREST_1");
  Driver::Frames(90);
  evening.Picture("forest_card");
  Driver::Tap("worldMap1GO/VILLIGE");
  Driver::Frames(30);
  Driver::Tap("\"2. CH\"");  // while the emptier one is still being looked for
  Driver::Frames(60);
  evening.Picture("village_card");
  // A reference into the client's own record: the stun is put in and taken out there, and the same
  // button that had to refuse in between must then work.
  auto& states = DataControl::MyMinoData->characterData->stateMap;
  states["STUN"] = {};
  Driver::Tap("WorldMapUI/bt_move");
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("WorldMapUI/bt_move")) << "who can't leave yet keeps the map";
  states.Remove("STUN");
  Driver::Tap("WorldMapUI/bt_move");
  ASSERT_TRUE(UntilShown("LoadingSceneUI/tf_place"));
  EXPECT_EQ(Driver::Text("LoadingSceneUI/tf_place"), "Village");
  // Channels are shown from 1 but numbered from 0, so the tapped "2. CH" is VILLIGE_1.
  ASSERT_TRUE(Joined("VILLIGE_1", SCENE_MODE::OPEN));
  Driver::Frames(120);
  ExpectToStandIn("VILLIGE");
  EXPECT_GT(Played("teleport_up"), 0) << "where I left";
  EXPECT_GT(Played("teleport_down"), 0) << "where I came";
  EXPECT_EQ(PlaceControl::permission, PERMISSION::GUEST);
  EXPECT_EQ(Sound::Playing(), "ISLAND_VILLAGE");
  evening.Picture("village");
  Vec3 target{99, 5, -99};
  MapControl::ChangeMapInnerPosition(target);
  // Each axis is held to the edge of the map by itself: 99 becomes 30 and -99 becomes -20, while
  // the height of 5 stays.
  EXPECT_EQ(target, Vec3(30, 5, -20)) << "nobody walks into the sea";

  // The map opens with the forest as its target, and the tap on the island comes 20 frames later.
  // The 90 frames after it give a late move to the target time to show itself.
  MapTarget::TargetMap = MapTarget::TargetMapGroup = "FOREST_1";
  SubSceneControl::ShowScene(SCENE_MODE::MAP);
  ASSERT_TRUE(UntilShown("worldMap1GO/ISLAND"));
  Driver::Frames(20);
  Driver::Tap("worldMap1GO/ISLAND");
  Driver::Frames(90);
  EXPECT_EQ(Driver::Text("WorldMapUI/tf_name"), "Home island") << "what one taps stays, whatever was pointed at";
  Driver::Back();
  ASSERT_TRUE(UntilGone("WorldMapUI/tf_name"));
  Driver::Back();
  ASSERT_TRUE(Joined("VILLIGE_1", SCENE_MODE::OPEN));

  NavControl::MoveTo(PLACE_TYPE::OPEN, "FOREST_2", NAV_TARGET_TYPE::LOOT, "HERBS");  // another open land, still closed
  TapOn("MConfirm/tf_ok");
  Driver::Frames(60);
  // A refused journey has to forget its target, or the next arrival would send the character off
  // to look for herbs.
  EXPECT_TRUE(NavControl::MoveTargetKey.empty()) << "the next journey leads nowhere else";
  ASSERT_TRUE(Joined("VILLIGE_1", SCENE_MODE::OPEN));

  NavControl::MoveTo(PLACE_TYPE::ISLAND, "ISLAND", NAV_TARGET_TYPE::LOOT, "TREE");
  ASSERT_TRUE(UntilShown("MConfirm/tf_ok"));
  Driver::Frames(30);
  Driver::Tap("MConfirm/tf_ok");
  ASSERT_TRUE(Joined(home, SCENE_MODE::ISLAND));
  ExpectToStandIn("ISLAND");
  // Arriving is only half of this journey: from there the character has to walk by himself until
  // he is within 3 units of the tree.
  const Vec3 tree = SpotControl::GetSpotObjectInCurrentPlace("t1")->object->Pos();
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(MinoControl::MyMino()->object->Pos(), tree) < 3; }))
      << "the way goes on to what was asked for";
}

}
