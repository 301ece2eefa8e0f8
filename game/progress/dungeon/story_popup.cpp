/*
 * Shows the maps of one story in a pager and lets the player enter the next one to clear. SetData
 * picks the region, spawns cells until StoryMap gives none, sets up the pager and then calls
 * OnMapItemSelect for button and text. Maps count from 1 and pages from 0, so one is added or
 * taken off wherever they meet.
 */
#include "game/progress/dungeon/story_popup.h"

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"

void MainStoryItemUI::SetData(const MapAssetData& map, int storyNum, STATE state) {
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  if (!map.rewards.empty()) SmallRewardItemUI::Create(rewardContainer, map.rewards[0]);
  tf_storyNum->text = NumberText(storyNum);
  tf_name->text = MLocaleManager::Get(map.key);
  currentGO->SetActive(state == CURRENT);
  completeGO->SetActive(state == COMPLETE);
  MapControl::ShowIsle(map, isle);
}

void MainStoryPopup::Create() {
  if (auto popup = MUIManager::ShowPopup<MainStoryPopup>()) popup->SetData();
}

void MainStoryPopup::SetData() {
  for (const char* next : {ISLAND, FOREST}) {  // the first whose story goes on; else the last, all cleared
    region = next;
    // With 3 maps cleared this is 4; if the story has only 3, StoryMap finds none and the next
    // region is tried.
    nextMapIndex = DungeonControl::GetCurrentStoryLevel(next) + 1;
    if (DungeonControl::StoryMap(region, nextMapIndex)) break;
  }
  MUtilTransform::RecycleAllChildTransform(mapItemContainer);
  int count = 0;
  while (const auto map = DungeonControl::StoryMap(region, count + 1)) {
    ++count;
    // If map 3 is next, 1 and 2 are complete and those from 4 on are still to come.
    const auto state = count == nextMapIndex  ? MainStoryItemUI::CURRENT
                       : count < nextMapIndex ? MainStoryItemUI::COMPLETE
                                              : MainStoryItemUI::NEXT;
    const auto cell = MUIManager::Spawn<MainStoryItemUI>(mapItemContainer);
    if (!cell) return;
    cell->SetData(*map, count, state);
  }
  // When all 5 maps are cleared nextMapIndex is 6, which is clamped to 5 and gives page 4. The
  // inner max keeps the upper bound at 1 when there are no maps, as std::clamp needs bounds in
  // order.
  pager->start = std::clamp(nextMapIndex, 1, std::max(count, 1)) - 1;
  pager->Setup();
  // The argument is ignored and the page is read from the pager, so this has to follow Setup.
  OnMapItemSelect(0);
}

void MainStoryPopup::OnMapItemSelect(int) {
  const int chosen = pager->Current() + 1;
  // Cleared maps cannot be entered again from here, and once all are cleared no page shows the
  // button.
  bt_enter->SetActive(chosen == nextMapIndex);
  tf_description->text = chosen > nextMapIndex ? MLocaleManager::Get(STORY_READY) : "";
}
void MainStoryPopup::OnClickEnter() { PlaceControl::Move(PLACE_TYPE::STORY, region, nextMapIndex, true); }
