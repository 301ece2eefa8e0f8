/*
 * Draws the screen where a skill is picked, learned, raised, evolved and put on a button. Refresh
 * first derives level, isMaxLevel and canEvolve from selected; the Show methods and OnClickLearn
 * read these fields, so they hold good only after it has run. A click on a cell changes selected
 * and runs Refresh again, while changes of the preset arrive through PresetControl's events and
 * the answer to a learn request through OnLearned. The cells kept in materials decide how the
 * learn button looks and which choices are sent.
 */
#include "game/battle/skills/skill_equip_ui.h"

#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/colors.h"
#include "game/data/config/hero.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/preset_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/net/event_bus.h"
#include "lib/ui/popups.h"

namespace {

using Row = Ptr<MinoSkillAssetData>;

// Counts from 0; a negative value stands for a skill that is not learned, so texts add 1.
int LevelOf(const Row& row) { return SkillControl::GetMinoSkillLevelIndex(row->key); }
// The sheet has one list of materials for each level, so their number is the number of levels:
// with 5 lists the last index is 4.
int Levels(const Row& row) { return static_cast<int>(row->goods.size()); }
Row After(const Row& row) { return row->after.empty() ? nullptr : MinoSkillAssetData::GetData(row->after); }

// The last one of a chain that was learned; the sheet may lead in a circle.
Row Newest(Row row) {
  // A chain without a circle has fewer steps than the sheet has rows, so this bound cuts no real
  // chain short. With A and B learned and C not, a start at A ends at B.
  for (size_t steps = MinoSkillAssetData::dataDic.size(); steps > 0; --steps) {
    const Row after = After(row);
    if (!after || LevelOf(after) < 0) break;
    row = after;
  }
  return row;
}

}

// The array is static, so the span still points to something after the return.
std::span<const SkillUI::Page> SkillUI::Pages() {
  static constexpr Page all[] = {{"SKILL_EQUIP", &Open<SkillEquipUI>}};
  return all;
}

// ---------------------------------------------------------------- one skill

void SkillCell::SetData(const Row& skill, int learned, MODE shownAs) {
  row = skill;
  level = learned;
  mode = shownAs;
  // The handlers of an earlier skill go away here, so SetClickEvent has to come after SetData.
  onClick = onEquip = {};
  equipGO->SetActive(false);
  equipedGO->SetActive(false);
  selectGO->SetActive(false);
  tf_name->object->SetActive(true);
  icon->object->SetActive(bool(row));
  lockGO->SetActive(row && level < 0);
  alarmUI->object->SetActive(false);
  tf_name->text = "";
  icon->sprite = "";
  if (tf_title) tf_title->text = row ? MLocaleManager::Get(row->key) : "";
  rim->color = ColorNamed(row && mode != EQUIP ? row->grade : "", Color::Named("cream"));
  if (!row) return;
  icon->sprite = ConfigManager::ICON_SKILL + row->key;
  // Index 0 reads Lv.1; a skill that is not learned reads Lv.- instead of Lv.0.
  if (mode == INFO) tf_name->text = "Lv." + (level < 0 ? "-" : std::to_string(level + 1));
  // Cells on buttons and INFO cells end here: the guide, the skill's name and the mark for
  // equipped belong to the list alone.
  if (mode != LIST) return;
  GuideControl::SetGuide(guidePrefix + row->key, this);
  equipGuid->SetGuide(row->key);
  tf_name->text = MLocaleManager::Get(row->key);
  equipedGO->SetActive(PresetControl::IsSkillSet(row->key));
}
// Reads row, so it may only follow a SetData that was given one. Each SetData hides the alarm
// again.
void SkillCell::ShowAlarm() {
  alarmUI->object->SetActive(true);
  alarmUI->SetData(row->category + AlarmControl::SEPERATOR + row->key);
}

void SkillCell::SetSelect(bool isSelect) {
  // An empty cell can't be chosen, whatever the caller asks for.
  const bool isChosen = row && isSelect;
  selectGO->SetActive(isChosen);
  // The button needs a learned skill, so this must run after SetData has stored level and mode.
  equipGO->SetActive(isChosen && mode != INFO && level >= 0);
  tf_name->object->SetActive(!equipGO->Active());  // it would look out below the button
  // Passive skills are listed as INFO cells and never get the button, so only active ones need its
  // text.
  if (isChosen && row->category == "ACTIVE")
    tf_equip->text = MLocaleManager::Get(PresetControl::IsSkillSet(row->key) ? "UNEQUIP" : "EQUIP");
}
void SkillCell::SetClickEvent(Handler click, Handler equip) {
  onClick = std::move(click);
  onEquip = std::move(equip);
}
void SkillCell::OnClickCell() { onClick(this); }
void SkillCell::OnClickEquip() { onEquip(this); }

