/*
 * Goes through the doors that lead to dungeons, map regions, a raid and other islands. Story
 * progress, remaining time and goods are set on the server first, so a door is open, finished or
 * short of time as the test needs it. After a door the tests wait for the client's map key or
 * place id, which tells where the journey really ended, and let the loading picture go before they
 * use the screen again. OpenRegions is the shared way to the regions.
 */
#include "tests/play/quest_evening.h"

#include "engine/app/resources.h"
#include "game/character/control/target_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/dungeon/story_popup.h"
#include "game/progress/mission/mission_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/alarm_control.h"

namespace {

using namespace M;

struct Dungeons : QuestEvening {
  // Goes from the place through the world map to MapUI. The picture of the last journey has to be
  // gone before the scene changes. An ASSERT that fails here ends this function, not the test.
  static void OpenRegions() {
    ASSERT_TRUE(UntilGone("LoadingSceneUI"));
    Driver::Frames(60);
    SubSceneControl::ShowScene(SCENE_MODE::MAP);
    ASSERT_TRUE(UntilShown("WorldMapUI"));
    Driver::Frames(40);
    OpenByName("MapUI.Create");
    ASSERT_TRUE(UntilShown("MapUI"));
    Driver::Frames(40);
  }
};

TEST_F(Dungeons, OpenFromOneScreen) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  auto& world = evening.Server().TheWorld();
  server::Player& me = evening.Me();
  // With one part of the island's story told, its cell leads to the second, STORY_ISLAND_2; four
  // parts told end the forest's.
  for (auto& [region, told] : {std::pair("ISLAND", 1), std::pair("FOREST", 4)})
    server::Changes(world, me).Entry("LoadData", "story", region, told);
  const auto open = [&] {
    ASSERT_TRUE(UntilGone("LoadingSceneUI"));
    Driver::Frames(60);
    OpenByName("DungeonUI.SetUI(LEVEL)");
    ASSERT_TRUE(UntilShown("DungeonCell"));
    Driver::Frames(40);
  };
  // Asks the screen that is open now, since open() brings up the dungeons three times. The test
  // counts on their order: 0 is the island's story, 1 the forest's, 2 the timed cave and 3 the
  // grove.
  const auto cells = [] { return DungeonUI::ContentUI()->object->Below<DungeonCell>(); };
  open();
  evening.Picture("dungeons");
  EXPECT_FALSE(cells()[1]->isle->Children().empty()) << "where the forest's story has ended";
  // An ended story leads nowhere, so the screen has to be there still after the click.
  cells()[1]->OnClickCell();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("DungeonUI"));
  cells()[0]->OnClickCell();
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "STORY_ISLAND_2"; }));
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  ASSERT_TRUE(UntilShown("QuestAlarmItemUI")) << "what this map asks for";
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(200);
  evening.Picture("story");
  Driver::Tap("QuestAlarmItemUI");
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(40);
  evening.Picture("guide");
  Driver::Tap("MGuide/guideTrans");
  Happen("F_KILL", "WOLF", 2);
  ASSERT_TRUE(Wait([] { return AlarmControl::Count("QUEST_MAP") > 0; }));

  Resources::Overlay("tests/game/progress/resources");  // from here on the place has a scene
  Happen("F_KILL", "SLIME", 3);
  ASSERT_TRUE(Wait([] { return AlarmControl::Count("QUEST_MAIN") > 0; }));
  Driver::Tap("MainQuestAlarmItemUI");
  ASSERT_TRUE(UntilShown("MainQuestUI/bt_reward"));
  Driver::Frames(40);
  Driver::Tap("MainQuestUI/bt_reward");
  TakeReward("paid_there");
  EXPECT_TRUE(UntilGone("MainQuestUI")) << "it makes room for the scene";

  PlaceControl::GoToHome();
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == PlaceControl::HOME; }));
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  evening.Give({{"STONE_TIME_N_CAVE", 1}});
  open();
  cells()[2]->OnClickCell();
  ASSERT_TRUE(UntilShown("ConfirmUsePopup")) << "it takes time that nobody has";
  Driver::Frames(30);
  evening.Picture("time");
  Driver::Tap("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(UntilGone("ConfirmUsePopup"));
  EXPECT_TRUE(Wait([] { return DungeonControl::GetRemainTime("CAVE") == 600'000; }));
  // Cuts the ten minutes that the stone brought (600'000 ms) to one, so the cave's time runs out
  // within the 120 seconds that the wait for home allows.
  server::Changes(world, me).Entry("LoadData", "time", "CAVE", 60'000);
  Driver::Frames(30);
  cells()[2]->Activated();
  cells()[2]->OnClickArrwoRight();
  Driver::Frames(5);
  EXPECT_EQ(cells()[2]->tf_mapName->text, MLocaleManager::Get("TIME_CAVE_2"));
  // Has to enter the level that the arrow chose, not the first one.
  cells()[2]->OnClickCell();
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "TIME_CAVE_2"; }));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  evening.Picture("cave");
  EXPECT_TRUE(Wait([] { return bool(TargetControl::SelectedCharacter); })) << "the sword leads on while minutes count";
  EXPECT_LT(DungeonControl::GetRemainTime("CAVE"), 60'000) << "as the display says";
  ASSERT_TRUE(Driver::Until([] { return PlaceControl::CurrentMapAssetData->key == PlaceControl::HOME; }, 120));
  EXPECT_EQ(DungeonControl::GetRemainTime("CAVE"), 0);

  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  open();
  cells()[3]->OnClickCell();
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "SINGLE_GROVE"; }));
  OpenRegions();
  evening.Picture("regions");
  MainStoryPopup::Create();
  ASSERT_TRUE(UntilShown("MainStoryPopup"));
  Driver::Frames(60);
  evening.Picture("chapters");
  Driver::Back();
  ASSERT_TRUE(UntilGone("MainStoryPopup"));
  Driver::Back();
  EXPECT_TRUE(UntilGone("MapUI"));
}

