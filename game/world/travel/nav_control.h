// Walks my character to what another screen names, also on another map.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

class SpotObject;
enum class PLACE_TYPE : int;

ENUM(NAV_TARGET_TYPE, NONE, LOOT, STRUCTURE, SPOT, EVENT)

class NavControl {
 public:
  static NAV_TARGET_TYPE MoveTargetType;
  static std::string MoveTargetKey;  // kept while the place changes; empty: none

  static void Init(), Dispose();
  static bool MoveTo(NAV_TARGET_TYPE, const std::string& targetKey);  // false: there is none here
  static bool MoveTo(PLACE_TYPE mapType, const std::string& mapKey, NAV_TARGET_TYPE, const std::string& targetKey);
  // The camera shows it; then a finger waits there, or my character goes and strikes or picks it. None: nothing
  // happens.
  static void PointAt(const Lease<SpotObject>&), GoTo(const Lease<SpotObject>&);
  static void GoToPointed(), DoPointed();  // the end of both; not if it is gone
  static bool Strike(const SpotObject&);   // false: it is no foe
  // Where to stop in front of it.
  static Vec3 GetTargetPosition(const Ref<Object>& target), GetTargetPosition(const SpotObject&);
  METHODS(NavControl, GoToPointed, DoPointed)

 private:
  static void OnPlaceChangede(const PLACE_TYPE&);
};
