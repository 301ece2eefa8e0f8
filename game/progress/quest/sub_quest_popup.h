// A quest that somebody in the world has given: how far it is, its reward, and a way out of it.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/progress/quest/quest_control.h"
#include "lib/ui/mui_item.h"

struct GaugeUI;

class SubQuestPopup : public MUIItem {
 public:
  Ref<Text> tf_quest;
  Ref<GaugeUI> gaugeUI;
  Ref<Object> rewardItemContainer, cancelGO, moveGO, rewardGO;
  static void Create(const Ptr<QuestData>&);
  void SetData(const Ptr<QuestData>&), OnClickReward(), OnClickCancel(), OnClickMove();
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(SubQuestPopup, MUIItem, tf_quest, gaugeUI, rewardItemContainer, cancelGO, moveGO, rewardGO)
  METHODS(SubQuestPopup, OnClickReward, OnClickCancel, OnClickMove)

 private:
  void Refresh();
  Ptr<QuestData> _data;
  Ptr<QuestAssetData> _questAssetData;
  QUEST_STATE _state = QUEST_STATE::NONE;
};
