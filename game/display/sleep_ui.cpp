/*
 * Covers the running game with a muted screen that counts time, experience and gold since it was
 * opened. Open shows the popup and SetData notes the starting values; TimeHandler then shows the
 * difference between now and those values, once at the start and again through a per-second action
 * while the screen is active.
 */
#include "game/display/sleep_ui.h"

#include "engine/sound/sound.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/property_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/ui/mui_manager.h"

SubSceneControl::Screens SleepUI::Open() {
  auto screen = MUIManager::ShowPopup<SleepUI>();
  if (!screen) return {};
  screen->SetData();
  return {screen};
}

void SleepUI::SetData() {
  startTime = TimeControl::ServerUTCTime();
  startExp = MinoControl::MyMinoData()->exp;
  startGold = PropertyControl::Gold();
  TimeHandler();
}

void SleepUI::TimeHandler() {
  // Without a current map the place's name stays blank and the elapsed time is still shown.
  const auto& map = PlaceControl::CurrentMapAssetData;
  const float gained = MinoControl::GetExpPercentFromCurrentLevel(MinoControl::MyMinoData()->exp - startExp);
  tf_inven->text = NumberText(InventoryControl::GetUseSlot()) + " / " + NumberText(InventoryControl::GetMaxSlot());
  tf_time->text = (map ? MLocaleManager::Get(map->key) : "") + " " +
                  MUtilTime::ToShortTimeString(TimeControl::ServerUTCTime() - startTime);
  tf_exp->text = "EXP : " + NumberText(gained, "P2");
  tf_gold->text = NumberText(PropertyControl::Gold() - startGold);
}

void SleepUI::Activated() {  // again when a notice that hid it has gone
  MUIItem::Activated();
  Sound::muted = true;
  TimeControl::AddSecondChangeAction(this, {Lease<SleepUI>(this), &SleepUI::TimeHandler});
}
void SleepUI::Deactivated() {  // a change of place takes it away without hiding it first
  // The mute is one switch for the game's sound, so whatever ends this screen has to pass through
  // here.
  Sound::muted = false;
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
