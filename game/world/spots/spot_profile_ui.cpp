/*
 * Shows the name and hit points of the chosen figure and follows them until another is chosen or
 * the panel goes. SetData drops the former record, then listens to the new one's values, its state
 * and the scene mode. Changed values move the gauge, a death gives up the target, and the mode
 * shows or hides the panel. Forget undoes all three subscriptions.
 */
#include "game/world/spots/spot_profile_ui.h"

#include "game/character/actors/character.h"
#include "game/character/control/target_control.h"
#include "game/data/config/hero.h"
#include "game/data/records/character_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"

void SpotProfileUI::SetData(const Lease<Character>& character) {
  Forget();
  characterData = character->characterData;
  RefreshLocale();
  const auto& hidden = ConfigManager::HP_HIDE;
  _shouldHideHp = std::find(hidden.begin(), hidden.end(), characterData->key) != hidden.end();
  RegistRefreshableData(characterData);
  characterData->mstate.AddStateChangeHandler({this, &SpotProfileUI::OnState});
  SubSceneControl::state.AddStateChangeHandler({this, &SpotProfileUI::OnMode});
  const bool isBoss = characterData->type == SIMULATE_TYPE::BOSS;
  gauge = isBoss ? bossHPGauge : hpGauge;
  bossHPGauge->object->SetActive(isBoss);
  hpGauge->object->SetActive(!isBoss);
  gauge->ResetTargetValue();
  // The text is only needed for the question marks that ShowHP writes.
  gauge->tf_value->object->SetActive(_shouldHideHp);
  ShowHP(false);
  // Applied by hand, since the present mode may already cover the world.
  OnMode(SubSceneControl::state.Current());
}

void SpotProfileUI::RefreshLocale() {
  if (characterData) tf_name->text = MLocaleManager::Get(characterData->key);
}
void SpotProfileUI::ShowHP(bool isAnimated) {
  // At least 1, so the gauge does not get an empty range from 0 to 0.
  const float max = static_cast<float>(std::max(characterData->MaxHP(), 1));
  gauge->SetData(0, max, _shouldHideHp ? MotionGauge::NONE : MotionGauge::PERCENT);
  if (_shouldHideHp) {
    // A figure with hidden hit points shows a full gauge, whatever it has left.
    gauge->SetValue(max);
    return gauge->SetText("???");
  }
  const float hp = static_cast<float>(characterData->hp);
  if (isAnimated)
    gauge->SetTargetValue(hp);
  else
    gauge->SetValue(hp);
}

void SpotProfileUI::OnState(const SIMULATE_STATE& state) {
  if (state == SIMULATE_STATE::DEAD) TargetControl::LoseTarget();
}

void SpotProfileUI::OnMode(const SCENE_MODE& mode) {  // it belongs to the world, not to the screens over it
  // An animation leaves the panel as it is, shown or hidden.
  if (mode == SCENE_MODE::ANIMATION) return;
  if (!SubSceneControl::IsBaseMode(mode) || SubSceneControl::IsWorldCovered()) return Hide();
  ShowHP(false);
  Show();
}

void SpotProfileUI::Forget() {
  SubSceneControl::state.RemoveStateChangeHandler({this, &SpotProfileUI::OnMode});
  // Null after the first call, so a Dispose that follows finds no record to unsubscribe from.
  if (auto data = std::exchange(characterData, nullptr)) {
    data->mstate.RemoveStateChangeHandler({this, &SpotProfileUI::OnState});
    UnregistRefreshableData(data);
  }
}
// While it goes, a change of place would show it again, and its figure's end take what was chosen instead.
void SpotProfileUI::Close() {
  SubSceneControl::state.RemoveStateChangeHandler({this, &SpotProfileUI::OnMode});
  if (characterData) characterData->mstate.RemoveStateChangeHandler({this, &SpotProfileUI::OnState});
  MUIItem::Close();
}
void SpotProfileUI::Dispose() {
  Forget();
  MUIItem::Dispose();
}
