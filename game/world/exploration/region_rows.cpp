/*
 * Fills the rows that show a region's goals, and draws the lines between modules.
 * RegionRow::SetData works out the step once, gives it to the stepper and to the Fill of the row's
 * kind, and returns it to the caller.
 */
#include "game/world/exploration/region_rows.h"

#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/exploration/region_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

int RegionRow::SetData(const Ptr<RegionAssetData>& row, const RegionData& data) {
  const int step = RegionControl::GetRewardValue(*row, data);
  stepper->SetData(static_cast<int>(row->values.size()), step);
  Fill(*row, step);
  return step;
}

void RegionItemUI::Fill(const RegionAssetData& row, int step) {
  rewardKey = row.key;
  MUtilTransform::RecycleAllChildTransform(materialContainer);
  // The step counts the thresholds reached and so is also the index of the next one. With three
  // values, step 2 is open and asks for values[2]; step 3 is done, and reading values there would
  // run past the end.
  const bool isOpen = step < static_cast<int>(row.values.size());
  const int64_t owned = ItemInfoControl::GetItemCountWithLong(row.id);
  if (!isOpen)
    SmallItemUI::Create(materialContainer, Make<InvenItemData>(row.id, 0));
  else if (auto cell = MUIManager::Spawn<ItemMaterialUI>(materialContainer))
    cell->SetData(row.id, row.values[step]);
  tf_count->text = isOpen ? CountText(owned, row.values[step]) : MLocaleManager::Get(row.id);
  registGO->SetActive(isOpen && owned >= row.values[step]);
  doneGO->SetActive(!isOpen);
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  // The rewards may be a shorter list than the values, so the index is checked against them
  // separately.
  if (!isOpen || step >= static_cast<int>(row.rewards.size())) return;
  for (const KeyValueData& reward : row.rewards[step])
    if (auto cell = SmallItemUI::Create(rewardContainer, Make<InvenItemData>(reward.sub, reward.value)))
      cell->SetValue(reward.value);
}
void RegionItemUI::OnClickRegist() { RegionControl::RegistItem(rewardKey); }

// The step isn't needed here, as the stepper already shows it.
void RegionQuestUI::Fill(const RegionAssetData& row, int) { tf_title->text = MLocaleManager::Get(row.id); }

// ---------------------------------------------------------------- lines

void ModuleLineUI::SetData(MODULE_STATE newState, Vec2 start, Vec2 target) {
  state = newState;
  startPosition = start;
  targetPosition = target;
  Refresh();
}

void ModuleLineUI::Refresh() {
  const Vec2 way = targetPosition - startPosition;
  object->SetLocalPos({startPosition, 0});
  object->SetLocalTurn(glm::angleAxis(std::atan2(way.y, way.x), Vec3(0, 0, 1)));
  // The line is turned about its start and stretched along its own x axis, which takes a picture
  // one unit long. From (0, 0) to (3, 4) it becomes 5 long at about 53 degrees. With equal ends
  // the length is 0 and nothing is seen.
  object->SetScale({glm::length(way), 1, 1});
  const bool isActive = state == RESEARCH || state == ACTIVE;
  // RESEARCH and ACTIVE look the same; a state other than these and ENABLE gets the disabled
  // colour.
  line->color = isActive ? activeColor : state == ENABLE ? enableColor : disableColor;
}
