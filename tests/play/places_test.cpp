/*
 * Plays changes of place against a test server and checks where the player, the camera and the map
 * end up. The tests start on the player's own island, whose place id is the user's id, and speak
 * for the server by feeding JSON records straight to the record player. They then run frames until
 * a condition holds, or for a fixed number when something must not happen. Later tests use the
 * same world for notices, limits, states, the countdown of the assist and the stack of screens
 * over the world.
 */
#include <gtest/gtest.h>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/assist/assist_control.h"
#include "game/world/assist/assist_popups.h"
#include "game/world/maps/map_container.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/map_channel_popup.h"
#include "lib/account/notification_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/net/records/record_player.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Builds one IN command, with the place standing for load as well. In("VILLIGE", "VILLIGE_0")
// gives map VILLIGE and both place and load VILLIGE_0. The names go in unescaped, so they must not
// contain quotes or backslashes.
std::string In(const std::string& map, const std::string& place) {
  return R"({"type":"IN","data":{"map":")" + map + R"(","place":")" + place + R"(","load":")" + place + R"("}})";
}
// Puts the given commands into one record list. Commands joined with a comma share a list, while
// two calls make two lists, a difference the cases below depend on.
void Say(const std::string& items) { RecordControl::Play(R"([{"items":[)" + items + "]}]"); }
const std::string OUT = R"({"type":"OUT"})";

// The place data alone doesn't mean arrival: the state must be IN and the display must have come
// back to the base mode of the world. With no place data at all the answer is false.
bool IsIn(const std::string& place) {
  const auto& here = PlaceControl::CurrentPlaceInfoData;
  return here && here->placeID == place && PlaceControl::State == PLACE_STATE::IN &&
         SubSceneControl::state.Current() == SubSceneControl::BaseMode();
}

struct Places : testing::Test {
  void SetUp() override {
    evening.EnterWorld();
    ASSERT_TRUE(Driver::Until([] { return IsIn(UserControl::userID()); }));
  }
  Evening evening;
};

// Somebody who comes, goes and comes again on a slow line is asked for twice before the first answer.
TEST_F(Places, KnowWhoIsAskedForTwice) {
  // Both requests are made before a frame has run, so the second one finds the first still
  // unanswered. Both holders must be filled in the end, whether or not they share their data.
  const auto ask = [] { return DataControl::GetMinoData(UserControl::userID(), DataControl::SERVER); };
  const auto one = ask(), other = ask();
  EXPECT_TRUE(Driver::Until([&] { return one->IsSet() && other->IsSet(); }));
}

// However the server words a change of place, the player ends in it: able to walk, the camera behind.
TEST_F(Places, AreEnteredHoweverTheServerSaysIt) {
  const std::string home = UserControl::userID();
  struct {
    const char* name;
    std::function<void()> order;
    std::string place;
  } cases[] = {
      {"one list", [] { Say(OUT + "," + In("VILLIGE", "VILLIGE_0")); }, "VILLIGE_0"},
      {"two lists",
       [] {
         Say(OUT);
         // The frames between the lists let the leaving be worked on by itself, before the server
         // names the next place.
         Driver::Frames(3);
         Say(In("FOREST_1", "FOREST_1_0"));
       },
       "FOREST_1_0"},
      {"the same place again",
       [] {
         Say(OUT);
         Say(In("FOREST_1", "FOREST_1_0"));
       },
       "FOREST_1_0"},
      {"the character's record first",
       [] {
         ModelControl::UpdateField("MinoData", "placeID", "VILLIGE_1");
         Say(In("VILLIGE", "VILLIGE_1"));
       },
       "VILLIGE_1"},
      {"without leaving", [=] { PlaceControl::GoToPlace("ISLAND", home, home); }, home},
      {"another one while the first loads",
       [] {
         Say(OUT + "," + In("VILLIGE", "VILLIGE_0"));
         Driver::Frames(4);
         Say(In("FOREST_1", "FOREST_1_0"));
       },
       "FOREST_1_0"},
      {"twice",
       [] {
         Say(OUT + "," + In("VILLIGE", "VILLIGE_0"));
         Say(In("VILLIGE", "VILLIGE_0"));
       },
       "VILLIGE_0"},
  };
  for (auto& [name, order, place] : cases) {
    SCOPED_TRACE(name);
    // A copy, not a reference: it has to keep the old place's data while the current one is
    // replaced. Without the comparison below, going from FOREST_1_0 to FOREST_1_0 would pass at
    // once, before anything had happened.
    const auto before = PlaceControl::CurrentPlaceInfoData;
    order();
    // An ASSERT, because the next case would start from the wrong place if this one failed.
    ASSERT_TRUE(Driver::Until([&] { return IsIn(place) && PlaceControl::CurrentPlaceInfoData != before; }));
    // Time for a late second entrance to show itself, as when the first of two orders finishes
    // loading after the other.
    Driver::Frames(60);
    EXPECT_TRUE(IsIn(place));
    EXPECT_TRUE(before->minoDic.empty()) << "who was there has gone";
    auto& rig = *CameraControl::MainCameraSet;
    EXPECT_TRUE(rig.camera && rig.Tracking && rig.target == MinoControl::MyMino()->CameraTarget);
    EXPECT_TRUE(MinoControl::MyMino()->object->ActiveInTree());
    // The map that was left must have been destroyed; two containers would mean two worlds on top
    // of each other.
    EXPECT_EQ(Object::All<MapContainer>().size(), 1u);
    EXPECT_EQ(PlaceControl::PlaceID(), place);
  }
}

