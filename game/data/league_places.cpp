/*
 * Ranks the players of a league by points and finds the reward for a rank. GetKeyRank counts from
 * 0 but RewardsOf from 1, so one is added in between.
 */
#include "game/data/league_places.h"

#include "game/data/sheets/asset_progress.h"
#include "lib/core/util/number_text.h"

int LeaguePlaces::GetKeyRank(const std::string& key, const Dict<std::string, int>& points) {
  const int* mine = points.Find(key);
  if (!mine) return static_cast<int>(points.size());
  int before = 0;
  // Equal points are ordered by key, so no two share a place: with a and b at 10 and c at 20, c is
  // 0, a 1 and b 2.
  for (auto& [other, theirs] : points) before += theirs > *mine || (theirs == *mine && other < key);
  return before;
}
bool LeaguePlaces::IsInRank(int rank, const std::string& range) {
  const auto ends = Split(range, '~');
  if (ends.size() != 2) return TryNumber<int>(range) == rank;
  return TryNumber<int>(ends[0]).value_or(0) <= rank && rank <= TryNumber<int>(ends[1]).value_or(0);
}
const List<KeyValueData>* LeaguePlaces::RewardsOf(int rank, const LeagueAssetData& league) {
  // The first band that fits wins, and a band without a reward list is never looked at.
  for (size_t band = 0; band < league.rankIndex.size() && band < league.rewardRank.size(); ++band)
    if (IsInRank(rank, league.rankIndex[band])) return &league.rewardRank[band];
  return nullptr;
}
