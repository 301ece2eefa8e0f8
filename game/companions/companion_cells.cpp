/*
 * Turns companion records and their sheet rows into cells, ability lines, grade words and soul
 * buttons for the pages and popups. A companion's level picks a number from the sheet's value
 * list, EffectAt joins that number to the ability, and AbilityText makes the readable line.
 * CompanionCell is filled through SetData or SetPercent, both of which pass through Look; Look
 * wipes the selection and the click handler, so callers set those afterwards. The list builders
 * first recycle what lies in the container and then spawn anew, so they can be called again at
 * each refresh.
 */
#include "game/companions/companion_cells.h"

#include "game/companions/avatar_control.h"
#include "game/companions/companion_popups.h"
#include "game/companions/thumbnails.h"
#include "game/data/config/colors.h"
#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_value.h"
#include "game/data/info_data_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/ability_cells.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

// Level 2 lights the stars at index 0 and 1. A level beyond the list lights them all. The index is
// cast so that the comparison is signed and a negative level lights none.
void MergeStars::Show(int level) {
  for (size_t i = 0; i < star.size(); ++i) star[i]->color = static_cast<int>(i) < level ? starOn : starOff;
}

void AvatarAbilityCell::SetData(TYPE type, const KeyValueData& effect, bool isOn) {
  icon->sprite = type == KEEP ? "star" : type == LINK ? "heart" : "tick";
  icon->color = type == EQUIP ? equipColor : Color(1);
  const AbilityLine line = AbilityText::GetAbility(effect);
  tf_name->text = line.description;
  tf_value->text = "+" + line.value;
  SetEnable(isOn);
}
// Touches just the text colours and the icon's alpha, so a line can be switched later without
// calling SetData again.
void AvatarAbilityCell::SetEnable(bool isOn) {
  tf_name->color = tf_value->color = isOn ? enableColor : disableColor;
  icon->tint.a = isOn ? 1 : 0.4f;
}

void ShowGrade(const std::string& grade, const Ref<Text>& text, bool isOnPlate) {
  text->text = MLocaleManager::Get(grade);
  // The colour name is built from the surface and the grade: "LEGEND" is looked up as "T_LEGEND"
  // on a plate and as "L_LEGEND" elsewhere.
  text->color = ColorNamed((isOnPlate ? "T_" : "L_") + grade, text->color);
}

void ShowSouls(const Dict<std::string, std::string>& souls, const List<std::string>& opened, const SoulButtons& buttons,
               const SoulButtons& locks) {
  // Goes through the buttons and not the souls, so a soul without a button is passed over. Each
  // key in `buttons` needs a partner in `locks`.
  for (auto& [soul, button] : buttons) {
    button->SetActive(souls.Has(soul));
    locks.At(soul)->SetActive(std::find(opened.begin(), opened.end(), soul) == opened.end());
  }
}

void ShowSums(const List<std::string>& effects, const std::string& source, const Ref<Object>& container) {
  MUtilTransform::RecycleAllChildTransform(container);
  EffectRows rows(source);
  for (auto& effect : effects) rows.Add(effect);
  const auto set = Make<EffectValueSetData>();
  set->effectDataDic = rows.map;
  // The sums are read from appliedDic below, so this has to come after the rows are handed over
  // and before the loop.
  EffectValues::Refresh(*set);
  const auto add = [&](const std::string& stat, float value) {
    if (auto cell = MUIManager::Spawn<AbilityCell>(container)) cell->SetData(stat, value);
  };
  for (auto& [stat, sum] : set->appliedDic) {
    // Zero changes nothing in a sum and one changes nothing in a product, so those lines are
    // dropped. A stat with ori 5, add 3 and mul 1.2 gives two lines: 8, and 1.2 under the "_MUL"
    // name.
    if (sum.ori + sum.add != 0) add(stat, sum.ori + sum.add);
    if (sum.mul != 1) add(stat + "_MUL", sum.mul);
  }
}

// Works on a copy, so the sheet's row stays as it is. If the value is written as 7, a sub of "A"
// becomes "A:7"; without values the ability is returned as it came.
KeyValueData EffectAt(const KeyValueData& ability, const List<float>& values, int level) {
  if (values.empty()) return ability;
  KeyValueData effect = ability;
  effect.sub += ":" + NumberText(AtLevel(values, level));
  return effect;
}

