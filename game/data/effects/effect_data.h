// What changes a character's stats.
#pragma once
#include "game/data/effects/effect_giver.h"
#include "lib/core/refreshable_data.h"

struct EffectValueSetData : RefreshableData<EffectValueSetData> {
  struct AppliedEffectValueData {  // a stat as last composed
    int64_t limit = 0;             // when it changes by itself; 0: never
    float ori = 0, add = 0, mul = 0, value = 0;
    FIELDS(AppliedEffectValueData, limit, ori, add, mul, value)
  };
  EffectDataMap effectDataDic;
  Dict<std::string, float> originalDic;
  Dict<std::string, AppliedEffectValueData> appliedDic;
  void SetData(Ptr<const EffectValueSetData>) override;  // takes the entries and composes anew
  FIELDS(EffectValueSetData, effectDataDic, originalDic, appliedDic)
};

struct EffectValueChangeData {  // told by the server
  enum CHANGE_TYPE : int { ADD, REMOVE } type = ADD;
  std::string source;       // whose effects end
  EffectDataMap effectMap;  // what is added
  NAMES(CHANGE_TYPE, ADD, REMOVE)
  FIELDS(EffectValueChangeData, type, source, effectMap)
};
struct EffectValueChangeSetData {
  List<EffectValueChangeData> dataList;
  FIELDS(EffectValueChangeSetData, dataList)
};

// Made and described in one file, not in each that includes this.
MODEL(EffectValueSetData)
