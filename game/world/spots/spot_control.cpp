/*
 * Keeps the objects of the current place in step with the server's spotMap. A join clears
 * everything and builds it anew through ResetAllSpotData; later events pass through
 * RefreshEventData, and both ways end in SetSpotData. Skills are kept in SkillObjectDic and other
 * spots in SpotObjectDic, both by the record's spot id, and the searches by distance look only at
 * the latter. SetEventData changes no object itself but hands the record to ModelControl.
 */
#include "game/world/spots/spot_control.h"

#include <boost/json.hpp>

#include "game/battle/skills/skill_object.h"
#include "game/character/control/target_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/maps/map_container.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/hold_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/net/records/record_player.h"

constinit Dict<std::string, Lease<SpotObject>> SpotControl::SpotObjectDic;
constinit Dict<std::string, Lease<SkillObject>> SpotControl::SkillObjectDic;
constinit List<std::string> SpotControl::DeadSpot;

namespace {

constexpr const char *MODEL = "PlaceData", *FIELD = "spotMap";

// Measures what is on the map; none: it does not count.
template <class F> Lease<SpotObject> Nearest(F measure) {
  // best, not least, tells whether anything was found, since a measure may be 0 or negative. Of
  // two equal measures the first one met stays.
  Lease<SpotObject> best;
  float least = 0;
  for (auto& [id, spot] : SpotControl::SpotObjectDic) {
    if (!spot || !spot->data) continue;
    const std::optional<float> distance = measure(*spot);
    if (distance && (!best || *distance < least)) {
      best = spot;
      least = *distance;
    }
  }
  return best;
}
float DistanceXZ(Vec3 one, const SpotObject& spot) {
  // Height is left out: 3 along x and 4 along z are 5 apart, however high either stands.
  const Vec3 way = spot.object->Pos() - one;
  return glm::length(Vec2(way.x, way.z));
}

bool LivesAgain(const SpotObject& spot, const SpotData& record) {
  const auto &before = spot.data->character, &now = record.character;
  // Compares the state the object is showing with the one in the new record; a spot without a
  // character on either side doesn't count.
  return before && before->mstate.Current() == SIMULATE_STATE::DEAD && now && now->state != SIMULATE_STATE::DEAD;
}

std::string TemplateOf(const SpotData& record) {
  // These two are chosen by type alone. The rest follow their row in the sheet, and EMPTY fills in
  // for a missing row or prefab, so the spot still gets an object.
  if (record.type == SPOT_TYPE::AREA) return "AREA";
  if (record.type == SPOT_TYPE::TIME) return "TIME";
  auto row = EventAssetData::GetData(record.key);
  return row && !row->prefab.empty() ? row->prefab : "EMPTY";
}

}

void SpotControl::Init() {
  DeadSpot.clear();
  PlaceControl::OnPlaceOut.Add([] { DeadSpot.clear(); });  // the next place has others of the same names
  PlaceControl::Type.AddStateChangeHandler(&SpotControl::PlaceChangeHandler);
  if (auto place = DataControl::placeData) place->SubscribeOnlyOne(&SpotControl::RefreshDataHandler);
  HoldControl::Init();  // after the spots: it looks for those that are carried
}
void SpotControl::RegisterRecords() {
  CommandRecordPlayer::Register("LIMIT", [](CommandRecordPlayer&, const RecordItemData& item) {
    const auto spot = GetSpotObjectInCurrentPlace(item.sub);
    if (!spot || !spot->data) return;
    // sub names the spot, source the event within it, and the value is stored under my user id.
    // Refresh then names the event to whoever listens to the spot's data.
    spot->data->ev.At(item.source).limit[UserControl::userID()] = item.GetValue<int>();
    spot->data->Refresh({REFRESH_TYPE::CHANGE, "ev", item.source});
  });
}
void SpotControl::Dispose() {
  // The handlers go before the objects, so that no change builds new ones during the clearing.
  PlaceControl::Type.RemoveStateChangeHandler(&SpotControl::PlaceChangeHandler);
  if (auto place = DataControl::placeData) place->Unsubscribe(&SpotControl::RefreshDataHandler);
  ClearAllObject();
  HoldControl::Dispose();
}

// ---------------------------------------------------------------- following the server

void SpotControl::PlaceChangeHandler(const PLACE_TYPE&) {
  // Type also tells its handlers when the type stays the same, so going from one place to another
  // of its kind rebuilds the spots too.
  if (auto place = DataControl::placeData) ResetAllSpotData(place->spotMap);
}
void SpotControl::RefreshDataHandler(IslandData&, const Events& events) { RefreshEventData(events); }

