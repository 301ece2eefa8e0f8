/*
 * Finds the prefab for the pet look in a player's preset, empty if none is set or its row is
 * unknown, and sends the ActiveCore request.
 */
#include "game/companions/pet_control.h"

#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"

std::string PetControl::GetCurrentPetPrefabKey(const MinoData& mino) {
  const std::string key = mino.preset->PetLookKey();
  const auto row = key.empty() ? nullptr : PetAssetData::GetDataWithoutError(key);
  return row ? row->prefab : "";
}

void PetControl::ActiveCore(const std::string& card, int costType, Reply reply) {
  Ask("Pet.ActiveCore", card, costType)->Send(std::move(reply));
}