void SkillPointUI::SetData(const std::string& effectType, int currentValue) {
  icon->sprite = ConfigManager::ICON + effectType;
  tf_title->text = MLocaleManager::Get(effectType);
  // The cast drops a fraction, so a limit of 5.9 would read as 5.
  const auto most = static_cast<int64_t>(EffectValueControl::GetAppliedValue(effectType));
  tf_value->text = std::to_string(currentValue) + "/" + std::to_string(most);
}

void SkillMaterialCell::SetData(const MinoSkillAssetData& row, int level, int materialIndex) {
  // One material can be a choice between several goods, each with its own count, so goods and
  // count are read at the same two indexes. Both must lie within the sheet's lists, which
  // ShowMaterials sees to.
  goods = GoodsChoice(row.goods[level][materialIndex], row.count[level][materialIndex]);
  bt_swap->SetActive(goods.Count() > 1);
  Refresh();
}
void SkillMaterialCell::Refresh() { itemCell->SetData(goods.Item(), goods.Need()); }
void SkillMaterialCell::OnClickSwap() {
  goods.Next();
  Refresh();
  // The other choice may be in stock where the first was not, or the reverse, so the page has to
  // judge its learn button again.
  if (auto page = object->Above<SkillEquipUI>()) page->ShowWhetherItGrows();
}

// ---------------------------------------------------------------- what is shown

void SkillEquipUI::Activated() {
  MUIItem::Activated();
  // Both events are let go in Deactivated, so the page redraws itself for them only while it is
  // active.
  MUtils::AddOnlyOne(PresetControl::OnSkillChange, {this, &SkillEquipUI::Refresh});
  MUtils::AddOnlyOne(PresetControl::OnSkillIndexChange, {this, &SkillEquipUI::Refresh});
  // Catches up with what changed while the page was not listening.
  Refresh();
}
void SkillEquipUI::Deactivated() {
  MUIItem::Deactivated();
  PresetControl::OnSkillChange.Remove({this, &SkillEquipUI::Refresh});
  PresetControl::OnSkillIndexChange.Remove({this, &SkillEquipUI::Refresh});
}

void SkillEquipUI::SetMode(const std::string& name) {
  const auto wanted = ValueNamed<MODE>(name);
  // An unknown name leaves the page as it was.
  if (!wanted) return;
  mode = *wanted;
  // A change in either of these ends in RefreshableDataHandler, which only judges the learn button
  // again and doesn't rebuild the lists.
  RegistRefreshableData(DataControl::MyLoadData->inventoryData);
  RegistRefreshableData(DataControl::MyLoadData->propertyData, true);
  bt_active->SetSelect(mode == ACTIVE);
  bt_passive->SetSelect(mode == PASSIVE);
  // First filters by mode, so mode must be set before. The earlier selection is dropped, as it may
  // belong to the other category.
  selected = First();
  contentsTrans->SetShare({0, 1});
  Refresh();
}

// The test for a container is also what lets ShowList look up the row's grade without asking
// again.
bool SkillEquipUI::IsListed(const MinoSkillAssetData& row) const {
  return row.category == NameOf(mode) && row.type == "USER" && gradeContainers.Find(row.grade);
}
SkillEquipUI::Row SkillEquipUI::First() const {
  // A wished skill is taken as it is, without IsListed.
  const Row wished = MinoSkillAssetData::GetDataWithoutError(mode == ACTIVE ? selectActiveSkill : selectPassiveSkill);
  if (wished) return wished;
  // Grades come first: the pick is the first listed skill of the first grade that has one. If
  // there is none the result is null, and Refresh then draws nothing.
  for (auto& [grade, container] : gradeContainers)
    for (auto [key, row] : MinoSkillAssetData::dataDic)
      if (row->grade == grade && IsListed(*row)) return row;
  return nullptr;
}

void SkillEquipUI::Refresh() {
  if (!selected) return;
  // Once a successor is learned the selection moves on to it, so after an evolution the page shows
  // the new skill by itself.
  selected = Newest(selected);
  level = LevelOf(selected);
  // With 5 levels, index 3 gives 4 >= 5, not yet the last; index 4 gives 5 >= 5, the last. Not
  // learned is −1 and gives 0 >= 5.
  isMaxLevel = level + 1 >= Levels(selected);
  canEvolve = isMaxLevel && After(selected);
  ShowSelected();
  ShowMaterials();
  ShowList();
  ShowSets();
  // canEvolve implies isMaxLevel, so it has to be asked first, or an evolution would read
  // SKILL_MAX.
  tf_learn->text = MLocaleManager::Get(level < 0    ? "SKILL_OPEN"
                                       : canEvolve  ? "SKILL_EVOLVE"
                                       : isMaxLevel ? "SKILL_MAX"
                                                    : "SKILL_UP");
  // Must follow ShowMaterials, since it looks at the cells made there.
  ShowWhetherItGrows();
  SkillControl::CheckAlarm();
}

