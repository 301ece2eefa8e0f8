#include "game/progress/talk/tutorial_control.h"

#include "game/data/sheets/asset_world.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/mui_manager.h"

void TutorialControl::Init() { PlaceControl::Type.AddStateChangeHandler(&TutorialControl::OnPlace); }
void TutorialControl::Dispose() {
  PlaceControl::Type.RemoveStateChangeHandler(&TutorialControl::OnPlace);
  HideCurtain();  // whoever showed one does not come back
}

void TutorialControl::ShowCurtain() {
  ApplicationManager::IsEscapeEnable = false;
  MUIManager::ShowCurtain({0, 0, 0, 0}, 0);
}
void TutorialControl::HideCurtain() {
  ApplicationManager::IsEscapeEnable = true;
  MUIManager::CloseCurtain(0);
}

void TutorialControl::OnPlace(const PLACE_TYPE&) {
  TimelineControl::Start("MAP_START", true);
  CheckAndPlayTutorial();
}

bool TutorialControl::CheckAndPlayTutorial() {
  const std::string step = std::to_string(WorldNeeds::tutorialStep());
  const std::string map = PlaceControl::CurrentMapAssetData ? PlaceControl::CurrentMapAssetData->key : "";
  switch (PlaceControl::Type.Current()) {
    using enum PLACE_TYPE;
    case OPEN:
    case OPEN_PVP:
    case OPEN_BOSS:
    case OPEN_BOSS_PVP:
      TimelineControl::Start("TUTORIAL_" + step, true);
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
