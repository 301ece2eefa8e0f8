/*
 * Works out from limits and stock what can be crafted and how often, and sends the request. The
 * mission named by a recipe gives its limit, which Left turns into a remainder for the other
 * checks. IsCraftable tries the substitutes of each material, while GetMaxCraftCount goes by the
 * ones already chosen. The outcome of a craft comes back through the callback.
 */
#include "game/items/craft/craft_control.h"

#include "game/data/config/general.h"
#include "game/data/sheets/asset_economy.h"
#include "game/items/cells/goods_choice.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/ui/scenes/side_menu_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/request.h"

namespace {

// How often it may still be crafted; none: as often as one likes.
std::optional<int> Left(const RecipeAssetData& recipe) {
  if (recipe.limit.empty()) return {};
  const auto [value, limit] = MissionControl::GetMissionValueAndLimit(recipe.limit);
  // With 3 of 5 used, 2 are left; a value beyond the limit gives 0, and a limit of 0 means none.
  return limit > 0 ? std::optional(std::max(limit - value, 0)) : std::nullopt;
}

}

void CraftControl::Init() {
  std::set<std::string> entries;
  // Entries come from the recipes themselves, so these must be loaded before Init.
  for (const std::string& kind : Kinds()) entries.insert("CRAFT_" + kind);
  SideMenuControl::Offer(SCENE_MODE::CRAFT, entries);
}

std::set<std::string, std::less<>> CraftControl::Kinds() {
  std::set<std::string, std::less<>> kinds;
  for (auto [key, recipe] : RecipeAssetData::dataDic) kinds.insert(recipe->category);
  return kinds;
}

bool CraftControl::IsWithinLimit(const RecipeAssetData& recipe, int count) {
  const auto left = Left(recipe);
  return !left || count <= *left;
}

bool CraftControl::IsCraftable(const RecipeAssetData& recipe, int count) {
  // The limit is asked for one craft only; `count` concerns the materials.
  if (!IsWithinLimit(recipe, 1)) return false;
  for (size_t i = 0; i < recipe.goods.size(); ++i) {
    GoodsChoice goods(recipe.goods[i], recipe.count[i]);
    size_t tried = 0;
    // Tries each substitute once; reaching Count() means that none suffices.
    for (; tried < goods.Count() && !goods.IsEnough(count); ++tried) goods.Next();
    if (tried == goods.Count()) return false;
  }
  return true;
}

int CraftControl::GetMaxCraftCount(const RecipeAssetData& recipe, const List<GoodsChoice>& chosen) {
  int64_t count = ConfigManager::Number("ITEM_USE_MAX", 1);
  // A need of 0 is skipped, as it would divide by zero; 17 owned at 5 each allow 3.
  for (const GoodsChoice& goods : chosen)
    if (const int64_t need = goods.Need())
      count = std::min(count, ItemInfoControl::GetItemCountWithLong(goods.Item()) / need);
  if (const auto left = Left(recipe)) count = std::min<int64_t>(count, *left);
  // Gives 1 even when nothing can be made, so callers must still check stock and limit.
  return static_cast<int>(std::max<int64_t>(count, 1));
}

void CraftControl::Craft(const std::string& recipeKey, int count, const List<int>& indexList,
                         Callback<JSONResponse&> callback) {
  Ask("Item.Craft", recipeKey, count, indexList)->Send(std::move(callback));
}

std::optional<KeyValueData> CraftControl::GetModAbility(const KeyValueData& row, int mod) {
  if (mod == 0) return {};
  KeyValueData result = row;
  if (row.type != KeyValueData::SET_EFFECT) {
    // Whole numbers: 50 per cent of 5 is 2.
    result.value = mod * row.value / 100;
    return result;
  }
  // A set effect carries its number in the third field of sub: x, y and 40 at 50 per cent become
  // x:y:20.
  const auto fields = Split(row.sub, KeyValueData::SEPERATOR);
  result.sub.clear();
  for (size_t i = 0; i < fields.size(); ++i)
    (result.sub += i ? ":" : "") +=
        i == 2 ? std::to_string(mod * ParseNumber<int>(fields[i]) / 100) : std::string(fields[i]);
  return result;
}
