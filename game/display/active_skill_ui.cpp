/*
 * Draws the row of active skills and passes presses on to the skill and preset controls.
 * ActiveSkillUI spawns the buttons and gives each the skill of its slot, again whenever the preset
 * reports a change. A button keeps only the skill's key and looks the record up in the character's
 * skill map each time. Between such changes, FixedStep redoes nothing but the cooldowns.
 */
#include "game/display/active_skill_ui.h"

#include "game/battle/skills/skill_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/items/inventory/preset_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// Needs MyMinoData to be set, as nothing is checked here.
const CharacterData& Me() { return *DataControl::MyMinoData->characterData; }
void Feed(const char* key) { LogMessageUI::Show(MLocaleManager::Get(key)); }

}

// ---------------------------------------------------------------- one button

const SkillData* SkillButtonUI::Data() const { return skillKey.empty() ? nullptr : Me().skillMap.Find(skillKey); }

void SkillButtonUI::SetData(const std::string& key, int index, bool withGuide) {
  skillKey = key;
  // The guide finds a button by prefix and slot index, so the name stays with the place and not
  // with the skill.
  if (withGuide) GuideControl::SetGuide(guidePrefix + std::to_string(index), this);
  Refresh();
}
void SkillButtonUI::OnRecycle() {
  MUIItem::OnRecycle();
  // Without a key Data() gives null, so a button taken from the pool can't use the skill of its
  // last owner.
  skillKey.clear();
}

void SkillButtonUI::Refresh() {
  const bool isSet = !skillKey.empty();
  iconGO->SetActive(isSet);
  infoGO->SetActive(isSet);
  if (isSet) icon->sprite = ICON_SKILL + skillKey;
  isOn = isSet && PresetControl::IsSkillOn(skillKey);
  UpdateCooltime();
  RefreshSetOn();
}

void SkillButtonUI::UpdateCooltime() {
  const SkillData* skill = Data();
  const auto row = skill ? SkillAssetData::GetDataWithoutError(skillKey) : nullptr;
  // In milliseconds. With 1250 left of a `cool` of 5000 the cover is a quarter full and the text
  // says 1.3, since tenths are rounded up. Time left beyond `cool` is cut to a full cover.
  const int64_t left = row ? skill->activeTime - TimeControl::ServerUTCTime() : 0;
  const bool isCooling = left > 0 && row->cool > 0;
  iconCover->amount = isCooling ? std::min(static_cast<float>(left) / static_cast<float>(row->cool), 1.f) : 0;
  const int64_t tenths = (left + 99) / 100;  // "0.0" would say that it is ready
  tf_time->text = isCooling ? NumberText(static_cast<float>(tenths) / 10, "F1") : "";
}

void SkillButtonUI::RefreshSetOn() {
  iconContainer->pos = isOn ? onPos : offPos;
  onEffect->SetActive(isOn);
}

void SkillButtonUI::OnClickButton() {
  if (skillKey.empty()) return Toast("EMPTY_SKILL_SLOT");
  const SkillData* skill = Data();
  const auto row = skill ? SkillAssetData::GetData(skillKey) : nullptr;
  if (!row) return;
  if (ExplorationStateControl::IsState(ExplorationStateControl::STUN)) return Toast("STUN_ALERT");
  // Asks the cover as last drawn, not the clock, so a press agrees with what the player sees.
  // UpdateCooltime must therefore keep setting it to exactly 0 when the skill is ready.
  if (iconCover->amount != 0) return Feed("NOT_READY");
  // In an automatic fight mana isn't checked here, and the request goes out regardless.
  if (!Me().auto_ && Me().mp < AtLevel(row->mp, skill->level)) return Feed("NOT_ENOUGH_MANA");
  // Hands over a copy, because the record in the map is replaced when the set changes.
  SkillControl::UseUserSkill(SkillData(*skill));
}

void SkillButtonUI::OnHold() {
  button->SetDragState(true);  // the end of this press uses nothing
  if (Data()) SetOn(!isOn);
}
void SkillButtonUI::SetOn(bool on) {
  const SkillData* skill = Data();
  // Leaves early if nothing changes, so PresetControl hears only of real switches. The button
  // shows its new state before PresetControl is told.
  if (on == isOn || !skill) return;
  isOn = on;
  RefreshSetOn();
  PresetControl::SetSkillOn(skill->presetSlot, on);
}

// ---------------------------------------------------------------- the row

Lease<ActiveSkillUI> ActiveSkillUI::Create(bool withGuide) {
  auto made = MUIManager::AddAbsoluteUI<ActiveSkillUI>();
  if (made) made->SetData(withGuide);
  return made;
}

void ActiveSkillUI::SetData(bool guided) {
  const Lease<ActiveSkillUI> use(this);
  withGuide = guided;
  object->SetScale(SkillControl::ButtonScale());
  // Old buttons go before new ones are spawned, or a second call would double the row. The last
  // Refresh fills them, as a spawned button has no skill yet.
  Clear();
  for (int i = 0; i < ConfigManager::SKILL_BUTTON; ++i)
    if (auto button = MUIManager::Spawn<SkillButtonUI>(skillButtonContainer)) skillButtonUIList.push_back(button);
  MUtils::AddOnlyOne(PresetControl::OnSkillChange, {use, &ActiveSkillUI::Refresh});
  MUtils::AddOnlyOne(PresetControl::OnSkillIndexChange, {use, &ActiveSkillUI::Refresh});
  Refresh();
}

void ActiveSkillUI::Refresh() {
  const auto& set = DataControl::MyMinoData->preset->CurrentSkillSet();
  for (size_t i = 0; i < skillButtonUIList.size(); ++i) {
    const auto button = skillButtonUIList[i];
    if (!button) continue;
    // Slots are named from "A0" on, so the third button shows "A2". A slot missing from the set
    // empties its button.
    const auto* slot = set.Find("A" + std::to_string(i));
    const bool isKnown = slot && Me().skillMap.Has(slot->id);
    // A skill that isn't learned yet leaves the button as it was.
    button->SetData(!slot ? "" : isKnown ? slot->id : button->Skill(), static_cast<int>(i), withGuide);
  }
}

void ActiveSkillUI::FixedStep() {
  for (auto& button : skillButtonUIList)
    if (button && !button->Skill().empty()) button->UpdateCooltime();
}

void ActiveSkillUI::Clear() {
  skillButtonUIList.clear();
  MUtilTransform::RecycleAllChildTransform(skillButtonContainer);
}
void ActiveSkillUI::Dispose() {
  // The base class is disposed of first, then the buttons go back to the pool.
  MUIItem::Dispose();
  Clear();
}
