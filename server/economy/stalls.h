// Merchants who sell, dealers who buy: each has a few goods a day, for whoever comes first.
#pragma once
#include "game/data/sheets/asset_world.h"
#include "server/requests/request.h"

namespace server {

inline constexpr int housePays = 80;  // per cent of a thing's value, at most: what it costs to make is its value

void StockStalls(World&, Place&), StockAtMidnight(World&);
bool DealAtStall(Request&, json::object& spot, const EventAssetData&);  // false: it is none

}
