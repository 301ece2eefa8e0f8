/*
 * Runs the action part of the head-up display: switches for automatic fighting and CA, potions,
 * skill set, and buttons for the things at hand. Switches that the server must grant change only
 * after its answer. UpdateAreaEvent runs on each fixed step, looks up the spots around the hero,
 * and rebuilds the event buttons only when something about them has changed. RefreshEventUI
 * collects these buttons as offers from the held object, the areas and the nearest spot, and then
 * fills the container.
 */
#include "game/display/game_action_ui.h"

#include "game/battle/combat/target_popup.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "game/hero/character_potion_ui.h"
#include "game/items/info/item_use_popup.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/inventory/preset_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/settings/setting_values.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/hold_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/utils.h"
#include "lib/net/event_bus.h"
#include "lib/presentation/particle_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// Looks through the whole inventory for something that adds HP, so it can find more than the
// potions that Potion() chooses from.
bool HasRemedy() {  // of whatever kind
  return std::ranges::any_of(DataControl::MyLoadData->inventoryData->data, [](auto& stack) {
    return stack.second > 0 && InventoryControl::GetItemAbilityValueFromAssetData(stack.first, "ADD_HP") > 0;
  });
}

}

void GameActionUI::SetData() {
  const Lease<GameActionUI> use(this);
  SetNearSpot({});
  MUtils::AddOnlyOne(PresetControl::OnSkillIndexChange, {use, &GameActionUI::OnSkillIndexChange});
  MUtils::AddOnlyOne(ApplicationManager::FixedStepEvent, {use, &GameActionUI::UpdateAreaEvent});
  // Leaving a place by either event ends the automatic fight on this side, without a request.
  for (auto* end : {&PlaceControl::OnLeaving, &PlaceControl::OnPlaceOut})
    MUtils::AddOnlyOne(*end, {use, &GameActionUI::EndAuto});
  autoEffect->SetActive(DataControl::MyMinoData->characterData->auto_);
  CAEffect->SetActive(DataControl::MyLoadData->CA);
  // The list of potions is taken once, here. Their counts are read anew on each step.
  potions = InventoryControl::Potions();
  UpdateSkillIndexText();
  ShowPotions();
}
void GameActionUI::Clear() {
  includeAreaSpot.clear();
  SetNearSpot({});
}
void GameActionUI::Deactivated() {  // with the head-up display
  MUIItem::Deactivated();
  // The offers are rebuilt only if a spot was near until now.
  if (SetNearSpot({})) RefreshEventUI();
}

// ---------------------------------------------------------------- fights

void GameActionUI::OnClickWeapon() {
  const auto next = ExplorationControl::NextSpot();
  if (next && !next->data->character) return NavControl::GoTo(*next);  // all foes have fallen: the chest is left, say
  if (const auto foe = TargetControl::FoeToStrike()) MinoControl::SetTarget(foe->CharacterID());
}

// Changes only the local record and the display. OnClickAuto asks the server first and comes here
// when it agrees. The reason for a pause is dropped either way, as it belonged to the previous
// state.
void GameActionUI::SetAuto(bool isOn) {
  DataControl::MyMinoData->characterData->auto_ = isOn;
  autoEffect->SetActive(isOn);
  pause.clear();
}
void GameActionUI::EndAuto() {                  // the server ends it, too
  if (DataControl::MyMinoData) SetAuto(false);  // nobody is left when the game ends
}
void GameActionUI::OnClickAuto() {
  // The wanted state is fixed at the press and carried into the answer, so the answer sets what
  // was asked for even if the record has changed meanwhile.
  const bool isOn = !DataControl::MyMinoData->characterData->auto_;
  const float range = SettingValues::AutoRangeValue();
  MinoControl::SetAuto(isOn, range, [use = Lease<GameActionUI>(this), isOn, range](JSONResponse& answer) {
    // The display may be gone by the time the answer comes, hence the lease and its check.
    if (!answer.IsSuccess() || !use) return;
    use->SetAuto(isOn);
    Toast(isOn ? "AUTO_ON" : "AUTO_OFF");
    if (isOn) ParticleControl::PlayWithCharacter(NumberText(range, "F0") + "M", Ref<Mino>(MinoControl::MyMino().Get()));
  });
}

