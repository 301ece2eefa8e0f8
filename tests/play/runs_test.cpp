/*
 * Plays whole runs through the client against the server of an Evening: entering a map, fighting,
 * opening the chest, falling or turning back, and coming home to VILLIGE. The tests act through
 * taps or control calls, then wait for the screen and compare client data in MyLoadData with the
 * server's own player. Blows and luck are scripted on the server beforehand, so a fight or a wheel
 * ends as the test needs. Fixed frame counts between steps let animations settle before a tap, a
 * picture or a check that something is absent.
 */
#include <gtest/gtest.h>

#include "engine/picture/models/figure.h"
#include "engine/picture/models/model.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/summon/gacha.h"
#include "game/progress/quest/quest_alarm_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/exploration/exploration_scene.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"
#include "server/changes.h"
#include "server/fights/monsters.h"
#include "server/run.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// Waits until the client has arrived in the map and some scene is up. The place info is tested
// before the map asset is read, because && stops at the first false and the poll also runs while a
// move is under way. The result is returned, so callers have to assert it themselves.
bool IsIn(const std::string& map) {
  return Driver::Until([&] {
    return PlaceControl::State == PLACE_STATE::IN && PlaceControl::CurrentPlaceInfoData &&
           PlaceControl::CurrentMapAssetData->key == map && SubSceneControl::state.Current() != SCENE_MODE::NONE;
  });
}
// The ten frames let the walk begin; without them IsMoving could still be false and the wait would
// end at the old spot. A failed ASSERT here leaves only this helper, and the calling test goes on.
void GoTo(const char* spot) {
  MinoControl::Move(spot);
  Driver::Frames(10);
  ASSERT_TRUE(Driver::Until([] { return !MinoControl::MyMino()->IsMoving(); }));
}
// Names the spot and event directly instead of relying on which spot is nearest, then taps the
// choice button once it has had 30 frames to settle.
void Choose(const char* spot, const char* event) {  // the first of what can be done there
  TargetControl::SetCurrentSpotAndEvent(spot, event);
  ASSERT_TRUE(UntilShown("EventChoiceButtonUI"));
  Driver::Frames(30);
  Driver::Tap("EventChoiceButtonUI");
}
// The popup is optional: if it does not come within the limit of 3, this returns without a
// failure. Otherwise it is closed with Back, so that it does not cover what the test taps next.
void Celebrate() {  // what has fallen may bring a level
  if (!Driver::Until([] { return Driver::Shown("CharacterLvupPopup"); }, 3)) return;
  Driver::Frames(60);
  Driver::Back();
  Driver::Frames(30);
}
// Sends the request straight to the server, past the buttons and their confirmations. That lets a
// test ask for something the screen would not offer at that moment, such as a chest whose guard
// still lives or a wheel that has already turned.
void Use(const char* spot, const char* event, int choice) {
  Make<JSOCRequest>("Event", "Process", true)->AddParam(spot)->AddParam(event)->AddParam(choice)->AddParam("")->Send();
}

