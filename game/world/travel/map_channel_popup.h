// The channels of a map to choose from: to move there at once, or for the world map's button.
#pragma once
#include "engine/ui/draw.h"
#include "game/world/travel/map_channel.h"
#include "lib/ui/mui_item.h"

class MapChannelCell;

class MapChannelPopup : public MUIItem {
 public:
  // MAIN travels on a tap; WORLD only selects and reports to the callback.
  enum TYPE { MAIN, WORLD };
  Ref<Text> tf_title;
  Ref<Object> mapChannelContainer, channelSearchGO;
  // WORLD calls onClickChannel on each selection, the automatic ones included; MAIN never does, so
  // there it can be left out.
  void SetData(TYPE, Ptr<MapAssetData>, Callback<Ptr<MapChannelData>> onClickChannel = {});
  void Refresh(), OnClickChannel(Ref<MapChannelCell>), StopSearch(), Clear();
  void Dispose() override;
  TYPE Type() const { return _type; }
  FIELDS(MapChannelPopup, MUIItem, tf_title, mapChannelContainer, channelSearchGO)

 private:
  Ptr<MapAssetData> UnlockingMap() const;  // none: the map is open
  void AddCells(), AddLockedCell(const Ptr<MapAssetData>&);
  Ref<MapChannelCell> AddCell(const Ptr<MapChannelData>&);
  Task<> Search(Cancel);
  TYPE _type = MAIN;
  Ptr<MapAssetData> _mapAssetData;
  // Owns the listed channels. SetData replaces it whole, and the old one is disposed only after
  // the cells are rebuilt.
  Ptr<MapChannelSetData> _mapChannelSetData;
  // Stands outside the set, so Refresh and Clear have to dispose of it themselves.
  Ptr<MapChannelData> lockedChannel;
  Callback<Ptr<MapChannelData>> _onClickChannel;
  // Set only in WORLD; while it is empty, AddCells looks for a cell to preselect.
  Ref<MapChannelCell> _selectedChannelCell;
  List<Ref<MapChannelCell>> _mapChannelCells;
  // Called by StopSearch to end a waiting search; AddCells renews it.
  Cancel search;
};

class MapChannelCell : public MUIItem {
 public:
  Ref<Object> greenGO, yellowGO, redGO, go_lock, go_unlock, iconSelect;
  Ref<Text> tf_channel, tf_state;
  Color enableColor, disableColor;
  void SetData(Ref<MapChannelPopup>, Ptr<MapChannelData>);
  void Refresh(), OnClickItem(), SetSelect(bool);
  const Ptr<MapChannelData>& GetMapChannelData() const { return _mapChannelData; }
  FIELDS(MapChannelCell, MUIItem, greenGO, yellowGO, redGO, go_lock, go_unlock, iconSelect, tf_channel, tf_state,
         enableColor, disableColor)
  METHODS(MapChannelCell, OnClickItem)

 private:
  enum STATE { GREEN, YELLOW, RED };
  void OnCount(int) { Refresh(); }
  // Set by Refresh from the count; RED makes OnClickItem refuse the tap.
  STATE _state = GREEN;
  Ref<MapChannelPopup> _mapChannelPopup;
  Ptr<MapChannelData> _mapChannelData;
};
