// One row of what I own. Cells hold on to it: it outlives its stay in the bag and is the same when the item comes back.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

ENUM(ITEM_SAVE_TYPE, PROPERTY, STACKABLE, CHANGEABLE, EQUIP)  // the last two: single items

struct ChangeableItemData;
struct ItemAssetData;

struct InvenItemData : RefreshableData<InvenItemData> {
  struct AbilityData {
    std::string key;  // the stat, or what the sheet calls it
    float value = 0;  // with the additions
    KeyValueData keyValueData;
    List<KeyValueData> additionKVDataList;
    FIELDS(AbilityData, key, value, keyValueData, additionKVDataList)
  };
  ITEM_SAVE_TYPE itemType = ITEM_SAVE_TYPE::STACKABLE;
  std::string category, key;
  int value = 0;  // how many; 0: it has left the bag
  int durability = 0;
  Ptr<ChangeableItemData> changeableItemData;  // of a single item
  List<AbilityData> abilityDataList;
  bool isBroken = false;

  InvenItemData() = default;
  InvenItemData(const std::string& key, int value);  // a stack, whatever the sheet says
  explicit InvenItemData(Ptr<ChangeableItemData>, bool isBroken = false);
  void SetChangeableItemData(Ptr<ChangeableItemData>);
  void SetData(Ptr<const InvenItemData>) override;

  bool IsRemoved() const { return value <= 0; }
  bool IsEquip() const;          // by my character
  std::string AlarmKey() const;  // of its red dot
  // Of the sheet; none: an unknown key, which is logged once.
  const Ptr<ItemAssetData>& itemAssetData() const;
  FIELDS(InvenItemData, itemType, category, key, value, durability, changeableItemData, abilityDataList, isBroken)

 private:
  mutable Ptr<ItemAssetData> sheetRow;
  mutable bool isLookedUp = false;
};

// Made and described in one file, not in each that includes this.
MODEL(InvenItemData)
