/*
 * Holds the player's aim and decides whom he fights. The selection consists of a spot, an event
 * key and a character, kept in statics that the whole file shares. Spots come in through
 * SetCurrentSpotAndEvent, which leads by way of SelectSpot to SetCharacter; characters come in
 * through Select, which first clears the spot. Beside the selection, `chosen` remembers whom the
 * player picked himself, so that the aim can pass to an attacker and return. The searches at the
 * end rank foes by who is fighting my character, who was chosen or wanted, and who is nearest.
 * Distances and foe checks read my own character's data, which has to be there before they are
 * called.
 */
#include "game/character/control/target_control.h"

#include "game/battle/combat/battle_control.h"
#include "game/character/actors/character.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/needs.h"
#include "game/character/simulation/simulate_control.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/ui/popups.h"

constinit Event<Lease<SpotObject>> TargetControl::OnSelectedSpotChange;
constinit Lease<Character> TargetControl::SelectedCharacter;
constinit Event<> TargetControl::OnTargetGone;

namespace {

constinit Lease<SpotObject> selectedSpot, focusedSpot;
std::string selectedEventKey;
constinit Lease<MUIItem> profile;
constinit Lease<SpotTarget> marker;
constinit Lease<Character> chosen;  // by the player's own finger; whoever bites may have the aim meanwhile
constinit float chosenWay = 0;      // to him, when he was chosen or another took it

void CloseProfile() {
  // Emptied before Close runs, so a call that comes back here from within Close finds nothing left
  // to close.
  if (auto open = std::exchange(profile, {})) open->Close();
}
void ClearMarks() {
  CloseProfile();
  MObjectPool::Recycle(std::exchange(marker, {}));
}

// Writes the aim into my character's simulation data; an empty handle clears it. Before that data
// exists the call does nothing.
void AimMyCharacterAt(ISimulateData::Handle target) {
  const auto& me = DataControl::MyMinoData;
  if (me && me->characterData) me->characterData->target = std::move(target);
}

// Whoever fights by himself would leave for the next foe instead of felling a tree.
void EndAuto() {
  const auto& me = DataControl::MyMinoData;
  // The exchange clears the flag within the test itself, so request and toast come only when auto
  // was on; a second call returns here.
  if (!me || !me->characterData || !std::exchange(me->characterData->auto_, false)) return;
  MinoControl::SetAuto(false, 0, {});
  Toast("AUTO_OFF");
}

void OnCharacterGone() {  // its actor goes back to the pool and will be someone else
  TargetControl::SelectedCharacter = {};
  ClearMarks();
  AimMyCharacterAt({});
  // Comes last, so that listeners find the selection, the marks and my character's aim cleared
  // already.
  TargetControl::OnTargetGone();
}

// Either of the two states is enough for SetCurrentSpotAndEvent to leave an open event as it is.
bool IsEventOpen() {
  return SubSceneControl::state.Current() == SCENE_MODE::SPOT_EVENT ||
         SubSceneControl::targetState.Current() == SCENE_MODE::SPOT_EVENT;
}

}

Lease<SpotObject> TargetControl::SelectedSpotObject() { return selectedSpot; }
Lease<SpotObject> TargetControl::FocusedSpotObject() { return focusedSpot; }
const std::string& TargetControl::SelectedEventKey() { return selectedEventKey; }
Ptr<EventAssetData> TargetControl::SelectedEventAssetData() {
  return selectedEventKey.empty() ? nullptr : EventAssetData::GetData(selectedEventKey);
}

// ---------------------------------------------------------------- spots

void TargetControl::SelectSpot(const Lease<SpotObject>& spot, const std::string& eventKey) {
  // Three cases follow. No spot clears the event and leaves its scene; a spot with a character and
  // no event selects that character; anything else is only stored, and the caller goes on to show
  // the event.
  if (selectedSpot) selectedSpot->SetSelect(false);
  selectedSpot = spot;
  CloseProfile();
  if (!spot) {
    selectedEventKey.clear();
    SubSceneControl::PopSceneData(SCENE_MODE::SPOT_EVENT);
  } else if (eventKey.empty() && spot->character) {
    SubSceneControl::PopSceneData(SCENE_MODE::SPOT_EVENT);
    spot->SetSelect(true);
    SetCharacter({});  // so that it gets its marks also when it was selected before
    SetCharacter(spot->character);
  }
  // Fires with an empty lease too. When a new event comes with the spot, SelectedEventKey still
  // gives the old key here, because the caller stores the new one afterwards.
  OnSelectedSpotChange(spot);
}

