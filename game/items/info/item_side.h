// One of two things that a screen shows beside each other. Without one it says what is missing.
#pragma once
#include "game/items/cells/inventory_item_cell.h"

struct ItemSide : Component {
  Ref<Object> emptyGO, container, abilityContent;
  Ref<InventoryItemCell> itemUI;
  Ref<Text> tf_grade, tf_name, tf_empty, tf_emptyDescription;
  std::string empty, emptyDescription;  // names of the texts without one
  void SetData(const Ptr<InvenItemData>&, bool withAbilities = true);
  FIELDS(ItemSide, Component, emptyGO, container, abilityContent, itemUI, tf_grade, tf_name, tf_empty,
         tf_emptyDescription, empty, emptyDescription)
};
