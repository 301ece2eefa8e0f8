// Leagues: who joins one gathers in a group, which then races for an hour. Each guild has a task of the day as well,
// whose group is everybody that takes part.
#pragma once
#include <boost/json/object.hpp>

#include "engine/base/value.h"

struct LeagueAssetData;

namespace server {

namespace json = boost::json;
class Changes;
struct Player;
struct World;

struct League {                      // a group, by its path in the database: "DL_B/7", "20260105/g1/QUEST_A"
  std::string key;                   // of its row
  int64_t since = 0, end = 0;        // no end: it still gathers
  M::Dict<std::string, int> points;  // by player
  bool isTold = false;               // a task's: everybody has a letter with their place
};

// Each is saved with its players. After a start: what everybody has of them, then everything that time brings.
void SaveLeagues(const World&, M::Dict<std::string, json::object>& players);
void LoadLeagues(World&, const std::string& player, const json::object& saved);
void KeepLeagues(World&);
void PublishLeagues(World&);               // anew, after a start
void LeaveLeagues(World&, const Player&);  // for good
void JoinLeague(World&, Changes&, const LeagueAssetData&);
void CountInLeagues(World&, Player&, std::string_view word, const M::Dict<std::string, std::string>& facts, int count);
// The group of a player's own entry, or of their guild's task; none: it is over, or never was.
const League* LeagueOf(const World&, const Player&, const LeagueAssetData&);

}