void SkillEquipUI::ShowSelected() {
  const Row shown = canEvolve ? After(selected) : selected;
  currentSkillCell->SetData(selected, level, SkillCell::INFO);
  // Of 5 levels, index 2 shows Lv.3 beside Lv.4. Index 4 shows Lv.5 beside the successor's Lv.1,
  // or beside Lv.5 again where there is no successor.
  nextSkillCell->SetData(shown, canEvolve ? 0 : isMaxLevel ? level : level + 1, SkillCell::INFO);
  tf_name->text = MLocaleManager::Get(shown->key);
  tf_description->text = MLocaleManager::Get(shown->key + ConfigManager::DESCRIPTION);
  // ShowPassiveRows only adds rows, so the old ones have to go first.
  MUtilTransform::RecycleAllChildTransform(abilityContainer);
  if (selected->category == "ACTIVE")
    return SkillControl::SetActiveSkillUI(canEvolve ? SkillAbilityCell::EVOLVE : SkillAbilityCell::NORMAL, *selected,
                                          abilityContainer);
  ShowPassiveRows();
}

void SkillEquipUI::ShowPassiveRows() {
  const auto now = AtLevel(selected->ability, level), next = AtLevel(selected->ability, level + 1);
  for (size_t i = 0; i < std::max(now.size(), next.size()); ++i) {  // a level may bring or lose a line
    const auto line = [i](const List<KeyValueData>& lines) {
      return i < lines.size() ? ItemInfoControl::GetAbility(lines[i]) : AbilityLine{};
    };
    const AbilityLine before = line(now), after = line(next);
    // A line that is new at the next level has no text in before, and one that ends has none in
    // after, so the label comes from whichever side has it. At the last level only the present
    // side counts.
    const std::string& label = isMaxLevel || after.description.empty() ? before.description : after.description;
    if (auto cell = MUIManager::Spawn<SkillAbilityCell>(abilityContainer))
      cell->SetData(SkillAbilityCell::NORMAL, label, level < 0 ? "-" : before.value, isMaxLevel ? "MAX" : after.value);
  }
}

void SkillEquipUI::ShowMaterials() {
  // Cells of the skill shown before must not count in HasMaterial or in the choices that Learn
  // sends.
  materials.clear();
  MUtilTransform::RecycleAllChildTransform(materialContainer);
  const Row row = canEvolve ? After(selected) : selected;
  // An evolution costs what the successor's first level costs. Learning is the same sum: −1 + 1
  // asks for list 0.
  const int wanted = canEvolve ? 0 : level + 1;
  if (wanted >= Levels(row)) return;
  for (size_t i = 0; i < row->goods[wanted].size(); ++i)
    if (auto cell = MUIManager::Spawn<SkillMaterialCell>(materialContainer)) {
      cell->SetData(*row, wanted, static_cast<int>(i));
      materials.push_back(cell);
    }
}

void SkillEquipUI::ShowWhetherItGrows() {
  // all_of is true for an empty list, so a level without materials can be learned. The list is
  // also empty at the very end of a chain, which is why isMaxLevel is asked as well.
  const bool hasAll = std::ranges::all_of(materials, [](auto& cell) { return cell->HasMaterial(); });
  bt_learn->sprite = hasAll && (canEvolve || !isMaxLevel) ? "key" : "soft";
}

// The order inside matters: SetData clears the handlers and stores the level and mode that
// SetSelect reads. selected must not be null here, which Refresh ensures. If nothing could be
// spawned, the result is empty and callers have to check it.
Lease<SkillCell> SkillEquipUI::AddCell(const Ref<Object>& parent, const Row& row, int learned, SkillCell::MODE as,
                                       const char* templateName) {
  auto cell = MUIManager::Spawn<SkillCell>(templateName, parent);
  if (!cell) return cell;
  cell->SetData(row, learned, as);
  const Lease<SkillEquipUI> use(this);
  if (row) cell->SetClickEvent({use, &SkillEquipUI::OnSelectSkill}, {use, &SkillEquipUI::OnEquipToggle});
  cell->SetSelect(row && row->key == selected->key);
  return cell;
}

