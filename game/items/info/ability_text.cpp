/*
 * Puts abilities of items, skills and effects into words, either as strings or as cells added to a
 * container. A data row is first reduced to a kind, a text key and a number, and AbilityTemplate
 * then supplies wording and format. Gear needs an extra step, because its effects depend on the
 * forge level and must be matched with the abilities they come from. The SetAbilityUI overloads
 * differ in where the numbers come from and share AddLine for the drawing.
 */
#include "game/items/info/ability_text.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_value.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/ability_template.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/items/inventory/inventory_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

using Info = ITEM_INFO_TYPE;

std::string KeyOf(const std::string& stat, EFFECT_METHOD method) {  // a factor has a text of its own
  return method == EFFECT_METHOD::MUL ? stat + "_MUL" : stat;
}

// Types missing from the table, SET_EFFECT and plain stats among them, count as abilities with a
// value.
Info InfoOf(std::string_view type) {
  static constexpr std::pair<std::string_view, Info> all[] = {
      {AbilityText::ADD_STATE, Info::STATE},       {AbilityText::REMOVE_STATE, Info::STATE},
      {AbilityText::PLANT, Info::DESCRIPTION},     {AbilityText::ADD_ITEM, Info::ADD_ITEM},
      {AbilityText::USE_SKILL, Info::USE_SKILL},   {AbilityText::SET_SKILL, Info::SKILL},
      {AbilityText::ADD_PROPERTY, Info::PROPERTY}, {AbilityText::REMOVE_PROPERTY, Info::PROPERTY}};
  for (auto& [name, info] : all)
    if (type == name) return info;
  return Info::ABILITY_WITH_DATA;
}

// A broken ability costs only its own line.
void AddLine(const Ref<Object>& parent, const KeyValueData& ability, std::optional<float> value = {}, float times = 1) {
  Quietly("ability " + ability.type + " " + ability.sub, [&] {
    const AbilityInfo info = AbilityText::GetKeyValueDataUIInfo(ability);
    // A given value replaces the one in the row, and the factor applies to either. A row value of
    // 50 with a factor of 3 shows 150.
    if (auto cell = MUIManager::Spawn<ItemAbilityCell>(parent))
      cell->SetData(InfoOf(ability.type), info.icon, info.key, value.value_or(info.value) * times);
  });
}

// Calls `use` with each ability and the effect that the item gives by it at this level; none: it is no effect.
template <class F> void EachAbility(const ItemAssetData& row, int level, F use) {
  const auto effects = ItemEffects(row, level);
  size_t next = 0;
  for (size_t i = 0; i < row.ability.size(); ++i) {
    // The effect index moves on only at an effect. If a state comes first and an effect second,
    // the ability at index 1 gets effects[0].
    const bool isEffect = row.ability[i].type == AbilityText::SET_EFFECT && next < effects.size();
    use(i, row.ability[i], isEffect ? &effects[next++] : nullptr);
  }
}

}

AbilityLine AbilityText::GetAbility(Info type, const std::string& key, float value) {
  AbilityTemplate text(type, key);
  return {text.description, text.Of(value).text};
}
AbilityLine AbilityText::GetAbility(const std::string& stat, EFFECT_METHOD method, float value) {
  return GetAbility(Info::ABILITY_WITH_DATA, KeyOf(stat, method), value);
}
AbilityLine AbilityText::GetAbility(const EffectValueData& effect) {
  return GetAbility(effect.type, effect.method, effect.value);
}
// States, skills and the like are resolved through GetKeyValueDataUIInfo. What remains is either a
// packed effect or a plain row with a type and a number.
AbilityLine AbilityText::GetAbility(const KeyValueData& row) {
  if (const Info info = InfoOf(row.type); info != Info::ABILITY_WITH_DATA) {  // a skill, a state …
    const AbilityInfo told = GetKeyValueDataUIInfo(row);
    return GetAbility(info, told.key, told.value);
  }
  // A separator in the second field marks a whole effect string, which brings its own type, method
  // and value.
  if (row.sub.find(KeyValueData::SEPERATOR) != row.sub.npos) return GetAbility(EffectValueControl::Parse(row.sub, {}));
  // For a state or a condition the second field holds the name. Otherwise the type itself is the
  // key of the text.
  const bool isState = row.type == "STATE", isNamed = isState || row.type == "CONDITION";  // what a skill asks for
  return GetAbility(isState ? Info::STATE : Info::ABILITY_WITH_DATA, isNamed ? row.sub : row.type,
                    static_cast<float>(row.value));
}

