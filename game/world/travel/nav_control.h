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
  // The camera shows it, and a finger waits there. None: nothing.
  static void PointAt(const Lease<SpotObject>&, bool isAskedFor = true);
  static void GoToPointed();            // the end of it: strikes or uses it, unless it is gone
  static void GoTo(const SpotObject&);  // aims at it, too; what is done there is the player's
  // Where to stop in front of it.
  static Vec3 GetTargetPosition(const Ref<Object>& target), GetTargetPosition(const SpotObject&);
  METHODS(NavControl, GoToPointed)

 private:
  static void OnPlaceChangede(const PLACE_TYPE&);
};
