// The maps of a region's story, side by side: cleared, next, and still to come.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct MapAssetData;

class MainStoryItemUI : public MUIItem {
 public:
  enum STATE : int { COMPLETE, CURRENT, NEXT };
  Ref<Object> rewardContainer, currentGO, completeGO, isle;
  Ref<Text> tf_storyNum, tf_name;
  void SetData(const MapAssetData&, int storyNum, STATE);
  FIELDS(MainStoryItemUI, MUIItem, rewardContainer, currentGO, completeGO, isle, tf_storyNum, tf_name)
};

class MainStoryPopup : public MUIItem {
 public:
  static constexpr const char *ISLAND = "ISLAND", *FOREST = "FOREST", *STORY_READY = "STORY_READY";
  Ref<Pager> pager;
  Ref<Object> mapItemContainer, bt_enter;
  Ref<Text> tf_description;
  static void Create();
  void SetData(), OnMapItemSelect(int), OnClickEnter();
  FIELDS(MainStoryPopup, MUIItem, pager, mapItemContainer, bt_enter, tf_description)
  METHODS(MainStoryPopup, OnMapItemSelect, OnClickEnter)

 private:
  std::string region;
  int nextMapIndex = 1;  // behind the last one: all are cleared
};
