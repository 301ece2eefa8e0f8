/*
 * Runs the craft screen: picks the page for a kind of recipe, lists the recipes, shows the
 * materials and result of the chosen one, and makes it. A choice flows downwards: recipe, material
 * cells, count, then the result panel, and each refresh method calls the next. The chosen
 * substitutes stay in the material cells and are read back for the maximum, the chance and the
 * request. Crafting first runs a gauge that can be stopped; only when it is full does the request
 * go out, and the answer redraws the list.
 */
#include "game/items/craft/craft_item_ui.h"

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_progress.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/craft/craft_result_ui.h"
#include "game/items/craft/craft_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/scrolling.h"

// All tabs share one page class and differ only in the kind handed to it; their order decides
// which one First finds.
std::span<const CraftUI::Page> CraftUI::Pages() {
  static constexpr Page all[] = {{"ITEM", &Open<CraftItemUI>},  {"EQUIP", &Open<CraftItemUI>},
                                 {"SKILL", &Open<CraftItemUI>}, {"CHARM", &Open<CraftItemUI>},
                                 {"EVENT", &Open<CraftItemUI>}, {"SEASON", &Open<CraftItemUI>},
                                 {"EVENT2", &Open<CraftItemUI>}};
  return all;
}

const CraftUI::Page& CraftUI::First() {
  const auto kinds = CraftControl::Kinds();
  const auto found = std::ranges::find_if(Pages(), [&](const Page& page) { return kinds.contains(page.tab); });
  // Without a recipe for any tab the first page is still opened, with an empty list.
  return found == Pages().end() ? Pages().front() : *found;
}
void CraftUI::SetUI(const std::string& kind) {
  // A kind without recipes falls back to the first page that has some.
  Show(MODE, CraftControl::Kinds().contains(kind) ? kind : std::string(First().tab));
}
void CraftUI::ShowRecipe(const std::string& key) {
  const auto recipe = RecipeAssetData::GetData(key);
  if (!recipe) return;
  SetUI(recipe->category);
  // The page must be open before the recipe can be chosen on it, hence SetUI first.
  if (auto page = ContentUI().As<CraftItemUI>()) page->SetData(recipe);
}

namespace {

bool IsUsedUp(const RecipeAssetData& recipe) {  // for good: other limits begin anew
  const auto mission = recipe.limit.empty() ? nullptr : MissionAssetData::GetDataWithoutError(recipe.limit);
  return mission && mission->type == "GAME" && !CraftControl::IsWithinLimit(recipe, 1);
}

}

// ---------------------------------------------------------------- the recipes

void CraftItemUI::SetData(const std::string& craftType) {
  _craftType = craftType;
  // Clearing both makes Refresh choose the first row and build the material cells anew, even if
  // this pooled page showed the same recipe before.
  _recipe = _goodsOf = nullptr;
  _count = 1;
  processGauge->amount = 0;
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  RegistRefreshableData(DataControl::MyLoadData->propertyData, true);
  TimeControl::AddHourChangeAction(this, {Lease<CraftItemUI>(this), &CraftItemUI::RefreshNumbers});  // limits end
  Refresh();
  ShowFrom(recipeContainer);
}
void CraftItemUI::SetData(const Ptr<RecipeAssetData>& recipe) {
  _recipe = recipe;
  _count = 1;
  Lease<CraftRecipeCell> chosen;
  // If no cell holds the recipe, `chosen` stays empty, and the panels below show nothing, since
  // they ask for the chosen cell and not just for _recipe.
  for (auto& cell : _recipes.All())
    if (cell->recipeAssetData()->key == recipe->key) chosen = cell;
  _recipes.Choose(chosen);
  if (chosen) ShowWhole(*chosen->RectTrans());
  RefreshSelectedRecipeGoods();
}

void CraftItemUI::Refresh() {
  stopGO->SetActive(false);
  List<Ptr<RecipeAssetData>> rows;
  for (auto [key, row] : RecipeAssetData::dataDic)
    if (row->category == _craftType && !row->enrollEvent.empty() && !IsUsedUp(*row)) rows.push_back(row);
  // The old choice survives if it is still listed; otherwise the first row takes its place, or
  // null when there are no rows.
  if (std::find(rows.begin(), rows.end(), _recipe) == rows.end()) _recipe = rows.empty() ? nullptr : rows.front();
  _recipes.Fill(recipeContainer, rows, [this](CraftRecipeCell& cell, const Ptr<RecipeAssetData>& row) {
    cell.SetData(row, {this, &CraftItemUI::OnClickRecipeCellHandler});
    // Filling sets up the cells again, so the choice has to be marked on the cell that now holds
    // the recipe.
    if (row == _recipe) _recipes.Choose(&cell);
  });
  RefreshSelectedRecipeGoods();
}
void CraftItemUI::RefreshNumbers() {  // what is chosen stays
  for (auto& cell : _recipes.All()) cell->Refresh();
  RefreshGoodsCount();
}
void CraftItemUI::OnClickRecipeCellHandler(Lease<CraftRecipeCell> cell) {
  _recipes.Choose(cell);
  _recipe = cell->recipeAssetData();
  _count = 1;
  RefreshSelectedRecipeGoods();
}

