#include "game/data/mino_data.h"

MinoData::MinoData(TYPE type) : type(type) {}
