// The settings of the assist with its countdown, and what it brought.
#pragma once
#include "engine/base/task.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/buttons.h"

struct AssistData;

class AssistPopup : public MUIItem {
 public:
  Ref<Object> infoGO, countGO, plusGO;
  Ref<MButton> bt_alarmDead, bt_alarmEnd;
  Ref<Text> tf_hp, tf_time, tf_countTime, tf_count;
  List<int> HPList{30, 50, 70};  // per cent

  void SetData(), Refresh();
  void OnClickAlarmDead(), OnClickAlarmEnd(), OnClickHPList(), OnClickSetAssist(), OnClickCountCancel(),
      OnClickShopEvent();
  void OnClickCounterAttack() {}  // the setting is kept, but nothing follows it
  void Close() override, Dispose() override;
  FIELDS(AssistPopup, MUIItem, infoGO, countGO, plusGO, bt_alarmDead, bt_alarmEnd, tf_hp, tf_time, tf_countTime,
         tf_count, HPList)
  METHODS(AssistPopup, OnClickAlarmDead, OnClickAlarmEnd, OnClickHPList, OnClickSetAssist, OnClickCountCancel,
          OnClickShopEvent, OnClickCounterAttack)

 private:
  Task<> Count(Cancel);
  int HP() const;  // an index that the list no longer has counts as the last
  void ShowHP(), StopCount();
  Cancel counting;
};

class AssistResultPopup : public MUIItem {
 public:
  Ref<Object> rewardContainer;
  Ref<Text> tf_exp, tf_assistTime, tf_remainTime;
  void SetData(AssistData);
  FIELDS(AssistResultPopup, MUIItem, rewardContainer, tf_exp, tf_assistTime, tf_remainTime)
};
