/*
 * Plays quests through the real screens: cards and buttons are tapped, foes fall on a test server,
 * and the tests read what the player would see. TurnTo moves the story to a step, MoveToQuest asks
 * for the way, and the selected target tells where the game leads. Server and client run side by
 * side, so nearly every change on one side is followed by a wait on the other. Blows are fixed
 * beforehand through Hits, which makes fights end when the test needs it. Frames run between steps
 * let screens settle before the next tap.
 */
#include "tests/play/quest_evening.h"

#include "game/character/control/target_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/dungeon/story_popup.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/mission/mission_ui.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/locale_manager.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/monsters.h"

namespace {

using namespace M;

TEST_F(QuestEvening, TheCardLeadsFromQuestToQuest) {
  ASSERT_TRUE(UntilShown("MainQuestAlarmItemUI"));
  EXPECT_EQ(Driver::Text("MainQuestAlarmItemUI/tf_value"), "(0/3)");
  // Two of three slimes: the card counts them, but the alarm must stay silent until the third has
  // fallen.
  Happen("F_KILL", "SLIME", 2);
  EXPECT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(2/3)"; }));
  EXPECT_EQ(AlarmControl::Count("QUEST_MAIN"), 0);
  Happen("F_KILL", "SLIME");
  EXPECT_TRUE(Wait([] { return AlarmControl::Count("QUEST_MAIN") > 0; }));
  Driver::Frames(60);
  evening.Picture("card");

  Driver::Tap("MainQuestAlarmItemUI");
  ASSERT_TRUE(UntilShown("MainQuestUI/bt_reward"));
  Driver::Frames(40);
  evening.Picture("quest");
  // Noted before the tap, while the button can still be seen. The second press goes to its middle,
  // min plus half the size, and so lands on the reward screen that has opened over it.
  const Area takes = Driver::Where("MainQuestUI/bt_reward");
  Driver::Tap("MainQuestUI/bt_reward");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(20);
  Driver::Press(0, takes.min + takes.size / 2.f);
  Driver::Frames(1);
  Driver::Release(0);  // a quick thumb
  EXPECT_TRUE(Driver::Shown("RewardUI/rays")) << "somebody comes along: a feast";
  TakeReward("reward");

  ASSERT_TRUE(UntilShown("MainQuestUI/bt_move")) << "the next one, with the way there";
  EXPECT_EQ(Driver::Text("MainQuestUI/tf_questTitle"), "Firewood");
  Driver::Tap("MainQuestUI/bt_move");
  EXPECT_TRUE(UntilGone("MainQuestUI"));
  // The quotes look for a label by its text instead of an object by its name.
  TapOn("\"Fell\"");
  EXPECT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(1/1)"; })) << "he fells the tree";
  EXPECT_EQ(Driver::Text("MainQuestAlarmItemUI/tf_title"), "3. Firewood");
  evening.Picture("way");

  TurnTo(300);
  Driver::Frames(60);
  Driver::Tap("MainQuestAlarmItemUI");
  ASSERT_TRUE(UntilShown("MainQuestUI/bt_move"));
  Driver::Frames(30);
  Driver::Tap("MainQuestUI/bt_move");
  ASSERT_TRUE(UntilShown("DungeonUI"));
  EXPECT_TRUE(UntilGone("MainQuestUI"));
  Driver::Frames(30);
  // Looked at again after thirty frames, because the closing quest page must not take the dungeon
  // page with it.
  EXPECT_TRUE(Driver::Shown("DungeonUI")) << "it stays";
  Driver::Back();
  EXPECT_TRUE(UntilGone("DungeonUI"));
  EXPECT_TRUE(IsIn(SCENE_MODE::ISLAND));
}

TEST_F(QuestEvening, TheFingerHoldsNobody) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  // The finger waits while a page covers what it points at; of what has gone meanwhile the camera comes back.
  const auto hasEnded = [] { return Driver::Until([] { return TimelineControl::IsEmpty(); }, 5); };
  // A camera move still running from the arrival would spoil the checks below, which take an empty
  // timeline for the end of the pointing.
  ASSERT_TRUE(hasEnded());
  NavControl::PointAt(SpotControl::GetSpotObjectInCurrentPlace("t1"));
  Driver::Frames(10);
  // Opens a page over the thing pointed at. The finger has to hide, and to come back when the page
  // is closed.
  SubSceneControl::ShowScene(SCENE_MODE::INVENTORY);
  Driver::Frames(90);
  EXPECT_FALSE(Driver::Shown("MGuide"));
  Driver::Back();
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(30);
  Driver::Tap("MGuide/guideTrans");
  ASSERT_TRUE(hasEnded());
  // Takes the thing away at two moments: t1 after ten frames, without waiting for the finger, and
  // s1.1 once the finger is on display. The camera must be released both times.
  for (auto& [thing, isSeen] : {std::pair("t1", false), {"s1.1", true}}) {
    NavControl::PointAt(SpotControl::GetSpotObjectInCurrentPlace(thing));
    Driver::Frames(10);
    if (isSeen) ASSERT_TRUE(UntilShown("MGuide"));
    SpotControl::RemoveSpotData(thing);
    EXPECT_TRUE(hasEnded()) << thing;
  }
  // A copy of the position, compared exactly at the end: the tap that dismisses the finger must
  // not set the player walking.
  const Vec3 here = MinoControl::MyMino()->object->Pos();
  NavControl::PointAt(SpotControl::GetSpotObjectInCurrentPlace("r1"));
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(30);
  Driver::Tap("30,700");  // elsewhere
  ASSERT_TRUE(hasEnded());
  EXPECT_FALSE(Driver::Shown("MGuide"));
  Driver::Frames(60);
  EXPECT_EQ(MinoControl::MyMino()->object->Pos(), here) << "whoever doesn't want to go there stays";
}