TEST_F(Places, AreNotEnteredAgainWhenThePlayerIsThere) {
  // Copies, so that the comparisons below still hold the old values if the place does change.
  const std::string here = PlaceControl::PlaceID(), map = PlaceControl::CurrentMapAssetData->key;
  const auto container = MapControl::CurrentMapContainer();
  Say(In(map, here));
  Driver::Frames(60);
  // The same container proves that nothing was loaded again; a fresh load of the same map would
  // have passed a comparison of ids.
  EXPECT_EQ(MapControl::CurrentMapContainer(), container);
  PlaceControl::GoToPlace("NOWHERE", "NOWHERE_0", "");
  Driver::Frames(60);
  EXPECT_EQ(PlaceControl::PlaceID(), here) << "nobody is sent to a map that doesn't exist";
  EXPECT_TRUE(IsIn(here));
}

TEST_F(Places, ShowANoticeAgainThatTheJourneyHasClosed) {
  NotificationControl::Show("Dinner!");
  // Travels to the first place of the map and tells whether the notice is up after arrival. It
  // returns a bool, so it can't use ASSERT, which returns without a value; a failed arrival is
  // noted and the test goes on.
  const auto isShownIn = [](const std::string& map) {
    Say(OUT + "," + In(map, map + "_0"));
    EXPECT_TRUE(Driver::Until([&] { return IsIn(map + "_0"); }));
    Driver::Frames(60);
    return Driver::Shown("MAlert");
  };
  ASSERT_TRUE(isShownIn("FOREST_1"));
  Driver::Tap("MAlert/tf_ok");
  EXPECT_FALSE(isShownIn("VILLIGE")) << "it has been read";
}

TEST_F(Places, AreFoundByTheCharactersRecordAfterARestart) {
  // Starting the control anew drops what it knew of the current place, so the record's map and
  // placeID, set below, are what leads to VILLIGE_0.
  PlaceControl::Dispose();
  PlaceControl::Init();
  auto& me = *DataControl::MyMinoData;
  me.map = "VILLIGE";
  me.placeID = "VILLIGE_0";  // another player's
  PlaceControl::ResetWithCurrentPlace();
  EXPECT_TRUE(Driver::Until([] { return IsIn("VILLIGE_0"); }));
  EXPECT_EQ(PlaceControl::CurrentMapAssetData->key, "VILLIGE");
}

TEST_F(Places, LetListsWaitUntilTheNextOneIsJoined) {
  // Static, so the handler needs no capture and the counter still exists if the handler outlives
  // the test. It is set to zero below because a static keeps its value when the test is repeated
  // in one run.
  static int heard;
  heard = 0;
  CommandRecordPlayer::Register("HEARD", [](CommandRecordPlayer&, const RecordItemData&) { ++heard; });
  Say(OUT);
  // Comes after OUT and before the next IN, so it has to be held back: still 0 after twenty
  // frames, then exactly 1 once VILLIGE_1 is joined.
  Say(R"({"type":"HEARD"})");
  Driver::Frames(20);
  EXPECT_EQ(heard, 0);
  Say(In("VILLIGE", "VILLIGE_1"));
  EXPECT_TRUE(Driver::Until([] { return heard == 1 && IsIn("VILLIGE_1"); }));
}

