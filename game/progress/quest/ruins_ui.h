// Ruins that wish for things: a card each, with what it asks for and gives.
#pragma once
#include "game/progress/quest/quest_control.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "lib/core/state.h"

struct ValueCheakUI;

// One ruin's request. SetData must come before its other calls, since the refreshes and the clicks
// read the quest and the stock it sets up.
class QuestItemUI : public MUIItem {
 public:
  static constexpr const char* ADD_EXP = "ADD_EXP";
  // The send and where buttons share one condition, enough in stock or not, so one of the two is
  // shown after a refresh.
  Ref<Object> waitingGO, bt_sendGO, bt_whereGO;
  Ref<Text> tf_waiting, tf_waitingTime, tf_grade, tf_itemName;
  Ref<Rect> ticketTrans;  // slides away while the ruin waits
  Ref<ValueCheakUI> valueCheakUI;
  Ref<Image> itemImage;
  Ref<SmallRewardItemUI> rewardItemUI;
  // The two resting places of the ticket; OnState slides between them.
  Vec2 showTicketPos{0}, hideTicketPos{0};
  // Change it through SetState, as the handler hung on it in Created moves the ticket and switches
  // the waiting part.
  MState<QUEST_STATE> State;

  void Created() override, FixedStep() override;
  void SetData(const Ptr<QuestData>&), SetState(QUEST_STATE);
  void OnClickQeustItem(), OnClickCancel(), OnClickOffer(), OnClickWhere();
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(QuestItemUI, MUIItem, waitingGO, bt_sendGO, bt_whereGO, tf_waiting, tf_waitingTime, tf_grade, tf_itemName,
         ticketTrans, valueCheakUI, itemImage, rewardItemUI, showTicketPos, hideTicketPos)
  METHODS(QuestItemUI, OnClickQeustItem, OnClickCancel, OnClickOffer, OnClickWhere)

 private:
  void RefreshAll(), Refresh(), OnState(const QUEST_STATE& state, const QUEST_STATE& before), SlideTicket(Vec2 to);
  Ptr<QuestData> _data;
  // Null until RefreshAll has found an item asked for; Refresh and the item, where and offer
  // clicks check it first.
  Ptr<InvenItemData> _invenItemData;
  // Copied from the quest by RefreshAll, so that Refresh and the offer compare the stock with the
  // same amount.
  int requestCount = 0;
};

class RuinsUI : public MUIItem {
 public:
  Ref<Object> questItemContainer;
  void SetData(const QuestSetData&);
  void OnBack() override;
  FIELDS(RuinsUI, MUIItem, questItemContainer)
};