TEST_F(QuestEvening, TheWayToAGoodLeadsByWhereItIsFound) {
  TurnTo(2210);  // asks for wax, of which there is none here
  // One less than the 25 asked for, so the quest stays open and still needs a way.
  evening.Give({{"WAX", 24}});
  EXPECT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(24/25)"; })) << "what the bag holds";
  Driver::Frames(60);
  Driver::Tap("MainQuestAlarmItemUI");
  // Goes the same way twice, since coming back to the chapter must leave its button working.
  for (int again = 0; again < 2; ++again) {
    ASSERT_TRUE(UntilShown("MainQuestUI/bt_move"));
    Driver::Frames(30);
    Driver::Tap("MainQuestUI/bt_move");
    ASSERT_TRUE(UntilShown("WherePopup/bt_move"));
    Driver::Frames(30);
    Driver::Tap("WherePopup/bt_move");
    EXPECT_TRUE(UntilShown("WorldMapUI/infoGO")) << "the place is chosen already";
    Driver::Frames(60);
    Driver::Back();
    ASSERT_TRUE(UntilShown("MainQuestUI")) << "one comes back to the chapter";
  }
  Driver::Back();
  EXPECT_TRUE(IsIn(SCENE_MODE::ISLAND));
  QuestControl::MoveToItemSource("CORAL");
  ASSERT_TRUE(UntilShown("\"Singing shore\""));
  Driver::Frames(30);
  // The screen's y grows upwards here, so the row with the greater value stands higher in the
  // list.
  const auto height = [](const char* row) { return Driver::Where(row).min.y; };
  EXPECT_GT(height("\"Singing shore\""), height("\"Pincers at the pier\"")) << "lands come before a guild's runs";
}

TEST_F(QuestEvening, EachTaskHasAWay) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  // In the world means the base mode on display and nothing open that the back key would close.
  const auto isInWorld = [] {
    return SubSceneControl::state.Current() == SubSceneControl::BaseMode() && !MUIManager::TakesBack();
  };
  // Three steps back at most. If a page can't be left, the ASSERT at the next quest reports it
  // instead of the loop running forever.
  const auto goBack = [&] {
    for (int i = 0; i < 3 && !isInWorld(); ++i) {
      Driver::Back();
      Driver::Frames(60);
    }
  };
  // Goes through the whole table, so a new quest is covered without a change here. The text is
  // checked for main quests before those without a way are skipped.
  for (auto [key, row] : QuestAssetData::dataDic) {
    if (row->type == "MAIN") EXPECT_TRUE(MLocaleManager::GetOrNull(key + "_D")) << key << " doesn't say what to do";
    if (!QuestControl::IsMoveable(*row)) continue;
    Driver::Frames(120);  // the last word has gone
    ASSERT_TRUE(isInWorld()) << key;
    // Forgets the last target; otherwise a spot selected for the quest before would count as this
    // one's answer.
    TargetControl::SetCurrentSpotAndEvent("", "");
    QuestControl::MoveToQuest(*row);
    const auto answers = [&] {  // by a page, a word or by going there
      return !isInWorld() || Driver::Shown("DisappearAlertUI") || TargetControl::SelectedSpotObject();
    };
    EXPECT_TRUE(Driver::Until(answers, 3)) << key;
    Driver::Frames(30);
    goBack();
  }

  // Pairs a target map with the screen through which it is entered. Open lands lead to the world
  // map, while story, dungeon and guild maps have pages of their own.
  constexpr std::pair<const char*, const char*> maps[] = {{"FOREST_1", "WorldMapUI/infoGO"},
                                                          {"LOCK_GLADE", "WorldMapUI/infoGO"},
                                                          {"FOREST", "MapUI"},
                                                          {"TIME_CAVE_1", "DungeonUI"},
                                                          {"GUILD_BOSS_1", "GuildUI"}};
  for (auto& [map, screen] : maps) {
    QuestControl::CheckAndSetTargetMap(map);
    EXPECT_TRUE(UntilShown(screen)) << "where one enters " << map;
    goBack();
  }
}

