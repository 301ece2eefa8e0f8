// The maps of the world on two pages. A tap on one tells of it, and its button leads there.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/world/maps/map_control.h"
#include "game/world/travel/map_channel_popup.h"

class WorldMap;

struct WorldMapControl {
  static bool IsSameMapOrGroup(const Ptr<MapAssetData>&);  // as the one that the player is in
};

class WorldMapItem : public MUIItem {  // one map on its page
 public:
  enum MODE : int { WORLD_1, WORLD_2 };
  std::string mapKey;  // another land's, where the server has none of that name
  Vec2 berth{0};       // where a boat lies that has come, from the middle of the isle
  Ref<Text> tf_title;
  Ref<Object> lockGO, currentGO, isle;
  MODE mode = WORLD_1;
  void Init(), Refresh(), OnClickItem(), Move();
  const Ptr<MapAssetData>& GetMapAssetData() const { return _mapAssetData; }
  void Activated() override;
  FIELDS(WorldMapItem, MUIItem, mapKey, berth, tf_title, lockGO, currentGO, isle)
  METHODS(WorldMapItem, OnClickItem)

 private:
  Ptr<MapAssetData> _mapAssetData;
  bool _isLock = false;
  NAMES(MODE, WORLD_1, WORLD_2)
};

class WorldMap : public MUIItem, public MapTarget {
 public:
  using MODE = WorldMapItem::MODE;
  static Dict<std::string, Ref<WorldMapItem>> WorldMapItems;  // by group
  Ref<Rect> mapContainer;
  Ref<Object> worldMap1GO, worldMap2GO;
  Ref<Object> isles;  // rise above the panel
  Ref<Object> boat;   // lies where I am, and sails to what is chosen
  void SetData(), MoveToMapCenter(const Ptr<MapAssetData>&), SetMode(MODE),
      Choose(const Ref<WorldMapItem>&, float covered = 0);
  MODE Mode() const { return _mode; }
  void Created() override, Activated() override, Deactivated() override;
  FIELDS(WorldMap, MUIItem, mapContainer, worldMap1GO, worldMap2GO, isles, boat)

 private:
  void ShareLands(), AddItems(const Ref<Object>& page, MODE), MoorAtHome();
  MODE _mode = WorldMapItem::WORLD_1;
  Dict<MODE, Ref<WorldMapItem>> _villiges;  // home stands on each page
  Ref<WorldMapItem> _chosen;
  Ptr<Tween> _sailing, _rising;
};

class WorldMapUI : public MUIItem {
 public:
  using MODE = WorldMapItem::MODE;
  static Event<Ref<WorldMapItem>> OnSelectMap;
  Ref<Object> infoGO, lockGO, rewardContainer, rewardGO;
  Ref<MapChannelPopup> mapChannelPopup;
  Ref<Text> tf_name, tf_recommand, tf_move;
  Ref<Object> mapBG;                           // the isle seen from far above
  Dict<std::string, Ref<Object>> modeButtons;  // the mark of the chosen page, by mode
  Color strongColor, weakColor;                // of the power that is advised, for whoever has it or lacks it
  void SetData(Ref<WorldMap>);
  Task<> ShowTargetMap(Ref<WorldMapItem>, std::string targetMap);
  void OnBack() override, Dispose() override;
  void OnClickMode(const std::string& mode), OnClickInfoClose(), OnSelectMapHandler(Ref<WorldMapItem>), OnClickMove();
  void OnChannelClick(Ptr<MapChannelData>);
  FIELDS(WorldMapUI, MUIItem, infoGO, lockGO, rewardContainer, rewardGO, mapChannelPopup, tf_name, tf_recommand,
         tf_move, mapBG, modeButtons, strongColor, weakColor)
  METHODS(WorldMapUI, OnClickMode, OnClickInfoClose, OnClickMove)

 private:
  void ShowMode(), ShowLand(const Ptr<MapAssetData>&);
  Ref<WorldMap> _worldMap;
  Ref<WorldMapItem> _selectedMapItem;
  Ptr<MapChannelData> _selectedChannelData;
};
