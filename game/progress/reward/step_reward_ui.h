// A bar with steps on it, each with its reward.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Image;
struct Slider;
struct Text;
}

class StepRewardItemUI : public MUIItem {  // one step
 public:
  enum STATE : int { REWARD_DISABLE, REWARD_ENABLE, REWARDED };
  enum REWARD_TYPE : int { ONE, MULTI };
  Ref<Image> icon;
  Ref<M::Text> tf_value;
  Ref<Object> rewardedGO, rewardEnableGO;
  int index = 0;
  List<KeyValueData> rewards;
  STATE state = REWARD_DISABLE;
  REWARD_TYPE rewardType = ONE;
  static std::string IconOf(const std::string& item);  // money has a sign, a thing its picture
  void SetData(int index, int value, const List<KeyValueData>& rewards, STATE, Callback<int> OnClickHandler);
  void OnClickReward(), OnClickRewardInfo();
  FIELDS(StepRewardItemUI, MUIItem, icon, tf_value, rewardedGO, rewardEnableGO)
  METHODS(StepRewardItemUI, OnClickReward, OnClickRewardInfo)

 private:
  Callback<int> OnClickHandler;
};

class StepRewardUI : public MUIItem {
 public:
  using Rewards = List<List<KeyValueData>>;  // by step
  Ref<M::Text> tf_rewardValue;
  Ref<Object> rewardItemContainer;
  Ref<Slider> rewardSlider;
  // The bar shows it once its value is set. `OnClickRewardHandler` gets the step.
  void SetData(const List<int>& rewardValueList, const Rewards&, int rewardedStep, Callback<int> OnClickRewardHandler);
  void SetData(const List<int>& rewardValueList, const Rewards&, const List<int>& rewardedSteps,
               Callback<int> OnClickRewardHandler);
  int Value() const { return _value; }
  void SetValue(int);
  FIELDS(StepRewardUI, MUIItem, tf_rewardValue, rewardItemContainer, rewardSlider)

 private:
  float Filled() const;
  int _value = 0;
  List<int> rewardValueList, rewardedSteps;
  Rewards rewardList;
  Callback<int> OnClickRewardHandler;
};