// False also when nobody is selected or the selected one isn't a foe, so a negative check doesn't
// prove that somebody else is the target.
bool IsAimedAt(const std::string& monster) {
  const auto& aim = TargetControl::SelectedCharacter;
  return aim && TargetControl::IsFoe(*aim) && aim->characterData->key == monster;
}
bool Shines() { return Driver::Shown("gameActionUI/strikeGO"); }

TEST_F(QuestEvening, AimsWhereTheShipLands) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  TurnTo(230);
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_230"));
  TapOn("WorldMapUI/bt_move");
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "FOREST_1" && HasArrived(); }));
  // The aim must be found without a step being taken, hence the exact comparison sixty frames
  // later.
  const Vec3 landed = MinoControl::MyMino()->object->Pos();
  EXPECT_TRUE(Wait([] { return IsAimedAt("WOLF") && Shines(); }));
  Driver::Frames(60);
  EXPECT_EQ(MinoControl::MyMino()->object->Pos(), landed) << "where to is the player's choice";
  evening.Picture("landed");

  const Vec3 sleeper = SpotControl::GetSpotObjectInCurrentPlace("s8.1")->object->Pos();
  // Puts the player one unit beside the sleeper on both sides and clears the server's aim and the
  // client's selection, so the next tap has to choose afresh.
  const auto standBesideHim = [&] {
    evening.Me().aim = {};
    evening.Me().Stand({sleeper.x + 1, sleeper.z});
    MinoControl::MyMino()->Warp(sleeper + Vec3(1, 0, 0));
    TargetControl::SetCurrentSpotAndEvent("", "");
  };
  // The sleeper is one unit away in both steps, so a choice by distance alone would take him and
  // not the wolf.
  for (int hidesAreAskedFor : {2220, 230}) {
    TurnTo(hidesAreAskedFor);
    standBesideHim();
    TapOn("gameActionUI/bt_weapon");
    EXPECT_TRUE(IsAimedAt("WOLF")) << "a quick thumb wakes nobody who sleeps";
  }

  standBesideHim();
  server::Player& me = evening.Me();
  // A skill with a long pause between bites leaves a stretch in which the attacker does nothing,
  // and that is where the choice is tested.
  const auto slowest = SkillAssetData::GetData("HEAVE");
  for (auto& monster : me.place->monsters)
    if (monster->id == "s8.1") monster->aim = {me.id, slowest->key, true};
  // Keeps the server from letting the player strike. His own blow could otherwise set the target
  // before the tap does.
  me.busy = std::numeric_limits<int64_t>::max();  // he doesn't strike back by himself
  // The health is read once, when the lambda is made, and so before the first frame of the wait.
  // The drop shows that the bite has landed.
  ASSERT_TRUE(Wait([&, before = me.Health()] { return me.Health() < before; }));
  Driver::Frames(30);
  // Passes all but the last second of the pause: the bite is long over, the next is still to come,
  // and the biter must be remembered.
  evening.Pass(slowest->cool - 1000);
  TargetControl::SetCurrentSpotAndEvent("", "");
  TapOn("gameActionUI/bt_weapon");
  EXPECT_TRUE(IsAimedAt("MOSSBACK")) << "whoever bites comes first, also before the next bite";
}

TEST_F(QuestEvening, TheSwordLetsABossSleepUnlessHeIsWanted) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  PlaceControl::Move("CAVE_1");
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "CAVE_1" && HasArrived(); }));
  const auto king = SpotControl::GetSpotObjectInCurrentPlace("s15.1");
  // Three units from the king, with the selection cleared, so the tap has to pick the target
  // itself. His position is read anew on each call, as he may have moved.
  const auto strikeBesideHim = [&] {
    const Vec3 beside = king->object->Pos() + Vec3(0, 0, 3);
    evening.Me().Stand({beside.x, beside.z});
    MinoControl::MyMino()->Warp(beside);
    TargetControl::SetCurrentSpotAndEvent("", "");
    TapOn("gameActionUI/bt_weapon");
  };
  // Two steps of the story: in the first the chapter doesn't ask for the king, in the second it
  // does. The same tap from the same spot must give different targets.
  constexpr int crafts = 1750, seeksKing = 1800;
  TurnTo(crafts);
  strikeBesideHim();
  EXPECT_TRUE(TargetControl::SelectedCharacter) << "others live there";
  EXPECT_FALSE(IsAimedAt("MOSSBACK_KING"));
  // Chosen by hand while the chapter still asks for something else. The tap must strike him and
  // not look for another.
  TargetControl::SetTarget(king->character);
  TapOn("gameActionUI/bt_weapon");
  EXPECT_TRUE(IsAimedAt("MOSSBACK_KING")) << "who is chosen is meant";
  TurnTo(seeksKing);
  strikeBesideHim();
  EXPECT_TRUE(IsAimedAt("MOSSBACK_KING")) << "the chapter asks for him";
}