// ---------------------------------------------------------------- the materials

void CraftItemUI::RefreshSelectedRecipeGoods() {
  const auto shown = _recipes.Chosen() ? _recipe : nullptr;
  if (!shown || _goodsOf != shown) FillGoods(shown);  // who brews for gold goes on brewing for gold
  // Only ever lowers the count: 5 becomes 3 when the stock is down to 3. FillGoods must have run,
  // because MaxCount reads the choices from the cells.
  if (shown) _count = std::min(_count, MaxCount());
  RefreshGoodsCount();
}
void CraftItemUI::FillGoods(const Ptr<RecipeAssetData>& recipe) {
  _goods.clear();
  // Remembered so that a later refresh of the same recipe leaves the cells and their swapped
  // materials alone.
  _goodsOf = recipe;
  MUtilTransform::RecycleAllChildTransform(goodsContainer);
  for (size_t i = 0; recipe && i < recipe->goods.size(); ++i) {
    auto cell = MUIManager::Spawn<CraftGoodsCell>(goodsContainer);
    if (!cell) return;
    cell->SetData(*recipe, static_cast<int>(i), {this, &CraftItemUI::OnSwapHandler});
    _goods.push_back(cell);
  }
}
void CraftItemUI::RefreshGoodsCount() {
  // The cells need the new count before Refusal asks them whether the stock is enough.
  for (auto& cell : _goods) cell->SetCount(_count);
  bt_craft->sprite = _recipes.Chosen() && Refusal().empty() ? "key" : "soft";
  RefreshSelectedRecipeInfo();
}
// Another material may allow fewer crafts, so the count is capped again.
void CraftItemUI::OnSwapHandler(Lease<CraftGoodsCell>) { SetCount(std::min(_count, MaxCount())); }

// Needs a recipe: callers check _recipe or a chosen cell first.
int CraftItemUI::MaxCount() const {
  List<GoodsChoice> chosen;
  for (auto& cell : _goods) chosen.push_back(cell->Choice());
  return CraftControl::GetMaxCraftCount(*_recipe, chosen);
}
float CraftItemUI::Percent() const {
  float sum = 0;
  for (auto& cell : _goods) sum += cell->SelectedPercent();
  return sum;
}

// ---------------------------------------------------------------- what it makes

void CraftItemUI::RefreshSelectedRecipeInfo() {  // a finger on what stays keeps it
  // A recipe with percents is a single try, and a higher count buys a better chance; without
  // percents the count is the number of tries.
  const bool isChosen = bool(_recipes.Chosen()), isBought = isChosen && !_recipe->percent.empty();
  resultItemCell->object->SetActive(isChosen);
  percentGO->SetActive(isBought);
  countGO->SetActive(isChosen && !isBought);
  warningGO->SetActive(isBought || (isChosen && _recipe->fixP != 100));
  // These two come before the return below, because without a choice they get an empty limit and
  // have to clear the old one.
  ShowLimit();
  TimeHandler();
  tf_category->text.clear();
  tf_name->text.clear();
  if (!isChosen) return change->object->SetActive(false);
  tf_category->text = MLocaleManager::Get("SIDE_MENU_CRAFT_" + _recipe->category);
  resultItemCell->SetData(_recipe->enrollEvent.front());
  tf_name->text = ItemInfoControl::GetItemName(*resultItemCell->invenItemData());
  change->object->SetActive(change->SetData(*resultItemCell->invenItemData()));
  tf_count->text = std::to_string(_count);
  tf_percent->text = tf_percent2->text = NumberText(isBought ? Percent() : _recipe->fixP, "N0") + "%";
}

std::string CraftItemUI::Limit() const { return _recipes.Chosen() ? _recipe->limit : ""; }
void CraftItemUI::ShowLimit() {
  const auto [value, limit] = MissionControl::GetMissionValueAndLimit(Limit());
  CountLimitGO->SetActive(limit > 0);
  tf_countLimit->text = Format(MLocaleManager::Get("LIMIT_COUNT"), value, limit);
}
void CraftItemUI::TimeHandler() {
  const auto mission = MissionAssetData::GetDataWithoutError(Limit());
  const std::string type = mission ? mission->type : "";
  // Types that are not named here, or no mission at all, give 0, and that hides the timer.
  const int64_t left = type == "DAILY"     ? TimeControl::GetDailyLeftTime()
                       : type == "WEEKLY"  ? TimeControl::GetWeeklyLeftTime()
                       : type == "MONTHLY" ? TimeControl::GetMonthlyLeftTime()
                                           : 0;
  TimeLimitGO->SetActive(left > 0);
  tf_timeLimit->text = MUtilTime::ToShortTimeString(left);
}

