// The first rows of the levels' sheet are also a guild's.
#pragma once
#include "game/data/sheets/asset_characters.h"

inline bool IsGuildLevel(const MinoAssetData& row) { return row.g_exp > 0 || row.key == "1"; }
