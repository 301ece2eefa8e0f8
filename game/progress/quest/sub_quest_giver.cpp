/*
 * Runs the talk with a quest giver and the mark over their head. The talk picks its text and its
 * ending from the quest's state: a quest not yet taken is accepted when the talk ends, otherwise
 * the scene is just left. A successful answer queues the quest popup for later presentation. The
 * mark listens to quest changes while its component is active and, during a waiting time, checks
 * again each second.
 */
#include "game/progress/quest/sub_quest_giver.h"

#include "game/character/control/target_control.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/progress/quest/sub_quest_popup.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/core/time_control.h"
#include "lib/net/answer.h"
#include "lib/presentation/ui_presentation_control.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr const char* regionQuest = "REGION";

// The quest is looked up when its turn to be shown comes, not when the answer arrives.
void ShowFavour() { SubQuestPopup::Create(QuestControl::GetSubQuest(regionQuest)); }
void OnAccepted(JSONResponse& response) {  // the talk has long been closed, and a new level may be celebrated
  if (response.IsSuccess()) UIPresentationControl::AddPresentation(&ShowFavour);
}

}

// ---------------------------------------------------------------- the talk

Lease<MUIItem> SubQuestEventUI::Open(SpotObject& spot, const std::string&) {
  auto dialog = MUIManager::AddAbsoluteUI<SubQuestEventUI>();
  if (dialog) dialog->SetData(regionQuest, spot);
  return dialog;
}

void SubQuestEventUI::SetData(const std::string& questType, SpotObject& spot) {
  spot.data->selectedEventIndex = 0;
  _subQuestType = questType;
  state = QuestControl::GetSubQuestState(questType);
  // These three states have a text of their own, SUB_QUEST_ and the state's name. Others, such as
  // PROCEED or DONE, share SUB_QUEST_PROCESS.
  const bool isSaid = state == QUEST_STATE::NONE || state == QUEST_STATE::WAIT || state == QUEST_STATE::LOCK;
  talking = MCoroutiner::StartCoroutine(Talk(isSaid ? SUB_QUEST + std::string(NameOf(state)) : SUB_QUEST_PROCESS));
}
void SubQuestEventUI::OnRecycle() {
  // A coroutine still pending must not go on to open a talk for a dialog that is already recycled.
  if (auto running = std::exchange(talking, nullptr)) running->Dispose();
  MUIItem::OnRecycle();
}

Steps SubQuestEventUI::Talk(std::string talk) {
  co_yield nullptr;  // its scene must stand before it can be left
  // The ending depends on the state read in SetData, not on the state at the time the talk closes.
  const auto end = state == QUEST_STATE::NONE ? &SubQuestEventUI::Accept : &SubQuestEventUI::Quit;
  // When no talk opens, nothing would call the ending, and OnBack does nothing here, so the scene
  // has to be left at once.
  if (!TalkControl::Show(talk, {Lease<SubQuestEventUI>(this), end})) Quit();
}

void SubQuestEventUI::Accept() {
  // The answer goes to a free function rather than to this dialog, because Quit takes the scene
  // away without waiting for it.
  QuestControl::AcceptSubQuest(_subQuestType, PlaceControl::GetCurrentRegionTier(), &OnAccepted);
  Quit();
}
void SubQuestEventUI::Quit() {  // its own scene, though another may have opened over it in the same moment
  TargetControl::SetCurrentSpotAndEvent("", "");
  SubSceneControl::PopSceneData(SCENE_MODE::SPOT_EVENT);
}

// ---------------------------------------------------------------- the mark

void SubQuestAlarm::Activated() {
  if (!QuestControl::questSetData) return;
  QuestControl::questSetData->SubscribeOnlyOne({this, &SubQuestAlarm::OnQuests});
  // Changes made while the component was inactive were not heard, so the mark is brought up to
  // date now.
  Refresh();
}
void SubQuestAlarm::Deactivated() {
  if (QuestControl::questSetData) QuestControl::questSetData->Unsubscribe({this, &SubQuestAlarm::OnQuests});
  // Refresh may have left a tick running for a waiting quest; it would open the mark again after
  // this.
  TimeControl::RemoveSecondChangeAction(this);
  CloseMark();
}

void SubQuestAlarm::OnQuests(QuestSetData&, const Events& events) {
  const auto isAboutMine = [this](auto& event) {
    // An event without a field, or a refresh of all of sub, concerns every giver. A sub event with
    // a key concerns just the giver of that type.
    const bool isWhole = event.field.empty() || (event.field == "sub" && event.type == REFRESH_TYPE::ALL);
    return isWhole || event.field == "step" || (event.field == "sub" && event.key == SubQuestType);
  };
  if (std::any_of(events.begin(), events.end(), isAboutMine)) Refresh();
}

void SubQuestAlarm::Refresh() {
  const auto quest = QuestControl::GetSubQuest(SubQuestType);
  // No quest at all counts as not waiting, so the mark can also stand for one still to be taken.
  const bool isWaiting = quest && TimeControl::ServerUTCTime() < quest->time;
  // The end of the wait brings no event of its own here, so Refresh asks again each second and
  // takes itself off once the time is reached.
  if (isWaiting)
    TimeControl::AddSecondChangeAction(this, {this, &SubQuestAlarm::Refresh});
  else
    TimeControl::RemoveSecondChangeAction(this);
  if (isWaiting || TutorialControl::Step() < TutorialControl::STEP_SIDE_QUEST) return CloseMark();
  // An open mark is kept, since repeated refreshes would otherwise stack billboards.
  if (alarm) return;
  alarm = MUIManager::AddBillboard<SubQuestAlarmBillboard>(object);
  if (alarm) alarm->targetOffset = offset;
}
void SubQuestAlarm::CloseMark() {
  // The field is emptied before closing, so a later Refresh sees no mark and can open a new one.
  if (auto open = std::exchange(alarm, {})) open->Close();
}
