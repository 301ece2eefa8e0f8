// Merchants who sell, dealers who buy: each has a few goods a day, for whoever comes first.
#pragma once
#include "game/data/sheets/asset_world.h"
#include "server/requests/request.h"

namespace server {

void StockStalls(World&, Place&);                                       // now, and again each midnight
bool DealAtStall(Request&, json::object& spot, const EventAssetData&);  // false: it is none

}
