/*
 * Fills the popups and rows that explain skills, and sends off the use of one's own.
 * SkillInfoPopup makes a page for each level and, when one is chosen, has SkillControl write that
 * level's effects. The rows for characters and for things open this popup on a click, and the
 * user's popup lists the skills that fit the selected spot. Levels count from 0 in a character's
 * skills but from 1 in the popup, so each way in has to hand over the right one.
 */
#include "game/battle/skills/skill_popups.h"

#include <cmath>

#include "game/character/control/target_control.h"
#include "game/data/config/names.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/widgets/tree_view.h"

namespace {

std::string Name(const std::string& key) { return MLocaleManager::Get(key); }
std::string Description(const std::string& key) { return MLocaleManager::Get(key + ConfigManager::DESCRIPTION); }
// Counts the entries of frequency, one for each level; an unknown skill has 0.
int Levels(const std::string& skill) {
  const auto row = SkillAssetData::GetData(skill);
  return row ? static_cast<int>(row->frequency.size()) : 0;
}

}

// ---------------------------------------------------------------- level by level

void SkillInfoPageItemUI::SetData(int shown, bool isActive, Callback<Lease<SkillInfoPageItemUI>> clickHandler) {
  level = shown;
  onClick = std::move(clickHandler);
  tf_level->text = std::to_string(level);
  activeGO->SetActive(isActive);
}

void SkillInfoPopup::Open(const SkillData& skill) {
  const SkillData held = skill;  // it may lie in what the popup closes
  if (auto popup = MUIManager::ShowPopup<SkillInfoPopup>()) popup->SetData(held);
}
void SkillInfoPopup::SetData(const SkillData& skill) {
  skillData = skill;
  icon->sprite = ConfigManager::ICON_SKILL + skill.key;
  tf_name->text = Name(skill.key);
  tf_description->text = Description(skill.key);
  List<int> levels;
  for (int level = 1; level <= Levels(skill.key); ++level) levels.push_back(level);
  // Level 0 opens page 1, and level 7 of 5 opens page 5. The inner max keeps the upper bound at 1
  // for a skill without levels, since clamp needs its bounds in order.
  const int nearest = std::clamp(skill.level, 1, std::max<int>(levels.size(), 1));
  pages.Fill(levelContainer, levels, [&](SkillInfoPageItemUI& page, int level) {
    // Marks every level up to the one reached: at level 3 of 5, pages 1 to 3 are active.
    page.SetData(level, skill.level >= level, {Lease<SkillInfoPopup>(this), &SkillInfoPopup::OnSelectPageItem});
    if (level == nearest) pages.Choose(&page);
  });
  Refresh();
}
void SkillInfoPopup::OnSelectPageItem(Lease<SkillInfoPageItemUI> page) {
  // A click on the page already shown would only build the same lines again.
  if (page == pages.Chosen()) return;
  pages.Choose(page);
  Refresh();
}
void SkillInfoPopup::Refresh() {
  // Without levels there is no page to choose, and the text falls back to level 1.
  const int level = pages.Chosen() ? pages.Chosen()->level : 1;
  tf_level->text = "Lv " + std::to_string(level);
  // Pages count from 1 and the sheet from 0. The result is never below 0, which SetAbilityUI would
  // take as a wish for the skill's own level.
  SkillControl::SetAbilityUI(skillData, abilityContainer, level - 1);
}

// ---------------------------------------------------------------- one of a character's

void CharacterSkillInfoUI::SetData(const Ptr<SkillInfoData>& info) {
  skillInfoData = info;
  Refresh();
}
void CharacterSkillInfoUI::Refresh() {
  const SkillData& skill = skillInfoData->skillData;
  icon->sprite = ConfigManager::ICON_SKILL + skill.key;
  tf_level->text = "Lv." + std::to_string(skill.level + 1) + "/" + std::to_string(Levels(skill.key));
  tf_title->text = Name(skill.key);
  tf_description->text = Description(skill.key);
  // 3 of 5 is a little more than 60 % in single precision.
  const int percent = static_cast<int>(std::ceil(skillInfoData->percent * 100 - 1e-3f));
  tf_percent->text = Format(MLocaleManager::Get("SYSTEM_SKILL_RATE"), percent);
  // −1 asks for the level that the skill itself holds.
  SkillControl::SetAbilityUI(skill, abilityContainer, -1);
}

