// Map files as their authors write them: the server runs maps from these, the client reads where things stand.
#pragma once
#include "game/data/sheets/asset_world.h"

struct MapFile {
  static std::string Write(const MapRawData&);  // spots leave out what is as usual

  // What an author may choose from.
  static List<std::string> EventTypes();                          // of spots: any, a chosen one, or a kind of event
  static List<std::string> EventsOf(const std::string& type);     // their keys
  static List<std::string> InvokeTargets(const MapRawData& map);  // the map itself, then its spots
};
