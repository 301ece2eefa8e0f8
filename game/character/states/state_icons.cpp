/*
 * Shows the states a character carries as icons with the time left, and explains one in a popup
 * while it is pressed. StatesUI matches its icons to the stateMap on Refresh, and once a second,
 * while active, has each icon look at its time again. An icon either follows a bearer, where
 * shownEnd is a moment on the server's clock, or tells a fixed duration without one. The screens
 * derived from StatesUI make the icons through Add.
 */
#include "game/character/states/state_icons.h"

#include "engine/ui/draw.h"
#include "game/battle/combat/apply_value_ui.h"
#include "game/battle/skills/skill_control.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/parse_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/buttons.h"
#include "lib/ui/widgets/tooltips.h"

// ---------------------------------------------------------------- what a state does

void CharacterStatePopupUI::SetData(const std::string& key, int64_t time, const Ref<Object>& target) {
  const auto row = StateAssetData::GetData(key);
  icon->sprite = ConfigManager::ICON_STATE + key;
  tf_title->text = MLocaleManager::Get(STATE + key);
  tf_activeType->text = row && !row->apply.empty() ? MLocaleManager::Get(ACTIVE_TYPE + row->apply) : "";
  // Left() is 0 for a state without end, so no time is shown for it.
  tf_turn->text = time > 0 ? MUtilTime::ToShortestTimeString(time) : "";
  tf_description->text = ParseControl::Parse(STATE + key + ConfigManager::DESCRIPTION);
  // A closing asked for before this filling must not shut the popup as soon as it shows.
  isReservatedClose = false;
  tooltipUI->SetTarget(target);
}
// A popup that isn't fully shown yet is only marked; StateChangeHandler closes it when it reaches
// SHOW. A short tap therefore still brings it up for a moment.
void CharacterStatePopupUI::CloseOrReservation() {
  if (UIState() == UI_STATE::SHOW) return Close();
  isReservatedClose = true;
}
void CharacterStatePopupUI::StateChangeHandler(State& changed) {
  MUIItem::StateChangeHandler(changed);
  if (changed.current() == UI_STATE::SHOW && isReservatedClose) Close();
}

// ---------------------------------------------------------------- its icon

void HeldStateUI::Follow(const std::string& key, const Ptr<CharacterData>& character) {
  stateKey = key;
  bearer = character;
  const StateData* state = bearer->stateMap.Find(key);
  // Taken over before UpdateTime compares, so that the first look isn't reported as a change of
  // time.
  shownEnd = state ? state->end : 0;
  UpdateTime();
}
void HeldStateUI::Tell(const std::string& key, int64_t duration) {
  stateKey = key;
  // Without a bearer UpdateTime has no state to look up, and Left() gives the duration back
  // unchanged.
  bearer = nullptr;
  shownEnd = duration;
  UpdateTime();
}

// An end of 10000 at server time 7000 leaves 3000; a told duration of 5000 stays 5000; 0 stays 0.
// It goes below zero when a state is past its end but not removed yet.
int64_t HeldStateUI::Left() const {
  return bearer && shownEnd != 0 ? shownEnd - TimeControl::ServerUTCTime() : shownEnd;
}

// A state that is prolonged changes in place and raises no event.
void HeldStateUI::UpdateTime() {
  const StateData* state = bearer ? bearer->stateMap.Find(stateKey) : nullptr;
  if (state && state->end != shownEnd) {
    // The new end is stored before the change is told, so each change is told once. Moving from
    // 10000 to 15000 tells 5000. To or from an endless state there is no meaningful difference,
    // and none is told.
    const int64_t before = std::exchange(shownEnd, state->end);
    if (before != 0 && shownEnd != 0) OnTimeChange(shownEnd - before);
  }
  tf_time->text = shownEnd == 0 ? "" : MUtilTime::ToShortestTimeString(std::max<int64_t>(Left(), 0));
}

void HeldStateUI::On(Act act, const Pointer&) {
  // Whatever the event, an open popup is let go first, so a second press can't leave two. If it
  // was fully shown, the button around the icon treats the press as a drag; if it was still
  // opening, the press may count as a tap on that button.
  if (auto before = std::exchange(characterStatePopupUI, {})) {
    if (auto below = object->Above<MButton>())
      below->SetDragState(before->UIState() == UI_STATE::SHOW);  // no tap, then
    before->CloseOrReservation();
  }
  if (act != Act::Down) return;
  characterStatePopupUI = MUIManager::AddAbsoluteUI<CharacterStatePopupUI>("Prefab/Common/CharacterStatePopupUI");
  // Left() is read once here: the time in the popup stands still while it is open.
  if (characterStatePopupUI) characterStatePopupUI->SetData(stateKey, Left(), object);
}
void HeldStateUI::Deactivated() {
  MUIItem::Deactivated();
  // Closed at once and not reserved, since the icon it points at is going away.
  if (auto open = std::exchange(characterStatePopupUI, {})) open->Close();
}

