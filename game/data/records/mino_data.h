// A player's character: where it is, what it has learned, what it wears.
#pragma once
#include "game/data/effects/effect_giver.h"
#include "lib/account/db_marks.h"
#include "lib/core/refreshable_data.h"

struct CharacterData;
struct EffectValueSetData;

struct PresetSkillData {  // one button
  std::string id;         // the skill
  bool on = false;
  FIELDS(PresetSkillData, id, on)
};
struct PresetData : RefreshableData<PresetData> {
  std::string ava, fix;     // the avatar in use, "KEY,level", and another's look
  std::string pet, petFix;  // the same of the pet
  std::string wp, wpFix;    // the weapon's look
  bool wpHide = false;
  int si = 0;                                                // which set of skills
  Dict<std::string, PresetSkillData> skill, skill1, skill2;  // by button: "A0"
  Dict<std::string, std::string> equip;                      // slot → item

  std::string AvatarKey() const, AvatarLookKey() const;  // what is worn, and how it looks
  std::string PetKey() const, PetLookKey() const, WeaponLookKey() const;
  const Dict<std::string, PresetSkillData>& CurrentSkillSet() const {
    return si == 2 ? skill2 : si == 1 ? skill1 : skill;
  }
  FIELDS(PresetData, ava, fix, pet, petFix, wp, wpFix, wpHide, si, skill, skill1, skill2, equip)
};

struct MinoSkillData : IEffectValue {  // what was learned in one category
  std::string id;
  static constexpr const char* SET_SKILL = "SET_SKILL";
  Dict<std::string, int> skillMap;  // levels from 0
  std::string GetEffectValueSource() const override;
  EffectDataMap GetEffectDataMap() const override;
  Dict<std::string, int> GetSkillMap() const;  // what it grants, with levels from 1
  FIELDS(MinoSkillData, id, skillMap)
};

struct MinoData : RefreshableData<MinoData>, IEffectValue {
  enum TYPE { MY, OTHER, CLONE, DUMY } type = OTHER;
  std::string state;
  Dict<std::string, std::string> vote;
  std::string map, placeID, loadID;
  int64_t exp = 0;
  int level = 0, STR = 0, CON = 0, INT = 0;
  Ptr<PresetData> preset = Make<PresetData>();
  Dict<std::string, int> customData;  // the chosen look: GENDER and others
  Dict<std::string, MinoSkillData> skill;
  std::string guild;  // empty: none
  Ptr<CharacterData> characterData;
  FIELDS(MinoData, state, vote, map, placeID, loadID, exp, level, STR, CON, INT, preset, customData, skill, guild,
         characterData)
  RTDB_FIELDS({"preset", "preset", RTDBField::OBJECT_WITH_CLEAR, {"other"}},
              {"customData", "customData", RTDBField::OBJECT_WITH_CLEAR, {"other"}},
              {"guild", "guild", RTDBField::OBJECT, {"other"}})  // the server patches my own

  int64_t savedExp = 0;  // as last seen, to tell the gain
  Event<> EXPChangeEvent;
  static Event<MinoData&> OnSet;                         // a record has come whole: its stats and skills are composed
  static Event<MinoData&, const std::string&> OnChange;  // this field of mine has changed
  Ptr<EffectValueSetData> effectValueSetData;            // none for a preview; my own one is the stat engine's

  explicit MinoData(TYPE type = OTHER);
  void Init();
  void SetData(Ptr<const MinoData>) override;  // also composes the stats
  int GetCustomData(const std::string& customType) const;
  std::string GetGenderPrefix() const { return GetCustomData("GENDER") ? "F_" : "M_"; }
  std::string GetEffectValueSource() const override;
  EffectDataMap GetEffectDataMap() const override;  // of the level

 private:
  void FirstRefreshDataHandler(RefreshableData<>&, const Events&);
};

// Made and described in one file, not in each that includes this.
MODEL(PresetData)
MODEL(MinoData)