void TargetControl::SetCurrentSpotAndEvent(const std::string& spotKey, const std::string& eventKey) {
  const auto spot = SpotControl::GetSpotObjectInCurrentPlace(spotKey);
  // With an event the enemy stays selected: in a fight he would be selected anew at once, and close the event.
  if (!spot || (eventKey.empty() && !spot->character)) SetCharacter({});
  // Auto ends for a thing and for any event. Selecting an enemy without an event leaves it on.
  if (spot && (!spot->character || !eventKey.empty())) EndAuto();
  // Turning to a thing takes back the choice of a foe; otherwise IsOnTheWayToChosen could lead the
  // sword back to him.
  if (spot && !spot->character) chosen = {};
  const bool isOther = !(spot == selectedSpot);
  if (isOther) SelectSpot(spot, eventKey);
  // With event "cut" open at a tree, a call for the same tree without an event counts as the same
  // and returns below, so "cut" stays. A call for the tree with "talk" goes on and replaces it.
  const bool isSame = eventKey == selectedEventKey || (spot && eventKey.empty());  // whatever is open there stays
  if (!isOther && isSame && IsEventOpen()) return;
  selectedEventKey = eventKey;
  if (eventKey.empty() || !spot) return;
  CloseProfile();
  if (CheckPermission(eventKey))
    SpotEventControl::ShowSelectedEvent();
  else
    Toast("PERMISSION_DENIED");
}

bool TargetControl::CheckPermission(const std::string& eventKey) {
  const auto row = EventAssetData::GetData(eventKey);
  const auto& map = PlaceControl::CurrentMapAssetData;
  // Without a row, a map or an entry for this type of map, the event is open to everybody.
  // Otherwise lower values carry more rights: an entry of 2 admits a player with 0, 1 or 2, but
  // not one with 3.
  const PERMISSION* least = row && map ? row->permission.Find(map->type) : nullptr;
  return !least || *least >= PlaceControl::permission;
}

void TargetControl::SetFocusSpot(const Lease<SpotObject>& spot) {
  // The same spot returns at once, so its focus isn't switched off and on again.
  if (spot == focusedSpot) return;
  if (focusedSpot) focusedSpot->SetFocus(false);
  focusedSpot = spot;
  if (spot) spot->SetFocus(true);
}

void TargetControl::RemoveFocusSpot(const std::string& spotKey) {
  // The key is compared because the focus may have moved on to another spot, which must keep it.
  if (focusedSpot && focusedSpot->data && focusedSpot->data->spot == spotKey) SetFocusSpot({});
}
void TargetControl::RemoveSelectedSpot(const std::string& spotKey) {
  if (selectedSpot && selectedSpot->data && selectedSpot->data->spot == spotKey) LoseTarget();
}
void TargetControl::LoseTarget() {
  // Deselecting alone doesn't raise OnTargetGone, as an ordinary change of aim is no loss; it is
  // raised here, once nothing is selected any more.
  SetCurrentSpotAndEvent("", "");
  OnTargetGone();
}

// ---------------------------------------------------------------- characters

void TargetControl::SetCharacter(const Lease<Character>& character) {
  if (character == SelectedCharacter) return;
  // Has to come before SelectedCharacter changes: if the former actor kept the handler, its return
  // to the pool would wipe out the new selection.
  if (SelectedCharacter) SelectedCharacter->OnRecycleEvent.Remove(&OnCharacterGone);
  ClearMarks();
  SelectedCharacter = HPGauge::aimedAt = character;
  if (!character) return AimMyCharacterAt({});
  character->OnRecycleEvent.Add(&OnCharacterGone);
  AimMyCharacterAt(character->characterData->GetHandle());
  // Players get no profile. The hook may return an empty lease, which CloseProfile copes with.
  if (character->characterData->type != SIMULATE_TYPE::USER) profile = CharacterNeeds::showProfile(character);
  marker = MObjectPool::Spawn<SpotTarget>("Prefab/UI/SpotTarget");
  if (marker) marker->SetData(*character);
}

