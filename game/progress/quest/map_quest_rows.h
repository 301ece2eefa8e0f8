// A place's own task in a line, and how long the place stays open.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct QuestAssetData;

class MapQuestItemUI : public MUIItem {
 public:
  static constexpr const char* MAP_QUEST_ALARM = "Q_MAP_QUEST_ALARM";  // where neither the map nor the task has words
  Ref<Text> tf_quest;
  Ref<Object> oddBG;  // behind every other row
  void SetData(const Ptr<QuestAssetData>&, int index);
  FIELDS(MapQuestItemUI, MUIItem, tf_quest, oddBG)
};

class PlaceLimitTimeUI : public MUIItem {
 public:
  Ref<Text> tf_time;
  void SetData(int64_t activeTime), Refresh();
  FIELDS(PlaceLimitTimeUI, MUIItem, tf_time)

 private:
  int64_t activeTime = 0;
  std::string leftLabel;
};