TEST_F(QuestEvening, WhoeverAsksForTheWayToABossIsLedToHim) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  const auto landsIn = [](const std::string& map) {
    return Wait([&] { return PlaceControl::CurrentMapAssetData->key == map && HasArrived(); });
  };
  TurnTo(1800);
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_1800"));
  TapOn("WorldMapUI/bt_move");
  ASSERT_TRUE(landsIn("CAVE_1"));
  EXPECT_TRUE(Wait([] { return IsAimedAt("MOSSBACK_KING") && Shines(); }));
  Driver::Frames(60);
  evening.Picture("king");
  // Measures the distance from where the king stands at that moment. The sword must shorten it by
  // more than 3, so a small shift isn't taken for walking.
  const auto way = [] {
    const Vec3 king = SpotControl::GetSpotObjectInCurrentPlace("s15.1")->object->Pos();
    return glm::distance(MinoControl::MyMino()->object->Pos(), king);
  };
  const float landed = way();
  TapOn("gameActionUI/bt_weapon");
  EXPECT_TRUE(Wait([&] { return way() < landed - 3; })) << "the sword leads on";

  // Leaves and comes back through Move, without asking for the way. The step is still 1800, so a
  // target on the king would have to come from the earlier request, which must have ended with the
  // journey.
  PlaceControl::Move("FOREST_1");
  ASSERT_TRUE(landsIn("FOREST_1"));
  PlaceControl::Move("CAVE_1");
  ASSERT_TRUE(landsIn("CAVE_1"));
  Driver::Frames(120);
  EXPECT_FALSE(IsAimedAt("MOSSBACK_KING")) << "whoever hasn't asked chooses for himself";
}

TEST_F(QuestEvening, WhoeverGoesToABossIsLedOnPastHisGuards) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  PlaceControl::Move("SHORE_1");
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "SHORE_1" && HasArrived(); }));
  // Turned after landing, so the way is asked for on the map where the boss lives. The target is
  // then checked at once, without a frame in between.
  TurnTo(2025);
  const Vec3 landed = MinoControl::MyMino()->object->Pos();
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_2025"));
  EXPECT_TRUE(IsAimedAt("OLD_PINCER"));
  server::Player& me = evening.Me();
  const auto stand = [&](Vec3 there) {
    me.Stand({there.x, there.z});
    MinoControl::MyMino()->Warp(there);
  };
  auto& guard = *me.place->monsters.front();
  stand({guard.info.pos.x, 0, guard.info.pos.y});
  // The monsters' blows take 1 each, so the player outlives his guards.
  for (auto& monster : me.place->monsters) evening.Server().Hits(monster->id, List<std::string>(99, "-1"));
  // The player's first two blows take 1 each and those after them 999. The guard therefore lives
  // long enough to be seen as the target and then falls, which frees the aim for the boss.
  evening.Server().Hits(me.id, {"-1", "-1"});
  evening.Server().Hits(me.id, List<std::string>(99, "-999"));
  // Sets the guard on the player with the first of its skills, so the bite comes from a known foe.
  guard.aim = {me.id, guard.row->skillMap.begin()->first, true};
  ASSERT_TRUE(Wait([&, before = me.Health()] { return me.Health() < before; }));
  TapOn("gameActionUI/bt_weapon");
  EXPECT_FALSE(IsAimedAt("OLD_PINCER")) << "whoever bites comes first";
  evening.Picture("bitten");
  EXPECT_TRUE(Wait([] { return IsAimedAt("OLD_PINCER"); })) << "then the way leads on";
  Driver::Frames(30);
  evening.Picture("led_on");
  // The fall of the guards brings a new level. Its popup has to be closed first, or it would take
  // the tap on the sword.
  ASSERT_TRUE(UntilShown("CharacterLvupPopup"));
  Driver::Frames(40);
  Driver::Back();
  ASSERT_TRUE(UntilGone("CharacterLvupPopup"));

  // Back where the player landed, with the selection cleared. Going back ends the errand, so the
  // sword must not lead to the boss again.
  stand(landed);
  TargetControl::SetCurrentSpotAndEvent("", "");
  TapOn("gameActionUI/bt_weapon");
  EXPECT_FALSE(IsAimedAt("OLD_PINCER")) << "whoever has turned back isn't";
}

TEST_F(QuestEvening, TheWayLeadsByTheHerbsToTheRecipe) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  const auto herbs = [] { return ItemInfoControl::GetItemCountWithLong("HERB"); };
  const auto goThere = [] { QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_210")); };
  // One quest, three requests for the way: with 0 and with 1 herb it leads to a plant, with 2 it
  // opens the crafting page. The count is checked first in each round, so a herb too many is
  // noticed.
  for (int picked = 0; picked < 2; ++picked) {
    ASSERT_EQ(herbs(), picked);
    goThere();
    // An empty goal means that the walk has ended; the button for picking is tapped after that.
    ASSERT_TRUE(Wait([] { return !MinoControl::goal; }));
    TapOn("\"Pick\"");
    ASSERT_TRUE(Wait([&] { return herbs() > picked; }));
  }
  // The page must not open by itself with the second herb, but when the way is asked for again.
  EXPECT_FALSE(Driver::Shown("CraftItemUI"));
  goThere();
  EXPECT_TRUE(UntilShown("CraftItemUI"));
}

