// Tests the conditions of sheet rows.
#pragma once
#include "game/game.h"
#include "lib/assets/condition.h"

struct ConditionAssetData;

struct ConditionControl {
  using Conditions = List<ConditionAssetData>;
  // Every MUST row holds, and at least one row at all; without rows nothing does.
  static bool IsValid(const Conditions&);
  static bool IsValid(const ConditionAssetData&);
  static bool IsValid(const MCondition&, const std::string& value);
  // Against values by key; one that is missing fails.
  static bool IsValid(const Conditions&, const Dict<std::string, std::string>& values);
  static std::string GetCompareValue(const std::string& key, const std::string& sub);  // Error: nobody knows this key
};
