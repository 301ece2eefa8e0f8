/*
 * Feeds spot records into the place's data as server messages would, and checks the objects
 * SpotControl keeps for them. Tell changes one entry of spotMap through ModelControl, SpotControl
 * builds, updates or removes the object, and Of looks it up. Single fields are changed by
 * UpdateField under the spot's own name. PassTime moves the server's clock and then lets frames
 * run, which is how ends, growth and countdowns are reached.
 */
#include <boost/json.hpp>

#include "game/battle/skills/skill_object.h"
#include "game/character/actors/character.h"
#include "game/character/actors/character_ui.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/maps/map_container.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/hold_control.h"
#include "game/world/spots/signboards.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/time_board_ui.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

// Server time in milliseconds where the clock starts; noon + 1500 is a second and a half later.
constexpr int64_t noon = 1'767'268'800'000;

struct Spots : ScreensOfGame {
  Spots() {
    // Put in place before GetTimestamp is called, so a question about the time is answered with
    // noon and needs no server.
    TimeControl::AskServer = []() -> Task<std::optional<int64_t>> { co_return noon; };
    TimeControl::GetTimestamp();
    DataControl::placeData = Make<IslandData>();
    ModelControl::Regist("PlaceData", DataControl::placeData);
    PlaceControl::CurrentMapAssetData = MapAssetData::GetData("ISLAND");
    Object::Copy(Resources::Template("Prefab/GameScene/Map"));
    // Comes last, when the place data, the current map and the Map object are there. The
    // destructor goes the other way and disposes of SpotControl before the data is let go.
    SpotControl::Init();
  }
  ~Spots() override {
    SpotControl::Dispose();
    TimeControl::Dispose();
    PlaceControl::CurrentMapAssetData = nullptr;
    DataControl::placeData = nullptr;
  }
  // Changes the one named entry and leaves the others. The record {"@N":""} takes the entry away.
  static void Tell(const std::string& spot, std::string_view record) {
    ModelControl::UpdateDictionary("PlaceData", "spotMap", {{spot, boost::json::parse(record)}});
  }
  // A Lease does not keep the object: it turns false once the spot is gone, and tests rely on
  // that.
  static Lease<SpotObject> Of(const std::string& spot) { return SpotControl::GetSpotObjectInCurrentPlace(spot); }
  static void PassTime(int64_t ms) {
    TimeControl::SetTimestamp(TimeControl::ServerUTCTime() + ms);
    Pass(1.1f);  // what happens each second
  }
};

}

TEST_F(Spots, StandWhereTheMapPutsThemUntilTheServerTakesThemAway) {
  Tell("t1", R"({"spot":"t1","type":3,"key":"TREE","pos":[9,9],"ev":{"TREE":{"count":0}},"loot":"TREE"})");
  const auto tree = Of("t1");
  ASSERT_TRUE(tree);
  // The record says [9,9], but the map has a place of its own for t1, and that one wins.
  EXPECT_EQ(tree->object->Pos(), Vec3(-4.5f, 0, 6));
  EXPECT_TRUE(tree->signBoard);
  Tell("t1", R"({"spot":"t1","type":3,"key":"TREE","pos":[9,9],"ev":{"TREE":{"count":0}},"delay":5})");
  EXPECT_EQ(Of("t1"), tree) << "changed, not made anew";
  EXPECT_EQ(tree->data->delay, 5);
  Tell("m1", R"({"spot":"m1","type":10,"key":"TREE"})");
  EXPECT_FALSE(Of("m1")) << "nothing shows a merged spot";
  Tell("t1", R"({"@N":""})");
  EXPECT_FALSE(Of("t1"));
  EXPECT_FALSE(tree) << "back in the pool";
}

TEST_F(Spots, GoWhenTheirTimeIsOver) {
  // Ends 1500 ms after noon: still there at 1000, gone at 2000, both as an object and from
  // spotMap.
  Tell("t2", R"({"spot":"t2","type":3,"key":"TREE","pos":[1,0],"time":)" + std::to_string(noon + 1500) + "}");
  PassTime(1000);
  EXPECT_TRUE(Of("t2"));
  PassTime(1000);
  EXPECT_FALSE(Of("t2"));
  EXPECT_FALSE(DataControl::placeData->spotMap.Has("t2"));
}

