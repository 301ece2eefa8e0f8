/*
 * Sums the frequencies of the sheet rows of one odds type, by result or by count, and turns the
 * sums into per cent. Each query scans the whole sheet through GetOddsAssetList.
 */
#include "game/economy/summon/odds_control.h"

#include "game/data/sheets/asset_economy.h"

namespace {

template <class K> Dict<K, float> InPercent(const Dict<K, int>& weights) {
  // Wider than the weights, so that their sum doesn't overflow an int.
  int64_t total = 0;
  for (auto& [key, weight] : weights) total += weight;
  Dict<K, float> percent;
  for (auto& [key, weight] : weights)
    percent[key] = total ? static_cast<float>(weight) / static_cast<float>(total) * 100 : 0;
  return percent;
}

List<std::string> Distinct(const std::string& oddsType, std::string OddsAssetData::* member) {
  Dict<std::string, bool> seen;
  for (auto& row : OddsControl::GetOddsAssetList(oddsType)) seen[(*row).*member] = true;
  return seen.Keys();
}

}

Dict<std::string, float> OddsControl::GetPercent(const std::string& oddsType, const Rates& bonusRate) {
  Rates weights;
  for (auto& row : GetOddsAssetList(oddsType)) {
    // The bonus counts once per result, on its first row: rows of 10 and 20 with a bonus of 5 make
    // 35. Has must be asked before the line below creates the entry.
    const int* bonus = weights.Has(row->result) ? nullptr : bonusRate.Find(row->result);
    weights[row->result] += row->frequency + (bonus ? *bonus : 0);
  }
  return InPercent(weights);
}
Dict<int, float> OddsControl::GetPercentWithCountKey(const std::string& oddsType) {
  Dict<int, int> weights;
  for (auto& row : GetOddsAssetList(oddsType)) weights[row->count] += row->frequency;
  return InPercent(weights);
}

List<Ptr<OddsAssetData>> OddsControl::GetOddsAssetList(const std::string& oddsType) {
  List<Ptr<OddsAssetData>> rows;
  for (auto [key, row] : OddsAssetData::dataDic)
    if (row->type == oddsType) rows.push_back(row);
  return rows;
}
List<std::string> OddsControl::GetOddsResultList(const std::string& oddsType) {
  return Distinct(oddsType, &OddsAssetData::result);
}
List<std::string> OddsControl::GetOddsKeyList(const std::string& oddsType) {
  return Distinct(oddsType, &OddsAssetData::key);
}
