/*
 * Opens and fills the windows that list rewards: the contents of a box, a supply box, the gains
 * from a boss, and a short notice. The static Create calls of the two list popups share one helper
 * that shows the popup and passes it the rewards. The lists themselves are built from the reward
 * cells of this folder.
 */
#include "game/progress/reward/reward_popups.h"

#include "engine/ui/draw.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

// Popup and reward types are free, so one helper serves both kinds of list; the popup needs a
// SetData that takes them. If none opens, the rewards are not shown.
template <class Popup, class Rewards> void Open(const Rewards& rewards) {
  if (auto popup = MUIManager::ShowPopup<Popup>()) popup->SetData(rewards);
}

void Fill(const Ref<Object>& container, const Dict<std::string, int>& items) {
  FillList<RewardItemUI>(container, items);
}

}

void RewardInfoPopup::Create(const List<KeyValueData>& rewards) { Open<RewardInfoPopup>(rewards); }
void RewardInfoPopup::Create(const Dict<std::string, int>& rewards) { Open<RewardInfoPopup>(rewards); }
void RewardInfoPopup::SetData(const List<KeyValueData>& rewards) {
  // The false is the withEffect of RewardItemUI::SetData: a list for looking at, not a fresh gain.
  FillList<RewardItemUI>(itemContainer, rewards, false);
}
void RewardInfoPopup::SetData(const Dict<std::string, int>& rewards) { Fill(itemContainer, rewards); }

void RewardBoxItemUI::SetData(const KeyValueData& reward) {
  invenGO->SetActive(true);
  otherGO->SetActive(false);
  // The row may be reused, and SmallRewardItemUI::Create adds to the container, so the old reward
  // has to go first.
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  SmallRewardItemUI::Create(rewardContainer, reward);
  tf_name->text = MLocaleManager::Get(reward.sub);
}

void RewardBoxPopup::Create(const List<KeyValueData>& rewards) { Open<RewardBoxPopup>(rewards); }
void RewardBoxPopup::SetData(const List<KeyValueData>& rewards) {
  boxImage->sprite = "TH_REWARD_BOX";
  tf_boxName->text = MLocaleManager::Get(SUPPLY_BOX);
  // This popup just shows what is inside, so it offers no use button.
  useButtonGO->SetActive(false);
  FillList<RewardBoxItemUI>(rewardItemContainer, rewards);
}

void BossRewardUI::SetData(const Rewards& rewards) {
  // Each part may be missing, and Find then gives null. A player with a last hit but no rank sees
  // just the last part.
  const auto *rank = rewards.Find("rank"), *last = rewards.Find("last"), *info = rewards.Find("info");
  const int* index = info ? info->Find("index") : nullptr;
  rankGO->SetActive(rank);
  lastGO->SetActive(last);
  if (rank) {
    // The rank comes from index in the info part, not from the rank part, which holds the items.
    // Without it the text is made from 0.
    tf_rank->text = NumberText(index ? *index : 0);
    Fill(rankContainer, *rank);
  }
  if (last) Fill(lastContainer, *last);
  // The hero cheers only when the player's own data is there.
  if (DataControl::MyMinoData) hero->Cheer();
}

// ---------------------------------------------------------------- a notice

Lease<DisappearRewardUI> DisappearRewardUI::Create(ITEM_INFO_TYPE type, const std::string& key,
                                                   const std::string& title) {
  auto notice = MUIManager::AddAbsoluteUI<DisappearRewardUI>(MUIManager::GetUI("DisappearReward"));
  if (!notice) return {};
  // Only monsters and items have a picture under their key; for other types the icon is hidden and
  // the title stands alone.
  const bool hasPicture = type == ITEM_INFO_TYPE::MONSTER || type == ITEM_INFO_TYPE::ITEM;
  notice->icon->object->SetActive(hasPicture);
  if (hasPicture) notice->icon->sprite = ConfigManager::THUMB_NAIL + key;
  notice->tf_title->text = title;
  return notice;
}
