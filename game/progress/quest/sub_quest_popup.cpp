/*
 * Shows a quest taken from a giver, with its progress, its rewards and the buttons that fit.
 * SetData keeps the quest and its sheet row and lists the rewards once; Refresh then derives the
 * state from value and target and runs again whenever the data or the language changes. The clicks
 * hand over to QuestControl and close the popup.
 */
#include "game/progress/quest/sub_quest_popup.h"

#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/ui/widgets/gauges.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"

void SubQuestPopup::Create(const Ptr<QuestData>& quest) {
  // A null quest opens nothing, so callers may pass on the result of a lookup unchecked.
  if (auto popup = quest ? MUIManager::ShowPopup<SubQuestPopup>() : Lease<SubQuestPopup>()) popup->SetData(quest);
}

void SubQuestPopup::SetData(const Ptr<QuestData>& quest) {
  _data = quest;
  _questAssetData = quest->GetQuestAssetData();
  RegistRefreshableData(_data);
  MUtilTransform::RecycleAllChildTransform(rewardItemContainer);
  if (_questAssetData)
    for (auto& reward : _questAssetData->rewards) SmallRewardItemUI::Create(rewardItemContainer, reward);
  ShowFrom(rewardItemContainer);
  Refresh();
}

void SubQuestPopup::Refresh() {
  // The state is worked out here and not read from the quest: 4 of 5 is PROCEED, 5 of 5 is DONE.
  _state = _data->value < _data->target ? QUEST_STATE::PROCEED : QUEST_STATE::DONE;
  // Without a row or a condition the sentence is still written, with an empty name in it.
  const bool hasWish = _questAssetData && !_questAssetData->condition.empty();
  tf_quest->text =
      Format(MLocaleManager::Get("SUB_QUEST_REGION"),
             hasWish ? MLocaleManager::Get(_questAssetData->condition[0].condition.value) : "", _data->target);
  gaugeUI->SetData(0, _data->target, _data->value);
  rewardGO->SetActive(_state == QUEST_STATE::DONE);
  cancelGO->SetActive(_state == QUEST_STATE::PROCEED);
  // The row is tested before it is dereferenced, and OnClickMove relies on this: it uses the row
  // without a check.
  moveGO->SetActive(_state == QUEST_STATE::PROCEED && _questAssetData && QuestControl::IsMoveable(*_questAssetData));
}

void SubQuestPopup::OnClickReward() {
  // A touch that comes too early, or a quest without a row, gets an alert and the popup stays
  // open.
  if (_state != QUEST_STATE::DONE || !_questAssetData)
    return MUIManager::ShowAlert(MLocaleManager::Get("NOT_ENOUGH_REQUEST_ITEM"),
                                 MLocaleManager::Get("NOT_ENOUGH_REQUEST_ITEM_D"));
  QuestControl::RewardSubQuest(_questAssetData);
  Close();
}
void SubQuestPopup::OnClickMove() {
  // The local pointer keeps the row for the move, whatever Close does to the popup's own fields.
  const Ptr<QuestAssetData> quest = _questAssetData;
  Close();
  QuestControl::MoveToQuest(*quest);
}
void SubQuestPopup::OnClickCancel() {
  if (_questAssetData) QuestControl::CancelSubQuest(_questAssetData->type);
  Close();
}
