/*
 * Shows a list of rewards in a popup, spawning the pieces one after another. The Create calls end
 * in SetData, which keeps the list, sizes the window for it and starts ShowPieces as a coroutine.
 * OnClickOK and that coroutine share _isSkip: a tap while pieces are still coming drops the
 * pauses, and a later tap closes. StopShowing ends the coroutine on both ways out, Close and
 * OnRecycle, but the callback is called from Close alone.
 */
#include "game/progress/reward/reward_ui.h"

#include "engine/ui/draw.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_item_ui.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr size_t mostRows = 5;  // more than that scrolls

}

Lease<RewardUI> RewardUI::Create(const List<KeyValueData>& rewards, Callback<> OnClose, bool isFeast) {
  auto window = MUIManager::ShowPopup<RewardUI>();
  if (window) window->SetData(rewards, OnClose, isFeast);
  return window;
}
Lease<RewardUI> RewardUI::Create(const Dict<std::string, int>& rewardDic, Callback<> OnClose) {
  List<KeyValueData> rewards;
  for (auto& [item, count] : rewardDic) rewards.push_back({ADD_ITEM, item, count});
  return Create(rewards, OnClose);
}
Lease<RewardUI> RewardUI::Create(const KeyValueData& reward, Callback<> OnClose) {
  return Create(List<KeyValueData>{reward}, OnClose);
}

void RewardUI::SetData(const List<KeyValueData>& rewardData, Callback<> onClose, bool isFeast) {
  _rewardData = rewardData;
  OnClose = onClose;
  _isSkip = false;
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  const Flow& grid = *itemContainer->Get<Flow>();
  // An empty list counts as one piece, so columns doesn't become 0 and the division below holds.
  // With 7 rewards and 5 grid columns this gives 5 columns and (7 + 4) / 5 = 2 rows.
  const size_t pieces = std::max<size_t>(_rewardData.size(), 1), columns = std::min<size_t>(pieces, grid.columns);
  const size_t rows = std::min((pieces + columns - 1) / columns, mostRows);
  RectTrans()->size.y = heightWithoutRows + static_cast<float>(rows) * rowHeight;
  // As wide as it will be: the first piece stands where it stays.
  itemContainer->Get<Rect>()->size.x = static_cast<float>(columns) * (grid.cell.x + grid.gap.x) - grid.gap.x;
  rays->SetActive(isFeast);
  hero->object->SetActive(isFeast);
  if (isFeast && DataControl::MyMinoData) hero->Cheer();
  _coroutiner = MCoroutiner::StartCoroutine(ShowPieces());
}

Steps RewardUI::ShowPieces() {
  for (size_t i = 0; i < _rewardData.size(); ++i) {
    // The flag is read anew for each piece, so a tap during a pause lets that pause run out and
    // the rest then come without one.
    if (!_isSkip) co_yield Make<MCoroutineTime>(interval);
    if (auto piece = MUIManager::Spawn<RewardItemUI>(itemContainer)) piece->SetData(_rewardData[i], true);
  }
}

void RewardUI::OnClickOK() {
  if (_coroutiner && _coroutiner->state() == COROUTINE_STATE::PROCESSING)
    _isSkip = true;
  else {
    Close();
    MinoControl::CelebrateLevel();
  }
}

void RewardUI::StopShowing() {
  if (auto showing = std::exchange(_coroutiner, nullptr)) showing->Dispose();
}
void RewardUI::OnRecycle() {  // a journey closes it without asking
  StopShowing();
  MUIItem::OnRecycle();
}
void RewardUI::Close() {
  StopShowing();
  // The callback is moved out before the window closes, so a SetData on this same object from
  // within it can store a new one that nothing here wipes afterwards.
  const Callback<> closed = std::exchange(OnClose, {});  // it may open the next window, which can be this very one
  MUIItem::Close();
  closed();
}
