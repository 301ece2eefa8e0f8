// How effects are written in the game's data.
#include "game/data/effects/effect_value.h"
#include "game/data/effects/effect_values.h"
#include "lib/core/util/number_text.h"

namespace {

// The value found is turned back into its name and compared, so any other spelling that ValueNamed
// might accept is refused too.
EFFECT_METHOD MethodNamed(std::string_view name) {  // exactly
  auto method = ValueNamed<EFFECT_METHOD>(name);
  if (!method || NameOf(*method) != name) throw Error("no effect method: " + std::string(name));
  return *method;
}

}

// The number of fields decides what the times mean. "ATTACK:ADD:5:2000" ends at 2000 and has no
// start, while "ATTACK:ADD:5:1000:2000" starts at 1000 and ends at 2000. Without a third field the
// value stays 0.
EffectValueData EffectValues::Parse(std::string_view effectString, const std::string& source) {
  const auto fields = Split(effectString, KeyValueData::SEPERATOR);
  if (fields.size() < 2) throw Error("no effect: " + std::string(effectString));
  EffectValueData effect{.type = std::string(fields[0]), .src = source, .method = MethodNamed(fields[1])};
  if (fields.size() > 2) effect.value = ParseNumber<float>(fields[2]);
  if (fields.size() == 4) effect.end = ParseNumber<int64_t>(fields[3]);
  if (fields.size() == 5) {
    effect.start = ParseNumber<int64_t>(fields[3]);
    effect.end = ParseNumber<int64_t>(fields[4]);
  }
  return effect;
}

// Gives one entry with a scaled value, not several: "ATTACK:ADD:5" with a count of 3 adds 15. The
// method is not looked at, so a factor is scaled in the same way.
EffectDataMap EffectValues::ParseData(const std::string& source, const std::string& effectString, float count) {
  EffectValueData effect = Parse(effectString, source);
  effect.value *= count;
  return {{effect.type, {effect}}};
}
EffectDataMap EffectValues::ParseData(const std::string& source, const Texts& effects) {
  EffectDataMap map;
  MergeEffectDataToDic(map, source, effects);
  return map;
}

void EffectValues::AddEffectDataToDic(EffectDataMap& map, const std::string& source, const std::string& effectString) {
  MergeEffectDataToDic(map, source, effectString);
}
void EffectValues::MergeEffectDataToDic(EffectDataMap& map, EffectValueData effect) {
  map[effect.type].push_back(std::move(effect));
}
void EffectValues::MergeEffectDataToDic(EffectDataMap& map, const std::string& source,
                                        const std::string& effectString) {
  MergeEffectDataToDic(map, Parse(effectString, source));
}
// A broken text throws only after those before it have been merged, so the map can be left partly
// filled.
void EffectValues::MergeEffectDataToDic(EffectDataMap& map, const std::string& source, const Texts& effects) {
  for (const std::string& effect : effects) MergeEffectDataToDic(map, source, effect);
}
void EffectValues::MergeEffectDataToDic(EffectDataMap& map, const std::string& source, const List<KeyValueData>& rows) {
  for (const KeyValueData& row : rows)
    if (row.type == SET_EFFECT) MergeEffectDataToDic(map, source, row.sub);
}

// Takes the first field without checking the others, so it also answers for texts that Parse would
// refuse.
std::string EffectValues::GetEffectKey(std::string_view effectString) {
  return std::string(Split(effectString, KeyValueData::SEPERATOR)[0]);
}
// A text without a value field counts as 0 here instead of being an error, and the method is not
// checked.
float EffectValues::GetAbilityValue(std::string_view effectString) {
  const auto fields = Split(effectString, KeyValueData::SEPERATOR);
  return fields.size() < 3 ? 0 : ParseNumber<float>(fields[2]);
}
// A SET_EFFECT row carries its number inside the text in sub; other rows have it in value.
float EffectValues::GetAbilityValue(const KeyValueData& row) {
  return row.type == SET_EFFECT ? GetAbilityValue(row.sub) : static_cast<float>(row.value);
}
