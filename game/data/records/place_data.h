// The place the player is in, and its spots.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"

enum class PLACE_TYPE : int;
struct CharacterData;
struct DecoItemData;
struct QuestData;
struct SimulateDataOrigin;
struct SkillObjectData;

ENUM(SPOT_TYPE, NONE, ISLAND, STRUCTURE, EVENT, CHARACTER, OBJECT, SKILL, PLANT, TIME, AREA, SPOT_MERGE, BATTLE_READY,
     BATTLE, BATTLE_WIN, BATTLE_LOSE)

struct SpotEventData {
  int count = 0;
  Dict<std::string, int> limit;  // how often each user did it
  FIELDS(SpotEventData, count, limit)
};

struct StructureWorkData {
  int addSlot = 0;
  int64_t last = 0, save = 0;
  List<std::string> recipe;
  int64_t totalWorkTime = -1, totalEndTime = -1;
  FIELDS(StructureWorkData, addSlot, last, save, recipe, totalWorkTime, totalEndTime)
};
struct StructureData : RefreshableData<StructureData> {
  std::string id;
  int lv = 0;
  bool active = false;
  Vec2 pos{0};
  std::string skin;
  int64_t lastTime = 0, saveTime = 0;
  List<StructureWorkData> workList;
  List<Ptr<DecoItemData>> decoList;
  FIELDS(StructureData, id, lv, active, pos, skin, lastTime, saveTime, workList, decoList)
};

struct SpotData : RefreshableData<SpotData> {
  int64_t time = 0;      // when it goes; 0: never
  int64_t duration = 0;  // the end of what its board counts down
  int64_t delay = 0;     // its events are ready from then on
  std::string spot;      // its id in the place
  Vec2 pos{0};           // where the map names no place
  float area = 0;
  bool respawn = false;
  std::string key;  // of its main event
  SPOT_TYPE type = SPOT_TYPE::NONE;
  Dict<std::string, std::string> state;
  Dict<std::string, SpotEventData> ev;
  AnyJson ext;  // what its event needs
  Ptr<StructureData> structure;
  Ptr<CharacterData> character;
  Ptr<SimulateDataOrigin> obj;
  Ptr<SkillObjectData> skill;
  std::string loot, searching;
  int maxStep = 0, step = 0;
  AnyJson match;
  std::string holderid;         // who carries it; empty: nobody
  int selectedEventIndex = -1;  // the results chosen in the open event
  // All but the models inside: those are bound to the object that shows them.
  void TakePlain(const SpotData& from) { TakeOver(from, {"structure", "character", "obj", "skill"}); }
  FIELDS(SpotData, time, duration, delay, spot, pos, area, respawn, key, type, state, ev, ext, structure, character,
         obj, skill, loot, searching, maxStep, step, match, holderid)
};

struct IslandData : RefreshableData<IslandData> {
  std::string mapKey;
  int64_t lastEventTime = 0, endTime = 0;
  Dict<std::string, std::string> mapState;  // switches of the whole map
  List<Ptr<QuestData>> quest;
  Dict<std::string, Ptr<SpotData>> spotMap;
  FIELDS(IslandData, mapKey, lastEventTime, endTime, mapState, quest, spotMap)
};

struct PlaceCreateData {
  std::string id, map;
  int64_t time = 0;
  FIELDS(PlaceCreateData, id, map, time)
};

struct ExplorationData : RefreshableData<ExplorationData> {  // the run under way
  PLACE_TYPE type{};
  enum STATE : int { JOIN, START, PLAY, NEXT, DONE, FAIL } state = JOIN;
  std::string region;
  int step = 0;
  int64_t time = 0;
  std::string map;
  Dict<std::string, int> bag, battle;
  Dict<std::string, Ptr<SpotData>> spotMap;
  NAMES(STATE, JOIN, START, PLAY, NEXT, DONE, FAIL)
  FIELDS(ExplorationData, type, state, region, step, time, map, bag, battle, spotMap)
};
struct RegionData {
  int reward = 0;
  Dict<std::string, int> item, sights, cave, quest;
  FIELDS(RegionData, reward, item, sights, cave, quest)
};
struct ExplorationSetData : RefreshableData<ExplorationSetData> {  // how far each region is explored
  Dict<std::string, RegionData> regionMap;
  PlaceCreateData publicMap;
  Dict<std::string, Dict<std::string, int>> traceDataMap;
  FIELDS(ExplorationSetData, regionMap, publicMap, traceDataMap)
};

// Made and described in one file, not in each that includes this.
MODEL(StructureData)
MODEL(SpotData)
MODEL(IslandData)
MODEL(ExplorationData)
MODEL(ExplorationSetData)