void SpotControl::ResetAllSpotData(SpotMap& spots) {
  ClearAllObject();
  // The dead may still be in the map of records. They are taken out before the loop, or they would
  // be built again.
  for (auto& dead : std::exchange(DeadSpot, {})) spots.Remove(dead);
  for (auto& [id, record] : spots)
    if (record) SetSpotData(*record);
}

void SpotControl::RefreshEventData(const Events& events) {
  for (auto& event : events) {
    if (event.field != FIELD) continue;
    if (!MapControl::CurrentMapContainer()) return;  // the next place builds all of its own
    if (event.type == REFRESH_TYPE::REMOVE) RemoveSpotData(event.key);
    auto* record = event.As<SpotData>();
    // The type is tested again because a REMOVE event may carry its record too, which must not
    // bring back the spot just removed.
    if (record && (event.type == REFRESH_TYPE::ADD || event.type == REFRESH_TYPE::CHANGE)) SetSpotData(*record);
  }
}

void SpotControl::SetSpotData(const SpotData& record) {
  if (auto held = GetSpotObjectInCurrentPlace(record.spot)) {
    // A known spot is updated where it stands. Only a dead character whose record is alive again
    // is removed and built from the start below.
    if (!LivesAgain(*held, record)) return held->UpdateSpotData(record);
    RemoveSpotData(record.spot);  // it may not have quite gone
  }
  if (record.type == SPOT_TYPE::SKILL) return SetSkillData(record);
  // A merged spot gets no object; its record stays in the map only.
  if (record.type == SPOT_TYPE::SPOT_MERGE) return;
  auto spot = MObjectPool::Spawn<SpotObject>(OBJECT_PATH + TemplateOf(record), SpotContainer());
  if (!spot) return;
  spot->SetData(record, true);
  // Dynamic types are not placed here, so their record's position is not applied at this step.
  if (!IsDynamaic(record.type)) MapControl::SetPositionAndRotation(record.spot, spot->object, record.pos);
  // A spot that can be carried is placed by its record, and this has to come after the line above,
  // whose result it replaces.
  if (const auto row = EventAssetData::GetDataWithoutError(record.key); row && row->action == HoldControl::HOLD)
    HoldControl::PutDown(*spot);
  // Entered last, so a search doesn't meet a spot that has no data or position yet.
  SpotObjectDic[record.spot] = spot;
}

void SpotControl::SetSkillData(const SpotData& record) {
  if (auto held = GetSkillObjectInCurrentPlace(record.spot)) return held->UpdateSpotData(record);
  // A skill whose key has no template, or a record without a skill, falls back to the blob-only
  // template.
  const Ref<Object> own = record.skill ? Resources::Template(SKILL_PATH + record.skill->skillData.key) : nullptr;
  auto skill = MObjectPool::Spawn<SkillObject>(own ? own : Resources::Template(BLOB_ONLY_SKILL_PATH), SpotContainer());
  if (!skill) return;
  skill->SetData(record, false);
  SkillObjectDic[record.spot] = skill;
}
void SpotControl::RemoveSkillObject(SkillObject& skill) {
  // The entry goes before the object is recycled, so the dictionary doesn't lead to a skill that
  // is back in the pool.
  if (skill.data) SkillObjectDic.Remove(std::string(skill.data->spot));
  MObjectPool::Recycle(Lease<SkillObject>(&skill));
}

void SpotControl::RemoveSpotData(const std::string& spotKey) {
  // An id is looked up among the skills first; one that is in neither dictionary is ignored.
  if (auto skill = GetSkillObjectInCurrentPlace(spotKey)) return RemoveSkillObject(*skill);
  if (!SpotObjectDic.Has(spotKey)) return;
  TargetControl::RemoveFocusSpot(spotKey);
  TargetControl::RemoveSelectedSpot(spotKey);
  // The lease keeps hold of the spot while its entry is removed, so whatever Dispose sets off no
  // longer finds it by id.
  const Lease<SpotObject> gone = SpotObjectDic.At(spotKey);
  SpotObjectDic.Remove(spotKey);
  if (gone) gone->Dispose(false);
}

void SpotControl::SetEventData(const std::string& spot, const SpotData* eventData) {
  // Without eventData this null object is what gets sent for the spot.
  boost::json::value told = SpotData::NULL_OBJECT();
  if (eventData) ToJson(*eventData, told);
  ModelControl::UpdateDictionary(MODEL, FIELD, {{spot, told}});
}

void SpotControl::ClearAllObject() {
  // The targets are let go first, while the spots they point to are still there. Each dictionary
  // is then emptied before its objects are given back.
  TargetControl::SetCurrentSpotAndEvent("", "");
  TargetControl::SetFocusSpot({});
  for (auto& [id, skill] : std::exchange(SkillObjectDic, {})) MObjectPool::Recycle(skill);
  for (auto& [id, spot] : std::exchange(SpotObjectDic, {}))
    if (spot) spot->Dispose(false);
}

