// Avatars: the bodies that players collect and wear.
#pragma once
#include "game/data/mino_data.h"

class AvatarControl {
 public:
  // How a character looks. Empty: nothing to see.
  static std::string GetCurrentAvatarPrefabKey(const MinoData&);
  static std::string GetCurrentWeaponLookKey(const MinoData& mino) { return mino.preset->WeaponLookKey(); }
};
