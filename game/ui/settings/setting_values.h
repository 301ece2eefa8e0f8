// What the player has set, for whoever plays by it.
#pragma once

struct SettingValues {
  // Metres; the second is what the camera adds to a map's own distance.
  static float AutoRangeValue(), ZoomValue();
  static bool CameraShake(), DamageText();
  static void SetCameraShake(bool), SetDamageText(bool);
};
