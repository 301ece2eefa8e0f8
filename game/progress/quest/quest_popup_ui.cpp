/*
 * Fills and drives the popup for a single quest. SetData keeps the quest and its sheet row,
 * registers for the quest's changes and draws; a reported change then runs Refresh, which works
 * out the state anew and from it decides which buttons are there. Labels that depend on the
 * language alone are set apart, so a change of data doesn't touch them. The buttons pass the work
 * on to QuestControl, ItemInfoControl or QuestUI.
 */
#include "game/progress/quest/quest_popup_ui.h"

#include "game/data/config/names.h"
#include "game/data/config/quests.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_select_popup.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/progress/quest/quest_ui.h"
#include "game/ui/widgets/gauges.h"
#include "game/ui/widgets/marks.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

// The order of the tests counts: an inactive quest waits whatever its value is, and a full value
// goes before the hand-in. With a target of 5, a QUEST_OFFER at 4 gives PROCEED_WITH_OFFER, at 5
// DONE. Without a row it passes for an ordinary quest under way.
QUEST_STATE StateOf(const QuestData& quest, const QuestAssetData* row) {
  if (!quest.active) return QUEST_STATE::WAIT_FOR_ACCEPT;
  if (quest.value >= quest.target) return QUEST_STATE::DONE;
  const bool isOffer = row && row->mission == QuestControl::QUEST_OFFER;
  return isOffer ? QUEST_STATE::PROCEED_WITH_OFFER : QUEST_STATE::PROCEED;
}

}

Lease<QuestPopupUI> QuestPopupUI::Create() {
  return MUIManager::ShowPopup<QuestPopupUI>("Prefab/GameScene/QuestPopupUI");
}
// The quest must not be null, as it is used here and in Refresh without a test. Its row may be:
// the methods that read it allow for that.
void QuestPopupUI::SetData(const Ptr<QuestData>& quest) {
  _data = quest;
  _questAssetData = quest->GetQuestAssetData();
  RegistRefreshableData(_data);
  ShowLabels();
  Refresh();
}

void QuestPopupUI::ShowLabels() {
  const std::pair<Ref<Text>, const char*> labels[] = {{tf_reward, "REWARD"},  {tf_done, "DONE"},
                                                      {tf_accept, "ACCEPT"},  {tf_offer, "OFFER"},
                                                      {tf_giveUp, "GIVE_UP"}, {tf_close, "CLOSE"}};
  for (auto& [text, key] : labels) text->text = MLocaleManager::Get(key);
}

bool QuestPopupUI::IsErrand() const { return _questAssetData && _questAssetData->type == QuestControl::SIDE; }
std::string QuestPopupUI::Pays() const {
  std::string all;
  const auto add = [&](const std::string& name, double count) {
    all += (all.empty() ? "" : ", ") + MLocaleManager::Get(name) + " " + NumberText(count, "N0");
  };
  if (!IsErrand() && _questAssetData)
    for (auto& reward : _questAssetData->rewards)
      add(reward.type == "ADD_EXP" ? reward.type : reward.sub, reward.value);
  const int* place = _data->ext.Find("reward");  // in the table of errands' rewards
  const auto& table = ConfigManager::SIDE_QUEST_REWARD;
  // The index comes with the quest, so both ends are checked before the cast, which would turn -1
  // into a huge number. In a table of 3, 0 to 2 pass. Otherwise the text stays empty and Refresh
  // hides the reward heading.
  if (IsErrand() && place && *place >= 0 && *place < std::ssize(table))
    for (auto& [item, count] : table[static_cast<size_t>(*place)]) add(item, count);
  return all;
}

// Empty without a row or a condition. ShowTarget relies on that: once this is filled, it reads
// condition[0] with no test of its own.
std::string QuestPopupUI::Wanted() const {
  const bool isNamed = _questAssetData && !_questAssetData->condition.empty();
  return isNamed ? _questAssetData->condition[0].condition.value : "";
}

void QuestPopupUI::Refresh() {
  const auto& row = _questAssetData;
  _state = StateOf(*_data, row.Get());
  tf_title->text = row ? MLocaleManager::Get(row->key) : "";
  tf_description->text = row ? MLocaleManager::Get(row->key + "_D") : "";
  tf_rewardValue->text = Pays();
  tf_reward->object->SetActive(!tf_rewardValue->text.empty());
  tf_targetDescription->text =
      row ? Format(MLocaleManager::Get(row->mission + "_D"), MLocaleManager::Get(Wanted()), _data->target) : "";
  gaugeUI->SetData(0, _data->target, QuestControl::CountOf(_data));
  ShowTarget();
  accept->SetActive(_state == QUEST_STATE::WAIT_FOR_ACCEPT);
  done->SetActive(_state == QUEST_STATE::DONE);
  offer->SetActive(_state == QUEST_STATE::PROCEED_WITH_OFFER);
  giveUp->SetActive(IsErrand());
}

void QuestPopupUI::ShowTarget() {
  // Each refresh fills the container anew, so the old cells go first or they would pile up.
  MUtilTransform::RecycleAllChildTransform(targetContainer);
  if (Wanted().empty()) return;
  const std::string& kind = _questAssetData->condition[0].key;
  if (kind == ITEM_KEY) {
    if (auto cell = SmallItemUI::Create(targetContainer, Make<InvenItemData>(Wanted(), 1))) cell->SetValue(0);
  } else if (kind == REGION) {
    if (auto picture = MObjectPool::Spawn<ImageItemUI>("Prefab/Common/ImageItemUI", targetContainer))
      picture->SetData(ConfigManager::ICON + Wanted());
  }
}

void QuestPopupUI::OnClickDone() {
  if (IsErrand())
    QuestControl::SideQuestReward({});
  else
    QuestControl::GetReward(_data->index);
  Close();
}
void QuestPopupUI::OnClickGiveUp() {
  // The copy keeps the quest alive for the question, whatever Close does to this popup and its
  // _data.
  const auto errand = _data;
  Close();
  QuestUI::AskForAnother(*errand);
}
void QuestPopupUI::HandIn() {
  ItemInfoControl::Select({{Wanted(), _data->target - _data->value}}, {});
  Close();
}
void QuestPopupUI::OnClickOffer() {
  const std::string item = Wanted();
  const auto row = ItemAssetData::GetData(item);
  if (!row) return;
  if (ItemInfoControl::IsChangeableItem(*row)) {  // which of them?
    if (auto popup = MUIManager::ShowPopup<ItemSelectPopupUI>()) popup->SetData(_data, item);
    return;
  }
  if (ItemInfoControl::GetItemCountWithLong(item) < _data->target)
    return MUIManager::ShowAlert(MLocaleManager::Get("NOT_ENOUGH_REQUEST_ITEM"),
                                 MLocaleManager::Get("NOT_ENOUGH_REQUEST_ITEM_D"));
  // The answer comes later, when the popup may be closed, so the callback carries a lease to it
  // and no bare pointer.
  MUIManager::ShowConfirm(MLocaleManager::Get("QUEST_OFFER_CHECK_TITLE"),
                          Format(MLocaleManager::Get("QUEST_OFFER_CHECK_D"), MLocaleManager::Get(item), _data->target),
                          {Lease<QuestPopupUI>(this), &QuestPopupUI::HandIn}, {});
}
