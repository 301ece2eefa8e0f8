// What the player owns: currencies, stackable and single items. The server fills and patches these models.
#pragma once
#include "game/data/effects/effect_giver.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

ENUM(PROPERTY_TYPE, NONE = 0, GOLD = 1, CASH = 2, DCASH = 4, MILE = 8, TRADE = 128, GP = 512)  // may be added up

struct PropertyData : RefreshableRecordData<PropertyData> {  // currencies
  int64_t gold = 0;
  int cash = 0, dcash = 0, mile = 0, map = 0;
  int64_t staminaMaxTime = 0;
  int staminaBonus = 0;
  FIELDS(PropertyData, gold, cash, dcash, mile, map, staminaMaxTime, staminaBonus)
};

struct ItemAssetData;
// What an item gives at a forge level, in the order of its abilities: the one source for stats and for every text.
List<EffectValueData> ItemEffects(const ItemAssetData&, int lv);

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
  Dict<std::string, int> GetSkillMap() const;       // skills that it grants, and their levels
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
  int GetValue(const std::string& key) const;
  Ptr<ChangeableItemData> GetChangeableItemData(const std::string& id) const;
  int GetTotalItemCount() const { return static_cast<int>(data.size() + changeableItemDic.size()); }  // places taken
  FIELDS(InventoryData, data, changeableItemDic, broken)
};

// Made and described in one file, not in each that includes this.
MODEL(InventoryData)
