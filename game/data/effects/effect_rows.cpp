/*
 * Collects effects from texts, lists and sheet rows in one map, all under one source. Texts and
 * row lookups go through Try, which catches what they throw, while finished EffectValueData is
 * stamped with the source and appended directly.
 */
#include "game/data/effects/effect_rows.h"

#include <unordered_set>

#include "game/data/effects/effect_value.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/util/number_text.h"

void EffectRows::Add(const std::string& effect) {
  Try(effect, [&] { EffectValues::MergeEffectDataToDic(map, source, effect); });
}
// The number becomes the third field: "ATTACK:ADD" with 5 is parsed as "ATTACK:ADD:5", so the text
// given must end with its method.
void EffectRows::Add(const std::string& effect, float value) { Add(effect + ':' + ShortText(value)); }
void EffectRows::Add(EffectValueData effect, float times) {
  effect.value *= times;
  effect.src = source;
  EffectValues::MergeEffectDataToDic(map, std::move(effect));
}
void EffectRows::AddSetEffects(const List<KeyValueData>& rows) {
  for (const KeyValueData& row : rows)
    if (row.type == KeyValueData::SET_EFFECT) Add(row.sub);
}
// The table runs parallel to the effects: it needs a row for each of them, with an entry at index
// level. Both are read before Try is entered.
void EffectRows::AddByLevel(const List<KeyValueData>& effects, const List<List<float>>& values, int level) {
  for (size_t i = 0; i < effects.size(); ++i) Add(effects[i].sub, values[i][level]);
}
void EffectRows::Original(const std::string& type, float value) {
  Add({.type = type, .method = EFFECT_METHOD::ORI, .value = value}, 1);
}

void EffectRows::AddMonster(const std::string& key) {
  Of<MonsterAssetData>(key, [&](const MonsterAssetData& row) {
    Original("MAX_HP", static_cast<float>(row.hp));
    Original("MOVE", row.move);
    Original("DETECT", row.detect);
    Original("ATTACK", static_cast<float>(row.attack));
    Original("ARMOR_P", static_cast<float>(row.armorP));
    Original("ARMOR_M", static_cast<float>(row.armorM));
    Original("CRIT", static_cast<float>(row.crit));
  });
}

// Faults are remembered by source and key across all instances, so the same key is logged again
// under another source.
void EffectRows::Try(const std::string& key, const std::function<void()>& add) {
  static std::unordered_set<std::string> known;  // faults, so that a build at each change does not fill the log
  try {
    add();
  } catch (const std::exception& error) {
    if (known.insert(source + ' ' + key).second)
      Log(Level::Warning, "[EffectValueBuildControl] " + source + " without " + key + " : " + error.what());
  }
}
