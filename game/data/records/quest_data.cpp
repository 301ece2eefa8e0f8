/*
 * Fills a quest record from incoming data and finds the sheet row behind it, looked up by key or
 * set by hand. Quest logic of a map can also be turned into such a row.
 */
#include "game/data/records/quest_data.h"

#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"

void QuestData::SetData(Ptr<const QuestData> data) {
  if (data)
    TakeOver(*data);
  else {
    // The empty key marks that there is no quest.
    key.clear();
    target = value = 0;
  }
  Refresh();
}

Ptr<QuestAssetData> QuestData::GetQuestAssetData() {
  // With a key the lookup is repeated on each call and replaces a row set by hand.
  if (!key.empty()) _questAssetData = QuestAssetData::GetData(key);
  return _questAssetData;
}
void QuestData::SetQuestAssetData(Ptr<QuestAssetData> row) { _questAssetData = row; }

Ptr<QuestAssetData> QuestLogicData::GetQuestAssetData() const {
  auto row = Make<QuestAssetData>();
  row->mission = condition.mission;
  row->condition = condition.conditions;
  // A row holds its value as text: 5 becomes "5".
  row->value = std::to_string(condition.value);
  return row;
}

MODEL_HERE(QuestData)
MODEL_HERE(QuestSetData)
MODEL_HERE(MissionValueData)
MODEL_HERE(MissionSetData)
MODEL_HERE(PeriodMissionData)
