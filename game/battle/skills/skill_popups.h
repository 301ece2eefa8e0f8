// What a skill does, level by level; and my own skills to use on the spot that I stand before.
#pragma once
#include "game/battle/skills/skill_control.h"
#include "lib/ui/widgets/cells.h"

struct ChangeableItemData;
struct SkillData;

struct SkillInfoPageItemUI : MUIItem {  // one level
  Ref<M::Text> tf_level;
  Ref<Object> activeGO, selectGO;  // reached; shown now
  int level = 0;                   // from 1
  void SetData(int level, bool isActive, Callback<Lease<SkillInfoPageItemUI>> clickHandler);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  // Hands itself to the handler from SetData, so the popup learns which page was meant.
  void OnClickPage() { onClick(Lease<SkillInfoPageItemUI>(this)); }
  FIELDS(SkillInfoPageItemUI, MUIItem, tf_level, activeGO, selectGO)
  METHODS(SkillInfoPageItemUI, OnClickPage)

 private:
  Callback<Lease<SkillInfoPageItemUI>> onClick;
};

// Open is the way in. The level it is given counts from 1; 0 means that none is reached, and then
// the first page is shown with no level marked.
struct SkillInfoPopup : MUIItem {
  Ref<Image> icon;
  Ref<M::Text> tf_level, tf_name, tf_description;
  Ref<Object> abilityContainer, levelContainer;
  static void Open(const SkillData&);
  void SetData(const SkillData&), Refresh();
  void OnSelectPageItem(Lease<SkillInfoPageItemUI>);
  FIELDS(SkillInfoPopup, MUIItem, icon, tf_level, tf_name, tf_description, abilityContainer, levelContainer)

 private:
  // A copy whose level stays the one reached; the page chosen in pages decides which level is
  // described.
  SkillData skillData;
  Cells<SkillInfoPageItemUI> pages;
};

struct CharacterSkillInfoUI : MUIItem {  // a character's skill, and how often it is drawn
  Ref<Image> icon;
  Ref<M::Text> tf_title, tf_level, tf_description, tf_percent;
  Ref<Object> abilityContainer;
  // Refresh and OnClickItem read through it, so SetData must come first and must not be given
  // null.
  Ptr<SkillInfoData> skillInfoData;
  void SetData(const Ptr<SkillInfoData>&), Refresh();
  void OnClickItem();
  static void List(const SkillControl::Rates&, const Ref<Object>& parent);  // all of them, in place of what lies there
  FIELDS(CharacterSkillInfoUI, MUIItem, icon, tf_title, tf_level, tf_description, tf_percent, abilityContainer)
  METHODS(CharacterSkillInfoUI, OnClickItem)
};

struct SkillLevelItemUI : MUIItem {  // a skill that a thing grants
  // MAX once the granted level has reached the number of levels in the sheet; a skill missing
  // there has 0 levels and is MAX at once.
  enum STATE { MERGEABLE, MAX } state = MERGEABLE;
  Ref<Image> icon;
  Ref<M::Text> tf_level;
  Ref<Object> maxGO;
  void SetData(const ChangeableItemData&, const std::string& skillKey), OnCLickItem();
  FIELDS(SkillLevelItemUI, MUIItem, icon, tf_level, maxGO)
  METHODS(SkillLevelItemUI, OnCLickItem)

 private:
  // Kept for the click, with a level from 1, or 0 if the thing doesn't grant the skill.
  SkillData skill;
};

struct UserSkillItemUI : MUIItem {
  Ref<Image> skillIcon;
  Ref<M::Text> tf_level, tf_title, tf_description;
  Ref<Object> abilityContainer;
  void SetData(const SkillData&), OnClick();
  FIELDS(UserSkillItemUI, MUIItem, skillIcon, tf_level, tf_title, tf_description, abilityContainer)
  METHODS(UserSkillItemUI, OnClick)

 private:
  // A copy with its level from 0, shown with 1 added. OnClick copies it once more, since closing
  // the popup takes this item along.
  SkillData skill;
};
struct UserSkillPopupUI : MUIItem {
  Ref<M::Text> tf_title;
  Ref<Object> skillItemContainer, emptyGO;
  // Picks the list in skillRateMap that Refresh shows. SetData works it out once from the selected
  // spot, so a Refresh alone doesn't follow a new selection.
  ACTIVE_TYPE activeType = ACTIVE_TYPE::EXPLORATION;
  void SetData(), Refresh();
  FIELDS(UserSkillPopupUI, MUIItem, tf_title, skillItemContainer, emptyGO)
};
