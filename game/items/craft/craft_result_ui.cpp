/*
 * Reveals the results of several crafting tries one by one in a popup, and counts a gain up in a
 * line of its own. Create hands the data to SetData, which starts ShowResults as a coroutine;
 * OnClickOK only raises a flag while that runs, and closes the popup once it has ended.
 */
#include "game/items/craft/craft_result_ui.h"

#include "game/data/config/names.h"
#include "game/data/sheets/asset_economy.h"
#include "game/progress/reward/reward_item_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

Lease<CraftResultUI> CraftResultUI::Create(const CraftResultData& data, Callback<> OnClose) {
  auto popup = MUIManager::ShowPopup<CraftResultUI>();
  if (popup) popup->SetData(data, std::move(OnClose));
  return popup;
}
void CraftResultUI::SetData(const CraftResultData& data, Callback<> onClose) {
  OnClose = std::move(onClose);
  _isSkip = false;
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  _coroutiner = MCoroutiner::StartCoroutine(ShowResults(data));
}

// Takes the data by value, since the coroutine lives on after SetData has returned.
Steps CraftResultUI::ShowResults(CraftResultData data) {
  const auto recipe = RecipeAssetData::GetData(data.craft);
  const auto wait = Make<MCoroutineTime>(interval);
  for (CraftResultData::RESULT result : data.result) {
    // A wait already begun still runs out after a tap; the results after it then come without a
    // pause.
    if (!_isSkip) co_yield wait;
    auto cell = MUIManager::Spawn<RewardItemUI>(itemContainer);
    if (!recipe || !cell) co_return;
    cell->SetData(recipe->enrollEvent.front(), false);
    cell->SetResult(result);
    cell->ShowImmediate();
  }
}
void CraftResultUI::OnClickOK() {
  if (_coroutiner && _coroutiner->state() == COROUTINE_STATE::PROCESSING)
    _isSkip = true;
  else
    Close();
}
void CraftResultUI::Close() {
  if (auto running = std::exchange(_coroutiner, nullptr)) running->Dispose();
  MUIItem::Close();
  std::exchange(OnClose, {})();
}

void CraftEventItemUI::SetData(const KeyValueData& data, int value, float delay) {
  // Stops a count left from earlier use and sets _shown to 0, so "+0" stands there during the
  // delay.
  OnRecycle();
  icon->sprite = ConfigManager::ICON + data.type;
  tf_title->text = MLocaleManager::Get(data.sub);
  Refresh();
  _counting = Play(object,
                   [this, value](float share) {
                     // With a value of 200, a share of 0.25 shows "+50".
                     _shown = static_cast<float>(value) * share;
                     Refresh();
                   },
                   {.seconds = duration, .delay = delay, .ease = ease});
}
void CraftEventItemUI::Refresh() { tf_value->text = "+" + std::to_string(std::lround(_shown)); }
void CraftEventItemUI::OnRecycle() {
  MUIItem::OnRecycle();
  if (auto running = std::exchange(_counting, nullptr)) running->Kill();
  _shown = 0;
}
