// Maps, regions, events and structures.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

// Declaring the enums with their underlying type lets them be used as members here without their
// header. The type must agree with the definition, and the enumerators stay unknown until that is
// included.
enum class PERMISSION : int;
enum class PLACE_TYPE : int;
// A declaration is enough to name these as list elements, but code that touches the elements needs
// the full definition.
struct ConditionAssetData;
struct KeyValueAssetData;

struct Vector2Json {
  float x = 0, y = 0;
  // Being implicit, this lets a position read from a sheet be passed wherever a Vec2 is wanted.
  operator Vec2() const { return {x, y}; }
  // FIELDS takes the members by name, so a renamed member has to be changed here too.
  FIELDS(Vector2Json, x, y)
};

// `mission`, `conditions` and `value` go on into the quest row that QuestLogicData builds;
// `keyHelp` does not.
struct QuestLogicConditionData {
  std::string mission, keyHelp;
  List<ConditionAssetData> conditions;
  int value = 0;
  FIELDS(QuestLogicConditionData, mission, keyHelp, conditions, value)
};
struct LogicInvokeData {
  // An enumerator without a number takes the one before it plus one: SET_SPOT is 9, REMOVE_SPOT
  // 11, SET_OBJ_EXT_MAP 22. A name inserted within a run therefore shifts those after it, up to
  // the next explicit number.
  enum EVENT_TYPE : int {
    SELECT_EVENT = 8,
    SET_SPOT,
    CLONE_SPOT,
    REMOVE_SPOT,
    SPOT_STATE = 20,
    MAP_STATE,
    SET_OBJ_EXT_MAP,
    MAP_QUEST = 30,
    MAP_QUEST_ACTIVE,
    SET_SKILL = 40,
    MOVE = 50,
    ADD_STATE_TO = 60,
    REMOVE_STATE_TO,
    INSTANT_START = 100,
    CHANGE_MAP = 110,
    CLEAR = 200,
    FAIL = 400
  } type = SELECT_EVENT;
  std::string spot, sk, sv, sub, quest;
  int value = 0;
  NAMES(EVENT_TYPE, SELECT_EVENT, SET_SPOT, CLONE_SPOT, REMOVE_SPOT, SPOT_STATE, MAP_STATE, SET_OBJ_EXT_MAP, MAP_QUEST,
        MAP_QUEST_ACTIVE, SET_SKILL, MOVE, ADD_STATE_TO, REMOVE_STATE_TO, INSTANT_START, CHANGE_MAP, CLEAR, FAIL)
  FIELDS(LogicInvokeData, type, spot, sk, sv, sub, quest, value)
};
struct QuestAssetData;
struct QuestLogicData {
  // True unless set otherwise, while the `active` of a QuestData starts as false.
  bool active = true;
  std::string alarm;
  QuestLogicConditionData condition;
  List<LogicInvokeData> events;
  // Each call makes a new row, so two results are never the same object. Only mission, conditions
  // and value are filled in; the tier, type, category, countType and rewards keep their defaults.
  Ptr<QuestAssetData> GetQuestAssetData() const;  // as the row of a quest
  FIELDS(QuestLogicData, active, alarm, condition, events)
};
struct SpotInfoData {  // one spot of a map
  bool info = false;
  std::string group;
  float scatter = 0;
  Vector2Json pos;
  float area = 0;
  std::string startTime;
  int respawn = 0;
  std::string fix;  // its monster or event
  std::string count;
  float val = 0;
  std::string repeat, layer;
  FIELDS(SpotInfoData, info, group, scatter, pos, area, startTime, respawn, fix, count, val, repeat, layer)
};
struct MapRawData {
  enum START_TYPE : int { RANDOM, POSITION };
  Vector2Json size;
  std::string stage;
  START_TYPE startType = RANDOM;
  Vector2Json startVector;
  List<float> start;
  // Each entry can supply its own quest row through GetQuestAssetData, without a lookup by key.
  List<QuestLogicData> questLogic;
  Dict<std::string, SpotInfoData> spotDataMap;
  NAMES(START_TYPE, RANDOM, POSITION)
  FIELDS(MapRawData, size, stage, startType, startVector, start, questLogic, spotDataMap)
};

