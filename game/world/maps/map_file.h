// Map files as their authors write them: the server runs maps from these, the client reads where things stand.
#pragma once
#include "game/game.h"
#include "lib/assets/sheet.h"

struct LogicInvokeData;
struct MapRawData;

// What an event of a spot may hold in `ext`: a draw among spots or among things to do. `rate`: how likely each is.
struct SelectSpotData {
  int rate = 100, count = 1;
  std::string type, spot;  // a kind of event, and one of its keys: MapFile::EventTypes and EventsOf
  FIELDS(SelectSpotData, rate, count, type, spot)
};
struct SelectSpotLogicData {
  bool consume = false;
  List<SelectSpotData> logic;
  FIELDS(SelectSpotLogicData, consume, logic)
};
struct SelectEventData {
  int rate = 100, count = 1;
  List<LogicInvokeData> events;
  FIELDS(SelectEventData, rate, count, events)
};
struct SelectEventLogicData {
  bool consume = false;
  List<SelectEventData> logic;
  FIELDS(SelectEventLogicData, consume, logic)
};

struct SpotStateData {
  List<std::string> values;
  FIELDS(SpotStateData, values)
};
struct MapEditorData : Counted {                       // resources/Setting/MapEditorData.json
  Dict<std::string, SpotStateData> spotStateDataList;  // what each state of a spot can be
  FIELDS(MapEditorData, spotStateDataList)
};

struct MapFile {
  static std::string Write(const MapRawData&);  // spots leave out what is as usual

  // What an author may choose from.
  static List<std::string> EventTypes();                           // of spots: any, a chosen one, or a kind of event
  static List<std::string> EventsOf(const std::string& type);      // their keys
  static List<std::string> InvokeTargets(const MapRawData& map);   // the map itself, then its spots
  static List<std::string> StateValues(const std::string& state);  // of a spot
};