void CharacterSkillInfoUI::OnClickItem() {
  // A copy, so that raising the level for the popup leaves the character's data alone.
  SkillData skill = skillInfoData->skillData;
  ++skill.level;  // these count from 0, pages from 1
  SkillInfoPopup::Open(skill);
}

void CharacterSkillInfoUI::List(const SkillControl::Rates& rates, const Ref<Object>& parent) {
  const auto tree = SkillControl::CreateSkillTreeViewDataContainer(rates);
  M::List<std::pair<std::string, Ptr<SkillInfoData>>> skills;  // by key: whatever changes, a skill keeps its row
  // The tree has kinds of skill on top and the skills below them; this flattens it to pairs of key
  // and skill, so FillList can match rows by key.
  for (int kind = 0; kind < tree.TreeViewItemCount(); ++kind)
    for (auto& skill : tree.GetItemDataByIndex(kind)->mChildItemDataList) {
      const auto info = skill.As<SkillInfoData>();
      skills.emplace_back(info->skillData.key, info);
    }
  FillList<CharacterSkillInfoUI>(parent, skills, [](auto& row, auto& skill) { row.SetData(skill.second); });
}

void SkillLevelItemUI::SetData(const ChangeableItemData& item, const std::string& skillKey) {
  const auto granted = item.GetSkillMap();
  // A skill that the thing doesn't grant counts as level 0. Levels are from 1 here, so level 5 of
  // 5 is MAX, and OnCLickItem can pass the skill on without adding 1.
  const int *level = granted.Find(skillKey), most = Levels(skillKey);
  skill = {.key = skillKey, .level = level ? *level : 0};
  state = skill.level >= most ? MAX : MERGEABLE;
  icon->sprite = ConfigManager::ICON_SKILL + skillKey;
  tf_level->text = "Lv." + std::to_string(skill.level) + "/" + std::to_string(most);
  maxGO->SetActive(state == MAX);
}
void SkillLevelItemUI::OnCLickItem() { SkillInfoPopup::Open(skill); }

// ---------------------------------------------------------------- mine, before a spot

void UserSkillPopupUI::SetData() {
  const auto spot = TargetControl::SelectedSpotObject();
  // No spot, or one without data, counts as NONE and so leads to the exploration skills.
  const SPOT_TYPE type = spot && spot->data ? spot->data->type : SPOT_TYPE::NONE;
  const bool isFight = type == SPOT_TYPE::BATTLE_READY || type == SPOT_TYPE::BATTLE;
  activeType = isFight ? ACTIVE_TYPE::BATTLE_READY : ACTIVE_TYPE::EXPLORATION;
  Refresh();
}
void UserSkillPopupUI::Refresh() {
  tf_title->text = MLocaleManager::Get("USE_SKILL");
  MUtilTransform::RecycleAllChildTransform(skillItemContainer);
  // A missing entry and an empty list both show emptyGO, but only the list can be walked.
  const auto* skills = DataControl::MyMinoData->characterData->skillRateMap.Find(activeType);
  emptyGO->SetActive(!skills || skills->empty());
  if (!skills) return;
  for (auto& [rate, skill] : *skills)
    if (auto item = MUIManager::Spawn<UserSkillItemUI>(skillItemContainer)) item->SetData(skill);
}

void UserSkillItemUI::SetData(const SkillData& data) {
  skill = data;
  skillIcon->sprite = ConfigManager::ICON_SKILL + skill.key;
  tf_level->text = "LV " + std::to_string(skill.level + 1);
  tf_title->text = Name(skill.key);
  tf_description->text = Description(skill.key);
  SkillControl::SetAbilityUI(skill, abilityContainer, -1);
}
void UserSkillItemUI::OnClick() {
  const SkillData used = skill;
  SkillControl::HideUserSkillPopup();  // this item goes with it
  // With a spot selected the skill is used there and only its key is needed; otherwise the whole
  // skill goes to UseUserSkill.
  if (TargetControl::SelectedSpotObject())
    ExplorationControl::UseSkill(used.key);
  else
    SkillControl::UseUserSkill(used);
}

void SkillControl::ShowUserSkillPopup() {
  // A popup that is already open stays as it is and isn't filled a second time.
  if (MUIManager::GetPopup<UserSkillPopupUI>()) return;
  if (auto popup = MUIManager::ShowPopup<UserSkillPopupUI>()) popup->SetData();
}
void SkillControl::HideUserSkillPopup() { MUIManager::CloseAllPopup<UserSkillPopupUI>(); }
