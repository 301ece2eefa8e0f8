/*
 * Makes the component classes for items known to the engine and ties two hooks to functions for
 * items. The classes go to Register in groups, while the inventory and craft screens bring their
 * own Register functions. After that the world's item picker is set and the notice of better gear
 * is joined to the inventory's event. It has to run before anything looks up one of these classes
 * or calls the picker.
 */
#include "game/items/classes.h"

#include "game/data/info_data_control.h"
#include "game/economy/shop/property_item_ui.h"
#include "game/items/cells/inven_item_scroll_ui.h"
#include "game/items/cells/item_counter.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/cells/key_value_cells.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/craft/craft_item_ui.h"
#include "game/items/craft/craft_result_ui.h"
#include "game/items/craft/craft_ui.h"
#include "game/items/forge/inventory_enchant_ui.h"
#include "game/items/forge/inventory_reinforce_ui.h"
#include "game/items/forge/inventory_restore_ui.h"
#include "game/items/forge/item_merge_ui.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/gear_change.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_information.h"
#include "game/items/info/item_panels.h"
#include "game/items/info/item_popup.h"
#include "game/items/info/item_select_popup.h"
#include "game/items/info/item_use_popup.h"
#include "game/items/info/source_item_ui.h"
#include "game/items/inventory/equipment_ui.h"
#include "game/items/inventory/inventory_equip_ui.h"
#include "game/items/inventory/inventory_ui.h"
#include "game/items/inventory/skin_change_ui.h"
#include "game/items/motion/add_item_result_ui.h"
#include "game/items/motion/game_item_counter.h"
#include "game/items/motion/inven_item.h"
#include "game/items/motion/item_motion_ui.h"
#include "game/items/motion/rigidbody_item.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/world/needs.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"

namespace {

// Opens the selection popup for the given tags and returns it as a plain MUIItem, so the caller
// needn't know the popup's class.
Lease<MUIItem> PickItem(const List<std::string>& tags, bool isForRun, Callback<> onBack) {
  auto popup = MUIManager::ShowPopup<ItemSelectPopupUI>();
  // Without a popup the caller gets an empty lease, and onBack is not attached to anything; the
  // caller must handle that case itself.
  if (!popup) return {};
  // One flag picks between two modes of the same popup: true for use on an exploration, false for
  // a choice in an event.
  popup->SetData(isForRun ? ITEM_SELECT_TYPE::EXPLORATION_USE : ITEM_SELECT_TYPE::EVENT_CHOICE, tags);
  popup->OnBackEvent.Add(onBack);
  return popup;
}

}

void RegisterItems() {
  // A new class that is to be found by name must be added to one of these lists, with its header
  // included above.
  Register<InventoryItemCell, SmallItemUI, ItemCounter, ItemCountCell, PropertyItemUI, RewardItemUI>();
  Register<ItemMaterialUI, ValueCheakUI, CompareValueUI, KeyValueItemUI, KeyValueInfoUI, ItemConnect, ItemSlot>();
  Register<InvenItemScrollUI, ScrollItemContainerUI, InventorySeperatorUI>();
  Register<ItemAbilityCell, AbilityCell, PlateAbilityCell, ItemAbilityLargeCell, ItemAbilityLockCell>();
  Register<ItemAbilityAdditionUI, AbillityCompareItemUI, GearChange>();
  Register<ItemPopup, ItemViewPopup, ItemUseInfoPopup, ItemEquipInfoPopup, ItemInfoPopup, ItemCharmInfoPopup>();
  Register<ItemInformation, ItemDescriptionCell, ItemSourceCell, ItemSourcePopup, SourceItemUI>();
  Register<ItemUsePopup, FoodListItemUI, ItemSelectPopupUI, ItemSelectItemUI, ItemSelectSliderUI>();
  InventoryUI::Register();
  Register<InventoryEquipUI, InventoryEquipCell>();
  Register<InventoryReinforceUI, InventoryEnchantUI, InventoryRestoreUI, DirectReinforceUI, DirectRestoreUI>();
  Register<ItemSide, EquipmentUI, SkinChangeUI, ItemMergeSelectUI, ItemMergePopup>();
  Register<CraftItemUI, CraftRecipeCell, CraftGoodsCell, CraftResultUI, CraftEventItemUI>();
  // The pages of this screen open CraftItemUI, which is registered on its own in the line before.
  CraftUI::Register();
  Register<InvenItem, RigidbodyItem, ItemSignboard, ItemMotionUI, AddItemResultUI, GameItemCounter>();
  // PickItem is local to this source, so this pointer is the way in for the world code, which thus
  // needs no header of the popup.
  WorldNeeds::pickItem = &PickItem;
  // Joined here, so that the inventory code can announce a new thing without naming GearChange.
  MUtils::AddOnlyOne(InventoryControl::OnNewThing, {&GearChange::TellOfBetter});
}
