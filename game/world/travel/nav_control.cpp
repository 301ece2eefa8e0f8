/*
 * Sends my character to a spot, event, loot or structure, and asks first when it lies on another
 * map. If the target is here, MoveTo finds it and walks at once. Otherwise the player confirms,
 * the target is kept in MoveTargetType and MoveTargetKey, and OnPlaceChangede takes it up when the
 * place has changed, which needs Init to have been called. PointAt and GoToPointed are a second
 * path: they share an object registered under one name, first to show it and then to act on it.
 */
#include "game/world/travel/nav_control.h"

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/answer.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"
#include "lib/ui/popups.h"

constinit NAV_TARGET_TYPE NavControl::MoveTargetType = NAV_TARGET_TYPE::NONE;
std::string NavControl::MoveTargetKey;

namespace {

Vec3 MyPlace() { return MinoControl::MyMino()->moveTrans->Pos(); }

// Spots are looked up by key alone; the other kinds give the one nearest to my character. NONE
// gives nothing, which MoveTo reports as not found.
Lease<SpotObject> Find(NAV_TARGET_TYPE type, const std::string& key) {
  switch (type) {
    case NAV_TARGET_TYPE::EVENT:
      return SpotControl::GetNearestSpotObjectWithEventKey(MyPlace(), key);
    case NAV_TARGET_TYPE::SPOT:
      return SpotControl::GetSpotObjectInCurrentPlace(key);
    case NAV_TARGET_TYPE::LOOT:
      return SpotControl::GetNearestSpotObjectWithLootKey(MyPlace(), key);
    case NAV_TARGET_TYPE::STRUCTURE:
      return SpotControl::GetNearestStructure(MyPlace(), key);
    default:
      return {};
  }
}

// An empty mapKey accepts whatever map of that type the player is in.
bool IsHere(PLACE_TYPE type, const std::string& mapKey) {
  const auto& here = PlaceControl::CurrentMapAssetData;
  return PlaceControl::Type.Current() == type && (mapKey.empty() || (here && here->key == mapKey));
}

// Only open maps are told apart by name; for the rest the kind says enough.
std::string NameOfMap(PLACE_TYPE type, const std::string& mapKey) {
  const std::string kind = MLocaleManager::Get("PLACE_TYPE_" + std::string(NameOf(type)));
  return type == PLACE_TYPE::OPEN ? MLocaleManager::Get(mapKey) + " " + kind : kind;
}

constexpr const char* FINGER = "SPOT_GUIDE";

Ref<SpotObject> Pointed() {
  const auto object = ObjectControl::Where(FINGER);
  return object ? object->Get<SpotObject>() : Ref<SpotObject>();
}

}

void NavControl::Init() { PlaceControl::Type.AddStateChangeHandler(&NavControl::OnPlaceChangede); }
void NavControl::Dispose() {
  PlaceControl::Type.RemoveStateChangeHandler(&NavControl::OnPlaceChangede);
  MoveTargetKey.clear();  // the way there ends here
}

void NavControl::OnPlaceChangede(const PLACE_TYPE&) {
  // Emptied before the walk, so a target is tried once and does not come up again at the next
  // change.
  const std::string key = std::exchange(MoveTargetKey, {});
  if (!key.empty()) MoveTo(MoveTargetType, key);
}

void NavControl::PointAt(const Lease<SpotObject>& spot, bool isAskedFor) {
  if (!spot || TimelineControl::directorDic.Has(FINGER)) return;  // one after the other
  GuideControl::isWayAskedFor = isAskedFor;
  // GoToPointed finds the spot again under this name, so it needs no argument.
  ObjectControl::Regist(FINGER, Ref<Component>(spot.Get()));
  TimelineControl::Start(FINGER, true);
}
void NavControl::GoToPointed() {
  const auto spot = Pointed();
  if (!spot) return;
  // Whatever has no character, or one that is no foe, is used as if it had been tapped.
  if (!spot->character || !TargetControl::IsFoe(*spot->character)) return spot->OnClickSpot();
  TargetControl::SetTarget(spot->character);
  MinoControl::SetTarget(spot->character->CharacterID());
}

void NavControl::GoTo(const SpotObject& spot) {
  TargetControl::SetCurrentSpotAndEvent(spot.data->spot, "");
  if (spot.character) TargetControl::SetTarget(spot.character);  // also when others bite on the way
  MinoControl::Move(spot);
}

bool NavControl::MoveTo(NAV_TARGET_TYPE type, const std::string& targetKey) {
  auto target = Find(type, targetKey);
  if (!target) {
    Toast("NOT_FOUND_IN_THIS_PLACE");
    return false;
  }
  MinoControl::Move(*target);
  return true;
}

// True only if the target is here and the walk has begun. When the question is shown it returns
// false, whatever the player answers later.
bool NavControl::MoveTo(PLACE_TYPE mapType, const std::string& mapKey, NAV_TARGET_TYPE type,
                        const std::string& targetKey) {
  if (IsHere(mapType, mapKey)) return MoveTo(type, targetKey);
  const auto go = [=] {
    const bool isHeld = ExplorationStateControl::IsState(ExplorationStateControl::STUN);  // nobody sets out
    MoveTargetType = type;
    // An empty key means no target, so MoveTargetType may keep its value.
    MoveTargetKey = isHeld ? "" : targetKey;  // at once: the journey may end before its answer comes
    const auto onAnswer = [](JSONResponse& answer) {
      if (!answer.IsSuccess()) MoveTargetKey.clear();  // else the next one would end there
    };
    if (mapType == PLACE_TYPE::OPEN)
      PlaceControl::Move(mapKey, onAnswer);
    else if (mapType == PLACE_TYPE::ISLAND)
      PlaceControl::Move(PLACE_TYPE::ISLAND, UserControl::userID(), 0, true, onAnswer);
  };  // elsewhere the player finds the way by himself
  const auto text = [](const char* key) { return MLocaleManager::Get(key); };
  MUIManager::ShowConfirm(text("MOVE"), Format(text("MOVE_TO_MAP_CONFIRM"), NameOfMap(mapType, mapKey)), text("MOVE"),
                          text("CANCEL"), go, {});
  return false;
}

// A character is met from the front, at the sum of both radii: 0.5 and 0.5 stop one unit ahead of
// it. Other objects give their own position.
Vec3 NavControl::GetTargetPosition(const Ref<Object>& target) {
  auto character = target->Get<Character>();
  if (!character) return target->Pos();
  return target->Pos() + target->Forward() * (character->radius + MinoControl::MyMino()->radius);
}
Vec3 NavControl::GetTargetPosition(const SpotObject& spot) {
  const Vec3 there = spot.object->Pos(), way = MyPlace() - there;
  const float distance = glm::length(way), reach = spot.radius + MinoControl::MyMino()->radius;
  // Stops on the line between us at the edge of both radii. With a reach of 2.5 and a distance of
  // 10, that is a quarter of the way from the spot back to me. Whoever is within reach stays put,
  // which also keeps a distance of 0 out of the division.
  return distance <= reach ? MyPlace() : there + way * (reach / distance);
}
