/*
 * Fills a popup with the mission rows of the MAP_EVENT group, raids in one container, private
 * regions and totems in the other, and shows the details of the one chosen. SetData spawns the
 * cells and hands each a callback to OnSelect, which moves the mark and calls Refresh for texts
 * and reward. Refresh ends in Tick, which also runs each second while the popup is active and
 * rewrites counts and time left. They share the chosen cell, and it may be empty.
 */
#include "game/progress/dungeon/map_event_popup.h"

#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"

void MapEventPopup::Create() {
  if (auto popup = MUIManager::ShowPopup<MapEventPopup>()) popup->SetData();
}

void MapEventPopup::SetData() {
  // Cleared before the cells are recycled, so that the first cell spawned below becomes the chosen
  // one instead of a leftover from the last filling.
  selected = {};
  MUtilTransform::RecycleAllChildTransform(eventContainer);
  MUtilTransform::RecycleAllChildTransform(raidContainer);
  for (auto [key, row] : MissionAssetData::dataDic) {
    const bool isRaid = row->mission == INSTANT;
    if (row->group != MAP_EVENT || !(isRaid || row->mission == PRIVATE || row->mission == TOTEM)) continue;
    auto cell = MUIManager::Spawn<MapEventItemUI>(isRaid ? raidContainer : eventContainer);
    if (!cell) return;
    cell->SetData(row, {Lease<MapEventPopup>(this), &MapEventPopup::OnSelect});
    // The first cell finds nothing selected, gets true and is kept by the next line; later cells
    // get false.
    cell->SetSelect(!selected);
    if (!selected) selected = cell;
  }
  ShowFrom(eventContainer);
  ShowFrom(raidContainer);
  Refresh();
}
void MapEventPopup::OnSelect(Lease<MapEventItemUI> cell) {
  if (cell == selected) return;
  // The new cell is stored first, and the old one is unmarked only if its lease still holds.
  if (auto before = std::exchange(selected, cell)) before->SetSelect(false);
  cell->SetSelect(true);
  Refresh();
}

void MapEventPopup::Refresh() {
  bt_move->SetActive(bool(selected));
  // Tick writes tf_time for daily, weekly and monthly rows only, so without this a row of another
  // type would keep the time of the one chosen before.
  for (auto& text : {tf_title, tf_description, tf_entry, tf_reward, tf_time}) text->text = "";
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  const std::string mission = selected ? selected->row->mission : "";
  entryGO->SetActive(mission == PRIVATE);
  // `selected` must be tested here too, since the empty name that stands for no choice also
  // differs from PRIVATE.
  rewardInfoGO->SetActive(selected && mission != PRIVATE);
  rewardGO->SetActive(false);
  if (!selected) return;
  const MissionAssetData& row = *selected->row;
  tf_title->text = MLocaleManager::Get(row.key);
  tf_description->text = MLocaleManager::Get(row.key + "_D");
  const auto step = static_cast<size_t>(MissionControl::GetMissionValue(row.key));
  // The mission's value serves as the index of the reward step: at value 2 the first reward of the
  // third step is shown, and with just two steps there is none.
  const bool hasReward = mission == INSTANT && step < row.rewards.size() && !row.rewards[step].empty();
  rewardGO->SetActive(hasReward);
  if (hasReward) SmallRewardItemUI::Create(rewardContainer, row.rewards[step][0]);
  Tick();
}

void MapEventPopup::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {Lease<MapEventPopup>(this), &MapEventPopup::Tick});
}
void MapEventPopup::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
void MapEventPopup::Tick() {
  if (!selected) return;
  const MissionAssetData& row = *selected->row;
  const std::string count = CountText(MissionControl::GetMissionValue(row.key), row.limit);
  tf_entry->text = row.mission == PRIVATE ? count : "";
  tf_reward->text = row.mission == INSTANT ? count : "";
  if (row.type == MissionControl::DAILY) tf_time->text = MUtilTime::ToTimeString(TimeControl::GetDailyLeftTime());
  if (row.type == MissionControl::WEEKLY) tf_time->text = MUtilTime::ToTimeString(TimeControl::GetWeeklyLeftTime());
  if (row.type == MissionControl::MONTHLY) tf_time->text = MUtilTime::ToTimeString(TimeControl::GetMonthlyLeftTime());
}

void MapEventPopup::OnClickMove() {
  if (!selected) return;
  const bool isPrivate = selected->row->mission == PRIVATE;
  // Totems go the same way as raids, with the category of their row; a private region needs no
  // category.
  PlaceControl::Move(isPrivate ? PLACE_TYPE::LOCK : PLACE_TYPE::INSTANT, isPrivate ? "" : selected->row->category, 0,
                     true);
}

// ---------------------------------------------------------------- one event

void MapEventItemUI::SetData(const Ptr<MissionAssetData>& event, Callback<Lease<MapEventItemUI>> onSelect) {
  row = event;
  OnSelect = onSelect;
  GuideControl::SetGuide(event->key, this);
  // The mark is reset but the tint of BG is not, so the caller has to call SetSelect next.
  selectGO->SetActive(false);
  BG->sprite = event->key;
  tf_title->text = MLocaleManager::Get(event->key);
}
void MapEventItemUI::SetSelect(bool isSelect) {
  BG->color = isSelect ? enableColor : disableColor;
  selectGO->SetActive(isSelect);
}
// The cell does not mark itself, because the popup has to unmark the previous one.
void MapEventItemUI::OnClickItem() { OnSelect(this); }
