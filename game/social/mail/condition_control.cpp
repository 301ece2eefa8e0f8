/*
 * Decides whether the conditions of sheet rows hold. Hold walks the rows and leaves the single
 * test to a callback, so one MUST rule serves both the values GetCompareValue works out on the
 * spot and those a caller hands in.
 */
#include "game/social/mail/condition_control.h"

#include "game/data/sheets/condition_asset.h"
#include "lib/account/auth_control.h"
#include "lib/app/debug.h"
#include "lib/core/time_control.h"

namespace {

template <class F> bool Hold(const ConditionControl::Conditions& conditions, F holds) {
  // A MUST row that holds sets isAny too, and later optional rows are then skipped untested. MUST
  // true, optional false gives true; optional true, MUST false gives false.
  bool isAny = false;
  for (auto& condition : conditions) {
    const bool isMust = condition.type == ConditionAssetData::MUST;
    if (!isMust && isAny) continue;
    const bool is = holds(condition);
    if (isMust && !is) return false;
    isAny |= is;
  }
  return isAny;
}

}

bool ConditionControl::IsValid(const Conditions& conditions) {
  return Hold(conditions, [](auto& condition) { return IsValid(condition); });
}
bool ConditionControl::IsValid(const ConditionAssetData& row) {
  return IsValid(row.condition, GetCompareValue(row.key, row.sub));
}
bool ConditionControl::IsValid(const MCondition& condition, const std::string& value) {
  return condition.IsQualify(value);
}
bool ConditionControl::IsValid(const Conditions& conditions, const Dict<std::string, std::string>& values) {
  // Goes before Hold, whose callback looks up each key; a missing key fails even for an optional
  // row.
  for (auto& condition : conditions)
    if (!values.Has(condition.key)) return false;
  return Hold(conditions, [&](auto& condition) { return IsValid(condition.condition, values.At(condition.key)); });
}

std::string ConditionControl::GetCompareValue(const std::string& key, const std::string& sub) {
  if (key == "START") return std::to_string(AuthControl::accountData->create);
  if (key != "LOCAL_TIME") throw MException(MException::NOT_SUPPORTED_STATE);
  // The hour loses its leading zero, so "07" is compared as "7".
  const std::string hour = TimeControl::ToLocalDateFormat(TimeControl::ServerUTCTime(), "HH");
  return sub == "H" ? std::to_string(std::stoi(hour)) : "";
}
