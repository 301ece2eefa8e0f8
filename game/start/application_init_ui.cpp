/*
 * Draws the progress bar of the start from the application's state. The numeric value of a state
 * doubles as its percentage, so renumbering the states moves the bar. FixedStep reads the state
 * anew each time, and no other code has to report progress here.
 */
#include "game/start/application_init_ui.h"

#include "lib/app/application_manager.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/assets/sprite_control.h"

void ApplicationInitUI::Created() {
  MUIItem::Created();
  slider->max = 100;
  tf_version->text = ApplicationManager::Version() + " (" + ApplicationManager::BuildTime() + ")";
  RefreshLocale();
}

void ApplicationInitUI::RefreshLocale() {
  // Either picture may be absent from a layout, hence the checks.
  if (title) title->sprite = SpriteControl::GetSpriteFromResourceWithLocale("Sprite/Title/title_");
  if (titleSmall) titleSmall->sprite = SpriteControl::GetSpriteFromResourceWithLocale("Sprite/Title/title_small_");
}

void ApplicationInitUI::FixedStep() {
  const APPLICATION_STATE state = ApplicationManager::state.Current();
  slider->object->SetActive(state != APPLICATION_STATE::DONE);
  switch (state) {
    case APPLICATION_STATE::INIT_START:
    case APPLICATION_STATE::INIT_FIREBASE:
    case APPLICATION_STATE::INIT_TIME:
    case APPLICATION_STATE::DONE:
      percent = static_cast<float>(state);
      break;
    case APPLICATION_STATE::INIT_DATABASE:
      // The download fills the stretch after this state's own value: half done adds 0.5 * 60, that
      // is 30 points.
      percent = static_cast<float>(state) + AssetDataControl::DownloadedShare() * DATABASE_PERCENT;
      break;
    // States not named above leave the bar where it was instead of throwing it back.
    default:
      break;
  }
  slider->value = percent;
  tf_percent->text = std::to_string(static_cast<int>(percent)) + " %";
}
