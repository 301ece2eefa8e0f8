// Skills, states and monsters.
#pragma once
#include "game/data/sheets/condition_asset.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

// What sets a skill off.
ENUM(ACTIVE_TYPE, START, CHANGE, ZERO_WITHOUT_LOSE, KEEP, EXPLORATION_START, TICK, NONE, ATTACK, DEFENCE, HIT, DAMAGED,
     EVASION, WIN, DRAW, LOSE, ACTIVE, SELECT, EXPLORATION, BATTLE_READY, COLLECT, PASSIVE, STATE)

template <class T>
T AtLevel(const List<T>& byLevel, int level) {  // levels count from 0; beyond the list its last entry
  if (byLevel.empty()) return T();
  return byLevel[std::min<size_t>(std::max(level, 0), byLevel.size() - 1)];
}

// Levels by skill, as things and learned skills grant them: rows "SET_SKILL". They count from 1, and add up to as many
// as the skill has.
using SkillLevels = Dict<std::string, int>;
void MergeSkillMap(SkillLevels& into, const SkillLevels& added);
void MergeSkillMap(SkillLevels& into, const List<KeyValueData>& rows);

struct MinoSkillAssetData : AssetData<MinoSkillAssetData> {  // one learnable skill of the character's tree
  std::string category, type, grade, prev;
  std::string after;                    // worked out at load: the skill whose `prev` is this one
  List<List<List<std::string>>> goods;  // by level: slots of alternative items
  List<List<List<int>>> count;          // the amounts beside them
  List<List<KeyValueData>> ability;     // by level
  FIELDS(MinoSkillAssetData, AssetData, category, type, grade, prev, goods, count, ability)
  static void AfterLoad();
};

struct ShapeData {
  enum ShapeType : int { CIRCLE, RECT } type = CIRCLE;
  List<float> offset, size;  // size: the radius, or the length along the skill's direction
  float rot = 0;
  NAMES(ShapeType, CIRCLE, RECT)
  FIELDS(ShapeData, type, offset, size, rot)
};

struct SkillEffectAssetData {  // one thing a skill does; lists by level
  enum CUSTOM_METHOD : int { ADD, MUL };
  std::string action, sub;
  List<float> time, rate;
  List<int> count;
  std::string customValue, customReference;
  CUSTOM_METHOD customEffect = ADD;
  List<float> value, prev;
  Dict<std::string, List<float>> effect, reference;  // multipliers by stat
  NAMES(CUSTOM_METHOD, ADD, MUL)
  FIELDS(SkillEffectAssetData, action, sub, time, rate, count, customValue, customReference, customEffect, value, prev,
         effect, reference)
};

ENUM(TARGET_TYPE, SOURCE, TARGET, SOURCE_LAYER, TARGET_LAYER, ALL)
struct SkillAssetData : AssetData<SkillAssetData> {
  std::string type, from;
  EventConditionAssetData condition;
  KeyValueData cost;
  List<int> mp;  // by level
  float range = 0;
  int64_t delay = 0;
  std::string delayAni, source;
  int64_t actionTime = 0;  // ms for which the user is held
  std::string actionAni;
  float wait = 0;    // seconds until the record behind the use is played
  int64_t cool = 0;  // ms
  TARGET_TYPE targetType = TARGET_TYPE::SOURCE;
  std::string parent, move;
  float speed = 0;
  int64_t ready = 0;  // ms for which the area is shown before it works
  ShapeData shape;
  List<int> count;
  int64_t hitDelay = 0, duration = 0;
  std::string use, particle, apply;
  float interval = 0;
  bool showUI = false;
  List<int> frequency;  // as many as the skill has levels
  List<SkillEffectAssetData> skillEffectDataList, startEffect;
  FIELDS(SkillAssetData, AssetData, type, from, condition, cost, mp, range, delay, delayAni, source, actionTime,
         actionAni, wait, cool, targetType, parent, move, speed, ready, shape, count, hitDelay, duration, use, particle,
         apply, interval, showUI, frequency, skillEffectDataList, startEffect)
};

struct StateAssetData : AssetData<StateAssetData> {
  std::string type, category, icon, particle, applyParticle;
  int tick = 0;
  bool timeReset = false;
  std::string apply;
  List<std::string> removeTypeList;
  List<KeyValueData> abilityList;  // the SET_EFFECT ones work while the state is carried
  FIELDS(StateAssetData, AssetData, type, category, icon, particle, applyParticle, tick, timeReset, apply,
         removeTypeList, abilityList)
};

ENUM(STRATEGY, NONE, FIX, ESCAPE, PASSIVE, AGGRESSIVE, DEVICE)
struct MonsterAssetData : AssetData<MonsterAssetData> {
  std::string prefab, illustration, map, type;
  STRATEGY strategy = STRATEGY::NONE;
  int exp = 0, gold = 0;
  Dict<std::string, float> loot;
  int hp = 0;
  float radius = 0, move = 0, detect = 0;
  int level = 0, evasion = 0, accuracy = 0, attackMin = 0, attack = 0;
  float penetration = 0;
  int armorP = 0, armorM = 0;
  float critRes = 0;
  int crit = 0;
  float stateRes = 0;
  List<std::string> tag;
  Dict<std::string, int> skillMap;
  List<std::string> stateList, rankIndex;
  List<Dict<std::string, int>> rankReward;
  Dict<std::string, int> lastReward;
  FIELDS(MonsterAssetData, AssetData, prefab, illustration, map, type, strategy, exp, gold, loot, hp, radius, move,
         detect, level, evasion, accuracy, attackMin, attack, penetration, armorP, armorM, critRes, crit, stateRes, tag,
         skillMap, stateList, rankIndex, rankReward, lastReward)
};