// Two runs in a row, through the cave on the island: what was won and what was lost, then a way back before the end.
TEST(Runs, StartShowWhereTheyAreAndEndAsTheServerSays) {
  Evening evening("runs");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  Driver::Frames(120);
  EXPECT_FALSE(Driver::Shown("ExplorationStartTitleUI")) << "an island is no run";
  // The server's player and the client's save are both held by reference, so later checks read
  // their present state and not a copy from before the runs.
  const server::Player& me = *evening.Server().PlayerOf(UserControl::userID());
  const auto& save = *DataControl::MyLoadData;
  const auto& run = save.explorationData;
  // Gold is noted once, before both runs. The guard's share comes from the server's sheet, so the
  // sum expected below follows a change of that sheet.
  const int64_t gold = save.propertyData->gold;
  const int guards = evening.Server().TheWorld().sheets.Find<MonsterAssetData>("SLIME_RED")->gold;

  // The won run comes first because the lost one is checked against what it left: the story stays
  // at 1 and the gold stays the same. The first run is entered through the cave, the second by a
  // direct move.
  for (const bool isWon : {true, false}) {
    SCOPED_TRACE(isWon ? "won" : "lost");
    if (isWon) {
      GoTo("g1");
      Choose("g1", "CAVE");
    } else
      PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
    ASSERT_TRUE(UntilShown("ExplorationStartTitleUI"));
    EXPECT_EQ(Driver::Text("ExplorationStartTitleUI/tf_title"), MLocaleManager::Get("STORY_ISLAND_1"));
    Driver::Frames(40);
    evening.Picture(isWon ? "title" : "title_again");
    ASSERT_TRUE(UntilShown("ExplorationUI"));
    EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("ExplorationStartTitleUI"); }, 1));
    EXPECT_EQ(Driver::Text("ExplorationUI/tf_title"), MLocaleManager::Get("STORY_ISLAND_1"));
    EXPECT_EQ(run->state, ExplorationData::PLAY);
    evening.Picture(isWon ? "run" : "run_again");
    if (!isWon) {
      // The summoning scene hides the run's own UI, and going back to the base scene has to bring
      // it up again while the run continues.
      Gacha::Create(GachaStone::AVATAR, {"AVA_1"});
      ASSERT_TRUE(UntilShown("GachaUI"));
      EXPECT_FALSE(Driver::Shown("ExplorationUI")) << "a wish has the whole screen";
      SubSceneControl::ShowBaseScene(true);
      ASSERT_TRUE(UntilShown("ExplorationUI"));
    }

    if (isWon) {
      Use("c1", "CHEST", 0);  // its guard is alive
      // Hits lines up the coming blows of whoever has this id. One of -999 is enough for the
      // guard, so the fight does not depend on the hero's strength.
      evening.Server().Hits(me.id, {"-999"});
      TapOn("gameActionUI/bt_weapon");
      ASSERT_TRUE(Driver::Until([&] { return me.place->monsters[0]->IsDead(); }))
          << "the sword leads to whoever is left";
      // Neither the early request for the chest nor the guard's death may end the run; it goes on
      // until the chest is decided.
      EXPECT_EQ(run->state, ExplorationData::PLAY);
      // The popup must still be absent after these 60 frames and appear only later, so the picture
      // shows the blow itself.
      Driver::Frames(60);
      evening.Picture("last_blow");
      EXPECT_FALSE(Driver::Shown("CharacterLvupPopup")) << "the blow that brought a level is seen";
      ASSERT_TRUE(UntilShown("CharacterLvupPopup"));
      EXPECT_FALSE(Driver::Shown("MGuide")) << "one after the other";
      Celebrate();
      ASSERT_TRUE(UntilShown("MGuide")) << "what the guard has kept is shown";
      Driver::Frames(30);
      Driver::Tap("30,700");  // the next stroke was under way
      Driver::Frames(30);
      evening.Picture("chest");
      Driver::Tap("MGuide/guideTrans");
      // Leaving asks for confirmation, and cancelling it must return to the same choices, where
      // the chest can still be opened.
      TapOn("\"Leave it\"");
      ASSERT_TRUE(UntilShown("MConfirm")) << "nobody gives up by habit";
      TapOn("MConfirm/tf_cancel");
      ASSERT_TRUE(UntilGone("MConfirm"));
      Driver::Frames(30);
      evening.Picture("choices");
      EXPECT_GT(Driver::Where("\"Open it\"").min.y, Driver::Where("\"Leave it\"").min.y);
      Driver::Tap("\"Open it\"");
      // The result is not checked here because the same wait is asserted after the branches. It is
      // needed before the pose is read, to give the lid time to turn past 45.
      Driver::Until([] { return Driver::Shown("ExplorationEndUI"); });
      const auto lid = SpotControl::GetSpotObjectInCurrentPlace("c1")->object->Below<Figure>()[0]->State().pose;
      EXPECT_GT(lid.at(JointNumber("lid")).turn.x, 45) << "one sees what is in it";
    } else {
      // The walk is judged by the server's position at the server's clock: once x has passed 8 on
      // the way to 12, the request goes out. Choice 1 then ends the run as lost.
      MinoControl::Move({12, 0, 0}, false, false);
      ASSERT_TRUE(Driver::Until([&] { return me.At(evening.Server().TheWorld().clock.Now()).x > 8; }));
      Use("c1", "CHEST", 1);
    }
    ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
    Driver::Frames(60);
    evening.Picture(isWon ? "won" : "lost");
    EXPECT_EQ(SubSceneControl::state.Current(), SCENE_MODE::EXPLORATION_END) << "nothing else opens meanwhile";
    EXPECT_EQ(Driver::Text("ExplorationEndUI/tf_map"), "STORY 1");
    EXPECT_EQ(Driver::Shown("ExplorationEndUI/completeGO"), isWon);
    EXPECT_EQ(Driver::Shown("ExplorationEndUI/failGO"), !isWon);
    EXPECT_EQ(Driver::Shown("ExplorationEndUI/rewardUI"), isWon);
    EXPECT_GT(ExplorationControl::ExplorationDuration, 0);
    EXPECT_LT(ExplorationControl::ExplorationDuration, 60'000) << "since the start of this run, not of an earlier one";
    EXPECT_EQ(save.story.At("ISLAND"), 1);
    // The same sum holds in both rounds. The won run brings 50 and the guard's gold, and the lost
    // one adds nothing to it.
    EXPECT_EQ(save.propertyData->gold, gold + 50 + guards) << "only the first time";

    // Both ways out of the end screen are tried, the button after the won run and Back after the
    // lost one.
    if (isWon)
      Driver::Tap("ExplorationEndUI/bt_ok");
    else
      Driver::Back();
    ASSERT_TRUE(IsIn("VILLIGE"));
    Driver::Frames(60);
    EXPECT_FALSE(Driver::Shown("ExplorationEndUI"));
    EXPECT_FALSE(Driver::Shown("ExplorationUI"));
    EXPECT_EQ(run, save.explorationData);
    EXPECT_TRUE(run->map.empty()) << "nothing is left of it";
  }

  PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  // Auto is switched on first, so that its effect being gone in the village later proves
  // something.
  TapOn("gameActionUI/bt_auto");
  ASSERT_TRUE(UntilShown("gameActionUI/autoEffect"));
  TapOn("ExplorationUI/bt_back");
  ASSERT_TRUE(UntilShown("MConfirm"));
  Driver::Frames(30);
  evening.Picture("back");
  Driver::Tap("MConfirm/tf_ok");
  ASSERT_TRUE(IsIn("VILLIGE"));
  EXPECT_EQ(ExplorationControl::state.Current(), ExplorationControl::COMEBACK);
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  EXPECT_FALSE(Driver::Shown("gameActionUI/autoEffect")) << "the way out has ended it";

  PlaceControl::Move("FOREST_1");
  ASSERT_TRUE(IsIn("FOREST_1"));
  Driver::Frames(200);
  evening.Picture("forest");
}

