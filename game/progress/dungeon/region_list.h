// My island and the public regions, those that are hardest to reach first, with the ways that start from here.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/world/exploration/region_rows.h"
#include "lib/ui/widgets/cells.h"

struct ExplorationAssetData;

class MapItemUI : public MUIItem {  // one region
 public:
  static constexpr const char* BUTTON = "BUTTON_";
  Ref<Text> tf_title;
  Ref<Image> BG;
  Ref<Object> lockGO, goalsGO;
  void SetData(const Ptr<ExplorationAssetData>&), OnClick(), OnClickGoals();
  FIELDS(MapItemUI, MUIItem, tf_title, BG, lockGO, goalsGO)
  METHODS(MapItemUI, OnClick, OnClickGoals)

 private:
  int OpensAt() const;  // my level
  Ptr<ExplorationAssetData> data;
  bool _isDiscovered = false;
};

class RegionGoalsPopup : public MUIItem {  // goods that a region asks for, and what it pays
 public:
  Ref<Text> tf_title;
  Ref<Object> goalContainer;
  static List<Ptr<RegionAssetData>> GoalsOf(const std::string& region);
  void SetData(const std::string& region);
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(RegionGoalsPopup, MUIItem, tf_title, goalContainer)

 private:
  void Refresh();
  std::string region;
  Cells<RegionItemUI> goals;
};

class MapUI : public MUIItem {
 public:
  Ref<Object> regionContainer, frontierLockGO, randomVisitLockGO, stampAlarmGO;
  static void Create();  // over the world map; its dim leads back to the world
  void SetData(), OnClickStory(), OnClickFrontier(), OnClickRandomVisit();
  void OnDimClick() override;
  FIELDS(MapUI, MUIItem, regionContainer, frontierLockGO, randomVisitLockGO, stampAlarmGO)
  METHODS(MapUI, Create, OnClickStory, OnClickFrontier, OnClickRandomVisit)
};
