// All that a character can do, by what sets it off. The heading of what is read stays at the top.
#pragma once
#include "game/battle/skills/skill_popups.h"
#include "lib/ui/widgets/tree_view.h"

struct CharacterSkillHeaderUI : Component {
  Ref<Text> tf_title;
  int treeItemIndex = -1;  // of its group
  void SetData(int itemIndex, const std::string& title);
  FIELDS(CharacterSkillHeaderUI, Component, tf_title)
};

struct CharacterSkillPopupUI : MUIItem {
  Ref<Rows> list;
  Ref<CharacterSkillHeaderUI> mStickeyHeadItem;
  Ref<Object> emptyGO;
  void SetData(const Ptr<CharacterData>&), OnClickClose();
  void OnBack() override { OnClickClose(); }
  void Created() override;
  FIELDS(CharacterSkillPopupUI, MUIItem, list, mStickeyHeadItem, emptyGO)
  METHODS(CharacterSkillPopupUI, OnClickClose)

 private:
  struct Line {
    int group, child;  // −1: the group's heading
  };
  Lease<Object> OnGetItemByIndex(int index);
  void OnScrollContentPosChanged(Vec2) { UpdateStickeyHeadPos(); }
  void UpdateStickeyHeadPos();
  MTreeViewDataContainer tree;
  List<Line> lines;
};