// Nothing comes between whoever stands at the chest and what is in it, however long he thinks about it.
TEST(Runs, OpenTheirChestAtATap) {
  Evening evening("chest");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  Driver::Frames(90);
  // Experience is given before the runs and its popup closed at once, so that no new level
  // interrupts the chest below.
  evening.Give({{"ADD_EXP", 600}});  // the next level is far
  Celebrate();
  const server::Player& me = evening.Me();
  // The second pass repeats the run with the story already won, and the chest must open in the
  // same way.
  for (const bool isAgain : {false, true}) {
    SCOPED_TRACE(isAgain);
    PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
    ASSERT_TRUE(UntilShown("ExplorationUI"));
    evening.Server().Hits(me.id, {"-999"});
    TapOn("gameActionUI/bt_weapon");
    ASSERT_TRUE(Driver::Until([&] { return me.place->monsters[0]->IsDead(); }));
    Driver::Frames(60);
    // With the guard dead this key leads to the chest. The hero may be standing there already, so
    // for a limit of 6 no guide may step in between.
    Driver::Tap("gameActionUI/bt_weapon");
    EXPECT_FALSE(Driver::Until([] { return Driver::Shown("MGuide"); }, 6)) << "he is there, or on the way";
    evening.Picture(isAgain ? "open_again" : "open");
    const char* keys[] = {"GameEventButtonUI", "gameActionUI/bt_weapon"};  // one with each thumb
    for (int thumb : {0, 1}) {
      const Area key = Driver::Where(keys[thumb]);
      // Presses the middle of the key: one that starts at 100 and is 80 wide is pressed at 140.
      // Both thumbs go down before either is released, and the choices must still open.
      Driver::Press(thumb, key.min + key.size / 2.f);
    }
    Driver::Frames(6);
    for (int thumb : {0, 1}) Driver::Release(thumb);
    ASSERT_TRUE(UntilShown("\"Open it\""));
    Driver::Frames(30);
    evening.Picture(isAgain ? "choices_again" : "choices");
    Driver::Tap("\"Open it\"");
    ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
    Driver::Frames(60);
    Driver::Tap("ExplorationEndUI/bt_ok");
    ASSERT_TRUE(IsIn("VILLIGE"));
    Driver::Frames(60);
  }
}