void GameActionUI::SetCA(bool isOn) {
  DataControl::MyLoadData->CA = isOn;
  CAEffect->SetActive(isOn);
}
void GameActionUI::OnClickCA() {
  // Works as OnClickAuto does: the flag and its effect change only once the server has agreed.
  const bool isOn = !DataControl::MyLoadData->CA;
  MinoControl::SetCA(isOn, [use = Lease<GameActionUI>(this), isOn](JSONResponse& answer) {
    if (!answer.IsSuccess() || !use) return;
    use->SetCA(isOn);
    Toast(isOn ? "CA_ON" : "CA_OFF");
  });
}

void GameActionUI::OnClickSearch() {
  // An open list is closed first, so that pressing again doesn't stack a second one.
  MUIManager::CloseAllCurrentAbsoluteUI<TargetPopup>();
  if (auto list = MUIManager::AddAbsoluteUI<TargetPopup>()) list->SetData();
}

void GameActionUI::UpdateSkillIndexText() {
  // Sets count from 0 but are shown from 1: an `si` of 0 reads "1".
  tf_skillIndex->text = std::to_string(DataControl::MyMinoData->preset->si + 1);
}
void GameActionUI::OnSkillIndexChange() {
  UpdateSkillIndexText();
  const bool isEmpty = DataControl::MyMinoData->preset->CurrentSkillSet().empty();
  if (isEmpty && object->ActiveInTree()) Toast("SKILL_SET_EMPTY");  // where have they all gone?
}
void GameActionUI::OnClickSkillIndex() { PresetControl::ChangeNextSkillIndex(); }
void GameActionUI::OnClickPotion() { CharacterPotionUI::Open(); }
void GameActionUI::OnClickUse() {  // in the middle of a fight: what helps at once, and nothing that covers it
  const std::string potion = Potion();
  if (!potion.empty()) return InventoryControl::UseItem(potion, 1);  // the server knows who is hurt
  const CharacterData& me = *DataControl::MyMinoData->characterData;
  // Reached when no potion of the list is left. Somebody hurt without any remedy gets a message.
  // With another remedy, or at full health, the popup opens instead.
  if (me.hp < me.MaxHP() && !HasRemedy()) return Toast("NO_POTION");
  OnHoldUse();
}
void GameActionUI::OnHoldUse() {
  if (auto list = MUIManager::ShowPopup<ItemUsePopup>()) list->SetData();
}

// ---------------------------------------------------------------- things at hand

void GameActionUI::ShowStrike() const {
  const auto& foe = TargetControl::SelectedCharacter;
  // The strike sign is for a foe still at full health and goes with the first wound. IsFoe comes
  // after this test because it needs a foe that exists.
  const bool isUnhurt = foe && foe->characterData && foe->characterData->hp >= foe->characterData->MaxHP();
  strikeGO->SetActive(isUnhurt && TargetControl::IsFoe(*foe));
}
std::string GameActionUI::Potion() const {
  // The order of the list decides: the first kind in stock is used, and its count alone is shown,
  // not the sum of all kinds.
  for (auto& key : potions)
    if (InventoryControl::GetItemCount(key) > 0) return key;
  return {};
}
void GameActionUI::ShowPotions() const { tf_potions->text = std::to_string(InventoryControl::GetItemCount(Potion())); }
void GameActionUI::UpdateAreaEvent() {
  ShowStrike();
  ShowPotions();
  // The strike sign and the potion count are updated even outside a place. All that follows needs
  // the hero to be in one and the display to be visible.
  if (PlaceControl::State != PLACE_STATE::IN || !object->ActiveInTree()) return;
  const bool isAlone = DataControl::MyMinoData->characterData->auto_;
  autoEffect->SetActive(isAlone);
  pauseGO->SetActive(isAlone && !pause.empty());
  if (pauseGO->Active()) tf_pause->text = MLocaleManager::Get(pause);
  const Vec3 me = MinoControl::MyMino()->moveTrans->Pos();
  const size_t before = includeAreaSpot.size();
  // Must be asked before the list is updated: a spot that has vanished leaves an empty lease here,
  // and its buttons have to go even if the number of spots ends up the same.
  const bool isGone = std::any_of(includeAreaSpot.begin(), includeAreaSpot.end(), [](auto& spot) { return !spot; });
  SpotControl::GetAreaSpotObject(me, includeAreaSpot);
  const bool isOther = SetNearSpot(SpotControl::GetNearestSpotObject(me, nearDistance));
  if (includeAreaSpot.size() > before) OpenWorldMap();
  const bool isCarrying = bool(HoldControl::MyHoldSpotObject);
  // Picking something up or putting it down changes the offers without any spot changing, as the
  // PUT button depends on it.
  const bool hasLifted = std::exchange(carries, isCarrying) != isCarrying;
  if (isOther || isGone || hasLifted || includeAreaSpot.size() != before) RefreshEventUI();
}

