/*
 * Puts rows of keys and values into words. ToChatDataDic makes a line for each type: NameOfAbility
 * gives its heading, ChannelOf its channel and TextOf its message, to which later rows of the type
 * are joined. Amounts go through ToValueString, which works out those that depend on a stat from
 * the effect values passed along.
 */
#include "game/data/key_value_data_control.h"

#include "game/data/config/names.h"
#include "game/data/effects/effect_values.h"
#include "game/data/records/chat_data.h"
#include "game/data/sheets/key_value_asset.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/built_in_control.h"
#include "lib/core/util/format.h"

namespace {

using ChannelTypes = Dict<std::string, ChannelData::TYPE>;

ChannelData::TYPE ChannelOf(const std::string& type) {
  // Read once, at the first call, and kept until the process ends. A type that isn't listed goes
  // to EVENT_OTHER.
  static const auto& types = *new ChannelTypes(BuiltInControl::Read<ChannelTypes>("eventChannelDataTypeDic"));
  const auto* channel = types.Find(type);
  return channel ? *channel : ChannelData::EVENT_OTHER;
}

// Its text may have a format behind the name, and a place for what is gained: neither belongs here.
std::string NameOfAbility(const std::string& key) {
  // Filling the place with nothing can leave a space at the edge, which Trim takes off.
  const std::string text = MLocaleManager::Get(ConfigManager::ABILITY + key);
  return std::string(Trim(Format(Split(text, '@')[0], "")));
}
std::string Whole(float number) { return std::to_string(static_cast<int64_t>(number)); }
std::string TextOf(const KeyValueAssetData& row, const Ptr<EffectValueSetData>& effects) {
  // A story's value is part of its text's key. If there is no such text, the row is worded like
  // the others.
  if (row.type == "STORY")
    if (const auto map = MLocaleManager::GetOrNull("STORY_" + row.sub + "_" + row.value)) return *map;
  const bool isState = row.type == "ADD_STATE" || row.type == "REMOVE_STATE";
  return MLocaleManager::Get(isState ? ConfigManager::STATE + row.sub + ConfigManager::DESCRIPTION : row.sub) +
         KeyValueDataControl::ToValueString(row, effects);
}

}

// 0 if no row has the type.
int KeyValueDataControl::GetValue(std::string_view type, const List<KeyValueData>& rows) {
  int sum = 0;
  for (auto& row : rows) sum += row.type == type ? row.value : 0;
  return sum;
}

KeyValueAssetData KeyValueDataControl::ToKeyValueAssetData(const KeyValueData& row) {
  return {row.type, row.sub, std::to_string(row.value)};
}

Dict<std::string, Ptr<ChatData>> KeyValueDataControl::ToChatDataDic(const List<KeyValueAssetData>& rows,
                                                                    const Ptr<EffectValueSetData>& effects) {
  Dict<std::string, Ptr<ChatData>> lines;
  for (auto& row : rows) {
    // The first row of a type makes an empty entry here, which is filled below. Later ones only
    // lengthen its message, as in "Wood 3, Stone 2".
    Ptr<ChatData>& line = lines[row.type];
    if (line) {
      line->msg += ", " + MLocaleManager::Get(row.sub) + ToValueString(row, effects);
      continue;
    }
    line = Make<ChatData>();
    line->id = NameOfAbility(row.type);
    line->type = ChannelOf(row.type);
    line->msg = TextOf(row, effects);
  }
  return lines;
}

// The fields are stat, which value of it, operation and amount. With an applied STR of 40,
// STR:MOD:MUL:0.5 gives 20, followed by the text for the name and 50 percent; with an original STR
// of 40, STR:ORI:ADD:10 gives 50 and the text for 10. Fractions are cut off. An operation without
// an amount, or an unknown one, gives nothing.
std::string KeyValueDataControl::ToValueString(const KeyValueAssetData& row, const Ptr<EffectValueSetData>& effects) {
  if (row.value.empty()) return "";
  const auto fields = Split(row.value, ':');
  if (fields.size() == 1) return " " + row.value;
  const std::string stat(fields[0]), name = NameOfAbility(stat);
  const float base = fields[1] == "ORI"   ? EffectValues::GetOriginalValue(effects, stat)
                     : fields[1] == "MOD" ? EffectValues::GetAppliedValue(effects, stat)
                                          : 0;
  if (fields.size() == 2) return Whole(base) + Format(MLocaleManager::Get("ABILITY_VALUE"), name);
  if (fields.size() == 3) return "";
  const float amount = ParseNumber<float>(fields[3]);
  if (fields[2] == "ADD")
    return Whole(amount + base) + Format(MLocaleManager::Get("ABILITY_VALUE_ADD"), name, Whole(amount));
  if (fields[2] == "MUL")
    return Whole(amount * base) + Format(MLocaleManager::Get("ABILITY_VALUE_MUL"), name, Whole(amount * 100));
  return "";
}
