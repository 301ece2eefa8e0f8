// What luck gives: a box's contents, one of several odds. The chances are those that the client shows.
#pragma once
#include "server/clock.h"
#include "server/economy/goods.h"

struct OddsAssetData;

namespace server {

size_t DrawPlace(Luck&, const M::List<int>& weights);              // Error: no weight at all
M::Ptr<OddsAssetData> DrawOdds(World&, const std::string& type);   // a row of the odds' sheet
std::string DrawResult(World&, const std::string& type);           // what it says
Goods DrawGacha(World&, const std::string& gacha, int times = 1);  // of a box or a summon

}
