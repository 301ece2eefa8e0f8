/*
 * Lists the bag's pages for PageHost and closes the item popup when another page is asked for or
 * the screen is recycled, since the popup would outlast what it was opened from.
 */
#include "game/items/inventory/inventory_ui.h"

#include "game/data/records/inventory_data.h"
#include "game/items/forge/inventory_enchant_ui.h"
#include "game/items/forge/inventory_reinforce_ui.h"
#include "game/items/forge/inventory_restore_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_equip_ui.h"

std::span<const Page> InventoryUI::Pages() {
  // Static, because the returned span only points at it.
  static constexpr Page all[] = {{"EQUIP", &Open<InventoryEquipUI>},
                                 {"REINFORCE", &Open<InventoryReinforceUI>},
                                 {"ENCHANT", &Open<InventoryEnchantUI>},
                                 {"RESTORE", &Open<InventoryRestoreUI>}};
  return all;
}

void InventoryUI::SetUI(const std::string& tab) {
  if (MainUI && MainUI->tab != tab) ItemInfoControl::CloseItemInfoUI();
  PageHost::SetUI(tab);
}
void InventoryUI::OnRecycle() {
  ItemInfoControl::CloseItemInfoUI();
  PageHost::OnRecycle();
}
