/*
 * Fills the two kinds of cells on the craft screen: a recipe with its limit and alarm, and a
 * material with its possible substitutes. Both keep what they were given, so they can redraw when
 * stock or count changes without being filled again. Clicks go to the owner through a handler. The
 * chosen substitute lives in the material cell, and the owner reads it from there.
 */
#include "game/items/craft/craft_cells.h"

#include "game/data/sheets/asset_economy.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/craft/craft_control.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"

void CraftRecipeCell::SetData(const Ptr<RecipeAssetData>& recipe, Handler onClickCell) {
  _recipe = recipe;
  _onClickCell = std::move(onClickCell);
  // The first entry stands for the result, so the list must not be empty; CraftItemUI leaves out
  // recipes where it is.
  itemCell->SetData(recipe->enrollEvent.front());
  itemCell->SetOnClickEvent({this, &CraftRecipeCell::OnClickItem});
  tf_name->text = ItemInfoControl::GetItemName(*itemCell->invenItemData());
  Refresh();
}
void CraftRecipeCell::Refresh() {
  tf_limit->text.clear();
  if (!_recipe->limit.empty()) {
    const auto [value, limit] = MissionControl::GetMissionValueAndLimit(_recipe->limit);
    tf_limit->text = Format(MLocaleManager::Get("CRAFT_LIMIT"), value, limit);
  }
  alarmGO->SetActive(CraftControl::IsCraftable(*_recipe));
}
void CraftRecipeCell::SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
void CraftRecipeCell::OnClickCell() { _onClickCell(this); }

void CraftGoodsCell::SetData(const RecipeAssetData& recipe, int recipeIndex, Handler onSwap) {
  // Goods, counts and percents are parallel lists, and one index picks the matching entry of each.
  _goods = GoodsChoice(recipe.goods[recipeIndex], recipe.count[recipeIndex]);
  _percents = recipe.percent.empty() ? List<float>() : recipe.percent[recipeIndex];
  _onSwap = std::move(onSwap);
  swapGO->SetActive(_goods.Count() > 1);
}
void CraftGoodsCell::SetCount(int count) {
  _count = count;
  Refresh();
}
void CraftGoodsCell::Refresh() {
  inventoryItemCell->SetData(_goods.Item(), static_cast<int>(_goods.Need(_count)));
  tf_name->text = MLocaleManager::Get(_goods.Item());
  tf_save->text = NumberText(ItemInfoControl::GetItemCountWithLong(_goods.Item()), "N0");
  tf_save->color = IsEnable() ? enoughColor : lessColor;
  // Stepping a copy shows the next substitute without changing the choice.
  GoodsChoice other = _goods;
  other.Next();
  tf_other->text = Format(MLocaleManager::Get("CRAFT_OR"), MLocaleManager::Get(other.Item()), other.Need(_count));
}
float CraftGoodsCell::SelectedPercent() const {
  const size_t index = _goods.Index();
  // At 5 per cent a try and a count of 4 this adds 20; a choice without an entry adds nothing.
  return index < _percents.size() ? _percents[index] * static_cast<float>(_count) : 0;
}
void CraftGoodsCell::OnClickSwap() {
  // The step comes before the call, so the owner already reads the new choice.
  _goods.Next();
  Refresh();
  _onSwap(this);
}
