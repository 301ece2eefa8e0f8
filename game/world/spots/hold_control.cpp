/*
 * Keeps carried spots above the characters who carry them. A spot enters held when its record
 * names a holder, either through HoldChanged or in the sweep after a join, and each fixed step
 * then moves it over that holder. Once the holder id is empty, the effect stops and the spot goes
 * where its record says. Leaving the place stops the effects and drops the entries without putting
 * anything down.
 */
#include "game/world/spots/hold_control.h"

#include "game/character/actors/mino.h"
#include "game/data/records/place_data.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/presentation/particle_control.h"

constinit Lease<SpotObject> HoldControl::MyHoldSpotObject;
constinit Dict<std::string, HoldControl::HoldSpotData> HoldControl::held;

void HoldControl::Init() {
  // Takes the handlers off before they are added, so that a second Init doesn't leave them
  // subscribed twice.
  Dispose();
  ApplicationManager::FixedStepEvent.Add(&HoldControl::FixedStepHandler);
  PlaceControl::OnPlaceOut.Add(&HoldControl::PlaceOutHandler);
  PlaceControl::Type.AddStateChangeHandler(&HoldControl::PlaceChangedHandler);
}
void HoldControl::Dispose() {
  ApplicationManager::FixedStepEvent.Remove(&HoldControl::FixedStepHandler);
  PlaceControl::OnPlaceOut.Remove(&HoldControl::PlaceOutHandler);
  PlaceControl::Type.RemoveStateChangeHandler(&HoldControl::PlaceChangedHandler);
  PlaceOutHandler();
}

void HoldControl::Stop(const HoldSpotData& data) {
  if (data.particle) data.particle->StopImmediate();
}

void HoldControl::Hold(SpotObject& spot) {
  HoldSpotData& data = held[spot.data->spot];
  data.holder = {};  // it may have passed from hand to hand
  data.spotObject = &spot;
  // The effect starts once per spot; a change of holder keeps the one that is there.
  if (!data.particle) data.particle = ParticleControl::Play(HOLD, {.start = spot.object, .source = spot.object});
  if (spot.data->holderid == UserControl::userID())
    MyHoldSpotObject = &spot;
  else if (MyHoldSpotObject == Lease<SpotObject>(&spot))
    MyHoldSpotObject = {};
}

// The record's position is flat: its y is the world's z, so {3, 7} becomes (3, 0, 7).
void HoldControl::PutDown(SpotObject& spot) { spot.object->SetPos({spot.data->pos.x, 0, spot.data->pos.y}); }
void HoldControl::HoldChanged(SpotObject& spot) {
  if (!spot.data->holderid.empty()) return Hold(spot);
  if (const HoldSpotData* data = held.Find(spot.data->spot)) {
    Stop(*data);
    PutDown(spot);
    held.Remove(spot.data->spot);
  }
  // Stands outside the lookup, so my lease is cleared even when held had no entry.
  if (MyHoldSpotObject == Lease<SpotObject>(&spot)) MyHoldSpotObject = {};
}

void HoldControl::FixedStepHandler() {
  for (auto& [id, data] : held) {
    if (!data.spotObject || !data.spotObject->data) continue;
    // The holder's character may not be here yet, so a failed lookup is repeated on the next step.
    if (!data.holder) data.holder = PlaceControl::GetMino(data.spotObject->data->holderid);
    if (data.holder) data.spotObject->object->SetPos(data.holder->moveTrans->Pos() + Vec3(0, HOLD_SPOT_HEIGHT, 0));
  }
}

void HoldControl::PlaceOutHandler() {
  for (auto& [id, data] : std::exchange(held, {})) Stop(data);
  MyHoldSpotObject = {};
}
void HoldControl::PlaceChangedHandler(const PLACE_TYPE&) {
  for (auto& [id, spot] : SpotControl::SpotObjectDic)
    if (spot && spot->data && !spot->data->holderid.empty()) Hold(*spot);
}