TEST_F(Dungeons, LeadToARaidAndAVisit) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  auto& world = evening.Server().TheWorld();
  server::Changes(world, evening.Me()).Field("QuestSetData", "step", 1250);
  OpenRegions();
  Driver::Tap("MapUI/\"" + MLocaleManager::Get("MAP_EVENT") + "\"");
  ASSERT_TRUE(UntilShown("MapEventPopup"));
  Driver::Frames(40);
  Driver::Tap("raids/MapEventItemUI");
  Driver::Frames(20);
  evening.Picture("raid");
  Driver::Tap("MapEventPopup/bt_move");
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "INSTANT_RAID"; }));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  Slay("s1.1");
  EXPECT_TRUE(Wait([] { return MissionControl::GetMissionValue("ME_RAID") == 1; }));
  EXPECT_EQ(AlarmControl::Count("mission/weekly"), 0) << "paid at once";
  TakeReward("raid_pays");
  // The popup of the new level comes before the end of the raid and has to be closed first.
  ASSERT_TRUE(UntilShown("CharacterLvupPopup"));
  Driver::Frames(60);
  Driver::Back();
  ASSERT_TRUE(UntilGone("CharacterLvupPopup"));
  ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
  Driver::Frames(60);
  evening.Picture("raid_won");
  Driver::Tap("ExplorationEndUI/bt_ok");
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == PlaceControl::HOME; }));

  // An account written straight into the cloud gives the random visit somebody to find. The wait
  // lets the write arrive before the visit is asked for.
  world.cloud.Put("data", "account/mia", {{"auth", "GUEST"}});
  ASSERT_TRUE(Wait([&] { return world.cloud.Idle(); }));
  OpenRegions();
  Driver::Tap("MapUI/\"" + MLocaleManager::Get("RANDOM_VISIT") + "\"");
  EXPECT_TRUE(Wait([] { return PlaceControl::PlaceID() == "mia"; }));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  evening.Picture("visit");

  // An island's place id is its owner's user id, which tells my island from Mia's.
  const auto isOnMyIsland = [] { return PlaceControl::PlaceID() == UserControl::userID(); };
  PlaceControl::MoveWithChannel("ISLAND", 0);
  EXPECT_TRUE(Wait(isOnMyIsland)) << "the world map leads from her island to mine";
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  // Away from the island first, or the wait after the second way would be satisfied by where the
  // hero already stands.
  PlaceControl::GoToHome();
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == PlaceControl::HOME; }));
  OpenRegions();
  Driver::Tap("MapUI/\"" + MLocaleManager::Get("MY_ISLAND") + "\"");
  EXPECT_TRUE(Wait(isOnMyIsland));
}

}
