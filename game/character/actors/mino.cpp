/*
 * Ties a player's record to the actor on the map. SetData binds the record and subscribes to it;
 * from then on the handlers turn its changes into work: the preset rebuilds body, weapon, glow or
 * pet, the look only redresses the body, and a whole record decides how the actor enters. Body and
 * pet come from the pool and are replaced when their prefab key changes. OnRecycle has to undo all
 * of this, because the actor itself is pooled too. Previews share Follow and RefreshModel but have
 * no characterData, hence the checks for it.
 */
#include "game/character/actors/mino.h"

#include "engine/movement/physics.h"
#include "engine/ui/input.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/greeters.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/ai.h"
#include "game/companions/avatar_control.h"
#include "game/companions/pet_control.h"
#include "game/data/sheets/asset_characters.h"
#include "game/world/places/place_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/particle_control.h"
#include "lib/presentation/presentation_control.h"

namespace {

constexpr int64_t settling = 1000;  // ms after a join in which those who are here already come in

}

void Mino::Created() {
  Character::Created();
  if (const auto tap = object->Get<Tap>()) tap->onTap.Add({this, &Mino::TappedHandler});
}

void Mino::TappedHandler(Vec3) { TargetControl::Touch(Lease<Character>(this)); }

// ---------------------------------------------------------------- its record

void Mino::SetData(const Ptr<CharacterData>&) { throw Error("a player is made of a player's record"); }

void Mino::SetData(const Ptr<::MinoData>& mino) {
  CharacterData& data = *mino->characterData;
  data.Init(data.id, object);
  Character::SetData(mino->characterData);
  _layerNum = LayerNamed("Default");
  // The record's place is flat: its y is the z of the world, and the actor starts at height 0.
  moveTrans->SetPos({data.pos.x, 0, data.pos.y});
  _isInited = mino->type == ::MinoData::MY;
  if (const auto tap = object->Get<Tap>()) tap->Enable(!_isInited);  // whom I stand before can be tapped through me
  if (!_isInited) {
    if (!characterSignboard)
      characterSignboard = MObjectPool::Spawn<CharacterSignboard>("Prefab/UI/CharacterSignboard", object, true);
    if (characterSignboard) characterSignboard->SetData(this);
  }
  mino->SubscribeFirst({this, &Mino::MinoDataRefreshHandler});
  Follow(mino);
  CheckAndResetPet();
  // Last, because Follow and CheckAndResetPet have just spawned body and pet, and the pet is
  // hidden here as well.
  if (!_isInited) Disappear();  // until it is known how they look and where they stand
}

// _minoData must be set before RefreshModel, which reads everything from it.
void Mino::Follow(const Ptr<::MinoData>& mino) {
  _minoData = mino;
  mino->preset->SubscribeFirst({this, &Mino::PresetDataRefreshHandler});
  mino->SubscribeFirst({this, &Mino::LookRefreshHandler});
  RefreshModel();
}

void Mino::OnRecycle() {
  Character::OnRecycle();
  // Calls off an arrival that still waits in AppearLater. The fresh Cancel is for the next player
  // who gets this actor from the pool.
  appearance();
  appearance = Cancel();
  if (minoBody) minoBody->ResetWeapon();
  MObjectPool::Recycle(std::exchange(minoBody, {}));
  MObjectPool::Recycle(std::exchange(petBody, {}));
  MUtilTransform::RecycleAllChildTransform(effectContainer);
  animator = nullptr;
  // With an old key left here, a next player with the same avatar would compare equal in
  // CheckAndResetBody and stay without a body.
  _bodyKey.clear();
  _petKey.clear();
  _isChangedBody = false;
  const auto mino = std::exchange(_minoData, nullptr);
  // Without a record nothing was followed, so there is nothing to unsubscribe.
  if (!mino) return;
  mino->UnsubscribeFirst({this, &Mino::MinoDataRefreshHandler});
  mino->preset->UnsubscribeFirst({this, &Mino::PresetDataRefreshHandler});
  mino->UnsubscribeFirst({this, &Mino::LookRefreshHandler});
}

