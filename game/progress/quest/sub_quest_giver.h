// Somebody in the world who asks for help: a mark overhead while there is something to do, and the talk.
#pragma once
#include "game/progress/quest/quest_control.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/widgets/billboards.h"

class SpotObject;

class SubQuestEventUI : public MUIItem {  // stands behind the talk until it ends
 public:
  static constexpr const char *SUB_QUEST = "SUB_QUEST_", *SUB_QUEST_PROCESS = "SUB_QUEST_PROCESS";
  static Lease<MUIItem> Open(SpotObject&, const std::string& eventKey);
  void SetData(const std::string& questType, SpotObject&);
  void OnBack() override {}
  void OnRecycle() override;
  FIELDS(SubQuestEventUI, MUIItem)

 private:
  Steps Talk(std::string talk);
  void Accept(), Quit();
  QUEST_STATE state = QUEST_STATE::NONE;
  std::string _subQuestType;
  Ptr<MCoroutine> talking;
};

struct SubQuestAlarmBillboard : MBillboardItem {
  FIELDS(SubQuestAlarmBillboard, MBillboardItem)
};

class SubQuestAlarm : public Component {  // on whoever gives quests of this type
 public:
  Vec3 offset{0};
  std::string SubQuestType;
  void Activated() override, Deactivated() override;
  FIELDS(SubQuestAlarm, Component, offset, SubQuestType)

 private:
  void Refresh(), OnQuests(QuestSetData&, const Events&), CloseMark();
  Lease<SubQuestAlarmBillboard> alarm;
};
