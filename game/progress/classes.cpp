/*
 * Enters the screens, cells, scene modes, record handlers and hooks of this part of the game where
 * other code looks them up. RegisterProgress does it in one go, and the small functions above it
 * are the openers and handlers it hands out as pointers. They run later, when a mode is entered, a
 * spot is used or a record is played. The hooks at the end let lower layers call talks, quests and
 * rewards without including their headers, so they have to be set before a scene or a fight relies
 * on them.
 */
#include "game/progress/classes.h"

#include "game/character/needs.h"
#include "game/data/data_control.h"
#include "game/presentation/timeline_clips.h"
#include "game/progress/dungeon/clear_ui.h"
#include "game/progress/dungeon/dungeon_guild_cell.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/dungeon/map_event_popup.h"
#include "game/progress/dungeon/region_list.h"
#include "game/progress/dungeon/story_popup.h"
#include "game/progress/mission/achieve_ui.h"
#include "game/progress/mission/main_event_ui.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/mission/mission_ui.h"
#include "game/progress/mission/pass_ui.h"
#include "game/progress/quest/main_quest_ui.h"
#include "game/progress/quest/map_quest_rows.h"
#include "game/progress/quest/quest_alarm_ui.h"
#include "game/progress/quest/quest_popup_ui.h"
#include "game/progress/quest/quest_ui.h"
#include "game/progress/quest/ruins_ui.h"
#include "game/progress/quest/sub_quest_giver.h"
#include "game/progress/quest/sub_quest_popup.h"
#include "game/progress/reward/reward_control.h"
#include "game/progress/reward/reward_popups.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/progress/reward/step_reward_ui.h"
#include "game/progress/talk/side_talk_ui.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/talking_ui.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "lib/core/invoke_control.h"
#include "lib/core/util/utils.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/mui_manager.h"

namespace {

// Not called here: RegisterProgress puts it into InvokeControl::Collections. What is registered
// here becomes reachable by name, as from an InvokePlayableAsset. For QuestUI a single method is
// named.
void RegistCalls() {
  InvokeControl::Regist<TutorialControl>();
  InvokeControl::Regist<MissionControl>();
  InvokeControl::Regist<QuestUI>(InvokeControl::SERVER, {"SetQuestMode"});
}

void ShowGuildClear(CommandRecordPlayer&, const RecordItemData& item) {
  if (!PlaceControl::IsInRun()) return;  // the player has gone meanwhile
  if (auto screen = MUIManager::AddAbsoluteUI<ClearUI>()) screen->SetData(item.sub);
}

// The parameters are there to fit the opener's signature. questSetData is read without a check, so
// it has to be loaded before a ruin can be opened.
Lease<MUIItem> OpenRuins(SpotObject&, const std::string&) {
  auto ruins = MUIManager::AddAbsoluteUI<RuinsUI>();
  if (ruins) ruins->SetData(*QuestControl::questSetData);
  return ruins;
}
SubSceneControl::Screens BuildEvents() { return {MainEventUI::Create()}; }
SubSceneControl::Screens BuildMissions() { return {MissionUI::Create()}; }
// Unlike the two builders above, this one shows a popup and fills it itself. If the popup doesn't
// open, the list still has one entry, an empty one.
SubSceneControl::Screens BuildMainQuest() {
  auto screen = MUIManager::ShowPopup<MainQuestUI>();
  if (screen) screen->SetData();
  return {screen};
}

}

void RegisterProgress() {
  Register<RewardUI, RewardInfoPopup, RewardBoxPopup, RewardBoxItemUI, BossRewardUI, DisappearRewardUI>();
  Register<SmallRewardItemUI, StepRewardUI, StepRewardItemUI>();
  Register<QuestAlarmUI, QuestAlarmItemUI, QuestAlarmContentUI, QuestUI, MainQuestUI, QuestTabItemUI>();
  SpotEventControl::Register(SpotEventControl::RUINS, &OpenRuins);
  Register<QuestPopupUI, RuinsUI, QuestItemUI, MapQuestItemUI, PlaceLimitTimeUI>();
  Register<SubQuestPopup, SubQuestEventUI, SubQuestAlarm, SubQuestAlarmBillboard>();
  Register<TalkingUI, TalkingBox, TalkingChoiceItemUI, SideTalkUI, SideTalkItemUI, StepChecker>();
  Register<MainEventUI, MainEventItemUI, EventMissionItemUI>();
  Register<MissionUI, MissionItemUI, AchievementUI, AchievementCell>();
  Register<PassAttendUI, PassLevelUI, PassEventUI, PassAttendCell, PassItemCell>();
  Register<DungeonLevelUI, DungeonCell, DungeonGuildCell, MainStoryPopup, MainStoryItemUI, ClearUI>();
  Register<MapUI, MapItemUI, RegionGoalsPopup, MapEventPopup, MapEventItemUI>();
  AchieveUI::Register();
  PassUI::Register();
  DungeonUI::Register();
  SubSceneControl::Register(SCENE_MODE::MISSION, &BuildMissions);
  // QUEST leads to the event screen; the main quest has a mode of its own.
  SubSceneControl::Register(SCENE_MODE::QUEST, &BuildEvents);
  SubSceneControl::Register(SCENE_MODE::MAIN_QUEST, &BuildMainQuest);
  SpotEventControl::Register(SpotEventControl::EXPLORATION_QUEST, &SubQuestEventUI::Open);
  RewardControl::RegisterRecords();
  CommandRecordPlayer::Register("GUILD_STORY_CLEAR", &ShowGuildClear, 0.8f);
  InvokeControl::Collections.push_back(&RegistCalls);
  // Keeps toldAt in step with the stored time. If it stayed 0, GetRemainTime would subtract the
  // whole server clock and show 0 in the region the player is in.
  MUtils::AddOnlyOne(DataControl::OnTimeChange, Callback<>(&DungeonControl::OnTimeChange));
  // From here on TALK clips really wait for their talk to end.
  TimelineNeeds::showTalk = &TalkControl::Show;
  CharacterNeeds::foeAskedFor = &QuestControl::FoeAskedFor;
  WorldNeeds::tutorialStep = &TutorialControl::Step;
  // The generic parameter takes its type from the hook, and the screen that Create gives back
  // isn't kept.
  WorldNeeds::showRewards = [](auto& rewards) { RewardUI::Create(rewards); };
}
