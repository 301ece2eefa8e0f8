// What changes a character's stats.
#pragma once
#include "game/data/effect_value.h"
#include "lib/core/refreshable_data.h"

using EffectDataMap = Dict<std::string, List<EffectValueData>>;  // by stat

struct EffectValueSetData : RefreshableData<EffectValueSetData> {
  struct AppliedEffectValueData {  // a stat as last composed
    int64_t limit = 0;             // when it changes by itself; 0: never
    float ori = 0, add = 0, mul = 0, value = 0;
    FIELDS(AppliedEffectValueData, limit, ori, add, mul, value)
  };
  EffectDataMap effectDataDic;
  Dict<std::string, float> originalDic;
  Dict<std::string, AppliedEffectValueData> appliedDic;
  FIELDS(EffectValueSetData, effectDataDic, originalDic, appliedDic)
};
