/*
 * Shows one thing with its grade, name and, if wanted, abilities, or the texts for an empty side
 * when there is no row.
 */
#include "game/items/info/item_side.h"

#include "game/data/records/inventory_data.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"

void ItemSide::SetData(const Ptr<InvenItemData>& row, bool withAbilities) {
  emptyGO->SetActive(!row);
  container->SetActive(bool(row));
  // Done before the return for a missing row, so an emptied side doesn't keep the abilities of its
  // last thing.
  MUtilTransform::RecycleAllChildTransform(abilityContent);
  if (tf_empty) tf_empty->text = MLocaleManager::Get(empty);
  tf_emptyDescription->text = MLocaleManager::Get(emptyDescription);
  if (!row) return;
  itemUI->SetData(row, InventoryItemCell::INFO);
  ItemInfoControl::SetItemGradeText(row->key, tf_grade);
  tf_name->text = ItemInfoControl::GetItemName(*row);
  if (withAbilities) ItemInfoControl::SetAbilityUI(*row, abilityContent);
}