TEST_F(QuestEvening, EachFoeThatFallsHandsTheAimToTheNext) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  // Nine deadly blows are ready, more than the three slimes need, so a blow too many doesn't fall
  // back on chance.
  const auto fallAtOnce = [&] { evening.Server().Hits(UserControl::userID(), List<std::string>(9, "-999")); };
  fallAtOnce();
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_200"));
  // The way is asked for once, before the loop. From then on the next slime must be aimed at
  // without help, and after the third the button goes dark.
  for (const char* fallen : {"(1/3)", "(2/3)", "(3/3)"}) {
    ASSERT_TRUE(Wait([] { return IsAimedAt("SLIME") && Shines(); })) << fallen;
    TapOn("gameActionUI/bt_weapon");
    EXPECT_TRUE(Wait([=] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == fallen; }));
  }
  Driver::Frames(120);
  EXPECT_FALSE(Shines()) << "nobody asks for more";

  TurnTo(300);
  fallAtOnce();
  QuestControl::MoveToQuest(*QuestAssetData::GetData("MQ_300"));
  ASSERT_TRUE(UntilShown("DungeonCell/askedGO"));
  // Renames the cell the quest asks for, because the cells share a name and TapOn needs a path of
  // its own to this one's button.
  for (auto& cell : Object::All<DungeonCell>())
    if (cell->askedGO->Active()) cell->object->name = "asked";
  TapOn("asked/enter");
  ASSERT_TRUE(UntilShown("ExplorationStartTitleUI"));
  // Looks every five frames for as long as the title stands; no target may be selected in that
  // time.
  for (; Driver::Shown("ExplorationStartTitleUI"); Driver::Frames(5))
    EXPECT_FALSE(TargetControl::SelectedCharacter) << "his life would cover the title";
  ASSERT_TRUE(UntilShown("ExplorationUI"));
  // Fights on until no monster is left, however many the dungeon holds. The target is kept in a
  // variable, since the selection moves on when it falls: the wait ends when it is gone or no
  // longer a foe.
  while (SpotControl::GetNearestMonster(MinoControl::MyMino()->moveTrans->Pos())) {
    ASSERT_TRUE(Wait([] { return Shines(); }));
    const auto aim = TargetControl::SelectedCharacter;
    TapOn("gameActionUI/bt_weapon");
    ASSERT_TRUE(Wait([&] { return !aim || !TargetControl::IsFoe(*aim); }));
  }
  // Closes a level popup whenever one is found during the wait, because it would keep the finger
  // from showing.
  EXPECT_TRUE(Wait([] {
    if (Driver::Shown("CharacterLvupPopup")) Driver::Back();
    return Driver::Shown("MGuide");
  })) << "the chest";
  Driver::Frames(60);
  evening.Picture("chest");
  // A point one unit beside the chest's origin and a little above the ground, turned into a pixel
  // by the camera. The tap must count there as it does in the middle.
  const Vec3 corner = SpotControl::GetSpotObjectInCurrentPlace("c1")->object->Pos() + Vec3(1, 0.3f, 0);
  Driver::Tap(Vec2(CameraControl::MainCamera()->ToPixel(corner)));
  EXPECT_TRUE(UntilGone("MGuide")) << "any part of it will do";
}

TEST_F(QuestEvening, WhomThePlayerHasChosenStaysChosen) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  ASSERT_TRUE(Wait([] { return IsAimedAt("SLIME"); }));
  // The first blow takes 1 and the next 999. That leaves time, once the first foe is wounded, to
  // choose another before anybody falls.
  evening.Server().Hits(UserControl::userID(), {"-1", "-999"});
  const auto first = TargetControl::SelectedCharacter;
  TapOn("gameActionUI/bt_weapon");
  ASSERT_TRUE(Wait([&] { return first->characterData->hp < first->characterData->MaxHP(); }));
  const auto chosen = SpotControl::GetSpotObjectInCurrentPlace("s3.1")->character;
  TargetControl::SetTarget(chosen);
  ASSERT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(1/3)"; }));
  Driver::Frames(90);
  // The fall that the card has counted must not hand the aim to the nearest foe, as it does when
  // the player hasn't chosen.
  EXPECT_EQ(TargetControl::SelectedCharacter, chosen);
}

