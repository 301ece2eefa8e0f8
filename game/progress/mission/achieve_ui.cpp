/*
 * Shows achievements with their progress and pays out their steps, one at a time or all that are
 * done at once. The page fetches the mission records and fills one cell for each; a cell redraws
 * when its record changes and then has the page update its take-all button. Rewards are read from
 * the sheet before a request is sent, shown when it succeeds, and followed by a refresh of the
 * page. A record's `reward` is the number of steps already taken and so also the index of the next
 * one.
 */
#include "game/progress/mission/achieve_ui.h"

#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/widgets/gauges.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

namespace {

// Returns a copy, which callers can keep until an answer arrives. A negative step turns into a
// huge index and gives an empty list too.
List<KeyValueData> RewardsOf(const MissionAssetData& row, int step) {  // none: there are no more
  const auto place = static_cast<size_t>(step);
  return place < row.rewards.size() ? row.rewards[place] : List<KeyValueData>();
}

}

std::span<const AchieveUI::Page> AchieveUI::Pages() {
  static constexpr Page all[] = {{"ACHIEVE", &Open<AchievementUI>}};
  return all;
}

// ---------------------------------------------------------------- the page

void AchievementUI::Refresh() {
  _missionDataList = MissionControl::GetMissionGroup(MissionControl::ACHIEVEMENT);
  FillList<AchievementCell>(container, _missionDataList, Lease<AchievementUI>(this));
  int taken = 0, all = 0;  // steps
  for (auto& data : _missionDataList) {
    taken += data->reward;
    if (auto row = MissionAssetData::GetData(data->key)) all += static_cast<int>(row->values.size());
  }
  tf_count->text = CountText(taken, all, " / ");
  // Whole-number division rounds down: 7 of 30 steps show 23. Without steps it is 0 instead of a
  // division by zero.
  tf_percent->text = Format(MLocaleManager::Get("ACHIEVE_GOAL"), all ? taken * 100 / all : 0);
}

// Called by the cells whenever they redraw, so the button follows a change in a single record.
void AchievementUI::ShowTakeAll() {
  const auto isDone = [](auto& data) { return data->state == MISSION_STATE::DONE; };
  takeAll->sprite = std::ranges::any_of(_missionDataList, isDone) ? "key" : "soft";
}

void AchievementUI::OnClickRewardAll() {
  List<std::string> keys;
  List<KeyValueData> rewards;
  // Keys and rewards are gathered together, so a mission without a row is neither requested nor
  // shown. Each mission adds only the step it stands at.
  for (auto& data : _missionDataList) {
    const auto row = data->state == MISSION_STATE::DONE ? MissionAssetData::GetData(data->key) : nullptr;
    if (!row) continue;
    keys.push_back(data->key);
    for (auto& reward : RewardsOf(*row, data->reward)) rewards.push_back(reward);
  }
  if (keys.empty()) return Toast("NOTHING_TO_TAKE");
  // The page may be closed before the answer comes, hence the lease; the rewards are shown either
  // way.
  MissionControl::GetRewards(keys, [use = Lease<AchievementUI>(this), rewards](JSONResponse& response) {
    if (!response.IsSuccess()) return;
    RewardUI::Create(Summed(rewards));
    if (use) use->Refresh();
  });
}

// ---------------------------------------------------------------- one achievement

void AchievementCell::SetData(const Ptr<MissionValueData>& data, const Lease<AchievementUI>& page) {
  _achievementUI = page;
  _missionValueData = data;
  // Refresh reads record and row without a test, so the key must have a row in the sheet.
  _missionAssetData = MissionAssetData::GetData(data->key);
  RegistRefreshableData(_missionValueData);
  Refresh();
}

void AchievementCell::Refresh() {
  const MissionValueData& data = *_missionValueData;
  const MissionAssetData& row = *_missionAssetData;
  tf_title->text = MLocaleManager::Get(row.key);
  tf_description->text = MissionControl::WhatCounts(row);
  const bool isDone = data.state == MISSION_STATE::DONE, isOver = data.state == MISSION_STATE::LAST_DONE;
  rewardGO->SetActive(isDone);
  doneGO->SetActive(isOver);
  boarder->color = isDone ? rewardColor : normalColor;
  // A cell with a waiting reward moves to the top, but not while a finger is down, as the list
  // would shift under the touch.
  if (isDone && Input::Fingers().empty()) object->SetIndex(0);
  const auto rewards = RewardsOf(row, data.reward);
  rewardItemUI->object->SetActive(!isOver && !rewards.empty());
  if (!isOver && !rewards.empty()) rewardItemUI->SetData(rewards[0], false);
  const auto step = static_cast<size_t>(data.reward);
  // Behind the last step there is no target, so the value becomes its own: 40 counts as 40 of 40.
  const int target = step < row.values.size() ? row.values[step] : data.value;
  gauge->object->SetActive(!isOver);
  ShowWhetherFull(*gauge, isDone);
  gauge->value = target > 0 ? static_cast<float>(data.value) / static_cast<float>(target) : 1;
  // The count is capped at the target: a value of 12 for a target of 10 reads 10 / 10.
  tf_count->text = isOver ? "(<color=#FB8C00>" + std::to_string(data.value) + "</color>)"
                          : CountText(std::min(data.value, target), target, " / ");
  if (_achievementUI) _achievementUI->ShowTakeAll();
}

void AchievementCell::OnClickReward() {
  if (_missionValueData->state != MISSION_STATE::DONE) return Toast("NOT_COMPLETED_MISSION");
  // Taken before the request, because the record may already stand at the next step when the
  // answer arrives.
  const auto rewards = RewardsOf(*_missionAssetData, _missionValueData->reward);
  MissionControl::GetReward(_missionAssetData->key, [page = _achievementUI, rewards](JSONResponse& response) {
    if (!response.IsSuccess()) return;
    RewardUI::Create(rewards);
    if (page) page->Refresh();
  });
}
