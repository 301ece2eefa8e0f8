/*
 * Draws a progress bar whose steps carry rewards, and passes on the tap that claims one.
 * StepRewardUI::SetData merely stores the thresholds, rewards, taken steps and handler; SetValue
 * then moves the bar and refills the cells from them, so SetData has to come first. Each cell gets
 * its step number, its state and the shared handler, and hands the number back when its reward is
 * claimed.
 */
#include "game/progress/reward/step_reward_ui.h"

#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/data/config/names.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/progress/reward/reward_popups.h"
#include "lib/ui/widgets/cells.h"

std::string StepRewardItemUI::IconOf(const std::string& item) {
  const auto row = ItemAssetData::GetDataWithoutError(item);
  return (row && row->category == "PROPERTY" ? ConfigManager::ICON : ConfigManager::THUMB_NAIL) + item;
}
void StepRewardItemUI::SetData(int step, int value, const List<KeyValueData>& won, STATE newState,
                               Callback<int> handler) {
  index = step;
  rewards = won;
  state = newState;
  OnClickHandler = handler;
  rewardType = rewards.size() > 1 ? MULTI : ONE;
  tf_value->text = NumberText(value);
  // No rewards at all also gives the box picture, though rewardType is then ONE.
  icon->sprite = rewards.size() == 1 ? IconOf(rewards[0].sub) : "TH_REWARD_BOX";
  rewardedGO->SetActive(state == REWARDED);
  rewardEnableGO->SetActive(state == REWARD_ENABLE);
}
void StepRewardItemUI::OnClickReward() {
  if (state == REWARD_ENABLE) OnClickHandler(index);
}
void StepRewardItemUI::OnClickRewardInfo() {
  if (state == REWARD_ENABLE || rewards.empty()) return;  // the same touch has taken it
  if (rewardType == MULTI) return RewardBoxPopup::Create(rewards);
  const KeyValueData& thing = rewards[0];
  // A reward whose key is not in the item sheet has nothing to tell, so the touch is ignored.
  if (ItemAssetData::GetDataWithoutError(thing.sub))
    ItemInfoControl::OnClickItem(Make<InvenItemData>(thing.sub, thing.value));
}

// Turns a count into a list of steps: rewardedStep 3 means that steps 0, 1 and 2 are taken.
void StepRewardUI::SetData(const List<int>& values, const Rewards& rewards, int rewardedStep, Callback<int> handler) {
  List<int> taken;
  for (int step = 0; step < rewardedStep; ++step) taken.push_back(step);
  SetData(values, rewards, taken, handler);
}
void StepRewardUI::SetData(const List<int>& values, const Rewards& rewards, const List<int>& taken,
                           Callback<int> handler) {
  rewardValueList = values;
  rewardList = rewards;
  rewardedSteps = taken;
  OnClickRewardHandler = handler;
}

// With thresholds 10 and 50 and a value of 30, the first step gives its full 0.5 and the second
// 0.5 * (30 - 10) / (50 - 10) = 0.25, so the bar stands at 0.75. The thresholds should rise: a
// step is left behind once the value reaches it, so the next one is measured from there. A value
// below 0 counts as 0, and one past the last threshold fills the bar.
float StepRewardUI::Filled() const {  // each step has the same share of the bar, however far it is
  float filled = 0;
  int from = 0;
  for (int to : rewardValueList) {
    const float share = 1.f / static_cast<float>(rewardValueList.size());
    if (_value < to)
      return filled + share * static_cast<float>(std::max(_value - from, 0)) / static_cast<float>(to - from);
    filled += share;
    from = to;
  }
  return filled;
}

void StepRewardUI::SetValue(int value) {
  _value = value;
  tf_rewardValue->text = NumberText(value);
  rewardSlider->value = Filled();
  size_t i = 0;
  FillList<StepRewardItemUI>(rewardItemContainer, rewardValueList, [&](StepRewardItemUI& cell, int needed) {
    const int step = static_cast<int>(i);
    const bool isTaken = std::find(rewardedSteps.begin(), rewardedSteps.end(), step) != rewardedSteps.end();
    // Taken wins over reached, so a step that was claimed can't be claimed again even though the
    // value is still high enough.
    const auto state = isTaken           ? StepRewardItemUI::REWARDED
                       : value >= needed ? StepRewardItemUI::REWARD_ENABLE
                                         : StepRewardItemUI::REWARD_DISABLE;
    // The reward list may be shorter than the thresholds; steps beyond its end get an empty list.
    cell.SetData(step, needed, i < rewardList.size() ? rewardList[i] : List<KeyValueData>(), state,
                 OnClickRewardHandler);
    ++i;
  });
}
