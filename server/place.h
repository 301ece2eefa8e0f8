// A place is a map with people in it.
#pragma once
#include <boost/json/object.hpp>

#include "engine/base/hold.h"
#include "server/players/player.h"

struct MapAssetData;
struct SpotInfoData;

namespace server {

struct Duel;
struct Monster;

struct Place {
  std::string id;
  M::Ptr<MapAssetData> map;
  int channel = 0;
  M::Dict<std::string, Player*> people;
  json::object spots;                                 // by id, as clients are told
  json::object mapState;                              // switches of the whole map
  json::array quests;                                 // of everybody there
  M::List<std::unique_ptr<Monster>> monsters;         // in the order of the map's row
  std::unique_ptr<Duel> duel;                         // in an arena
  int64_t opened = 0, emptySince = 0, keptUntil = 0;  // keptUntil: also while it is empty
  M::Dict<std::string, int> harm;                     // done to a guild's boss by players, to statues by guilds
  bool tellsHarm = false;                             // soon
  int64_t stocked = 0;                                // when stalls changed their goods before people's eyes

  Place(std::string id, M::Ptr<MapAssetData> map, int channel, const Sheets&);
  ~Place();
  json::object Data() const;  // the client's "PlaceData"
  M::Vec2 Start() const, Clamp(M::Vec2) const;
  M::Vec2 Beside(M::Vec2) const;                 // where one puts down what one carries, or one would stand in it
  M::Vec2 Start(const std::string& side) const;  // in a war beside the own statue, for the enemy waits elsewhere
  // Where nobody stands: the start, or around it, beside so many who may come back to it.
  M::Vec2 FreeStart(const Player&, const std::string& side, int64_t now, size_t others = 0) const;
  bool IsOfGuild() const;
  bool HasRoomFor(const Player&) const;                  // an empty one has, whatever its sheet says
  json::object SpotRecord(const std::string& id) const;  // tells clients how it is now, or that it is gone
  json::object MakeSpot(const std::string& id, const SpotInfoData&, const Sheets&) const;

 private:
  M::Vec2 Start(const std::string& side, size_t others) const;
};

}
