#include "game/items/info/ability_cells.h"

void ItemAbilityCell::SetData(const std::string&) {}
void ItemAbilityCell::SetData(const EffectValueData&) {}
void ItemAbilityCell::SetData(const std::string&, float) {}
void ItemAbilityCell::SetData(ITEM_INFO_TYPE, const std::string&, const std::string&, float) {}
void ItemAbilityCell::SetData(ITEM_INFO_TYPE, const std::string&, const std::string&, const List<float>&) {}
void ItemAbilityCell::ShowEffect() {}

void AbilityCell::SetData(const std::string&) {}
void AbilityCell::SetData(const EffectValueData&) {}
void AbilityCell::SetData(const std::string&, float) {}
void AbilityCell::Clear() { tf_name->text = tf_value->text = ""; }

void ItemAbilityLargeCell::SetData(EffectValueData, float, float, bool) {}
void ItemAbilityLockCell::SetData(const std::string&, const EffectValueData&, bool) {}
void ItemAbilityAdditionUI::SetData(const std::string&, int) {}
void AbillityCompareItemUI::SetData(const std::string&, const std::string&, const std::string&) {}
void AbillityCompareItemUI::ShowEffect() {}
