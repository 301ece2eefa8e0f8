/*
 * Fills the pieces of an event's ranking: podium places, tabs and the reward popup. A podium place
 * shows its score at once, and name, level and model when the player's data comes. A tab passes
 * clicks on itself or its item to one handler, which it is given in SetData.
 */
#include "game/social/rank/rank_event_ui.h"

#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"

void TopRankItemUI::SetData(const std::string& userID, const std::string& score) {
  _userID = userID;
  tf_score->text = score;
  UserControl::GetUserInfoData(userID, [use = Lease<TopRankItemUI>(this), userID](UserInfoData& player) {
    // By then the place may be gone or show another player.
    if (!use || use->_userID != userID) return;
    use->tf_lv->text = "Lv." + std::to_string(player.level);
    use->tf_name->text = player.name;
    use->modelViewerUI->SetData(DataControl::GetMinoData(userID, DataControl::LOAD_TYPE::RTDB));
  });
}
void TopRankItemUI::SetRewardData(const KeyValueData& reward) {
  rewardIcon->sprite = ConfigManager::ICON + reward.sub;
  tf_reward->text = NumberText(reward.value);
}
void TopRankItemUI::Clear() {
  // With no ID left, an answer still on its way is dropped and can't fill the place again. The
  // reward isn't touched.
  _userID.clear();
  for (auto& text : {tf_score, tf_lv, tf_name}) text->text.clear();
  modelViewerUI->SetData();
}

void RankTapItemUI::SetState(STATE state) {
  _state = state;
  enableGO->SetActive(state == STATE::ENABLE);
  disableGO->SetActive(state == STATE::DISABLE);
}
void RankTapItemUI::SetData(const std::string& item, int place, STATE state, Handler onClick) {
  itemKey = item;
  index = place;
  OnClick = std::move(onClick);
  SetState(state);
  tf_name->text = MLocaleManager::Get(item);
  smallItemUI->SetData(item, 0);
  // A click on the item counts as one on the tab. The lease covers a tab that is gone by then.
  smallItemUI->SetOnClickEvent([use = Lease<RankTapItemUI>(this)](Ptr<InvenItemData>) {
    if (use) use->OnClickTab();
  });
}
void RankTapItemUI::OnClickTab() { OnClick(this); }

void RankRewardPopup::SetData(const std::string&, const List<Ptr<MissionAssetData>>&) {
  // Gives back the rows that are there; both arguments go unused.
  MUtilTransform::RecycleAllChildTransform(itemContainer);
}
