#include "game/display/warning_ui.h"

#include "game/character/actors/character.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"

Lease<WarningUI> WarningUI::Create() {
  auto made = MUIManager::AddAbsoluteUI<WarningUI>();
  if (made) made->SetData();
  return made;
}

void WarningUI::SetData() {
  data = DataControl::MyMinoData->characterData;
  MUtils::AddOnlyOne(data->OnHPChangeEvent, {Lease<WarningUI>(this), &WarningUI::OnHPChange});
  Refresh();
}
void WarningUI::Refresh() {
  constexpr float low = 0.3f;
  waringGO->SetActive(static_cast<float>(data->MaxHP()) * low > static_cast<float>(data->hp));
}
