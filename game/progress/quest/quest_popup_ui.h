// All about one quest: what it asks for, what it brings, and what can be done about it.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/progress/quest/quest_control.h"
#include "lib/ui/mui_item.h"

struct GaugeUI;

class QuestPopupUI : public MUIItem {
 public:
  static constexpr const char *ITEM_KEY = "ITEM_KEY", *REGION = "REGION";
  Ref<Text> tf_title, tf_description, tf_reward, tf_rewardValue, tf_targetDescription;
  Ref<Text> tf_done, tf_accept, tf_offer, tf_giveUp, tf_close;
  Ref<Object> targetContainer, done, offer, accept, giveUp;
  Ref<GaugeUI> gaugeUI;
  static Lease<QuestPopupUI> Create();
  void SetData(const Ptr<QuestData>&);
  void OnClickDone(), OnClickOffer(), OnClickGiveUp();
  void OnClickAccept() { Close(); }
  void OnClickClose() { Close(); }
  void RefreshLocale() override {
    ShowLabels();
    Refresh();
  }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(QuestPopupUI, MUIItem, tf_title, tf_description, tf_reward, tf_rewardValue, tf_targetDescription, tf_done,
         tf_accept, tf_offer, tf_giveUp, tf_close, targetContainer, done, offer, accept, giveUp, gaugeUI)
  METHODS(QuestPopupUI, OnClickDone, OnClickAccept, OnClickOffer, OnClickGiveUp, OnClickClose)

 private:
  void ShowLabels(), Refresh(), ShowTarget(), HandIn();
  std::string Wanted() const, Pays() const;  // what its first condition names
  bool IsErrand() const;                     // a side quest: the only kind that can be given up
  QUEST_STATE _state = QUEST_STATE::NONE;
  Ptr<QuestData> _data;
  Ptr<QuestAssetData> _questAssetData;
};
