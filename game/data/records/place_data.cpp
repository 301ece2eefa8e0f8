/*
 * Instantiates the place models where the full types behind several of their pointers are
 * included.
 */
#include "game/data/records/place_data.h"

#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/place_type.h"

MODEL_HERE(StructureData)
MODEL_HERE(SpotData)
MODEL_HERE(IslandData)
MODEL_HERE(ExplorationData)
MODEL_HERE(ExplorationSetData)
