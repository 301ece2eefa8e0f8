/*
 * Shows a spot as a sprout until the server clock reaches its duration, then as the plant named by
 * its loot row. SetData picks the stage at once; for a sprout, CheckGrown then looks every second
 * and makes the switch with a puff of smoke. Each change of stage also creates or updates the
 * spot's signboard.
 */
#include "game/world/spots/plant.h"

#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/world/maps/map_control.h"
#include "game/world/spots/signboards.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/core/time_control.h"
#include "lib/presentation/particle_control.h"

void Plant::SetData(SpotObject& spot) {
  spotObject = &spot;
  MapControl::SetPositionAndRotation(spot.data->spot, spot.object, spot.data->pos);
  // duration is a moment on the server clock, not a length: with 5000 it is a sprout at 4999 and
  // grown at 5000.
  SetPlantActive(TimeControl::ServerUTCTime() >= spot.data->duration);
}

void Plant::SetPlantActive(bool isGrown) {
  // An empty isActive equals neither value, so the first call goes through; repeating a stage does
  // nothing, not even to the board.
  if (isActive == isGrown) return;
  isActive = isGrown;
  MObjectPool::Recycle(std::exchange(plantObject, {}));
  if (isGrown) {
    TimeControl::RemoveSecondChangeAction(this);
    auto row = LootAssetData::GetData(spotObject->data->loot);
    if (row) plantObject = MObjectPool::Spawn(SpotControl::OBJECT_PATH + row->plant, object, true);
  } else {
    TimeControl::AddSecondChangeAction(this, {this, &Plant::CheckGrown});
    plantObject = MObjectPool::Spawn(SpotControl::OBJECT_PATH + std::string("SPROUT"), object);
  }
  auto& board = spotObject->signBoard;
  if (board)
    board->SetData(*spotObject);
  else
    board = SpotSignboard::Create(*spotObject);
}

void Plant::CheckGrown() {
  if (!spotObject || !spotObject->data || TimeControl::ServerUTCTime() < spotObject->data->duration) return;
  ParticleControl::Play("SMOKE_EXPLOSION", {.start = object, .source = object});
  SetPlantActive(true);
}

void Plant::Dispose() {
  TimeControl::RemoveSecondChangeAction(this);
  spotObject = {};
  // Without this, a reused plant of the same stage would return early from SetPlantActive and show
  // nothing.
  isActive.reset();
  MObjectPool::Recycle(std::exchange(plantObject, {}));
}