TEST_F(QuestEvening, FoesThatFallCount) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  Driver::Frames(90);
  Slay("s1.1");
  EXPECT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(1/3)"; }));

  // The type, the name and the number together make the key STORY_FOREST_1, awaited below.
  PlaceControl::Move(PLACE_TYPE::STORY, "FOREST", 1, true);
  ASSERT_TRUE(Wait([] { return PlaceControl::CurrentMapAssetData->key == "STORY_FOREST_1"; }));
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  // Starts at zero though a slime fell on the island: the map counts for itself. The main quest
  // goes on from 1 and is full after the fights here.
  EXPECT_EQ(Driver::Text("QuestAlarmItemUI/tf_value"), "(0/3)") << "what this map asks for";
  for (const char* foe : {"s1.1", "s2.1", "s3.1"}) Slay(foe);
  EXPECT_TRUE(Wait([] { return AlarmControl::Count("QUEST_MAP") > 0; }));
  Driver::Frames(60);
  evening.Picture("won");
  EXPECT_TRUE(Wait([] { return Driver::Text("MainQuestAlarmItemUI/tf_value") == "(3/3)"; }));
  TurnTo(1730);
  ASSERT_TRUE(UntilShown("MGuide"));
  Driver::Frames(90);
  // Sends the finger away with a tap elsewhere, so that what follows is the sword's doing.
  Driver::Tap("30,700");
  ASSERT_TRUE(UntilGone("MGuide"));
  TapOn("gameActionUI/bt_weapon");
  EXPECT_TRUE(Wait([] {
    const Vec3 chest = SpotControl::GetSpotObjectInCurrentPlace("c1")->object->Pos();
    return glm::distance(MinoControl::MyMino()->object->Pos(), chest) < 3;
  })) << "the sword leads on to the chest";
  TapOn("QuestAlarmItemUI");
  EXPECT_TRUE(UntilShown("MGuide")) << "who is left, then the chest";
}

TEST_F(QuestEvening, BramAsksForHelp) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  PlaceControl::Move("VILLIGE");
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  ASSERT_TRUE(UntilShown("SubQuestAlarmBillboard"));
  Driver::Frames(120);
  evening.Picture("village");
  // Starts the talk by a tap on the mark over his head or, if there is none, at a point 1.5 units
  // above his feet. The pixel is worked out again on each of the eight tries, because he and the
  // camera may move. Returns whether the talk began.
  const auto talk = [] {
    const auto isTalking = [] { return bool(TalkControl::talkingUI); };
    for (int tries = 0; tries < 8 && !isTalking(); ++tries) {  // Mia may stroll past in front of him
      const auto bram = SpotControl::GetSpotObjectInCurrentPlace("e1");
      const Vec3 pixel = CameraControl::MainCamera()->ToPixel(bram->object->Pos() + Vec3(0, 1.5f, 0));
      if (Driver::Shown("SubQuestAlarmBillboard"))
        Driver::Tap(Driver::Where("SubQuestAlarmBillboard/mark").min + Vec2(10));
      else
        Driver::Tap(Vec2(pixel));
      Driver::Until(isTalking, 5);
    }
    return isTalking();
  };
  ASSERT_TRUE(talk());
  Driver::Frames(40);
  evening.Picture("talk");
  Driver::Back();
  Driver::Frames(10);
  EXPECT_TRUE(TalkControl::talkingUI) << "it has to be heard";
  // Given in the middle of the talk, so the new level, the talk and the favour all want the
  // screen. The expected order is the talk, then the level, then the favour.
  evening.Give({{"ADD_EXP", 400}});
  Driver::Frames(120);
  Listen();
  ASSERT_TRUE(UntilShown("CharacterLvupPopup"));
  Driver::Frames(60);
  EXPECT_FALSE(Driver::Shown("SubQuestPopup")) << "one after the other";
  Driver::Back();
  ASSERT_TRUE(UntilShown("SubQuestPopup"));
  Driver::Frames(40);
  evening.Picture("favour");
  Driver::Back();
  ASSERT_TRUE(UntilGone("SubQuestPopup"));
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));

  TargetControl::SetCurrentSpotAndEvent("e1", "ELDER");
  // No frame runs between the two calls. The talk has to come first, and the inventory must open
  // after it instead of being lost.
  SubSceneControl::ShowScene(SCENE_MODE::INVENTORY);  // the other thumb, in the same frame
  ASSERT_TRUE(Wait([] { return bool(TalkControl::talkingUI); }));
  Listen();
  EXPECT_TRUE(UntilShown("InventoryUI"));
  Driver::Back();
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));

  Happen("F_KILL", "SLIME", 5);
  ASSERT_TRUE(Wait([] { return AlarmControl::Count("QUEST_SUB/REGION") > 0; }));
  Driver::Frames(30);
  evening.Picture("done");
  Driver::Tap("QuestAlarmItemUI");
  ASSERT_TRUE(UntilShown("SubQuestPopup/rewardGO"));
  Driver::Frames(30);
  Driver::Tap("SubQuestPopup/rewardGO");
  TakeReward("thanks");
  EXPECT_TRUE(UntilGone("SubQuestAlarmBillboard")) << "he rests";
  EXPECT_EQ(QuestControl::GetSubQuestState("REGION"), QUEST_STATE::WAIT);

  // The place of the button is noted before the talk and tapped shortly after it. The skill set
  // must still be 1.
  const Area skillSet = Driver::Where("gameActionUI/tf_skillIndex");
  ASSERT_TRUE(talk());
  Listen();
  Driver::Frames(20);
  Driver::Tap(skillSet.min + skillSet.size / 2.f);
  Driver::Frames(60);
  EXPECT_EQ(Driver::Text("gameActionUI/tf_skillIndex"), "1") << "a tap too many does nothing";

  ASSERT_TRUE(talk());
  PlaceControl::Move("ISLAND");
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  EXPECT_FALSE(TalkControl::talkingUI) << "left in the middle of it";

  // Ten minutes in milliseconds, spent away from the village, after which the quest has to be on
  // offer again.
  evening.Pass(600'000);
  PlaceControl::Move("VILLIGE");
  ASSERT_TRUE(IsIn(SCENE_MODE::OPEN));
  EXPECT_TRUE(UntilShown("SubQuestAlarmBillboard")) << "he needs somebody again";
}