// ---------------------------------------------------------------- both kinds of it

namespace {

Lease<StateListItemUI> NewIcon(const Ref<Object>& parent) {
  return MObjectPool::Spawn<StateListItemUI>("Prefab/Exploration/StateListItemUI", parent);
}

}

Lease<StateListItemUI> StateListItemUI::Create(const Ref<Object>& parent, const std::string& key,
                                               const Ptr<CharacterData>& character, Vec3 offset) {
  auto made = NewIcon(parent);
  // If no icon could be spawned the caller gets an empty lease, which StatesUI accepts.
  if (!made) return {};
  made->applyValueOffset = offset;
  made->SetData(key, character);
  made->ShowImmediate();
  return made;
}
Lease<StateListItemUI> StateListItemUI::Create(const Ref<Object>& parent, const std::string& key, int64_t duration) {
  auto made = NewIcon(parent);
  if (!made) return {};
  made->SetData(key, duration);
  made->ShowImmediate();
  return made;
}

void StateListItemUI::SetData(const std::string& key, const Ptr<CharacterData>& character) {
  ShowIcon(key);
  Follow(key, character);
}
void StateListItemUI::SetData(const std::string& key, int64_t duration) {
  ShowIcon(key);
  Tell(key, duration);
}
void StateListItemUI::ShowIcon(const std::string& key) {
  const auto row = StateAssetData::GetData(key);
  // States of one category share its picture; a state without a category or row has one under its
  // own key. The popup goes by the key in either case.
  icon->sprite = ConfigManager::ICON_STATE + (row && !row->category.empty() ? row->category : key);
}
void StateListItemUI::OnTimeChange(int64_t difference) {
  // The difference keeps its sign: a shortened state gives a negative one.
  ApplyValueUI::ShowTime(difference, object->Pos() + applyValueOffset);
}

void BuffCell::SetData(const std::string& key, const Ptr<CharacterData>& character) {
  const auto row = StateAssetData::GetData(key);
  icon->sprite = row && !row->icon.empty() ? row->icon : ConfigManager::ICON + key;
  tf_name->text = MLocaleManager::Get(key);
  Follow(key, character);
}

// ---------------------------------------------------------------- all of one character

void StatesUI::SetData(const Ptr<CharacterData>& character) {
  // Keys left from the former character would make Refresh believe that their icons still exist.
  icons.clear();
  MUtilTransform::RecycleAllChildTransform(Container());  // also what an earlier use of the screen has left
  characterData = character;
  RegistRefreshableData(character);
  Refresh();
}
void StatesUI::Refresh() {
  if (!characterData) return;
  const auto& states = characterData->stateMap;
  // Icons go first for states that have ended, then come for new ones; those that stay are kept,
  // together with a popup opened from them.
  for (auto& key : icons.Keys())
    if (!states.Has(key)) {
      // The entry may be empty, because Add can fail. It is kept under its key all the same, so a
      // failed icon isn't tried again at every refresh.
      if (auto& icon = icons.At(key)) icon->Close();
      icons.Remove(key);
    }
  for (auto& key : states.Keys())
    if (!icons.Has(key)) icons[key] = Add(key);
  UpdateTimes();
}
void StatesUI::UpdateTimes() {
  for (auto& [key, icon] : icons)
    if (icon) icon->UpdateTime();
}
void StatesUI::Activated() {
  MUIItem::Activated();
  // Prolonging raises no event, so the ends are polled each second. Deactivated must undo this, or
  // a hidden screen would go on being called.
  TimeControl::AddSecondChangeAction(this, {this, &StatesUI::UpdateTimes});
  // Catches up at once with what changed while the screen was hidden.
  Refresh();
}
void StatesUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void CharacterBattleStatusUI::Refresh() {
  StatesUI::Refresh();
  // Hidden without a character as well as without states.
  stateContainer->SetActive(characterData && !characterData->stateMap.empty());  // it may be a button
}
Lease<HeldStateUI> CharacterBattleStatusUI::Add(const std::string& key) {
  return StateListItemUI::Create(stateContainer, key, characterData, stateListItemApplyValueOffset);
}
void CharacterBattleStatusUI::OnClickSkill() {
  if (characterData) SkillControl::ShowSkillPopup(characterData, {10, 100});
}

void BuffPopup::Open() {
  if (auto popup = MUIManager::ShowPopup<BuffPopup>()) popup->SetData(DataControl::MyMinoData->characterData);
}
void BuffPopup::Refresh() {
  StatesUI::Refresh();
  // Stands outside the base Refresh, which returns early without a character; the notice for an
  // empty list is shown then too.
  emptyGO->SetActive(!characterData || characterData->stateMap.empty());
}
Lease<HeldStateUI> BuffPopup::Add(const std::string& key) {
  auto cell = MUIManager::Spawn<BuffCell>(buffContainer);
  if (cell) cell->SetData(key, characterData);
  return cell;
}
