#include "game/items/classes.h"

#include "game/economy/shop/property_item_ui.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/items/cells/item_counter.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/cells/key_value_cells.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/needs.h"

void RegisterItems() {
  Register<InventoryItemCell, SmallItemUI, ItemCounter, ItemCountCell, PropertyItemUI, RewardItemUI>();
  Register<ItemMaterialUI, ValueCheakUI, CompareValueUI, KeyValueItemUI, KeyValueInfoUI, ItemConnect, ItemSlot>();
  Register<InvenItemScrollUI, ScrollItemContainerUI, InventorySeperatorUI>();
  Register<ItemAbilityCell, AbilityCell, ItemAbilityLargeCell, ItemAbilityLockCell>();
  Register<ItemAbilityAdditionUI, AbillityCompareItemUI, ItemPopup>();
  ScreenNeeds::itemCount = &ItemInfoControl::GetItemCountWithLong;
}
