/*
 * Fills the screens around a run: the hero with the food to take along, the content of the bag,
 * and the states that a spot offers. The first two make their item grid once and afterwards only
 * give it new rows. In the choice of states, a tap on a row passes the row's state to the screen,
 * which hands its key to the spot's event and closes.
 */
#include "game/world/exploration/run_choices.h"

#include "game/character/states/exploration_state_control.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {
constexpr int inRow = 6;
}

void ExplorationReadyUI::SetData(const Ptr<MinoData>& mino) {
  // From now on a change in the inventory reaches RefreshableDataHandler, which fills the grid
  // again.
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  characterUI->SetData(CharacterUI::PLAYER, mino->preset->AvatarLookKey());
  abilityUI->SetData(DataControl::MyMinoData->effectValueSetData);
  stateUI->SetData(mino->characterData);
  // A second SetData keeps the grid. Create may give none, hence the check in Refresh.
  if (!items) items = InvenItemScrollUI::Create(object, {0, 570}, {750, 150}, inRow, false);
  Refresh();
}
void ExplorationReadyUI::Refresh() {
  if (items) items->SetData(InvenItemScrollUI::INVEN, InventoryControl::invenItemDataDic, FILTER::FOOD, {RATION}, {});
}

void ExplorationBagUI::SetData(const Ptr<ExplorationData>& run) {
  // The bag holds bare keys and counts, but the grid takes rows grouped by category, as the
  // inventory has them. Two foods and one weapon become two lists, one with two rows and one with
  // a single row.
  InventoryControl::Index found;
  for (auto& [key, count] : run->bag) {
    const auto row = Make<InvenItemData>(key, count);
    found[row->category].push_back(row);
  }
  if (!items) items = InvenItemScrollUI::Create(object, {20, 190}, {710, 320}, inRow, true);
  if (items) items->SetData(InvenItemScrollUI::INVEN, found, FILTER::ALL, {}, {});
}

// ---------------------------------------------------------------- states to choose from

void ExplorationChoiceStateItemUI::SetData(const std::string& state, int64_t duration, Handler onClick) {
  _state = StateAssetData::GetData(state);
  _onClick = std::move(onClick);
  // With an unknown key the row's texts stay as they were, and OnClick does nothing.
  if (!_state) return;
  const std::string title = CharacterStatePopupUI::STATE + state;
  stateUI->SetData(state, duration);
  tf_title->text = MLocaleManager::Get(title);
  tf_type->text = _state->apply.empty() ? "" : MLocaleManager::Get(CharacterStatePopupUI::ACTIVE_TYPE + _state->apply);
  tf_description->text = MLocaleManager::Get(title + ConfigManager::DESCRIPTION);
  ExplorationStateControl::SetAbilityUI(_state, abilityContainer);
}
void ExplorationChoiceStateItemUI::OnClick() {
  if (_state) _onClick(*_state);
}

void ExplorationChoiceStateUI::SetData(const Ptr<SpotData>& spot, const std::string&) {
  _spot = spot;
  Refresh();
}
void ExplorationChoiceStateUI::Refresh() {
  MUtilTransform::RecycleAllChildTransform(stateContainer);
  // Checked after the recycling, so that a spot without a character shows an empty list and not
  // the rows of the spot before it.
  if (!_spot->character) return;
  const Lease<ExplorationChoiceStateUI> use(this);
  for (auto& [key, state] : _spot->character->stateMap)
    if (auto row = MUIManager::Spawn<ExplorationChoiceStateItemUI>(stateContainer))
      row->SetData(key, state.value, {use, &ExplorationChoiceStateUI::OnClickState});
}
void ExplorationChoiceStateUI::OnClickState(const StateAssetData& state) {
  // The event index is read from the spot at the tap, not when the screen was filled.
  SpotEventControl::Process(_spot->selectedEventIndex, state.key, {}, true, true);
  Close();
}
// Cancelling also leaves the sub scene, which a choice does not do here; the back key takes this
// way too.
void ExplorationChoiceStateUI::OnClickCancel() {
  SubSceneControl::Back();
  Close();
}
