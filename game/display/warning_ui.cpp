#include "game/display/warning_ui.h"

#include "game/character/actors/character.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {
bool IsWorldCovered() {
  const SCENE_MODE mode = SubSceneControl::CurrentMode();
  return !SubSceneControl::IsBaseMode(mode) && mode != SCENE_MODE::SPOT_EVENT;
}
}

Lease<WarningUI> WarningUI::Create() {
  auto made = MUIManager::AddAbsoluteUI<WarningUI>();
  if (made) made->SetData();
  return made;
}

void WarningUI::SetData() {
  data = DataControl::MyMinoData->characterData;
  MUtils::AddOnlyOne(data->OnHPChangeEvent, {Lease<WarningUI>(this), &WarningUI::OnHPChange});
  SubSceneControl::state.AddStateChangeHandler({Lease<WarningUI>(this), &WarningUI::OnMode});
  health = data->hp;
  Refresh();
}
void WarningUI::OnHPChange(Lease<Character>, int now) {
  constexpr double betweenLines = 3;
  const bool isHit = now < std::exchange(health, now);
  Refresh();
  if (!isHit || !IsWorldCovered() || Time::Now() < told + betweenLines) return;
  told = Time::Now();
  Toast("HIT_MEANWHILE");
}
void WarningUI::Refresh() {
  constexpr float low = 0.3f;
  const bool isLow = static_cast<float>(data->MaxHP()) * low > static_cast<float>(data->hp);
  waringGO->SetActive(isLow && !IsWorldCovered());
}
