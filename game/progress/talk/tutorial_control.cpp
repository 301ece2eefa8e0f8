/*
 * Ties the tutorial to the main quest's step and to the places the player visits. A new step in
 * the quest data wakes OnStepChange and the checkers waiting for it; arriving in a place starts
 * the timelines named after the map and the step. Leaving a place lifts the curtain, closes the
 * open talk and empties the side talk. SideTalk words wait for the journey to end, and placesLeft
 * tells them whether their place has already been left again. Init and Dispose are a pair that
 * adds and removes the handlers.
 */
#include "game/progress/talk/tutorial_control.h"

#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/side_talk_ui.h"
#include "game/progress/talk/talk_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

constinit Event<> TutorialControl::OnStepChange;

namespace {

constinit Dict<int, List<Lease<StepChecker>>> checkers;  // by step
constinit bool hasCurtain = false;

// Made on first use and never destroyed, so it can be used at any time, even while the program
// ends.
Cancel& WordsOnTheWay() {
  static Cancel& waiting = *new Cancel;
  return waiting;
}

}

void TutorialControl::Init() {
  checkers.clear();
  PlaceControl::Type.AddStateChangeHandler(&TutorialControl::OnPlace);
  PlaceControl::OnPlaceOut.Add(&TutorialControl::OnPlaceOut);
  // The quest data has to exist by now, as it is used without a check; Dispose does check, since
  // it may be gone by then.
  QuestControl::questSetData->SubscribeOnlyOne(&TutorialControl::RefreshDataHandler);
}
void TutorialControl::Dispose() {
  checkers.clear();
  PlaceControl::Type.RemoveStateChangeHandler(&TutorialControl::OnPlace);
  PlaceControl::OnPlaceOut.Remove(&TutorialControl::OnPlaceOut);
  if (QuestControl::questSetData) QuestControl::questSetData->Unsubscribe(&TutorialControl::RefreshDataHandler);
  HideCurtain();  // whoever showed one does not come back
  WordsOnTheWay()();
  // The used one has cancelled the waiting words; a fresh one is needed, or talks asked for after
  // the next Init would start out cancelled.
  WordsOnTheWay() = Cancel();
}

// ---------------------------------------------------------------- steps

int TutorialControl::Step() { return QuestControl::questSetData ? QuestControl::questSetData->step : 0; }

std::string TutorialControl::WhatOpens(int targetStep) {
  return Format(MLocaleManager::Get("NEED_MAIN_STEP"), QuestControl::GetMainQuestChapter(targetStep));
}
bool TutorialControl::CheckStep(int targetStep) {
  if (Step() >= targetStep) return true;
  DisappearAlertUI::Create(WhatOpens(targetStep));
  return false;
}

// Enters the checker under each step it lists. The lists hold leases, which don't keep a checker
// alive, so the ones that have gone are swept out whenever a list gets a new entry.
void TutorialControl::AddStepChecker(const Lease<StepChecker>& checker) {
  for (int step : checker->stepList) {
    auto& waiting = checkers[step];
    std::erase_if(waiting, [](auto& known) { return !known; });
    waiting.push_back(checker);
  }
}

void TutorialControl::RefreshDataHandler(QuestSetData&, const Events& events) {
  for (auto& event : events) {
    if (event.field != "step") continue;
    OnStepChange();
    const auto* waiting = checkers.Find(Step());
    // Goes through a copy, because a stepEvent may add a checker to this very list. One that was
    // closed by an earlier event is passed over.
    for (auto& checker : waiting ? List<Lease<StepChecker>>(*waiting) : List<Lease<StepChecker>>())
      if (checker) checker->stepEvent();
  }
}

// Asks the server for the step after the current one. The caller's callback hears of the answer
// first, whether it succeeded or not; the scenes for the place start after a success.
void TutorialControl::NextTutorial(Reply callback, const std::optional<List<std::string>>& objArgs) {
  auto request = Ask("Game.NextTutorial", Step() + 1);
  // An empty list is still sent as a parameter, unlike no list at all.
  if (objArgs) request->AddParam(*objArgs);
  request->Send([callback](JSONResponse& response) {
    callback(response);
    if (response.IsSuccess()) CheckAndPlayTutorial();
  });
}
void TutorialControl::NextTutorialInvoke() { NextTutorial({}, List<std::string>()); }
void TutorialControl::ProgressTutorial() { Ask("Game.ProgressTutorial")->Send(); }
void TutorialControl::SetMapState(const std::string& stateKey, const std::string& stateValue) {
  Ask("Game.SetMapState", stateKey, stateValue)->Send();
}