// Three wicklings close the glade. Once they have fallen, it shows on the map.
TEST(Runs, OpenWhatIsLocked) {
  Evening evening("locked");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  Driver::Frames(90);
  const std::string id = UserControl::userID();
  const server::Player& me = *evening.Server().PlayerOf(id);
  // This first move has to be refused: 60 frames later the server still has the player on ISLAND.
  // The same move succeeds at the end of the test, when the glade has been won.
  PlaceControl::Move("FOREST_2");
  Driver::Frames(60);
  EXPECT_EQ(me.place->map->key, "ISLAND");
  PlaceControl::Move("LOCK_GLADE");
  ASSERT_TRUE(IsIn("LOCK_GLADE"));
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  evening.Picture("run");
  // One deadly blow for each of the three foes, used up as auto play strikes them.
  evening.Server().Hits(id, {"-999", "-999", "-999"});
  MinoControl::SetAuto(true, 0, {});
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("ExplorationEndUI"); }, 60));
  Driver::Frames(120);
  evening.Picture("won");
  EXPECT_FALSE(Driver::Shown("CharacterLvupPopup")) << "one after the other";
  TapOn("ExplorationEndUI/bt_ok");
  ASSERT_TRUE(IsIn("VILLIGE"));
  // Whether the alert is shown is asked before its text is read. The text is compared through the
  // locale manager, so the check does not depend on the language.
  EXPECT_TRUE(Driver::Until([] {
    return Driver::Shown("DisappearAlertUI") &&
           Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get("UNLOCK_MAP_NOTI");
  }));
  Driver::Frames(20);
  evening.Picture("told");
  ASSERT_TRUE(UntilShown("CharacterLvupPopup"));
  Celebrate();
  EXPECT_FALSE(Driver::Shown("CharacterLvupPopup"));
  PlaceControl::Move("FOREST_2");
  ASSERT_TRUE(IsIn("FOREST_2"));
  Driver::Frames(60);
  evening.Picture("open");
}

TEST(Runs, EndOverWhateverIsOpenAndPayOnce) {
  Evening evening("ends");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  // The run ends once under the map and once under the inventory. Only the first pass is the first
  // win, which is why the reward is expected with MAP alone.
  for (const SCENE_MODE open : {SCENE_MODE::MAP, SCENE_MODE::INVENTORY}) {
    PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
    ASSERT_TRUE(UntilShown("ExplorationUI"));
    SubSceneControl::ShowScene(open);
    Driver::Frames(30);
    {
      server::World& world = evening.Server().TheWorld();
      server::Changes changes(world, evening.Me());
      server::EndRun(world, changes, true);
    }
    ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
    Driver::Frames(30);
    EXPECT_EQ(Driver::Shown("ExplorationEndUI/rewardUI"), open == SCENE_MODE::MAP) << "nothing is given again";
    // The next exit is refused once, so the button cannot bring the player home in the first pass
    // and the menu has to. The second pass leaves by the button alone.
    if (open == SCENE_MODE::MAP) evening.Server().Next("Place.Exit").Refuse("OVERCROWDING");
    Driver::Tap("ExplorationEndUI/bt_ok");
    if (open == SCENE_MODE::MAP) TapInMenu("village");  // nobody is left without a way
    ASSERT_TRUE(IsIn("VILLIGE"));
  }

  // Who goes home before the end is told has heard enough, and finds room there however full it is.
  PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  server::World& world = evening.Server().TheWorld();
  world.sheets.Find<MapAssetData>(server::World::home)->maxUser = 0;
  {
    server::Changes changes(world, evening.Me());
    server::EndRun(world, changes, true);
  }
  // Called without waiting for the end screen, so the way home competes with the news that the run
  // is over. After 90 frames only the menu may be left.
  PlaceControl::GoToHome();
  ASSERT_TRUE(IsIn("VILLIGE"));
  Driver::Frames(90);
  EXPECT_FALSE(Driver::Shown("ExplorationEndUI"));
  EXPECT_TRUE(Driver::Shown("GameMenuUI/bt_menu"));
}

TEST(Runs, EndWithTheHero) {
  Evening evening("fallen");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  PlaceControl::Move("LOCK_GLADE");
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  // Here the blows belong to the monsters, so the first that strikes fells the hero. Auto keeps
  // him in the fight until then.
  for (auto& monster : evening.Me().place->monsters) evening.Server().Hits(monster->id, {"-999"});
  MinoControl::SetAuto(true, 0, {});
  ASSERT_TRUE(Driver::Until([] { return Driver::Shown("ExplorationEndUI/bt_ok"); }, 60));
  Driver::Frames(30);
  evening.Picture("lost");
  EXPECT_TRUE(Driver::Shown("ExplorationEndUI/failGO"));
  EXPECT_FALSE(Driver::Shown("FallDownUI")) << "one of them tells";
  Driver::Tap("ExplorationEndUI/bt_ok");
  ASSERT_TRUE(IsIn("VILLIGE"));
  // Coming home has to bring him back to life on the server, not only on the screen.
  EXPECT_FALSE(evening.Me().IsDead());
}

