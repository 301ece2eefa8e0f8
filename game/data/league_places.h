// Who stands where in a league, and what that is worth. The server counts alike.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"

struct LeagueAssetData;

struct LeaguePlaces {
  static int GetKeyRank(const std::string& key, const Dict<std::string, int>& points);  // from 0; last without points
  static bool IsInRank(int rank, const std::string& range);                             // "3", "4~10"
  static const List<KeyValueData>* RewardsOf(int rank, const LeagueAssetData&);         // from 1; none: nothing
};
