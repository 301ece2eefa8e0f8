/*
 * Shows one character's hp and mp as two gauges. SetData takes the character, subscribes to its
 * change events and draws at once without motion. Later changes of hp or mp, and each activation
 * of the screen, run the same Redraw with gliding switched on, so both gauges are fed from the
 * record and not from the event's arguments.
 */
#include "game/display/my_character_profile_ui.h"

#include "game/battle/skills/skill_control.h"
#include "game/character/actors/character.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/utils.h"

namespace {

void Fill(MotionGauge& gauge, int value, int most, bool glides) {
  gauge.SetData(0, static_cast<float>(most), MotionGauge::NORMAL);
  if (glides) return (void)gauge.SetTargetValue(static_cast<float>(value));
  // A glide begun earlier has its target dropped first, so that it doesn't mix with the jump to
  // the new value.
  gauge.ResetTargetValue();
  gauge.SetValue(static_cast<float>(value));
}

}

void MyCharacterProfileUI::SetData(Ptr<CharacterData> shown) {
  const Lease<MyCharacterProfileUI> use(this);
  data = shown;
  MUtils::AddOnlyOne(data->OnHPChangeEvent, {use, &MyCharacterProfileUI::OnHPChangeHandler});
  MUtils::AddOnlyOne(data->OnMPChangeEvent, {use, &MyCharacterProfileUI::OnMPChangeHandler});
  Redraw(false);
}

void MyCharacterProfileUI::OnClickMyCharacter() { SubSceneControl::ShowScene(SCENE_MODE::CHARACTER); }
void MyCharacterProfileUI::OnClickUseSkill() { SkillControl::ShowUserSkillPopup(); }

void MyCharacterProfileUI::Activated() {
  MUIItem::Activated();
  Redraw(true);
}
// A new record of the whole character raises this one alone, so both bars follow it.
void MyCharacterProfileUI::OnHPChangeHandler(Lease<Character>, int) { Redraw(true); }
void MyCharacterProfileUI::OnMPChangeHandler() { Redraw(true); }
void MyCharacterProfileUI::Redraw(bool glides) {
  if (!data) return;
  Fill(*hpGauge, data->hp, data->MaxHP(), glides);
  Fill(*mpGauge, data->mp, data->MaxMP(), glides);
}
