// A typed key and value: rewards, costs, abilities and effects are lists of these.
#pragma once
#include "engine/base/type.h"

namespace M {

struct KeyValueData {
  static constexpr char SEPERATOR = ':';
  static constexpr std::string_view SET_EFFECT = "SET_EFFECT";
  // `sub` says which one; for SET_EFFECT it is the effect itself: STAT:METHOD[:value[:start]:end]
  std::string type, sub;
  int value = 0;

  float GetEffectValue() const;
  void SetEffectValue(float);
  std::string ToKeyString() const, ToValueString() const;  // as players read them
  std::string ToString() const { return ToKeyString() + ToValueString(); }
  bool operator==(const KeyValueData&) const = default;
  FIELDS(KeyValueData, type, sub, value)
};

List<KeyValueData> Summed(const List<KeyValueData>&);  // each thing once, in the order of the first of it

}
