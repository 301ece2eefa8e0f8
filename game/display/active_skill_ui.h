// The skills in use, one round button for each. A held button is used by itself in an automatic fight.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/buttons.h"

struct SkillData;

struct SkillButtonUI : MUIItem {
  static constexpr const char* ICON_SKILL = "ICON_SKILL_";
  Ref<Image> icon, iconCover;
  Ref<Rect> iconContainer;
  Ref<Object> iconGO, infoGO, onEffect;
  Ref<M::Text> tf_time;
  Ref<MButton> button;
  Vec2 onPos{0}, offPos{0};

  void SetData(const std::string& skillKey, int index, bool withGuide);  // without a key: an empty slot
  const std::string& Skill() const { return skillKey; }
  void Refresh(), UpdateCooltime(), RefreshSetOn();
  void OnClickButton(), OnHold(), SetOn(bool);
  void OnRecycle() override;
  FIELDS(SkillButtonUI, MUIItem, icon, iconCover, iconContainer, iconGO, infoGO, onEffect, tf_time, button, onPos,
         offPos)
  METHODS(SkillButtonUI, OnClickButton, OnHold, SetOn)

 private:
  const SkillData* Data() const;  // each change of the set makes another one
  std::string skillKey;
  bool isOn = false;
};

struct SkillApplyButtonUI : Component {  // marks a button that applies a skill
  FIELDS(SkillApplyButtonUI, Component)
};

struct ActiveSkillUI : MUIItem {
  Ref<Object> skillButtonContainer;
  List<Lease<SkillButtonUI>> skillButtonUIList;
  bool withGuide = false;
  static Lease<ActiveSkillUI> Create(bool withGuide);
  void SetData(bool withGuide), Refresh(), Clear();
  void FixedStep() override, Dispose() override;
  FIELDS(ActiveSkillUI, MUIItem, skillButtonContainer)
};
