// One of two things that a screen shows beside each other. Without one it says what is missing.
#pragma once
#include "game/items/cells/inventory_item_cell.h"

struct ModelViewerUI;

struct ItemSide : Component {
  Ref<Object> emptyGO, container, abilityContent;
  Ref<InventoryItemCell> itemUI;  // a template has this or the model, and perhaps no abilities
  Ref<ModelViewerUI> model;
  Ref<Text> tf_grade, tf_name, tf_empty, tf_emptyDescription;
  std::string empty, emptyDescription;  // names of the texts without one
  void SetData(const Ptr<InvenItemData>&, bool withAbilities = true);
  FIELDS(ItemSide, Component, emptyGO, container, abilityContent, itemUI, model, tf_grade, tf_name, tf_empty,
         tf_emptyDescription, empty, emptyDescription)
};
