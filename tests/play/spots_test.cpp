/*
 * Checks the things standing in the world: where they are, how a touch, a sign or a walk leads to
 * them, and what using them changes. Spots are found by short names that hold only within the
 * current place, and world points are turned into pixels before they are tapped. Most tests wait
 * with Pass and Wait, which keep step with the server's clock. Some edit the server's place by
 * hand and have to tell the client afterwards, since the edit alone sends nothing. What the player
 * owns is read from the server, sometimes beside the client's own copy.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "engine/picture/camera.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/signboards.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

// At the pace of the server's clock: it believes nobody who is faster.
void Pass(int frames) {
  // Sleeps 16 milliseconds after each frame, which makes about 60 frames a second at most.
  for (; frames > 0; --frames) {
    Driver::Frames(1);
    usleep(16'000);
  }
}
// Looks before it lets a frame pass, so a condition that already holds costs no time. It gives up
// after 1201 frames, that is, after some 19 seconds of sleep.
bool Wait(std::function<bool()> holds) {
  for (int frames = 0; !holds(); ++frames, Pass(1))
    if (frames > 1200) return false;
  return true;
}
bool UntilSeen(std::string_view name) {
  return Wait([&] { return Driver::Shown(name); });
}
bool UntilIn(SCENE_MODE mode) {
  // The right scene is not enough: the place has to be entered as well, or a spot could be looked
  // up too early.
  return Wait([&] { return SubSceneControl::state.Current() == mode && PlaceControl::State == PLACE_STATE::IN; });
}

struct Spots : testing::Test {
  Evening evening;

  void SetUp() override {
    evening.EnterWorld();
    ASSERT_TRUE(UntilIn(SCENE_MODE::ISLAND));
    Pass(90);
  }
  void TearDown() override {
    // The server's complaints are printed only when something failed, to help explain it.
    if (HasFailure())
      for (auto& complaint : evening.Complaints()) std::puts(complaint.c_str());
  }
  static void ExpectAt(const char* spot, Vec2 place) {
    const auto found = SpotControl::GetSpotObjectInCurrentPlace(spot);
    ASSERT_TRUE(found) << spot;
    EXPECT_EQ(found->object->Pos(), Vec3(place.x, 0, place.y)) << spot;
  }
  // Aims 1.5 above the foot of the spot, so the tap meets its body. The spot has to exist in the
  // current place and be in the camera's view.
  static void Touch(const char* spot) {
    const Vec3 middle = SpotControl::GetSpotObjectInCurrentPlace(spot)->object->Pos() + Vec3(0, 1.5f, 0);
    const Vec3 pixel = CameraControl::MainCamera()->ToPixel(middle);
    Driver::Tap(Vec2(pixel));
  }
  // The sign belongs to the interface, so its pixel comes from Ui and not from the camera.
  static void TouchSign(const char* spot) {
    Driver::Tap(Vec2(Ui::ToPixel(SpotControl::GetSpotObjectInCurrentPlace(spot)->signBoard->icon->object->Pos())));
  }
  // Counts the frames the client sent whose JSON contains the text anywhere; those from the server
  // add 0.
  int Asked(std::string_view request) {
    int count = 0;
    for (auto& frame : evening.Server().Frames(UserControl::userID()))
      count += frame.fromClient && boost::json::serialize(frame.json).find(request) != std::string::npos;
    return count;
  }
  int Wood() {
    auto& player = *evening.Server().PlayerOf(UserControl::userID());
    // The at calls throw for a missing key, so the player needs an entry for WOOD before this is
    // asked.
    return player.state.at("LoadData").at("inventoryData").at("data").at("WOOD").to_number<int>();
  }
};

}

TEST_F(Spots, StandInTheirPlacesAndCanBeUsed) {
  ExpectAt("t1", {-4.5f, 6});
  ExpectAt("b1", {3.2f, -4});
  ExpectAt("x1", {-17, 0});
  ExpectAt("s1.1", {4, 2.5f});
  evening.Picture("island");
  Touch("t1");
  ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
  Pass(40);
  evening.Picture("tree");
  Driver::Tap("EventChoiceButtonUI");
  EXPECT_TRUE(Wait([&] { return DataControl::MyLoadData->inventoryData->data.At("WOOD") == 6; }));
  EXPECT_EQ(Wood(), 6);
  ASSERT_TRUE(UntilSeen("ItemSignboard"));
  Pass(12);
  evening.Picture("felling");
  ASSERT_TRUE(UntilSeen("ItemMotionUI"));
  EXPECT_TRUE(UntilIn(SCENE_MODE::ISLAND)) << "back in the place when it is done";
  EXPECT_TRUE(Wait([] { return !Driver::Shown("ItemSignboard"); })) << "the wood has reached me";
  Pass(28);
  evening.Picture("felled");
  EXPECT_TRUE(Driver::Shown("ItemMotionUI"));
  SubSceneControl::ShowScene(SCENE_MODE::MAP);
  Pass(3);
  EXPECT_FALSE(Driver::Shown("ItemMotionUI")) << "no page opens beneath it";
  Driver::Back();
  Pass(50);

  // The tree still offers its choice while it rests, but choosing brings a notice instead of wood,
  // and the count stays at 6.
  Touch("t1");
  ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
  Pass(20);
  Driver::Tap("EventChoiceButtonUI");  // it rests
  EXPECT_TRUE(UntilSeen("DisappearAlertUI"));
  EXPECT_TRUE(UntilIn(SCENE_MODE::ISLAND));
  EXPECT_EQ(Wood(), 6);

  Touch("b1");
  ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
  Pass(80);
  evening.Picture("bonfire");
  Driver::Back();
  EXPECT_TRUE(UntilIn(SCENE_MODE::ISLAND));

  // Plays the presentation without using a portal, so no journey follows it. Back is locked at its
  // start and has to be free again when it runs out.
  SpotEventControl::SelectedEventPresentation = "PORTAL";
  SpotEventControl::PlayEventPresentation();
  EXPECT_FALSE(ApplicationManager::IsEscapeEnable);
  Driver::Frames(950);
  EXPECT_TRUE(ApplicationManager::IsEscapeEnable) << "it leads nowhere: the game goes on";

  PlaceControl::Move("VILLIGE");
  ASSERT_TRUE(UntilIn(SCENE_MODE::OPEN));
  // The same names mean other things here: b1 stood at (3.2, -4) on the island and x1 at (-17, 0).
  ExpectAt("b1", {4, 3});
  ExpectAt("x1", {-27, 0});
  Pass(90);
  evening.Picture("village");
}

TEST_F(Spots, AreAimedAtUsedInPassingAndWalkedInto) {
  ASSERT_TRUE(UntilSeen("SpotProfileUI")) << "whom the chapter asks for";
  // Clears the target the game chose by itself, so the profile seen next is owed to the touch.
  TargetControl::SetTarget({});
  Touch("s1.1");
  EXPECT_TRUE(UntilSeen("SpotProfileUI"));
  Pass(30);
  evening.Picture("slime");
  EXPECT_EQ(Asked("Mino.SetTarget"), 0) << "the first touch only looks";

  Touch("t1");
  ASSERT_TRUE(UntilSeen("EventUI"));
  EXPECT_TRUE(Wait([] { return !Driver::Shown("SpotProfileUI"); }));
  Driver::Back();
  ASSERT_TRUE(UntilIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilSeen("GameEventButtonUI"));
  Pass(60);
  const Area button = Driver::Where("GameEventButtonUI");
  // Pressed and released by hand, so that the spot's data can be refreshed while the finger is
  // down. The press has to survive that and still bring the wood.
  Driver::Press(0, button.min + button.size / 2.f);
  Pass(4);
  SpotControl::GetSpotObjectInCurrentPlace("t1")->data->Refresh();
  Pass(4);  // somebody else touches the tree, too
  Driver::Release(0);
  EXPECT_TRUE(Wait([&] { return Wood() == 6; }));
  EXPECT_EQ(SubSceneControl::state.Current(), SCENE_MODE::ISLAND) << "without a screen";
  Pass(150);

  // This is the spot of x1; arriving there on foot opens the map without a tap.
  MinoControl::Move({-17, 0, 0}, false, true);
  EXPECT_TRUE(UntilIn(SCENE_MODE::MAP)) << "the way out";
  Pass(60);
  evening.Picture("way_out");
  Driver::Back();
  EXPECT_TRUE(UntilIn(SCENE_MODE::ISLAND));
  Pass(60);
  // Closing the map leaves the hero standing at the exit, and it must not open again under him.
  EXPECT_EQ(SubSceneControl::state.Current(), SCENE_MODE::ISLAND) << "who stays there is left alone";
  evening.Picture("at_the_exit");
}

TEST_F(Spots, StayOpenForAQuickThumb) {
  MinoControl::Move("p1");
  Pass(240);
  // Done twice, so that opening the list after it was closed is covered too.
  for (int time = 0; time < 2; ++time) {
    const Vec3 rim = SpotControl::GetSpotObjectInCurrentPlace("p1")->object->Pos() + Vec3(-1, 0.5f, 0);
    const Vec2 place(CameraControl::MainCamera()->ToPixel(rim));
    Driver::Tap(place);
    Pass(3);
    // The second tap comes three frames after the first at the same pixel, while the list is just
    // opening.
    Driver::Tap(place);  // beside the list, which closes it
    ASSERT_TRUE(UntilSeen("ItemSelectPopupUI"));
    Pass(60);
    EXPECT_TRUE(Driver::Shown("ItemSelectPopupUI"));
    evening.Picture("seeds");
    Driver::Back();
    ASSERT_TRUE(UntilIn(SCENE_MODE::ISLAND));
    Pass(60);
  }
}

TEST_F(Spots, AreMeantByTheirSigns) {
  server::Place& place = *evening.Me().place;
  const auto& sheets = evening.Server().TheWorld().sheets;
  // Sends the present record of z1. It serves for the removal as well, so it is called after the
  // spot has been erased.
  const auto tell = [&] { server::World::Tell(place, {place.SpotRecord("z1")}); };
  const auto isSigned = [] {
    const auto spot = SpotControl::GetSpotObjectInCurrentPlace("z1");
    return spot && spot->signBoard && spot->signBoard->object->ActiveInTree();
  };
  for (auto [key, row] : EventAssetData::dataDic) {
    // One spot is made for each row that passes these two filters, one after the other and under
    // the same name.
    if (row->type != "EVENT" && row->type != "LOOT") continue;
    if (row->prefab.empty() || row->action == "WORLD" || key == "ELDER") continue;
    // Adds the row's key to a failure message, as the loop runs the same checks for many rows.
    SCOPED_TRACE(key);
    SpotInfoData info;
    info.fix = key;
    info.pos = {-2, 3};
    place.spots["z1"] = place.MakeSpot("z1", info, sheets);
    tell();
    ASSERT_TRUE(Driver::Until(isSigned));
    Driver::Frames(5);
    TouchSign("z1");
    const auto isMeant = [&] {
      const auto spot = TargetControl::SelectedSpotObject();
      // A row with the action HOLD may pass without being selected; it is enough that the hero has
      // somewhere to go.
      return (spot && spot->data->spot == "z1") || (row->action == "HOLD" && MinoControl::goal);
    };
    EXPECT_TRUE(Driver::Until(isMeant, 1));
    Driver::Frames(30);
    // Goes back until the island is in front and no page waits for Back; otherwise the next tap
    // would land on what this row opened.
    while (SubSceneControl::state.Current() != SCENE_MODE::ISLAND || MUIManager::TakesBack()) {
      Driver::Back();
      Driver::Frames(30);
    }
    place.spots.erase("z1");
    tell();
    ASSERT_TRUE(Driver::Until([] { return !SpotControl::GetSpotObjectInCurrentPlace("z1"); }));
  }
}

TEST_F(Spots, KeepWhoeverFoughtByHimself) {
  Driver::Tap("gameActionUI/bt_auto");
  ASSERT_TRUE(Wait([] { return DataControl::MyMinoData->characterData->auto_; }));
  Pass(120);  // in the midst of a fight
  ASSERT_TRUE(Wait([] { return bool(TargetControl::SelectedCharacter); }));
  // Copied now, since the touch may change or clear the selection before the message is built.
  const std::string foe = TargetControl::SelectedCharacter->CharacterID();
  Touch("t1");
  // Only the message of a death is sent, and this line doesn't harm the slime on the server. It
  // arrives between the touch and the choice.
  server::World::Tell(*evening.Me().place, {server::json::object{{"type", "DEAD"}, {"sender", foe}}});  // just then
  ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
  EXPECT_TRUE(Wait([&] { return evening.Me().autoRange == 0; })) << "or he would leave for the next slime";
  Pass(60);
  Driver::Tap("EventChoiceButtonUI");
  EXPECT_TRUE(UntilSeen("ItemSignboard")) << "he still stands at the tree";
}

TEST_F(Spots, BringBackWhoeverWalksOffBeforeChoosing) {
  Touch("t1");
  ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
  const Vec3 away = SpotControl::GetSpotObjectInCurrentPlace("t1")->object->Pos() + Vec3(-8, 0, 0);
  MinoControl::Move(away, false, true);  // a tap on the ground
  // The choice stays open while he walks eight units off; only when he is within one unit of that
  // point is it tapped.
  ASSERT_TRUE(Wait([&] { return glm::distance(MinoControl::MyMino()->object->Pos(), away) < 1; }));
  Driver::Tap("EventChoiceButtonUI");
  EXPECT_TRUE(UntilSeen("ItemSignboard"));
}

TEST_F(Spots, TakeTheirButtonAlongWhenTheyEndUnderSomebodysFeet) {
  server::Place& place = *evening.Me().place;
  const auto tell = [&] { server::World::Tell(place, {place.SpotRecord("a1")}); };
  // A copy of h1, given its own name, a place at the origin and an area of 3, so the button comes
  // up without a touch.
  server::json::object herbs = place.spots.at("h1").as_object();
  herbs["spot"] = "a1";
  herbs["area"] = 3;
  herbs["pos"] = server::json::array{0, 0};
  place.spots["a1"] = herbs;
  tell();
  ASSERT_TRUE(UntilSeen("GameEventButtonUI"));
  place.spots.erase("a1");
  // Tells of the removal while the button is showing, and the button has to go with its spot.
  tell();
  EXPECT_TRUE(Wait([] { return !Driver::Shown("GameEventButtonUI"); }));
}

// What each land hides does good to whoever finds it.
TEST_F(Spots, RefreshWhoFindsThem) {
  server::Player& me = evening.Me();
  me.Model("LoadData").at("clear").as_array().emplace_back("LOCK_GLADE");
  me.harmed = INT64_MAX;  // or time alone would heal
  const struct {
    const char *map, *spot;
  } finds[] = {{"FOREST_1", "w1"}, {"FOREST_2", "c1"}, {"RIDGE_1", "m1"}, {"CAVE_1", "h1"}};
  for (auto& [map, spot] : finds) {
    SCOPED_TRACE(map);
    PlaceControl::Move(map);
    // The key of the map changes before the hero is there, so both are asked for.
    ASSERT_TRUE(Wait([&] { return PlaceControl::CurrentMapAssetData->key == map && HasArrived(); }));
    Pass(60);
    const auto found = SpotControl::GetSpotObjectInCurrentPlace(spot);
    ASSERT_TRUE(found);
    const Vec3 beside = found->object->Pos() + Vec3(2.4f, 0, 0);
    // Both sides set him 2.4 units beside the spot, or they would disagree about where he stands.
    me.Stand({beside.x, beside.z});
    MinoControl::Warp(beside);
    // Lowered just before the touch; reaching 80 then means that the spot gave at least 60.
    me.Character()["hp"] = 20;
    TouchSign(spot);
    ASSERT_TRUE(UntilSeen("EventChoiceButtonUI"));
    Pass(40);
    evening.Picture(map);
    Driver::Tap("EventChoiceButtonUI");
    EXPECT_TRUE(Wait([&] { return me.Health() >= 80; }));
    // These lands count as OPEN, so the scene to return to isn't the ISLAND of the fixture.
    EXPECT_TRUE(UntilIn(SCENE_MODE::OPEN));
  }
}
