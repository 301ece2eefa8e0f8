// What anything does, in words: items, skills, pets, stats. Wording and number format are one text of the game's data:
// Attack@{0:0}%@x*100
#pragma once
#include "engine/app/object.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"

enum class EFFECT_METHOD : int;
enum class ITEM_INFO_TYPE : int;
struct EffectValueData;
struct InvenItemData;
struct ItemAssetData;
struct MinoSkillAssetData;

struct AbilityLine {
  std::string description, value;
};
struct AbilityInfo {  // what a row speaks of
  std::string icon, key;
  float value = 0;
};

struct AbilityText {  // known to everybody as ItemInfoControl
  static constexpr const char *SET_EFFECT = "SET_EFFECT", *SET_SKILL = "SET_SKILL", *USE_SKILL = "USE_SKILL",
                              *ADD_STATE = "ADD_STATE", *REMOVE_STATE = "REMOVE_STATE", *ADD_PROPERTY = "ADD_PROPERTY",
                              *REMOVE_PROPERTY = "REMOVE_PROPERTY", *ADD_ITEM = "ADD_ITEM",
                              *ABILITY_ADD_ITEM = "ABILITY_ADD_ITEM", *VALUE_KEY = "VK", *PLANT = "PLANT";

  static AbilityLine GetAbility(ITEM_INFO_TYPE, const std::string& key, float value);
  static AbilityLine GetAbility(const EffectValueData&), GetAbility(const KeyValueData&);
  static AbilityLine GetAbility(const std::string& stat, EFFECT_METHOD, float value);
  static AbilityInfo GetKeyValueDataUIInfo(const KeyValueData&);

  static void AddAbilityUI(const KeyValueData&, const Ref<Object>& parent);  // one more line
  // A line for each ability, in place of what lies in `parent`.
  static void SetAbilityUI(const List<KeyValueData>&, const Ref<Object>& parent);
  static void SetAbilityUI(const InvenItemData&, const Ref<Object>& parent);
  static void SetAbilityUI(const ItemAssetData&, const Ref<Object>& parent, int count = 1);
  static void SetAbilityUI(const MinoSkillAssetData&, const Ref<Object>& parent);  // at my level

  // The effects alone, each followed by `separator`.
  static std::string GetAbilityListOnlyEffect(const InvenItemData&, std::string_view separator);
  static std::string GetAbilityListOnlyEffect(const List<KeyValueData>&, std::string_view separator);
};
