/*
 * Draws the pass pages: a page lists the passes of its group that are open now, a pass shows its
 * gauge and price, and inside it sits a cell for each step. PassAttendCell works out from the shop
 * and the record whether the pass is unlocked and hands the result down to its PassItemCells. Taps
 * travel back up through a callback, and one tap asks for every step that is due. Answers redraw
 * the pass if its cell still exists.
 */
#include "game/progress/mission/pass_ui.h"

#include <numeric>

#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/cells/item_material_ui.h"
#include "game/progress/mission/main_event_ui.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/widgets/gauges.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

std::span<const PassUI::Page> PassUI::Pages() {
  // Static, because the returned span only points at the array and would dangle with a local one.
  static constexpr Page all[] = {
      {"ATTEN", &Open<PassAttendUI>}, {"LEVEL", &Open<PassLevelUI>}, {"EVENT", &Open<PassEventUI>}};
  return all;
}

void PassPage::Refresh() {
  TimeControl::AddHourChangeAction(this, {Lease<PassPage>(this), &PassPage::Refresh});  // a month may begin
  FillList<PassAttendCell>(container, MissionControl::GetMissionList(Group()));
}

// ---------------------------------------------------------------- one pass

void PassAttendCell::SetData(const Ptr<MissionAssetData>& row) {
  _missionAssetData = row;
  // SetClassification makes a record for each row of the same table, so the later reads don't test
  // for null.
  _missionValueData = MissionControl::GetMissionValueData(row->key);
  RegistRefreshableData(_missionValueData);
  Refresh();
}

// A free pass is always open. A LOOP pass needs one purchase for each round: after 2 finished
// rounds, 2 purchases leave it closed and 3 open it. Other paid passes need just one.
bool PassAttendCell::IsOpen() const {
  const bool isLoop = _missionAssetData->type == MissionControl::LOOP;
  const int taken = isLoop ? _missionValueData->loop : 0;
  return !_missionAssetData->pass || ShopControl::GetBuyCount(_missionAssetData->key) > taken;
}
std::string PassAttendCell::Days() const {
  const auto& row = *_missionAssetData;
  if (!row.start || !row.end) return {};
  const auto day = [](const DateTime& time) { return Calendar::Format(TimeControl::ToTimestamp(time), "yyyy-MM-dd"); };
  return day(*row.start) + " - " + day(*row.end);
}

void PassAttendCell::Refresh() {
  // Has to come first: the buttons, the step cells and both click handlers read _isOpen.
  _isOpen = IsOpen();
  tf_title->text = MLocaleManager::Get(_missionAssetData->key);
  tf_description->text = MissionControl::WhatCounts(*_missionAssetData);
  tf_time->text = Days();
  // The last step is the goal of the whole gauge. A pass without steps has the goal 0 and so shows
  // as full.
  const int goal = _missionAssetData->values.empty() ? 0 : _missionAssetData->values.back();
  gauge->SetData(0, goal, std::min(_missionValueData->value, goal));
  ShowWhetherFull(*gauge->slider, _missionValueData->value >= goal);
  // A free pass never asks the shop; its empty cost leaves the price label untouched.
  if (const KeyValueData cost = _missionAssetData->pass ? ShopControl::GetCost(_missionAssetData->key) : KeyValueData();
      !cost.sub.empty())
    price->SetData(cost.sub, cost.value);
  bt_pass->SetActive(!_isOpen);
  bt_recieve->SetActive(_isOpen);
  bt_recieve->Get<Image>()->sprite = _missionValueData->state == MISSION_STATE::DONE ? "key" : "soft";

  // Cast before subtracting, since 0 - 1 in size_t would wrap round; an empty list gives -1.
  const int last = static_cast<int>(_missionAssetData->rewards.size()) - 1;
  const auto show = [this](PassItemCell& cell, int step) {
    cell.SetData(_missionAssetData, step, _isOpen, {Lease<PassAttendCell>(this), &PassAttendCell::OnClickRecieveAll});
  };
  // With 5 rewards, last is 4: steps 0 to 3 go into the container and step 4 into lastRewardCell.
  // With none, the list is empty and the last cell is left alone.
  List<int> steps(std::max(last, 0));
  std::iota(steps.begin(), steps.end(), 0);
  FillList<PassItemCell>(container, steps, show);
  if (last >= 0) show(*lastRewardCell, last);
}

void PassAttendCell::OnClickRecieveAll() {
  if (!_isOpen) return Toast("PASS_CLOSED");
  MissionControl::GetRewardAllStep(_missionAssetData->key, [use = Lease<PassAttendCell>(this)](JSONResponse& response) {
    if (response.IsSuccess() && use) use->Refresh();
  });
}
void PassAttendCell::OnClickOpenPass() {
  if (_isOpen) return;
  ShopControl::Buy(_missionAssetData->key, false, [use = Lease<PassAttendCell>(this)](JSONResponse&) {
    // Redraws whatever the answer was, as IsOpen asks the shop's count again and a failed purchase
    // simply stays closed.
    if (use) use->Refresh();
  });
}

// ---------------------------------------------------------------- one step

void PassItemCell::SetData(const Ptr<MissionAssetData>& row, int index, bool isOpen, Callback<> onClickCell) {
  _onClickCell = onClickCell;
  const auto step = static_cast<size_t>(index);
  lockGO->SetActive(!isOpen);
  // index must lie within rewards, as the caller's 0 to last does; only the first item of a step
  // is shown.
  if (!row->rewards[step].empty()) rewardItemUI->SetData(row->rewards[step][0], false);
  // There may be fewer values than rewards; a step without one has the target 0.
  const int target = step < row->values.size() ? row->values[step] : 0;
  tf_value->text = NumberText(target);
  const auto data = MissionControl::GetMissionValueData(row->key);
  // reward counts the steps already paid, so with reward 2 the steps 0 and 1 are taken and step 2
  // is the next.
  const bool isTaken = data && index < data->reward;
  doneGO->SetActive(isTaken);
  rewardableGO->SetActive(isOpen && data && !isTaken && data->value >= target);
}
void PassItemCell::OnClickCell() { _onClickCell(); }
