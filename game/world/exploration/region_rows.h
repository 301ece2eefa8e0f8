// The goals of a region as rows of a screen, and the lines that join the nodes of a tree.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct RegionAssetData;
struct RegionData;
struct Stepper;

class RegionRow : public MUIItem {  // how far one goal is reached
 public:
  Ref<Stepper> stepper;
  int SetData(const Ptr<RegionAssetData>&, const RegionData&);  // its level
  FIELDS(RegionRow, MUIItem, stepper)

 protected:
  virtual void Fill(const RegionAssetData&, int /*step*/) {}
};

class RegionItemUI : public RegionRow {  // hand in items, a greater number each time
 public:
  Ref<Object> materialContainer, rewardContainer, registGO, doneGO;
  Ref<Text> tf_count;
  void OnClickRegist();
  FIELDS(RegionItemUI, RegionRow, materialContainer, rewardContainer, registGO, doneGO, tf_count)
  METHODS(RegionItemUI, OnClickRegist)

 private:
  void Fill(const RegionAssetData&, int step) override;
  std::string rewardKey;
};

struct RegionSpotUI : RegionRow {  // sights to be seen
  Ref<Image> image;
  FIELDS(RegionSpotUI, RegionRow, image)
};
struct RegionCaveUI : RegionRow {
  Ref<Image> image;
  FIELDS(RegionCaveUI, RegionRow, image)
};
class RegionQuestUI : public RegionRow {
 public:
  Ref<Text> tf_title;
  FIELDS(RegionQuestUI, RegionRow, tf_title)

 private:
  void Fill(const RegionAssetData&, int step) override;
};

class ModuleLineUI : public Component {  // from one node of a tree to the next
 public:
  enum MODULE_STATE {
    NONE,
    ENABLE,
    RESEARCH,
    ACTIVE,
    ACTIVE_MAX,
    NOT_ENOUGH_RESOURCE,
    NOT_ENOUGH_LEVEL,
    NOT_ENOUGH_PREV_MODULE,
    NOT_ENOUGH_RESEARCH_SLOT
  };
  Ref<Image> line;  // one unit wide
  Color activeColor, enableColor, disableColor;
  void SetData(MODULE_STATE, Vec2 start, Vec2 target), Refresh();
  FIELDS(ModuleLineUI, Component, line, activeColor, enableColor, disableColor)

 private:
  MODULE_STATE state = NONE;
  Vec2 startPosition{0}, targetPosition{0};
};
