// Every number about a character is composed from effects, each given by a source: level, item, avatar, state …
// Whoever changes replaces his source as a whole.
#pragma once
#include "game/data/effects/effect_giver.h"
#include "lib/assets/key_value_data.h"

struct EffectValueSetData;

class EffectValues {
 public:
  using Set = Ptr<EffectValueSetData>;
  using Texts = List<std::string>;
  static constexpr std::string_view SET_EFFECT = KeyValueData::SET_EFFECT;

  static void Begin();                       // my own set, empty
  static const Set& MyEffectValueSetData();  // of my own character

  // What a stat comes to now. 0: no such set or stat.
  static float GetAppliedValue(const Set&, const std::string& type), GetAppliedValue(const std::string& type);
  static float GetOriginalValue(const Set&, const std::string& type), GetOriginalValue(const std::string& type);
  // Rounded, halves to the even number. Error: too large.
  static int GetAppliedValueToInt(const Set&, const std::string& type), GetAppliedValueToInt(const std::string& type);
  static int GetOriginalValueToInt(const Set&, const std::string& type), GetOriginalValueToInt(const std::string& type);
  static float GetAppliedDeltaValue(const std::string& type, const std::string& refType);

  static void Refresh(EffectValueSetData&), Refresh();  // composes every stat and tells it once
  static void Refresh(EffectValueSetData&, const std::string& type), Refresh(const std::string& type);  // in silence

  static void AddEffectValue(EffectValueSetData&, const EffectDataMap&, bool refresh);
  static void AddEffectValue(EffectValueSetData&, const std::string& source, const Texts&, bool refresh);
  static void AddEffectValue(EffectValueSetData&, const IEffectValue&, bool refresh);
  static void RemoveEffectValue(EffectValueSetData&, const std::string& source, bool refresh);
  static void SetEffectValue(EffectValueSetData&, const std::string& source, const EffectDataMap&, bool refresh);
  static void SetEffectValue(EffectValueSetData&, const std::string& source, const Texts&, bool refresh);
  static void SetEffectValue(EffectValueSetData&, const IEffectValue&, bool refresh);
  // Until the set is composed anew.
  static void SetAppliedEffectValue(EffectValueSetData&, const std::string& effectKey, float value);

  // The same on my own set.
  static void AddEffectValue(const EffectDataMap&, bool refresh), AddEffectValue(const IEffectValue&, bool refresh);
  static void AddEffectValue(const std::string& source, const std::string& effectString, bool refresh);
  static void RemoveEffectValue(const std::string& source, bool refresh);
  static void SetEffectValue(const IEffectValue&, bool refresh);

  // Effects as the game's data writes them: TYPE:METHOD[:value[[:start]:end]]. Error: not written like this.
  static EffectValueData Parse(std::string_view effectString, const std::string& source);
  static EffectDataMap ParseData(const std::string& source, const std::string& effectString, float count = 1);
  static EffectDataMap ParseData(const std::string& source, const Texts&);
  static void AddEffectDataToDic(EffectDataMap&, const std::string& source, const std::string& effectString);
  static void MergeEffectDataToDic(EffectDataMap&, EffectValueData);
  static void MergeEffectDataToDic(EffectDataMap&, const std::string& source, const std::string& effectString);
  static void MergeEffectDataToDic(EffectDataMap&, const std::string& source, const Texts&);
  static void MergeEffectDataToDic(EffectDataMap&, const std::string& source, const List<KeyValueData>&);
  static std::string GetEffectKey(std::string_view effectString);
  static float GetAbilityValue(std::string_view effectString), GetAbilityValue(const KeyValueData&);
};
