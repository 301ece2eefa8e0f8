/*
 * Turns abilities and effects into lines of text on the screen, from small signed cells to the
 * larger ones of the forge. Wording and number format come from AbilityTemplate and AbilityText,
 * while the cells add signs, colours and highlights. ShowGearAbilities combines the forge cells
 * into two lists, what the gear gives at its level and what its reinforcement levels unlock. Cells
 * are recycled, so filling one also resets what its last use may have left.
 */
#include "game/items/info/ability_cells.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/config/colors.h"
#include "game/data/effects/effect_value.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/ability_template.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

using Info = ITEM_INFO_TYPE;

// A factor has its own text, so a type of ATTACK with the method MUL is looked up as ATTACK_MUL.
std::string KeyOf(const EffectValueData& effect) {
  return effect.method == EFFECT_METHOD::MUL ? effect.type + "_MUL" : effect.type;
}
void Flash(const Ref<Object>& effect, bool isOn) {  // it plays whenever it appears, also in a cell that is used again
  if (effect) {
    effect->SetActive(false);
    effect->SetActive(isOn);
  }
}

}

// ---------------------------------------------------------------- one line

void ItemAbilityCell::SetData(const std::string& effectString) { SetData(EffectValueControl::Parse(effectString, {})); }
void ItemAbilityCell::SetData(const EffectValueData& effect) { SetData(KeyOf(effect), effect.value); }
void ItemAbilityCell::SetData(const std::string& descriptionKey, float value) {
  SetData(Info::ABILITY_WITH_DATA, {}, descriptionKey, value);
}
void ItemAbilityCell::SetData(Info type, const std::string& icon, const std::string& descriptionKey, float value) {
  SetData(type, icon, descriptionKey, List<float>{value});
}
// The other overloads end here. The raw values are kept in the cell beside the finished text.
void ItemAbilityCell::SetData(Info type, const std::string& icon, const std::string& descriptionKey,
                              const List<float>& shown) {
  itemInfoType = type;
  key = icon;
  values = shown;
  if (valueGO) valueGO->SetActive(true);
  Flash(effect, false);
  AbilityTemplate text(type, descriptionKey);
  tf_description->text = text.description;
  std::string all;
  for (float value : values) {
    const auto line = text.Of(value);
    // The sign comes from the number after the formula, not from the raw value. With (x-1)*100 a
    // factor of 0.9 becomes -10 and counts as a loss, although 0.9 is positive. Zero gets a plus.
    const bool isLoss = line.number < 0;
    if (!all.empty()) all += ", ";
    all += (isLoss ? "" : "+") + line.text;
    if (valueBG) valueBG->color = ColorNamed(isLoss ? "MINUS" : "PLUS");
  }
  tf_value->text = all;
}
// Call it after SetData, which switches the effect off.
void ItemAbilityCell::ShowEffect() { Flash(effect, true); }

void AbilityCell::SetData(const std::string& effectString) { SetData(EffectValueControl::Parse(effectString, {})); }
void AbilityCell::SetData(const EffectValueData& effect) { SetData(KeyOf(effect), effect.value); }
void AbilityCell::SetData(const std::string& descriptionKey, float value) {
  const AbilityLine line = AbilityText::GetAbility(Info::ABILITY_WITH_DATA, descriptionKey, value);
  tf_name->text = line.description;
  // A factor below 1 is above 0, and yet its text is a loss.
  tf_value->text = (value > 0 && !line.value.starts_with('-') ? "+" : "") + line.value;
}
void AbilityCell::Clear() {
  tf_name->text.clear();
  tf_value->text.clear();
}

// ---------------------------------------------------------------- the forge

void ItemAbilityLargeCell::SetData(EffectValueData effect, float startValue, float currentValue, bool isFirst) {
  if (firstLine) firstLine->SetActive(!isFirst);
  effect.value = currentValue;
  const AbilityLine line = AbilityText::GetAbility(effect);
  tf_description->text = line.description;
  tf_value->text = line.value;
  // For a factor the gain has to be a factor again, since the text formula expects one. From 1.1
  // to 1.3 the difference of 0.2 becomes 1.2, which (x-1)*100 turns into 20. Plain values use the
  // bare difference, so 10 to 15 gives 5.
  const float gain = currentValue - startValue + (effect.method == EFFECT_METHOD::MUL ? 1 : 0);
  tf_plusValue->object->SetActive(gain != 0);
  tf_plusValue->text = "(+" + AbilityText::GetAbility(effect.type, effect.method, gain).value + ")";
}

// Both containers are emptied before the gear is checked, so calling this without gear clears the
// old lines.
void ShowGearAbilities(const Ptr<InvenItemData>& gear, const Ref<Object>& abilities, const Ref<Object>& locked) {
  for (auto& container : {abilities, locked}) MUtilTransform::RecycleAllChildTransform(container);
  const auto item = gear ? gear->itemAssetData() : nullptr;
  if (!item) return;
  const int level = gear->changeableItemData ? gear->changeableItemData->lv : 0;  // lists name kinds of gear, too
  // The same effects at level 0 and at the present level, which the large cells compare. The two
  // lists are read with one index and must therefore match in order.
  const auto first = ItemEffects(*item, 0), now = ItemEffects(*item, level);
  size_t next = 0;
  for (const KeyValueData& ability : item->ability) {
    // Effects are stored without the other abilities between them, hence the separate index. An
    // ability that is no effect, or has none left for it, gets an ordinary line.
    if (ability.type != KeyValueData::SET_EFFECT || next == now.size()) {
      AbilityText::AddAbilityUI(ability, abilities);
    } else if (auto line = MUIManager::Spawn<ItemAbilityLargeCell>(abilities)) {
      line->SetData(now[next], first[next].value, now[next].value, next == 0);
      ++next;
    }
  }
  const auto& levels = item->reinforceAbilityLevel;
  // Abilities and levels are paired by position, and the shorter list ends the loop. At level 5 a
  // line for +5 is open and one for +7 is still locked.
  for (size_t i = 0; i < item->reinforceAbility.size() && i < levels.size(); ++i)
    if (auto line = MUIManager::Spawn<ItemAbilityLockCell>(locked))
      line->SetData("+" + std::to_string(levels[i]), EffectValueControl::Parse(item->reinforceAbility[i], {}),
                    level < levels[i]);
}

void ItemAbilityLockCell::SetData(const std::string& lockLevel, const EffectValueData& effect, bool isLock) {
  const AbilityLine line = AbilityText::GetAbility(effect);
  tf_lock->text = lockLevel;
  tf_value->text = line.description + " +" + line.value;
  tf_lock->color = tf_value->color = isLock ? lockColor : unlockColor;
}

// A plus is added above zero only: 3 reads +3, 0 reads 0, and -3 brings its own sign.
void ItemAbilityAdditionUI::SetData(const std::string& titleKey, int value) {
  tf_title->text = MLocaleManager::Get(titleKey);
  tf_value->text = (value > 0 ? "+" : "") + std::to_string(value);
}

// An empty next value means there is no further step, and the arrow is hidden. The effect is
// switched off here, so ShowEffect has to come afterwards.
void AbillityCompareItemUI::SetData(const std::string& ability, const std::string& current, const std::string& next) {
  tf_ability->text = ability;
  tf_current->text = current;
  tf_next->text = next;
  tf_next->color = current == next ? sameColor : differentColor;
  arrow->SetActive(!next.empty());
  Flash(effect, false);
}
void AbillityCompareItemUI::ShowEffect() { Flash(effect, true); }
