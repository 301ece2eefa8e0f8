/*
 * Shows the owned number of one item and follows its changes. SetData picks the record to listen
 * to, money or inventory, and each change then leads to Refresh, which counts again. A key set in
 * the template is taken up in Created.
 */
#include "game/items/cells/item_counter.h"

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "lib/core/util/number_text.h"

void ItemCounter::SetData(const std::string& key) {
  itemKey = key;
  const auto item = ItemAssetData::GetData(key);
  const bool isCurrency = item && item->type == ItemInfoControl::PROPERTY;
  if (icon) {
    ItemInfoControl::SetIconSprite(key, icon);
    // Currency icons keep the template's size.
    if (setItemSize && !isCurrency) icon->object->Get<Rect>()->size = itemSize;
  }
  // A counter given a new key must not keep listening to the record of its old one.
  ClearAllRefreshableData();
  if (const auto& save = DataControl::MyLoadData) {
    if (isCurrency)
      RegistRefreshableData(save->propertyData);
    else
      RegistRefreshableData(save->inventoryData);
  }
  Refresh();
}
void ItemCounter::Refresh() {
  if (!itemKey.empty()) tf_value->text = NumberText(ItemInfoControl::GetItemCountWithLong(itemKey), "N0");
}
void ItemCounter::Created() {
  MUIItem::Created();
  // Passed as a copy, because SetData assigns its argument to this very field.
  if (!itemKey.empty()) SetData(std::string(itemKey));
}
void ItemCounter::Activated() {
  MUIItem::Activated();
  Refresh();
}
