/*
 * Decides from a shop row and the facts handed in whether a product can be bought, what it costs
 * and under which key and period purchases count. It reads no stored state: the caller supplies
 * level, number bought and time, and StateOf brings the level, count and window checks together.
 * HistoryKey and PeriodID go together, the one naming a purchase record and the other telling
 * whether its count still holds.
 */
#include "game/economy/shop/product_rules.h"

#include "game/data/sheets/asset_economy.h"
#include "lib/assets/condition.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"

// The reference points into the row, so the row must outlive it.
const std::string& ProductRules::HistoryKey(const ShopAssetData& row) {
  return row.group.empty() ? row.key : row.group;
}

std::string ProductRules::PeriodID(SHOP_REFRESH refresh, int64_t now) {
  switch (refresh) {
    case SHOP_REFRESH::DAILY:
      return Calendar::DailyID(now);
    case SHOP_REFRESH::WEEKLY:
      return Calendar::WeekID(now);
    case SHOP_REFRESH::MONTHLY:
      return Calendar::MonthlyID(now);
    // A constant ID never goes stale, so a count under it is never reset.
    case SHOP_REFRESH::NEVER:
      return "ALL";
  }
  return "ALL";
}

KeyValueData ProductRules::CostAfter(const ShopAssetData& row, int bought) {
  KeyValueData cost = row.cost;
  // The last step holds for all later purchases: with raises 0, 10, 30 and 5 bought, the index is
  // held at 2 and 30 is added. An empty list must be skipped, since its upper bound would be -1.
  if (!row.raise.empty()) cost.value += row.raise[std::clamp(bought, 0, static_cast<int>(row.raise.size()) - 1)];
  return cost;
}

int ProductRules::StallPrice(const KeyValueData& goods, int worth) {
  const float percent = TryNumber<float>(goods.sub).value_or(0);
  // With sub "50", worth 5 and value 3, 15 * 1.5 = 22.5 becomes 22, as the cast drops the
  // fraction. A sub that is no number adds nothing.
  const float part = 1 + percent * 0.01f;
  return static_cast<int>(part * static_cast<float>(worth * goods.value));
}

bool ProductRules::IsBefore(const ShopAssetData& row, int64_t now) {
  return row.start && TimeControl::GetDateTimeByMillseconds(now) < *row.start;
}
bool ProductRules::IsAfter(const ShopAssetData& row, int64_t now) {
  return row.end && TimeControl::GetDateTimeByMillseconds(now) > *row.end;
}

bool ProductRules::IsForLevel(const ShopAssetData& row, int level) {
  if (row.level.empty() || row.level == "0") return true;
  bool isAmong = false;
  Quietly("ShopAssetData.level", [&] {
    // The level must be in the list itself, so "10~12,20" refuses 15 and also 21. If the text
    // yields no list, isAmong stays false.
    const auto levels = MFormulaValue(row.level).valueList;
    isAmong = std::find(levels.begin(), levels.end(), level) != levels.end();
  });
  return isAmong;
}

PRODUCT_STATE ProductRules::StateOf(const ShopAssetData& row, int level, int bought, int64_t now) {
  const bool isOfPlace = row.place == "RUINS" || row.place == "COOPERATION";
  // In these two places the level must be listed; elsewhere it is a minimum, and text that is no
  // number counts as 0.
  const bool fits = isOfPlace ? IsForLevel(row, level) : level >= TryNumber<int>(row.level).value_or(0);
  if (!fits) return PRODUCT_STATE::LEVEL_LIMIT;
  // The first failed check names the state, so a sold out product outside its window reports
  // COUNT_LIMIT. A count of 0 means no limit, and both ends of the window still belong to it.
  if (row.count != 0 && bought >= row.count) return PRODUCT_STATE::COUNT_LIMIT;
  if (IsBefore(row, now) || IsAfter(row, now)) return PRODUCT_STATE::TIME_LIMIT;
  return PRODUCT_STATE::AVAILABLE;
}
