/*
 * Fills the signs that stand over the world map and the chooser of a region's areas. A sign gets
 * its region through SetData and compares the hero's level with it again whenever it is activated.
 * A tap on the sign either says that the region is undiscovered or stores the region as the
 * selected one and moves there. The chooser makes numbered buttons, and a tap on one comes back as
 * an area number, from which the key of the map and so its texts and items are found.
 */
#include "game/world/exploration/region_screens.h"

#include "game/character/control/mino_control.h"
#include "game/data/config/names.h"
#include "game/data/sheets/asset_world.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/maps/info_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr Vec2 top{0, -30};  // of the chooser's list

}

// ---------------------------------------------------------------- signs

Lease<ExplorationSignboard> ExplorationSignboard::Create() {
  return MUIManager::AddBillboard<ExplorationSignboard>("Prefab/GameScene/ExplorationSignboard", nullptr);
}
void ExplorationSignboard::SetData(Ptr<ExplorationAssetData> row) {
  region = std::move(row);
  targetCamera = CameraControl::MainCamera();
  followMode = TARGET_POSITION;
  targetPosition = region->uiPosition;
  Refresh();
}
void ExplorationSignboard::Refresh() {
  // Activated leads here too, and a sign may be activated before SetData has given it a region.
  if (!region) return;
  // A region without a level list is open to everyone; otherwise the first entry is the lowest
  // level that opens it. With 10 there, a hero of level 9 sees the question mark and one of level
  // 10 the region's own icon.
  isDiscovered = region->level.empty() || MinoControl::GetLevel() >= region->level[0];
  tf_title->text = MLocaleManager::Get(region->key);
  tf_state->text = MLocaleManager::Get(isDiscovered ? "DISCOVERED" : "UNDISCOVERED");
  icon->sprite = ConfigManager::ICON + (isDiscovered ? region->key : "QUESTIONMARK");
}
void ExplorationSignboard::Activated() {
  MBillboardItem::Activated();
  Refresh();
}
void ExplorationSignboard::OnClick() {
  if (!isDiscovered)
    return MUIManager::ShowAlert(MLocaleManager::Get("UNDISCOVERED_TITLE"), MLocaleManager::Get("UNDISCOVERED_D"));
  // Stored before the move, so that whatever Move sets off already finds the new region.
  ExplorationControl::selectedExplorationAssetData = region;
  PlaceControl::Move(region->key);
}

// ---------------------------------------------------------------- a region's areas

void ExplorationAreaButtonUI::SetData(int areaNum, bool isActive, Callback<int> onClick) {
  areaNumber = areaNum;
  handler = std::move(onClick);
  tf_area->text = std::to_string(areaNum) + MLocaleManager::Get("AREA");
  SetActive(isActive);
}
void ExplorationAreaButtonUI::SetActive(bool isActive) {
  tf_area->color = icon->color = isActive ? activeTextColor : textColor;
  border->color = isActive ? activeButtonColor : buttonColor;
}

void ExplorationMapUI::SetData(Ptr<ExplorationAssetData> row) {
  region = std::move(row);
  // Set before the buttons are made, because each is marked by comparing its number with this one.
  selectedArea = 1;
  tf_recommendLevel->text = MLocaleManager::Get("RECOMMEND_LEVEL");
  tf_animal->text = MLocaleManager::Get(FIND_ANIMAL);
  tf_object->text = MLocaleManager::Get(FIND_OBJECT);
  tf_choice->text = MLocaleManager::Get("CHOICE");
  buttons.clear();
  MUtilTransform::RecycleAllChildTransform(buttonContainer);
  int maps = 0;
  // With 4 maps in the region the loop below makes buttons 1, 2 and 3; with one map or none it
  // makes no button.
  for (auto [key, map] : MapAssetData::dataDic) maps += map->region == region->key;
  for (int area = 1; area < maps; ++area) {  // the last one is the region's own
    const auto button =
        MObjectPool::Spawn<ExplorationAreaButtonUI>("Prefab/Exploration/ExplorationAreaButtonUI", buttonContainer);
    // Stopping, not skipping, keeps the button of area n at index n - 1, where OnClickArea looks
    // for it.
    if (!button) break;
    button->SetData(area, area == selectedArea, {this, &ExplorationMapUI::OnClickArea});
    button->Show();
    buttons.push_back(button);
  }
  Refresh();
}

void ExplorationMapUI::Refresh() {
  // Area 2 of a region FOREST has the key FOREST_2. If the sheet has no such map, the texts and
  // lists are emptied, so nothing of the area shown before remains.
  const std::string key = region->key + "_" + std::to_string(selectedArea);
  const auto map = MapAssetData::GetDataWithoutError(key);
  tf_title->text = map ? MLocaleManager::Get(key) : "";
  tf_recommendValue->text = map ? Format(MLocaleManager::Get("RECOMMEND_LEVEL_VALUE"), map->recommend) : "";
  tf_description->text = map ? MLocaleManager::Get(key + ConfigManager::DESCRIPTION) : "";
  MUtilTransform::RecycleAllChildTransform(monsterContainer);
  MUtilTransform::RecycleAllChildTransform(itemContainer);
  if (map)
    for (auto& item : InfoControl::GetItemListFromMap(*map))
      SmallItemUI::Create(itemContainer, Make<InvenItemData>(item, 0));
  content->pos = top;
}

void ExplorationMapUI::OnClickArea(int area) {
  // The check is needed when there are no buttons, since selectedArea is 1 even then.
  const auto mark = [this](int number, bool isActive) {
    if (number <= static_cast<int>(buttons.size())) buttons[number - 1]->SetActive(isActive);
  };
  mark(selectedArea, false);
  // Marked after the old one is unmarked, so that a tap on the area already selected leaves it
  // marked.
  mark(area, true);
  selectedArea = area;
  Refresh();
}

Lease<ExplorationDetailUI> ExplorationDetailUI::Create(Ptr<MapAssetData> map) {
  const auto screen = MUIManager::SwitchUI<ExplorationDetailUI>("Prefab/GameScene/ExplorationDetailUI");
  // Without a screen the map is dropped and the caller gets the empty lease.
  if (screen) screen->SetData(std::move(map));
  return screen;
}
void ExplorationDetailUI::Created() {
  MUIItem::Created();
  SetAnimating(false);
}
