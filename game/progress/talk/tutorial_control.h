// Starts the scripted scenes that belong to a place and to how far the player has come.
#pragma once
#include "game/data/sheets/asset_common.h"

class TutorialControl {
 public:
  static void Init(), Dispose();
  static bool CheckAndPlayTutorial();        // true: a scene plays, or will
  static void ShowCurtain(), HideCurtain();  // unseen: nobody touches anything meanwhile, nor goes back

 private:
  static void OnPlace(const PLACE_TYPE&);
};
