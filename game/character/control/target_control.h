// What the player aims at: a spot of the place, perhaps with one of its events, or a character.
#pragma once
#include "game/character/actors/character.h"

class SpotObject;

class TargetControl {
 public:
  static Event<Lease<SpotObject>> OnSelectedSpotChange;
  static Lease<Character> SelectedCharacter;

  static Lease<SpotObject> SelectedSpotObject(), FocusedSpotObject();
  static const std::string& SelectedEventKey();
  static void SetCurrentSpotAndEvent(const std::string& spotKey, const std::string& eventKey);
  static void SetFocusSpot(const Lease<SpotObject>&);
  static void SetCharacter(const Lease<Character>&);
  static bool SetTarget(const Lease<Character>&);  // true: it was selected already
  static bool CheckPermission(const std::string& eventKey);
  static Lease<SpotObject> GetCurrentSpotOrDetect(), DetectNearestTargetSpotObject();
  static void RemoveFocusSpot(const std::string& spotKey), RemoveSelectedSpot(const std::string& spotKey);
};
