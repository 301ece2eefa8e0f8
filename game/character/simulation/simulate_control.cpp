/*
 * Keeps handles to everything that is simulated, by id and again by layer, and steps them all on
 * each fixed step. The layer tables serve both the stepping and the search for the nearest object.
 * registedLayerDic remembers where each id is filed, so every change of layer goes through
 * LeaveLayer before the new layer is written. Handles may have expired and are locked before use.
 */
#include "game/character/simulation/simulate_control.h"

#include <limits>

#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "lib/app/application_manager.h"

SimulateControl::Objects SimulateControl::simulateDataDic;
Dict<std::string, SimulateControl::Objects> SimulateControl::simulateDataLayerDic;
Dict<std::string, std::string> SimulateControl::registedLayerDic;

void SimulateControl::Init() {
  simulateDataDic.clear();
  simulateDataLayerDic.clear();
  registedLayerDic.clear();
  // Unsubscribing first keeps a repeated Init from having everything stepped twice per fixed step.
  Dispose();
  ApplicationManager::FixedStepEvent.Add(&SimulateControl::UpdateSimulateData);
}
void SimulateControl::Dispose() { ApplicationManager::FixedStepEvent.Remove(&SimulateControl::UpdateSimulateData); }

namespace {

// Takes the id out of its layer's table but leaves registedLayerDic as it is; the caller then
// overwrites or removes that entry. An unknown id changes nothing.
void LeaveLayer(const std::string& id) {
  const std::string* layer = SimulateControl::registedLayerDic.Find(id);
  if (auto* objects = layer ? SimulateControl::simulateDataLayerDic.Find(*layer) : nullptr) objects->Remove(id);
}
void Remove(const std::string& id) {
  // Must come before the next line, which drops the only note of the layer to look in.
  LeaveLayer(id);
  SimulateControl::registedLayerDic.Remove(id);
  SimulateControl::simulateDataDic.Remove(id);
}

}

void SimulateControl::AddSimulateData(const std::string& id, ISimulateData& data) {
  // Without this, an id that was under A and is added again under B would be found in both and
  // stepped twice.
  LeaveLayer(id);
  simulateDataDic[id] = data.GetHandle();
  simulateDataLayerDic[data.Layer()][id] = data.GetHandle();
  registedLayerDic[id] = data.Layer();
}

void SimulateControl::RemoveSimulateData(const std::string& id, const ISimulateData& data) {
  const auto* held = simulateDataDic.Find(id);
  const auto registered = held ? held->lock() : nullptr;
  // If a new object has taken over the id, the late removal of the old one leaves it alone. An
  // expired handle is cleared whoever asks.
  if (!registered || registered.get() == &data) Remove(id);
}

void SimulateControl::ResetSimulateData(const std::string& id, ISimulateData& data, const std::string& newLayer) {
  data.SetLayer(newLayer);
  LeaveLayer(id);
  simulateDataLayerDic[newLayer][id] = data.GetHandle();
  registedLayerDic[id] = newLayer;
}

void SimulateControl::ClearSimulateDataWithoutMe(const std::string& myID) {
  for (auto& id : simulateDataDic.Keys())
    if (id != myID) Remove(id);
}

ISimulateData::Handle SimulateControl::GetNearestMonster(const CharacterData& character) {
  return GetNearestSimulateData(character.Pos(), character.GetDetect(), CollisionLayer::MONSTER);
}

ISimulateData::Handle SimulateControl::GetNearestSimulateData(Vec3 pos, float radius, const std::string& layer) {
  ISimulateData::Handle best;
  float bestDistance = std::numeric_limits<float>::max();
  const Objects* objects = simulateDataLayerDic.Find(layer);
  if (!objects) return best;
  for (auto& [id, handle] : *objects) {
    const auto object = handle.lock();
    if (!object || object->State().Current() == SIMULATE_STATE::DEAD) continue;
    const float distance = DistanceXZ(pos, object->Pos());
    // The edge of the radius counts as inside. With radius 5 and distances 5, 3 and 3, the first
    // is taken, the second replaces it and the third doesn't.
    if (distance < bestDistance && distance <= radius) {
      best = handle;
      bestDistance = distance;
    }
  }
  return best;
}

float SimulateControl::DistanceXZ(Vec3 a, Vec3 b) { return std::hypot(b.x - a.x, b.z - a.z); }

void SimulateControl::UpdateSimulateData() {
  for (auto& [layer, objects] : simulateDataLayerDic)
    for (auto& [id, handle] : objects)
      if (auto object = handle.lock()) Quietly("SimulateControl", [&] { object->UpdateSimulate(); });
}

// ---------------------------------------------------------------- layers

void CollisionLayer::SetCollisionLayer(MinoData& mino) {
  // The map is that of my own character, whichever player is passed in.
  const auto map = MapAssetData::GetDataWithoutError(DataControl::MyMinoData->map);
  const bool byGuild = map && GuildsFightIn(map->type);
  // Where guilds fight, members of one guild share a layer; otherwise, or without a guild, each
  // player is a layer of their own. Only the field is set here: an object already registered
  // changes tables through ResetSimulateData.
  mino.characterData->layer = byGuild && !mino.guild.empty() ? mino.guild : mino.characterData->id;
}

std::string CollisionLayer::GetCollisionLayer(const SpotData& spot) {
  switch (spot.type) {
    case SPOT_TYPE::CHARACTER:
      return spot.character ? spot.character->layer : NONE;
    case SPOT_TYPE::SKILL:
      return SKILL;
    case SPOT_TYPE::OBJECT:
      return spot.obj ? spot.obj->layer : NONE;
    default:
      return NONE;
  }
}
