/*
 * Checks which scenes start when the player enters a kind of place at some quest step, and that
 * waiting objects hear of the steps they list. Steps are written as a model field and places as a
 * state; both changes set the controls going by themselves. The controls are static, so the
 * fixture starts them in order and disposes of them in the opposite one.
 */
#include <boost/json.hpp>

#include "engine/app/resources.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/model_control.h"
#include "lib/presentation/needs.h"
#include "lib/presentation/timeline_control.h"
#include "tests/game/ui/screens.h"

namespace {

struct Guided : ScreensOfGame {
  static void SetUpTestSuite() { Resources::Overlay("tests/game/progress/resources"); }  // scenes that only wait
  Guided() {
    DataControl::Init();
    QuestControl::Init();
    MissionControl::Init();
    TutorialControl::Init();
    TimelineControl::Init();
    PlaceControl::CurrentMapAssetData = MapAssetData::GetData("FOREST_1");
  }
  ~Guided() override {
    End();
    TimelineControl::Dispose();
    TutorialControl::Dispose();
    MissionControl::Dispose();
    QuestControl::Dispose();
    DataControl::Dispose();
    PlaceControl::CurrentMapAssetData = nullptr;
  }
  static void Step(int step) { ModelControl::UpdateField("QuestSetData", "step", boost::json::value(step)); }
  // Keys of playing scenes are joined without a space, which is readable as long as just one
  // plays.
  static std::string Scenes() {  // the one that plays and those that wait
    std::string all;
    for (auto& [key, scene] : TimelineControl::directorDic) all += key;
    for (auto& key : TimelineControl::timelineQueue) all += " " + key;
    return all;
  }
};

TEST_F(Guided, BeginsTheScenesOfStepAndPlace) {
  Step(5);
  using enum PLACE_TYPE;
  // At step 5 on FOREST_1 the two open kinds get the tutorial of the step and the map's scene for
  // it, STORY gets the map's plain scene, and PUBLIC gets that one and PUBLIC_5, made of kind and
  // step.
  for (auto [type, scenes] : {std::pair(OPEN, "MAP_START TUTORIAL_5 FOREST_1_5"),
                              {OPEN_BOSS_PVP, "MAP_START TUTORIAL_5 FOREST_1_5"},
                              {STORY, "MAP_START FOREST_1"},
                              {PUBLIC, "MAP_START FOREST_1 PUBLIC_5"},
                              {ISLAND, "MAP_START"}}) {
    // Ends the scenes of the case before, so each row starts from nothing.
    PresentationNeeds::onPlaceOut();
    PlaceControl::Type.SetState(type);
    EXPECT_EQ(Scenes(), scenes) << NameOf(type);
    TutorialControl::CheckAndPlayTutorial();
    EXPECT_EQ(Scenes(), scenes) << "each once";
  }
  PlaceControl::Type.SetState(NONE);
}

TEST_F(Guided, TellsWhoeverWaitsForAStep) {
  int told = 0;
  const auto waiting = Object::New("waiting");
  const auto checker = waiting->Add<StepChecker>();
  checker->stepList = {30, 40};
  checker->stepEvent.Add([&] { ++told; });
  Pass(0.1f);
  // A step counts when it is on the list, not when it has been passed: 31 tells nothing although
  // 30 lies behind it.
  for (auto [step, times] : {std::pair(29, 0), {30, 1}, {31, 1}, {40, 2}}) {
    Step(step);
    EXPECT_EQ(told, times) << step;
  }
  waiting->DestroyNow();
  Step(30);
  EXPECT_EQ(told, 2) << "it is gone";
}

TEST_F(Guided, TakesTapsAgainInTheNextPlace) {
  TutorialControl::ShowCurtain();
  EXPECT_FALSE(ApplicationManager::IsEscapeEnable);
  PlaceControl::OnPlaceOut();  // its scene ends there
  EXPECT_TRUE(ApplicationManager::IsEscapeEnable);
}

}
