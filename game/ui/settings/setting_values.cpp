/*
 * Gives other code the player's choices out of the remembered properties. The two ranges are
 * looked up at each call, while a switch is read once and then answered from memory.
 */
#include "game/ui/settings/setting_values.h"

#include "game/game.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"

namespace {

struct KeptSwitch {  // read once, then known
  const char* key;
  std::optional<bool> known = {};
  bool Is() {
    // A key that was never saved counts as on.
    if (!known) known = Remembered().GetBool(key, true);
    return *known;
  }
  void Set(bool isOn) {
    // Memory and store change together, so Is needs no second read.
    known = isOn;
    Remembered().SetProperty(key, isOn);
  }
};
constinit KeptSwitch shake{"cameraShake"}, damage{"damageText"};

}

float SettingValues::AutoRangeValue() { return Remembered().GetFloat("autoRange", 20); }
float SettingValues::ZoomValue() { return Remembered().GetFloat("zoom"); }
bool SettingValues::CameraShake() { return shake.Is(); }
bool SettingValues::DamageText() { return damage.Is(); }
void SettingValues::SetCameraShake(bool isOn) { shake.Set(isOn); }
void SettingValues::SetDamageText(bool isOn) { damage.Set(isOn); }