namespace {

float WayTo(const Character& other) {
  return SimulateControl::DistanceXZ(DataControl::MyMinoData->characterData->Pos(), other.characterData->Pos());
}
float DetectRadius() { return DataControl::MyMinoData->characterData->GetDetect(); }
// Exactly at the radius is not near: with a radius of 10, a foe at 9.9 counts and one at 10
// doesn't.
bool IsNear(const Character& other) { return WayTo(other) < DetectRadius(); }

// The first test matters: without it, no aim and no choice would compare equal and pass for a
// chosen foe.
bool IsChosen(const Lease<Character>& aim) { return aim && aim == chosen; }

void Select(const Lease<Character>& character) {
  const auto& aim = TargetControl::SelectedCharacter;
  const bool isSelected = character && character == aim;
  if (isSelected || MinoControl::IsMyCharacter(character)) return;
  // The aim is about to leave the chosen one, so the way to him is noted now; IsOnTheWayToChosen
  // measures against it later.
  if (IsChosen(aim)) chosenWay = WayTo(*aim);
  // Clears the character along with the spot, so the new one has to be set after it. `chosen`
  // survives, since only a spot without a character drops it.
  TargetControl::SetCurrentSpotAndEvent("", "");
  TargetControl::SetCharacter(character);
}

}

void TargetControl::AimAt(const Lease<Character>& character) {
  const auto& aim = SelectedCharacter;
  // The player's choice holds while that foe lives, may be struck and is near; once one of these
  // fails, the aim passes on.
  if (!(IsChosen(aim) && IsFoe(*aim) && IsNear(*aim))) Select(character);
}
bool TargetControl::SetTarget(const Lease<Character>& character) {
  // Read before Select, which changes the selection. Touch relies on it to tell the second touch
  // from the first.
  const bool wasSelected = character && character == SelectedCharacter;
  Select(character);
  // Select refuses my own character, so the choice counts only if the selection really became this
  // one; otherwise it is emptied.
  chosen = character == SelectedCharacter ? character : nullptr;
  if (chosen) chosenWay = WayTo(*chosen);
  return wasSelected;
}

void SpotTarget::SetData(const Character& character) {
  // As a child of the moving transform, the mark follows by itself. With a height of 2 and an
  // offset of (0, 0.3, 0) it sits at (0, 2.3, 0). The turn is reset because a pooled object may
  // carry an old one.
  object->SetParent(character.moveTrans);
  object->SetLocalPos(offset + Vec3(0, character.height, 0));
  object->SetLocalTurn(Quat(1, 0, 0, 0));
}

// ---------------------------------------------------------------- foes

namespace {

bool PlayersFightHere() { return PlayersFightIn(PlaceControl::Type.Current()); }

}

bool TargetControl::IsFoe(const Character& other) {
  const CharacterData &me = *DataControl::MyMinoData->characterData, &data = *other.characterData;
  if (data.mstate.Current() == SIMULATE_STATE::DEAD) return false;
  // The layer is the side: whoever shares mine is no foe. Of the others, monsters always count,
  // players only where the place lets them fight.
  return data.layer != me.layer && (data.type != SIMULATE_TYPE::USER || PlayersFightHere());
}

void TargetControl::Touch(const Lease<Character>& player) {
  if (!player || !SetTarget(player)) return;
  if (IsFoe(*player)) return MinoControl::SetTarget(player->CharacterID());
  // From here on he is no foe. If players do fight in this place, only two reasons are left: the
  // same side, or death.
  if (!PlayersFightHere()) return Toast("CAN_NOT_NONE_PVP");
  const bool isRival = player->characterData->layer != DataControl::MyMinoData->characterData->layer;
  if (!isRival) Toast("SAME_SIDE");  // else he has just fallen, as everybody sees
}

// ---------------------------------------------------------------- whom the sword takes

