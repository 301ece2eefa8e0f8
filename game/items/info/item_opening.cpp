// What opens a thing's popup or panel, and closes it: apart from what tells of things, which everybody needs.
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_panels.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/ui/mui_manager.h"

using Control = ItemInfoControl;

namespace {

// The popup and the panel now open, one of each at most. The functions below replace or clear
// them, and other code goes through those.
constinit Lease<ItemPopup> itemPopup;
constinit Lease<MUIItem> itemInfoUI;

}

Lease<ItemPopup> Control::ShowItemPopup(const Row& item, ItemPopup::MODE mode) {
  if (itemPopup && itemPopup != MUIManager::CurrentPopup()) CloseItemPopup();  // nobody would see it under another one
  // One that is on top is filled anew instead of being made again. Listeners hear of an opening
  // either way.
  if (itemPopup)
    itemPopup->SetData(item, mode);
  else
    itemPopup = ItemPopup::Create(item, mode);
  OnItemPopupOpen();
  return itemPopup;
}
void Control::ViewItem(const Row& item) { ItemViewPopup::Create(item); }
Lease<MUIItem> Control::ShowItemInfoUI(const Row& item, Callback<Row> onClose, ItemPopup::MODE mode) {
  CloseItemInfoUI();
  // Runs once, in one of the branches below, so `onClose` can be moved out of it. Things to use
  // and charms are shown as INFO whatever mode was asked for.
  const auto open = [&](auto panel, ItemPopup::MODE as) {
    itemInfoUI = panel;
    if (panel) panel->SetData(item, std::move(onClose), as);
  };
  if (item->category == "ITEM")
    open(MUIManager::AddUI<ItemUseInfoPopup>(), ItemPopup::INFO);
  else if (item->category == EQUIP)
    open(MUIManager::AddUI<ItemEquipInfoPopup>(), mode);
  else if (item->category == "CHARM")
    open(MUIManager::AddUI<ItemCharmInfoPopup>(), ItemPopup::INFO);
  else
    open(MUIManager::AddUI<ItemInfoPopup>(), mode);
  return itemInfoUI;
}
void Control::CloseItemInfoUI() {
  // The handle is emptied before the panel closes, so a call that comes back here meanwhile finds
  // nothing to close twice.
  if (auto open = std::exchange(itemInfoUI, nullptr)) open->Close();
}
bool Control::LeaveItemInfoUI() {
  const auto open = itemInfoUI;
  if (!open || open->UIState() != UI_STATE::SHOW) return false;
  open->OnBack();
  // The way back may have closed the panel already, or its callback may have opened another, which
  // must stay. Only the same one is closed here.
  if (itemInfoUI == open) CloseItemInfoUI();
  return true;
}
void Control::CloseItemPopup() {
  if (!itemPopup) return;
  std::exchange(itemPopup, nullptr)->Close();
  OnItemPopupClose();
}

void Control::LeavePopups() {
  CloseItemInfoUI();
  CloseItemPopup();
  const auto isOfPage = [](const Lease<MUIItem>& window) {  // that lets the next one cover it
    const auto& page = SubSceneControl::CurrentSceneData;
    return page && std::ranges::count(page->uiItemList, window) > 0;
  };
  // The number is taken once at the start: a popup that stays, or one that opens on the way,
  // cannot keep the loop going forever.
  for (int open = MUIManager::PopupCount(); open > 0; --open)
    if (auto popup = MUIManager::CurrentPopup(); popup && !isOfPage(popup)) popup->OnBack();
  const auto window = MUIManager::TakesBack();
  if (window && window->UIType() == UI_TYPE::ABSOLUTE_UI && !isOfPage(window)) window->OnBack();
}
