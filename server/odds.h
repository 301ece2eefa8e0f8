// What luck gives: a box's contents, one of several odds. The chances are those that the client shows.
#pragma once
#include "server/clock.h"
#include "server/goods.h"

namespace server {

size_t DrawPlace(Luck&, const M::List<int>& weights);              // Error: no weight at all
std::string DrawResult(World&, const std::string& type);           // of the odds' sheet
Goods DrawGacha(World&, const std::string& gacha, int times = 1);  // of a box or a summon

}
