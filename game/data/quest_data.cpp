/*
 * Fills or empties a quest and makes the quest models once, here.
 */
#include "game/data/quest_data.h"

void QuestData::SetData(Ptr<const QuestData> data) {
  if (data)
    TakeOver(*data);
  else
    key.clear(), target = value = 0;
  // Also runs after emptying, unlike in models that return early.
  Refresh();
}

MODEL_HERE(QuestData)
MODEL_HERE(QuestSetData)
MODEL_HERE(MissionValueData)
MODEL_HERE(MissionSetData)
MODEL_HERE(PeriodMissionData)