TEST_F(QuestEvening, MissionsAndPassesPay) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  EXPECT_TRUE(Driver::Shown("GameMenuUI/bt_menu/alarmGO")) << "the day's gift";
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup/passes/alarmGO"));
  EXPECT_FALSE(Driver::Shown("MenuPopup/missions/alarmGO"));
  Driver::Frames(40);
  Driver::Back();
  ASSERT_TRUE(UntilGone("MenuPopup"));
  // Enough kills and felled trees at once to finish a daily mission; the menu's marks are compared
  // before and after.
  Happen("F_KILL", "SLIME", 10);
  Happen("LOOT", "TREE", 5);
  ASSERT_TRUE(Wait([] { return AlarmControl::Count("mission/daily") > 0; }));
  Driver::Frames(60);
  Driver::Tap("GameMenuUI/bt_menu");
  ASSERT_TRUE(UntilShown("MenuPopup"));
  Driver::Frames(40);
  EXPECT_TRUE(Driver::Shown("MenuPopup/missions/alarmGO"));
  EXPECT_TRUE(Driver::Shown("MenuPopup/events/alarmGO"));
  evening.Picture("menu");
  Driver::Tap("MenuPopup/missions");
  ASSERT_TRUE(UntilShown("MissionItemUI/bt_reward"));
  Driver::Frames(40);
  Driver::Tap("MissionItemUI/bt_reward");
  TakeReward("mission");
  EXPECT_EQ(Driver::Text("MissionUI/tf_rewardValue"), "20");
  evening.Picture("points");
  {
    auto& world = evening.Server().TheWorld();
    server::Changes changes(world, evening.Me());
    // The mission has paid 20 points and these 20 more make 40, enough for the second step. The
    // block ends the life of the changes before the client's value is awaited.
    server::CountMission(world, changes, "D_POINT", 20);
  }
  ASSERT_TRUE(Wait([] { return MissionControl::GetMissionValue("D_POINT") == 40; }));
  // Calls the second step's handler directly, index 1, while the first is still untaken. Both must
  // be paid together, hence two items in the reward.
  MUIManager::CurrentUIList()[0]->object->Get<MissionUI>()->OnClickRewardHandler(1);  // the second step
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(60);
  EXPECT_EQ(MUIManager::GetPopup<RewardUI>()->itemContainer->Children().size(), 2u) << "of the first, which is paid";
  TakeReward("point");
  Driver::Tap("tab3");
  ASSERT_TRUE(UntilShown("AchievementItemUI/rewardGO"));
  Driver::Frames(30);
  Driver::Tap("AchievementItemUI/rewardGO");
  TakeReward("feat");
  Driver::Back();
  ASSERT_TRUE(UntilShown("MenuPopup")) << "where it was opened";

  Driver::Frames(30);
  Driver::Tap("MenuPopup/passes");
  ASSERT_TRUE(UntilShown("PassAttendUI"));
  Driver::Frames(60);
  evening.Picture("passes");
  Driver::Tap("PassItemCell/rewardableGO");
  TakeReward("day");
  OpenByName("PassUI.SetUI(LEVEL)");
  ASSERT_TRUE(UntilShown("PassAttendCell/bt_pass"));
  Driver::Frames(30);
  Driver::Tap("PassAttendCell/bt_pass");
  Driver::Frames(60);
  evening.Picture("buy");
  MUIManager::CloseAllPopup();
  Driver::Frames(30);

  Happen("F_KILL", "SLIME", 20);
  auto& world = evening.Server().TheWorld();
  // Writes the pass into the history as bought, without going through the shop, and waits until
  // the client counts it.
  server::Changes(world, evening.Me()).Entry("ShopData", "history", "PASS_HUNT", {{"type", "ALL"}, {"value", 1}});
  ASSERT_TRUE(Wait([] { return ShopControl::GetBuyCount("PASS_HUNT") == 1; }));
  // Turns to another tab first, so that the LEVEL tab is set again now that the pass is known as
  // bought.
  OpenByName("PassUI.SetUI(ATTEN)");
  OpenByName("PassUI.SetUI(LEVEL)");
  ASSERT_TRUE(UntilShown("PassAttendCell/bt_recieve"));
  Driver::Frames(30);
  Driver::Tap("PassAttendCell/bt_recieve");
  TakeReward("pass");
  EXPECT_TRUE(UntilShown("PassAttendCell/bt_pass")) << "the next round";

  SubSceneControl::ShowScene(SCENE_MODE::MISSION);
  TapOn("MissionUI/tab1");
  ASSERT_TRUE(UntilShown("MissionUI/tf_rewardValue"));
  EXPECT_EQ(Driver::Text("MissionUI/tf_rewardValue"), "40");
  // A whole day in milliseconds, passed with the page open. The points on display must fall to 0
  // by themselves, and so must the counters behind them.
  evening.Pass(24 * 3'600'000);
  EXPECT_TRUE(Wait([] { return Driver::Text("MissionUI/tf_rewardValue") == "0"; })) << "a new day, before my eyes";
  EXPECT_EQ(MissionControl::GetMissionValue("D_POINT"), 0);
  EXPECT_EQ(MissionControl::GetMissionValue("D_KILL"), 0);
}