// Anybody may explore the forest alone, as long as they like. An old wheel there turns once.
TEST(Runs, LeadToARuin) {
  Evening evening("ruin");
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  Driver::Frames(90);
  server::Player& me = evening.Me();
  PlaceControl::Move("FOREST");
  ASSERT_TRUE(IsIn("FOREST"));
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  Driver::Frames(60);
  // Server and client are put at the same point: the server's pair {3, 1} is the client's {3, 0,
  // 1} with a height of 0 between. If only one were moved, they would disagree about where he
  // stands.
  me.Stand({3, 1});
  MinoControl::MyMino()->Warp({3, 0, 1});
  Driver::Frames(30);
  evening.Picture("ruin");
  const int64_t gold = DataControl::MyLoadData->propertyData->gold;
  // The draw is fixed before the wheel opens, so that the spin surely brings the 40 gold expected
  // below.
  evening.Server().TheWorld().luck.NextDraws({0.6});  // twice
  TargetControl::SetCurrentSpotAndEvent("e1", "EXPLORATION_RUIN");
  ASSERT_TRUE(UntilShown("ExplorationRuinUI/bt_spin"));
  Driver::Frames(30);
  evening.Picture("wheel");
  Driver::Tap("ExplorationRuinUI/bt_spin");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(60);
  evening.Picture("find");
  EXPECT_EQ(DataControl::MyLoadData->propertyData->gold, gold + 40);
  Driver::Tap("RewardUI/bt_ok");
  ASSERT_TRUE(Driver::Until([] { return !Driver::Shown("ExplorationRuinUI"); }));
  // The second spin is asked of the server directly, since the screen is closed. The gold must
  // stay at 40 more, not 80.
  Use("e1", "EXPLORATION_RUIN", 0);
  Driver::Frames(60);
  EXPECT_EQ(DataControl::MyLoadData->propertyData->gold, gold + 40) << "once";
  // The card is spawned by the test itself, to click it without first bringing the quest display
  // into that state.
  const auto card = MObjectPool::Spawn<QuestAlarmItemUI>("Prefab/GameScene/QuestAlarmItemUI",
                                                         MUIManager::Instance()->UICanvasTrans->object);
  card->SetData(QuestAlarmItemUI::MAP, "");  // nothing is left to do
  card->OnClick();
  EXPECT_EQ(ObjectControl::GetObject("SPOT_GUIDE").As<SpotObject>()->data->spot, "x1") << "the way out, past all foes";
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(30);
  Driver::Tap("MGuide/guideTrans");
  ASSERT_TRUE(UntilShown("WorldMapUI")) << "he goes there";
  Driver::Frames(30);
  Driver::Back();
  // Leaves without an end screen, and the client's run must be emptied all the same.
  PlaceControl::Exit();
  ASSERT_TRUE(IsIn("VILLIGE"));
  EXPECT_TRUE(DataControl::MyLoadData->explorationData->map.empty());
}

// Bram hung twelve lamps in the marsh.
TEST(Runs, BeginAtTheThirteenthLamp) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(IsIn("ISLAND"));
  PlaceControl::Move("MARSH_1");
  ASSERT_TRUE(IsIn("MARSH_1"));
  Driver::Frames(60);
  server::Player& me = evening.Me();
  // Raised on the server and before the fights, so that the hero outlasts a whole row of wisps.
  me.Character()["hp"] = me.Character()["mHP"] = 9999;
  GoTo("l13");
  Choose("l13", "LAMP_13");
  ASSERT_TRUE(IsIn("STORY_LAMP_1"));
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  evening.Picture("behind_it");
  // Each wisp gets its own scripted blow just before it is targeted, and the next is chosen only
  // when it is dead. A level gained on the way is closed at once, or its popup would lie over the
  // following fight.
  for (auto& wisp : me.place->monsters) {
    evening.Server().Hits(me.id, {"-9999"});
    MinoControl::SetTarget(wisp->id, {});
    ASSERT_TRUE(Driver::Until([&] { return wisp->IsDead(); }));
    Celebrate();
  }
  ASSERT_TRUE(UntilShown("MGuide")) << "what they kept";
  Driver::Frames(60);
  Driver::Tap("MGuide/guideTrans");
  TapOn("\"Open it\"");
  ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
  Driver::Frames(60);
  evening.Picture("won");
  EXPECT_TRUE(Driver::Shown("ExplorationEndUI/completeGO"));
  Driver::Tap("ExplorationEndUI/bt_ok");
  EXPECT_TRUE(IsIn("VILLIGE"));
}

}