void Mino::Dispose(bool withEffect) {
  // Played before the recycling, while the actor still stands where the effect belongs.
  if (withEffect) PresentationControl::PlayWorldPos("teleport_up", moveTrans->Pos());
  MObjectPool::Recycle(Lease<Mino>(this));
}

// ---------------------------------------------------------------- coming and going

void Mino::Appear() {
  Character::Appear();
  ResetEffect();  // a journey puts the glow out
  // A pet that is already active keeps its place; only a hidden one is put beside its owner again.
  if (petBody && !petBody->object->Active()) {
    PutPetBeside();  // it doesn't come running from where it was
    petBody->object->SetActive(true);
  }
  Greeters::Remember(*this);
}
void Mino::Disappear() {
  Character::Disappear();
  if (petBody) petBody->object->SetActive(false);
}

// The record follows its actor. Who comes after me is beamed down; who was here stands there at once.
void Mino::MinoDataRefreshHandler(RefreshableData<>&, const Events& events) {
  // An empty field name marks news of the whole record; a list without events counts as none.
  const bool isWhole = std::any_of(events.begin(), events.end(), [](auto& event) { return event.field.empty(); });
  if (!isWhole) return;     // the database may tell the look before the server the rest
  ResetExplorationState();  // a whole record says nothing of each state
  // Only the first whole record brings the actor in; later ones stop here, with the states reset.
  if (std::exchange(_isInited, true)) return;
  if (characterData->State().Current() == SIMULATE_STATE::DEAD) return Death();
  // A record completed 400 ms after the join shows its player at once; from 1000 ms on he waits
  // for AppearLater.
  if (TimeControl::ServerUTCTime() - PlaceControl::JoinTime < settling) return Appear();
  AppearLater(this, appearance);
}
Task<> Mino::AppearLater(Lease<Mino> mino, Cancel) {
  co_await Delay(APPEAR_DELAY);
  // During the delay the actor may have been recycled, which empties the lease, or have died.
  if (!mino || mino->characterData->State().Current() == SIMULATE_STATE::DEAD) co_return;
  mino->Appear();
  PresentationControl::PlayWorldObject("teleport_down", mino->characterData->id);
}

// ---------------------------------------------------------------- its look

void Mino::PresetDataRefreshHandler(RefreshableData<>&, const Events& events) {
  // Flags are gathered over all events first, so that "ava" and "wp" in one batch rebuild the
  // model once, not twice.
  bool body = false, pet = false;
  for (auto& event : events) {
    const std::string& field = event.field;
    const bool all = field.empty() && event.type == REFRESH_TYPE::ALL;
    body |= all || field == "ava" || field == "wp" || field == "wpFix" || field == "wpHide" || field == "fix";
    pet |= all || field == "pet" || field == "petFix";
  }
  if (body) RefreshModel();
  if (pet && characterData) CheckAndResetPet();  // not for a preview
  Greeters::Remember(*this);
}

void Mino::LookRefreshHandler(RefreshableData<>&, const Events& events) {
  const auto isLook = [](auto& event) { return event.field.empty() || event.field == "customData"; };
  // Without a body there is nothing to dress; CheckAndResetBody sets the look itself when it
  // spawns one.
  if (!minoBody || std::none_of(events.begin(), events.end(), isLook)) return;
  minoBody->SetLook(*_minoData);
  Greeters::Remember(*this);
}

void Mino::RefreshModel() {
  if (!_minoData->IsSet()) return;
  CheckAndResetBody();
  if (!minoBody) return;
  CheckAndResetWeapon();
  ResetEffect();
  if (_isChangedBody) SetCurrentAnimationState(IAnimationMoveable::MOVE_STATE_TYPE, IAnimationMoveable::IDLE);
  minoBody->object->SetLocalPos(Vec3(0));
}