// One map: the columns that describe it in lists and entry rules, and in `mapData` its size,
// start, spots and quest logic.
struct MapAssetData : AssetData<MapAssetData> {
  // The braces give zero, as no enumerator can be named while the enum is only declared.
  PLACE_TYPE type{};
  std::string region, group, channelName;
  int maxUser = 0, recommend = 0, order = 0;
  List<std::string> root;          // items shown as the map's rewards
  std::string limit;               // a map that must be cleared first
  int openLevel = 0;               // that the guild needs
  Dict<std::string, int> channel;  // how many channels each server has
  MapRawData mapData;
  List<KeyValueData> rewards, enterEvent, clearEvent;
  // The underscore is there even when the stage is empty: region "R1" with stage "S2" gives
  // "R1_S2", without a stage "R1_".
  std::string Music() const { return region + "_" + mapData.stage; }  // each stage may have a piece of its own
  FIELDS(MapAssetData, AssetData, type, region, group, channelName, maxUser, recommend, order, root, limit, openLevel,
         channel, mapData, rewards, enterEvent, clearEvent)
};
// The types are template arguments, as in IsOneOf<A, B>(map). The comparisons are joined by ||, so
// the first match ends the test, and an empty list of types gives false.
template <PLACE_TYPE... types> bool IsOneOf(const MapAssetData& map) { return ((map.type == types) || ...); }

struct ExplorationAssetData : AssetData<ExplorationAssetData> {
  PLACE_TYPE type{};
  int tier = 0;
  List<int> level;
  int step = 0;
  std::string temperature;
  List<std::string> tagList;
  Dict<std::string, int> monsterList0, monsterList1, monsterList2, monsterList3;
  Vec3 uiPosition{0};
  FIELDS(ExplorationAssetData, AssetData, type, tier, level, step, temperature, tagList, monsterList0, monsterList1,
         monsterList2, monsterList3, uiPosition)
};

ENUM(REGION_REWARD_TYPE, TOTAL, ITEM, MONSTER, SPOT, CAVE, QUEST)
struct RegionAssetData : AssetData<RegionAssetData> {  // one reward track of a region
  std::string region;
  // A track counts as TOTAL until another type is set.
  REGION_REWARD_TYPE type = REGION_REWARD_TYPE::TOTAL;
  std::string id;
  List<int> values;
  List<List<KeyValueData>> rewards;
  FIELDS(RegionAssetData, AssetData, region, type, id, values, rewards)
};

struct EventResultSetAssetData {  // one choice of an event
  std::string choice;
  // Both are made of rows that hold their number as text, so it has to be parsed before it is
  // reckoned with.
  List<KeyValueAssetData> use, results;
  bool Leads(std::string_view to) const;  // "CLEAR" ends a run well, "FAIL" gives it up
  FIELDS(EventResultSetAssetData, choice, use, results)
};
struct EventAssetData : AssetData<EventAssetData> {  // what can happen at a spot
  std::string group, type;
  List<std::string> tag;
  Dict<std::string, int> addEventMap;
  List<EventResultSetAssetData> resultList;
  int limit = 0;
  // Rights are kept by kind of place, so the same event can ask for more in one kind than in
  // another.
  Dict<PLACE_TYPE, PERMISSION> permission;
  int delay = 0;  // ms a spot rests after use
  std::string action;
  int duration = 0;
  std::string ignoreAction;
  List<std::string> presentationList;
  std::string prefab;
  FIELDS(EventAssetData, AssetData, group, type, tag, addEventMap, resultList, limit, permission, delay, action,
         duration, ignoreAction, presentationList, prefab)
};

struct StructureAssetData : AssetData<StructureAssetData> {
  std::string place, type, workType;
  Dict<PERMISSION, List<KeyValueData>> ui;  // buttons by right: the action in `sub`, the button in `type`
  std::string ability, minoAction;
  // Starts at the origin, so structures left without a position would lie on top of each other.
  Vec2 treePosition{0};
  List<std::string> prevStructure, expendList;
  FIELDS(StructureAssetData, AssetData, place, type, workType, ui, ability, minoAction, treePosition, prevStructure,
         expendList)
};

struct LevelAssetData : AssetData<LevelAssetData> {
  int level = 0;
  Dict<std::string, int> materialList;
  List<std::string> abillityList;
  FIELDS(LevelAssetData, AssetData, level, materialList, abillityList)
};

struct TraceAssetData : AssetData<TraceAssetData> {
  std::string map, type, eventType, result;
  int trace = 0, count = 0;
  // Both are lists, so one row can name several traces in each.
  List<std::string> prevTrace, resetTrace;
  Dict<std::string, int> materialList;
  Vec2 treePosition{0};
  FIELDS(TraceAssetData, AssetData, map, type, eventType, result, trace, count, prevTrace, resetTrace, materialList,
         treePosition)
};

struct CaveAssetData : AssetData<CaveAssetData> {
  int dificalty = 0;
  FIELDS(CaveAssetData, AssetData, dificalty)
};
// `result` is a single text here, whereas an EventAssetData has a list of choices, each with
// results of its own.
struct SearchingEventAssetData : AssetData<SearchingEventAssetData> {
  std::string place, type, result;
  FIELDS(SearchingEventAssetData, AssetData, place, type, result)
};
