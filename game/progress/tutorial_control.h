// Starts the scripted scenes that belong to a place and to how far the player has come.
#pragma once
#include "game/data/asset_common.h"

class TutorialControl {
 public:
  static void Init(), Dispose();
  static bool CheckAndPlayTutorial();  // true: a scene plays, or will

 private:
  static void OnPlace(const PLACE_TYPE&);
};
