#include "game/items/info/ability_text.h"

AbilityLine AbilityText::GetAbility(ITEM_INFO_TYPE, const std::string& key, float) { return {key, ""}; }
AbilityLine AbilityText::GetAbility(const EffectValueData& effect) {
  return GetAbility(ITEM_INFO_TYPE::ABILITY_WITH_DATA, effect.type, effect.value);
}
AbilityLine AbilityText::GetAbility(const KeyValueData& effect) { return {effect.sub, ""}; }
AbilityLine AbilityText::GetAbility(const std::string& stat, EFFECT_METHOD, float value) {
  return GetAbility(ITEM_INFO_TYPE::ABILITY_WITH_DATA, stat, value);
}
AbilityInfo AbilityText::GetKeyValueDataUIInfo(const KeyValueData& row) {
  return {row.sub, row.sub, static_cast<float>(row.value)};
}

void AbilityText::SetAbilityUI(const List<KeyValueData>&, const Ref<Object>&) {}
void AbilityText::SetAbilityUI(const InvenItemData&, const Ref<Object>&) {}
void AbilityText::SetAbilityUI(const ItemAssetData&, const Ref<Object>&, int) {}
void AbilityText::SetAbilityUI(const MinoSkillAssetData&, const Ref<Object>&) {}
std::string AbilityText::GetAbilityListOnlyEffect(const InvenItemData&, std::string_view) { return {}; }
std::string AbilityText::GetAbilityListOnlyEffect(const List<KeyValueData>&, std::string_view) { return {}; }