TEST_F(Places, AreFullOrUsedUpWhenTheServerSaysSo) {
  Say(R"({"type":"OVERCROWDING"})");
  Driver::Frames(10);
  EXPECT_TRUE(Driver::Shown("DisappearAlertUI"));
  // Tries the first spot that has an event and returns after it, so the FAIL below is reached when
  // no spot has one.
  for (auto& [id, spot] : SpotControl::SpotObjectDic) {
    if (spot->data->ev.empty()) continue;
    // Both are copies, because the spots' data is reset before they are used to look the spot up
    // again.
    const std::string name = id, event = spot->data->ev.Nth(0).first;
    Say(R"({"type":"LIMIT","sub":")" + name + R"(","source":")" + event + R"(","data":{"value":3}})");
    SpotControl::ResetAllSpotData(DataControl::placeData->spotMap);  // when I come back
    // The limit is kept under the event and then under the user's id. Finding 3 after the reset
    // shows that it was written to the place's data and not just to the spot on display.
    EXPECT_EQ(SpotControl::SpotObjectDic.At(name)->data->ev.At(event).limit.At(UserControl::userID()), 3);
    return;
  }
  FAIL() << "nothing to do on the island";
}

TEST_F(Places, HoldAStunnedPlayer) {
  auto me = MinoControl::MyMino();
  auto& states = me->characterData->stateMap;
  auto row = Make<StateAssetData>();
  row->abilityList = {{.type = "SET_EFFECT", .sub = "MOVE:ADD:3"}};
  // Puts a state of the test's own into the table, so the commands below can name it. Its one
  // ability adds 3 to the movement.
  StateAssetData::rows.rows["HASTE"] = row;
  const float before = me->characterData->GetMove();
  // A piece from the middle of the JSON: it closes the string of "sub", opens that of "sender" and
  // leaves it open. The text that follows at each use must therefore begin with a quote.
  const std::string sender = R"(","sender":")" + UserControl::userID();
  Say(R"({"type":"STATE","sub":"HASTE)" + sender + R"(","data":{}})");
  // Read without running a frame: the state counts as soon as its record has been played.
  EXPECT_EQ(me->characterData->GetMove(), before + 3);
  Say(R"({"type":"STATE_DEL","sub":"HASTE)" + sender + R"("})");
  EXPECT_EQ(me->characterData->GetMove(), before);

  Say(R"({"type":"STATE","sub":"STUN)" + sender + R"(","data":{}})");
  EXPECT_TRUE(states.Has("STUN"));
  const std::string place = PlaceControl::PlaceID();
  // The stunned player asks to travel himself. A notice must answer him, and sixty frames later he
  // must still be where he was.
  PlaceControl::Move("ISLAND");
  Driver::Frames(10);
  EXPECT_TRUE(Driver::Shown("DisappearAlertUI"));
  Driver::Frames(60);
  EXPECT_TRUE(IsIn(place));
  Say(R"({"type":"STATE_DEL","sub":"STUN)" + sender + R"("})");
}

TEST_F(Places, RecommendTheChannelWithRoom) {
  auto map = Make<MapAssetData>();
  map->key = "M";
  map->type = PLACE_TYPE::OPEN;
  map->maxUser = 10;
  struct {
    List<int> counts;
    int wanted;
  } cases[] = {{{4, 6, 3}, 0}, {{5, 7, 9}, 0}, {{9, 7, 7}, 1}, {{10, 10, 10}, -1}, {{10, 4, 0}, 1}, {{}, -1}};
  for (auto& [counts, wanted] : cases) {
    MapChannelSetData set;
    for (int count : counts) {
      auto& list = set.mapChannelDataDic[PLACE_TYPE::OPEN];
      // The index is the length of the list before the push, so the channels are numbered 0, 1, 2
      // in the order of the counts.
      list.push_back(Make<MapChannelData>(map, static_cast<int>(list.size())));
      list.back()->count = count;
      list.back()->isLoaded = true;
    }
    auto best = MapChannelControl::GetAvailableOpenPlaceKey(set, *map);
    EXPECT_EQ(best ? best->index : -1, wanted);
    set.Dispose();
  }
}

// Whoever leaves in the middle of the countdown stays in the game.
TEST_F(Places, AreLeftToTheServerAfterACountdown) {
  Say(OUT + "," + In("FOREST_1", "FOREST_1_0"));
  ASSERT_TRUE(Driver::Until([] { return IsIn("FOREST_1_0"); }));
  const auto asked = [&] { return evening.Server().Count("Game.SetAssist"); };
  const auto open = [] {
    TapOn("MenuPopup/assist");
    Driver::Until([] { return Driver::Shown("AssistPopup"); });
    Driver::Frames(30);
  };
  TapOn("GameMenuUI/bt_menu");
  Driver::Frames(30);
  evening.Picture("menu");
  open();
  evening.Picture("assist");
  Driver::Tap("AssistPopup/bt_on");
  // After 180 frames the countdown shows 2 and is left. Another 300 frames make 480 since the tap,
  // far more than the 290 after which the second round expects the request, and still nothing may
  // be asked.
  Driver::Frames(180);
  EXPECT_EQ(Driver::Text("AssistPopup/tf_count"), "2");
  Driver::Back();
  Driver::Frames(300);
  EXPECT_EQ(asked(), 0);

  // Has to be prepared before the tap, since the answer is used up by the next request of that
  // name.
  evening.Server().Next("Game.SetAssist").Refuse("NOT_READY");  // else the game would end
  open();
  Driver::Tap("AssistPopup/bt_on");
  Driver::Frames(290);
  EXPECT_EQ(asked(), 0);
  EXPECT_TRUE(Driver::Until([&] { return asked() == 1; }));
  MUIManager::CloseAllPopup();

  // A start one hour back, in milliseconds, and no experience gained, which the popup has to show
  // as +0.
  AssistData before{.start = TimeControl::ServerUTCTime() - 3'600'000, .gold = 100};
  AssistControl::Result(before);
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("AssistResultPopup"); }));
  Driver::Frames(30);
  evening.Picture("assist_result");
  EXPECT_EQ(Driver::Text("AssistResultPopup/tf_exp"), "EXP +0");
  MUIManager::CloseAllPopup();
}

