#include "game/character/control/target_control.h"

// Selecting comes with the fights. Until then nothing is ever selected.

constinit Event<Lease<SpotObject>> TargetControl::OnSelectedSpotChange;
constinit Lease<Character> TargetControl::SelectedCharacter;

Lease<SpotObject> TargetControl::SelectedSpotObject() { return {}; }
Lease<SpotObject> TargetControl::FocusedSpotObject() { return {}; }
const std::string& TargetControl::SelectedEventKey() {
  static const std::string none;
  return none;
}
void TargetControl::SetCurrentSpotAndEvent(const std::string&, const std::string&) {}
void TargetControl::SetFocusSpot(const Lease<SpotObject>&) {}
void TargetControl::SetCharacter(const Lease<Character>&) {}
bool TargetControl::SetTarget(const Lease<Character>&) { return false; }
bool TargetControl::CheckPermission(const std::string&) { return true; }
Lease<SpotObject> TargetControl::GetCurrentSpotOrDetect() { return {}; }
Lease<SpotObject> TargetControl::DetectNearestTargetSpotObject() { return {}; }
void TargetControl::RemoveFocusSpot(const std::string&) {}
void TargetControl::RemoveSelectedSpot(const std::string&) {}
