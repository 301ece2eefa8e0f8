// The main quest or the side quest, with all that can be done about it.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/quest_data.h"
#include "game/progress/quest/quest_control.h"
#include "lib/ui/mui_item.h"

class SpotObject;

class QuestUI : public MUIItem {
 public:
  enum MODE : int { MAIN, SIDE };
  Ref<Text> tf_main, tf_side, tf_name, tf_task, tf_count;
  Ref<Image> mainTab, sideTab;
  Ref<Object> getGO, moveGO, doneGO, resetGO, rewardGO;
  static void SetQuestMode(const std::string& mode);  // called by the server
  static bool IsOpen() { return current && current->object->ActiveInTree(); }
  void SetMode(const std::string& mode), SetData();
  void OnClickGet(), OnClickReset(), OnClickDone(), OnClickMove(), OnClickRewardInfo();
  static void AskForAnother(const QuestData&);  // in place of a side quest
  void Toggle();
  void Created() override, Activated() override, Deactivated() override;
  void RefreshLocale() override { SetData(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(QuestUI, MUIItem, tf_main, tf_side, tf_name, tf_task, tf_count, mainTab, sideTab, getGO, moveGO, doneGO,
         resetGO, rewardGO)
  METHODS(QuestUI, SetQuestMode, SetMode, Toggle, OnClickGet, OnClickReset, OnClickDone, OnClickMove, OnClickRewardInfo)

 private:
  NAMES(MODE, MAIN, SIDE)
  void Refresh(), ShowTexts(QUEST_STATE), OnChangeMainQuest(), OnSpot(Lease<SpotObject>);
  Ptr<QuestAssetData> Row() const { return _questData ? _questData->GetQuestAssetData() : nullptr; }
  MODE _mode = MAIN;
  int _index = 0;
  Ptr<QuestData> _questData;
  double _toggled = -1;  // by a tap; quick ones after it are the same
  static Ref<QuestUI> current;
};
