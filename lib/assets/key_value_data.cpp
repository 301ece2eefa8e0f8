/*
 * Reads and rewrites the effect packed into sub, turns a pair into text for players, and adds up
 * lists of pairs.
 */
#include "lib/assets/key_value_data.h"

#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"

namespace M {

float KeyValueData::GetEffectValue() const { return ParseNumber<float>(Split(sub, SEPERATOR)[2]); }

void KeyValueData::SetEffectValue(float newValue) {
  // The fields are views into sub, so the new text is built apart and assigned last. Only three
  // fields are written back.
  auto fields = Split(sub, SEPERATOR);
  std::string changed(fields[0]);
  changed.append(":").append(fields[1]).append(":").append(NumberText(newValue));
  sub = changed;
}

std::string KeyValueData::ToKeyString() const {
  return MLocaleManager::Get(type == SET_EFFECT ? std::string(Split(sub, SEPERATOR)[0]) : type);
}

std::string KeyValueData::ToValueString() const {
  if (type != SET_EFFECT) return std::to_string(value);
  const auto fields = Split(sub, SEPERATOR);
  const std::string_view method = fields[1];
  if (method == "ORI" || method == "ADD" || method == "1" || method == "2") return "+" + ShortText(GetEffectValue());
  // The value is a factor: 0.254 is shown as 25%.
  if (method == "MUL" || method == "3") return NumberText(std::nearbyint(GetEffectValue() * 100.0f)) + "%";
  return {};
}

List<KeyValueData> Summed(const List<KeyValueData>& rows) {
  List<KeyValueData> sums;
  for (auto& row : rows) {
    // Effects keep their number in sub, so two that differ only there stay separate rows.
    const auto same = std::ranges::find_if(sums, [&](auto& sum) { return sum.type == row.type && sum.sub == row.sub; });
    if (same == sums.end())
      sums.push_back(row);
    else
      same->value += row.value;
  }
  return sums;
}

}
