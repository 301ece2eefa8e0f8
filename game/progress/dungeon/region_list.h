// My island and the public regions, those that are hardest to reach first, with the ways that start from here.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ExplorationAssetData;

class MapItemUI : public MUIItem {  // one region
 public:
  static constexpr const char* BUTTON = "BUTTON_";
  Ref<Text> tf_title;
  Ref<Image> BG;
  Ref<Object> lockGO;
  void SetData(const Ptr<ExplorationAssetData>&), OnClick();
  FIELDS(MapItemUI, MUIItem, tf_title, BG, lockGO)
  METHODS(MapItemUI, OnClick)

 private:
  int OpensAt() const;  // my level
  Ptr<ExplorationAssetData> data;
  bool _isDiscovered = false;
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
