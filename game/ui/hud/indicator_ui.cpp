/*
 * Shows counters for what the open side menu deals with, and hides when there is none. It is
 * created hidden, and from then on each change of the side menu rebuilds the row from nothing.
 */
#include "game/ui/hud/indicator_ui.h"

#include "game/ui/needs.h"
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
  // List copies the children first, because recycling takes them out of the container being
  // walked.
  for (auto& cell : List(counterContainer->Children())) MObjectPool::Recycle(cell);
  // Otherwise a hiding still under way could go on and undo the showing below.
  StopTransition();
  if (!data) return Hide();
  // The property is a set of bits, and a choice counts only if all its bits are set. With property
  // 3, the values 1 and 2 get a counter and 4 gets none. Zero is left out because it would match
  // everything.
  for (auto& [name, value] : ChoicesOf(PROPERTY_TYPE()).all)
    if (value && (static_cast<int>(data->property) & value) == value)
      ScreenNeeds::addItemCounter(counterContainer, std::string(name));
  for (auto& item : data->itemCounter) ScreenNeeds::addItemCounter(counterContainer, item);
  ShowForce();
}

void IndicatorUI::OnClickClose() { SubSceneControl::ShowBaseScene(true); }
