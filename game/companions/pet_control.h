// Pets: they trot after their owner.
#pragma once
#include "game/data/mino_data.h"

class PetControl {
 public:
  static constexpr const char* PET_PATH = "Prefab/pet/";
  static std::string GetCurrentPetPrefabKey(const MinoData&);  // empty: it has none
};
