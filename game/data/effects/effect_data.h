// What changes a character's stats.
#pragma once
#include "game/data/effects/effect_value.h"
#include "lib/core/refreshable_data.h"

using EffectDataMap = Dict<std::string, List<EffectValueData>>;  // by stat

struct EffectSources {  // who gives effects. Equipment has its slots' names
  static constexpr const char *SYSTEM_SOURCE = "SYSTEM", *MINO_SOURCE = "MINO", *MINO_SKILL_SOURCE = "MS_",
                              *MINO_STAT = "MINO_STAT", *STAT_SOURCE = "STAT", *EFFECT_SOURCE = "EFFECT",
                              *CORE_SOURCE = "CORE", *CHARM_SOURCE = "CHARM", *AVATAR = "AVATAR",
                              *AVATAR_LINK = "AVATAR_LINK", *AVATAR_WEAPON = "AVATAR_WEAPON", *PET = "PET",
                              *ARTIFACT = "ARTIFACT", *COLLECT = "COLLECT", *GUILD_LEVEL_SOURCE = "GUILD_LEVEL",
                              *GUILD_STORY_SOURCE = "GUILD_STORY", *MONSTER_SOURCE = "MONSTER",
                              *STATE_SOURCE = "STATE_";
};

struct IEffectValue {  // a model that gives effects itself
  virtual ~IEffectValue() = default;
  virtual std::string GetEffectValueSource() const = 0;
  virtual EffectDataMap GetEffectDataMap() const = 0;
};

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