// ---------------------------------------------------------------- finding

Ref<Object> SpotControl::SpotContainer() {
  const auto map = MapControl::CurrentMapContainer();
  // Without a map there is no container, and callers get null.
  return map ? map->spotContainer : nullptr;
}

Lease<SpotObject> SpotControl::GetSpotObjectInCurrentPlace(const std::string& spotID) {
  const auto* found = SpotObjectDic.Find(spotID);
  return found ? *found : Lease<SpotObject>();
}

Lease<SkillObject> SpotControl::GetSkillObjectInCurrentPlace(const std::string& spotID) {
  const auto* found = SkillObjectDic.Find(spotID);
  return found ? *found : Lease<SkillObject>();
}

Lease<SpotObject> SpotControl::GetNearestSpotObject(Vec3 pos, float radius) {
  return Nearest([&](const SpotObject& spot) -> std::optional<float> {
    const SpotData& data = *spot.data;
    const bool offers =
        (data.type >= SPOT_TYPE::STRUCTURE && data.type <= SPOT_TYPE::OBJECT) || data.type == SPOT_TYPE::PLANT;
    // Leaves out what somebody carries, what is an area and what is hidden.
    if (!offers || !data.holderid.empty() || data.area != 0 || !spot.object->ActiveInTree()) return {};
    // Measured to the edge of the spot: a centre 5 away with a radius of 2 gives 3, and standing
    // inside gives less than 0. The limit itself still counts.
    const float distance = DistanceXZ(pos, spot) - spot.radius;
    return distance > radius ? std::nullopt : std::optional(distance);
  });
}
Lease<SpotObject> SpotControl::GetNearestSpotObjectWithEventKey(Vec3 pos, const std::string& eventKey) {
  return Nearest([&](const SpotObject& spot) -> std::optional<float> {
    return spot.data->key == eventKey ? std::optional(DistanceXZ(pos, spot)) : std::nullopt;
  });
}
Lease<SpotObject> SpotControl::GetNearestSpotObjectWithLootKey(Vec3 pos, const std::string& lootKey) {
  constexpr float rests = 1000;  // what grows again comes last
  return Nearest([&](const SpotObject& spot) -> std::optional<float> {
    if (spot.data->loot != lootKey) return {};
    const bool isReady = TimeControl::ServerUTCTime() >= spot.data->delay;
    // A resting spot 5 away measures 1005 and loses to a ready one at 900, yet it is still found
    // when nothing is ready. Beyond such distances the order can turn.
    return DistanceXZ(pos, spot) + (isReady ? 0 : rests);
  });
}
Lease<SpotObject> SpotControl::GetNearestStructure(Vec3 pos, const std::string& structureKey) {
  return Nearest([&](const SpotObject& spot) -> std::optional<float> {
    const auto& structure = spot.data->structure;
    return structure && structure->id == structureKey ? std::optional(DistanceXZ(pos, spot)) : std::nullopt;
  });
}

namespace {

template <class F> Lease<SpotObject> NearestMonster(Vec3 pos, F isMeant) {
  constexpr float guarded = 1000;  // a boss comes last
  return Nearest([&](const SpotObject& spot) -> std::optional<float> {
    const auto& character = spot.data->character;
    if (!character || character->mstate.Current() == SIMULATE_STATE::DEAD || !isMeant(character->key)) return {};
    // The same surcharge as for resting loot: a boss 10 away measures 1010, so it is chosen when
    // no ordinary monster measures less.
    return DistanceXZ(pos, spot) + (character->type == SIMULATE_TYPE::BOSS ? guarded : 0);
  });
}

}

Lease<SpotObject> SpotControl::GetNearestMonster(Vec3 pos, const std::string& monsterKey) {
  // An empty key means any living monster.
  return NearestMonster(pos, [&](auto& key) { return monsterKey.empty() || key == monsterKey; });
}
Lease<SpotObject> SpotControl::GetNearestMonster(Vec3 pos, const List<std::string>& monsterKeys) {
  // Here an empty list matches nothing, unlike the empty key above.
  return NearestMonster(pos, [&](auto& key) { return std::ranges::count(monsterKeys, key) > 0; });
}
void SpotControl::GetAreaSpotObject(Vec3 pos, List<Lease<SpotObject>>& result) {
  // The caller's list is emptied first, then gets every area that covers the point, its border
  // included. Areas may overlap, so there can be several, in the dictionary's order and not by
  // distance.
  result.clear();
  for (auto& [id, spot] : SpotObjectDic)
    if (spot && spot->data && spot->data->area != 0 && DistanceXZ(pos, *spot) <= spot->data->area)
      result.push_back(spot);
}
