#include "game/progress/reward/reward_ui.h"

#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_item_ui.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr size_t columns = 3, mostRows = 5;  // more than that scrolls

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
  const size_t rows = std::clamp<size_t>((_rewardData.size() + columns - 1) / columns, 1, mostRows);
  RectTrans()->size.y = heightWithoutRows + static_cast<float>(rows) * rowHeight;
  rays->SetActive(isFeast);
  hero->object->SetActive(isFeast);
  if (isFeast && DataControl::MyMinoData) hero->Cheer();
  _coroutiner = MCoroutiner::StartCoroutine(ShowPieces());
}

Steps RewardUI::ShowPieces() {
  for (size_t i = 0; i < _rewardData.size(); ++i) {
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
  const Callback<> closed = std::exchange(OnClose, {});  // it may open the next window, which can be this very one
  MUIItem::Close();
  closed();
}