TEST_F(QuestEvening, SideQuestsStandInTheirPanel) {
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  ASSERT_TRUE(UntilGone("LoadingSceneUI"));
  Driver::Frames(60);
  Driver::Tap("GameMenuUI/bt_quest");
  ASSERT_TRUE(UntilShown("questUI/moveGO")) << "the main quest";
  Happen("F_KILL", "SLIME", 3);
  TapOn("questUI/doneGO");
  TakeReward("main");
  EXPECT_EQ(Driver::Text("questUI/tf_name"), "Firewood") << "the next one";
  Driver::Tap("questUI/tf_side");
  ASSERT_TRUE(UntilShown("questUI/getGO"));
  // Fixes the next two draws, so the quest is the same on every run: the one that asks for foes.
  evening.Server().TheWorld().luck.NextDraws({0, 0});
  Driver::Tap("questUI/getGO");
  ASSERT_TRUE(UntilShown("questUI/resetGO"));
  Driver::Frames(30);
  evening.Picture("panel");
  EXPECT_EQ(Driver::Text("questUI/tf_task"), "Defeat foes") << "ten of them";
  Driver::Tap("questUI/rewardGO");
  ASSERT_TRUE(UntilShown("RewardInfoPopup"));
  Driver::Frames(30);
  Driver::Tap("RewardInfoPopup/RewardItemUI");
  // The second popup lies over the first, which is why two steps back follow.
  ASSERT_TRUE(Wait([] { return MUIManager::PopupCount() == 2; })) << "what it is";
  Driver::Frames(30);
  evening.Picture("gold");
  Driver::Back();
  Driver::Frames(30);
  Driver::Back();
  ASSERT_TRUE(UntilGone("RewardInfoPopup"));
  Driver::Frames(20);
  Driver::Tap("questUI/resetGO");
  ASSERT_TRUE(UntilShown("ConfirmUsePopup/tf_ok"));
  Driver::Frames(30);
  // The same draws again for the exchanged quest. They must be set before the tap that confirms
  // it.
  evening.Server().TheWorld().luck.NextDraws({0, 0});
  Driver::Tap("ConfirmUsePopup/tf_ok");
  ASSERT_TRUE(UntilGone("ConfirmUsePopup"));
  TapOn("questUI/moveGO");
  ASSERT_TRUE(UntilShown("WorldMapUI")) << "any foe will do, or any tree";
  Driver::Frames(30);
  Driver::Back();
  ASSERT_TRUE(UntilGone("WorldMapUI"));
  TapOn("GameMenuUI/bt_quest");
  // Kills and trees both happen, so the quest is finished whether it asks for foes or for wood.
  Happen("F_KILL", "SLIME", 10);
  Happen("LOOT", "TREE", 5);
  ASSERT_TRUE(UntilShown("questUI/doneGO"));
  Driver::Frames(30);
  Driver::Tap("questUI/doneGO");
  TakeReward("side");
  EXPECT_TRUE(UntilShown("questUI/getGO")) << "and the next one";
  // One of the five for today is used up; the count must be full again after the day that passes
  // below.
  EXPECT_EQ(Driver::Text("questUI/tf_side"), "SIDE (4/5)");
  evening.Pass(24 * 3'600'000);
  EXPECT_TRUE(Wait([] { return Driver::Text("questUI/tf_side") == "SIDE (5/5)"; })) << "tomorrow";
}

}
