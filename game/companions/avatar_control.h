// Avatars: the bodies that players collect and wear.
#pragma once
#include "game/companions/companions.h"

struct AvatarData;
struct MinoData;

// Adds no state of its own to the base: the getters read the player's data afresh, so a result
// shouldn't be kept across a change of avatar or weapon.
class AvatarControl : public CompanionControl<Avatars> {
 public:
  // How a character looks. Empty: nothing to see.
  static std::string GetCurrentAvatarPrefabKey(const MinoData&);
  // Dereferences the player's own record, which must be loaded before this is called.
  static std::string GetCurrentAvatarPrefabKey() { return GetCurrentAvatarPrefabKey(*DataControl::MyMinoData); }
  static std::string GetCurrentWeaponLookKey(const MinoData& mino) { return mino.preset->WeaponLookKey(); }

  static std::string GetCurrentAvatarKey() { return Avatars::Worn(); }
  static Ptr<AvatarData> GetCurrentAvatarData() { return Find(Avatars::Worn()); }
  // Reads the stored field itself, while GetCurrentWeaponLookKey goes through a method of the
  // preset, so one can't simply replace the other.
  static std::string GetCurrentWeaponKey() { return DataControl::MyMinoData->preset->wp; }
  static bool IsLinked(const std::string& key), IsUnlockWeapon(const std::string& key);
  static int GetCurrentMaxLinkCount(), GetLinkOpenLevel(int slot);  // slots from 1
  static void CheckNewAvatar(const Keys& drawn) { CheckNew(drawn); }

  static void SetAvatar(const std::string& key, Reply reply) { Wear(key, std::move(reply)); }
  static void Links(const Keys&, Reply);
  static void OpenWeapon(const std::string& key, Reply), SetWeapon(const std::string& key, Reply);
  static void FixWeapon(const std::string& key, Reply), HideWeapon(bool, Reply);  // empty: as worn
};