AbilityLine LinkAbility(const AvatarAssetData& row, int level) {
  if (row.link.empty() || row.linkValue.empty()) return {};
  return AbilityText::GetAbility(EffectAt(row.link[0], row.linkValue[0], level));
}

template <class Kind>
void ShowAbilities(const typename Kind::Row& row, const typename Kind::Data& data, const Ref<Object>& container) {
  MUtilTransform::RecycleAllChildTransform(container);
  using Cell = AvatarAbilityCell;
  const auto add = [&](Cell::TYPE type, const KeyValueData& effect, bool isOn) {
    if (auto cell = MUIManager::Spawn<Cell>(container)) cell->SetData(type, effect, isOn);
  };
  // The shorter of the two lists sets the end, so an ability without its own value list gets no
  // line.
  for (size_t i = 0; i < row.ability.size() && i < row.abilityValue.size(); ++i)
    add(Cell::EQUIP, EffectAt(row.ability[i], row.abilityValue[i], data.lv), true);
  // Decided at compile time, so the link fields are not asked of a pet's row. These lines light up
  // by whether the avatar is linked, whatever its level.
  if constexpr (std::is_same_v<Kind, Avatars>)
    for (size_t i = 0; i < row.link.size() && i < row.linkValue.size(); ++i)
      add(Cell::LINK, EffectAt(row.link[i], row.linkValue[i], data.lv), AvatarControl::IsLinked(row.key));
  // Levels count from zero: lv 0 already lights the first line, and lv 2 lights three.
  for (size_t i = 0; i < row.keep.size(); ++i) add(Cell::KEEP, row.keep[i], data.lv >= static_cast<int>(i));
}
template void ShowAbilities<Avatars>(const AvatarAssetData&, const AvatarData&, const Ref<Object>&);
template void ShowAbilities<Pets>(const PetAssetData&, const PetData&, const Ref<Object>&);

template <class Kind> void CompanionCell<Kind>::Look(MODE mode, const std::string& key) {
  _mode = mode;
  const auto row = Kind::Row::GetData(key);
  // A key without a row still gets a cell, framed as COMMON.
  const std::string grade = row ? row->grade : "COMMON";
  boarder->sprite = FRAME + grade;
  ShowThumbnail(*image, CharacterUI::PathOf(figureOf<Kind>, key));
  legendGO->SetActive(grade == "LEGEND");
  mythicGO->SetActive(grade == "MYTHIC");
  starGO->SetActive(mode != PERCENT);
  countGO->SetActive(mode != LINK);
  abilityGO->SetActive(mode == LINK);
  SetSelect(false);
  _onClickEvent = {};
}
template <class Kind> void CompanionCell<Kind>::SetData(MODE mode, const Ptr<Data>& data) {
  _data = data;
  Look(mode, data->id);
  // The stored level starts at zero, so lv 0 reads as 1.
  tf_star->text = std::to_string(data->lv + 1);
  tf_count->text = std::to_string(data->count);
  if constexpr (std::is_same_v<Kind, Avatars>)
    if (const auto row = mode == LINK ? AvatarAssetData::GetData(data->id) : nullptr) {
      const AbilityLine line = LinkAbility(*row, data->lv);
      tf_ability->text = line.description + " " + line.value;
    }
  mergeGO->SetActive(mode == COUNT && CompanionControl<Kind>::IsMergeable(*data));
  wornGO->SetActive(mode == COUNT && Kind::Worn() == data->id);
}
template <class Kind> void CompanionCell<Kind>::SetPercent(const std::string& key, float percent) {
  // Odds come with no record, so one is made that holds just the key. A click then has something
  // to hand to the info popup.
  _data = Make<Data>();
  _data->id = key;
  Look(PERCENT, key);
  mergeGO->SetActive(false);
  wornGO->SetActive(false);
  tf_count->text = ChanceText(percent);
}
template <class Kind> void CompanionCell<Kind>::OnClick() {
  // The id is passed as a copy, since the handler takes a reference and a reference into _data
  // could die with the record while the handler still runs.
  if (_mode == COUNT || _mode == LINK) return _onClickEvent(std::string(_data->id));  // it may recycle this cell
  if (auto popup = MUIManager::ShowPopup<InfoPopupOf<Kind>>()) popup->SetData(_data);
}
template class CompanionCell<Avatars>;
template class CompanionCell<Pets>;
