/*
 * Sends the merge request for two copies and keeps the chosen pair that the merge screens share.
 */
#include "game/items/forge/merge_control.h"

#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "lib/net/request.h"

constinit MergeControl::Row MergeControl::MainItem, MergeControl::SubItem;

void MergeControl::Merge(const Row& main, const Row& sub, EquipControl::Reply reply) {
  const std::string& id = main->changeableItemData->id;
  Ask("Item.Merge", EquipControl::IsEquippedItem(id) ? main->itemAssetData()->type : "", id,
      sub->changeableItemData->id)
      ->Send([reply](JSONResponse& answer) {
        if (!answer.IsSuccess()) return;
        // Cleared before the reply, so a refresh made there finds no second copy. A failed answer
        // leaves the choice as it was.
        SubItem = nullptr;
        reply(answer);
      });
}