// Tells which icon, text key and number belong to a row. Effects and used skills pack theirs into
// the second field, so they are taken apart before the general case.
AbilityInfo AbilityText::GetKeyValueDataUIInfo(const KeyValueData& row) {
  if (row.type == SET_EFFECT) {
    const EffectValueData effect = EffectValueControl::Parse(row.sub, {});
    return {effect.type, KeyOf(effect.type, effect.method), effect.value};
  }
  if (row.type == USE_SKILL) {  // a skill and its level
    const auto fields = Split(row.sub, KeyValueData::SEPERATOR);
    const std::string skill(fields[0]);
    // A skill without a level in its text gets 0.
    return {skill, skill, fields.size() > 1 ? ParseNumber<float>(fields[1]) : 0};
  }
  const Info info = InfoOf(row.type);
  // Stats and descriptions are named by their type. For the other kinds the type just says what
  // happens, and the second field names the skill, state or item.
  const std::string& key = info == Info::ABILITY_WITH_DATA || info == Info::DESCRIPTION ? row.type : row.sub;
  return {key, key, static_cast<float>(row.value)};
}

// Unlike SetAbilityUI, this leaves the lines already in the parent.
void AbilityText::AddAbilityUI(const KeyValueData& ability, const Ref<Object>& parent) { AddLine(parent, ability); }
void AbilityText::SetAbilityUI(const List<KeyValueData>& abilities, const Ref<Object>& parent) {
  MUtilTransform::RecycleAllChildTransform(parent);
  for (const KeyValueData& ability : abilities) AddLine(parent, ability);
}

// Describes an item from its sheet row alone, so effects are taken at level 0. The count
// multiplies the numbers, for showing a stack.
void AbilityText::SetAbilityUI(const ItemAssetData& row, const Ref<Object>& parent, int count) {
  MUtilTransform::RecycleAllChildTransform(parent);
  EachAbility(row, 0, [&](size_t, const KeyValueData& ability, const EffectValueData* effect) {
    std::optional<float> value;
    if (effect) value = effect->value;
    // An HP ability of a listed potion takes its number from the player's P_HP stat instead of the
    // row.
    const bool isPotion = ability.type == "ADD_HP" && std::ranges::count(InventoryControl::Potions(), row.key) > 0;
    if (isPotion)  // as strong as I brew them
      value = EffectValueControl::GetAppliedValueToInt(DataControl::MyMinoData->effectValueSetData, "P_HP");
    AddLine(parent, ability, value, static_cast<float>(count));
  });
}

// The bag's row knows what was added to an ability; what the ability itself gives depends on the forge level.
void AbilityText::SetAbilityUI(const InvenItemData& item, const Ref<Object>& parent) {
  const auto& row = item.itemAssetData();
  // Without a record there is no forge level, and the sheet row is shown by itself.
  if (!item.changeableItemData && row) return SetAbilityUI(*row, parent);
  MUtilTransform::RecycleAllChildTransform(parent);
  List<float> values;
  for (auto& ability : item.abilityDataList) values.push_back(ability.value);
  if (row)
    EachAbility(*row, item.changeableItemData->lv, [&](size_t i, const KeyValueData& ability, auto* effect) {
      // The bag's value already contains the base value, so that is taken off when the value for
      // the level is added. With 15 in the bag, a base of 10 and 12 at this level, the line shows
      // 15 + 12 - 10 = 17. The size check covers a sheet row with more abilities than the bag's
      // list.
      if (effect && i < values.size()) values[i] += effect->value - EffectValueControl::GetAbilityValue(ability);
    });
  for (size_t i = 0; i < values.size(); ++i) {
    const KeyValueData& ability = item.abilityDataList[i].keyValueData;
    // An added item shows the number in its own row rather than the computed one.
    AddLine(parent, ability, ability.type == ADD_ITEM ? static_cast<float>(ability.value) : values[i]);
  }
}

void AbilityText::SetAbilityUI(const MinoSkillAssetData& skill, const Ref<Object>& parent) {
  const auto* learned = DataControl::MyMinoData->skill.Find(skill.category);
  const int* level = learned ? learned->skillMap.Find(skill.key) : nullptr;
  // The level is used directly as an index into the ability lists, and an unlearned skill reads
  // entry 0. A level past the end yields an empty list, which just clears the parent.
  const size_t index = level ? *level : 0;
  SetAbilityUI(index < skill.ability.size() ? skill.ability[index] : List<KeyValueData>(), parent);
}

// Gear with a record is described at its forge level, and without one by the sheet's abilities. An
// item with no sheet row gives an empty string.
std::string AbilityText::GetAbilityListOnlyEffect(const InvenItemData& item, std::string_view separator) {
  const auto& row = item.itemAssetData();
  if (!row) return {};
  if (!item.changeableItemData) return GetAbilityListOnlyEffect(row->ability, separator);
  std::string all;
  for (const EffectValueData& effect : ItemEffects(*row, item.changeableItemData->lv)) {
    const AbilityLine line = GetAbility(effect);
    // The separator also follows the last entry, so a caller that joins lines gets one at the end.
    all.append(line.description).append(" ").append(line.value).append(separator);
  }
  return all;
}
std::string AbilityText::GetAbilityListOnlyEffect(const List<KeyValueData>& abilities, std::string_view separator) {
  std::string all;
  for (const KeyValueData& ability : abilities) {
    // States, skills and other kinds are left out of this text.
    if (ability.type != SET_EFFECT) continue;
    const AbilityLine line = GetAbility(ability);
    all.append(line.description).append(" ").append(line.value).append(separator);
  }
  return all;
}
