/*
 * Builds the list of regions, the cell of one region and the popup with a region's goals.
 * MapUI::SetData spawns a cell for each listed region and sets the lock of the random visit from
 * the tutorial step. Each cell works out in its SetData whether the player's level opens the
 * region, and OnClick relies on that result to move there or to name the level needed. The goals
 * popup is opened from a cell and redraws when the exploration or inventory records change.
 */
#include "game/progress/dungeon/region_list.h"

#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/dungeon/map_event_popup.h"
#include "game/progress/dungeon/story_popup.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char* leftTemplate = "Prefab/GameScene/MapItemLeftUI";
constexpr const char* rightTemplate = "Prefab/GameScene/MapItemRightUI";

// Sorts while inserting: upper_bound with greater puts a row behind those of its own tier, so
// tiers fall and equal ones keep the order of the table. Rows of tier 1, 3, 3, 2 end up as 3, 3,
// 2, 1.
List<Ptr<ExplorationAssetData>> ListedRegions() {
  List<Ptr<ExplorationAssetData>> regions;
  for (auto [key, row] : ExplorationAssetData::dataDic)
    if (row->type == PLACE_TYPE::ISLAND || row->type == PLACE_TYPE::PUBLIC)
      regions.insert(
          std::ranges::upper_bound(regions, row->tier, std::greater(), [](auto& other) { return other->tier; }), row);
  return regions;
}

}

void MapUI::Create() {
  auto list = MUIManager::AddUI<MapUI>();
  if (!list) return;
  list->SetData();
  SubSceneControl::AddUIItemToCurrentSceneData({list});
}
void MapUI::SetData() {
  MUtilTransform::RecycleAllChildTransform(regionContainer);
  bool isLeft = true;  // its picture
  for (auto& row : ListedRegions()) {
    if (auto region = MObjectPool::Spawn<MapItemUI>(isLeft ? leftTemplate : rightTemplate, regionContainer)) {
      region->SetData(row);
      region->ShowImmediate();
    }
    // Switched even when a spawn fails, so the side follows the place in the list.
    isLeft = !isLeft;
  }
  const bool mayVisit = TutorialControl::Step() >= TutorialControl::STEP_RANDOM_VISIT;
  randomVisitLockGO->SetActive(!mayVisit);
  stampAlarmGO->SetActive(mayVisit);
  frontierLockGO->SetActive(false);
}

void MapUI::OnClickStory() { MainStoryPopup::Create(); }
void MapUI::OnClickFrontier() { MapEventPopup::Create(); }
void MapUI::OnClickRandomVisit() {
  // Asks for the step again at the tap, as the lock was set when the list was filled.
  if (TutorialControl::CheckStep(TutorialControl::STEP_RANDOM_VISIT)) PlaceControl::RandomVisit();
}
void MapUI::OnDimClick() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- what a region asks for

List<Ptr<RegionAssetData>> RegionGoalsPopup::GoalsOf(const std::string& region) {
  // Also used by MapItemUI to decide whether a region gets its goals button.
  List<Ptr<RegionAssetData>> goals;
  for (auto [key, row] : RegionAssetData::dataDic)
    if (row->region == region && row->type == REGION_REWARD_TYPE::ITEM) goals.push_back(row);
  return goals;
}
void RegionGoalsPopup::SetData(const std::string& key) {
  region = key;
  // The progress shown comes from this record; the inventory is registered as well, so that a
  // change of goods redraws the goals.
  RegistRefreshableData(DataControl::MyLoadData->explorationSetData);
  RegistRefreshableData(DataControl::MyLoadData->inventoryData, true);
  Refresh();
}
void RegionGoalsPopup::Refresh() {
  tf_title->text = MLocaleManager::Get("REGION_GOALS");
  // Stands in for a region that has no entry yet. It is made once and never freed, so the
  // reference stays valid for as long as the program runs.
  static const auto& none = *new RegionData;
  const RegionData* reached = DataControl::MyLoadData->explorationSetData->regionMap.Find(region);
  goals.Fill(goalContainer, GoalsOf(region), [&](RegionItemUI& cell, const Ptr<RegionAssetData>& row) {
    cell.SetData(row, reached ? *reached : none);
  });
}

// ---------------------------------------------------------------- one region

int MapItemUI::OpensAt() const { return data->level.empty() ? 0 : data->level[0]; }

void MapItemUI::SetData(const Ptr<ExplorationAssetData>& row) {
  data = row;
  GuideControl::SetGuide(guidePrefix + row->key, this);
  tf_title->text = MLocaleManager::Get(row->type == PLACE_TYPE::ISLAND ? "MY_ISLAND" : row->key);
  BG->sprite = BUTTON + row->key;
  // The level itself is enough: a region whose first entry is 5 opens at level 5, and one without
  // entries counts as 0. The result is kept for OnClick until the next SetData.
  _isDiscovered = MinoControl::GetLevel() >= OpensAt();
  lockGO->SetActive(!_isDiscovered);
  // Hidden for regions without item goals, so the popup is not opened with an empty list.
  goalsGO->SetActive(_isDiscovered && !RegionGoalsPopup::GoalsOf(row->key).empty());
}
void MapItemUI::OnClickGoals() {
  if (auto popup = MUIManager::ShowPopup<RegionGoalsPopup>()) popup->SetData(data->key);
}
void MapItemUI::OnClick() {
  // Has to come before the level test, since one's own island can be entered at any level.
  if (data->type == PLACE_TYPE::ISLAND) return PlaceControl::GoToMyIsland();
  if (!_isDiscovered)
    return (void)DisappearAlertUI::Create(Format(MLocaleManager::Get("UNDISCOVERED_ALERT"), OpensAt()));
  // Set before the move, so that the choice is already in place while Move runs.
  ExplorationControl::selectedExplorationAssetData = data;
  PlaceControl::Move(data->key);
}