void Mino::CheckAndResetBody() {
  const std::string key = AvatarControl::GetCurrentAvatarPrefabKey(*_minoData);
  if (key == _bodyKey) return;
  // The weapon comes off before the body goes back to the pool, as in OnRecycle.
  if (minoBody) minoBody->ResetWeapon();
  MObjectPool::Recycle(std::exchange(minoBody, {}));
  _bodyKey = key;
  minoBody = MObjectPool::Spawn<MinoBody>(BODY_PATH + key, object, true, true);
  animator = minoBody ? minoBody->animator : nullptr;
  if (!minoBody) return;
  minoBody->SetLayer(_layerNum);
  minoBody->SetLook(*_minoData);
  if (const auto figure = minoBody->Body()) {
    figure->own = _minoData->type == ::MinoData::MY;  // in a light of its own
    figure->sought = characterData && TargetControl::IsFoe(*this);
  }
  // The simulation has to learn the measures of the new body: what to flip, its scale, and the
  // AI's copy of that scale.
  if (characterData) {
    characterData->flipTrans = minoBody->object;
    characterData->scale = minoBody->oriScale;
    if (characterData->ai) characterData->ai->SetScale(minoBody->oriScale);
  } else {
    object->SetScale(Vec3(minoBody->RoomForHat()));  // in a preview
  }
  _isChangedBody = true;
  // Listeners hear of the new body before RefreshModel has given it its weapon and glow.
  ON_BODY_CHANGED();
}

void Mino::CheckAndResetWeapon() {
  if (!minoBody) return;
  if (_minoData->preset->wpHide) return minoBody->HideWeapon();
  minoBody->SetWeapon(AvatarControl::GetCurrentWeaponLookKey(*_minoData), _layerNum);
}

// Old glow goes first, so two never burn together. With a MYTHIC row for KEY, "KEY,3" plays
// AVATAR_FORCE_3, while "KEY" and "KEY,0" leave it dark.
void Mino::ResetEffect() {  // KEY,force: the highest avatars glow
  MUtilTransform::RecycleAllChildTransform(effectContainer);
  const auto parts = Split(_minoData->preset->ava, ',');
  const auto row = AvatarAssetData::GetDataWithoutError(std::string(parts[0]));
  if (!row || row->grade != "MYTHIC" || parts.size() != 2 || parts[1] == "0") return;
  ParticleControl::Play("AVATAR_FORCE_" + std::string(parts[1]), {.start = effectContainer});
}

void Mino::CheckAndResetPet() {
  const std::string key = _minoData->preset->pet.empty() ? "" : PetControl::GetCurrentPetPrefabKey(*_minoData);
  // An equal key is enough only if the pet exists or none is wanted; a pet that failed to spawn is
  // tried again at the next call.
  if (key == _petKey && (petBody || key.empty())) return;
  MObjectPool::Recycle(std::exchange(petBody, {}));
  _petKey = key;
  if (key.empty()) return;
  petBody = MObjectPool::Spawn<PetBody>(PetControl::BODY_PATH + key, {}, true, true);
  if (!petBody) return;
  // The pet is no child of the actor, so it inherits neither survival nor visibility; both are
  // copied by hand.
  petBody->object->survives = object->survives;
  petBody->object->SetActive(object->Active());
  petBody->SetLayer(_layerNum);
  petBody->SetOwner(*_minoData);
  PutPetBeside();
  petBody->SetFollowTarget(this);
}
// Needs a petBody; both callers have checked it. An owner at x 10, z 4 gets his pet at x 8, z 3.
void Mino::PutPetBeside() {
  const Vec3 here = moveTrans->Pos();
  petBody->object->SetPos({here.x - 2, 0, here.z - 1});  // before him it would hide him
}

// ---------------------------------------------------------------- in previews

void MinoPresentation::SetData(const Ptr<::MinoData>& mino) {
  object->SetScale(Vec3(1));
  // The layer must be set before Follow, which spawns the body with it.
  _layerNum = LayerNamed("Presentation");
  Follow(mino);
}

// ---------------------------------------------------------------- under construction

void MinoTester::FirstFrame() {
  auto data = Make<MinoData>();
  data->customData = customData;
  mino->SetData(data);
}
void MinoTester::EachFrame() {
  // The flag is cleared as it is read, so each setting plays the motion once.
  if (std::exchange(setAnimation, false)) mino->PlayAnimation(animationKey);
}
