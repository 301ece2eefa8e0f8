/*
 * Makes the models of places here, once for all who include them.
 */
#include "game/data/place_data.h"

MODEL_HERE(StructureData)
MODEL_HERE(SpotData)
MODEL_HERE(IslandData)
MODEL_HERE(ExplorationData)
MODEL_HERE(ExplorationSetData)
