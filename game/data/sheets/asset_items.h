// Items and weapon skins.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

struct ItemAssetData : AssetData<ItemAssetData> {
  std::string category, type;  // "EQUIP", "PROPERTY", "DECO", "CHARM", "MAP"; the kind within it
  int tier = 0;
  std::string grade, getType, tag;             // tags are parted by commas
  bool trade = false;                          // may be listed on the exchange
  Dict<std::string, List<std::string>> usage;  // use buttons by scene mode, or "NORMAL"
  int value = 0, frequency = 0;                // base value; weight in draws
  std::optional<DateTime> end;
  List<KeyValueData> ability;
  List<List<float>> reinforce;  // for each SET_EFFECT of `ability`, its value by reinforce level
  List<int> reinforceAbilityLevel;
  List<std::string> reinforceAbility;
  std::string collectAbility;
  List<float> collectValue;
  FIELDS(ItemAssetData, AssetData, category, type, tier, grade, getType, tag, trade, usage, value, frequency, end,
         ability, reinforce, reinforceAbilityLevel, reinforceAbility, collectAbility, collectValue)
};

struct WeaponAssetData : AssetData<WeaponAssetData> {
  std::string prefab, prefabBig, grade;
  KeyValueData cost;
  List<std::string> keep, equip;  // effects while owned; while worn
  FIELDS(WeaponAssetData, AssetData, prefab, prefabBig, grade, cost, keep, equip)
};