// ---------------------------------------------------------------- how many

void CraftItemUI::SetCount(int count) {
  // Takes the count as it is; the callers keep it within bounds.
  _count = count;
  RefreshGoodsCount();
}
void CraftItemUI::OnClickCountPlus() {
  if (_recipe) SetCount(std::min(_count + 1, MaxCount()));
}
void CraftItemUI::OnClickCountMinus() {
  if (_recipe) SetCount(std::max(_count - 1, 1));
}
void CraftItemUI::OnClickCountMin() {
  if (_recipe) SetCount(1);
}
void CraftItemUI::OnClickCountMax() {
  if (_recipe) SetCount(MaxCount());
}
void CraftItemUI::OnClickPercentPlus() {
  // MaxCount is not asked here: the chance is the bound, and Refusal reports missing material. The
  // chance is checked before the step, so at 30 a try the count can reach 4, but not 5.
  if (_recipe && Percent() < 100) SetCount(_count + 1);
}
void CraftItemUI::OnClickPercentMinus() { OnClickCountMinus(); }

// ---------------------------------------------------------------- making it

std::string CraftItemUI::Refusal() const {
  // Too little of the chosen materials, though some substitute would do, gets its own message, so
  // the player knows to swap.
  if (!std::ranges::all_of(_goods, [](auto& cell) { return cell->IsEnable(); }))
    return _recipe && CraftControl::IsCraftable(*_recipe, _count) ? "CRAFT_BY_OTHER" : "NOT_ENOUGH_MATERIAL";
  // A bought chance uses up one craft whatever the count, so the limit is asked for 1.
  const bool isWithin = !_recipe || CraftControl::IsWithinLimit(*_recipe, _recipe->percent.empty() ? _count : 1);
  return isWithin ? "" : "OUT_OF_LIMIT";
}
void CraftItemUI::OnClickCraft() {
  // A second press while the gauge runs is ignored, or two requests could follow.
  if (!_recipes.Chosen() || _craftTweener) return;
  if (const std::string refusal = Refusal(); !refusal.empty()) return Toast(refusal);
  TutorialControl::ShowCurtain();
  stopGO->SetActive(true);
  // The request hangs on the end of this one-second gauge, so stopping it earlier means nothing is
  // sent.
  _craftTweener =
      To(processGauge, &Image::amount, 1, {.seconds = 1, .ease = Ease::linear, .done = {this, &CraftItemUI::Send}});
}

void CraftItemUI::EndProcess() {  // only the curtain that this screen has put up
  // The member is emptied first, so a second call, as when the screen closes after a stop, returns
  // without hiding a curtain that belongs to someone else.
  auto running = std::exchange(_craftTweener, nullptr);
  if (!running) return;
  running->Kill();
  processGauge->amount = 0;
  TutorialControl::HideCurtain();
}
void CraftItemUI::OnClickStop() {
  EndProcess();
  stopGO->SetActive(false);
}
void CraftItemUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &CraftItemUI::TimeHandler});
}
void CraftItemUI::Deactivated() {  // a change of place, too: what was not made yet is not made
  // Must stop the gauge here, or it could still fill and send after the screen has closed.
  OnClickStop();
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void CraftItemUI::Send() {
  // Lowers the curtain and resets the gauge, but leaves stopGO on until the answer arrives.
  EndProcess();
  List<int> chosen;
  // FillGoods adds the cells in the order of the recipe's goods, so each index lines up with its
  // material.
  for (auto& cell : _goods) chosen.push_back(cell->Choice().Index());
  CraftControl::Craft(_recipe->key, _count, chosen, {Lease<CraftItemUI>(this), &CraftItemUI::CraftHandler});
}

void CraftItemUI::CraftHandler(JSONResponse& response) {
  // Done before the success check, so that a failed request doesn't leave stopGO on.
  stopGO->SetActive(false);
  if (!response.IsSuccess()) return;
  const auto data = response.DataAs<CraftResultData>();
  using enum CraftResultData::RESULT;
  const bool isMade = std::find(data.result.begin(), data.result.end(), SUCCESS) != data.result.end();
  // Several tries get a result window; a single one gets an effect on the spot, except SPOIL,
  // which shows none.
  if (data.result.size() > 1)
    CraftResultUI::Create(data, {});
  else if (!data.result.empty() && data.result[0] != SPOIL)
    MObjectPool::Spawn(isMade ? successEffect : failEffect, effectContainer);
  Refresh();  // a failed try counts towards a limit, too
}
