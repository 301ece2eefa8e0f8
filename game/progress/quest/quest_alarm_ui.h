// What the player is busy with, on the head-up display: a card for the main quest, one for each quest taken on, and one
// for those of the place.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/flow_text.h"

struct QuestData;
struct QuestSetData;

class QuestAlarmContentUI : public MUIItem {  // one quest in a card
 public:
  enum STATE : int { PROCESS, DONE };
  Ref<Object> containerGO, completeGO;
  Ref<MFlowText> tf_quest;
  Ref<Text> tf_value;
  Color prosessColor, doneColor;
  STATE state = PROCESS;
  void SetData(const Ptr<QuestData>&, bool isOfPlace);
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { ShowCount(); }
  FIELDS(QuestAlarmContentUI, MUIItem, containerGO, completeGO, tf_quest, tf_value, prosessColor, doneColor)

 private:
  void Refresh(), ShowCount();
  Ptr<QuestData> _questData;
  bool _isOfPlace = false;
};

class QuestAlarmItemUI : public MUIItem {  // one card
 public:
  enum TYPE : int { MAIN, SUB, MAP };
  Ref<Image> icon;
  Ref<Text> tf_title;
  Ref<Object> questContainer, waveEffectGO;
  Ref<MAlarmUI> alarmUI;
  Dict<std::string, Color> missionColor;  // by kind, or by the type of a quest taken on
  void SetData(TYPE, const std::string& subKey = {}), OnClick();
  void RefreshLocale() override { ShowTitle(); }
  FIELDS(QuestAlarmItemUI, MUIItem, icon, tf_title, questContainer, waveEffectGO, alarmUI, missionColor)
  METHODS(QuestAlarmItemUI, OnClick)

 private:
  NAMES(TYPE, MAIN, SUB, MAP)
  std::string TypeKey() const;
  List<Ptr<QuestData>> Quests() const;
  Ptr<QuestData> CurrentQuest() const;  // of the place: the first that isn't done
  void ShowTitle();
  TYPE _type = MAIN;
  std::string _subKey;
  List<Ptr<QuestData>> _questData;
};

class QuestAlarmUI : public MUIItem {
 public:
  int step = 0;  // before it the player has no quests, only the place has
  Ref<Object> itemContainer, mapQuestContainer;
  static Lease<QuestAlarmUI> Create();
  void SetData(), RefreshAndShowForce();
  void Activated() override, Dispose() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(QuestAlarmUI, MUIItem, step, itemContainer, mapQuestContainer)

 private:
  void ShowQuests(), ShowMapQuests(), OnMode(const SCENE_MODE&), OnTalk();
  Ptr<QuestSetData> _questSetdata;
};