namespace {

bool IsStriking(const CharacterData& one) {
  constexpr int64_t betweenBlows = 7000;  // ms at most: the slowest strike every five seconds
  // A blow struck at 10000 still counts at 16999 and no longer at 17000.
  return TimeControl::ServerUTCTime() - one.struckAt < betweenBlows;
}
bool Strikes(const CharacterData& one, const CharacterData& other) {
  // The reference is weak: if whoever was struck is gone, it locks to null, which equals nobody.
  const auto struck = one.struck.lock();
  return struck.get() == &other && IsStriking(one);
}
bool FightsMe(const Character& other) {
  const CharacterData &me = *DataControl::MyMinoData->characterData, &data = *other.characterData;
  return Strikes(data, me) || Strikes(me, data);
}

bool IsBoss(const Character& other) { return other.characterData->type == SIMULATE_TYPE::BOSS; }

// Goes through spots, then players, and returns the nearest foe within the detect radius that
// `isMeant` accepts, or none. It selects nobody.
template <class F> Lease<Character> NearestFoe(F isMeant) {
  const Vec3 me = DataControl::MyMinoData->characterData->Pos();
  Lease<Character> nearest;
  float least = 0;
  const auto look = [&](const Lease<Character>& other) {
    // The order matters: IsFoe and IsNear read characterData, so the null tests come first, and
    // `isMeant` may count on a living foe nearby.
    if (!other || !other->characterData || !TargetControl::IsFoe(*other) || !IsNear(*other) || !isMeant(*other)) return;
    const float distance = SimulateControl::DistanceXZ(me, other->characterData->Pos());
    // The first one is taken whatever `least` holds. At distances 5, 3 and 3 the second wins, as a
    // tie doesn't replace it.
    if (nearest && distance >= least) return;
    nearest = other;
    least = distance;
  };
  for (auto& [id, spot] : SpotControl::SpotObjectDic)  // monsters, and the other guild's statue
    if (spot) look(spot->character);
  // My own character is in here too and drops out in IsFoe, having my own layer.
  for (auto& [id, player] : MinoControl::minoDic) look(player);
  return nearest;
}

Lease<Character> Wanted() {  // by a quest, or in a duel
  if (PlaceControl::Type.Current() == PLACE_TYPE::PVP) return PlaceControl::GetCharacter(BattleControl::PVPTargetID);
  return CharacterNeeds::foeAskedFor();
}
bool IsOnTheWayToChosen() {  // and hasn't turned back since others bit
  if (!chosen || !TargetControl::IsFoe(*chosen)) return false;
  // If he was 12 away when another took the aim, and the radius is 8, he stays first until the way
  // to him reaches 20.
  return IsChosen(TargetControl::SelectedCharacter) || WayTo(*chosen) < chosenWay + DetectRadius();
}
Lease<Character> WantedFirst() {
  if (IsOnTheWayToChosen()) return chosen;
  const auto wanted = Wanted();  // the way to a boss leads past all his guards: that is for the player to choose
  return wanted && !IsBoss(*wanted) ? wanted : nullptr;
}

bool IsForAnybody(const Character& other) {  // not players, who are left to whoever chooses them
  // A sleeping boss is passed over unless he has struck lately or is the wanted one himself.
  const bool sleeps = IsBoss(other) && BossesSleepIn(PlaceControl::Type.Current()) && !IsStriking(*other.characterData);
  return other.characterData->type != SIMULATE_TYPE::USER && (!sleeps || Wanted().Get() == &other);
}

}

Lease<Character> TargetControl::NextFoe() {
  const auto biter = NearestFoe(&FightsMe);
  return biter ? biter : WantedFirst();
}

Lease<SpotObject> TargetControl::DetectNearestTargetSpotObject() {
  const auto foe = NearestFoe(&IsForAnybody);
  if (!foe) LogMessageUI::Show(MLocaleManager::Get("NOT_FOUND_TARGET"));
  // Players are ruled out by IsForAnybody, so the character's ID serves as the key of its spot.
  // With no foe, the empty key clears the selection.
  SetCurrentSpotAndEvent(foe ? foe->CharacterID() : "", "");
  return selectedSpot;
}
Lease<Character> TargetControl::FoeToStrike() {
  const Lease<Character> aim = SelectedCharacter && IsFoe(*SelectedCharacter) ? SelectedCharacter : nullptr;
  // The present aim is kept while blows are exchanged with it, or while it is the player's choice
  // and near. After that come the nearest attacker, the chosen or wanted one, and last the nearest
  // for anybody.
  if (aim && (FightsMe(*aim) || (IsChosen(aim) && IsNear(*aim)))) return aim;
  Lease<Character> foe = NearestFoe(&FightsMe);
  if (!foe) foe = WantedFirst();
  if (!foe) {
    const auto spot = DetectNearestTargetSpotObject();
    return spot ? spot->character : nullptr;
  }
  // Not SetTarget, which would turn this foe into the player's own choice and forget the one he
  // made.
  Select(foe);
  return foe;
}