TEST_F(Spots, StayOnceTheirTimeIsTakenAway) {
  Tell("t2", R"({"spot":"t2","type":3,"key":"TREE","time":)" + std::to_string(noon + 1500) + "}");
  // A time of 0 means no end, and it must also cancel the end told before, which the 3 seconds
  // below would pass.
  Tell("t2", R"({"spot":"t2","type":3,"key":"TREE","time":0})");
  PassTime(3000);
  EXPECT_TRUE(Of("t2"));
  // The clock stands at noon + 3000, so this end is still ahead; the next PassTime brings it to
  // noon + 6000.
  ModelControl::UpdateField("t2", "time", noon + 5000);
  PassTime(3000);
  EXPECT_FALSE(Of("t2"));
}

TEST_F(Spots, KeepWhatTheServerSaidOfOneAlone) {
  Tell("t1", R"({"spot":"t1","type":3,"key":"TREE","state":{"LOCK":"LOCK"},"ev":{"TREE":{"count":0}}})");
  // This change must land in the same record that spotMap holds, or the reset below would bring
  // back LOCK.
  ModelControl::UpdateDictionary("t1", "state", {{"LOCK", "OPEN"}});
  SpotControl::ResetAllSpotData(DataControl::placeData->spotMap);
  EXPECT_EQ(Of("t1")->data->state.At("LOCK"), "OPEN");
}

TEST_F(Spots, WhoDiedUnseenIsNotBuilt) {
  // The records go straight into the map, so nothing is built until ResetAllSpotData. That call
  // skips the dead spot and also erases it from this map.
  auto& spots = DataControl::placeData->spotMap;
  for (const char* id : {"a", "b"}) {
    auto record = Make<SpotData>();
    record->spot = id;
    record->key = "TREE";
    record->type = SPOT_TYPE::EVENT;
    spots[id] = record;
  }
  SpotControl::AddDeadSpot("a");
  SpotControl::ResetAllSpotData(spots);
  EXPECT_FALSE(Of("a") || spots.Has("a"));
  EXPECT_TRUE(Of("b"));
}

TEST_F(Spots, AreFoundByWhatTheyOffer) {
  // All of them lie on the x axis, so from the origin the distance is just x without its sign.
  const auto at = [](const char* id, int type, float x, const char* more) {
    Tell(id, R"({"spot":")" + std::string(id) + R"(","type":)" + std::to_string(type) + R"(,"key":"TREE","pos":[)" +
                 std::to_string(x) + ",0]" + more + "}");
  };
  at("far", 3, 8, R"(,"loot":"WOOD")");
  at("held", 3, 2, R"(,"holderid":"u9")");
  at("area", 3, 1, R"(,"area":2)");
  at("near", 3, 4, "");
  at("twin", 3, -4, "");
  // "area" at 1 and "held" at 2 are closer but don't count, one being an area and the other in
  // somebody's hands. "near" and "twin" are both 4 away, and the one told first is taken.
  EXPECT_EQ(SpotControl::GetNearestSpotObject({}, 10), Of("near")) << "the first of equals";
  EXPECT_FALSE(SpotControl::GetNearestSpotObject({}, 1));
  EXPECT_EQ(SpotControl::GetNearestSpotObjectWithLootKey({}, "WOOD"), Of("far"));
  List<Lease<SpotObject>> areas;
  SpotControl::GetAreaSpotObject({}, areas);
  ASSERT_EQ(areas.size(), 1u);
  EXPECT_EQ(areas[0], Of("area"));
}

TEST_F(Spots, GrowUp) {
  // Has 2500 ms left to grow, shown as "2s" because the rest of a second is cut off. The sprout
  // stands there until the end has passed.
  Tell("plant", R"({"spot":"plant","type":7,"key":"TREE","loot":"TREE","pos":[5,0],"duration":)" +
                    std::to_string(noon + 2500) + "}");
  const auto plant = Of("plant");
  ASSERT_TRUE(plant && plant->signBoard);
  EXPECT_EQ(plant->object->Pos(), Vec3(5, 0, 0));
  EXPECT_EQ(plant->signBoard->tf_activeLeftTime->text, "2s");
  EXPECT_TRUE(plant->object->Child("SPROUT"));
  PassTime(3000);
  EXPECT_FALSE(plant->object->Child("SPROUT"));
  EXPECT_FALSE(plant->signBoard->activeLeftTimeGO->Active());
}

