/*
 * Counts down from five while my character lies dead and then closes itself; Create lets one stand
 * at a time.
 */
#include "game/battle/combat/fall_down_ui.h"

#include "engine/ui/draw.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "lib/ui/mui_manager.h"

constinit Lease<FallDownUI> FallDownUI::fallDownUI;

namespace {

bool IsFallen() { return MinoControl::MyMinoData()->characterData->State().Current() == SIMULATE_STATE::DEAD; }

}

void FallDownUI::Create() {
  if (fallDownUI) return;
  fallDownUI = MUIManager::AddAbsoluteUI<FallDownUI>();
  if (fallDownUI) fallDownUI->SetData();
}

void FallDownUI::SetData() {
  // Ends a count that still runs before its Cancel is replaced, or two would write to the same
  // text.
  counting();
  counting = Cancel();
  Count(counting);
}
Task<> FallDownUI::Count(Cancel) {
  for (int left = 5; left > 0 && IsFallen(); --left) {  // who leaves the place has risen already
    tf_time->text = std::to_string(left);
    co_await Delay(1);
  }
  tf_time->text.clear();
  if (IsFallen()) co_await Delay(1);  // or the next death would show none
  Close();
}

void FallDownUI::Dispose() {
  counting();
  // Clears the shared lease only if it still points here, so that another one's entry stays.
  if (fallDownUI == Lease<FallDownUI>(this)) fallDownUI = {};
  MUIItem::Dispose();
}
