// The parallel channels of open maps, with the number of players in each, read live.
#pragma once
#include "game/game.h"
#include "lib/account/db_struct.h"

enum class PLACE_TYPE : int;
struct MapAssetData;

class MapChannelData : public Counted {  // one channel of one map
 public:
  const Ptr<MapAssetData> mapAssetData;
  const int index;  // from 0
  int count = 0;
  bool isLoaded = false;
  Event<int> onValueChange;
  MapChannelData(Ptr<MapAssetData> map, int index);
  ~MapChannelData() override { Dispose(); }
  void Dispose();

 private:
  void OnCount(const std::string&, const int& newCount);
  Ptr<DBStruct<int>> channelDBS;
};

struct MapChannelSetData : Counted {  // those of all maps of a group, by the maps' type
  std::string _group;
  Dict<PLACE_TYPE, List<Ptr<MapChannelData>>> mapChannelDataDic;
  void SetData(const std::string& group), Dispose();
};

struct MapChannelControl {
  // The first that is less than half full, else the emptiest with room. None: nothing is known yet, or all are full.
  static Ptr<MapChannelData> GetAvailableOpenPlaceKey(const MapChannelSetData&, const MapAssetData&);
};