TEST_F(Spots, AreCarriedAndPutDown) {
  Tell("t3", R"({"spot":"t3","type":3,"key":"TREE","pos":[1,2]})");
  ModelControl::UpdateField("t3", "holderid", "u9");
  EXPECT_FALSE(HoldControl::MyHoldSpotObject) << "by somebody else";
  // A spot that is being carried can't be found as the nearest.
  EXPECT_FALSE(SpotControl::GetNearestSpotObject({}, 10));
  // Moved away by hand, so that the last check proves that an empty holder puts the spot back at
  // its recorded (1, 2).
  Of("t3")->object->SetPos({7, 7, 7});
  ModelControl::UpdateField("t3", "holderid", "");
  EXPECT_EQ(Of("t3")->object->Pos(), Vec3(1, 0, 2));
}

TEST_F(Spots, ThePlacesTimeRunsOutOnTheBoard) {
  const auto board = Object::Copy(Resources::Template("Prefab/UI/world/spots/TimeBoardUI"))->Get<TimeBoardUI>();
  // 65.5 seconds show as "1m 5s"; 30 later 35.5 are left, shown as "35s"; after 40 more the time
  // is over and the board hides itself.
  board->SetData(noon + 65'500);
  EXPECT_EQ(board->tf_time->text, "1m 5s");
  PassTime(30'000);
  EXPECT_EQ(board->tf_time->text, "35s");
  PassTime(40'000);
  EXPECT_FALSE(board->object->Active());
}

TEST_F(Spots, SkillsFillTheirAreaAndGo) {
  const auto row = SkillAssetData::GetData("SLASH");
  ASSERT_TRUE(row);
  // The sheet's row is changed in place below, so its values are kept here and written back at the
  // end.
  const SkillAssetData before = *row;
  row->showUI = true;
  row->ready = 500;
  row->duration = 1500;
  row->shape.size = {2};
  Tell("k1",
       R"({"spot":"k1","type":6,"skill":{"id":"k1","pos":{"x":1,"y":2},"speed":[3,0],"skillData":{"key":"SLASH"}}})");
  const auto skill = SpotControl::GetSkillObjectInCurrentPlace("k1");
  ASSERT_TRUE(skill);
  const auto area = skill->object->Below<ApplyShape>()[0];
  // A size of 2 gives a shape of 400, that is 200 for each unit, as the 2.5 of an area gives 500.
  EXPECT_EQ(area->shape->size, Vec2(400));
  // During the 500 ms of ready the inner shape grows to the full 400 and the skill stays at x = 1.
  // It then moves at 3 a second until 1500 ms, one second in all, and stops at x = 4.
  Pass(0.5f);
  EXPECT_NEAR(area->motionShape->size.x, 400, 40);
  EXPECT_NEAR(skill->object->Pos().x, 1, 0.3f);
  Pass(1.1f);
  EXPECT_NEAR(skill->object->Pos().x, 4, 0.01f);
  Tell("k1", R"({"@N":""})");
  EXPECT_FALSE(SpotControl::GetSkillObjectInCurrentPlace("k1"));
  *row = before;
}

TEST_F(Spots, AWaveRollsWhereItStrikes) {
  Tell("k2",
       R"({"spot":"k2","type":6,"skill":{"id":"k2","pos":{"x":1,"y":2},"rad":1.5708,"skillData":{"key":"WAVE"}}})");
  const auto wave = SpotControl::GetSkillObjectInCurrentPlace("k2");
  ASSERT_TRUE(wave);
  // With a quarter turn the wave's particles lie 1.5 ahead along negative z, and nothing is left
  // of the offset along x.
  const Vec3 ahead = wave->object->Below<Particles>()[0]->object->Pos() - wave->object->Pos();
  EXPECT_NEAR(ahead.x, 0, 0.01f);
  EXPECT_NEAR(ahead.z, -1.5f, 0.01f);
}

TEST_F(Spots, AreasAreDrawnOnTheGround) {
  Tell("a1", R"({"spot":"a1","type":9,"key":"EXIT","area":2.5,"obj":{"id":"a1","ext":2.5}})");
  ASSERT_TRUE(Of("a1"));
  const auto area = Of("a1")->object->Below<ApplyShape>()[0];
  EXPECT_EQ(area->shape->size, Vec2(500));
  // There is nothing to wait for in an area, so the shape that fills up is hidden.
  EXPECT_FALSE(area->motionShape->object->Active());
}

TEST_F(Spots, ShowWhatAMonsterHasLeftOfItsLife) {
  const auto tell = [](int hp) {
    Tell("m1", R"({"spot":"m1","type":4,"key":"SLIME","pos":[2,2],"ev":{"SLIME":{"count":1}},"character":{"type":6,
      "id":"m1","key":"SLIME","layer":"MONSTER","state":1,"pos":{"x":2,"y":2},"mHP":40,"hp":)" +
                   std::to_string(hp) + "}}");
  };
  tell(40);
  const auto slime = Of("m1");
  ASSERT_TRUE(slime && slime->hpGauge);
  // Leased apart from the slime, to see that the gauge goes too once the spot is taken away.
  const Lease<HPGauge> gauge = slime->hpGauge;
  const float whole = gauge->sprite->size.x;
  EXPECT_FLOAT_EQ(whole, gauge->bg->size.x);
  tell(10);
  // 10 of 40 is a quarter of the full width, and at 0 the gauge is hidden altogether.
  EXPECT_FLOAT_EQ(gauge->sprite->size.x, whole / 4);
  tell(0);
  EXPECT_FALSE(gauge->object->Active());
  Tell("m1", R"({"@N":""})");
  Pass(2);
  EXPECT_FALSE(gauge);
}

void TellSlime(int hp) {
  ModelControl::UpdateDictionary(
      "PlaceData", "spotMap",
      {{"m1", boost::json::parse(R"({"spot":"m1","type":4,"key":"SLIME","pos":[2,2],"character":{"type":6,"id":"m1",
      "key":"SLIME","layer":"MONSTER","state":1,"pos":{"x":2,"y":2},"mHP":40,"hp":)" +
                                 std::to_string(hp) + "}}")}});
}

TEST_F(Spots, MonstersAreToldOfByTheirOwnName) {
  TellSlime(40);
  TellSlime(30);
  // The spot and its character share the id "m1"; the name must lead to the character, even after
  // the record was told twice.
  ModelControl::UpdateField("m1", "hp", 10);
  EXPECT_EQ(Of("m1")->data->character->hp, 10);
  Tell("m1", R"({"@N":""})");
  EXPECT_FALSE(ModelControl::GetModel<RefreshableData<>>("m1")) << "nothing is kept of it";
}

TEST_F(Spots, MonstersComeBackWhole) {
  TellSlime(40);
  // The body goes by itself after its death, with no word from the server. Told of again, the
  // slime must not still be dissolved from last time.
  Of("m1")->character->Death();
  Pass(2);
  EXPECT_FALSE(Of("m1"));
  TellSlime(40);
  ASSERT_TRUE(Of("m1"));
  for (auto& material : Of("m1")->character->object->Get<MaterialPropertyTweener>()->materialList)
    EXPECT_FALSE(material->IsOn(Id(MaterialPropertyTweener::DISSOLVE_EFFECT_KEYWORD))) << "it can be seen";

  Of("m1")->character->Death();
  Pass(0.5f);
  // The new slime arrives half a second into the old one's death, and what remains of that death
  // must not take it away.
  TellSlime(40);  // before it has quite gone
  Pass(2);
  EXPECT_TRUE(Of("m1"));
}

TEST_F(Spots, LetAPlayersRecordTakeTheScreen) {
  auto mino = Make<MinoData>();
  const auto screen = MinoUI::Create(mino);
  ASSERT_TRUE(screen);
  Pass(0.1f);
  EXPECT_TRUE(Driver::Shown("MinoUI"));
}

TEST_F(Spots, GiveBackTheWeaponOfABodyInAScreen) {
  const auto shown = Object::New("body")->Add<CharacterUI>();
  shown->SetData(CharacterUI::PLAYER, "AVA_1,3");
  shown->SetWeapon("WP_1");
  // An empty look takes the body off; the weapon must then be in the pool once, neither lost nor
  // given back twice.
  shown->SetData(CharacterUI::PLAYER, "");
  EXPECT_EQ(MObjectPool::CountPooled("Prefab/Weapon_skin/WP_1"), 1);
}
