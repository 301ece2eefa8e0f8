// The main quests of the current step, one behind each tab: what to do, where, and what it brings.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/quest_data.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"

class QuestTabItemUI;

class MainQuestUI : public MUIItem {
 public:
  enum STATE : int { PROGRESS, COMPLETE, DONE };  // COMPLETE: its reward waits
  static constexpr const char* GUIDE_IMAGE_PATH = "Image/Info/";
  Ref<Text> tf_chapter, tf_questTitle, tf_questDescription, tf_value;
  Ref<Image> image;  // shows how it is done
  Ref<Object> textContainer, clearGO, rewardGO, rewardContainer, progressGO, bt_reward, completeGO, bt_move, bt_next,
      tabContainer;
  Ref<MAlarmUI> alarmUI;

  void SetData(), OnClickMove(), OnClickReward(), OnClickNext(), OnClickIndex(int index);
  void OnBack() override;
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(MainQuestUI, MUIItem, tf_chapter, tf_questTitle, tf_questDescription, tf_value, image, textContainer, clearGO,
         rewardGO, rewardContainer, progressGO, bt_reward, completeGO, bt_move, bt_next, tabContainer, alarmUI)
  METHODS(MainQuestUI, OnClickMove, OnClickReward, OnClickNext, OnClickIndex)

 private:
  void Refresh(), ShowTexts(), ShowMarks(), ShowRewards(), ShowTabs(), OnRewardSeen();
  void OnClickTab(Lease<QuestTabItemUI>);
  Ptr<QuestSetData> _questSetData;
  Ptr<QuestData> _questData;           // the shown one; none: there is none
  Ptr<QuestAssetData> _selectedQuest;  // its row
  int _step = 0, _index = 0;
  STATE _state = PROGRESS;
};

class QuestTabItemUI : public MUIItem {
 public:
  enum STATE : int { ENABLE, DISABLE };  // chosen or not
  Ref<Object> enableGO, disableGO, doneGO;
  Ref<Text> tf_enableIndex, tf_disableIndex;
  int step = 0, index = 0;
  void SetData(int step, int index, STATE, MainQuestUI::STATE questState, Callback<Lease<QuestTabItemUI>> OnClick);
  void OnClickTab() { OnClick(this); }
  FIELDS(QuestTabItemUI, MUIItem, enableGO, disableGO, doneGO, tf_enableIndex, tf_disableIndex)
  METHODS(QuestTabItemUI, OnClickTab)

 private:
  Callback<Lease<QuestTabItemUI>> OnClick;
};
