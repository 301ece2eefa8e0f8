/*
 * Finds the level for an amount of experience, and the thresholds around it, by binary search in a
 * list that Build fills from the character sheet. Until Build has run, all results are 0.
 */
#include "game/data/experience_table.h"

#include <algorithm>

#include "game/data/sheets/asset_characters.h"

void ExperienceTable::Build() {
  EXP_ARRAY.clear();
  for (auto [key, level] : MinoAssetData::dataDic) EXP_ARRAY.push_back(level->exp);
  // The binary search in Above needs ascending order, which the sheet's dictionary need not give.
  std::sort(EXP_ARRAY.begin(), EXP_ARRAY.end());
}

namespace {

size_t Above(int64_t exp) {  // the first threshold that is not reached yet
  const auto& all = ExperienceTable::EXP_ARRAY;
  return std::upper_bound(all.begin(), all.end(), exp) - all.begin();
}
int64_t Threshold(size_t above, size_t place) {
  const auto& all = ExperienceTable::EXP_ARRAY;
  return above < all.size() && place < all.size() ? all[place] : 0;
}

}

// With thresholds 0, 100 and 300, an exp of 150 has passed two: level 2, starting at 100, next at
// 300.
int ExperienceTable::GetLevel(int64_t exp) {
  const size_t above = Above(exp);
  return above < EXP_ARRAY.size() ? static_cast<int>(above) : 0;
}
// Below the first threshold the subtraction wraps to the largest size_t, which the range test in
// Threshold turns into 0.
int64_t ExperienceTable::GetStartLevelExp(int64_t exp) { return Threshold(Above(exp), Above(exp) - 1); }
int64_t ExperienceTable::GetNextLevelExp(int64_t exp) { return Threshold(Above(exp), Above(exp)); }