// Only on the way in: whoever closes the map stands there still.
void GameActionUI::OpenWorldMap() const {
  // With another scene open, the map doesn't push itself in front.
  if (!SubSceneControl::IsBaseMode(SubSceneControl::state.Current())) return;
  if (std::ranges::any_of(includeAreaSpot, [](auto& spot) { return spot->LeadsOut(); }))
    SubSceneControl::ShowScene(SCENE_MODE::MAP);
}

// Returns whether anything changed, which tells the caller to rebuild the buttons. The focus and
// the data listened to move along with the spot.
bool GameActionUI::SetNearSpot(const Lease<SpotObject>& spot) {
  const bool wasNear = std::exchange(isNear, bool(spot));  // the spot itself may be gone, its buttons are not
  if (spot == nearSpot && wasNear == isNear) return false;
  nearSpot = spot;
  TargetControl::SetFocusSpot(spot);
  // The previous spot's data is let go before the new one's is registered, so only the current
  // spot can cause a refresh.
  ClearAllRefreshableData();
  if (spot) RegistRefreshableData(spot->data);
  return true;
}

void GameActionUI::RefreshEventUI() {
  // Built from nothing each time, so an offer that no longer holds simply doesn't return. The keys
  // let the container match buttons to offers.
  offers.clear();
  if (const auto held = HoldControl::MyHoldSpotObject; held && held->data) AddButton(*held, "PUT", held->data->key);
  for (auto& spot : includeAreaSpot)
    if (spot && spot->data) AddAreaButtons(*spot);
  if (nearSpot && nearSpot->data) {
    if (nearSpot->data->type == SPOT_TYPE::STRUCTURE)
      AddStructureButtons(*nearSpot);
    else
      AddNearButtons(*nearSpot);
  }
  List<std::string> keys;
  for (auto& [key, offer] : offers) keys.push_back(key);
  buttons.Fill(eventButtonContainer, keys, [this](GameEventButtonUI& button, const std::string& key) {
    const Offer& offer = offers.At(key);
    button.SetData(*offer.spot, offer.action, offer.eventKey);
  });
}

void GameActionUI::AddButton(SpotObject& spot, const std::string& action, const std::string& eventKey) {
  // Spot, action and event make up the key, as in "s1/OPEN/e1". A spot that is both an area and
  // the nearest one can offer the same thing twice and still gets one button.
  offers[spot.data->spot + "/" + action + "/" + eventKey] = {&spot, action, eventKey};
}
void GameActionUI::AddAreaButtons(SpotObject& spot) {
  for (auto& [key, event] : spot.data->ev) {
    auto row = EventAssetData::GetData(key);
    // A way out gets no button for standing in its area. AddNearButtons has no such exception, so
    // it can still get one as the nearest spot.
    if (row && !row->action.empty() && row->action != SpotObject::WAY_OUT) AddButton(spot, row->action, key);
  }
}
void GameActionUI::AddNearButtons(SpotObject& spot) {
  const auto main = EventAssetData::GetData(spot.data->key);
  for (auto& [key, event] : spot.data->ev) {
    auto row = EventAssetData::GetData(key);
    // The spot's main event can name one other event in `ignoreAction`, which then gets no button.
    // Without a main row nothing is held back.
    if (row && !row->action.empty() && !(main && main->ignoreAction == key)) AddButton(spot, row->action, key);
  }
}
void GameActionUI::AddStructureButtons(SpotObject& spot) {
  const auto& structure = spot.data->structure;
  const auto row = structure ? StructureAssetData::GetData(structure->id) : nullptr;
  // The buttons are listed for exactly one permission. If the player's own has no list, there are
  // none, and no other permission's list is tried.
  const auto* buttons = row ? row->ui.Find(PlaceControl::permission) : nullptr;
  if (!buttons) return;
  // A button's `value` is the level it needs: with 3 it is missing at level 2 and there from level
  // 3 on. Its `sub` is the action and its `type` the event key.
  for (auto& button : *buttons)
    if (button.value <= structure->lv) AddButton(spot, button.sub, button.type);
}
