// Pets: they trot after their owner.
#pragma once
#include "game/companions/companions.h"

// Gives the shared companion rules their names for pets, and adds the prefab lookup and
// ActiveCore. It stores nothing: the worn and the fixed pet are read from the preset at each call.
struct PetData;

class PetControl : public CompanionControl<Pets> {
 public:
  static constexpr const char* BODY_PATH = "Prefab/pet/";
  static std::string GetCurrentPetPrefabKey(const MinoData&);  // empty: it has none
  static std::string GetCurrentPetPrefabKey() { return GetCurrentPetPrefabKey(*DataControl::MyMinoData); }

  static List<Ptr<PetData>> GetPetList() { return GetList(); }
  static std::string GetCurrentPetKey() { return Pets::Worn(); }
  // Null if no pet is worn or the worn key isn't owned.
  static Ptr<PetData> GetCurrentPetData() { return Find(Pets::Worn()); }
  static Ptr<PetData> GetFirstPetData() { return First(); }
  // Without the first test an empty key would equal an empty fix and count as fixed.
  static bool IsFixedPet(const std::string& key) { return !key.empty() && Pets::Fixed() == key; }
  static void CheckNewPet(const Keys& drawn) { CheckNew(drawn); }

  static void SetPet(const std::string& key, Reply reply) { Wear(key, std::move(reply)); }
  // Passes an empty reply, so the caller doesn't learn whether it worked.
  static void EquipPet(const std::string& key) { SetPet(key, {}); }
  static void FixPet(const std::string& key) { SetFix(key, {}); }
  static void ActiveCore(const std::string& card, int costType, Reply);  // 1: copies, 2: things
};