// ---------------------------------------------------------------- words by the way

namespace {

constinit Lease<SideTalkUI> talker;  // kept: others may have a word, too
int placesLeft = 0;

Task<> TalkOnTheWay(Cancel, std::string talkKey) {
  const int onTheWay = placesLeft + 1;  // the server greets whoever is about to leave for a place
  // Without this pause the wait below could be met at once, in the place that is about to be left.
  co_await Delay(2);                    // the journey has begun
  co_await Until([] {
    return PlaceControl::State == PLACE_STATE::IN && SubSceneControl::IsBaseMode(SubSceneControl::state.Current());
  });
  co_await Delay(1);
  // If 4 places had been left when the word came, onTheWay is 5: the expected departure makes 5
  // and the word is said, while a sixth means its place is already behind.
  if (placesLeft > onTheWay) co_return;  // and already gone on: the word belongs there
  if (!talker) talker = SideTalkUI::Create();
  if (talker) talker->AddTalk(talkKey);
}

}
void TutorialControl::SideTalk(const std::string& talkKey) { TalkOnTheWay(WordsOnTheWay(), talkKey); }

// ---------------------------------------------------------------- scenes

void TutorialControl::OnPlace(const PLACE_TYPE&) {
  TimelineControl::Start("MAP_START", true);
  CheckAndPlayTutorial();
  if (Step() == 100 || Step() == 101) QuestControl::UpdateMainQuestAlarm(0);  // its scene belongs to each place
}

bool TutorialControl::PlayTutorial(int step) { return TimelineControl::Start(TUTORIAL + std::to_string(step), true); }

// Picks timelines by the kind of place: for a map "A" at step 12, an open place starts the
// tutorial of step 12 and then "A_12", a story or locked place "A", and a public one "A" and then
// "PUBLIC_12". Where two are started, the result tells of the second alone.
bool TutorialControl::CheckAndPlayTutorial() {
  const std::string step = std::to_string(Step());
  const std::string map = PlaceControl::CurrentMapAssetData ? PlaceControl::CurrentMapAssetData->key : "";
  switch (PlaceControl::Type.Current()) {
    using enum PLACE_TYPE;
    case OPEN:
    case OPEN_PVP:
    case OPEN_BOSS:
    case OPEN_BOSS_PVP:
      PlayTutorial(Step());
      return TimelineControl::Start(map + "_" + step, true);
    case STORY:
    case LOCK:
      return TimelineControl::Start(map, true);
    case PUBLIC:
      TimelineControl::Start(map, true);
      return TimelineControl::Start("PUBLIC_" + step, true);
    default:
      return false;
  }
}

void TutorialControl::StopTutorialOverStep(const std::string& timelineKey, int step) {
  // A timeline for step 5 goes on while the player is at step 5 and is stopped from step 6 on.
  if (step >= Step()) return;
  HideCurtain();
  TimelineControl::Stop(timelineKey);
}
void TutorialControl::SetBaseMode() { SubSceneControl::ShowBaseScene(true); }

void TutorialControl::ShowCurtain() {
  hasCurtain = true;
  // Escape stays off until HideCurtain turns it on again, so whoever shows the curtain has to see
  // that it is lifted.
  ApplicationManager::IsEscapeEnable = false;
  MUIManager::ShowCurtain({0, 0, 0, 0}, 0);
}
void TutorialControl::HideCurtain() {
  hasCurtain = false;
  ApplicationManager::IsEscapeEnable = true;
  MUIManager::CloseCurtain(0);
}
void TutorialControl::OnPlaceOut() {  // scenes end there, and can't lift their curtain or wait for a talk any more
  // Asks the flag first, so a curtain that was shown by someone else is left alone.
  if (hasCurtain) HideCurtain();
  TalkControl::Close();
  ++placesLeft;
  // Empties the queue and hides the talker but keeps the screen, so the next word needs no new
  // one.
  if (talker) talker->SetData();  // what was to be said belongs there
}
