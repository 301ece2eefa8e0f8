/*
 * Fills the repair screen with the broken gear from the player's data and shows the odds once a
 * piece and a material are chosen. A click opens a popup that gets both, and its result comes back
 * through a leased callback. Success clears the choice and refreshes the screen.
 */
#include "game/items/forge/inventory_restore_ui.h"

#include "game/data/data_control.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/ability_cells.h"
#include "lib/ui/alarm_control.h"

// A broken record that already has a cell keeps that cell's row object, and a new row is made just
// for the others. Records are matched by identity, and empty cells are skipped.
InventoryControl::Rows InventoryRestoreUI::Offered() const {
  Rows rows;
  for (auto& [id, record] : DataControl::MyLoadData->inventoryData->broken) {
    const auto known = std::ranges::find_if(
        _gear.All(), [&](const Cell& cell) { return cell && cell->invenItemData()->changeableItemData == record; });
    rows.push_back(known == _gear.All().end() ? Make<InvenItemData>(record, true) : (*known)->invenItemData());
  }
  return rows;
}

void InventoryRestoreUI::ShowInfo(bool) {
  AlarmControl::RemoveAlarm("INVENTORY/RESTORE", true);  // also of what was mended just now
  ShowSlots();
  emptyGO->SetActive(_gear.All().empty());
  ShowGearAbilities(_equipItemData, abilityContainer, reinforceContainer);
  const std::string material = _equipItemData && _materialItemData ? _materialItemData->key : "";
  ShowChance("SUCCESS", material, "_SUCCESS", tf_successRate, successGauge);
  ShowChance("FAIL", material, "_FAIL", tf_failRate, failGauge);
}

void InventoryRestoreUI::OnClickRestore() {
  // Both choices are needed, as the material is dereferenced below.
  if (!HasBoth()) return;
  if (auto popup = MUIManager::ShowPopup<DirectRestoreUI>())
    popup->SetData(_equipItemData, _materialItemData->key,
                   {Lease<InventoryRestoreUI>(this), &InventoryRestoreUI::OnPresented});
}
void InventoryRestoreUI::OnPresented(const std::string& result) {
  // After another result the chosen piece and material stay in place.
  if (result != "SUCCESS") return;
  _equipItemData = _materialItemData = nullptr;
  Refresh();
}
