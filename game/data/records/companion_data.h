// Avatars, pets and artifacts that the player owns.
#pragma once
#include "game/data/effects/effect_giver.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

struct AvatarData : RefreshableData<AvatarData> {
  std::string id;
  int count = 0;           // spare copies
  int lv = 0;              // how often it was merged
  List<std::string> soul;  // what was opened: "3", "4", "5"
  FIELDS(AvatarData, id, count, lv, soul)
};
struct AvatarSetData : RefreshableData<AvatarSetData>, IEffectValue {
  Dict<std::string, Ptr<AvatarData>> data;
  List<std::string> link;  // in the order of their slots
  std::string GetEffectValueSource() const override { return "AVATAR_SET"; }
  EffectDataMap GetEffectDataMap() const override;  // of all that are owned
  FIELDS(AvatarSetData, data, link)
};

struct PetData : RefreshableData<PetData> {
  std::string id;
  int count = 0, lv = 0;
  List<std::string> soul;
  FIELDS(PetData, id, count, lv, soul)
};
struct PetSetData : RefreshableData<PetSetData>, IEffectValue {
  Dict<std::string, Ptr<PetData>> data;
  std::string GetEffectValueSource() const override { return "PET_SET"; }
  EffectDataMap GetEffectDataMap() const override;
  FIELDS(PetSetData, data)
};

struct DragonData : RefreshableData<DragonData> {
  std::string id;                                // empty: none
  List<int> skill;                               // the level reached in each slot, from 0
  void SetData(Ptr<const DragonData>) override;  // none: the dragon has gone
  Dict<std::string, int> GetSkillMap();          // by skill, levels from 1; fills `skill` up to its slots
  FIELDS(DragonData, id, skill)
};

struct ArtifactData {
  List<bool> loc;             // options that are locked
  List<KeyValueData> effect;  // an option's effect and its grade
  FIELDS(ArtifactData, loc, effect)
};

// Made and described in one file, not in each that includes this.
MODEL(AvatarData)
MODEL(AvatarSetData)
MODEL(PetData)
MODEL(PetSetData)
MODEL(DragonData)
