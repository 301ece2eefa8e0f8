// Where fights wait: caves that take time, the story, places of one's own.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/page_host.h"

struct MapAssetData;

struct DungeonControl {
  static int GetCurrentStoryLevel(const std::string& region);  // how many maps of its story are cleared
  static int64_t GetRemainTime(const std::string& region);     // ms that may still be spent there, also while one does
  static void OnTimeChange();
  static Ptr<MapAssetData> StoryMap(const std::string& region, int number);  // none: the story is shorter
};

struct DungeonUI : PageHost<DungeonUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::DUNGEON;
  static std::span<const Page> Pages();
  FIELDS(DungeonUI, PageHost)
  METHODS(DungeonUI, SetUI)
};
struct DungeonLevelUI : MUIItem {  // its template has the cells
  void Created() override;
  FIELDS(DungeonLevelUI, MUIItem)
};

class DungeonCell : public MUIItem {
 public:
  enum DUNGEON_TYPE : int { TIME, NORMAL, STORY, PVP, SINGLE } type = TIME;
  static constexpr const char *GROUP = "G_", *STONE_TIME = "STONE_TIME_N_", *SINGLE_LAST_KEY = "SINGLE_LAST";
  std::string key;               // a map, or the region of a story
  Color strongColor, weakColor;  // of the power that is advised, for whoever has it or lacks it
  Ref<Text> tf_title, tf_recommand, tf_type, tf_mapName, tf_time;
  Ref<Object> rewardContainer, timeGO, ArrowGO;
  Ref<Object> isle, askedGO;  // `askedGO`: the main quest leads here
  Ref<Image> enter;
  void Activated() override, Deactivated() override;
  void OnClickCell();
  void OnClickArrwoLeft() { Turn(-1); }
  void OnClickArrwoRight() { Turn(1); }
  void RefreshLocale() override { Refresh(); }
  FIELDS(DungeonCell, MUIItem, type, key, strongColor, weakColor, tf_title, tf_recommand, tf_type, tf_mapName, tf_time,
         rewardContainer, timeGO, ArrowGO, isle, askedGO, enter)
  METHODS(DungeonCell, OnClickCell, OnClickArrwoLeft, OnClickArrwoRight)

 private:
  NAMES(DUNGEON_TYPE, TIME, NORMAL, STORY, PVP, SINGLE)
  void SetUp(), SetUpLevels(), SetUpSingle(), Refresh(), Turn(int by), ShowTime(), AskForTime();
  Ptr<MapAssetData> Level(int step) const;  // none: there is no such level
  Ptr<MapAssetData> _mapAssetData;          // none: there is nothing to enter
  int64_t _remainTime = 0;
  int _nextStep = 1;
  List<Ptr<MapAssetData>> _singleMaps;
};
