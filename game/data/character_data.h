// Whoever and whatever moves in a place: players, monsters, objects, skills on the ground.
#pragma once
#include "game/data/effect_data.h"
#include "lib/core/state.h"

ENUM(SIMULATE_TYPE, NONE, SKILL, OBJECT, TIME, AREA, USER, MONSTER, BOSS, STATUE)
ENUM(SIMULATE_STATE, NONE, IDLE, DETECTED, FREE_MOVE, MOVE, WAIT_FOR_MOVE, ACTION, WAIT_FOR_ACTION, MOVE_FOR_ACTION,
     HIDE, STUN, DEAD)
ENUM(EMOTION_TYPE, NONE, SMILE, EXCIT, ANGRY, SURPRISE, SAD, WONDER)

template <class T> struct SimulateData : RefreshableData<T> {
  SIMULATE_TYPE type = SIMULATE_TYPE::NONE;
  std::string id, key;
  std::string layer;                            // who doesn't hurt whom
  SIMULATE_STATE state = SIMULATE_STATE::NONE;  // as last told by the server
  float rad = 0;
  AnyJson ext;
  int64_t posTime = 0;
  Vec2 pos{0};  // on the ground
  int hp = 0, mp = 0;
  int64_t actionTime = 0;  // busy until then
  FIELDS(SimulateData, type, id, key, layer, state, rad, ext, posTime, pos, hp, mp, actionTime)
};
struct SimulateDataOrigin : SimulateData<SimulateDataOrigin> {  // a plain object of a spot
  FIELDS(SimulateDataOrigin, SimulateData)
};

struct StateData {  // a state for a time: stunned, guarded
  int64_t end = 0;  // 0: for ever
  int value = 0, tick = 0;
  FIELDS(StateData, end, value, tick)
};
struct SkillData {
  std::string source, key;
  int level = 0;
  int64_t activeTime = 0;  // ready again from then on
  float customValue = 0;
  std::string presetSlot;  // empty: from no preset
  FIELDS(SkillData, source, key, level, activeTime, customValue, presetSlot)
};
struct SkillObjectData : SimulateData<SkillObjectData> {  // a skill on its way over the ground
  SkillData skillData;
  List<float> speed;  // x, z
  FIELDS(SkillObjectData, SimulateData, skillData, speed)
};

struct CharacterData : SimulateData<CharacterData> {
  bool auto_ = false;  // fights by itself
  float move = 0;
  int mHP = 0;  // the most hit points
  Dict<std::string, StateData> stateMap;
  Dict<std::string, SkillData> skillMap;
  Ptr<EffectValueSetData> effectValueSetData = Make<EffectValueSetData>();
  explicit CharacterData(SIMULATE_TYPE type = SIMULATE_TYPE::NONE);
  FIELDS(CharacterData, SimulateData, auto_, move, mHP, stateMap, skillMap)
};