// The world, full screens over it, and the way back.
TEST_F(Places, StackScreensOverTheWorld) {
  using Modes = SubSceneControl;
  // Gives the mode a builder that makes a bare screen, enough for the stack to show, cover and
  // destroy.
  Modes::Register(SCENE_MODE::SHOP, [] {
    auto pattern = Object::NewPattern("Shop");
    pattern->Add<Rect>();
    pattern->Add<MUIItem>();
    return Modes::Screens{MUIManager::AddUI(pattern, false)};
  });
  const SCENE_MODE base = Modes::BaseMode();
  Modes::ShowScene(SCENE_MODE::NULL_);
  EXPECT_EQ(Modes::state.Current(), base) << "nobody has built it: the world stays as it is";
  EXPECT_EQ(Modes::targetState.Current(), SCENE_MODE::NULL_) << "without the display";
  Modes::ShowScene(SCENE_MODE::MAP);
  Driver::Frames(30);
  Driver::Tap("worldMap1GO/VILLIGE");
  ASSERT_TRUE(UntilShown("MapChannelCell"));
  const Lease<MUIItem> map = Modes::CurrentSceneData->uiItemList[0];
  const size_t channels = Object::All<MapChannelCell>().size();
  Modes::ShowScene(SCENE_MODE::SHOP);
  Driver::Frames(30);
  // A lease doesn't keep the screen alive: it turns false when the screen is destroyed, which is
  // how the closing is seen below. The covered map is merely inactive and keeps its lease.
  const Lease<MUIItem> shop = Modes::CurrentSceneData->uiItemList[0];
  EXPECT_EQ(Modes::state.Current(), SCENE_MODE::SHOP);
  EXPECT_FALSE(map->object->Active());

  Modes::Back();
  Driver::Frames(30);
  EXPECT_EQ(Modes::state.Current(), SCENE_MODE::MAP);
  EXPECT_TRUE(map->object->Active());
  EXPECT_FALSE(shop);
  for (auto& cell : Object::All<MapChannelCell>()) EXPECT_TRUE(cell->GetMapChannelData()) << "it can still be chosen";
  EXPECT_EQ(Object::All<MapChannelCell>().size(), channels);

  Modes::ShowScene(SCENE_MODE::SHOP);
  // The stack was base, MAP, SHOP. Taking out MAP leaves SHOP on display, so the next Back leads
  // to the base, by way of ANIMATION. A screen asked for during that passage is ignored.
  Modes::PopSceneData(SCENE_MODE::MAP);  // the covered one alone
  EXPECT_EQ(Modes::state.Current(), SCENE_MODE::SHOP);
  Modes::Back();
  EXPECT_EQ(Modes::state.Current(), SCENE_MODE::ANIMATION);
  Modes::ShowScene(SCENE_MODE::SHOP);  // dropped meanwhile
  Driver::Frames(2);
  EXPECT_EQ(Modes::state.Current(), base);
  EXPECT_EQ(Modes::CurrentMode(), base);
  EXPECT_ANY_THROW(Modes::ShowSceneInvoke("NOWHERE"));

  Modes::ShowScene(SCENE_MODE::SHOP);
  Driver::Frames(2);
  // SHOP is still open here. Leaving clears the stack, so that Back in the new base mode has no
  // screen to return to.
  Modes::Leave();
  Modes::Register(SCENE_MODE::GUILD, [] { return Modes::Screens(); });  // its place opens with a screen
  Modes::SetBaseModeAndShow(SCENE_MODE::GUILD);
  Modes::Back();
  Driver::Frames(2);
  EXPECT_EQ(Modes::state.Current(), SCENE_MODE::GUILD) << "what was open elsewhere is gone";
}

}