void SkillEquipUI::ShowList() {
  for (auto& [grade, container] : gradeContainers) MUtilTransform::RecycleAllChildTransform(container);
  for (auto [key, row] : MinoSkillAssetData::dataDic) {
    if (!IsListed(*row)) continue;
    const Row shown = Newest(row);
    // The cell may show a later skill of the chain, but it lies under the grade of the listed row,
    // the only one that IsListed has checked.
    const auto& container = gradeContainers.At(row->grade);
    const auto cell = mode == ACTIVE ? AddCell(container, shown, LevelOf(shown), SkillCell::LIST)
                                     : AddCell(container, shown, LevelOf(shown), SkillCell::INFO, "PassiveSkillCell");
    if (cell) cell->ShowAlarm();
  }
  // Runs after the cells are in place, so a grade without any loses its heading. Each heading
  // needs a container of the same grade.
  for (auto& [grade, heading] : gradeGOs) heading->SetActive(!gradeContainers.At(grade)->Children().empty());
  setGO->SetActive(mode == ACTIVE);
  if (mode == ACTIVE) ShowSlots();
}

void SkillEquipUI::ShowSlots() {
  selectSkillContainer->SetScale(SkillControl::ButtonScale());
  MUtilTransform::RecycleAllChildTransform(selectSkillContainer);
  for (int i = 0; i < ConfigManager::SKILL_BUTTON; ++i) {
    // A negative level means that nothing lies on this button, and then no key is looked up.
    const int learned = PresetControl::GetSkillLevel(i);
    const Row row = learned < 0 ? nullptr : MinoSkillAssetData::GetData(PresetControl::GetSkillKey(i));
    // Empty buttons get a cell too: OnClickEmpty takes a cell's position among the children for
    // the number of its button.
    const auto cell = AddCell(selectSkillContainer, row, learned, SkillCell::EQUIP);
    if (cell && !row) cell->SetClickEvent({Lease<SkillEquipUI>(this), &SkillEquipUI::OnClickEmpty}, {});
  }
}

void SkillEquipUI::ShowSets() {
  // The set counts from 0 and is shown from 1, so set 0 reads as 1.
  const int set = MinoControl::MyMinoData()->preset->si;
  tf_set->text = MLocaleManager::Get("SKILL_SET") + " " + std::to_string(set + 1);
  for (size_t i = 0; i < presetIcons.size(); ++i)
    presetIcons[i]->color = static_cast<int>(i) == set ? presetEnableColor : presetDisableColor;
}

// ---------------------------------------------------------------- what can be done

void SkillEquipUI::OnSelectSkill(Lease<SkillCell> cell) {
  // Refresh rebuilds the list that this cell lies in, so the row is taken out first.
  selected = cell->row;
  Refresh();
}
void SkillEquipUI::OnEquipToggle(Lease<SkillCell> cell) {
  if (PresetControl::HasJustChanged()) return;
  // An empty slot means that the skill lies on no button, so the click puts it on one; otherwise
  // it is taken off.
  const std::string key = cell->row->key, slot = PresetControl::GetSlotID(key);
  if (slot.empty())
    MinoControl::RegistSkill(key);
  else
    MinoControl::UnregistSkill(slot);
}
void SkillEquipUI::OnClickEmpty(Lease<SkillCell> cell) {  // what is chosen goes there
  if (PresetControl::HasJustChanged()) return;
  if (LevelOf(selected) < 0) return Toast("LEARN_SKILL_FIRST");
  const auto& buttons = selectSkillContainer->Children();
  // The third child gives 2, the number of its button, as ShowSlots adds the cells in that order.
  const auto index = std::ranges::find(buttons, cell->object) - buttons.begin();
  MinoControl::RegistSkill(selected->key, PresetControl::Slot(static_cast<int>(index)));
}
void SkillEquipUI::OnClickPrevPreset() { PresetControl::ChangePrevSkillIndex(); }
void SkillEquipUI::OnClickNextPreset() { PresetControl::ChangeNextSkillIndex(); }

void SkillEquipUI::OnClickLearn() {
  if (!selected) return Toast("SELECT_SKILL_FIRST");
  // Asked before isMaxLevel, which is true here as well and would turn the evolution away. Level 0
  // of the successor is also what ShowMaterials listed.
  if (canEvolve) return Learn(After(selected), 0, "SKILL_EVOLVE_DONE");
  if (isMaxLevel) return Toast("ALREADY_MAX_LEVEL");
  Learn(selected, level + 1, "SKILL_UP_DONE");
}
void SkillEquipUI::Learn(const Row& row, int wanted, const char* doneKey) {
  List<int> choices;
  for (auto& material : materials) {
    // The first material that falls short ends it before anything is sent.
    if (!material->HasMaterial()) return Toast("NOT_ENOUGH_MATERIAL");
    choices.push_back(material->UserIndex());
  }
  // Kept until the answer comes, when canEvolve may no longer tell which of the two was asked for.
  done = doneKey;
  MinoControl::LearnSkill(row->category, row->key, wanted, choices,
                          {Lease<SkillEquipUI>(this), &SkillEquipUI::OnLearned});
}
// Draws again after a failure too, without a message of its own.
void SkillEquipUI::OnLearned(JSONResponse& answer) {
  if (answer.IsSuccess()) Toast(done);
  Refresh();
}
