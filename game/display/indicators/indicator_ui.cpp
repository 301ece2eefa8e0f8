/*
 * Rebuilds a row of counters whenever the side menu's selection changes. The old cells go back to
 * the pool, then the new entry's properties and items each get a cell. Without an entry the whole
 * thing hides.
 */
#include "game/display/indicators/indicator_ui.h"

#include "game/items/cells/item_counter.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"

Lease<IndicatorUI> IndicatorUI::Create() {
  auto made = MUIManager::AddAbsoluteUI<IndicatorUI>();
  if (made) made->HideImmediate();
  return made;
}

void IndicatorUI::Created() {
  MUIItem::Created();
  MUtils::AddOnlyOne(SideMenuControl::OnSideMenuChange, {this, &IndicatorUI::OnSideMenuChange});
}

void IndicatorUI::OnSideMenuChange(Ptr<SideMenuData> data) {
  if (!IsRegistered()) return;  // it lies in the pool
  // Goes through a copy of the list, because recycling a cell may change the children.
  for (auto& cell : List(counterContainer->Children())) MObjectPool::Recycle(cell);
  StopTransition();
  if (!data) return Hide();
  const auto count = [this](const std::string& item) {
    if (auto cell = MUIManager::Spawn<ItemCountCell>(counterContainer)) cell->SetData(item);
  };
  // The property is a set of bits. With 6, the choices 2 and 4 are counted and 1 is not; a choice
  // of 6 needs both bits. Value 0 would fit every entry, so it is skipped.
  for (auto& [name, value] : ChoicesOf(PROPERTY_TYPE()).all)
    if (value && (static_cast<int>(data->property) & value) == value) count(std::string(name));
  for (auto& item : data->itemCounter) count(item);
  ShowForce();
}

void IndicatorUI::OnClickClose() { SubSceneControl::ShowBaseScene(true); }
