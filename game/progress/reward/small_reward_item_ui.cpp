/*
 * Fills a small cell with one reward or with a box that stands for several. SetData decides what
 * is seen and what _type, _thing and _rewardList hold; OnClickItem later reads these to open the
 * box popup or the item info. ShowIcon switches between the plain icon and the item cell, so that
 * one of the two is active at a time.
 */
#include "game/progress/reward/small_reward_item_ui.h"

#include "engine/ui/draw.h"
#include "game/data/config/names.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/progress/reward/reward_popups.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"

Lease<SmallRewardItemUI> SmallRewardItemUI::Create(const Ref<Object>& container, const KeyValueData& reward) {
  auto cell = MObjectPool::Spawn<SmallRewardItemUI>(TEMPLATE, container);
  if (!cell) return {};
  cell->SetData(reward);
  cell->ShowImmediate();
  return cell;
}

void SmallRewardItemUI::SetData(const KeyValueData& reward) {
  _type = ONE;
  const auto item = reward.type.starts_with("ADD_ITEM") ? ItemAssetData::GetData(reward.sub) : nullptr;
  // Stays null for a reward that is no known item, and a touch then does nothing. A PROPERTY item
  // does get one, so it can be asked about although it is drawn as an icon.
  _thing = item ? Make<InvenItemData>(reward.sub, static_cast<int>(reward.value)) : nullptr;
  const bool isThing = item && item->type != RewardItemUI::PROPERTY;
  ShowIcon(isThing ? "" : ConfigManager::ICON + RewardItemUI::PictureOf(reward));
  if (isThing) {
    smallItemUI->SetData(reward.sub, reward.value);
    // The amount is written in tf_count below, so the inner cell gets 0 in its place.
    smallItemUI->SetValue(0);
  }
  // A pet shows its translated name in place of a number; anything else shows its amount, as "+3"
  // for 3.
  tf_count->text = reward.type == "ADD_PET" ? MLocaleManager::Get(reward.sub) : "+" + NumberText(reward.value);
}
void SmallRewardItemUI::SetData(const List<KeyValueData>& rewards) {
  _type = MULTI;
  _rewardList = rewards;
  _thing = nullptr;
  ShowIcon("TH_REWARD_BOX");
}
void SmallRewardItemUI::ShowIcon(const std::string& sprite) {  // empty: the thing's own cell in its place
  iconImage->object->SetActive(!sprite.empty());
  smallItemUI->object->SetActive(sprite.empty());
  iconImage->sprite = sprite;
}
void SmallRewardItemUI::OnClickItem() {
  if (_type == MULTI) return void(RewardBoxPopup::Create(_rewardList));
  if (_thing) ItemInfoControl::OnClickItem(_thing);
}
