// What the player owns: currencies, stackable and single items. The server fills and patches these models.
#pragma once
#include "game/data/effect_data.h"
#include "lib/assets/key_value_data.h"

struct PropertyData : RefreshableRecordData<PropertyData> {  // currencies
  int64_t gold = 0;
  int cash = 0, dcash = 0, mile = 0, map = 0;
  int64_t staminaMaxTime = 0;
  int staminaBonus = 0;
  FIELDS(PropertyData, gold, cash, dcash, mile, map, staminaMaxTime, staminaBonus)
};

struct ChangeableItemData : Counted, IEffectValue {  // a single item with an id of its own
  std::string id, key;
  std::string skin;                                // whose look it has; empty: its own
  Dict<std::string, List<KeyValueData>> addition;  // added abilities by group
  int lv = 0;
  bool l = false;            // locked
  bool s = false;            // may be traded
  std::string effectSource;  // the slot in which it is worn
  std::string GetEffectValueSource() const override { return effectSource; }
  EffectDataMap GetEffectDataMap() const override;  // at its level
  FIELDS(ChangeableItemData, id, key, skin, addition, lv, l, s)
};
struct DecoItemData : ChangeableItemData {  // placed as decoration
  float x = 0, y = 0, z = 0, rotate = 0;
  bool isDecorated = false;
  FIELDS(DecoItemData, ChangeableItemData, x, y, z, rotate, isDecorated)
};

struct InventoryData : RefreshableData<InventoryData> {
  Dict<std::string, int> data;  // how many of each stackable item
  Dict<std::string, Ptr<ChangeableItemData>> changeableItemDic, broken;
  FIELDS(InventoryData, data, changeableItemDic, broken)
};
