/*
 * Watches my character's hp and shows when it runs low. Changes of hp arrive in OnHPChange and
 * changes of screen in OnMode, and both call Refresh for the glow.
 */
#include "game/display/warning_ui.h"

#include "game/character/actors/character.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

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
  const bool isHit = now < std::exchange(health, now);
  Refresh();
  const int danger = IsLow() ? 2 : data->auto_ ? 0 : 1;  // whoever sent him to fight expects blows
  // Under cover of one screen told can only rise: with auto_ set, a blow at 80% gives 0 and stays
  // silent, one that leaves 20% gives 2 and is told, and the next is not.
  if (!isHit || !SubSceneControl::IsWorldCovered() || danger <= told) return;
  told = danger;
  line = DisappearAlertUI::Create(MLocaleManager::Get("HIT_MEANWHILE"), "SAY_HIT_MEANWHILE");
}
void WarningUI::OnMode(const SCENE_MODE&) {
  told = 0;
  if (line && !SubSceneControl::IsWorldCovered()) line->Close();  // whoever looks sees it
  Refresh();
}
// Below 30%, in whole numbers: of 1000, 299 is low and 300 is not. The 64 bits keep the products
// from overflowing.
bool WarningUI::IsLow() const { return int64_t{data->hp} * 10 < int64_t{data->MaxHP()} * 3; }
void WarningUI::Refresh() { waringGO->SetActive(IsLow() && !SubSceneControl::IsWorldCovered()); }
