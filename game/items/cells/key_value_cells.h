// An effect, a state or an item with what it adds or takes; an item that a template names; a slot in a grade's colour.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/cells/inventory_item_cell.h"

struct KeyValueAssetData;

struct KeyValueItemUI : Component {
  Ref<Image> icon, valueBoxImage;
  Ref<Object> valueGO;
  Ref<Text> tf_value;
  static Lease<KeyValueItemUI> Create(const Ref<Object>& parent);
  void SetData(const KeyValueData&), SetData(const KeyValueAssetData&);
  void OnClickItem() {}
  FIELDS(KeyValueItemUI, Component, icon, valueBoxImage, valueGO, tf_value)
  METHODS(KeyValueItemUI, OnClickItem)
};

struct KeyValueInfoUI : Component {  // the same with its name
  Ref<Image> icon, valueBoxImage;
  Ref<Object> valueGO;
  Ref<Text> tf_value, tf_title;
  void SetData(const KeyValueData&), SetData(const KeyValueAssetData&);
  FIELDS(KeyValueInfoUI, Component, icon, valueBoxImage, valueGO, tf_value, tf_title)
};

struct ItemConnect : Component {
  Ref<InventoryItemCell> inventoryItemCell;
  std::string key;
  int count = 0;
  void SetData();
  void Created() override { SetData(); }
  FIELDS(ItemConnect, Component, inventoryItemCell, key, count)
};

struct ItemSlot : Component {
  Ref<Image> slotImage;
  void SetData(const Ptr<ItemAssetData>&);  // none: the slot is hidden
  FIELDS(ItemSlot, Component, slotImage)
};
