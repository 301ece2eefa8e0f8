/*
 * Turns the cost and result rows of an event into titled lines of text. Rows of one type share a
 * line, their parts joined by commas, and a value may refer to one of my own stats, which
 * EffectValueControl supplies.
 */
#include "game/world/events/event_lines.h"

#include "game/character/stats/effect_value_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"

namespace {

std::string Local(const std::string& key) { return MLocaleManager::Get(key); }

// "5" as it stands; "MAX_HP:MOD" as my own value; "MAX_HP:MOD:MUL:0.3" as a share of it.
std::string ValueText(const std::string& value) {
  if (value.empty()) return {};
  const auto fields = Split(value, ':');
  if (fields.size() == 1) return " " + value;
  const std::string stat(fields[0]), name = Local("ABILITY_" + stat);
  // Stays 0 when the second field is neither ORI nor MOD.
  float base = 0;
  if (fields[1] == "ORI") base = EffectValueControl::GetOriginalValue(stat);
  if (fields[1] == "MOD") base = EffectValueControl::GetAppliedValue(stat);
  if (fields.size() == 2) return std::to_string(static_cast<int>(base)) + Format(Local("ABILITY_VALUE"), name);
  // A fourth field that is absent or no number counts as 0.
  const float amount = fields.size() > 3 ? TryNumber<float>(fields[3]).value_or(0) : 0;
  if (fields[2] == "ADD")
    return std::to_string(static_cast<int>(amount + base)) +
           Format(Local("ABILITY_VALUE_ADD"), name, static_cast<int>(amount));
  // The share is worked out here and the percentage goes into the words: with a base of 200 and an
  // amount of 0.5 the text starts with 100 and names 50. Both are cut to whole numbers, not
  // rounded.
  if (fields[2] == "MUL")
    return std::to_string(static_cast<int>(amount * base)) +
           Format(Local("ABILITY_VALUE_MUL"), name, static_cast<int>(amount * 100));
  return {};
}

}

List<EventLine> EventLines(const List<KeyValueAssetData>& rows) {
  Dict<std::string, EventLine> lines;
  for (auto& row : rows) {
    // The pointer leads into the dictionary, so the text grows in place and the title stays that
    // of the first row.
    if (EventLine* line = lines.Find(row.type)) {
      line->text += ", " + Local(row.sub) + ValueText(row.value);
      continue;
    }
    const bool isState = row.type == "ADD_STATE" || row.type == "REMOVE_STATE";
    lines[row.type] = {Local("ABILITY_" + row.type),
                       Local(isState ? "STATE_" + row.sub + "_D" : row.sub) + ValueText(row.value)};
  }
  List<EventLine> all;
  for (auto& [type, line] : lines) all.push_back(line);
  return all;
}
