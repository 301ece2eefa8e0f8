// Two copies of a thing become one: what stays gains in the skills that it grants.
#pragma once
#include "game/items/inventory/equip_control.h"

struct MergeControl {
  using Row = Ptr<InvenItemData>;
  static Row MainItem, SubItem;  // the one that stays, the one that goes
  static void Merge(const Row& main, const Row& sub, EquipControl::Reply = {});
};
