/*
 * Puts a character's stats into words and fills the screens that list them. GetDisplayInfo makes
 * title and value for one stat, and each CharacterAbilityItemUI asks it with its own type and
 * mode. The container and the battle panel register with their set and redraw when it changes; the
 * popup redraws when it is given a set or activated. A missing set is allowed in the lookups made
 * here, which fall back to neutral values.
 */
#include "game/character/states/stat_lines.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "game/items/info/item_info_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

using Info = EffectValueInfoControl;

// Null both without a set and for a stat the set doesn't hold, so callers need one check for the
// two. The entry belongs to the set.
const Info::Stat* Info::GetAppliedEffectValueData(const Set& set, const std::string& type) {
  return set ? set->appliedDic.Find(type) : nullptr;
}
float Info::GetBaseValue(const Set& set, const std::string& type) {
  const Stat* stat = GetAppliedEffectValueData(set, type);
  // The sum before multiplying: ori 100 and add 20 give 120.
  return stat ? stat->ori + stat->add : 0;
}
float Info::GetMulValue(const Set& set, const std::string& type) {
  const Stat* stat = GetAppliedEffectValueData(set, type);
  // A factor of 1 changes nothing, so an unknown stat reads as 100% and as not amplified.
  return stat ? stat->mul : 1;
}
float Info::GetMulPercent(const Set& set, const std::string& type) { return GetMulValue(set, type) * 100; }
float Info::GetFinalValue(const Set& set, const std::string& type) {
  return EffectValueControl::GetAppliedValue(set, type);
}
bool Info::HasAmplification(const Set& set, const std::string& type) { return GetMulValue(set, type) > 1; }

float Info::GetValueByMode(const Set& set, const std::string& type, EFFECT_VALUE_DISPLAY_MODE mode) {
  switch (mode) {
    case EFFECT_VALUE_DISPLAY_MODE::AMP:
      return GetMulPercent(set, type);
    case EFFECT_VALUE_DISPLAY_MODE::BASE:
      return GetBaseValue(set, type);
    default:
      return GetFinalValue(set, type);
  }
}

// A factor of 1.25 and a value of 150.7 give 125%(150): the value is cut, not rounded.
std::string Info::GetMulDisplayString(const Set& set, const std::string& type) {
  const Stat* stat = GetAppliedEffectValueData(set, type);
  return Format("{0:0}%({1})", GetMulPercent(set, type), stat ? std::trunc(stat->value) : 0.f);
}

AbilityLine Info::GetDisplayInfo(const Set& set, const std::string& type, EFFECT_VALUE_DISPLAY_MODE mode) {
  const std::string title = ConfigManager::ABILITY + type;
  if (!set) return {std::string(Split(MLocaleManager::Get(title), '@')[0]), "???"};  // behind it stands a format
  // Returns before the limit is looked at, so an amplification is never shown as capped.
  if (mode == EFFECT_VALUE_DISPLAY_MODE::AMP)
    return {MLocaleManager::Get(title + "_AMP"), GetMulDisplayString(set, type)};

  const float value = GetValueByMode(set, type, mode);
  const float* most = ConfigManager::EFFECT_VALUE_MAX.Find(type);
  // A value equal to its limit isn't capped. With a limit of 50, 80 is shown as 50 inside the text
  // for a reached maximum, while 50 is shown plain.
  const bool isCapped = most && *most < value;
  AbilityLine line = ItemInfoControl::GetAbility(ITEM_INFO_TYPE::ABILITY_WITH_DATA, type, isCapped ? *most : value);
  if (mode == EFFECT_VALUE_DISPLAY_MODE::BASE) line.description = MLocaleManager::Get(title + "_BASE");
  // Wraps the finished text, so the stat keeps the format that GetAbility gave it.
  if (isCapped) line.value = Format(MLocaleManager::Get("EFFECT_VALUE_MAX_D"), line.value);
  return line;
}

// ---------------------------------------------------------------- lists of them

void CharacterAbilityItemUI::SetData(const Info::Set& set) {
  const AbilityLine line = Info::GetDisplayInfo(set, effectValueType, displayMode);
  tf_title->text = line.description;
  tf_value->text = line.value;
}

void CharacterAbilityContainerUI::SetData(const Ptr<EffectValueSetData>& set) {
  effectValueSetData = set;
  // From here on a change in the set comes back through RefreshableDataHandler; Refresh below
  // draws the present state.
  RegistRefreshableData(set);
  Refresh();
}
void CharacterAbilityContainerUI::Refresh() {
  // A missing set is passed on too, so the lines show question marks and not the numbers of an
  // earlier character.
  for (auto& line : characterAbilityItemList) line->SetData(effectValueSetData);
}

void CharacterAbillityUI::Open() {
  if (auto popup = MUIManager::ShowPopup<CharacterAbillityUI>())
    popup->SetData(EffectValueControl::MyEffectValueSetData());
}
void CharacterAbillityUI::SetData(const Ptr<EffectValueSetData>& set) {
  effectValueSetData = set;
  Refresh();
}
void CharacterAbillityUI::Activated() {
  MUIItem::Activated();
  Refresh();
}
void CharacterAbillityUI::Refresh() {
  // Activated calls this as well, and there may be no set yet at that time.
  if (!effectValueSetData) return;
  // The lines are looked up below the object at each refresh, so the template may hold any number
  // of them.
  for (auto& line : object->Below<CharacterAbilityItemUI>()) line->SetData(effectValueSetData);
}

void CharacterBattleAbilityUI::SetData(const Ptr<EffectValueSetData>& set) {
  effectValueSetData = set;
  RegistRefreshableData(set);
  Refresh();
}
void CharacterBattleAbilityUI::Refresh() {
  // Writes bare whole numbers: neither the limits nor the localized formats of GetDisplayInfo
  // apply here.
  const auto show = [this](const Ref<Text>& text, const char* stat) {
    text->text = std::to_string(EffectValueControl::GetAppliedValueToInt(effectValueSetData, stat));
  };
  show(tf_attack, ATTACK);
  show(tf_armorP, ARMOR_P);
  show(tf_armorM, ARMOR_M);
  show(tf_agility, AGILITY);
}
