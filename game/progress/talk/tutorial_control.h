// How far the player has been led: what is open from which step on, and the scenes that belong to a step and a place.
// The step is that of the main quests; only the server moves it.
#pragma once
#include "engine/app/object.h"
#include "engine/base/hold.h"
#include "engine/base/value.h"
#include "engine/net/net.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/net/answer.h"

namespace M {
class JSONResponse;
}
enum class PLACE_TYPE : int;
class StepChecker;
struct QuestSetData;

class TutorialControl {
 public:
  using Reply = Callback<JSONResponse&>;
  static constexpr const char* TUTORIAL = "TUTORIAL_";
  static constexpr int STEP_MAIN_UI = 4, STEP_WAVE_EFFECT = 1000, STEP_RANDOM_VISIT = 1250, STEP_SHELTER_ENABLE = 1500,
                       STEP_LEAGUE = 1700, STEP_SIDE_QUEST = 1, STEP_FARM_ACCEL = 2200;
  static Event<> OnStepChange;

  static void Init(), Dispose();
  static int Step();
  static std::string WhatOpens(int targetStep);  // "This opens in chapter 15."
  static bool CheckStep(int targetStep);         // false: too early, and the player is told so
  static void AddStepChecker(const Lease<StepChecker>&);

  // Called by the server and by scenes. True: a scene plays, or will.
  static bool CheckAndPlayTutorial(), PlayTutorial(int step);
  static void NextTutorial(Reply callback = {}, const std::optional<List<std::string>>& objArgs = {});  // JSON texts
  static void NextTutorialInvoke(), ProgressTutorial();
  static void SetMapState(const std::string& stateKey, const std::string& stateValue);
  static void ShowCurtain(), HideCurtain();  // unseen: nobody touches anything meanwhile, nor goes back
  static void StopTutorialOverStep(const std::string& timelineKey, int step), SetBaseMode();
  static void SideTalk(const std::string& talkKey);  // by the way, once the player stands in the world
  METHODS(TutorialControl, CheckAndPlayTutorial, NextTutorialInvoke, ProgressTutorial, SetMapState, ShowCurtain,
          HideCurtain, StopTutorialOverStep, SetBaseMode, SideTalk)

 private:
  static void OnPlace(const PLACE_TYPE&), OnPlaceOut();
  static void RefreshDataHandler(QuestSetData&, const Events&);
};

class StepChecker : public Component {  // something in a scene that waits for a step
 public:
  List<int> stepList;
  Event<> stepEvent;
  void FirstFrame() override { TutorialControl::AddStepChecker(this); }
  FIELDS(StepChecker, Component, stepList, stepEvent)
};
